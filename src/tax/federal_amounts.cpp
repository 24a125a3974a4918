/*
 * Gathers what the law fixes for one year and filing status in `run.Federal`, then offers the
 * calculations that apply it. StartFederalYear settles the number of exemptions, counts the aged
 * taxpayers, has SetFederalAmounts fill the record, and writes the first deduction lines from it.
 * The later steps read that record or get it as an argument, so it has to be filled for the same
 * year and status before they run. Most of them only return a result and leave the year's lines to
 * their callers.
 */
#include "tax/federal_amounts.h"

#include <cmath>

#include "core/tables/year_tables.h"
#include "platform/number.h"
#include "tax/lump_sum.h"
#include "tax/set_lines.h"
#include "tax/tax_law.h"
#include "tax/tax_run.h"

namespace zintra {

namespace {

// --- Standard deduction -------------------------------------------------------------------------

// Married couples have had twice the single deduction since the act of 2003 (2005 without it).
bool LacksMarriageRelief(const Plan& plan, int year) {
    // The two tests cover separate spans of years, so neither switch changes anything from 2005 to
    // 2012.
    return (year >= 2013 && Reverts(plan, TaxLawSwitch::StandardDeduction)) ||
           (year < 2005 && LeavesOutActOf2003(plan));
}

// Relies on Year, Status, AgedCount and Schedule being set already; before 1987 the schedule must
// also have at least one bracket. Both amounts are cleared first, so that a household without a
// filing status keeps nothing from the year before.
void SetStandardDeduction(const Plan& plan, FederalYearAmounts& federal) {
    federal.StandardDeduction = 0;
    federal.AgedAddition = 0;
    if (federal.Status == FilingStatus::None) return;
    const int year = federal.Year;
    if (year < 1987) {  // the income that the schedule leaves free
        federal.StandardDeduction = federal.Schedule.front().UpperLimit;
        return;
    }
    // Who was 65 had the amounts of 1988 a year early.
    const bool isEarly = year == 1987 && federal.AgedCount > 0;
    const LawTable law = LawOf(plan, "standard-deduction", isEarly ? 1988 : year);
    const bool married =
        FilesJointly(federal.Status) || federal.Status == FilingStatus::MarriedSeparate;
    const bool asBefore = married && LacksMarriageRelief(plan, year);
    federal.StandardDeduction =
        law.Amount(asBefore ? "before_2001_act" : "standard", federal.Status);
    federal.AgedAddition = law.Amount("at_65", federal.Status);
}

// In 2008 and 2009 part of the real estate tax could be deducted without itemizing.
double RealEstateAddition(const YearValues& year) {
    if (year.Year != 2008 && year.Year != 2009) return 0;
    return SmallerOf(year[Line::RealEstateTax], year.Status == FilingStatus::Joint ? 1000 : 500);
}

// The act of 2001 did away with both phase-outs; since 2013 they begin at higher incomes than
// before it.
LawTable HighIncomeLimits(const Plan& plan, int year, TaxLawSwitch phaseOut) {
    // Each phase-out is asked for with its own switch, so one can go back to the old thresholds
    // while the other keeps the new ones.
    const bool asBefore = year >= 2013 && Reverts(plan, phaseOut);
    return LawOf(plan, asBefore ? "high-income-limits-before-2001-act" : "high-income-limits",
                 year);
}

// --- Regular tax --------------------------------------------------------------------------------

// In 1988 to 1990 a surcharge of 5 % took back the 15 % bracket and the exemptions of high
// incomes. The published schedule ends where the bracket is taken back, for separate filers the
// joint one.
void LengthenSurcharge(FederalYearAmounts& federal, double exemptions) {
    std::vector<BracketRecord>& brackets = federal.Brackets;
    // Only a schedule with the expected 33 % and 28 % brackets in these places is changed; the
    // lines below address brackets by position.
    if (federal.Year < 1988 || federal.Year > 1990 || brackets.size() < 5 ||
        brackets[3].Rate != 33 || brackets[4].Rate != 28) {
        return;
    }
    const bool separate = federal.Status == FilingStatus::MarriedSeparate;
    const double lowBracket = brackets[1].UpperLimit * (separate ? 2 : 1);
    const double persons = exemptions + (separate ? 1 : 0);  // the spouse too
    // The surcharge has to recover the 13 points between 28 % and 15 % on the low bracket, and 28
    // % of the exemptions. With a low bracket up to 20,000 and two exemptions of 2,000 that is
    // 2,600 + 1,120 = 3,720, which 5 % recovers over 74,400 of income above the third bracket.
    const double takenBack = 0.13 * lowBracket + 0.28 * federal.ExemptionAmount * persons;
    brackets[3].UpperLimit = takenBack / 0.05 + brackets[2].UpperLimit;
    brackets[4].LowerLimit = brackets[3].UpperLimit;
    ComputeBracketBases(brackets);
}

// --- Persons ------------------------------------------------------------------------------------

int AgedTaxpayers(Plan& plan, const YearValues& year) {
    // Gives 0 to 2 for a joint return, otherwise 0 or 1. The spouse of a separate filer isn't
    // counted, which is why AnyoneIs65 asks about that person itself.
    const auto aged = [&](Person person) { return AgeIn(year.Year, plan, person) >= 65; };
    if (year.Status == FilingStatus::Joint) return aged(Person::Client) + aged(Person::Spouse);
    return aged(SoleTaxpayer(plan, year.YearIndex));
}

// --- Earned income credit -----------------------------------------------------------------------

int QualifyingChildren(FilingStatus status, double exemptions) {
    // Children are inferred from the exemptions beyond the taxpayers: a joint return with 4 has 2.
    // A qualifying widow has at least one child by definition, even if the count says otherwise.
    const int persons = RoundToInt(exemptions);
    switch (status) {
        case FilingStatus::Joint:
            return MaxInt(persons - 2, 0);
        case FilingStatus::HeadOfHousehold:
            return MaxInt(persons - 1, 0);
        case FilingStatus::QualifyingWidow:
            return MaxInt(persons - 1, 1);
        default:
            return 0;
    }
}

// The table of the credit; null for households that can't have it.
const char* CreditTableOf(FilingStatus status, const EarnedIncomeCreditInputs& household) {
    if (status == FilingStatus::MarriedSeparate || status == FilingStatus::None) return nullptr;
    const int children = QualifyingChildren(status, household.Exemptions);
    if (children >= 3) return "earned-income-credit three";
    if (children == 2) return "earned-income-credit two";
    if (children == 1) return "earned-income-credit one";
    // Without children the age decides, and on a joint return one spouse of the right age is
    // enough. An age of 0, for someone not alive, never passes.
    const auto ofWorkingAge = [](int age) { return age >= 25 && age <= 64; };
    return ofWorkingAge(household.ClientAge) ||
                   (status == FilingStatus::Joint && ofWorkingAge(household.SpouseAge))
               ? "earned-income-credit none"
               : nullptr;
}

// Those with more investment income have no credit.
bool IsInvestor(const Plan& plan, int year, double investmentIncome) {
    return investmentIncome > LawOf(plan, "family-credits", year).Amount("credit_investment_limit");
}

}  // namespace

// The order matters: the standard deduction reads the status, the aged count and the schedule, and
// the longer surcharge bracket needs the exemption amount and the copied brackets.
void SetFederalAmounts(TaxRun& run, int year, FilingStatus status, int agedCount,
                       double exemptions) {
    FederalYearAmounts& federal = run.Federal;
    const Plan& plan = run.Household;
    federal.Year = year;
    federal.Status = status;
    federal.AgedCount = agedCount;
    federal.Schedule = run.Rates.Brackets(TaxType::IncomeTax, status, year);
    SetStandardDeduction(plan, federal);
    federal.ExemptionAmount = LawOf(plan, "standard-deduction", year).Amount("exemption");
    federal.ExemptionPhaseOutFrom =
        HighIncomeLimits(plan, year, TaxLawSwitch::ExemptionPhaseOut).Amount("exemptions", status);
    federal.ItemizedPhaseOutFrom =
        HighIncomeLimits(plan, year, TaxLawSwitch::ItemizedPhaseOut).Amount("itemized", status);
    federal.HighIncomeShare = LawOf(plan, "high-income-limits", year).Amount("thirds_in_force") / 3;
    federal.ExcessDistributionFrom = LawOf(plan, "ira", year).Amount("excess_distribution");
    // Schedule is only a view of the published brackets, which have to stay as they are. The copy
    // is what LengthenSurcharge may change.
    federal.Brackets.assign(federal.Schedule.begin(), federal.Schedule.end());
    LengthenSurcharge(federal, exemptions);
}

void StartFederalYear(TaxRun& run, YearValues& year) {
    double& exemptions = year[Line::TotalDependents];
    // This is a reference to the line, so the corrected number is stored for later steps. 0 stands
    // for no entry and gets the usual number; any other entry is raised to at least the number of
    // filers.
    exemptions = exemptions == 0 ? UsualExemptions(year.Status)
                                 : LargerOf(exemptions, FilingPersons(year.Status));
    const int aged = AgedTaxpayers(run.Household, year);
    SetFederalAmounts(run, year.Year, year.Status, aged, exemptions);
    year[Line::StandardDeduction] =
        run.Federal.StandardDeduction + aged * run.Federal.AgedAddition + RealEstateAddition(year);
    year[Line::PersonalExemptions] = run.Federal.ExemptionAmount * exemptions;
    AddLumpSumTaxes(run, year);
}

Person SoleTaxpayer(const Plan& plan, int yearIndex) {
    return IsDead(plan, Person::Client, yearIndex) ? Person::Spouse : Person::Client;
}

bool AnyoneIs65(const YearValues& year, TaxRun& run) {
    return run.Federal.AgedCount > 0 || (year.Status == FilingStatus::MarriedSeparate &&
                                         AgeIn(year.Year, run.Household, Person::Spouse) >= 65);
}

ExemptionDeduction ExemptionsAfterPhaseOut(const FederalYearAmounts& federal, double exemptions,
                                           double adjustedGrossIncome) {
    ExemptionDeduction deduction;
    deduction.Amount = federal.ExemptionAmount * exemptions;
    if (federal.ExemptionPhaseOutFrom == 0) return deduction;

    const double step = 2500 * ShareForSeparateFilers(federal.Status);
    const double excess = NotNegative(adjustedGrossIncome - federal.ExemptionPhaseOutFrom);
    // A started step counts; a cent too much doesn't start one.
    const double steps = std::floor((excess - 0.01) / step) + 1;
    // Each step costs 2 %, and 50 steps take everything. For joint filers an excess of 2,500 is
    // one step, 2,600 is two, and no excess gives none.
    deduction.ShareLost = SmallerOf(steps, 50) / 50;
    // ShareLost stays the full cut, while the amount bears only the part in force: with 0.3 lost
    // and a third in force, a tenth of the deduction goes.
    deduction.Amount *= 1 - deduction.ShareLost * federal.HighIncomeShare;
    return deduction;
}

double TaxableIncome(double adjustedGrossIncome, double deductions, double exemptionDeduction) {
    return NotNegative(adjustedGrossIncome - deductions - exemptionDeduction);
}

double ExcessDistributionTax(const FederalYearAmounts& federal,
                             const RetirementDistributions& distributions) {
    const double limit = federal.ExcessDistributionFrom;
    if (limit == 0 || federal.Status == FilingStatus::None) return 0;
    const auto excess = [limit](double yearly, double lumpSum) {
        return NotNegative(yearly - limit) + NotNegative(lumpSum - 5 * limit);
    };
    // On a joint return each spouse has a limit of his own; otherwise both persons' distributions
    // are pooled under one. With a limit of 150,000, yearly payments of 170,000 and a lump sum of
    // 800,000 exceed it by 20,000 and 50,000, which makes a tax of 10,500.
    const double taxed = federal.Status == FilingStatus::Joint
                             ? excess(distributions.Client, distributions.ClientLumpSum) +
                                   excess(distributions.Spouse, distributions.SpouseLumpSum)
                             : excess(distributions.Client + distributions.Spouse,
                                      distributions.ClientLumpSum + distributions.SpouseLumpSum);
    return RoundHalfUp(0.15 * taxed);
}

double EarnedIncomeCredit(TaxRun& run, const EarnedIncomeCreditInputs& household) {
    return EarnedIncomeCredit(run.Household, run.Federal.Year, run.Federal.Status, household);
}

double EarnedIncomeCredit(const Plan& plan, int year, FilingStatus status,
                          const EarnedIncomeCreditInputs& household) {
    const char* const table = CreditTableOf(status, household);
    if (table == nullptr || IsInvestor(plan, year, household.InvestmentIncome)) return 0;

    const LawTable law = LawOf(plan, table, year);
    const bool reverted = year >= 2013 && Reverts(plan, TaxLawSwitch::EarnedIncomeCredit);
    const bool isJoint = status == FilingStatus::Joint && !reverted;
    const double phaseOutFrom = law.Amount(isJoint ? "joint_phase_out_from" : "phase_out_from");
    const double rate = law.Amount("credit_rate") / 100;
    const double full = rate * law.Amount("earned_income");
    const auto left = [&](double income) {
        const double takenBack =
            law.Amount("phase_out_rate") / 100 * NotNegative(income - phaseOutFrom);
        return NotNegative(full - takenBack);
    };
    // The phase-out is taken from the full credit, and the higher of the two incomes decides. With
    // a rate of 40 % on 10,000, a phase-out of 20 % from 15,000, earnings of 8,000 and an adjusted
    // gross income of 25,000, the candidates are 3,200, 4,000 and 2,000, so the credit is 2,000.
    return SmallerOf(NotNegative(rate * household.EarnedIncome),
                     SmallerOf(left(household.EarnedIncome), left(household.AdjustedGrossIncome)));
}

}  // namespace zintra
