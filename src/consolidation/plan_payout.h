// The one payout of a retirement plan: on its day a share is received as a lump sum, and up to two
// shares are rolled over into other plans.
#pragma once

#include "consolidation/retirement_plan.h"
#include "core/retirement_terms.h"

namespace zintra {

using LumpSum = std::array<double, LumpSumField::Count>;
// Books the lump sum on the lines that are taxed separately, its capital gain part apart.
void BookLumpSum(SetWork& work, int yearIndex, LumpSum& lumpSum);

// The calendar year of the payout that an item describes; 0 without a date or a share.
int PayoutYear(std::span<const double> payout);
// The same for a payout that leaves nothing in the plan, 0 when something stays.
int ClosingYear(std::span<const double> payout);
// The payout, when its year is one of the plan's.
PlanPayout ReadPayout(const SetWork& work, int item);
// Takes the shares out of the balance as it stands on the day. What stays grows by the factor until
// the end of the year.
void PayOut(RetirementPlan& plan, double growthToYearEnd);

// Has the plans consolidated that name the set as the receiver of a rollover, or receive something
// from it. Called when the set comes or goes, becomes a plan of another kind, or takes money until
// another day.
void FlagTransferPartners(Plan& plan, int dsi);

}  // namespace zintra
