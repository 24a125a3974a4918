// The limit on losses of passive activities: Form 8582.
#pragma once

#include "core/plan.h"
#include "tax/passive_activity.h"
#include "tax/year_values.h"

namespace zintra {

struct PassiveLossLimit {
    double Rental = 0;     // allowed for rentals with active participation
    double RentalAmt = 0;  // the same for the minimum tax
    double PhaseIn = 0;    // allowed for activities from before the reform, until 1990
    double HeldBack = 0;   // carried forward
    PassiveAllowance Left;
};
// `income` is the adjusted gross income without a net passive loss, Social Security benefits, IRA
// deductions and the deduction for self-employment tax.
PassiveLossLimit LimitPassiveLosses(const PassiveActivityTotals& activities, double income,
                                    int year, FilingStatus status);

// Takes the losses held back out of the income and puts last year's into it, from 1987 on.
PassiveAllowance LimitPassiveLosses(YearValues& year, const PassiveActivityTotals& activities);

// From 1987 to 1990 passive losses that were still allowed lowered the investment income that
// investment interest is measured against: limits the interest again.
void LimitInvestmentInterestAgain(YearValues& year, Plan& plan,
                                  const PassiveActivityTotals& activities);

}  // namespace zintra
