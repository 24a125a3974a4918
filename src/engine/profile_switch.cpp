#include "engine/profile_switch.h"

#include <algorithm>
#include <cmath>

#include "entry/derivation.h"
#include "platform/number.h"
#include "tax/set_lines.h"
#include "tax/year_values.h"

namespace zintra {

const char* ProfileName(int profile) {
    constexpr const char* kNames[Profile::Count] = {"Common Data",         "Retirement",
                                                    "Client's Death",      "Spouse's Death",
                                                    "Client's Disability", "Spouse's Disability"};
    return kNames[profile];
}

bool HasSpouse(Plan& plan) {
    const ProfileScope base(plan, Profile::CommonData);
    for (int year = 1; year <= plan.PlanYears(); ++year) {
        const double status = plan.GetLineValue(Line::TaxFilingStatus, year);
        if (status == static_cast<int>(FilingStatus::Joint)) return true;
    }
    return false;
}

void SetEventYears(Plan& plan) {
    const int never = plan.PlanYears() + 1;
    plan.EventYears.fill(never);
    const int profile = plan.ActiveProfile;
    if (profile == Profile::CommonData) return;

    const auto yearIndex = [&](double year) {
        const int index = RoundToInt(year - plan.FirstPlanYear() + 1);
        return std::clamp(index, 0, never);
    };
    const auto date = [&](int field) { return plan.GetLineValue(Line::PersonalDates, field); };
    for (int person = 0; person < PersonCount; ++person) {
        int& earningsEnd = plan.EventYears[static_cast<std::size_t>(2 * person)];
        int& death = plan.EventYears[static_cast<std::size_t>(2 * person + 1)];
        const double birth = date(PersonalDate::BirthYear + person);
        earningsEnd = yearIndex(birth + date(PersonalDate::RetirementAge + person));
        death = yearIndex(birth + date(PersonalDate::LifeExpectancy + person));
        if (profile == Profile::ClientDeath + person) {
            death = yearIndex(date(PersonalDate::DeathYear + person));
            earningsEnd = std::min(earningsEnd, death);
        } else if (profile == Profile::ClientDisability + person) {
            earningsEnd = yearIndex(date(PersonalDate::DisabilityYear + person));
        }
    }
}

namespace {

// Whether a child has reached the age up to which it is a dependent. Without a limit it stays one.
bool HasLeft(const Plan& plan, int child, int yearIndex) {
    constexpr int kNoLimit = 99;  // above it the limit is a calendar year
    const double limit = Characteristic(plan, plan.SetLine(child).Dsi, CharacteristicsField::Kind);
    if (limit == 0 || limit == kNoLimit) return false;
    const double lastYear = limit > kNoLimit ? limit : plan.GetSetLineValue(child, 0) + limit;
    // Whoever had left before the plan was never among its exemptions.
    return lastYear >= plan.FirstPlanYear() && lastYear <= plan.CalendarYear(yearIndex);
}

}  // namespace

void EndDependencies(Plan& plan) {
    const int exemptions = plan.SetDirectory(Line::TotalDependents).First;
    const int status = plan.SetDirectory(Line::TaxFilingStatus).First;
    double most = 0;  // persons that the household has had
    for (int year = 1; year <= plan.PlanYears(); ++year) {
        const double entered = plan.GetSetLineValue(exemptions, year);
        most = std::max(most, entered);
        int gone = 0;
        ForEachSetLine(plan, Line::DependentChild,
                       [&](int child) { gone += HasLeft(plan, child, year); });
        if (gone == 0) continue;
        const bool joint =
            plan.GetSetLineValue(status, year) == static_cast<int>(FilingStatus::Joint);
        const double left = std::max(std::nearbyint(most - gone), joint ? 2.0 : 1.0);
        plan.SetSetLineValue(exemptions, year, std::min(entered, left));
    }
}

}  // namespace zintra
