// Investments that take up excess cash and the loan that covers a shortfall (class 16). The set
// names the lines that its results go to; they are checked here, and cash management fills them.
#include <cmath>

#include "consolidation/set_values.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item {
    Terms = 0,    // year index 0 the line of the investment or loan; the others by set type
    Amounts = 2,  // by year, in percent of the cash or as amounts
};

enum Result { Sales = 4, Purchases = 5, Gains = 6, BasisKept = 20 };

constexpr int kBalanceOffset = 276;  // from an asset or debt to the line of its balance
constexpr int kLastDebt = 70;

// Year index of the line that takes the income or interest.
int IncomeIndex(int setType) {
    switch (setType) {
        case Line::ExcessCashFund:
            return 2;
        case Line::SpecificInvestments:
            return 3;
        case Line::ShortfallLoan:
            return 1;
        default:
            return 0;
    }
}

bool IsUsed(const SetWork& work) {
    // A loan has no amounts: it stands ready.
    double sum = work.Set.SetType() == Line::ShortfallLoan ? 1 : 0;
    for (int year = 1; year <= work.PlanYears(); ++year) sum += work.Item(Amounts, year);
    return sum > 0;
}

// Whether the investment also grows in value, beside the income that it pays.
bool HasGains(const SetWork& work, int incomeIndex) {
    constexpr double kNothing = 0.00001;
    const double income = work.Item(Terms, incomeIndex);
    double growth = work.Item(Terms, incomeIndex - 1);
    const bool kept =
        income == Line::TaxFreeInterestNoncash ||
        (income >= Line::TaxableInterestNoncash && income <= Line::NonqualifiedDividendsNoncash);
    if (kept) growth -= work.Item(Terms, incomeIndex + 1);
    return std::abs(growth) > kNothing;
}

void CheckLines(SetWork& work) {
    const int incomeIndex = IncomeIndex(work.Set.SetType());
    double& investment = work.Item(Terms, 0);
    double& income = work.Item(Terms, incomeIndex);
    if (investment > kLastDebt) {
        income = 0;
        return;
    }
    if (investment == 0 || income == 0) {
        investment = income = 0;
        return;
    }
    if (work.Set.SetType() == Line::ShortfallLoan) return;

    if (investment < Line::BankAccounts || investment > Line::OtherPersonalAssets) {
        investment = Line::BankAccounts;
    }
    const bool known = (income >= Line::ClientWages && income <= Line::Entertainment) ||
                       income == Line::TaxFreeInterestNoncash;
    if (!known) income = Line::TaxableInterestCash;
    if (HasGains(work, incomeIndex)) {
        work.KeepLine(Gains);
        work.KeepLine(BasisKept);
    }
}

}  // namespace

void ConsolidateCategoryLinkSet(SetWork& work) {
    work.Item(Terms, 0) = RoundToInt16(work.Item(Terms, 0)) % kBalanceOffset;
    if (IsUsed(work)) CheckLines(work);
    work.KeepLine(Sales);
    work.KeepLine(Purchases);
}

}  // namespace zintra
