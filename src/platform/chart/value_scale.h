// The division of an axis that measures something: round numbers, powers of ten, or dates.
#pragma once

#include <string>
#include <vector>

#include "platform/chart/chart.h"

namespace zintra {

// What an axis has to show, and how.
struct ScaleNeeds {
    double Lowest = 0;
    double Highest = 0;
    bool FromZero = true;  // bars and areas say nothing without their zero
    bool Dates = false;
    int MostDivisions = 8;  // that the room allows
};

class ValueScale {
  public:
    // Range, kind and formats come from the axis; a range that it doesn't fix fits the values.
    ValueScale(const ChartAxis& axis, const ScaleNeeds& needs);

    double Lowest() const { return lowest_; }
    double Highest() const { return highest_; }
    // 0 is the lowest end of the axis, 1 the highest. Values outside stay outside.
    double Share(double value) const;
    // Where bars stand: zero, or the end of the axis that is nearest to it.
    double Base() const;

    const std::vector<double>& Ticks() const { return ticks_; }
    const std::vector<double>& FineTicks() const { return fineTicks_; }
    std::string Label(double tick) const;

  private:
    void DivideEvenly(const ChartAxis& axis, const ScaleNeeds& needs);
    void DivideByTens(const ScaleNeeds& needs);
    void DivideDates(const ChartAxis& axis, const ScaleNeeds& needs);
    double Measure(double value) const;

    double lowest_ = 0;
    double highest_ = 1;
    ChartAxis::Scale kind_;
    bool dates_;
    bool weekends_;
    std::string dateFormat_;
    int decimals_ = 0;
    std::vector<double> ticks_;
    std::vector<double> fineTicks_;
};

// With separators, as many decimals as the value needs, at most two: "1,250", "-0.5".
std::string ChartNumber(double value);

}  // namespace zintra
