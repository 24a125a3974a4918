#include "consolidation/plan_limits.h"

#include <algorithm>
#include <array>

#include "tax/indexing.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

// --- Amounts ----------------------------------------------------------------------------------

enum Limit {
    Deferral,          // section 402(g)(1): 401(k), 403(b) and SEP plans
    Deferral457,       // 457(e)(15)
    SimpleDeferral,    // 408(p)(2)(E); such plans began in 1997
    CatchUp,           // 414(v)(2)(B), from 2002 on
    SimpleCatchUp,     //
    AnnualAdditions,   // 415(c)(1)(A)
    CompensationUsed,  // 401(a)(17), from 1989 on
    LimitCount
};

// As the IRS published them each autumn for the year to come; its page "COLA Increases for Dollar
// Limitations on Benefits and Contributions" has them side by side.
constexpr int kFirstPublished = 1987;
constexpr std::array<std::array<double, LimitCount>, 31> kPublished{{
    {7000, 7500, 0, 0, 0, 30000, NoPlanLimit},         // 1987
    {7313, 7500, 0, 0, 0, 30000, NoPlanLimit},         // 1988
    {7627, 7500, 0, 0, 0, 30000, 200000},              // 1989
    {7979, 7500, 0, 0, 0, 30000, 209200},              // 1990
    {8475, 7500, 0, 0, 0, 30000, 222220},              // 1991
    {8728, 7500, 0, 0, 0, 30000, 228860},              // 1992
    {8994, 7500, 0, 0, 0, 30000, 235840},              // 1993
    {9240, 7500, 0, 0, 0, 30000, 150000},              // 1994
    {9240, 7500, 0, 0, 0, 30000, 150000},              // 1995
    {9500, 7500, 0, 0, 0, 30000, 150000},              // 1996
    {9500, 7500, 6000, 0, 0, 30000, 160000},           // 1997
    {10000, 8000, 6000, 0, 0, 30000, 160000},          // 1998
    {10000, 8000, 6000, 0, 0, 30000, 160000},          // 1999
    {10500, 8000, 6000, 0, 0, 30000, 170000},          // 2000
    {10500, 8500, 6500, 0, 0, 35000, 170000},          // 2001
    {11000, 11000, 7000, 1000, 500, 40000, 200000},    // 2002
    {12000, 12000, 8000, 2000, 1000, 40000, 200000},   // 2003
    {13000, 13000, 9000, 3000, 1500, 41000, 205000},   // 2004
    {14000, 14000, 10000, 4000, 2000, 42000, 210000},  // 2005
    {15000, 15000, 10000, 5000, 2500, 44000, 220000},  // 2006
    {15500, 15500, 10500, 5000, 2500, 45000, 225000},  // 2007
    {15500, 15500, 10500, 5000, 2500, 46000, 230000},  // 2008
    {16500, 16500, 11500, 5500, 2500, 49000, 245000},  // 2009
    {16500, 16500, 11500, 5500, 2500, 49000, 245000},  // 2010
    {16500, 16500, 11500, 5500, 2500, 49000, 245000},  // 2011
    {17000, 17000, 11500, 5500, 2500, 50000, 250000},  // 2012
    {17500, 17500, 12000, 5500, 2500, 51000, 255000},  // 2013
    {17500, 17500, 12000, 5500, 2500, 52000, 260000},  // 2014
    {18000, 18000, 12500, 6000, 3000, 53000, 265000},  // 2015
    {18000, 18000, 12500, 6000, 3000, 53000, 265000},  // 2016
    {18000, 18000, 12500, 6000, 3000, 54000, 270000},  // 2017
}};
constexpr int kLastPublished = kFirstPublished + static_cast<int>(kPublished.size()) - 1;

// The law names an amount and lets it grow with prices from a year on, in whole steps.
struct IndexedAmount {
    double Amount;
    int Year;
    double Step;
};
using IndexedAmounts = std::array<IndexedAmount, LimitCount>;
constexpr IndexedAmounts kActOf2001{{{15000, 2005, 500},
                                     {15000, 2005, 500},
                                     {10000, 2004, 500},
                                     {5000, 2005, 500},
                                     {2500, 2005, 500},
                                     {40000, 2001, 1000},
                                     {200000, 2001, 5000}}};
// Of the law before that act, at the prices of 2001.
constexpr IndexedAmounts kLawBefore{{{11268, 2001, 500},
                                     {8952, 2001, 500},
                                     {6778, 2001, 500},
                                     {0, 2001, 1},
                                     {0, 2001, 1},
                                     {36586, 2001, 5000},
                                     {182930, 2001, 10000}}};

double AmountOf(const Plan& plan, Limit limit, int year) {
    const bool expired = year > 2001 && !HasPensionRulesOf2001(plan, year);
    if (year <= kLastPublished && !expired) {
        return kPublished[static_cast<std::size_t>(std::max(year - kFirstPublished, 0))][limit];
    }
    const IndexedAmount& amount = (expired ? kLawBefore : kActOf2001)[limit];
    return InflateAmount(plan, IndexSeries::From2001B, amount.Amount, amount.Year, year - 1,
                         amount.Step, Rounding::Down);
}

double ShareOfPay(PlanRules rules, bool actOf2001) {
    switch (rules) {
        case PlanRules::Sep:
            return actOf2001 ? 0.25 : 0.15;
        case PlanRules::Section457:
        case PlanRules::Last457Years:
            return actOf2001 ? 1 : 1.0 / 3;
        case PlanRules::Simple:
            return 1;
        default:
            return actOf2001 ? 1 : 0.25;
    }
}

}  // namespace

bool HasPensionRulesOf2001(const Plan& plan, int calendarYear) {
    constexpr int kFirstYearOfExpiry = 2013;
    return calendarYear > 2001 &&
           (calendarYear < kFirstYearOfExpiry || !Reverts(plan, TaxLawSwitch::PensionRules));
}

PlanYearLimits ComputePlanYearLimits(const Plan& plan, PlanRules rules, int calendarYear) {
    const auto amount = [&](Limit limit) { return AmountOf(plan, limit, calendarYear); };
    const bool actOf2001 = HasPensionRulesOf2001(plan, calendarYear);
    if (rules == PlanRules::Unlimited) return {.OverallShare = NoPlanLimit};

    PlanYearLimits limits;
    limits.Compensation = amount(CompensationUsed);
    limits.OverallShare = ShareOfPay(rules, actOf2001);
    switch (rules) {
        case PlanRules::Elective:
        case PlanRules::Sep:
            limits.Overall = amount(AnnualAdditions);
            limits.Deferral = amount(Deferral);
            limits.CatchUp = amount(CatchUp);
            break;
        case PlanRules::Section457:  // what the company pays in counts as the owner's
            limits.Overall = limits.Deferral = amount(Deferral457);
            limits.CatchUp = amount(CatchUp);
            break;
        case PlanRules::Last457Years:  // in place of the catch-up
            limits.Overall = limits.Deferral = actOf2001 ? 2 * amount(Deferral457) : 15000;
            break;
        case PlanRules::Simple:
            limits.Deferral = amount(SimpleDeferral);
            limits.CatchUp = amount(SimpleCatchUp);
            break;
        default:
            limits.Overall = amount(AnnualAdditions);
    }
    return limits;
}

}  // namespace zintra
