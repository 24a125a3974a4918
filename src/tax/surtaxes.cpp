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

// What activities earn that the household doesn't work in, beside gains and royalties: passive ones
// after the losses that the return allows, those of earlier years among them. For investments
// losses beyond the income of a line don't lower other income.
double ActivityIncome(const YearValues& year, const Plan& household) {
    double passive = year[Line::PassiveLossCarryover] - year.Prior(Line::PassiveLossCarryover);
    double investments = 0;
    for (const int line : {Line::LimitedPartnershipIncomeNoncash, Line::NetInvestmentIncomeNoncash,
                           Line::OtherIncomeCash, Line::OtherIncomeNoncash}) {
        double ofLine = 0;
        for (const int setLine : household.SetLinesOf(line)) {
            const double value = household.GetSetLineValue(setLine, year.YearIndex);
            if (value == 0) continue;
            const bool annuity = household.SetLine(setLine).SetType == Line::Annuities;
            const int kind =
                annuity ? ActivityKind::Investment : ActivityKindOf(household, setLine);
            if (kind == ActivityKind::Investment) ofLine += value;
            if (kind > ActivityKind::Investment) passive += value;
        }
        investments += NotNegative(ofLine);
    }
    return investments + passive;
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
                          year[Line::Royalties] + ActivityIncome(year, household);
    if (!TakesItemizedDeductions(year)) return income;
    const double stateTax =
        CappedRatio(income, StateIncome(year)) * year[Line::StateAndLocalIncomeTax];
    return income - stateTax - ItemizedInvestmentInterest(year);
}

double AdditionalMedicareTax(double earnings, FilingStatus status) {
    return 0.009 * NotNegative(earnings - Threshold(status));
}

}  // namespace zintra
