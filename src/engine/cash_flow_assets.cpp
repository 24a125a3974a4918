#include "engine/cash_flow_assets.h"

#include <algorithm>
#include <ranges>

#include "consolidation/personal_plan.h"
#include "consolidation/plan_withdrawals.h"
#include "core/personal_dates.h"
#include "entry/derivation.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr double kNothing = 0.5;  // whole amounts are moved

// --- Investments of excess cash -----------------------------------------------------------------

class FundSource : public CashSource {
  public:
    explicit FundSource(CashFund& fund) : fund_(fund) {}

    double Raise(double need) override {
        const double amount = SmallerOf(fund_.AmountForCash(need), RoundHalfUp(fund_.MostToTake()));
        return Move(-amount);
    }
    double TakeBack(double excess) override {
        return -Move(SmallerOf(fund_.AmountForCash(excess), Withdrawn()));
    }
    double Withdrawn() const override { return NotNegative(-fund_.Change()); }

  private:
    double Move(double amount) {
        if (amount != 0) fund_.Add(amount);
        return fund_.CashOfAmount(-amount);
    }

    CashFund& fund_;
};

// --- Retirement accounts ------------------------------------------------------------------------

class AccountSource : public CashSource {
  public:
    AccountSource(CashStep& step, RetirementAccounts& accounts, int account, int firstYear)
        : step_(step), accounts_(accounts), account_(account), firstYear_(firstYear) {}

    double Raise(double need) override {
        if (step_.Run.Index() < firstYear_) return 0;
        const double left = accounts_.MostToWithdraw(account_) - Withdrawn();
        return Withdraw(SmallerOf(AmountForCash(need), NotNegative(left)));
    }
    double TakeBack(double excess) override {
        return -Withdraw(-SmallerOf(AmountForCash(excess), Withdrawn()));
    }
    double Withdrawn() const override { return accounts_.CashWithdrawal(account_); }

  private:
    // What is left of a dollar after tax.
    double NetShare() const { return 1 - (1 - accounts_.TaxFreeShare(account_)) * step_.TaxShare; }
    double AmountForCash(double cash) const { return RoundHalfUp(cash / NetShare()); }

    double Withdraw(double amount) {
        const double cash = amount * NetShare();
        if (amount != 0) accounts_.SetCashWithdrawal(account_, Withdrawn() + amount);
        return cash;
    }

    CashStep& step_;
    RetirementAccounts& accounts_;
    const int account_;
    const int firstYear_;
};

// --- Accounts, shares and bonds -----------------------------------------------------------------

class AssetSource : public CashSource {
  public:
    AssetSource(CashStep& step, AssetProjection& projection, int setLine)
        : step_(step), projection_(projection), main_(setLine) {}

    double Raise(double need) override { return Value() > kNothing ? Withdraw(need) : 0; }
    double TakeBack(double excess) override { return -Withdraw(-excess); }
    double Withdrawn() const override { return year_ == step_.Run.Index() ? withdrawn_ : 0; }

  private:
    double Value() const {
        const Plan& plan = step_.Run.Household;
        const SetLineRecord& record = plan.SetLine(main_);
        const int valueLine = GetPartnerSetType(record.SetType).Second;
        return plan.GetSetLineValue(plan.FindSetLine(valueLine, record.Dsi), step_.Run.Index());
    }

    double Withdraw(double cash) {
        const double raised = projection_.Withdraw(main_, cash);
        withdrawn_ = projection_.Withdrawn();
        year_ = step_.Run.Index();
        return raised;
    }

    CashStep& step_;
    AssetProjection& projection_;
    const int main_;
    double withdrawn_ = 0;
    int year_ = -1;  // in which it was
};

}  // namespace

// --- The order of sale --------------------------------------------------------------------------

int FreeWithdrawalYear(const Plan& plan, Person person) {
    constexpr int kAge = 59;
    const LifeEvents events = EventsOf(plan, person);
    const bool isDisabled = plan.CurrentProfile == DisabilityProfile(person);
    const int event = isDisabled ? events.EarningsEnd : events.Death;
    if (EnteredDate(plan, PersonalDate::BirthYear, person) == 0) return std::max(event, 1);
    const int oldEnough = YearOfHalfBirthday(plan, person, kAge) - plan.FirstPlanYear() + 1;
    return std::max(std::min(event, oldEnough), 1);
}

WithdrawalList::WithdrawalList(CashStep& step, RetirementAccounts& accounts,
                               std::vector<CashFund>& funds)
    : step_(step), projection_(step) {
    RestoreAssets();
    for (CashFund& fund : std::views::reverse(funds)) {
        if (fund.UsedFor() != CashFund::Use::Investment) continue;
        // They have no order of their own, and what went in has to come out again.
        Add(NotNegative(OrderOf(fund.MainSetLine())), std::make_unique<FundSource>(fund));
    }
    constexpr int kAssets[] = {Line::BankAccounts,    Line::MoneyMarketFunds,  Line::SavingsBonds,
                               Line::GovernmentBonds, Line::CorporateBonds,    Line::MunicipalBonds,
                               Line::Stocks,          Line::StocksMutualFunds, Line::SpecificBonds};
    for (const int setType : kAssets) {
        for (const int setLine : step.Run.Household.SetLinesOf(setType)) {
            if (step.Run.Household.SetLine(setLine).SetType != setType) continue;  // of a fund
            Add(OrderOf(setLine), std::make_unique<AssetSource>(step, projection_, setLine));
        }
    }
    for (const int setLine : step.Run.Household.SetLinesOf(Line::Ira)) {
        AddAccount(accounts, setLine);
    }
    std::ranges::stable_sort(entries_, {}, &Entry::Order);
}

// An earlier projection of the same sets has left what it took out.
void WithdrawalList::RestoreAssets() {
    Plan& plan = step_.Run.Household;
    for (const int setLine : plan.SetLinesOf(Line::CashManagementWithdrawals)) {
        const SetLineRecord& record = plan.SetLine(setLine);
        const auto isAmount = [](double value) { return value != 0; };
        if (std::ranges::none_of(plan.SetLineValues(setLine), isAmount)) continue;
        // Only a damaged plan has them for another set, or for none.
        const int asset = plan.FindSetLine(record.SetType, record.Dsi);
        if (asset == 0 || !AssetProjection::CanProject(plan, record.SetType)) continue;
        projection_.Restore(asset);
    }
    step_.ChangedLines.reset();  // the first year reads all lines afresh
}

// Lower orders are sold first, an order below 0 never.
void WithdrawalList::Add(double order, std::unique_ptr<CashSource> source) {
    if (order >= 0) entries_.push_back({order, std::move(source)});
}

double WithdrawalList::OrderOf(int setLine) const {
    Plan& plan = step_.Run.Household;
    const double own =
        Characteristic(plan, plan.SetLine(setLine).Dsi, CharacteristicsField::WithdrawalOrder);
    if (own != 0) return own;
    return plan.GetLineValue(Line::MiscPlanningInfo, PlanningField::WithdrawalOrder);
}

// The codes of accounts that are drawn on as needed say whether they come before all other assets
// or after them; a year that the planner chose for them may be earlier than the penalty ends.
void WithdrawalList::AddAccount(RetirementAccounts& accounts, int setLine) {
    constexpr int kBeforeOthers = 4;
    constexpr int kAfterOthers = 5;
    const int account = accounts.FindAccount(setLine);
    if (account < 0) return;
    const Plan& plan = step_.Run.Household;
    const int dsi = plan.SetLine(setLine).Dsi;
    const auto term = [&](int field) { return RoundToInt(plan.GetSetLineValue(setLine, field)); };

    double order = OrderOf(setLine);
    int firstYear = FreeWithdrawalYear(plan, accounts.Owner(account));
    const int code = term(PersonalTerm::WithdrawalCode);
    const bool ordered = Characteristic(plan, dsi, CharacteristicsField::WithdrawalOrder) != 0;
    if (!ordered && (code == kBeforeOthers || code == kAfterOthers)) {
        order = code == kBeforeOthers ? 0 : std::numeric_limits<double>::max();
        const int chosen = term(PersonalTerm::FirstWithdrawal);
        if (chosen > 0) firstYear = std::clamp(chosen - plan.FirstPlanYear() + 1, 1, firstYear);
    }
    if (firstYear > plan.PlanYears()) return;
    Add(order, std::make_unique<AccountSource>(step_, accounts, account, firstYear));
}

// --- Selling and taking back --------------------------------------------------------------------

double WithdrawalList::Raise(double need) {
    for (const Entry& entry : entries_) {
        if (need <= kNothing) break;
        need = NotNegative(RoundHalfUp(need - entry.Source->Raise(need)));
    }
    return need;
}

double WithdrawalList::TakeBack(double excess) {
    for (const Entry& entry : std::views::reverse(entries_)) {
        if (excess < 1) break;
        if (entry.Source->Withdrawn() <= 0) continue;
        excess = NotNegative(RoundHalfUp(excess - entry.Source->TakeBack(excess)));
    }
    return excess;
}

double WithdrawalList::Withdrawn() const {
    double sum = 0;
    for (const Entry& entry : entries_) sum += entry.Source->Withdrawn();
    return sum;
}

}  // namespace zintra
