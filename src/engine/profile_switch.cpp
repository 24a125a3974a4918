#include "engine/profile_switch.h"

#include <algorithm>

#include "entry/derivation.h"
#include "platform/number.h"
#include "tax/set_lines.h"
#include "tax/year_values.h"

namespace zintra {

void SetEventYears(Plan& plan, int profile) {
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

}  // namespace zintra
