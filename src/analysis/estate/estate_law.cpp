#include "analysis/estate/estate_law.h"

#include "platform/number.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

constexpr int kLastYearBeforeAct = 2001;
constexpr const char* kRates = "estate-tax";
constexpr const char* kStateCredit = "state-death-tax-credit";

// The planner can have the law before the act of 2001 return after 2012.
bool IsReverted(const Plan& plan, int year) {
    return year > 2012 && Reverts(plan, TaxLawSwitch::EstateTax);
}

double CreditFrom(const TaxSchedule& schedule, double taxableEstate) {
    constexpr double kAdjustment = 60000;
    return RoundHalfUp(schedule.Tax(NotNegative(taxableEstate - kAdjustment)));
}

}  // namespace

EstateLaw::EstateLaw(const Plan& plan, int year)
    : Year(year),
      state_(StateEstateTaxOf(plan, year)),
      formerCredit_(LawOf(plan, kStateCredit, kLastYearBeforeAct).Rates()),
      formerRates_(LawOf(plan, kRates, kLastYearBeforeAct).Rates()),
      newYorkRates_(LawOf(plan, "new-york-estate-tax", year).Rates()) {
    const bool reverted = IsReverted(plan, year);
    Exemption =
        LawOf(plan, "estate-exemptions", year).Amount(reverted ? "before_2001_act" : "exemption");
    Rates = reverted ? formerRates_ : LawOf(plan, kRates, year).Rates();
    StateCredit = reverted ? formerCredit_ : LawOf(plan, kStateCredit, year).Rates();
    DeductsStateTax = year >= 2005 && !reverted;
    PassesOnExemption = year >= 2011 && !reverted;
}

double EstateLaw::Tax(double amount) const {
    return RoundHalfUp(Rates.Tax(amount));
}

double EstateLaw::CreditForStateTax(double taxableEstate) const {
    return CreditFrom(StateCredit, taxableEstate);
}

double EstateLaw::StateTaxByFormerCredit(double taxableEstate, double taxBase) const {
    const bool taxesEstates = state_ && state_->RateFromHeirs == 0;
    if (taxesEstates && taxableEstate <= state_->Free) return 0;
    if (!taxesEstates || state_->LostAt == 0) return FormerCredit(taxableEstate, taxBase);
    // The credit is the tax on what is left of the free amount.
    const double lost = (taxableEstate - state_->Free) / (state_->LostAt - state_->Free);
    return RoundHalfUp(newYorkRates_.Tax(taxableEstate) -
                       newYorkRates_.Tax(state_->Free * NotNegative(1 - lost)));
}

double EstateLaw::FormerCredit(double taxableEstate, double taxBase) const {
    constexpr double kFree = 1000000;
    const double most = formerRates_.Tax(taxBase) - formerRates_.Tax(kFree);
    return SmallerOf(CreditFrom(formerCredit_, taxableEstate), NotNegative(RoundHalfUp(most)));
}

}  // namespace zintra
