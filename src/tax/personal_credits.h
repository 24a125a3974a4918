// Credits for education, children and retirement savings.
#pragma once

#include "tax/phase_out.h"
#include "tax/year_values.h"

namespace zintra {

// --- Education (Form 8863) -------------------------------------------------------------------

// The credit for the first years of college: the Hope credit from 1998, the American Opportunity
// credit from 2009.
struct CollegeCreditLaw {
    double FullExpenses = 0;  // credited in full, for each student
    double PartExpenses = 0;  // further expenses, credited by PartRate
    double PartRate = 0;
    double RefundableShare = 0;
    IncomePhaseOut PhaseOut;

    double ForStudent(double expenses) const;
};
struct LifetimeLearningLaw {
    double MostExpenses = 0;  // of the whole return
    double Rate = 0.2;
    IncomePhaseOut PhaseOut;
};

// --- Children (Schedule 8812) ----------------------------------------------------------------

struct ChildCreditLaw {
    double PerChild = 0;
    double PhaseOutFrom = 0;
    // What isn't used against the tax is paid out up to this share of the earned income above the
    // floor.
    double EarnedIncomeShare = 0;
    double EarnedIncomeFloor = 0;
};
double ChildTaxCredit(int children, double adjustedGrossIncome, const ChildCreditLaw& law);
// The additional child tax credit. Families with three or more children may take their payroll
// taxes above the earned income credit instead.
double AdditionalChildCredit(double unusedCredit, int children, double earnedIncome,
                             double payrollTaxes, const ChildCreditLaw& law);

// --- Rate reduction --------------------------------------------------------------------------

struct PersonalCreditLaw;

// The credit that took the place of the 10% bracket in 2001, the year's advance payment included.
double RateReductionCredit(double taxableIncome, const PersonalCreditLaw& law);

// --- Retirement savings (Form 8880) ----------------------------------------------------------

// Income up to which half, a fifth and a tenth of the contributions are credited.
struct SavingsCreditLaw {
    double HalfUpTo = 0;
    double FifthUpTo = 0;
    double TenthUpTo = 0;
    double Rate(double adjustedGrossIncome) const;
};
double RetirementSavingsCredit(const YearValues& year, Plan& household,
                               const SavingsCreditLaw& law);

// --- All of them -----------------------------------------------------------------------------

// The amounts of a year for a filing status, indexed; 0 where the year has no such credit. The
// child credit ends with 2017, as in the law that the program carries forward.
struct PersonalCreditLaw {
    CollegeCreditLaw College;
    LifetimeLearningLaw Lifetime;
    ChildCreditLaw Child;
    double RateReductionBracket = 0;
    SavingsCreditLaw Savings;
};
PersonalCreditLaw PersonalCreditsOf(const Plan& plan, int year, FilingStatus status);

struct EducationCredits {
    double College = 0;
    double CollegeRefundable = 0;  // part of College
    double Lifetime = 0;
};
EducationCredits EducationCreditsOf(const YearValues& year, const Plan& household,
                                    const PersonalCreditLaw& law);

// Children of the household who are younger than an age at the end of the year: no more than the
// entered exemptions leave for dependents, where there are any.
int ChildrenUnder(int age, const YearValues& year, const Plan& household);

}  // namespace zintra
