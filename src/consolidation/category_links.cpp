// Investments that take up excess cash and the loan that covers a shortfall (class 16). The set
// names the lines that its results go to; they are checked here, and cash management fills them.
#include <cmath>

#include "consolidation/cash_fund.h"
#include "consolidation/set_values.h"
#include "entry/evaluation.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item {
    Terms = 0,
    Amounts = 2,  // by year, in percent of the cash or as amounts
};

constexpr int kLastDebt = 70;

bool IsUsed(const SetWork& work) {
    // A loan has no amounts: it stands ready.
    double sum = work.Set.SetType() == Line::ShortfallLoan ? 1 : 0;
    for (int year = 1; year <= work.PlanYears(); ++year) sum += work.Item(Amounts, year);
    return sum > 0;
}

// Whether the investment also grows in value, beside the income that it pays, has grown before the
// plan, or distributes gains.
bool HasGains(const SetWork& work, const CashFundFields& fields) {
    constexpr double kNothing = 0.00001;
    if (work.Item(Terms, CashFundFields::OpeningGain) != 0) return true;
    if (work.Item(Terms, CashFundFields::Investment) == Line::StocksMutualFunds &&
        work.Item(Terms, fields.Distributions) > 0) {
        return true;
    }
    double growth = work.Item(Terms, fields.Growth);
    if (IsKeptIncome(RoundToInt(work.Item(Terms, fields.IncomeLine)))) {
        growth -= work.Item(Terms, fields.IncomeRate);
    }
    return std::abs(growth) > kNothing;
}

void CheckLines(SetWork& work) {
    const CashFundFields fields = CashFundFieldsOf(work.Set.SetType());
    double& investment = work.Item(Terms, CashFundFields::Investment);
    double& income = work.Item(Terms, fields.IncomeLine);
    if (investment == 0 || investment > kLastDebt) {
        income = 0;
        return;
    }
    if (work.Set.SetType() == Line::ShortfallLoan) {
        if (income == 0) income = Line::PersonalInterestExpense;
        return;
    }

    if (investment < Line::BankAccounts || investment > Line::OtherPersonalAssets) {
        investment = Line::BankAccounts;
    }
    if (income == 0) return;  // it only grows
    const bool known = (income >= Line::ClientWages && income <= Line::Entertainment) ||
                       income == Line::TaxFreeInterestNoncash;
    if (!known) income = Line::TaxableInterestCash;
}

// A fund without yearly amounts takes all excess cash, and one with an opening amount can be sold:
// their gains are taxed too.
void KeepGains(SetWork& work) {
    if (work.Set.SetType() == Line::ShortfallLoan) return;
    const double investment = work.Item(Terms, CashFundFields::Investment);
    if (investment <= 0 || investment > kLastDebt) return;
    if (!HasGains(work, CashFundFieldsOf(work.Set.SetType()))) return;
    work.KeepLine(CashFundResult::Gains);
    work.KeepLine(CashFundResult::Basis);
}

}  // namespace

void ConsolidateCategoryLinkSet(SetWork& work) {
    RestoreEnteredValues(work.Set, Terms);  // cleared while the other one was missing
    double& investment = work.Item(Terms, CashFundFields::Investment);
    investment = RoundToInt16(investment) % BalanceOffset;
    if (IsUsed(work)) CheckLines(work);
    KeepGains(work);
    work.KeepLine(CashFundResult::Sales);
    work.KeepLine(CashFundResult::Purchases);
}

}  // namespace zintra
