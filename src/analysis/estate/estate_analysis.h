// The estate analysis of a plan: for both orders of death, what reaches the family and what debts,
// costs, charity and taxes take on the way.
//
//     const EstateAnalysis estates = AnalyzeEstates(plan, results, AssumedDeath(plan));
//     estates.Orders[0].First.TotalTax                   when the client dies first
//     DistributionOf(estates.Orders[0]).AvailableToHeirs
//
// An analysis reads the plan and leaves it as it is. Two runs store their results: the projection
// has the costs and taxes of the first death in its cash flow, and scripts and letters find all
// figures in the result table of the estates.
#pragma once

#include "analysis/estate/two_deaths.h"
#include "engine/computation_results.h"

namespace zintra {

class Station;

struct EstateAnalysis {
    ProjectedDeath Death;
    // Whether they are married in that year. Else there are no second deaths, and the second order
    // has the estate of a spouse before or after the marriage, if any.
    bool HasSpouse = false;
    std::array<DeathsInOrder, PersonCount> Orders;  // by who dies first
};

bool IsYearOfPlan(const Plan& plan, int year);
// The first death that was entered for the scenarios, or else one at the end of the plan's first
// year, with the will of the planning information.
ProjectedDeath EnteredDeath(Plan& plan);
// The same in the year that was chosen for the asset reports, if any.
ProjectedDeath UsualDeath(Plan& plan);
// What the planner has chosen in the report options, or else the usual. The choice outlives the
// plan: a year that another one doesn't have is replaced.
ProjectedDeath AssumedDeath(Plan& plan);

// The year index at whose end the household has what this death leaves.
int IndexOfBalances(const Plan& plan, const ProjectedDeath& death);

// A year that the current profile wasn't computed for, or doesn't reach alive, becomes the last one
// that it was.
EstateAnalysis AnalyzeEstates(Plan& plan, const ComputationResults& results,
                              const ProjectedDeath& death);

// Of an estate. Charges can exceed it, but take no more than all.
double PercentOf(double part, double whole);

// One way of the family's property through both deaths.
struct Distribution {
    double FirstGross = 0;
    double FirstDebt = 0;
    double FirstExpenses = 0;
    double FirstCharity = 0;
    double FirstEstateTax = 0;
    double FirstShrinkage = 0;
    double FirstShrinkagePercent = 0;
    double FirstRemaining = 0;
    double SurvivorShare = 0;
    double TrustShare = 0;
    double SurvivorOwnAssets = 0;
    double SurvivorGross = 0;
    double SecondDebt = 0;
    double SecondExpenses = 0;
    double SecondCharity = 0;
    double SecondEstateTax = 0;
    double SecondShrinkage = 0;
    double SecondShrinkagePercent = 0;
    double SecondRemaining = 0;
    double AvailableToHeirs = 0;
    double TotalShrinkagePercent = 0;

    double Figure(int number) const;  // in this order, from 1, as letters ask for them
};
Distribution DistributionOf(const DeathsInOrder& deaths);

// A figure of an estate by the row that it has in the result table, where report scripts and
// layouts ask for it; 0 for a row without one.
double EstateFigure(const Estate& estate, int row);
// Addressed by 1 + EstateColumn and the row.
Grid<double> EstateTable(const EstateAnalysis& estates);

// Has the projection and the plan's other analyses call this one.
void InstallEstateAnalysis(Station& station);

}  // namespace zintra
