/*
 * Limits the passive losses of a year and, for 1987 to 1990, the investment interest that depends
 * on them. The first LimitPassiveLosses only calculates; the second feeds it from the year's
 * lines, stores the allowed amounts and corrects the adjusted gross income.
 * LimitInvestmentInterestAgain reads those stored amounts, so it has to run after it.
 */
#include "tax/passive_losses.h"

#include "platform/number.h"

namespace zintra {

namespace {

constexpr int FirstYearOfLimit = 1987;
constexpr int LastYearOfPhaseIn = 1990;

// The special allowance, less half of the income above a threshold.
double Allowance(double income, double threshold, FilingStatus status) {
    const double share = ShareForSeparateFilers(status);
    // With a full share, an income of 120,000 and a threshold of 100,000, 25,000 - 20,000 / 2 =
    // 15,000 is left; at 150,000 nothing is.
    return NotNegative(25000 * share - NotNegative(income - threshold * share) / 2);
}

double LossOfAll(const PassiveFlow& rental, const PassiveFlow& other) {
    // A net gain on one side makes up for a loss on the other; an overall gain gives 0.
    return NotNegative(-rental.Net() - other.Net());
}

// What the allowance gives for rentals: no more than their loss, nor than the loss of all.
double AllowedForRentals(double allowance, const PassiveFlow& rental, const PassiveFlow& other) {
    // An allowance of 15,000, a rental loss of 20,000 and another gain of 12,000 give 8,000, the
    // loss of all.
    return SmallerOf(allowance, SmallerOf(rental.NetLoss(), LossOfAll(rental, other)));
}

}  // namespace

PassiveLossLimit LimitPassiveLosses(const PassiveActivityTotals& activities, double income,
                                    int year, FilingStatus status) {
    const double allowance = Allowance(income, 100000, status);
    PassiveLossLimit limit;
    limit.Rental = AllowedForRentals(allowance, activities.Rental, activities.Other);
    limit.RentalAmt = AllowedForRentals(allowance, activities.RentalAmt, activities.OtherAmt);

    const double loss = LossOfAll(activities.Rental, activities.Other) - limit.Rental;
    const double earlyLoss =
        LossOfAll(activities.EarlyRental, activities.EarlyOther) -
        AllowedForRentals(allowance, activities.EarlyRental, activities.EarlyOther);
    // In 1988, a remaining loss of 10,000 of which 6,000 is early allows 0.4 * 6,000 = 2,400 and
    // holds back 7,600.
    limit.PhaseIn = RoundHalfUp(SmallerOf(loss, earlyLoss) * PassivePhaseInShare(year));
    limit.HeldBack = NotNegative(loss - limit.PhaseIn);

    // Can't fall below 0, since the rentals never get more than this allowance.
    limit.Left.Rental = allowance - limit.Rental;
    limit.Left.EarlyHousing = NotNegative(Allowance(income, 200000, status) - limit.Rental);
    limit.Left.Housing = NotNegative(25000 * ShareForSeparateFilers(status) - limit.Rental);
    return limit;
}

PassiveAllowance LimitPassiveLosses(YearValues& year, const PassiveActivityTotals& activities) {
    if (year.Year < FirstYearOfLimit) return {};
    const double broughtIn = year.Prior(Line::PassiveLossCarryover) - activities.Lost;
    // Needs the self-employment tax deduction to be set and already taken from the income, as it
    // is added back here.
    const double income = year[Line::AdjustedGrossIncome] + year[Line::SelfEmploymentTaxDeduction] -
                          broughtIn + LossOfAll(activities.Rental, activities.Other);
    const PassiveLossLimit limit = LimitPassiveLosses(activities, income, year.Year, year.Status);
    year[Line::PassiveLossAllowedRental] = limit.Rental;
    year[Line::PassiveLossAllowedRentalAmt] = limit.RentalAmt;
    year[Line::PassiveLossAllowedPhaseIn] = limit.PhaseIn;
    // Last year's losses go in and this year's held-back ones come out: 5,000 brought in and 7,600
    // held back raise the income by 2,600. Each call moves it again.
    year[Line::AdjustedGrossIncome] += limit.HeldBack - broughtIn;
    return limit.Left;
}

void LimitInvestmentInterestAgain(YearValues& year, Plan& plan,
                                  const PassiveActivityTotals& activities) {
    if (year.Year < FirstYearOfLimit || year.Year > LastYearOfPhaseIn) return;
    const double share = PassivePhaseInShare(year.Year);

    // Losses of rentals with active participation don't lower the investment income.
    const double rentalLoss =
        NotNegative(activities.Rental.NetLoss() - year[Line::PassiveLossAllowedRental]);
    const double loss = rentalLoss + activities.Other.NetLoss();
    // Without a loss the share is 1, which avoids dividing by 0.
    const double otherShare = loss > 0 ? 1 - rentalLoss / loss : 1;
    year[Line::PassivePhaseInLimit] = otherShare * year[Line::PassiveLossAllowedPhaseIn];

    const double interest = year[Line::InvestmentInterestExpense];
    const double carriedIn =
        year[Line::InvestmentInterestCarryoverE] + year[Line::InvestmentInterestCarryoverA];
    const double income =
        NotNegative(year[Line::InvestmentInterestAllowed] - year[Line::PassivePhaseInLimit]);
    // Only interest new this year can use the phase-in. In 1988, interest of 20,000 with 3,000
    // carried in and an income of 5,000 has 12,000 above, cut to 10,000; 4,000 of that is allowed
    // and 11,000 disallowed.
    const double excess = SmallerOf(NotNegative(interest - carriedIn - income),
                                    10000 * ShareForSeparateFilers(year.Status));
    const double disallowed = NotNegative(interest - income - excess * share);

    const double onScheduleE =
        NotNegative(year[Line::InvestmentExpenses] + year[Line::InvestmentInterestCarryoverE]);
    const double before = year[Line::InvestmentInterestDisallowedE];
    // The disallowed interest is split in proportion to the Schedule E part, and the other line
    // gets the remainder.
    const double held = interest > 0 ? RoundHalfUp(onScheduleE * disallowed / interest) : 0;
    year[Line::InvestmentInterestDisallowed] = disallowed;
    year[Line::InvestmentInterestDisallowedE] = held;
    year[Line::InvestmentInterestDisallowedA] = RoundHalfUp(disallowed - held);
    // Adds just the change against the amount held before, so a second call with the same figures
    // adds 0.
    year[Line::AdjustedGrossIncome] += held - before;

    // The last plan year has no next one to carry into.
    if (year.YearIndex >= plan.PlanYears()) return;
    plan.SetLineValue(Line::InvestmentInterestCarryoverE, year.YearIndex + 1, held);
    plan.SetLineValue(Line::InvestmentInterestCarryoverA, year.YearIndex + 1,
                      year[Line::InvestmentInterestDisallowedA]);
}

}  // namespace zintra
