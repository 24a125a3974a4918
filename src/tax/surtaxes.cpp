#include "tax/surtaxes.h"

#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

// The working line on which a state's tax keeps the state's income, by the state tax code.
struct StateIncomeLine {
    int Code;
    int Line;
};
constexpr StateIncomeLine kStateIncomeLines[] = {
    {11, Line::StateTax13}, {12, Line::StateTax13}, {13, Line::StateTax13}, {14, Line::StateTax13},
    {15, Line::StateTax13}, {21, Line::StateTax1},  {26, Line::StateTax1},  {31, Line::StateTax1},
    {36, Line::StateTax1},  {41, Line::StateTax5},  {42, Line::StateTax5},  {43, Line::StateTax5},
    {51, Line::StateTax19}, {52, Line::StateTax19}, {61, Line::StateTax4},  {71, Line::StateTax4},
    {72, Line::StateTax4},  {81, Line::StateTax3},  {91, Line::StateTax3},  {101, Line::StateTax4},
    {121, Line::StateTax4}, {131, Line::StateTax4}, {141, Line::StateTax3}, {151, Line::StateTax3},
    {161, Line::StateTax3}, {171, Line::StateTax3}, {181, Line::StateTax4}, {191, Line::StateTax8},
    {201, Line::StateTax3}, {211, Line::StateTax5}, {221, Line::StateTax4}, {231, Line::StateTax5},
    {241, Line::StateTax1}, {251, Line::StateTax4}, {261, Line::StateTax3}, {271, Line::StateTax3},
    {281, Line::StateTax4}, {291, Line::StateTax4}, {301, Line::StateTax4}, {311, Line::StateTax4},
    {321, Line::StateTax4}, {331, Line::StateTax4}, {341, Line::StateTax4}, {351, Line::StateTax4},
    {361, Line::StateTax4}, {371, Line::StateTax4}, {381, Line::StateTax4}, {391, Line::StateTax4},
    {401, Line::StateTax4}, {411, Line::StateTax4}, {421, Line::StateTax4}, {431, Line::StateTax4},
};

double StateIncome(const YearValues& year) {
    constexpr int kVirginia = 111;  // keeps its income on three lines
    const int code = static_cast<int>(year[Line::StateTaxCode]);
    if (code == kVirginia) {
        return year[Line::StateTax1] + year[Line::StateTax2] + year[Line::StateTax4];
    }
    for (const StateIncomeLine& state : kStateIncomeLines) {
        if (state.Code == code) return year[state.Line];
    }
    return 0;
}

// Whether the planner has called the income one of an investment or a passive activity. What is
// entered as such income is one unless he says otherwise.
bool ComesFromInvestment(const Plan& household, const SetLineRecord& set, int line) {
    constexpr double kActive = 1;
    if (set.SetType == Line::Annuities) return true;
    if (Characteristic(household, set.Dsi, CharacteristicsField::Kind) != 0) return false;
    const double activity = Characteristic(household, set.Dsi, CharacteristicsField::ActivityKind);
    if (activity != 0) return activity > kActive;
    return set.SetType == line && (line == Line::LimitedPartnershipIncomeNoncash ||
                                   line == Line::NetInvestmentIncomeNoncash);
}

// Losses beyond the income of a line don't lower other income.
double InvestmentIncome(const YearValues& year, const Plan& household, int line) {
    double sum = 0;
    ForEachSetLine(household, line, [&](int setLine) {
        const double value = household.GetSetLineValue(setLine, year.YearIndex);
        if (value != 0 && ComesFromInvestment(household, household.SetLine(setLine), line)) {
            sum += value;
        }
    });
    return NotNegative(sum);
}

double Threshold(FilingStatus status) {
    if (status == FilingStatus::Joint) return 250000;
    return status == FilingStatus::MarriedSeparate ? 125000 : 200000;
}

}  // namespace

SurtaxOnInvestments NetInvestmentIncomeTax(double netInvestmentIncome, double adjustedGrossIncome,
                                           FilingStatus status) {
    const double threshold = Threshold(FilesJointly(status) ? FilingStatus::Joint : status);
    const double base =
        NotNegative(SmallerOf(netInvestmentIncome, adjustedGrossIncome - threshold));
    return {base, 0.038 * base};
}

double NetInvestmentIncome(const YearValues& year, const Plan& household) {
    const double income = year[Line::TaxableInterestAndDividends] + year[Line::NetCapitalGain] +
                          year[Line::Royalties] +
                          InvestmentIncome(year, household, Line::LimitedPartnershipIncomeNoncash) +
                          InvestmentIncome(year, household, Line::NetInvestmentIncomeNoncash) +
                          InvestmentIncome(year, household, Line::OtherIncomeCash) +
                          InvestmentIncome(year, household, Line::OtherIncomeNoncash);
    if (!TakesItemizedDeductions(year)) return income;
    const double stateTax =
        CappedRatio(income, StateIncome(year)) * year[Line::StateAndLocalIncomeTax];
    return income - stateTax - ItemizedInvestmentInterest(year);
}

double AdditionalMedicareTax(double earnings, FilingStatus status) {
    return 0.009 * NotNegative(earnings - Threshold(status));
}

}  // namespace zintra
