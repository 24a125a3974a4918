// The years that a letter covers, and what lines of the plan come to in them.
#pragma once

#include <string>

#include "analysis/estate/estate_analysis.h"
#include "core/tables/menu_texts.h"
#include "reports/report_run.h"
#include "reports/scripts/letter_fields.h"

namespace zintra {

struct LetterPeriod {  // year indexes
    int First = 1;
    int Last = 1;
};
// What the plan's letter covers: the years that its planning information names, as far as they were
// computed.
LetterPeriod PeriodOfLetter(const Plan& plan);

class LetterYears {
  public:
    explicit LetterYears(ReportRun& run);

    Plan& Household() const { return run_.Household; }
    ReportRun& Run() const { return run_; }

    // Year indexes, none later than the last one that was computed.
    int First() const { return period_.First; }
    int Last() const { return period_.Last; }
    int Count() const { return Last() - First() + 1; }
    int CalendarYear(int index) const { return run_.Household.CalendarYear(index); }
    double DiscountRate() const { return rate_; }  // percent

    // Of the lines together.
    double In(int yearIndex, const LetterField::Lines& lines) const;
    double InChosenYear(const LetterField& field) const {
        return In(field.OfLastYear ? Last() : First(), field.Of);
    }
    double Total(const LetterField::Lines& lines) const;
    double Average(const LetterField::Lines& lines) const { return Total(lines) / Count(); }
    // As of the beginning of the first year; income comes in the middle of a year.
    double PresentValue(const LetterField::Lines& lines) const;
    int YearOfLargest(const LetterField::Lines& lines) const;  // the first of several
    int YearOfSmallest(const LetterField::Lines& lines) const;
    double Inflation(int yearIndex) const;  // percent

    // What the client's death leaves, and then the spouse's. A scenario in which one of them dies
    // has no such analysis; its letter leaves the estates out.
    const Distribution& WayOfEstate() const { return estate_; }

    std::string InWords(double number) const;  // "twenty-five", "39.6"

  private:
    ReportRun& run_;
    const LetterPeriod period_;
    double rate_ = 5;
    const Distribution estate_;
    const MenuTexts texts_;
};

}  // namespace zintra
