// Deferred compensation that the plan follows as an account (consolidation classes 18, funded by
// the employer, and 25). Deposits earn the whole year's growth; payouts come at its end.
#include <span>

#include "consolidation/retirement_plan.h"
#include "consolidation/set_values.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kFunded = 18;
constexpr std::array kFundedDeposits{1, 2};  // items: of the employer, of the employee
constexpr std::array kFundedPayouts{3, 4, 5, 6};
constexpr std::array kDeposits{1};
constexpr std::array kPayouts{2, 3};

double SumOf(const SetWork& work, std::span<const int> items, int year) {
    double sum = 0;
    for (const int item : items) sum += work.Item(item, year);
    return sum;
}

// What was entered is received all the same: an employer pays what it owes.
void WarnOfShortfall(const SetWork& work, int year, double missing) {
    NoticeOf(work, "In " + std::to_string(work.Household.CalendarYear(year)) + " the payouts are " +
                       DecimalText(RoundHalfUp(missing)) + " more than the account holds.");
}

}  // namespace

void ConsolidateDeferredAccount(SetWork& work) {
    const bool funded = work.Set.ConsolidationClass() == kFunded;
    const std::span<const int> deposits =
        funded ? std::span<const int>(kFundedDeposits) : kDeposits;
    const std::span<const int> payouts = funded ? std::span<const int>(kFundedPayouts) : kPayouts;
    const bool spouse = GetSpouseOwnerFlag(work, PlanItem::Characteristics);
    for (const int item : deposits) EndWithEarnings(work, item, spouse);

    double balance = work.Item(PlanItem::Terms, 0);
    work.Result(PlanResult::Balance, 0) = balance;
    bool holdsMoney = balance > 0;  // else the set is a list of payouts and no account
    for (int year = 1; year <= work.PlanYears(); ++year) {
        balance = (balance + SumOf(work, deposits, year)) * (1 + GetItemFraction(work, year));
        holdsMoney |= balance > 0;
        balance -= SumOf(work, payouts, year);
        if (balance < -0.5 && holdsMoney) {
            WarnOfShortfall(work, year, -balance);
            holdsMoney = false;
        }
        balance = NotNegative(balance);
        work.Result(PlanResult::Balance, year) = balance;
    }
}

}  // namespace zintra
