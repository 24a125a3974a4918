#include <algorithm>

#include "analysis/questions/rules.h"
#include "consolidation/plan_payout.h"
#include "core/names.h"
#include "core/retirement_terms.h"
#include "engine/cash_flow_assets.h"

namespace zintra {

namespace {

constexpr int kShareRolledOver = PayoutField::Receivers[0] + 1;

// Only IRAs pay when money is short. A plan is rolled over when the work has ended. After a death
// or disability that is earlier, and the scenario needs a date of its own.
class Rollover {
  public:
    Rollover(const Plan& plan, const EnteredSet& account)
        : plan_(plan),
          account_(account),
          owner_(OwnerOf(plan, account.Dsi())),
          usual_(UsualYear()),
          event_(YearOfEvent()),
          year_(MinInt(usual_, event_)) {}

    // Who has entered a share of 0 leaves the money where it is. What a scenario has of its own
    // says nothing of the retirement.
    bool IsOpen() const {
        if (year_ > plan_.ComputedYears() || Balance() < 1) return false;
        const bool stays = account_.IsEntered(Line::Rollover, kShareRolledOver) &&
                           account_(Line::Rollover, kShareRolledOver) == 0;
        const bool isOther = !IsOfScenario() && account_.HasOwnEntries(Line::Rollover);
        const int payout = plan_.FindSetLine(Line::Rollover, account_.Dsi());
        return !stays && !isOther &&
               PayoutYear(plan_.SetLineValues(payout)) != plan_.CalendarYear(year_);
    }

    Slip Ask() const {
        const int scenario = IsOfScenario() ? plan_.ActiveProfile : Profile::CommonData;
        const char* const event = !IsOfScenario()          ? "has retired"
                                  : IsAboutDeath(scenario) ? "has died"
                                                           : "is disabled";
        AdvisedEntries entries(plan_, account_.Type());
        const double planned = account_(Line::Rollover, kShareRolledOver);
        entries.Add(Line::Rollover, kShareRolledOver, DecimalText(planned > 0 ? planned : 100));
        entries.Add(Line::Rollover, PayoutField::Date,
                    "1/1/" + std::to_string(plan_.CalendarYear(year_)));
        return Question("rollover",
                        Slip{account_.Type(),
                             account_.Dsi(),
                             Line::Rollover,
                             kShareRolledOver,
                             account_.Title(),
                             {},
                             scenario},
                        "This plan holds # when # #, but pays nothing when money is short. Enter "
                        "#: an IRA then pays what is needed.",
                        Balance(), FirstNameOf(plan_, IsOfScenario() ? Affected() : owner_),
                        std::string(event), entries);
    }

  private:
    bool IsOfScenario() const { return event_ < usual_; }

    Person Affected() const {
        return IsAboutSpouse(plan_.ActiveProfile) ? Person::Spouse : Person::Client;
    }

    int YearOfEvent() const {
        const int scenario = plan_.ActiveProfile;
        const int never = plan_.PlanYears() + 1;
        if (scenario <= Profile::Retirement) return never;
        const LifeEvents events = EventsOf(plan_, Affected());
        const int event = MaxInt(IsAboutDeath(scenario) ? events.Death : events.EarningsEnd, 1);
        if (Affected() == owner_) return event;
        const int free = MaxInt(event, FreeWithdrawalYear(plan_, owner_));
        return IsWithoutTrustee() && LacksMoneyForAWhile(free) ? free : never;
    }

    // What is paid in after the rollover stays in the plan: it doesn't help where money is used up.
    bool LacksMoneyForAWhile(int first) const {
        const auto lacks = [&](int year) {
            return plan_.GetLineValue(Line::CashBalance, year) < 0;
        };
        while (first < usual_ && !lacks(first)) ++first;
        return first < usual_ && !lacks(plan_.ComputedYears());
    }

    // SEP and SIMPLE plans, and those of the self-employed: their owners needn't retire first.
    bool IsWithoutTrustee() const {
        constexpr int kKinds[] = {4, 7, 8, 9};  // 10 more with additional contributions from 50 on
        const int kind = RoundToInt(account_(Line::Characteristics, CharacteristicsField::Kind));
        return account_.Type() == Line::KeoghPlans ||
               (account_.Type() == Line::CompanyRetirementPlan &&
                std::ranges::find(kKinds, kind % 10) != std::end(kKinds));
    }

    // The first one without pay and contributions, from 59 1/2 on.
    int UsualYear() const {
        int year = MaxInt(RetirementIndex(plan_, owner_), 1);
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

    double Balance() const { return account_(account_.Type() + BalanceOffset, year_ - 1); }

    const Plan& plan_;
    const EnteredSet& account_;
    const Person owner_;
    const int usual_;  // year indexes
    const int event_;  // beyond the plan where none frees the money
    const int year_;   // from which on the money could be used
};

}  // namespace

std::vector<Slip> AskAboutRollovers(const Plan& plan) {
    std::vector<Slip> questions;
    for (const int type :
         {Line::CompanyRetirementPlan, Line::OtherRetirementPlan, Line::KeoghPlans}) {
        for (const EnteredSet& account : SetsOf(plan, type)) {
            if (SavesForEducation(plan, type, account.Dsi())) continue;
            const Rollover rollover(plan, account);
            if (rollover.IsOpen()) questions.push_back(rollover.Ask());
        }
    }
    return questions;
}

}  // namespace zintra
