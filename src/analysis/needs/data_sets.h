// What the household's data sets add to the analysis: figures that no line of the plan tells apart,
// such as the balance of those investments alone that can be sold when money is needed.
#pragma once

#include "analysis/needs/figures.h"
#include "core/plan.h"

namespace zintra {

// For year indexes 0 to the last computed one.
void AddDataSets(const Plan& plan, int years, NeedsTable& table);

// What savings and investments have grown by that is taxed only when they are sold.
double UntaxedGainOfInvestments(const Plan& plan, int yearIndex, NeedsTable& table);

// What mutual funds pay out untaxed. It is income, though it stands beside the price of sales.
double UntaxedFundIncome(const Plan& plan, int yearIndex);

}  // namespace zintra
