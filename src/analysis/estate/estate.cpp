#include "analysis/estate/estate.h"

#include "platform/number.h"

namespace zintra {

EstateSettlement::EstateSettlement(Estate& estate, const EstateTerms& terms)
    : estate_(estate), terms_(terms), law_(terms.Law), settings_(terms.Settings) {
    Value();
}

// Costs are figured on what has to be administered: insurance and annuities are paid directly.
void EstateSettlement::Value() {
    Estate& e = estate_;
    const double held = e.OwnProperty + e.JointProperty + e.CommunityProperty + e.LifeInsurance +
                        e.Annuities + e.Inherited;
    // No more can be taken out than there is.
    const double added = LargerOf(settings_.Added, -NotNegative(held));
    e.OtherProperty = settings_.AddsToEstate ? added : 0;
    e.Additions = settings_.Or(EstateOverride::Additions, 0);
    e.GrossEstate = held + e.OtherProperty;
    e.GrossWithAdditions = e.GrossEstate + e.Additions;
    const double administered =
        NotNegative(e.GrossEstate - e.Debts - e.JointDebts - e.LifeInsurance - e.Annuities);
    e.Expenses = settings_.Or(
        EstateOverride::Expenses,
        settings_.Expenses.Amount + RoundHalfUp(administered * settings_.Expenses.Percent / 100));
    const double charges = e.Debts + e.JointDebts + e.Expenses;
    e.AdjustedEstate = NotNegative(e.GrossWithAdditions - charges);
    const bool beside = settings_.AddsToAssets && !settings_.AddsToEstate && added > 0;
    addedBeside_ = beside ? added : 0;
    ownAssets_ = held + (settings_.AddsToAssets && !beside ? added : 0);
    distributable_ = NotNegative(ownAssets_ - charges);
}

double EstateSettlement::FixedBequest() const {
    return SmallerOf(settings_.Charity.Amount, NotNegative(distributable_ - terms_.Ending.All));
}

void EstateSettlement::Settle(double toSpouse) {
    const double bequest = FixedBequest();
    // What was taken out of the taxed estate isn't left to the spouse either.
    const double most = SmallerOf(toSpouse, estate_.AdjustedEstate);
    estate_.MaritalDeduction = LargestAmount(most, [&](double share) {
        estate_.MaritalDeduction = share;
        estate_.Charity = bequest;
        return share + bequest + ComputeTaxes() <= distributable_;
    });
    GiveToCharity();
    ComputeTaxes();
}

// A bequest lowers the tax, and the tax lowers a bequest that is a part of what is left.
void EstateSettlement::GiveToCharity() {
    const double ofSpouse = SmallerOf(terms_.Ending.OfSpouse, estate_.MaritalDeduction);
    const double room =
        NotNegative(distributable_ - estate_.MaritalDeduction - (terms_.Ending.All - ofSpouse));
    const double part = settings_.Charity.Percent / 100;
    const double most = part > 0 ? room : SmallerOf(settings_.Charity.Amount, room);
    estate_.Charity = LargestAmount(most, [&](double bequest) {
        estate_.Charity = bequest;
        const double left = room - ComputeTaxes();
        return bequest <= (part > 0 ? part * left : left);
    });
}

double EstateSettlement::ComputeTaxes() {
    Estate& e = estate_;
    const double taxable = NotNegative(e.AdjustedEstate - e.MaritalDeduction - e.Charity);
    e.StateTax = settings_.Or(EstateOverride::StateTax, StateTaxOn(taxable));
    e.DeductedStateTax = law_.DeductsStateTax ? SmallerOf(e.StateTax, taxable) : 0;
    e.TaxableEstate = taxable - e.DeductedStateTax;
    e.TaxBase = e.TaxableEstate + e.LifetimeGifts;
    e.TentativeTax = law_.Tax(e.TaxBase);

    const double due = NotNegative(e.TentativeTax - e.GiftTax);
    e.UnifiedCredit =
        SmallerOf(settings_.Or(EstateOverride::UnifiedCredit, law_.Tax(terms_.Exemption)), due);
    const double left = due - e.UnifiedCredit;

    // States that tax by the credit take all of it; others never less.
    const double credit =
        SmallerOf(settings_.Or(EstateOverride::StateTaxCredit,
                               law_.DeductsStateTax ? 0 : law_.CreditForStateTax(e.TaxableEstate)),
                  left);
    const bool isFixed = settings_.StateTax == StateTaxMethod::None ||
                         settings_.StateTax == StateTaxMethod::Amount ||
                         settings_.Overridden(EstateOverride::StateTax);
    if (!isFixed) e.StateTax = LargerOf(e.StateTax, credit);
    e.StateTaxCredit = SmallerOf(credit, e.StateTax);
    e.FederalTax = left - e.StateTaxCredit;
    e.TotalTax = e.FederalTax + e.StateTax;
    return e.TotalTax;
}

double EstateSettlement::StateTaxOn(double taxable) const {
    const Estate& e = estate_;
    const double rate = settings_.StateTaxRate / 100;
    const double added = settings_.StateTaxBase;
    const double afterExpenses = e.GrossEstate - e.Debts - e.JointDebts - e.Expenses;
    const double taxBase = taxable + e.LifetimeGifts;
    const auto tax = [&] {
        switch (settings_.StateTax) {
            case StateTaxMethod::Amount:
                return settings_.StateTaxRate;
            case StateTaxMethod::AfterExpensesAndBase:
                return rate * (afterExpenses + added);
            case StateTaxMethod::TaxBaseAndBase:
                return rate * (taxBase + added);
            case StateTaxMethod::WithoutInsuranceAndCharity:
                return rate * (afterExpenses - e.LifeInsurance - e.Annuities - e.Charity -
                               (terms_.HasSurvivor ? e.JointProperty : 0)) +
                       added;
            case StateTaxMethod::TaxBasePlusAmount:
                return rate * taxBase + added;
            case StateTaxMethod::AfterExpensesPlusAmount:
                return rate * afterExpenses + added;
            case StateTaxMethod::GrossEstateAndBase:
                return rate * (e.GrossWithAdditions + added);
            case StateTaxMethod::GrossEstatePlusAmount:
                return rate * e.GrossWithAdditions + added;
            case StateTaxMethod::FormerCredit:
                // Up to 2001 it is the credit itself.
                return law_.Year > 2001 ? law_.StateTaxByFormerCredit(taxable, taxBase) : 0.0;
            default:
                return 0.0;  // equal to the credit
        }
    };
    return RoundHalfUp(NotNegative(tax()));
}

double EstateSettlement::Remainder() const {
    return NotNegative(distributable_ - estate_.MaritalDeduction - estate_.Charity -
                       estate_.TotalTax);
}

double EstateSettlement::UnpaidTaxes() const {
    return NotNegative(estate_.MaritalDeduction + estate_.Charity + estate_.TotalTax -
                       distributable_);
}

}  // namespace zintra
