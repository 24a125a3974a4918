#include "tax/states/new_york_recapture.h"

#include <algorithm>

#include "platform/number.h"

namespace zintra {

namespace {

// The income from which on a bracket takes back the benefit of those below it: where it begins, if
// the law doesn't name one.
double IncomeFrom(const LawTable& law, std::size_t higher, const BracketRecord& bracket) {
    const double named = higher == 0   ? law.Amount("income_from")
                         : higher == 1 ? law.Amount("second_from")
                         : higher == 2 ? law.Amount("third_from")
                                       : 0;
    return named != 0 ? named : bracket.LowerLimit;
}

// The tax when the income of this bracket and of all below it is taxed at the bracket's rate.
double TaxWithoutLowerRates(const BracketRecord& bracket, double income,
                            std::span<const BracketRecord> schedule) {
    const double reached = SmallerOf(income, bracket.UpperLimit);
    return bracket.Rate / 100 * reached + TaxFromBrackets(income, schedule).Tax -
           TaxFromBrackets(reached, schedule).Tax;
}

}  // namespace

double TaxBenefitRecapture(std::span<const BracketRecord> schedule, double taxableIncome,
                           double adjustedGrossIncome, FilingStatus status, const LawTable& law) {
    constexpr double kPhase = 50000;
    const std::size_t top = schedule.size() - 1;
    const auto higher = static_cast<std::size_t>(law.Amount("higher_brackets", status));
    const std::size_t lowest = top - std::min(higher, top);

    double recapture = 0;
    double tax = TaxFromBrackets(taxableIncome, schedule).Tax;
    for (std::size_t at = lowest; at <= top; ++at) {
        const BracketRecord& bracket = schedule[at];
        // The highest rate is for all who have the income, even if their taxable income is lower.
        if (at != lowest && at != top && taxableIncome <= bracket.LowerLimit) continue;
        const double from = IncomeFrom(law, at - lowest, bracket);
        const double withoutBenefit = TaxWithoutLowerRates(bracket, taxableIncome, schedule);
        recapture += CappedRatio(adjustedGrossIncome - from, kPhase) * (withoutBenefit - tax);
        tax = withoutBenefit;
    }
    return recapture;
}

}  // namespace zintra
