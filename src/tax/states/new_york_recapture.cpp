#include "tax/states/new_york_recapture.h"

#include <algorithm>

#include "platform/number.h"

namespace zintra {

namespace {

// The benefit of the brackets below a high one goes within 50,000 of adjusted gross income. It
// begins at an income of its own for the lowest of the high brackets. Those above begin where their
// bracket does, or at a fixed income for every filing status.
struct RecaptureLaw {
    int FromYear;
    double IncomeFrom;
    int HigherBrackets;  // above the lowest one that takes benefits back
    int HigherBracketsJoint;
    double HigherIncomeFrom[3];
};
constexpr double kPhase = 50000;
constexpr RecaptureLaw kLaws[] = {
    {1991, 100000, 0, 0, {}}, {2003, 100000, 2, 2, {150000, 500000}},
    {2006, 100000, 0, 0, {}}, {2009, 100000, 2, 2, {300000, 500000}},
    {2012, 100000, 2, 3, {}}, {2013, 102900, 2, 3, {}},
    {2014, 104600, 2, 3, {}}, {2015, 106200, 2, 3, {}},
    {2018, 100000, 0, 0, {}},
};

// The tax when the income of this bracket and of all below it is taxed at the bracket's rate.
double TaxWithoutLowerRates(const BracketRecord& bracket, double income,
                            std::span<const BracketRecord> schedule) {
    const double reached = SmallerOf(income, bracket.UpperLimit);
    return bracket.Rate / 100 * reached + TaxFromBrackets(income, schedule).Tax -
           TaxFromBrackets(reached, schedule).Tax;
}

}  // namespace

double TaxBenefitRecapture(std::span<const BracketRecord> schedule, double taxableIncome,
                           double adjustedGrossIncome, FilingStatus status, int year) {
    const auto* const later = std::ranges::upper_bound(kLaws, year, {}, &RecaptureLaw::FromYear);
    if (later == kLaws) return 0;
    const RecaptureLaw& law = *(later - 1);
    const int higher = FilesJointly(status) ? law.HigherBracketsJoint : law.HigherBrackets;
    const std::size_t top = schedule.size() - 1;
    const std::size_t lowest = top - static_cast<std::size_t>(higher);

    double recapture = 0;
    double tax = TaxFromBrackets(taxableIncome, schedule).Tax;
    for (std::size_t at = lowest; at <= top; ++at) {
        const BracketRecord& bracket = schedule[at];
        // The highest rate is for all who have the income, even if their taxable income is lower.
        if (at != lowest && at != top && taxableIncome <= bracket.LowerLimit) continue;
        const double fixed = at == lowest ? law.IncomeFrom : law.HigherIncomeFrom[at - lowest - 1];
        const double from = fixed != 0 ? fixed : bracket.LowerLimit;
        const double withoutBenefit = TaxWithoutLowerRates(bracket, taxableIncome, schedule);
        recapture += CappedRatio(adjustedGrossIncome - from, kPhase) * (withoutBenefit - tax);
        tax = withoutBenefit;
    }
    return recapture;
}

}  // namespace zintra
