// The passive activities of a projection year: what the limit on passive losses, the minimum
// tax and the limit on passive credits need to know of them.
#pragma once

#include "core/plan.h"
#include "platform/number.h"

namespace zintra {

// The activity that a data set belongs to, its own or the one that the planner tied it to: the set
// line of the losses that it carries forward, 0 when it has none.
int FindActivity(const Plan& plan, int dsi);

// How the limits on passive losses apply to the set of a set line (ActivityKind): as entered, or as
// usual for a set of its type. 0 when nothing says it.
int ActivityKindOf(const Plan& plan, int setLine);

struct PassiveFlow {
    double Gains = 0;
    double Losses = 0;  // their size
    double NetLoss() const { return NotNegative(Losses - Gains); }
    double Net() const { return Gains - Losses; }
};

struct PassiveActivityTotals {
    // This year's balance of activities that were bought before the reform of 1986.
    PassiveFlow EarlyRental;
    PassiveFlow EarlyOther;
    // Changes from the year before, of all activities; rentals are those with active participation.
    PassiveFlow Rental;
    PassiveFlow Other;
    // The same changes as the minimum tax counts them.
    PassiveFlow RentalAmt;
    PassiveFlow OtherAmt;
    // Losses that are still carried and that nobody deducts any more.
    double Lost = 0;
    double LostAmt = 0;
};

// What is left of the special allowance of 25,000 after the year's rental losses. Passive credits
// count it as income that they may offset the tax of.
struct PassiveAllowance {
    double Rental = 0;        // shrinks with income above 100,000
    double EarlyHousing = 0;  // property before 1990: shrinks with income above 200,000
    double Housing = 0;       // property from 1990 on: doesn't shrink
};

// The share of passive losses and credits, and of personal interest, that the years after the
// reform of 1986 still allow.
constexpr double PassivePhaseInShare(int year) {
    constexpr double kShares[] = {0.65, 0.4, 0.2, 0.1};
    if (year < 1987) return 1;
    return year <= 1990 ? kShares[year - 1987] : 0;
}

}  // namespace zintra
