// Deferred compensation that the plan follows as an account, funded by the employer or not.
// Deposits earn the whole year's growth; payouts come at its end, as far as there is money. A set
// that never holds any is no account but a list of payouts. The gain of a lump sum has no line that
// the household receives it on; it is paid as a pension.
#include <algorithm>
#include <span>

#include "consolidation/retirement_plan.h"
#include "consolidation/set_values.h"
#include "entry/evaluation.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr std::array kFundedDeposits{1, 2};  // items: of the employer, of the employee
constexpr int kLumpSumGain = 6;
constexpr std::array kFundedPayouts{3, 4, 5, kLumpSumGain};
constexpr std::array kDeposits{1};
constexpr std::array kPayouts{2, 3};

double SumOf(const SetWork& work, std::span<const int> items, int year) {
    double sum = 0;
    for (const int item : items) sum += work.Item(item, year);
    return sum;
}

void WarnOfShortfall(const SetWork& work, int year, double missing) {
    NoticeOf(work, "In " + std::to_string(work.Household.CalendarYear(year)) + " the payouts are " +
                       DecimalText(RoundHalfUp(missing)) +
                       " more than the account holds. It pays what it has.");
}

}  // namespace

void ConsolidateDeferredAccount(SetWork& work) {
    const bool funded = work.Set.ConsolidationClass() == ConsolidationClass::FundedDeferredPay;
    const std::span<const int> deposits =
        funded ? std::span<const int>(kFundedDeposits) : kDeposits;
    const std::span<const int> payouts = funded ? std::span<const int>(kFundedPayouts) : kPayouts;
    const Person owner = OwnerOf(work);
    for (const int item : deposits) EndWithEarnings(work, item, owner);
    for (const int item : payouts) RestoreEnteredValues(work.Set, item);  // the last run cut them

    double balance = work.Item(PlanItem::Terms, 0);
    work.Result(PlanResult::Balance, 0) = balance;
    bool isAccount = balance > 0;
    bool warned = false;
    for (int year = 1; year <= work.PlanYears(); ++year) {
        balance = (balance + SumOf(work, deposits, year)) * (1 + GetItemFraction(work, year));
        isAccount |= balance > 0;
        const double wanted = SumOf(work, payouts, year);
        if (isAccount && wanted > balance + 0.5) {
            if (!warned) WarnOfShortfall(work, year, wanted - balance);
            warned = true;
            for (const int item : payouts) work.Item(item, year) *= NotNegative(balance) / wanted;
        }
        balance = NotNegative(balance - wanted);
        work.Result(PlanResult::Balance, year) = balance;
        if (funded) {
            const int pension = PlanResult::TaxableWithdrawals + static_cast<int>(owner);
            work.Result(pension, year) = work.Item(kLumpSumGain, year);
        }
    }
}

}  // namespace zintra
