#include "tax/surtaxes.h"

#include <algorithm>
#include <array>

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

// Whether a company pays its owner for work: in the year of a sale, or in the one before.
bool PaysOwner(const YearValues& year, const Plan& household, int dsi) {
    constexpr std::array kPay{Line::GuaranteedPayments, Line::ClientNoncashPay,
                              Line::SpouseNoncashPay};
    return std::ranges::any_of(kPay, [&](int line) {
        const int pay = household.FindSetLine(line, dsi);
        return household.GetSetLineValue(pay, year.YearIndex) > 0 ||
               (year.YearIndex > 1 && household.GetSetLineValue(pay, year.YearIndex - 1) > 0);
    });
}

bool IsOwnBusiness(const YearValues& year, const Plan& household, int setLine) {
    const SetLineRecord& set = household.SetLine(setLine);
    if (set.SetType == Line::PrivateCompanyStock) return false;  // its company is taxed itself
    const int kind = ActivityKindOf(household, setLine);
    return kind == ActivityKind::Active || (kind == 0 && PaysOwner(year, household, set.Dsi));
}

// The gain on businesses in which their owners work (Internal Revenue Code, section 1411(c)(4)).
double GainOnOwnBusinesses(const YearValues& year, const Plan& household) {
    double gain = 0;
    for (const int line : {Line::ShortTermGain, Line::LongTermGain, Line::Rate25Gain}) {
        if (year[line] == 0) continue;
        for (const int setLine : household.SetLinesOf(line)) {
            const double value = household.GetSetLineValue(setLine, year.YearIndex);
            if (value != 0 && IsOwnBusiness(year, household, setLine)) gain += value;
        }
    }
    return SmallerOf(NotNegative(gain), NotNegative(year[Line::NetCapitalGain]));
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
                          activities.Passive + heldBack - GainOnOwnBusinesses(year, household);
    if (!TakesItemizedDeductions(year)) return income;
    const double stateTax =
        CappedRatio(income, StateIncome(year)) * year[Line::StateAndLocalIncomeTax];
    return income - stateTax - ItemizedInvestmentInterest(year);
}

double AdditionalMedicareTax(double earnings, FilingStatus status) {
    return 0.009 * NotNegative(earnings - Threshold(status));
}

}  // namespace zintra
