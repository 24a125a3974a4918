#include "tax/states/steps.h"

#include <cmath>

#include "platform/number.h"

namespace zintra {

double Dependents(const YearValues& year) {
    return NotNegative(year[Line::TotalDependents] - Taxpayers(year.Status));
}

int TaxpayersOfAge(const StateReturn& state, int age) {
    const auto reached = [&](Person person) {
        return AgeIn(state.Year.Year, state.Household(), person) >= age ? 1 : 0;
    };
    return reached(Person::Client) +
           (Taxpayers(state.Year.Status) == 2 ? reached(Person::Spouse) : 0);
}

double UsualAdditions(const StateReturn& state) {
    return InterestOfOtherStates(state.Year) +
           UndeductedContributions(state.Year, state.Household());
}

double UsualSubtractions(const StateReturn& state) {
    const YearValues& year = state.Year;
    return InterestOfObligations(year) + StateTaxRefunds(year) +
           UntaxedWithdrawals(year, state.Household(), Person::Client) +
           UntaxedWithdrawals(year, state.Household(), Person::Spouse);
}

double ExcludedPension(const StateReturn& state, Person person, double most) {
    const double taxed = state.Year[LinesOf(person).PensionIncome] -
                         UntaxedWithdrawals(state.Year, state.Household(), person);
    return SmallerOf(most, NotNegative(taxed));
}

double EducationPayments(const StateReturn& state, int kind, double mostForEach) {
    constexpr int kLastYear = 9;
    const Plan& household = state.Household();
    double payments = 0;
    for (const int setLine : household.SetLinesOf(Line::ChildEducation)) {
        const int dsi = household.SetLine(setLine).Dsi;
        const double lastYear = Characteristic(household, dsi, kLastYear);
        if (Characteristic(household, dsi, CharacteristicsField::Kind) != kind) continue;
        if (lastYear != 0 && lastYear < state.Year.Year) continue;
        const double paid = household.GetSetLineValue(setLine, state.Year.YearIndex);
        payments += SmallerOf(mostForEach, NotNegative(paid));
    }
    return payments;
}

double PartMarked(const StateReturn& state, int line, int characteristic, int value) {
    const Plan& household = state.Household();
    double part = 0;
    for (const int setLine : household.SetLinesOf(line)) {
        const int dsi = household.SetLine(setLine).Dsi;
        if (Characteristic(household, dsi, characteristic) != value) continue;
        part += household.GetSetLineValue(setLine, state.Year.YearIndex);
    }
    return part;
}

double ItemizedWithoutIncomeTaxes(const StateReturn& state) {
    const YearValues& year = state.Year;
    return ItemizedWithoutIncomeTaxes(
        state,
        year[Line::StateTaxDeducted] + year[Line::LocalTaxDeducted] + year[Line::PastStateTaxPaid]);
}

double StepsBegun(double income, double limit, double step) {
    return std::ceil(NotNegative(income - limit) / step);
}

double CreditForOtherStates(double tax, double income, double incomeElsewhere,
                            double taxElsewhere) {
    return SmallerOf(NotNegative(taxElsewhere), tax * CappedRatio(incomeElsewhere, income));
}

}  // namespace zintra
