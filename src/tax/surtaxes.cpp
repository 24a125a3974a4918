#include "tax/surtaxes.h"

#include "core/characteristics.h"
#include "core/tables/jurisdictions.h"
#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/passive_activity.h"

namespace zintra {

namespace {

double StateIncome(const YearValues& year) {
    const Jurisdiction* const state = FindJurisdiction(year[Line::StateTaxCode]);
    return state == nullptr || state->IncomeLine == 0 ? 0 : year[state->IncomeLine];
}

// The loss on what is sold stands with the income of that year.
bool IsSoldIn(const YearValues& year, const Plan& household, int setLine) {
    const int sale = household.FindSetLine(Line::SaleOfAssets, household.SetLine(setLine).Dsi);
    return household.GetSetLineValue(sale, year.YearIndex) != 0;
}

double Threshold(FilingStatus status) {
    if (status == FilingStatus::Joint) return 250000;
    return status == FilingStatus::MarriedSeparate ? 125000 : 200000;
}

}  // namespace

ActivityIncome ActivityIncomeOf(const YearValues& year, const Plan& household) {
    ActivityIncome income;
    for (const int line : {Line::LimitedPartnershipIncomeNoncash, Line::NetInvestmentIncomeNoncash,
                           Line::OtherIncomeCash, Line::OtherIncomeNoncash}) {
        double ofLine = 0;
        double annuities = 0;
        for (const int setLine : household.SetLinesOf(line)) {
            const double value = household.GetSetLineValue(setLine, year.YearIndex);
            if (value == 0) continue;
            if (household.SetLine(setLine).SetType == Line::Annuities) {
                annuities += value;
                continue;
            }
            const int kind = ActivityKindOf(household, setLine);
            if (kind > ActivityKind::Investment) income.Passive += value;
            if (kind != ActivityKind::Investment) continue;
            const bool lossOfSale = value < 0 && IsSoldIn(year, household, setLine);
            (lossOfSale ? income.Investments : ofLine) += value;
        }
        income.Investments += NotNegative(ofLine);
        income.Annuities += NotNegative(ofLine + annuities) - NotNegative(ofLine);
    }
    return income;
}

SurtaxOnInvestments NetInvestmentIncomeTax(double netInvestmentIncome, double adjustedGrossIncome,
                                           FilingStatus status) {
    const double threshold = Threshold(FilesJointly(status) ? FilingStatus::Joint : status);
    const double base =
        NotNegative(SmallerOf(netInvestmentIncome, adjustedGrossIncome - threshold));
    return {base, 0.038 * base};
}

double NetInvestmentIncome(const YearValues& year, const Plan& household) {
    // Passive losses count as far as the return allows them, those of earlier years among them.
    const double heldBack =
        year[Line::PassiveLossCarryover] - year.Prior(Line::PassiveLossCarryover);
    const ActivityIncome activities = ActivityIncomeOf(year, household);
    const double income = year[Line::TaxableInterestAndDividends] + year[Line::NetCapitalGain] +
                          year[Line::Royalties] + activities.Annuities + activities.Investments +
                          activities.Passive + heldBack;
    if (!TakesItemizedDeductions(year)) return income;
    const double stateTax =
        CappedRatio(income, StateIncome(year)) * year[Line::StateAndLocalIncomeTax];
    return income - stateTax - ItemizedInvestmentInterest(year);
}

double AdditionalMedicareTax(double earnings, FilingStatus status) {
    return 0.009 * NotNegative(earnings - Threshold(status));
}

}  // namespace zintra
