#include "consolidation/retirement_plan.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "consolidation/plan_payout.h"
#include "consolidation/plan_withdrawals.h"
#include "consolidation/set_values.h"
#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

float FirstDayOf(int calendarYear) {
    return DayNumberFromDate(calendarYear, 1, 1);
}

// --- Money from other plans -------------------------------------------------------------------

bool ComesFromRothPlan(const Plan& plan, const AnnuityEvent& event) {
    if (event.Source == 0) return false;
    const SetLineRecord& transfer = plan.SetLine(event.Source);
    return IsRothPlan(transfer.SetType,
                      RoundToInt(Characteristic(plan, transfer.Dsi, CharacteristicsField::Kind)));
}

// What enters a Roth account has been taxed, if only on the way in; between Roth accounts
// earnings stay earnings.
void CountAsTaxed(const Plan& household, AnnuityEvent& event) {
    if (ComesFromRothPlan(household, event)) return;
    event.AfterTax += event.PreTax;
    event.PreTax = 0;
}

// Whether money that the plan pays out on its day can arrive in another plan on the same day.
class SameDayTransfers {
  public:
    explicit SameDayTransfers(const RetirementPlan& plan) : plan_(plan) {}

    bool Reach(int dsi) {
        reached_.clear();
        return Reach(plan_.Work.Set.Dsi, dsi);
    }

  private:
    bool Reach(int from, int to) {
        if (std::ranges::find(reached_, from) != reached_.end()) return false;
        reached_.push_back(from);
        if (DayNumberFromDateNumber(Field(from, PayoutField::Date)) != plan_.Payout.Day) {
            return false;
        }
        return std::ranges::any_of(PayoutField::Receivers, [&](int row) {
            const int receiver = RoundToInt(Field(from, row));
            if (receiver == 0 || Field(from, row + 1) == 0) return false;
            return receiver == to || Reach(receiver, to);
        });
    }

    double Field(int dsi, int index) const {
        const SetWork& work = plan_.Work;
        if (dsi == work.Set.Dsi) return work.Item(plan_.Payout.Item, index);
        return work.Household.GetSetLineValue(work.Household.FindSetLine(Line::Rollover, dsi),
                                              index);
    }

    const RetirementPlan& plan_;
    std::vector<int> reached_;
};

// Money that arrives on the day of the payout is paid out with the rest. What comes from plans
// that receive a part of this payout arrives later on that day: it would go round for ever.
void DelayReturningMoney(RetirementPlan& plan) {
    constexpr float kLaterThatDay = 0.5F;
    SameDayTransfers transfers(plan);
    std::vector<AnnuityEvent>& events = plan.Events.Rows();
    for (AnnuityEvent& event : events) {
        if (event.Source == 0 || event.Day != plan.Payout.Day) continue;
        const int source = plan.Work.Household.SetLine(event.Source).Dsi;
        if (transfers.Reach(source)) event.Day += kLaterThatDay;
    }
    std::ranges::stable_sort(events, {}, &AnnuityEvent::Day);
}

// --- Terms ------------------------------------------------------------------------------------

// A year from before the owner's birth is a slip of the planner, whatever follows from it.
void CheckYear(const RetirementPlan& plan, int year) {
    const int firstYear = plan.YearOf(1);
    const int birth = firstYear - AgeOf(plan, plan.Owner, firstYear);
    if (year == 0 || year >= birth) return;
    NoticeOf(plan.Work, "The year " + std::to_string(year) + " lies before the owner's birth in " +
                            std::to_string(birth) + ".");
}

// --- A year -----------------------------------------------------------------------------------

// Carries the balance through the parts of one year.
class PlanYear {
  public:
    PlanYear(RetirementPlan& plan, int yearIndex)
        : plan_(plan),
          yearIndex_(yearIndex),
          carriedTo_(FirstDayOf(plan.YearOf(yearIndex))),
          end_(FirstDayOf(plan.YearOf(yearIndex) + 1)),
          length_(end_ - carriedTo_),
          nextEvent_(
              std::ranges::lower_bound(plan.Events.Rows(), carriedTo_, {}, &AnnuityEvent::Day)) {}

    void CarryToPayout() {
        Grow(plan_.Payout.Day);
        TakeEvents(plan_.Payout.Day);
    }
    void CarryToEnd() {
        constexpr float kLateOnTheLastDay = 0.5F;
        Grow(end_);
        TakeEvents(end_ - kLateOnTheLastDay);
    }

    double GrowthLeft() const { return GrowthFrom(carriedTo_, end_); }

  private:
    double GrowthFrom(float day, float until) const {
        return std::pow(NotNegative(1 + plan_.Growth), (until - day) / length_);
    }

    void Grow(float until) {
        plan_.Balance *= GrowthFrom(carriedTo_, until);
        carriedTo_ = until;
    }

    void TakeEvents(float last) {
        const auto end = plan_.Events.Rows().end();
        for (; nextEvent_ != end && nextEvent_->Day <= last; ++nextEvent_) {
            const double amount = nextEvent_->AfterTax + nextEvent_->PreTax;
            plan_.Balance += amount * GrowthFrom(nextEvent_->Day, carriedTo_);
            plan_.Basis += nextEvent_->AfterTax;
        }
        if (IsMatureRoth(plan_, yearIndex_)) plan_.Basis = plan_.Balance;
    }

    RetirementPlan& plan_;
    const int yearIndex_;
    float carriedTo_;  // day number
    const float end_;
    const double length_;
    std::vector<AnnuityEvent>::const_iterator nextEvent_;
};

// --- Contributions ----------------------------------------------------------------------------

// Whether the plan takes in something else than after the last consolidation.
bool HasOtherContributions(const RetirementPlan& plan) {
    constexpr std::array kResults{PlanResult::TaxedPay,      PlanResult::TaxedPay + 1,
                                  PlanResult::Deductible,    PlanResult::Deductible + 1,
                                  PlanResult::Nondeductible, PlanResult::CompanyContributions};
    constexpr std::array kEnteredByYear{1, 2, 3, 4};  // items of other plans
    const LoadedSet& set = plan.Work.Set;
    const auto differs = [&](const SetItemRecord& place, std::span<const double> now) {
        return place.Line != 0 &&
               !std::ranges::equal(now, plan.Work.Household.SetLineValues(place.SetLine));
    };
    return std::ranges::any_of(kResults,
                               [&](int slot) {
                                   return differs(set.LineLayout[slot],
                                                  set.ConsolidatedValues.Row(slot));
                               }) ||
           (set.SetType() == Line::OtherRetirementPlan &&
            std::ranges::any_of(kEnteredByYear, [&](int item) {
                return differs(set.ItemLayout[item], set.ItemValues.Row(item));
            }));
}

}  // namespace

int AgeOf(const RetirementPlan& plan, Person person, int calendarYear) {
    return calendarYear -
           static_cast<int>(DateOf(plan.Work.Household, PersonalDate::BirthYear, person));
}

void CollectTransfers(RetirementPlan& plan) {
    Plan& household = plan.Work.Household;
    std::vector<AnnuityEvent>& events = plan.Events.Rows();
    std::erase_if(events, [](const AnnuityEvent& event) { return event.Source != 0; });
    plan.Events.CollectAnnuityEvents(household, plan.Work.Set.Dsi);
    const float planBegins = FirstDayOf(household.FirstPlanYear());
    std::erase_if(events, [&](const AnnuityEvent& event) { return event.Day < planBegins; });
    if (plan.Payout.YearIndex != 0) DelayReturningMoney(plan);
    if (plan.Roth) {
        for (AnnuityEvent& event : events) CountAsTaxed(household, event);
    }
}

void DescribePlan(RetirementPlan& plan) {
    plan.Owner = OwnerOf(plan.Work);
    plan.Kind = RoundToInt(plan.Work.Characteristic(CharacteristicsField::Kind));
    plan.Roth = IsRothPlan(plan.Work.Set.SetType(), plan.Kind);
}

RetirementPlan OpenRetirementPlan(SetWork& work, const PlanItems& items) {
    RetirementPlan plan(work);
    DescribePlan(plan);
    plan.Payout = ReadPayout(work, items.Payout);
    if (plan.Kind != Characteristic(work.Household, work.Set.Dsi, CharacteristicsField::Kind)) {
        FlagTransferPartners(work.Household, work.Set.Dsi);
    }

    plan.Balance = work.Item(PlanItem::Terms, 0);
    plan.Basis = plan.Roth
                     ? plan.Balance
                     : SmallerOf(NotNegative(RoundHalfUp(work.Item(items.Basis, 0))), plan.Balance);
    work.Result(PlanResult::Balance, 0) = plan.Balance;
    work.Result(PlanResult::Basis, 0) = plan.Basis;

    CollectTransfers(plan);
    return plan;
}

void ReadPlanTerms(RetirementPlan& plan, int firstContribution) {
    constexpr int kGrowth = 1;
    const auto term = [&](int afterFirstContribution) {
        return plan.Work.Item(PlanItem::Terms, firstContribution + afterFirstContribution);
    };
    plan.OpenedIn = RoundToInt(term(0));
    const int firstWithdrawal = RoundToInt(term(2));
    plan.Growth = GetItemFraction(plan.Work, kGrowth);
    plan.Withdrawal = {RoundToInt(term(3)), term(4),
                       firstWithdrawal < 1 ? NeverWithdrawn : firstWithdrawal};
}

void CheckPlanYears(const RetirementPlan& plan, int firstContribution) {
    constexpr int kYears = 3;  // the first and the last contribution, the first withdrawal
    for (int term = firstContribution; term < firstContribution + kYears; ++term) {
        CheckYear(plan, RoundToInt(plan.Work.Item(PlanItem::Terms, term)));
    }
}

void AddContributions(RetirementPlan& plan, int yearIndex, const PlanContributions& contributions) {
    plan.Work.Result(PlanResult::CompanyContributions, yearIndex) = contributions.Company;
    plan.OwnerResult(PlanResult::TaxedPay, yearIndex) = contributions.TaxedPay;
    plan.OwnerResult(PlanResult::Deductible, yearIndex) = contributions.Deductible;
    plan.Work.Result(PlanResult::Nondeductible, yearIndex) = contributions.Nondeductible;
    const double taxed = contributions.TaxedPay + contributions.Nondeductible;
    const double all = taxed + contributions.Company + contributions.Deductible;
    plan.Balance += all;
    plan.Basis += plan.Use == WithdrawalUse::Usual ? taxed : all;  // education is never taxed
}

void CarryThroughYear(RetirementPlan& plan, int yearIndex) {
    PlanYear year(plan, yearIndex);
    if (plan.Payout.YearIndex == yearIndex) {
        year.CarryToPayout();
        PayOut(plan, year.GrowthLeft());
    }
    year.CarryToEnd();
    WithdrawAtYearEnd(plan, yearIndex);
}

// Who has a plan at work deducts less of what he pays into an account, and company plans of one
// owner share their limits. Accounts follow nobody: the projection settles them among themselves.
void FlagPlansOfSameLimits(const RetirementPlan& plan) {
    const LoadedSet& set = plan.Work.Set;
    if (set.SetType() == Line::Ira || !HasOtherContributions(plan)) return;
    Plan& household = plan.Work.Household;
    for (const int setType : {Line::Ira, Line::CompanyRetirementPlan}) {
        for (const int s : household.SetLinesOf(setType)) {
            const SetLineRecord& other = household.SetLine(s);
            const bool follows = setType == Line::Ira || other.Dsi > set.Dsi;
            if (other.SetType == setType && follows) household.FlagForReconsolidation(s);
        }
    }
}

void ConsolidateRetirementPlan(SetWork& work) {
    switch (work.Set.ConsolidationClass()) {
        case ConsolidationClass::PersonalPlan:
            return work.Set.SetType() == Line::KeoghPlans ? ConsolidateKeoghPlan(work)
                                                          : ConsolidateIra(work);
        case ConsolidationClass::CompanyPlan:
            return ConsolidateCompanyPlan(work);
        case ConsolidationClass::OtherPlan:
            return ConsolidateOtherRetirementPlan(work);
        case ConsolidationClass::LumpSum:
            return ConsolidateLumpSumDistribution(work);
        default:
            return ConsolidateDeferredAccount(work);
    }
}

}  // namespace zintra
