#include "engine/year_totals.h"

#include "consolidation/partnership_units.h"
#include "core/own_categories.h"
#include "core/station/station.h"
#include "platform/number.h"

namespace zintra {

namespace {

// A line that the sets of a group can have, and the total that it belongs to.
struct TotalOf {
    int Line;
    int Total;
};

constexpr TotalOf kPropertyTotals[] = {
    {Line::BusinessLoanBalance, Line::PropertyDebt},
    {Line::OtherDebts, Line::PropertyDebt},
    {Line::CashPutInProperty, Line::PropertyCashPaidIn},
    {Line::CashReceived, Line::PropertyCashReceived},
    {Line::SaleOfAssets, Line::PropertyCashReceived},
    {Line::PropertyIncome, Line::PropertyIncomeTotal},
    {Line::LongTermGain, Line::PropertyLongTermGain},
    {Line::Rate25Gain, Line::PropertyLongTermGain},
    {Line::TaxPreferenceItems, Line::PropertyTaxPreferenceItems},
    {Line::InvestmentExpense, Line::PropertyInterestAndExpenses},
    {Line::PartnershipInterest, Line::PropertyInterestAndExpenses},
    {Line::PropertyInterest, Line::PropertyInterestAndExpenses},
    {Line::Depreciation, Line::PropertyDepreciation},
    {Line::InvestmentTaxPreference, Line::PropertyAmtItems},
    {Line::OtherTaxPreferences, Line::PropertyAmtItems},
    {Line::ExclusionTaxPreference, Line::PropertyAmtItems},
    {Line::LongTermGainAmtAdjustment, Line::PropertyAmtItems},
    {Line::Rate25GainAmtAdjustment, Line::PropertyAmtItems},
    {Line::BusinessCredit, Line::PropertyTaxCredits},
    {Line::NetInvestmentIncomeNoncash, Line::PropertyNetIncome},
    {Line::LimitedPartnershipIncomeNoncash, Line::PropertyNetIncome},
};

constexpr TotalOf kBusinessTotals[] = {
    {Line::PersonalLoans, Line::BusinessInterestDebt},
    {Line::CashPutInProperty, Line::BusinessInterestCashPaid},
    {Line::CashReceived, Line::BusinessInterestCashReceived},
    {Line::SpouseNoncashPay, Line::BusinessInterestSpousePay},
    {Line::QualifiedDividendsNoncash, Line::BusinessInterestDividends},
    {Line::MiscDeductionsNoncash, Line::BusinessInterestDeductions},
    {Line::ShortTermGain, Line::BusinessInterestShortGain},
    {Line::LongTermGain, Line::BusinessInterestLongGain},
    {Line::OtherIncomeNoncash, Line::BusinessInterestOtherIncome},
    {Line::OtherTaxPreferences, Line::BusinessInterestTaxPreferences},
};

double UnitDeductions(const ProjectionRun& run, int units) {
    const Plan& plan = run.Household;
    const int schedule = plan.FindSetLine(Line::DeductionsPerUnit, plan.SetLine(units).Dsi);
    if (schedule == 0) return 0;
    return DeductionOfUnits(plan.SetLineValues(units), plan.SetLineValues(schedule), run.Year.Year,
                            plan.LastYearIndex());
}

void AddSets(ProjectionRun& run, int setType, int valueTotal, std::span<const TotalOf> totals) {
    const Plan& plan = run.Household;
    for (const int setLine : plan.SetLinesOf(setType)) {
        const int dsi = plan.SetLine(setLine).Dsi;
        const auto valueOn = [&](int line) {
            return plan.GetSetLineValue(plan.FindSetLine(line, dsi), run.Index());
        };
        run.Year[valueTotal] += valueOn(setType + BalanceOffset);
        for (const TotalOf& total : totals) run.Year[total.Total] += valueOn(total.Line);
        run.Year[Line::PropertyDepreciation] +=
            setType == Line::PartnershipUnits ? UnitDeductions(run, setLine) : 0;
    }
}

void AddToCategory(ProjectionRun& run, int setType, int dsi, double value) {
    const int category = AssetCategoryOf(run.Household, setType, dsi);
    if (category < 1 || category > AssetCategoryNumber::Last) return;
    run.Year[Line::CashAndEquivalents + category - 1] += value;
}

}  // namespace

void ComputeYearSubtotals(ProjectionRun& run) {
    for (int setType = Line::RentalHome; setType <= Line::PartnershipUnits; ++setType) {
        AddSets(run, setType, Line::PropertyValue, kPropertyTotals);
    }
    for (int setType = Line::PrivateCompanyStock; setType <= Line::OtherBusinessInterest;
         ++setType) {
        AddSets(run, setType, Line::BusinessInterestValue, kBusinessTotals);
    }
}

void SumNetWorth(YearValues& year) {
    const auto sum = [&year](int first, int last) {
        double total = 0;
        for (int line = first; line <= last; ++line) total += RoundHalfUp(year[line]);
        return total;
    };
    // The cash value of insurance is liquid, unlike the personal assets around it.
    year[Line::LiquidAssets] = RoundHalfUp(
        sum(Line::BankAccountBalance, Line::StockValue) + year[Line::SpecificBondValue] +
        year[Line::StockFundValue] + sum(Line::FederalRefundDue, Line::LocalTaxOverpaid) +
        year[Line::CreditCarryback] + year[Line::EndingCashBalance] +
        year[Line::InsuranceCashValue]);
    year[Line::OtherAssets] = RoundHalfUp(
        sum(Line::ProprietorshipValue, Line::PartnershipUnitValue) +
        year[Line::NotesReceivableBalance] + sum(Line::Residence, Line::OtherPersonalAssets) +
        sum(Line::IraBalance, Line::OtherRetirementPlanBalance) + year[Line::AnnuityValue] +
        sum(Line::FundedDeferredCompensation, Line::OtherBusinessInterest) -
        year[Line::InsuranceCashValue]);
    year[Line::TotalAssets] = year[Line::LiquidAssets] + year[Line::OtherAssets];
    year[Line::TotalLiabilities] = RoundHalfUp(
        sum(Line::HomeMortgageBalance, Line::PolicyLoanBalance) + year[Line::OtherDebts] +
        year[Line::BusinessInterestDebt] + sum(Line::FederalTaxDue, Line::LocalTaxDue));
    year[Line::NetWorth] = year[Line::TotalAssets] - year[Line::TotalLiabilities];
}

void ComputeCategoryTotals(ProjectionRun& run) {
    const Plan& plan = run.Household;
    const int cash = plan.SetLine(plan.SetDirectory(Line::BeginningCash).First).Dsi;
    AddToCategory(run, Line::BeginningCash, cash, run.Year[Line::EndingCashBalance]);
    for (int setType = Line::BankAccounts; setType <= Line::Annuities; ++setType) {
        for (const int balance : plan.SetLinesOf(setType + BalanceOffset)) {
            AddToCategory(run, setType, plan.SetLine(balance).Dsi,
                          plan.GetSetLineValue(balance, run.Index()));
        }
    }
    for (int line = Line::CashAndEquivalents; line <= Line::NonSalableAssets; ++line) {
        run.Year[line] = RoundHalfUp(run.Year[line]);
    }
}

}  // namespace zintra
