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

}  // namespace zintra
