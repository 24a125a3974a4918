#include "engine/retirement_accounts.h"

#include <algorithm>
#include <cmath>

#include "consolidation/ira.h"
#include "consolidation/plan_withdrawals.h"
#include "consolidation/set_values.h"
#include "core/retirement_terms.h"
#include "platform/number.h"

namespace zintra {

namespace {

// Results that the projection writes year by year.
constexpr int kYearlyResults[] = {PlanResult::Balance,
                                  PlanResult::Deductible,
                                  PlanResult::Deductible + 1,
                                  PlanResult::Nondeductible,
                                  PlanResult::UntaxedWithdrawals,
                                  PlanResult::TaxableWithdrawals,
                                  PlanResult::TaxableWithdrawals + 1,
                                  PlanResult::Basis};

LoadedSet OpenSet(Plan& plan, int dsi) {
    LoadedSet set(plan);
    set.Open(Line::Ira, dsi);
    return set;
}

}  // namespace

// --- One account --------------------------------------------------------------------------------

struct RetirementAccounts::Account {
    Account(ConsolidationRun& run, const PlansAtWork& plansAtWork, int dsi)
        : Set(OpenSet(run.Household, dsi)),
          Work(PrepareWork(run, Set)),
          Ira(OpenIra(Work)),
          Contributions(Ira, plansAtWork) {}
    Account(const Account&) = delete;

    bool PaysOutIn(int yearIndex) const { return Ira.Payout.YearIndex == yearIndex; }
    void CarryThrough(int yearIndex);

    LoadedSet Set;  // with the results of this projection
    SetWork Work;
    RetirementPlan Ira;
    const IraContributions Contributions;

    // Of the year in work.
    PlanContributions PaidIn;
    double CashWithdrawal = 0;
    double Available = 0;  // for it
    double UntaxedShare = 0;

  private:
    void ClearResults(int yearIndex);
};

void RetirementAccounts::Account::ClearResults(int yearIndex) {
    for (const int slot : kYearlyResults) Work.Result(slot, yearIndex) = 0;
    if (!PaysOutIn(yearIndex)) return;
    std::ranges::fill(Set.ConsolidatedValues.Row(PlanResult::Transfers), 0.0);
    std::ranges::fill(Set.ConsolidatedValues.Row(PlanResult::ConversionIncome), 0.0);
}

// From the end of the year before to the end of this one.
void RetirementAccounts::Account::CarryThrough(int yearIndex) {
    ClearResults(yearIndex);
    Ira.Balance = Work.Result(PlanResult::Balance, yearIndex - 1);
    Ira.Basis = Work.Result(PlanResult::Basis, yearIndex - 1);
    AddContributions(Ira, yearIndex, PaidIn);
    CarryThroughYear(Ira, yearIndex);

    const double grownContributions = (PaidIn.Deductible + PaidIn.Nondeductible) * (1 + Ira.Growth);
    Available = NotNegative(std::floor(AvailableIn(Ira, yearIndex) - grownContributions));
    UntaxedShare = UntaxedShareIn(Ira, yearIndex);
    CashWithdrawal = SmallerOf(CashWithdrawal, Available);
    if (CashWithdrawal > 0) Withdraw(Ira, yearIndex, CashWithdrawal);
}

// --- All accounts of a year ---------------------------------------------------------------------

RetirementAccounts::RetirementAccounts(ProjectionRun& run)
    : run_(run), consolidation_(run.Household), plansAtWork_(run.Household) {
    for (const int setLine : run.Household.SetLinesOf(Line::Ira)) {
        const SetLineRecord& record = run.Household.SetLine(setLine);
        if (record.SetType != Line::Ira) continue;  // a fund of cash management that invests here
        accounts_.push_back(std::make_unique<Account>(consolidation_, plansAtWork_, record.Dsi));
    }
    contributions_.resize(accounts_.size());
}
RetirementAccounts::~RetirementAccounts() = default;

// The income of the year isn't known yet, so that of the year before has to do for the limits.
void RetirementAccounts::StartYear() {
    const YearValues& year = run_.Year;
    LimitIraContributions(
        Contributions(),
        IraLimitsOf(run_.Household, year.Year, year.Status, run_.IraLimit,
                    year.Prior(Line::AdjustedGrossIncome), year.Prior(Line::ModifiedAgi)));
    for (std::size_t i = 0; i < accounts_.size(); ++i) {
        accounts_[i]->CashWithdrawal = 0;
        accounts_[i]->PaidIn = PaidIn(contributions_[i]);
        Project(*accounts_[i]);
    }
    PassOnTransfers();
    TotalLines();
}

std::span<IraContribution> RetirementAccounts::Contributions() {
    for (std::size_t i = 0; i < accounts_.size(); ++i) {
        contributions_[i] = accounts_[i]->Contributions.WantedIn(run_.Index());
    }
    return contributions_;
}

void RetirementAccounts::BookContributions() {
    for (std::size_t i = 0; i < accounts_.size(); ++i) {
        const PlanContributions paidIn = PaidIn(contributions_[i]);
        if (paidIn == accounts_[i]->PaidIn) continue;
        accounts_[i]->PaidIn = paidIn;
        Project(*accounts_[i]);
    }
    PassOnTransfers();
    TotalLines();
}

void RetirementAccounts::Project(Account& account) {
    account.CarryThrough(run_.Index());
    Store(account);
    if (account.PaysOutIn(run_.Index())) StorePayout(account);
}

void RetirementAccounts::Store(Account& account) {
    Plan& plan = run_.Household;
    for (const int slot : kYearlyResults) {
        const int setLine = account.Set.LineLayout[slot].SetLine;
        const double value = account.Work.Result(slot, run_.Index());
        if (value == plan.GetSetLineValue(setLine, run_.Index())) continue;
        if (setLine == 0) account.Set.StoreResult(slot);
        plan.SetSetLineValue(setLine, run_.Index(), value);
        linesChanged_ = true;
    }
}

void RetirementAccounts::TotalLines() {
    constexpr int kLines[] = {Line::ClientRetirementContributions,
                              Line::SpouseRetirementContributions,
                              Line::EmployeeContributions,
                              Line::ClientPensionIncome,
                              Line::SpousePensionIncome,
                              Line::UntaxedRetirementWithdrawals,
                              Line::IraBalance,
                              Line::Basis};
    if (!linesChanged_) return;
    for (const int line : kLines) run_.SumLine(line);
    linesChanged_ = false;
}

// --- What accounts roll over --------------------------------------------------------------------

void RetirementAccounts::StorePayout(Account& account) {
    Plan& plan = run_.Household;
    const auto differs = [&](int slot) {
        return !std::ranges::equal(account.Set.ConsolidatedValues.Row(slot),
                                   plan.SetLineValues(account.Set.LineLayout[slot].SetLine));
    };
    if (differs(PlanResult::ConversionIncome)) {
        account.Set.StoreResult(PlanResult::ConversionIncome);
        run_.Year[Line::OtherIncomeNoncash] =
            plan.GetLineValue(Line::OtherIncomeNoncash, run_.Index());
    }
    if (differs(PlanResult::Transfers)) {
        FlagReceivingPlans(account.Ira);
        account.Set.StoreResult(PlanResult::Transfers);
        transfersChanged_ = true;
    }
}

// The receivers are flagged, and may pass on in turn what they get.
void RetirementAccounts::PassOnTransfers() {
    Plan& plan = run_.Household;
    for (std::size_t round = 0; transfersChanged_ && round <= accounts_.size(); ++round) {
        transfersChanged_ = false;
        for (const int dsi : consolidation_.ReconsolidateReceivers()) ReloadLinesOf(dsi);
        for (const std::unique_ptr<Account>& account : accounts_) {
            const int setLine = account->Set.MainSetLine();
            const int flags = plan.SetLineFlags(setLine);
            if ((flags & SetLineFlag::Reconsolidate) == 0) continue;
            plan.SetSetLineFlags(setLine, flags & ~SetLineFlag::Reconsolidate);
            CollectTransfers(account->Ira);
            Project(*account);
        }
    }
    transfersChanged_ = false;
}

// All lines that such a set can have: what is 0 now has no set line any more.
void RetirementAccounts::ReloadLinesOf(int dsi) {
    Plan& plan = run_.Household;
    LoadedSet receiver(plan);
    receiver.Open(plan.SetLine(FindRetirementPlan(plan, dsi)).SetType, dsi);
    const auto reload = [&](int line) { run_.Year[line] = plan.GetLineValue(line, run_.Index()); };
    reload(receiver.SetType());
    for (const SetItemRecord& result : receiver.LineLayout) {
        if (result.Line != 0) reload(result.Line);
    }
}

// --- Cash management ----------------------------------------------------------------------------

RetirementAccounts::Account& RetirementAccounts::At(int account) const {
    if (account < 0 || account >= Count()) ThrowOutOfRange("account", account, 0, Count() - 1);
    return *accounts_[static_cast<std::size_t>(account)];
}

int RetirementAccounts::FindAccount(int setLine) const {
    const auto found = std::ranges::find(
        accounts_, setLine, [](const auto& account) { return account->Set.MainSetLine(); });
    return found == accounts_.end() ? -1 : static_cast<int>(found - accounts_.begin());
}

Person RetirementAccounts::Owner(int account) const {
    return At(account).Ira.Owner;
}
double RetirementAccounts::TaxFreeShare(int account) const {
    return At(account).UntaxedShare;
}
double RetirementAccounts::MostToWithdraw(int account) const {
    return At(account).Available;
}
double RetirementAccounts::CashWithdrawal(int account) const {
    return At(account).CashWithdrawal;
}

void RetirementAccounts::SetCashWithdrawal(int account, double amount) {
    At(account).CashWithdrawal = RoundHalfUp(NotNegative(amount));
    Project(At(account));
}

}  // namespace zintra
