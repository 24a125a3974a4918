#include "reports/scripts/letter_years.h"

#include <algorithm>
#include <cmath>

#include "core/household.h"
#include "core/station/station.h"
#include "platform/number.h"

namespace zintra {

namespace {

Distribution EstateOf(ReportRun& run) {
    Plan& plan = run.Household;
    if (IsAboutDeath(plan.ActiveProfile)) return {};
    return DistributionOf(AnalyzeEstates(plan, run.Results, AssumedDeath(plan)).Orders.front());
}

}  // namespace

LetterYears::LetterYears(ReportRun& run)
    : run_(run), estate_(EstateOf(run)), texts_(run.Household.Station().Disk) {
    constexpr int kLastReportYear = 3;
    Plan& plan = run.Household;
    const auto entered = [&](int field) {
        return plan.GetLineValue(Line::MiscPlanningInfo, field);
    };
    const int computed = std::max(plan.ComputedYears(), 1);
    const auto indexOf = [&](double year) {
        return static_cast<int>(std::clamp(year - plan.CalendarYear(0), 0.0, 999.0));
    };
    first_ = std::clamp(indexOf(entered(PlanningField::FirstReportYear)), 1, computed);
    last_ = std::min(indexOf(entered(kLastReportYear)), computed);
    if (last_ < first_) last_ = computed;
    if (entered(PlanningField::DiscountRate) != 0) rate_ = entered(PlanningField::DiscountRate);
}

double LetterYears::In(int yearIndex, const LetterField::Lines& lines) const {
    double sum = 0;
    for (const auto& [line, sign] : lines) {
        sum += sign * run_.Household.GetLineValue(line, yearIndex);
    }
    return sum;
}

double LetterYears::Total(const LetterField::Lines& lines) const {
    double total = 0;
    for (int year = first_; year <= last_; ++year) total += In(year, lines);
    return total;
}

double LetterYears::PresentValue(const LetterField::Lines& lines) const {
    const double growth = 1 + rate_ / 100;
    const double discount = growth > 1 ? 1 / growth : 1;
    double weight = (1 + discount) / 2;
    double value = 0;
    for (int year = first_; year <= last_; ++year, weight *= discount) {
        value += In(year, lines) * weight;
    }
    return value;
}

int LetterYears::YearOfLargest(const LetterField::Lines& lines) const {
    int found = first_;
    for (int year = first_; year <= last_; ++year) {
        if (In(year, lines) > In(found, lines)) found = year;
    }
    return found;
}

int LetterYears::YearOfSmallest(const LetterField::Lines& lines) const {
    int found = first_;
    for (int year = first_; year <= last_; ++year) {
        if (In(year, lines) < In(found, lines)) found = year;
    }
    return found;
}

double LetterYears::Inflation(int yearIndex) const {
    return run_.Household.GetLineValue(Line::TaxInflationRate, yearIndex);
}

std::string LetterYears::InWords(double number) const {
    constexpr int kZero = 400;  // the numbers to a hundred follow
    if (number >= 0 && number <= 100 && number == std::floor(number)) {
        return std::string(texts_.Text(kZero + static_cast<int>(number)));
    }
    return DecimalText(std::round(number * 100) / 100);
}

}  // namespace zintra
