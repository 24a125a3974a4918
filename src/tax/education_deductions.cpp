/*
 * Takes student loan interest and then tuition off the year's adjusted gross income, so the
 * tuition limits are tested against income that the loan interest has already lowered. Both
 * deductions have a maximum for the whole return, and each data set's part is written back to its
 * own deduction line. Interest that isn't deducted here goes on to the personal interest lines.
 * Amounts come from the year's law tables, with switches in the plan that can bring older law
 * back.
 */
#include "tax/education_deductions.h"

#include "core/dates.h"
#include "core/tables/year_tables.h"
#include "platform/number.h"
#include "tax/passive_activity.h"
#include "tax/set_lines.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

constexpr int YearsOfOldLoanRule = 5;

bool IsEducationLoan(const Plan& plan, int setLine) {
    const SetLineRecord& interest = plan.SetLine(setLine);
    return interest.SetType == Line::AmortizedLoans &&
           IsStudentLoan(Characteristic(plan, interest.Dsi, CharacteristicsField::Kind));
}

// Counts calendar years from the start of the loan: one begun in 2000 counts from 2000 to 2004,
// and no longer in 2005.
bool CountsForDeduction(const Plan& plan, int dsi, int year, const StudentLoanRules& rules) {
    constexpr int StartYear = 5;  // field of the loan
    if (!rules.FirstYearsOnly) return true;
    const int loan = plan.FindSetLine(Line::AmortizedLoans, dsi);
    const double start = ExpandTwoDigitYear(plan.GetSetLineValue(loan, StartYear));
    return year >= start && year < start + YearsOfOldLoanRule;
}

void StoreDeduction(Plan& plan, int dsi, int yearIndex, double amount) {
    plan.SetSetLineValue(plan.FindSetLine(Line::OtherAgiDeduction, dsi), yearIndex, amount);
}

// The loans share one maximum in the order of their set lines. With a maximum of 2,500, a lost
// share of 0.2 and interest of 2,000 and 1,000, the counted amounts are 2,000 and 500, the
// deductions 1,600 and 400.
double DeductLoanInterest(YearValues& year, Plan& plan) {
    const StudentLoanRules rules = StudentLoanRulesOf(plan, year.Year, year.Status);
    const double lost = 1 - rules.Range.ShareLeft(year[Line::AdjustedGrossIncome]);
    year[Line::PersonalInterest] = 0;
    year[Line::PersonalInterestDisallowed] = 0;
    double left = rules.Maximum;
    double total = 0;
    for (const int setLine : plan.SetLinesOf(Line::PersonalInterestExpense)) {
        const int dsi = plan.SetLine(setLine).Dsi;
        const double interest = plan.GetSetLineValue(setLine, year.YearIndex);
        double deducted = 0;
        if (IsEducationLoan(plan, setLine)) {
            if (CountsForDeduction(plan, dsi, year.Year, rules)) {
                const double counted = SmallerOf(interest, left);
                left -= counted;
                deducted = NotNegative(counted - RoundHalfUp(lost * counted));
            }
            StoreDeduction(plan, dsi, year.YearIndex, deducted);
        }
        total += deducted;
        const double personal = interest - deducted;
        const double allowed = RoundHalfUp(personal * PassivePhaseInShare(year.Year));
        year[Line::PersonalInterest] += allowed;
        // Taking the rest by subtraction keeps the two lines equal to the personal interest in
        // sum: of 600 with a share of 0.4, 240 is allowed and 360 isn't.
        year[Line::PersonalInterestDisallowed] += personal - allowed;
    }
    return total;
}

// Education expenses of a child in the year, if the planner wants them deducted.
double DeductibleTuition(const Plan& plan, int setLine, int yearIndex) {
    constexpr double Deduction = 3;  // the other codes choose a credit
    const int code = plan.FindSetLine(Line::ActivationCode, plan.SetLine(setLine).Dsi);
    if (plan.GetSetLineValue(code, yearIndex) != Deduction) return 0;
    return plan.GetSetLineValue(setLine, yearIndex);
}

// The limit holds for all children together, so a first pass adds up the expenses and a second
// divides the deduction in proportion. Expenses of 3,000 and 5,000 with a deduction of 4,000 give
// a share of 0.5, thus 1,500 and 2,500.
double DeductTuition(const YearValues& year, Plan& plan) {
    const int yearIndex = year.YearIndex;
    double expenses = 0;
    for (const int setLine : plan.SetLinesOf(Line::ChildEducation)) {
        expenses += DeductibleTuition(plan, setLine, yearIndex);
    }
    const double deduction =
        TuitionDeduction(plan, expenses, year[Line::AdjustedGrossIncome], year.Year, year.Status);
    const double share = expenses > 0 ? deduction / expenses : 0;
    for (const int setLine : plan.SetLinesOf(Line::ChildEducation)) {
        StoreDeduction(plan, plan.SetLine(setLine).Dsi, yearIndex,
                       share * DeductibleTuition(plan, setLine, yearIndex));
    }
    return deduction;
}

}  // namespace

StudentLoanRules StudentLoanRulesOf(const Plan& plan, int year, FilingStatus status) {
    constexpr int kBeforeTheAct = 2001;
    // Empty rules have a maximum of 0, so separate filers deduct nothing and their loan interest
    // all counts as personal.
    if (status == FilingStatus::MarriedSeparate) return {};
    const FilingStatus scale =
        status == FilingStatus::Joint ? FilingStatus::Joint : FilingStatus::Single;
    const bool oldLaw =
        year <= kBeforeTheAct || (year >= 2013 && Reverts(plan, TaxLawSwitch::StudentLoanInterest));
    const LawTable law = LawOf(plan, "education", year);
    const double from = law.Amount(oldLaw ? "before_2001_act_from" : "student_loan_from", scale);
    // Under the old law only the width of the phase-out is read from the table of 2001; its start
    // and the maximum still come from the year's own table.
    const double range =
        LawOf(plan, "education", oldLaw ? kBeforeTheAct : year).Amount("student_loan_range", scale);
    return {law.Amount("student_loan_interest"), {from, range}, oldLaw};
}

double TuitionDeduction(const Plan& plan, double expenses, double income, int year,
                        FilingStatus status) {
    if (status == FilingStatus::MarriedSeparate) return 0;
    const LawTable law = LawOf(plan, "education", year);
    const FilingStatus scale =
        status == FilingStatus::Joint ? FilingStatus::Joint : FilingStatus::Single;
    // The maximum falls in steps, not gradually: income exactly at a limit still has the higher
    // amount, and a dollar more drops to the next.
    const double most = income <= law.Amount("tuition_up_to", scale) ? law.Amount("tuition")
                        : income <= law.Amount("tuition_above_up_to", scale)
                            ? law.Amount("tuition_above")
                            : 0;
    return SmallerOf(RoundHalfUp(expenses), most);
}

void ComputeStudentLoanInterest(YearValues& year, Plan& plan) {
    year[Line::AdjustedGrossIncome] -= DeductLoanInterest(year, plan);
    year[Line::AdjustedGrossIncome] -= DeductTuition(year, plan);
}

}  // namespace zintra
