#include "core/personal_dates.h"

#include <algorithm>

#include "platform/number.h"

namespace zintra {

double EnteredDate(const Plan& plan, int field, Person person) {
    const int dates = plan.SetDirectory(Profile::CommonData, Line::PersonalDates).First;
    return plan.GetSetLineValue(dates, field + static_cast<int>(person));
}

double RetirementYear(const Plan& plan, Person person) {
    return DateOf(plan, PersonalDate::BirthYear, person) +
           DateOf(plan, PersonalDate::RetirementAge, person);
}

double AgeAtRetirement(const Plan& plan, Person person) {
    const ProfileScope base(plan, Profile::CommonData);
    const int exempt = person == Person::Client ? Line::ClientExemptWages : Line::SpouseExemptWages;
    const auto pay = [&](int year) {
        return PayOf(plan, person, year) + plan.GetLineValue(exempt, year);
    };
    const int last = static_cast<int>(RetirementYear(plan, person)) - plan.FirstPlanYear();
    const bool isPart =
        last > 1 && last <= plan.PlanYears() && pay(last) > 0 && pay(last) < pay(last - 1);
    return DateOf(plan, PersonalDate::RetirementAge, person) - (isPart ? 1 : 0);
}

int EventYear(const Plan& plan, int field, Person person, int firstYear) {
    const bool isDeath = field == PersonalDate::DeathYear;
    const int age = isDeath ? PersonalDate::LifeExpectancy : PersonalDate::RetirementAge;
    int year = RoundToInt(EnteredDate(plan, field, person));
    if (year == 0) {
        // What happens to both, or to the spouse, begins with the marriage.
        const bool isShared = HasSpouse(plan) && (isDeath || person == Person::Spouse);
        const int marriage = isShared ? plan.CalendarYear(FirstYearMarried(plan)) : 0;
        year = std::max(firstYear + 1, marriage);
    }
    year = std::clamp(year, firstYear, firstYear + plan.PlanYears());
    return std::min(year, YearOfBirth(plan, person) + RoundToInt(DateOf(plan, age, person)));
}

}  // namespace zintra
