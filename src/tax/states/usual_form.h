// The form that the returns of many states have in common: from the federal income to the tax due,
// with the same results on the same lines.
#pragma once

#include "platform/number.h"
#include "tax/state_return.h"

namespace zintra {

namespace UsualForm {
constexpr int FederalIncome = Line::StateTax1;
constexpr int Adjustments = Line::StateTax2;
constexpr int Income = Line::StateTax4;
constexpr int FederalTax = Line::StateTax5;  // where it is deducted
constexpr int StandardDeduction = Line::StateTax6;
constexpr int ItemizedDeductions = Line::StateTax7;
constexpr int Deduction = Line::StateTax9;  // the one taken
constexpr int Exemptions = Line::StateTax11;
constexpr int TaxableIncome = Line::StateTax15;
constexpr int RegularTax = Line::StateTax16;
constexpr int OtherTaxes = Line::StateTax17;
constexpr int PersonalCredits = Line::StateTax18;
constexpr int TotalTax = Line::StateTax20;
constexpr int CreditForOtherStates = Line::StateTax22;
constexpr int OtherCredits = Line::StateTax23;
}  // namespace UsualForm

// The state's income is the federal one with what it adds and takes off.
void AdjustIncome(YearValues& year, double adjustments);
// Takes the larger one.
void TakeDeduction(YearValues& year, double standard, double itemized);
// What is left after the deduction and exemptions on their lines.
double IncomeAfterDeductions(const YearValues& year);
// Sums the taxes and leaves what the credits don't use up as the tax of the state. Of the other
// credits the refundable ones are paid out where the tax is less.
void FinishReturn(YearValues& year, double refundable = 0);

// The federal income tax after all credits, for states that deduct it. Payroll taxes, surtaxes and
// penalties that the federal return collects too aren't part of it.
double FederalTaxAfterCredits(const YearValues& year);

// --- Couples whose spouses are each taxed on their own income, though they file together --------

// The client's part of the income of both that the state taxes, with what it taxes of the pensions
// and benefits of each; all of it on other returns.
double ClientsShareOfIncome(const StateReturn& state, const PersonAmounts& retirementIncome);
// The tax on both parts of an income. Each spouse takes a deduction of their own off.
template <typename Tax>
double TaxApart(double income, double clientsShare, const Tax& tax, double deductionOfEach = 0) {
    const double client = clientsShare * income;
    return tax(NotNegative(client - deductionOfEach)) +
           tax(NotNegative(income - client - deductionOfEach));
}

// The tax of spouses who each file for their own income on the same form. They split the itemized
// deductions, or each take a standard deduction.
template <typename Tax>
double TaxOfSpousesApart(double clientsShare, double income, double itemized, double standardOfEach,
                         const Tax& tax) {
    const bool itemizes = itemized > 2 * standardOfEach;
    return TaxApart(NotNegative(income - (itemizes ? itemized : 0)), clientsShare, tax,
                    itemizes ? 0 : standardOfEach);
}

}  // namespace zintra
