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

LetterPeriod PeriodOfLetter(const Plan& plan) {
    constexpr int kLastReportYear = 3;
    const int computed = std::max(plan.ComputedYears(), 1);
    const auto indexOf = [&](int field) {
        const double year = plan.GetLineValue(Line::MiscPlanningInfo, field);
        return static_cast<int>(std::clamp(year - plan.CalendarYear(0), 0.0, 999.0));
    };
    const int first = std::clamp(indexOf(PlanningField::FirstReportYear), 1, computed);
    const int last = std::min(indexOf(kLastReportYear), computed);
    return {first, last < first ? computed : last};
}

LetterYears::LetterYears(ReportRun& run)
    : run_(run),
      period_(PeriodOfLetter(run.Household)),
      estate_(EstateOf(run)),
      texts_(run.Household.Station().Disk) {
    const double entered =
        run.Household.GetLineValue(Line::MiscPlanningInfo, PlanningField::DiscountRate);
    if (entered != 0) rate_ = entered;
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
    for (int year = First(); year <= Last(); ++year) total += In(year, lines);
    return total;
}

double LetterYears::PresentValue(const LetterField::Lines& lines) const {
    const double growth = 1 + rate_ / 100;
    const double discount = growth > 1 ? 1 / growth : 1;
    double weight = (1 + discount) / 2;
    double value = 0;
    for (int year = First(); year <= Last(); ++year, weight *= discount) {
        value += In(year, lines) * weight;
    }
    return value;
}

int LetterYears::YearOfLargest(const LetterField::Lines& lines) const {
    int found = First();
    for (int year = First(); year <= Last(); ++year) {
        if (In(year, lines) > In(found, lines)) found = year;
    }
    return found;
}

int LetterYears::YearOfSmallest(const LetterField::Lines& lines) const {
    int found = First();
    for (int year = First(); year <= Last(); ++year) {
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
