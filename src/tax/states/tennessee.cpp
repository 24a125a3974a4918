// Tennessee tax on interest and dividends: Form INC-250. It ends with 2020.
//
// Interest of bank accounts is free.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/taxable_social_security.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kInterestAndDividends = Line::StateTax3;

double InterestAndDividends(const StateReturn& state) {
    const YearValues& year = state.Year;
    double income = 0;
    for (const int line : {Line::TaxableInterestCash, Line::TaxableInterestNoncash,
                           Line::FederalTaxFreeInterestCash, Line::FederalTaxFreeInterestNoncash}) {
        income += year[line] - PartFrom(state, line, Line::BankAccounts);
    }
    return income + year[Line::QualifiedDividendsCash] + year[Line::QualifiedDividendsNoncash] +
           year[Line::NonqualifiedDividendsCash] + year[Line::NonqualifiedDividendsNoncash];
}

// Older people with a lower income are free. All their income counts, also what isn't taxed.
bool IsFree(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const double income = year[Line::AdjustedGrossIncome] - year[Line::TaxableSocialSecurity] +
                          SocialSecurityBenefits(year) + InterestOfOtherStates(year);
    return TaxpayersOfAge(state, 65) > 0 && income <= law.Amount("aged_income_limit", year.Status);
}

}  // namespace

void ComputeTennesseeTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("tennessee");
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kInterestAndDividends] = InterestAndDividends(state);
    if (IsFree(state, law)) return;
    year[Line::StateIncomeTax] =
        law.Amount("rate") / 100 *
        NotNegative(year[kInterestAndDividends] - law.Amount("exemption", year.Status));
}

}  // namespace zintra
