#include "tax/federal_amounts.h"

#include <cmath>

#include "platform/number.h"
#include "tax/indexing.h"
#include "tax/lump_sum.h"
#include "tax/set_lines.h"
#include "tax/tax_law.h"
#include "tax/tax_run.h"

namespace zintra {

namespace {

// --- Standard deduction -------------------------------------------------------------------------

// Amounts of 1988, which prices raise. The deduction of 1987 was lower, except for those who were
// 65: they had the amounts of 1988 already.
struct DeductionRule {
    double In1987;
    double Basic;
    double Step;
    double AgedAddition;
};

constexpr DeductionRule SingleDeduction{2540, 3000, 50, 750};
constexpr DeductionRule JointDeduction{3760, 5000, 50, 600};
constexpr DeductionRule HeadDeduction{2540, 4400, 50, 750};
constexpr DeductionRule SeparateDeduction{1880, 2500, 25, 600};

const DeductionRule& DeductionFor(FilingStatus status) {
    switch (status) {
        case FilingStatus::Joint:
        case FilingStatus::QualifyingWidow:
            return JointDeduction;
        case FilingStatus::HeadOfHousehold:
            return HeadDeduction;
        case FilingStatus::MarriedSeparate:
            return SeparateDeduction;
        default:
            return SingleDeduction;
    }
}

double SinceBase(const Plan& plan, IndexSeries series, double amount, int baseYear, int year,
                 double step) {
    return InflateAmount(plan, series, amount, baseYear, year - 1, step, Rounding::Down);
}

// Married couples have had twice the single deduction since the act of 2003 (2005 without it).
bool HasMarriageRelief(const Plan& plan, int year) {
    if (year >= 2013 && Reverts(plan, TaxLawSwitch::StandardDeduction)) return false;
    return year >= (LeavesOutActOf2003(plan) ? 2005 : 2003);
}

void SetStandardDeduction(const Plan& plan, FederalYearAmounts& federal) {
    federal.StandardDeduction = 0;
    federal.AgedAddition = 0;
    if (federal.Status == FilingStatus::None) return;
    const int year = federal.Year;
    if (year < 1987) {  // the income that the schedule leaves free
        federal.StandardDeduction = federal.Schedule.front().UpperLimit;
        return;
    }
    const DeductionRule& own = DeductionFor(federal.Status);
    const bool married =
        FilesJointly(federal.Status) || federal.Status == FilingStatus::MarriedSeparate;
    const bool relief = married && HasMarriageRelief(plan, year);
    const DeductionRule& rule = relief ? SingleDeduction : own;
    federal.StandardDeduction =
        year == 1987 && federal.AgedCount == 0
            ? rule.In1987
            : SinceBase(plan, IndexSeries::From1987, rule.Basic, 1987, year, rule.Step);
    if (relief && FilesJointly(federal.Status)) federal.StandardDeduction *= 2;
    federal.AgedAddition = SinceBase(plan, IndexSeries::From1987, own.AgedAddition, 1987, year, 50);
}

// In 2008 and 2009 part of the real estate tax could be deducted without itemizing.
double RealEstateAddition(const YearValues& year) {
    if (year.Year != 2008 && year.Year != 2009) return 0;
    return SmallerOf(year[Line::RealEstateTax], year.Status == FilingStatus::Joint ? 1000 : 500);
}

// --- Exemptions and thresholds ------------------------------------------------------------------

double ExemptionAmount(const Plan& plan, int year) {
    if (year < 1987) return InflateAmount(plan, IndexSeries::From1983, 1000, 1983, year - 1, 10);
    if (year == 1987) return 1900;
    if (year == 1988) return 1950;
    return SinceBase(plan, IndexSeries::From1988, 2000, 1988, year, 50);
}

// By filing status: S, J, H, M, Q, N.
using StatusAmounts = std::array<double, FilingStatusCount>;
constexpr StatusAmounts ExemptionsCutFrom1991{100000, 150000, 125000, 75000, 150000, 0};
constexpr StatusAmounts ItemizedCutFrom1991{100000, 100000, 100000, 50000, 100000, 0};
constexpr StatusAmounts BothCutFrom2013{250000, 300000, 275000, 150000, 300000, 0};

double PhaseOutFrom(const Plan& plan, const FederalYearAmounts& federal,
                    const StatusAmounts& from1991) {
    if (federal.Year < 1991) return 0;
    const bool newer = federal.Year >= 2013;
    const auto status = static_cast<std::size_t>(federal.Status);
    const double step = federal.Status == FilingStatus::MarriedSeparate ? 25 : 50;
    return newer
               ? SinceBase(plan, IndexSeries::From2012, BothCutFrom2013[status], 2012, federal.Year,
                           step)
               : SinceBase(plan, IndexSeries::From1990, from1991[status], 1990, federal.Year, step);
}

double ExcessDistributionFrom(int year) {
    return year < 1987 || year > 1996 ? 0 : year == 1996 ? 155000 : 150000;
}

// --- Regular tax --------------------------------------------------------------------------------

// In 1988 to 1990 a surcharge of 5 % took back the 15 % bracket and the exemptions of high
// incomes. The published schedule ends where the bracket is taken back, for separate filers the
// joint one.
void LengthenSurcharge(FederalYearAmounts& federal, double exemptions) {
    std::vector<BracketRecord>& brackets = federal.Brackets;
    if (federal.Year < 1988 || federal.Year > 1990 || brackets.size() < 5 ||
        brackets[3].Rate != 33 || brackets[4].Rate != 28) {
        return;
    }
    const bool separate = federal.Status == FilingStatus::MarriedSeparate;
    const double lowBracket = brackets[1].UpperLimit * (separate ? 2 : 1);
    const double persons = exemptions + (separate ? 1 : 0);  // the spouse too
    const double takenBack = 0.13 * lowBracket + 0.28 * federal.ExemptionAmount * persons;
    brackets[3].UpperLimit = takenBack / 0.05 + brackets[2].UpperLimit;
    brackets[4].LowerLimit = brackets[3].UpperLimit;
    ComputeBracketBases(brackets);
}

// --- Persons ------------------------------------------------------------------------------------

// Who files when only one does: the client, or the spouse who has survived him.
Person Taxpayer(const Plan& plan, int yearIndex) {
    return IsDead(plan, Person::Client, yearIndex) ? Person::Spouse : Person::Client;
}

int AgedTaxpayers(Plan& plan, const YearValues& year) {
    const auto aged = [&](Person person) { return AgeIn(year.Year, plan, person) >= 65; };
    if (year.Status == FilingStatus::Joint) return aged(Person::Client) + aged(Person::Spouse);
    return aged(Taxpayer(plan, year.YearIndex));
}

// --- Earned income credit -----------------------------------------------------------------------

constexpr int LastCreditYear = 2017;

int QualifyingChildren(FilingStatus status, double exemptions) {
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

// The column of the credit table, 0 for households that can't have the credit.
int CreditColumnOf(FilingStatus status, const EarnedIncomeCreditInputs& household) {
    if (status == FilingStatus::MarriedSeparate || status == FilingStatus::None) return 0;
    const int children = QualifyingChildren(status, household.Exemptions);
    if (children >= 3) return CreditColumn::ThreeChildren;
    if (children > 0) return children == 1 ? CreditColumn::OneChild : CreditColumn::TwoChildren;
    const auto ofWorkingAge = [](int age) { return age >= 25 && age <= 64; };
    return ofWorkingAge(household.ClientAge) ||
                   (status == FilingStatus::Joint && ofWorkingAge(household.SpouseAge))
               ? CreditColumn::NoChild
               : 0;
}

// Since 1996 those with more investment income have no credit.
bool IsInvestor(const Plan& plan, int year, double investmentIncome) {
    return year >= 1996 &&
           investmentIncome > SinceBase(plan, IndexSeries::From1995, 2200, 1995, year, 50);
}

}  // namespace

void SetFederalAmounts(TaxRun& run, int year, FilingStatus status, int agedCount,
                       double exemptions) {
    FederalYearAmounts& federal = run.Federal;
    const Plan& plan = run.Household;
    federal.Year = year;
    federal.Status = status;
    federal.AgedCount = agedCount;
    federal.Schedule = run.Rates.Brackets(TaxType::IncomeTax, status, year);
    SetStandardDeduction(plan, federal);
    federal.ExemptionAmount = ExemptionAmount(plan, year);
    federal.ExemptionPhaseOutFrom = PhaseOutFrom(plan, federal, ExemptionsCutFrom1991);
    federal.ItemizedPhaseOutFrom = PhaseOutFrom(plan, federal, ItemizedCutFrom1991);
    federal.ExcessDistributionFrom = ExcessDistributionFrom(year);
    federal.Brackets.assign(federal.Schedule.begin(), federal.Schedule.end());
    LengthenSurcharge(federal, exemptions);
}

void StartFederalYear(TaxRun& run, YearValues& year) {
    double& exemptions = year[Line::TotalDependents];
    exemptions = exemptions == 0 ? UsualExemptions(year.Status)
                                 : LargerOf(exemptions, FilingPersons(year.Status));
    const int aged = AgedTaxpayers(run.Household, year);
    SetFederalAmounts(run, year.Year, year.Status, aged, exemptions);
    year[Line::StandardDeduction] =
        run.Federal.StandardDeduction + aged * run.Federal.AgedAddition + RealEstateAddition(year);
    year[Line::PersonalExemptions] = run.Federal.ExemptionAmount * exemptions;
    AddLumpSumTaxes(run, year);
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

    const double step = federal.Status == FilingStatus::MarriedSeparate ? 1250 : 2500;
    const double excess = NotNegative(adjustedGrossIncome - federal.ExemptionPhaseOutFrom);
    // A started step counts; a cent too much doesn't start one.
    const double steps = std::floor((excess - 0.01) / step) + 1;
    deduction.ShareLost = SmallerOf(steps, 50) / 50;

    // The act of 2001 lifted the cut by thirds.
    const int year = federal.Year;
    const double inForce = year < 2006 || year > 2012 ? 1
                           : year < 2008              ? 2.0 / 3
                           : year < 2010              ? 1.0 / 3
                                                      : 0;
    deduction.Amount *= 1 - deduction.ShareLost * inForce;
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
    const double taxed = federal.Status == FilingStatus::Joint
                             ? excess(distributions.Client, distributions.ClientLumpSum) +
                                   excess(distributions.Spouse, distributions.SpouseLumpSum)
                             : excess(distributions.Client + distributions.Spouse,
                                      distributions.ClientLumpSum + distributions.SpouseLumpSum);
    return RoundHalfUp(0.15 * taxed);
}

double EarnedIncomeCredit(TaxRun& run, const EarnedIncomeCreditInputs& household) {
    const int year = run.Federal.Year;
    const FilingStatus status = run.Federal.Status;
    int column = CreditColumnOf(status, household);
    if (column == 0 || year > LastCreditYear ||
        IsInvestor(run.Household, year, household.InvestmentIncome)) {
        return 0;
    }
    const bool reverted = year >= 2013 && Reverts(run.Household, TaxLawSwitch::EarnedIncomeCredit);
    if (status == FilingStatus::Joint && !reverted) column += CreditColumn::JointReturn;

    const auto brackets = run.Rates.Brackets(TaxType::EarnedIncomeCredit, column, year);
    const double credit = NotNegative(TaxFromBrackets(household.EarnedIncome, brackets).Tax);
    if (brackets.size() < 2 || household.AdjustedGrossIncome <= brackets[1].UpperLimit) {
        return credit;
    }
    return SmallerOf(credit,
                     NotNegative(TaxFromBrackets(household.AdjustedGrossIncome, brackets).Tax));
}

}  // namespace zintra
