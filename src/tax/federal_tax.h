// The federal income tax of a projection year, from taxable income to what is paid and due.
//
// A year is prepared once, and computed in each of its passes:
//
//     FederalYear federal = PrepareFederalYear(year, run);
//     federal.Income = ...;                   // and what else is known of the year
//     ComputeFederalTax(year, federal, run);  // in every pass
//     run.Carryover = federal.Next;           // once the year is settled
//
// federal_return.h does so for a whole return.
#pragma once

#include "tax/agi.h"
#include "tax/federal_carryover.h"
#include "tax/minimum_tax.h"
#include "tax/personal_credits.h"
#include "tax/tax_run.h"

namespace zintra {

// The top rates of 1993 came when the year had half gone; the tax that they added could be paid
// in three yearly parts. Such a year is run twice: first without the new rates.
enum class RateIncrease { PaidAtOnce, LeftOut, PaidInParts };

struct FederalYear {
    // The law of the year for the household's filing status.
    IncomeTaxSchedule Schedule;
    MinimumTaxSchedule Minimum;
    PersonalCreditLaw Credits;
    double MedicalFloor = 0;  // share of income that medical expenses have to exceed
    double MedicalFloorAmt = 0;

    // Set by the projection before the passes.
    AgiResults Income;
    PassiveActivityTotals Passive;
    double InvestmentGains = 0;  // gains that count as investment income for the minimum tax
    RateIncrease Increase = RateIncrease::PaidAtOnce;

    // Left by the last pass.
    double ExemptionShareLost = 0;  // to the cut for high incomes; states go by it
    GainGroups Gains;
    CapitalGainTaxResult Regular;
    double TaxWithoutIncrease = 0;
    FederalCarryover Next;
};

// The part of a tax that is paid within the year. Of what the year pays out, nobody gets more than
// all.
constexpr double PaidShareOf(double tax, double entered) {
    return tax < 0 && entered > 1 ? 1 : entered;
}

// Needs the year's amounts in `run.Federal`, and refers to their brackets from then on.
FederalYear PrepareFederalYear(const YearValues& year, TaxRun& run);

// Form 1040 from taxable income on, with the forms that feed it. Reads the income and deductions
// of the pass and writes all its results anew. Where personal credits use up the regular tax and
// lower the minimum tax too, the net regular tax becomes negative.
void ComputeFederalTax(YearValues& year, FederalYear& federal, const TaxRun& run);

}  // namespace zintra
