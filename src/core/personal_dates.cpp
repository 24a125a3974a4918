#include "core/personal_dates.h"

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

}  // namespace zintra
