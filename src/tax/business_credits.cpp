/*
 * Sorts a household's business credits into groups, moves passive credits to the general ones as
 * far as tax on passive income and allowances permits, finds how much credit the year's tax can
 * take, and splits credits into used, carried back and carried forward. The functions share no
 * state: each takes values and returns new ones, so the caller hands the groups and carryovers
 * from step to step. The tax year picks the rules, with changes at 1987 and 1998 among them.
 */
#include "tax/business_credits.h"

#include "platform/number.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

// The group of an ordinary credit by the kind of activity that it comes from.
double& GroupOf(BusinessCredits& credits, int activity) {
    switch (activity) {
        case ActivityKind::Rental:
            return credits.Rental;
        case ActivityKind::Passive:
            return credits.Passive;
        case ActivityKind::EarlyRental:
            return credits.EarlyRental;
        case ActivityKind::EarlyPassive:
            return credits.EarlyPassive;
        default:
            return credits.General;
    }
}

}  // namespace

BusinessCredits BusinessCreditsOf(const YearValues& year, const Plan& household) {
    BusinessCredits credits;
    const bool reformed = year.Year >= 1987;  // with passive limits and housing credits
    for (const int setLine : household.SetLinesOf(Line::BusinessCredit)) {
        const double credit = household.GetSetLineValue(setLine, year.YearIndex);
        if (credit == 0) continue;
        // Slot 0 of the set line holds the kind of credit; the amounts are read at the year's own
        // index.
        const int kind = RoundToInt(household.GetSetLineValue(setLine, 0));
        if (kind == 0) {
            const int dsi = household.SetLine(setLine).Dsi;
            GroupOf(credits, reformed ? RoundToInt(Characteristic(
                                            household, dsi, CharacteristicsField::ActivityKind))
                                      : 0) += credit;
        } else if (reformed && kind == 2) {
            credits.EarlyHousing += credit;
        } else if (reformed && kind == 3) {
            credits.Housing += credit;
        } else {
            // Takes every other nonzero kind, and before 1987 kinds 2 and 3 as well.
            credits.Investment += credit;
        }
    }
    return credits;
}

BusinessCredits LimitPassiveCredits(const BusinessCredits& credits, const PassiveCreditLimit& limit,
                                    const IncomeTaxSchedule& schedule, double taxableIncome,
                                    const GainGroups& gains, double qualifiedDividends) {
    BusinessCredits left = credits;
    if (left.PassiveTotal() + left.EarlyHousing + left.Housing == 0) return left;

    const auto taxWithout = [&](double income) {
        return CapitalGainTax(schedule, taxableIncome - income, gains, qualifiedDividends).Tax;
    };
    // Each step may use the tax that its income brings, less what earlier steps have used.
    double tax = taxWithout(0);
    // If the tax is 10,000, and 7,000 without net passive income, credits of 4,000 get 3,000 and
    // the result is 0.25, the share that stays limited. Credits of only 2,000 would leave 1,000 of
    // room to the next step. Nothing wanted gives 0, which avoids dividing by zero.
    const auto allow = [&](double wanted, double income) {
        const double allowed =
            SmallerOf(wanted, NotNegative(tax - taxWithout(limit.NetPassiveIncome + income)));
        tax -= allowed;
        left.General += allowed;
        return wanted > 0 ? 1 - allowed / wanted : 0;
    };

    const double afterIncome = allow(left.PassiveTotal(), 0);
    left.Rental *= afterIncome;
    left.Passive *= afterIncome;
    left.EarlyRental *= afterIncome;
    left.EarlyPassive *= afterIncome;

    // Needs the rentals already scaled by the first step, or credits allowed there would be
    // allowed twice.
    const double afterRentalAllowance =
        allow(left.Rental + left.EarlyRental, limit.Allowance.Rental);
    left.Rental *= afterRentalAllowance;
    left.EarlyRental *= afterRentalAllowance;
    left.EarlyHousing *= allow(left.EarlyHousing, limit.Allowance.EarlyHousing);
    left.Housing *= allow(left.Housing, limit.Allowance.Housing);

    // Has to precede the next line, which shrinks EarlyRental. Of 1,000 left, a PhaseIn of 0.65
    // makes 650 general and keeps 350.
    left.General += limit.PhaseIn * left.EarlyRental;
    left.EarlyRental -= limit.PhaseIn * left.EarlyRental;
    return left;
}

double BusinessCreditLimit(double netTax, double minimumTax, double tentativeMinimumTax,
                           FilingStatus status, int year) {
    const double full = 25000 * ShareForSeparateFilers(status);
    const double share = year <= 1986 ? 0.15 : 0.25;
    // For 1995, a net tax of 45,000 and a full amount of 25,000, the share gives 5,000. A
    // tentative minimum tax of 8,000 is larger, so without minimum tax the limit is 37,000.
    const double floor = LargerOf(tentativeMinimumTax, share * NotNegative(netTax - full));
    return NotNegative(netTax + minimumTax - floor);
}

BusinessCreditUse UseBusinessCredits(double investment, double general, double limit, int year,
                                     const BusinessCreditCarryover& carryover) {
    BusinessCreditUse use;
    // 1987 took 17.5% off investment credits for good, and 35% off those it carried on.
    const double lost = year == 1987 ? 0.175 * investment : 0;
    investment -= lost;
    use.Investment = SmallerOf(investment, limit);
    use.General = SmallerOf(general, limit - use.Investment);
    double investmentLeft = investment - use.Investment;
    double generalLeft = general - use.General;
    // Includes amounts that the loop below may still carry back.
    use.InvestmentDisallowed = lost + investmentLeft;
    use.GeneralDisallowed = generalLeft;

    std::array<double, 3> room = carryover.UnusedLimit;
    const auto carryBack = [&use](double& credit, double& roomLeft) {
        const double amount = SmallerOf(credit, roomLeft);
        credit -= amount;
        roomLeft -= amount;
        use.CarriedBack += amount;
    };
    // Runs from the oldest year to the latest, whose room is at index 0; from 1998 on only that
    // one is visited. The test comes before the decrement, so the unsigned index stops at 0.
    for (std::size_t back = year >= 1998 ? 1 : room.size(); back-- > 0;) {
        carryBack(investmentLeft, room[back]);
        carryBack(generalLeft, room[back]);
    }
    // In 1987, 1,000 of investment credit loses 175; if 500 is used and nothing carried back, 65%
    // of the other 325 goes on, 211.25.
    use.Next.Investment = year == 1987 ? 0.65 * investmentLeft : investmentLeft;
    use.Next.General = generalLeft;
    // Shifts the years by one and drops the oldest. The rooms are those after carrying back, so
    // none is used twice.
    use.Next.UnusedLimit = {limit - use.Investment - use.General, room[0], room[1]};
    return use;
}

}  // namespace zintra
