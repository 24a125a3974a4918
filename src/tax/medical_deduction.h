// Medical expenses, long-term care among them.
#pragma once

#include "core/plan.h"
#include "tax/year_values.h"

namespace zintra {

// Premiums for long-term care insurance that count as medical expenses at an age.
double LongTermCarePremiumLimit(const Plan& plan, int year, int age);
// Share of the income that medical expenses have to exceed, for the regular and the minimum tax.
double MedicalFloor(const Plan& plan, int year, bool anyoneIs65);
double MedicalFloorAmt(const Plan& plan, int year);

// What the household itself bears, without the care that its insurance has paid for; and the part
// that counts for the deduction, with the premiums for long-term care up to their limits.
double MedicalExpenses(const YearValues& year);
double DeductibleMedicalExpenses(const YearValues& year);

// Deducts medical expenses above the floor (line 398), with the premiums for long-term care that
// the law counts; lines 590 to 599 say what care cost and brought in.
void DeductMedicalExpenses(YearValues& year, Plan& plan, bool anyoneIs65);

}  // namespace zintra
