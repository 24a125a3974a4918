// What closes the gap: the amounts that do it alone, and what is recommended beside those that the
// planner has settled.
#pragma once

#include "analysis/needs/saving.h"
#include "core/household.h"

namespace zintra {

// The sum or the income that the planner has settled for the event, 0 without one.
double SettledAtEvent(NeedsTable& table);

class Recommendation {
  public:
    Recommendation(const Plan& plan, int years, NeedsTable& table, SavingPlan& savings);

    // Fills in the answers; returns the year in which the least is left.
    int Find();

    // How much of the sum or the income recommended for an event would be missing without it, too.
    // Beside a monthly saving it can't be told apart. Where that is all of it nobody is insured.
    bool CanBePartlyMissingAnyway() const;
    double AmountMissingIn(SavingPlan& retirement) const;  // paid as for the event
    void AddWhatIsMissingAnyway(double amount);

  private:
    static constexpr int kMonths = 12;

    void AddAmountsNeeded();
    SavingResult AnswerForRetirement();
    SavingResult AnswerForDeath();
    SavingResult AnswerForDisability();
    SavingResult SaveBeside(const Deposits& settled);
    bool IsTooMuch(double monthlySaving);
    SavingResult Simulate(const Saving& saving);
    SavingResult Solve(const Saving& saving);
    SavingResult SolveFrom(const Saving& saving);
    SavingResult Ask(const Saving& saving, int shortageCell);
    void AddShortage(int firstTested, int block, int cell);
    void AddWhatIsLeftOpen();
    Deposits DuringDisability() const;
    bool IsInsurable() const;
    int FirstInsuredYear() const;
    double PayBeforeDisability() const;
    double InsurableIncome() const;

    Deposits MonthlySaving(double monthly = 0) const {
        return {1, savingYears_, monthly * kMonths, savingGrowth_, true};
    }
    int IndexOf(double calendarYear) const {
        return std::clamp(WholeYears(calendarYear) - WholeYears(Cell(PlanCell::YearBeforePlan)), 1,
                          years_);
    }
    // A sum, and the income of a disability, have to be enough for every year from then on, where
    // the plan itself can tell.
    int FirstTestedOf(const Deposits& asked) const {
        if (!savings_.IsForClient()) return firstTested_;
        if (asked.IsSpentAtOnce) return gapFrom_;
        return asked.First == asked.Last ? asked.First : firstTested_;
    }
    double& Cell(int place) const { return table_.Plan(place); }
    int AtEvent() const { return IndexOf(Cell(PlanCell::YearOfEvent)); }
    bool IsDisability() const { return profile_ >= Profile::ClientDisability; }
    double& AmountAtEvent() const {
        return Cell(IsDisability() ? PlanCell::RecommendedMonthlyDisabilityIncome
                                   : PlanCell::RecommendedSumAtDeath);
    }
    // The savings that the pages show.
    int BlockOfAnswer() const {
        if (Cell(PlanCell::KindOfScenario) != 0) return SavingBlock::Scenario;
        return savingAsEntered_ > 0 ? SavingBlock::Today : SavingBlock::Retirement;
    }
    Person Disabled() const {
        return profile_ == Profile::SpouseDisability ? Person::Spouse : Person::Client;
    }

    const Plan& plan_;
    const int profile_;
    const int years_;
    NeedsTable& table_;
    SavingPlan& savings_;
    int savingYears_ = 0;
    int firstTested_ = 1;  // of what is saved by the month
    int gapFrom_ = 1;      // where money that lacks is a gap
    double savingGrowth_ = 1;
    double savingAsEntered_ = 0;
};

}  // namespace zintra
