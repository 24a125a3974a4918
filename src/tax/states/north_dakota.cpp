// North Dakota individual income tax: Form ND-1.
//
// Starts from the federal taxable income. Leaves out the credit for married couples with two
// incomes and all other credits.
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kFreeGainsAndDividends = Line::StateTax12;

double FreeGainsAndDividends(const YearValues& year, const LawTable& law) {
    return law.Amount("free_gain") / 100 *
           (LongTermGainInIncome(year) + year[Line::QualifiedDividendsCash] +
            year[Line::QualifiedDividendsNoncash]);
}

}  // namespace

void ComputeNorthDakotaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("north-dakota");

    AdjustIncome(year, UndeductedContributions(year, state.Household()) -
                           InterestOfObligations(year) -
                           UntaxedWithdrawals(year, state.Household(), Person::Client) -
                           UntaxedWithdrawals(year, state.Household(), Person::Spouse));
    year[kFreeGainsAndDividends] = FreeGainsAndDividends(year, law);
    year[UsualForm::TaxableIncome] = NotNegative(
        year[Line::TaxableIncome] + year[UsualForm::Adjustments] - year[kFreeGainsAndDividends]);
    year[UsualForm::RegularTax] =
        state.Law("north-dakota-rates").Rates(year.Status).Tax(year[UsualForm::TaxableIncome]);
    FinishReturn(year);
}

}  // namespace zintra
