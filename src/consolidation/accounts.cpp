// Accounts and running loans, carried forward year by year at the rate that the planner entered
// (consolidation classes 1 and 2). Deposits and withdrawals count as made in the middle of the
// year. Loans are class 1: in a what-if profile the owner's death pays them off.
#include "consolidation/set_values.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item {
    Rate = 0,            // year index 0 the opening balance, then the rate in percent
    Deposits = 1,        // of a loan: new borrowing
    Withdrawals = 2,     // of a loan: repayments
    EarningsEntered = 3  // taken in place of the computed ones
};

enum Result {
    Balance = 0,         // at the end of the year
    EarningsPaid = 1,    // received in cash
    EarningsKept = 2,    // left in the account
    TaxFreePaid = 3,     // the two for bonds that the state doesn't tax either
    TaxFreeKept = 4,     //
    Withdrawn = 5,       // in whole amounts
    CashManagement = 19  // of it, what cash management took
};

constexpr double kLostBalance = -100;  // rate that wipes out what was brought forward

class Account {
  public:
    explicit Account(SetWork& work)
        : work_(work),
          setType_(work.Set.SetType()),
          paidOut_(setType_ != Line::BankAccounts && KeptCode() == 0),
          earningsSlot_(EarningsSlot()),
          payoffYear_(PayoffYear()),
          earningsEntered_(AllEntries(work, EarningsEntered)) {}

    void CarryForward() {
        work_.Result(Balance, 0) = work_.Item(Rate, 0);
        for (int year = 1; year <= work_.PlanYears(); ++year) ComputeYear(year);
        if (Is(ConsolidationClass::Account) && KeptCode() == 2) {
            for (double& earnings : work_.Set.ConsolidatedValues.Row(earningsSlot_)) earnings = 0;
        }
    }

  private:
    bool Is(ConsolidationClass type) const { return work_.Set.ConsolidationClass() == type; }
    double KeptCode() const { return work_.Characteristic(CharacteristicsField::EarningsKept); }

    int EarningsSlot() const {
        const bool taxFree = setType_ == Line::MunicipalBonds &&
                             work_.Characteristic(CharacteristicsField::TaxedByState) != 1;
        if (paidOut_) return taxFree ? TaxFreePaid : EarningsPaid;
        return taxFree ? TaxFreeKept : EarningsKept;
    }

    // 0 when nothing pays the loan off, or when the planner entered that year's repayment.
    int PayoffYear() const {
        if (!Is(ConsolidationClass::RunningDebt) || !work_.WhatIf()) return 0;
        const int year = GetDeathOfOwner(work_);
        return OwnEntries(work_, Withdrawals)[year] ? 0 : year;
    }

    void ComputeYear(int year) {
        const double before = work_.Result(Balance, year - 1);
        const double deposits = work_.Item(Deposits, year);
        const double percent = work_.Item(Rate, year);
        const double rate = percent == kLostBalance ? 0 : percent / 100;
        const double entered = earningsEntered_[year] ? work_.Item(EarningsEntered, year) : 0;

        const double most = MostToWithdraw(before, deposits, rate, entered);
        if (work_.CashNeeded != 0 && year == work_.CashYear) TakeCash(year, most, rate);
        double withdrawn = work_.Item(Withdrawals, year) + work_.Result(CashManagement, year);
        if (year == payoffYear_) withdrawn = deposits + before;
        withdrawn = SmallerOf(withdrawn, most);

        const double earned = RoundHalfUp((deposits - withdrawn) * rate / 2 + rate * before);
        work_.Result(earningsSlot_, year) = entered != 0 ? entered : earned;

        const double kept = paidOut_ ? 0 : work_.Result(earningsSlot_, year);
        const double brought = work_.Item(Rate, year) == kLostBalance ? 0 : before;
        const double available = NotNegative(brought + deposits + kept);
        work_.Result(Withdrawn, year) = SmallerOf(RoundHalfUp(withdrawn), available);
        work_.Result(Balance, year) = available - work_.Result(Withdrawn, year);
    }

    // What leaves nothing in the account at the end of the year.
    double MostToWithdraw(double before, double deposits, double rate, double entered) const {
        if (paidOut_) return NotNegative(before + deposits);
        if (entered != 0) return NotNegative(before + deposits + entered);
        return deposits + before * (1 + rate) / (1 + rate / 2);
    }

    // Earnings that are paid out fall by half a year's rate on the withdrawal, so that more has to
    // be taken to raise the amount.
    void TakeCash(int year, double most, double rate) {
        const double share = paidOut_ && rate < 2 ? 1 / (1 - rate / 2) : 1;
        double& taken = work_.Result(CashManagement, year);
        taken = SmallerOf(NotNegative(work_.CashNeeded * share + taken),
                          NotNegative(most - work_.Item(Withdrawals, year)));
    }

    SetWork& work_;
    int setType_;
    bool paidOut_;
    int earningsSlot_;
    int payoffYear_;
    FilledEntries earningsEntered_;
};

}  // namespace

void ConsolidateAmountSet(SetWork& work) {
    // Education savings never pay out nor report what they earn.
    if (work.Set.SetType() == Line::Section529Plans) {
        work.Characteristic(CharacteristicsField::EarningsKept) = 2;
    }
    Account(work).CarryForward();
}

}  // namespace zintra
