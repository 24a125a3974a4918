// What the projection and the reports read of insurance policies besides their sets.
#pragma once

#include "core/household.h"

namespace zintra {

// Whose life a policy is on.
namespace Insured {
inline constexpr int Client = 0;
inline constexpr int Spouse = 1;
inline constexpr int Both = 3;  // pays when the last one dies; 2 is another person
}  // namespace Insured

// The year index in which a life policy pays and ends; beyond the plan when it doesn't.
int DeathOfInsured(const Plan& plan, double insured);

// The year index in which care begins that was entered for the years before as well, as the base
// plan counts it; 0 without any.
int YearOfCareToCome(const Plan& plan);

// The last year index in which disability policies pay: the person is younger than the age at which
// they end, and alive.
int LastYearOfDisabilityBenefits(const Plan& plan, Person person);

// What the person's disability policies are worth in a year, in the scenario of the disability:
// more than the limit isn't paid. A share of the pay is one of the pay before.
double DisabilityCoverIn(const Plan& plan, Person person, int disabilityYear, int yearIndex);

// Most that disability policies pay in a year: a share of what the person earned in the year before
// the disability, or would have earned first until now, or an amount, as the planner set it.
double DisabilityBenefitLimit(const Plan& plan, Person person, int disabilityYear, int yearIndex);

}  // namespace zintra
