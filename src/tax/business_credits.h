// Business tax credits: sorted by kind, limited for passive activities, limited by the tax, and
// carried to other years.
#pragma once

#include "tax/capital_gain_tax.h"
#include "tax/federal_carryover.h"
#include "tax/passive_activity.h"

namespace zintra {

// Credits by the limits that hold for them.
struct BusinessCredits {
    double Investment = 0;
    double General = 0;
    double Rental = 0;       // active rentals from 1987 on
    double Passive = 0;      // other passive activities from 1987 on
    double EarlyRental = 0;  // the same, acquired before
    double EarlyPassive = 0;
    double EarlyHousing = 0;  // rehabilitation, and housing placed in service before 1990
    double Housing = 0;       // housing placed in service from 1990 on

    double PassiveTotal() const { return Rental + Passive + EarlyRental + EarlyPassive; }
};
// The credits that the household's sets give in the year, without carryovers.
BusinessCredits BusinessCreditsOf(const YearValues& year, const Plan& household);

// Form 8582-CR: passive credits offset the tax on passive income, then the tax on the special
// allowance. What is allowed moves to the general credits, the rest stays to be carried forward.
// `phaseIn` is the share of credits from early rentals that 1987 to 1990 still allow.
struct PassiveCreditLimit {
    double NetPassiveIncome = 0;
    PassiveAllowance Allowance;
    double PhaseIn = 0;
};
BusinessCredits LimitPassiveCredits(const BusinessCredits& credits, const PassiveCreditLimit& limit,
                                    const IncomeTaxSchedule& schedule, double taxableIncome,
                                    const GainGroups& gains, double qualifiedDividends);

// Form 3800: the credit that the tax leaves room for. `netTax` is the regular tax after all other
// credits that aren't refundable.
double BusinessCreditLimit(double netTax, double minimumTax, double tentativeMinimumTax,
                           FilingStatus status, int year);

struct BusinessCreditUse {
    double Investment = 0;  // used against the year's tax
    double General = 0;
    double InvestmentDisallowed = 0;
    double GeneralDisallowed = 0;
    double CarriedBack = 0;  // refunded from the years before
    BusinessCreditCarryover Next;
};
// Uses the credits up to the limit, investment credits first; carries the rest back to the three
// years before (one year from 1998 on) and what is left then forward.
BusinessCreditUse UseBusinessCredits(double investment, double general, double limit, int year,
                                     const BusinessCreditCarryover& carryover);

}  // namespace zintra
