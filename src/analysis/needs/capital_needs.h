// The capital needs analysis: does the household's money last through retirement, after a death or
// during a disability, and what closes the gap if it doesn't?
//
// It runs behind each projection, for the profile that was computed, and leaves its figures in the
// tables "y" and "ye" of the results. Reports, letters and scripts read them there.
//
//     figures.h     the figures by name
//     household.h   what comes in, goes out and grows in each year
//     saving.h      how much saving keeps the capital above its reserve
//     recommendation.h   which amounts close a gap
//     summary.h     sums over years, and their values of today
#pragma once

#include "analysis/needs/needs_rules.h"
#include "core/plan.h"
#include "engine/recalc.h"

namespace zintra {

// Fields of the capital needs settings (line 240). What is empty is computed.
namespace CapitalNeedsField {
inline constexpr int AgeWhenDisabilityEnds = 0;
inline constexpr int ShareOfPay = 1;        // needed after a disability, in percent
inline constexpr int DisabilityIncome = 2;  // a month
inline constexpr int SumAtDeath = 3;
inline constexpr int MonthlySaving = 4;
inline constexpr int MonthlySavingBeforeTax = 5;
inline constexpr int SavingYears = 6;
inline constexpr int SavingGrowth = 7;  // in percent a year
inline constexpr int SavingReturn = 8;
}  // namespace CapitalNeedsField

// Of the plan's current profile, computed for so many years.
NeedsTable AnalyzeCapitalNeeds(const Plan& plan, const NeedsRules& rules, int computedYears);

// The same figures with the amounts that the client is told, from when a report or a letter asks
// for them first. Where it is possible they are proved: found by running the plan with the money in
// it. Before a computation they are those of the analysis.
struct CapitalAdvice {
    const Grid<double>& Figures;
    const Grid<double>& Years;
};
CapitalAdvice AdviceOf(const Plan& plan, ComputationResults& results);

// The sum that would close the gap if the household had it today: by the analysis that follows each
// computation, and found by running the plan, which takes several computations. The latter raises
// InvalidCall when it can't be done within the limit.
double EstimatedSumToday(const Plan& plan, const ComputationResults& results);
double SumNeededToday(const Plan& plan, const ComputationResults& results,
                      TimeLimit* limit = nullptr);
// Whether that sum lies between these two, which takes two computations.
bool IsSumNeededToday(const Plan& plan, const ComputationResults& results, double more,
                      double enough, TimeLimit* limit);

// Makes the analysis a step of the station's plans.
void InstallCapitalNeeds(Station& station);

}  // namespace zintra
