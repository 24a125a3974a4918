// What closes the gap: the amounts that do it alone, and what is recommended beside those that the
// planner has settled.
#pragma once

#include "analysis/needs/saving.h"
#include "core/household.h"

namespace zintra {

// Saved each month whatever happens: settled by the planner, or needed for the retirement.
struct SavingAnyway {
    double Monthly = 0;
    int Years = 0;           // 0 where it goes on to the end
    bool IsPossible = true;  // else nobody could save as much
};

class Recommendation {
  public:
    Recommendation(const Plan& plan, int years, NeedsTable& table, SavingPlan& savings);

    bool IsNeeded() { return !WithoutSavings().Enough(); }
    // Of a retirement, for the events that come before it.
    SavingAnyway ForRetirement();
    void CountOn(const SavingAnyway& saving);

    // Fills in the answers; returns the year in which the least is left.
    int Find();

  private:
    static constexpr int kMonths = 12;

    void SaveFor(int years);
    void ChooseSavingYears();
    double MonthlyNeeded(int block, const Deposits& besides = {});
    bool IsTooMuch(double monthlySaving) const;
    void AddAmountsNeeded();
    void AddInsuranceNeeded();
    SavingResult AnswerForRetirement();
    SavingResult AnswerForEvent();
    SavingResult SolveInsurance();
    bool SpendsLessForGood(const Deposits& insured);
    SavingResult SaveBeside(const Deposits& insured);
    SavingResult Simulate(const Saving& saving);
    SavingResult Solve(const Saving& saving);
    SavingResult SolveFrom(const Saving& saving);
    SavingResult Ask(const Saving& saving, int shortageCell);
    void AddShortage(int firstTested, int block, int cell);
    void AddWhatIsLeftOpen();
    Deposits FromInsurance() const;
    bool IsInsurable() const;
    int FirstInsuredYear() const;
    int GapFrom() const;  // money that lacks before that is no gap
    int FirstYearOfReserve() const;
    double PayBeforeDisability() const;
    double MostInsured() const;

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
        if (asked.IsSpentAtOnce) return GapFrom();
        return asked.First == asked.Last ? std::max(asked.First, reserveFrom_) : firstTested_;
    }
    double& Cell(int place) const { return table_.Plan(place); }
    int AtEvent() const { return IndexOf(Cell(PlanCell::YearOfEvent)); }
    bool IsEvent() const { return Cell(PlanCell::KindOfScenario) != 0; }
    bool IsDisability() const { return profile_ >= Profile::ClientDisability; }
    bool AreSavingYearsSettled() const;
    SavingResult WithoutSavings() { return Simulate({SavingBlock::Retirement, {}, {}}); }
    // The savings that the pages show.
    int BlockOfAnswer() const {
        if (IsEvent()) return SavingBlock::Scenario;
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
    const int reserveFrom_;  // what is still being put aside isn't missing
    const double savingGrowth_;
    const double savingAsEntered_;
    SavingAnyway anyway_;
    bool lacksByEvent_ = true;  // else no insurance would help
    int savingYears_ = 0;
    int firstTested_ = 1;  // of what is saved by the month
};

}  // namespace zintra
