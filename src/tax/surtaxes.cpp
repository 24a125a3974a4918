#include "tax/surtaxes.h"

#include "core/jurisdictions.h"
#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

double StateIncome(const YearValues& year) {
    const Jurisdiction* const state = FindJurisdiction(year[Line::StateTaxCode]);
    return state == nullptr || state->IncomeLine == 0 ? 0 : year[state->IncomeLine];
}

// Whether the planner has called the income one of an investment or a passive activity. What is
// entered as such income is one unless he says otherwise.
bool ComesFromInvestment(const Plan& household, const SetLineRecord& set, int line) {
    if (set.SetType == Line::Annuities) return true;
    if (Characteristic(household, set.Dsi, CharacteristicsField::Kind) != 0) return false;
    const double activity = Characteristic(household, set.Dsi, CharacteristicsField::ActivityKind);
    if (activity != 0) return activity > ActivityKind::Active;
    return set.SetType == line && (line == Line::LimitedPartnershipIncomeNoncash ||
                                   line == Line::NetInvestmentIncomeNoncash);
}

// Losses beyond the income of a line don't lower other income.
double InvestmentIncome(const YearValues& year, const Plan& household, int line) {
    double sum = 0;
    for (const int setLine : household.SetLinesOf(line)) {
        const double value = household.GetSetLineValue(setLine, year.YearIndex);
        if (value != 0 && ComesFromInvestment(household, household.SetLine(setLine), line)) {
            sum += value;
        }
    }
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
