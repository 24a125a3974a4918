// The federal estate tax law as it holds for a death in one year: Form 706.
#pragma once

#include <optional>

#include "core/tables/year_tables.h"
#include "tax/state_estate_tax.h"

namespace zintra {

class Plan;

struct EstateLaw {
    EstateLaw(const Plan& plan, int year);

    int Year;
    double Exemption;  // the unified credit is the tax on it
    TaxSchedule Rates;
    TaxSchedule StateCredit;
    // From 2005 on the state's death tax is deducted, before it was credited.
    bool DeductsStateTax;
    // From 2011 on the survivor of a couple takes over what the first estate left of its exemption.
    bool PassesOnExemption;

    double Tax(double amount) const;
    // Credit for state death taxes, before it is limited to what is paid.
    double CreditForStateTax(double taxableEstate) const;

    // What states still take that tax by the federal credit of 2001: never more than the federal
    // tax of that year on the estate would have been, and nothing of what the household's own state
    // leaves free. New York has made a table of its own of it.
    double StateTaxByFormerCredit(double taxableEstate, double taxBase) const;

  private:
    double FormerCredit(double taxableEstate, double taxBase) const;

    std::optional<StateEstateTax> state_;
    TaxSchedule formerCredit_;
    TaxSchedule formerRates_;
    TaxSchedule newYorkRates_;
};

}  // namespace zintra
