#include "consolidation/plan_limits.h"

#include <algorithm>
#include <string_view>

#include "core/tables/year_tables.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

// By the names of the table; an unlimited amount is NoPlanLimit here.
double AmountOf(const Plan& plan, std::string_view limit, int year) {
    const bool expired = year > 2001 && !HasPensionRulesOf2001(plan, year);
    const char* const table = expired ? "company-plans-before-2001-act" : "company-plans";
    return std::min(LawOf(plan, table, year).Amount(limit), NoPlanLimit);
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
    const auto amount = [&](std::string_view limit) { return AmountOf(plan, limit, calendarYear); };
    const bool actOf2001 = HasPensionRulesOf2001(plan, calendarYear);
    if (rules == PlanRules::Unlimited) return {.OverallShare = NoPlanLimit};

    PlanYearLimits limits;
    limits.Compensation = amount("compensation");
    limits.OverallShare = ShareOfPay(rules, actOf2001);
    switch (rules) {
        case PlanRules::Elective:
        case PlanRules::Sep:
            limits.Overall = amount("annual_additions");
            limits.Deferral = amount("deferral");
            limits.CatchUp = amount("catch_up");
            break;
        case PlanRules::Section457:  // what the company pays in counts as the owner's
            limits.Overall = limits.Deferral = amount("deferral_457");
            limits.CatchUp = amount("catch_up");
            break;
        case PlanRules::Last457Years:  // in place of the catch-up
            limits.Overall = limits.Deferral = actOf2001 ? 2 * amount("deferral_457") : 15000;
            break;
        case PlanRules::Simple:
            limits.Deferral = amount("simple_deferral");
            limits.CatchUp = amount("simple_catch_up");
            break;
        default:
            limits.Overall = amount("annual_additions");
    }
    return limits;
}

}  // namespace zintra
