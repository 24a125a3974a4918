// Hawaii individual income tax: Form N-11.
//
// Social Security and pensions from employers are free, withdrawals from IRAs are not. Leaves out
// all credits.
#include "tax/federal_lines.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

// Income taxes are deducted too, up to an income. High incomes lose a part of the deductions.
double ItemizedDeductions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    double deductions =
        year[Line::GrossDeductions] + year[Line::RealEstateTax] + year[Line::OtherTaxes];
    if (year[Line::AdjustedGrossIncome] < law.Amount("income_tax_limit", year.Status)) {
        deductions += year[Line::StateTaxDeducted] + year[Line::LocalTaxDeducted] +
                      year[Line::SalesTaxDeducted] + year[Line::PastStateTaxPaid];
    }
    const double reducible =
        NotNegative(deductions - year[Line::Medical] - ItemizedInvestmentInterest(year) -
                    year[Line::CasualtyLoss]);
    const double above =
        NotNegative(year[UsualForm::Income] - law.Amount("high_income", year.Status));
    return deductions - SmallerOf(0.03 * above, 0.8 * reducible) / 3;
}

// A long-term gain pays no more than a rate of its own. The brackets below that rate are used up
// first.
double Tax(const YearValues& year, const TaxSchedule& rates, double gainRate) {
    const double taxable = year[UsualForm::TaxableIncome];
    double other = NotNegative(taxable - LongTermGainInIncome(year));
    for (const BracketRecord& bracket : std::span<const BracketRecord>(rates)) {
        if (bracket.Rate < gainRate) other = LargerOf(other, bracket.UpperLimit);
    }
    if (other >= taxable) return rates.Tax(taxable);
    return SmallerOf(rates.Tax(taxable), rates.Tax(other) + gainRate / 100 * (taxable - other));
}

}  // namespace

void ComputeHawaiiTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("hawaii");

    AdjustIncome(
        year, UsualAdditions(state) - UsualSubtractions(state) - year[Line::TaxableSocialSecurity] -
                  EmployerPension(state, Person::Client) - EmployerPension(state, Person::Spouse));
    TakeDeduction(year, law.Amount("standard", year.Status), ItemizedDeductions(state, law));
    year[UsualForm::Exemptions] =
        law.Amount("exemption") * (year[Line::TotalDependents] + TaxpayersOfAge(state, 65));
    year[UsualForm::TaxableIncome] = IncomeAfterDeductions(year);
    year[UsualForm::RegularTax] =
        Tax(year, state.Law("hawaii-rates").Rates(year.Status), law.Amount("gain_rate"));
    FinishReturn(year);
}

}  // namespace zintra
