/*
 * Looks for retirement plans outside the IRAs whose money could help sooner, and words a question
 * for each. A Rollover is built for one account and first settles the year in which its money can
 * move: that of the rollover or that of the scenario's event, whichever is earlier. IsOpen then
 * decides whether anything is left to ask, and must be tested before Ask. Ask has two questions:
 * to roll the plan over, or, where that is planned already, to let it pay until then. The plan
 * itself isn't changed; the entries are only advised.
 */
#include <algorithm>
#include <cmath>

#include "analysis/needs/plan_access.h"
#include "analysis/questions/rules.h"
#include "consolidation/plan_payout.h"
#include "core/names.h"
#include "core/retirement_terms.h"

namespace zintra {

namespace {

// The share stands in the row after that of the first receiver.
constexpr int kShareRolledOver = PayoutField::Receivers[0] + 1;

// Only IRAs pay when money is short. A plan is rolled over when the work has ended. After a death
// or disability that is earlier, and the scenario needs a date of its own.
class Rollover {
  public:
    Rollover(const Plan& plan, const EnteredSet& account)
        : plan_(plan),
          account_(account),
          owner_(OwnerOf(plan, account.Dsi())),
          access_(AccessTo(plan, account)),
          year_(MinInt(access_.Rollover, access_.Event)) {}

    // Who has entered a share of 0 leaves the money where it is. What a scenario has of its own
    // says nothing of the retirement.
    bool IsOpen() const {
        // After the computed years there is nothing to go by, and an account with less than 1 left
        // can't help.
        if (year_ > plan_.ComputedYears() || Balance() < 1) return false;
        const bool stays = account_.IsEntered(Line::Rollover, kShareRolledOver) &&
                           account_(Line::Rollover, kShareRolledOver) == 0;
        const bool isOther = !IsOfScenario() && account_.HasOwnEntries(Line::Rollover);
        // Once the rollover is planned, only money that is short before it leaves something to
        // ask.
        return !stays && !isOther && (!IsPlanned() || NeededBefore() > 0);
    }

    Slip Ask() const { return IsPlanned() ? AskForPayments() : AskForRollover(); }

  private:
    // When both fall in the same year this is false, and the answer goes to the Common Data.
    bool IsOfScenario() const { return access_.Event < access_.Rollover; }

    bool IsPlanned() const {
        // Only a payout in this very year counts. One that is planned for another year still leads
        // to the question about the rollover, with the new date.
        const int payout = plan_.FindSetLine(Line::Rollover, account_.Dsi());
        return PayoutYear(plan_.SetLineValues(payout)) == plan_.CalendarYear(year_);
    }

    Slip AskForRollover() const {
        const int scenario = IsOfScenario() ? plan_.ActiveProfile : Profile::CommonData;
        const char* const event = !IsOfScenario()          ? "has retired"
                                  : IsAboutDeath(scenario) ? "has died"
                                                           : "is disabled";
        AdvisedEntries entries(plan_, account_.Type());
        // A share that the planner has entered is kept: 60 stays 60, and without one 100 is
        // advised.
        const double planned = account_(Line::Rollover, kShareRolledOver);
        entries.Add(Line::Rollover, kShareRolledOver, DecimalText(planned > 0 ? planned : 100));
        entries.Add(Line::Rollover, PayoutField::Date,
                    "1/1/" + std::to_string(plan_.CalendarYear(year_)));
        return Question("rollover",
                        {account_.Type(),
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

    // What lacks after a death or disability says nothing of the retirement.
    Slip AskForPayments() const {
        const int scenario = plan_.ActiveProfile;
        AdvisedEntries entries(plan_, account_.Type());
        // Payments begin in the first year in which the plan itself can be drawn on, which is also
        // where NeededBefore begins to look.
        entries.Add(CompanyTerm::FirstWithdrawal,
                    std::to_string(plan_.CalendarYear(access_.Itself)));
        entries.Add(CompanyTerm::WithdrawalAmount, DecimalText(NeededBefore()));
        return Question("payments",
                        {account_.Type(),
                         account_.Dsi(),
                         account_.Type(),
                         CompanyTerm::FirstWithdrawal,
                         account_.Title(),
                         {},
                         scenario > Profile::Retirement ? scenario : Profile::CommonData},
                        "Money is short before this plan is rolled over. It can pay by itself "
                        "until then, without the 10% of an early withdrawal: enter #.",
                        entries);
    }

    Person Affected() const {
        return IsAboutSpouse(plan_.ActiveProfile) ? Person::Spouse : Person::Client;
    }

    // A year, taxes included, from an employer's plan until it is rolled over.
    double NeededBefore() const {
        constexpr double kLeftAfterTaxes = 0.75;
        constexpr double kStep = 1000;
        const double begins = account_(account_.Type(), CompanyTerm::FirstWithdrawal);
        // Payments that the planner lets begin before the rollover are his answer, so nothing more
        // is asked for.
        const bool pays = begins > 0 && begins < plan_.CalendarYear(access_.Rollover);
        if (IsOfScenario() || pays) return 0;
        const auto borrowed = [&](int year) {
            return NotNegative(-plan_.GetLineValue(Line::CashBalance, year));
        };
        double most = 0;
        for (int year = access_.Itself; year < access_.Rollover; ++year) {
            // Debt adds up over the years, so only its growth counts as the need of a year. With
            // 0, 10,000 and 25,000 borrowed the years lack 10,000 and 15,000, and the worst one
            // decides.
            most = std::max(most, borrowed(year) - borrowed(year - 1));
        }
        // 15,000 after taxes takes 20,000 before them; 16,000 takes 21,333, which is rounded up to
        // 22,000. Without a year between access and rollover this is 0, and IsOpen asks nothing.
        return std::ceil(most / kLeftAfterTaxes / kStep) * kStep;
    }

    // Read in the year before, as the money moves on January 1.
    double Balance() const { return account_(account_.Type() + BalanceOffset, year_ - 1); }

    const Plan& plan_;
    const EnteredSet& account_;
    const Person owner_;
    const PlanAccess access_;
    // Must stay below access_: members are initialized in the order of their declaration, and this
    // one is computed from it.
    const int year_;  // index
};

}  // namespace

std::vector<Slip> AskAboutRollovers(const Plan& plan) {
    std::vector<Slip> questions;
    for (const int type :
         {Line::CompanyRetirementPlan, Line::OtherRetirementPlan, Line::KeoghPlans}) {
        for (const EnteredSet& account : SetsOf(plan, type)) {
            if (!IsForRetirement(plan, type, account.Dsi())) continue;
            const Rollover rollover(plan, account);
            if (rollover.IsOpen()) questions.push_back(rollover.Ask());
        }
    }
    return questions;
}

}  // namespace zintra
