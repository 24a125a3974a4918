// What the plan rests on: who the household is, its tax data and how long it is planned for. Where
// these answers are entered, they are stored here, and the plan follows them by one rule.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/household.h"
#include "engine/recalc.h"

namespace zintra {

// An entry of the identification (lines 1 to 12), of the tax data (lines 13 to 24) or of the excess
// cash fund: its rate of return on its own line, its owner among the characteristics.
struct ParameterEntry {
    int Line = 0;
    int EntryIndex = 0;
    std::string Text;
};
// What is answered, in the plan or in a form that isn't stored yet.
using Answers = std::function<std::string(int line, int entryIndex)>;
Answers AnswersOf(const Plan& plan);
std::string ReadParameter(const Plan& plan, int line, int entryIndex);

struct StoredParameters {
    bool Changed = false;
    int RefusedLine = 0;  // nothing was stored, because of this entry
    int RefusedIndex = 0;
    std::string Problem;
    std::string Notice;  // what the planner should know of what followed from the answers
};
// Stores what differs from the plan, all or nothing, and brings up to date what follows from it:
// the state's inputs, the length of the plan, the years in which retirement plans begin to pay.
StoredParameters StoreParameters(Plan& plan, Computation& results,
                                 const std::vector<ParameterEntry>& entries);

// What follows from the persons' dates, the filing status and the state. Made before they are
// changed, wherever that is.
class HouseholdChange {
  public:
    HouseholdChange(Plan& plan, Computation& results);
    // Returns what the planner should know of it, or an empty text.
    std::string BringUpToDate();

  private:
    struct State {
        bool Couple;  // that files a joint return
        std::string StateCode;
        std::vector<int> States;  // by year
        std::string OwnerOfFund;  // of the one for surplus cash
        std::string Dates;        // as entered
        int ExpectedYears;
    };
    struct PlanStart {  // a retirement plan whose withdrawals begin at an age
        int SetType;
        int Dsi;
        int Required;  // the year in which its owner turns 70 1/2
    };
    State Take() const;
    std::string FollowHousehold();
    std::vector<PlanStart> PlansThatFollowAge() const;
    void RenewStart(const PlanStart& start) const;
    void RenewAges() const;
    void FitWill() const;
    void FitOwnerOfFund() const;
    bool MayHave(int years) const;
    std::string FitLength() const;

    Plan& plan_;
    Computation& results_;
    const State before_;
    const std::vector<PlanStart> following_;
    const std::vector<ParameterEntry> assumedAges_;
};

// The spouse's years count whatever return the couple files, but not assumed ones of somebody who
// files apart and is no part of the plan.
bool HasKnownSpouse(const Plan& plan);

// Years from the first one to that of the last expected death, also the spouse's when there is one.
// Can lie outside what a plan can have.
int ExpectedPlanYears(const Plan& plan);

// The length of the plan once it begins in another year. Where the life expectancies have given it
// its length it ends with them as before; a length that the planner has chosen stays.
int PlanYearsFrom(const Plan& plan, int firstYear);

// Dates and ages that the answers leave open, as the program assumes them. A life expectancy below
// the present age means the years that are still to come, and becomes an age.
std::vector<ParameterEntry> CompleteDates(const Plan& plan, const Answers& answers, bool couple);

// The ages of the plan that are as they are assumed for its dates of birth.
std::vector<ParameterEntry> AssumedAges(const Plan& plan);

// A plan without them gets the fund that takes up excess cash, growing at this rate in percent, and
// the amount that is kept on hand. What the planner has entered there stays.
void AddCashManagement(Plan& plan, const std::string& growthRate);
// Money goes into the excess cash fund only in years that want an amount on hand, so a plan's first
// fund brings the usual one with it.
void AddCashOnHand(Plan& plan);

}  // namespace zintra
