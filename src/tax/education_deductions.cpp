#include "tax/education_deductions.h"

#include "core/dates.h"
#include "platform/number.h"
#include "tax/indexing.h"
#include "tax/passive_activity.h"
#include "tax/set_lines.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

constexpr int YearsOfOldLoanRule = 5;

double LoanMaximum(int year) {
    if (year < 1998) return 0;
    return SmallerOf(1000 + 500.0 * (year - 1998), 2500);
}

// A threshold of 2001 grows with prices, rounded down to a multiple of 5,000.
double Indexed(const Plan& plan, double threshold, int year) {
    if (year < 2003) return threshold;
    return InflateAmount(plan, IndexSeries::From2001, threshold, 2001, year - 1, 5000,
                         Rounding::Down);
}

bool IsEducationLoan(const Plan& plan, int setLine) {
    constexpr double EducationLoan = 9;
    const SetLineRecord& interest = plan.SetLine(setLine);
    return interest.SetType == Line::AmortizedLoans &&
           Characteristic(plan, interest.Dsi, CharacteristicsField::Kind) == EducationLoan;
}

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

double DeductTuition(const YearValues& year, Plan& plan) {
    const int yearIndex = year.YearIndex;
    double expenses = 0;
    for (const int setLine : plan.SetLinesOf(Line::ChildEducation)) {
        expenses += DeductibleTuition(plan, setLine, yearIndex);
    }
    const double deduction =
        TuitionDeduction(expenses, year[Line::AdjustedGrossIncome], year.Year, year.Status);
    const double share = expenses > 0 ? deduction / expenses : 0;
    for (const int setLine : plan.SetLinesOf(Line::ChildEducation)) {
        StoreDeduction(plan, plan.SetLine(setLine).Dsi, yearIndex,
                       share * DeductibleTuition(plan, setLine, yearIndex));
    }
    return deduction;
}

}  // namespace

StudentLoanRules StudentLoanRulesOf(const Plan& plan, int year, FilingStatus status) {
    if (status == FilingStatus::MarriedSeparate) return {};
    const bool joint = status == FilingStatus::Joint;
    const bool oldLaw =
        year < 2002 || (year >= 2013 && Reverts(plan, TaxLawSwitch::StudentLoanInterest));
    const double threshold = oldLaw ? (joint ? 60000 : 40000) : (joint ? 100000 : 50000);
    const double width = joint && !oldLaw ? 30000 : 15000;
    return {LoanMaximum(year), {Indexed(plan, threshold, year), width}, oldLaw};
}

double TuitionDeduction(double expenses, double income, int year, FilingStatus status) {
    if (year < 2002 || year > 2017 || status == FilingStatus::MarriedSeparate) return 0;
    const double returns = status == FilingStatus::Joint ? 2 : 1;
    double maximum = 0;
    if (income <= 65000 * returns) {
        maximum = year < 2004 ? 3000 : 4000;
    } else if (year >= 2004 && income <= 80000 * returns) {
        maximum = 2000;
    }
    return SmallerOf(RoundHalfUp(expenses), maximum);
}

void ComputeStudentLoanInterest(YearValues& year, Plan& plan) {
    year[Line::AdjustedGrossIncome] -= DeductLoanInterest(year, plan);
    year[Line::AdjustedGrossIncome] -= DeductTuition(year, plan);
}

}  // namespace zintra
