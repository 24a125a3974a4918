#include "analysis/needs/plan_access.h"

#include "core/characteristics.h"
#include "engine/cash_flow_assets.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

class Access {
  public:
    Access(const Plan& plan, const EnteredSet& account)
        : plan_(plan),
          account_(account),
          owner_(OwnerOf(plan, account.Dsi())),
          never_(plan.PlanYears() + 1) {}

    PlanAccess Find() const {
        const int stops = FirstYearWithoutWork();
        const int usual = UsualYear(stops);
        return {usual, YearOfEvent(usual), YearOfOwnPayments(stops)};
    }

  private:
    int FirstYearWithoutWork() const {
        const ProfileScope base(plan_, Profile::CommonData);
        int year = MinInt(MaxInt(RetirementIndex(plan_, owner_), 1), never_);
        while (year > 1 && AllEarnings(plan_, owner_, year - 1) < 1) --year;
        return year;
    }

    // The first one without pay and contributions, from 59 1/2 on.
    int UsualYear(int year) const {
        while (year <= plan_.PlanYears() && TakesIn(year)) ++year;
        const ProfileScope base(plan_, Profile::CommonData);
        return MaxInt(year, FreeWithdrawalYear(plan_, owner_));
    }

    bool TakesIn(int year) const {
        return std::ranges::any_of(
            std::array{Line::ClientRetirementContributions, Line::SpouseRetirementContributions,
                       Line::EmployeeContributions},
            [&](int line) { return account_(line, year) >= 1; });
    }

    // After a death or disability it is rolled over earlier.
    int YearOfEvent(int usual) const {
        const int scenario = plan_.ActiveProfile;
        if (scenario <= Profile::Retirement) return never_;
        const Person affected = IsAboutSpouse(scenario) ? Person::Spouse : Person::Client;
        const LifeEvents events = EventsOf(plan_, affected);
        const int event = MaxInt(IsAboutDeath(scenario) ? events.Death : events.EarningsEnd, 1);
        if (affected == owner_) return event;
        const int free = MaxInt(event, FreeWithdrawalYear(plan_, owner_));
        return IsWithoutTrustee() && LacksMoneyForAWhile(free, usual) ? free : never_;
    }

    // What is paid in after the rollover stays in the plan: it doesn't help where money is used up.
    bool LacksMoneyForAWhile(int first, int usual) const {
        const auto lacks = [&](int year) {
            return plan_.GetLineValue(Line::CashBalance, year) < 0;
        };
        while (first < usual && !lacks(first)) ++first;
        return first < usual && !lacks(plan_.ComputedYears());
    }

    // SEP and SIMPLE plans, and those of the self-employed: their owners needn't retire first.
    bool IsWithoutTrustee() const {
        return account_.Type() == Line::KeoghPlans || IsOneOf({4, 7, 8, 9});
    }

    bool IsOneOf(std::initializer_list<int> kinds) const {
        const int kind = RoundToInt(account_(Line::Characteristics, CharacteristicsField::Kind));
        return account_.Type() == Line::CompanyRetirementPlan &&
               std::ranges::find(kinds, kind % 10) != kinds.end();  // 10 more with catch-up
    }

    // That of the last employer, when the job ends in the year in which its owner is 55 or later. A
    // 457 plan pays at any age then.
    int YearOfOwnPayments(int stops) const {
        constexpr int kAge = 55;
        const double born = DateOf(plan_, PersonalDate::BirthYear, owner_);
        const bool isOldEnough = plan_.CalendarYear(stops) >= born + kAge || IsOneOf({5, 6});
        const bool isFree = stops > 1 && TakesIn(stops - 1) && isOldEnough &&
                            account_.Type() == Line::CompanyRetirementPlan && !IsWithoutTrustee();
        return isFree ? stops : never_;
    }

    const Plan& plan_;
    const EnteredSet& account_;
    const Person owner_;
    const int never_;
};

}  // namespace

PlanAccess AccessTo(const Plan& plan, const EnteredSet& account) {
    return Access(plan, account).Find();
}

}  // namespace zintra
