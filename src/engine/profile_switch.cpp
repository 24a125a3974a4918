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

namespace {

void SetEventYearsAsIn(Plan& plan, int profile) {
    const int never = plan.PlanYears() + 1;
    plan.EventYears.fill(never);
    if (profile == Profile::CommonData) return;

    const auto yearIndex = [&](double year) {
        return std::clamp(RoundToInt(year - plan.FirstPlanYear() + 1), 0, never);
    };
    for (const Person person : EachPerson) {
        const int second = static_cast<int>(person);
        const auto date = [&](int field) { return DateOf(plan, field, person); };
        const double birth = date(PersonalDate::BirthYear);
        LifeEvents events{yearIndex(birth + date(PersonalDate::RetirementAge)),
                          yearIndex(birth + date(PersonalDate::LifeExpectancy))};
        if (profile == Profile::ClientDeath + second) {
            events.Death = yearIndex(date(PersonalDate::DeathYear));
            events.EarningsEnd = std::min(events.EarningsEnd, events.Death);
        } else if (profile == Profile::ClientDisability + second) {
            events.EarningsEnd = yearIndex(date(PersonalDate::DisabilityYear));
        }
        SetEvents(plan, person, events);
    }
}

}  // namespace

void SetEventYears(Plan& plan) {
    SetEventYearsAsIn(plan, plan.ActiveProfile);
}

void SetEventYearsOfRetirement(Plan& plan) {
    SetEventYearsAsIn(plan, Profile::Retirement);
}

namespace {

// Whether a child is past the age at which it is a dependent for the last time. Without a limit it
// stays one.
bool HasLeft(const Plan& plan, int child, int yearIndex) {
    constexpr int kNoLimit = 99;  // above it the limit is a calendar year
    const double limit =
        Characteristic(plan, plan.SetLine(child).Dsi, CharacteristicsField::DependentUntil);
    if (limit == 0 || limit == kNoLimit) return false;
    const double lastYear = limit > kNoLimit ? limit : plan.GetSetLineValue(child, 0) + limit;
    // Whoever had left before the plan was never among its exemptions.
    return lastYear >= plan.FirstPlanYear() && lastYear < plan.CalendarYear(yearIndex);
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
        for (const int child : plan.SetLinesOf(Line::DependentChild)) {
            gone += HasLeft(plan, child, year);
        }
        if (gone == 0) continue;
        const bool joint =
            plan.GetSetLineValue(status, year) == static_cast<int>(FilingStatus::Joint);
        const double left = std::max(std::nearbyint(most - gone), joint ? 2.0 : 1.0);
        plan.SetSetLineValue(exemptions, year, std::min(entered, left));
    }
}

}  // namespace zintra
