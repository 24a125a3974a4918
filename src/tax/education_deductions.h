// Student loan interest, and tuition and fees: the last deductions from gross income.
#pragma once

#include "core/plan.h"
#include "tax/phase_out.h"
#include "tax/year_values.h"

namespace zintra {

struct StudentLoanRules {
    double Maximum = 0;           // deducted on a return
    IncomePhaseOut Range;         // of income
    bool FirstYearsOnly = false;  // only interest of the first five years of a loan counts
};
StudentLoanRules StudentLoanRulesOf(const Plan& plan, int year, FilingStatus status);

// Form 8917. `income` is the adjusted gross income before this deduction.
double TuitionDeduction(const Plan& plan, double expenses, double income, int year,
                        FilingStatus status);

// Takes both deductions off the income, and divides the other personal interest of the year into
// what could still be deducted until 1990 (line 441) and the rest (line 442). Each data set gets
// its part on line 119.
void ComputeStudentLoanInterest(YearValues& year, Plan& plan);

}  // namespace zintra
