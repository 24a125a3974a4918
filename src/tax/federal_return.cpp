/*
 * Runs the federal return of a year in two halves, which share the year's lines and a FederalYear
 * record. The first computes adjusted gross income and the earned income credit, and returns the
 * record; the second takes it back, settles deductions, loss carryovers and exemptions, and ends
 * with the tax. Amounts that the planner has entered for the credit or the excess distribution tax
 * replace the computed ones.
 */
#include "tax/federal_return.h"

#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/itemized_deductions.h"
#include "tax/surtaxes.h"

namespace zintra {

namespace {

double ClaimEarnedIncomeCredit(const YearValues& year, TaxRun& run, double workIncome,
                               const std::array<bool, PersonCount>& alive) {
    if (year[Line::EnteredEarnedIncomeCredit] > 0) return year[Line::EnteredEarnedIncomeCredit];
    const auto age = [&](Person person) {
        return alive[static_cast<std::size_t>(person)] ? AgeIn(year.Year, run.Household, person)
                                                       : 0;
    };
    EarnedIncomeCreditInputs household;
    household.Exemptions = year[Line::TotalDependents];
    // CreditTableOf looks at SpouseAge for joint returns alone, so a surviving spouse has to
    // appear as the client to pass the age test.
    household.ClientAge = alive[0] ? age(Person::Client) : age(Person::Spouse);  // who files then
    household.SpouseAge = age(Person::Spouse);
    household.EarnedIncome = workIncome;
    household.AdjustedGrossIncome = year[Line::AdjustedGrossIncome];
    household.InvestmentIncome = year[Line::TaxableInterestAndDividends] + TaxFreeInterest(year) +
                                 NotNegative(year[Line::NetCapitalGain]);
    // Investment income serves only to rule the credit out, and the additions below are never
    // negative. A credit of 0 therefore can't come back, and the activities needn't be worked out.
    if (EarnedIncomeCredit(run, household) == 0) return 0;
    // Annuities are neither interest nor rent, nor does a loss of one kind lower another.
    const ActivityIncome activities = ActivityIncomeOf(year, run.Household);
    household.InvestmentIncome += NotNegative(year[Line::Royalties]) +
                                  NotNegative(activities.Investments) +
                                  NotNegative(activities.Passive);
    return EarnedIncomeCredit(run, household);
}

void KeepUnusedLoss(YearValues& year) {
    const double loss = -year[Line::NetCapitalGain];
    if (year.Year < 1987 || year.Status == FilingStatus::None || loss <= 0) return;
    // The loss is already in the adjusted gross income, so this is what it has left before
    // exemptions, and it may be negative.
    const double income = year[Line::AdjustedGrossIncome] - year[Line::AllowedDeductions];
    StoreLossCarryovers(year, LossesLeft(GainsOfYear(year), UsedLoss(loss, income)));
}

void DeductExemptions(YearValues& year, FederalYear& federal, const FederalYearAmounts& amounts) {
    const ExemptionDeduction exemptions = ExemptionsAfterPhaseOut(
        amounts, year[Line::TotalDependents], year[Line::AdjustedGrossIncome]);
    federal.ExemptionShareLost = exemptions.ShareLost;
    // Replaces the uncut amount that StartFederalYear put on this line.
    year[Line::PersonalExemptions] = exemptions.Amount;
    year[Line::TaxableIncome] = TaxableIncome(year[Line::AdjustedGrossIncome],
                                              year[Line::AllowedDeductions], exemptions.Amount);
}

double TaxOnExcessDistributions(const YearValues& year, const FederalYearAmounts& amounts) {
    if (year[Line::EnteredExcessDistributionTax] > 0 || year.Status == FilingStatus::None) {
        return year[Line::EnteredExcessDistributionTax];
    }
    // The values go in by position and must follow the order of the fields in
    // RetirementDistributions.
    return ExcessDistributionTax(amounts,
                                 {year[Line::ClientPensionIncome], year[Line::ClientLumpSum],
                                  year[Line::SpousePensionIncome], year[Line::SpouseLumpSum]});
}

}  // namespace

FederalYear StartFederalReturn(YearValues& year, TaxRun& run, const FederalReturnInputs& inputs) {
    const AgiResults income = ComputeAGI(year, run, inputs.Income);
    year[Line::EarnedIncomeCredit] =
        ClaimEarnedIncomeCredit(year, run, income.WorkIncome, inputs.Alive);

    FederalYear federal = PrepareFederalYear(year, run);
    federal.Income = income;
    federal.Passive = inputs.Income.Passive;
    federal.InvestmentGains = inputs.InvestmentGains;
    return federal;
}

void FinishFederalReturn(YearValues& year, FederalYear& federal, TaxRun& run) {
    // Deductions come first because the loss carryover and the taxable income both read
    // AllowedDeductions. The tax comes last, when taxable income and the lost exemption share are
    // in place.
    DeductTaxes(year);
    ChooseDeduction(year, run);
    KeepUnusedLoss(year);
    DeductExemptions(year, federal, run.Federal);
    year[Line::RetirementPlanExciseTax] = TaxOnExcessDistributions(year, run.Federal);
    ComputeFederalTax(year, federal, run);
}

}  // namespace zintra
