// New Jersey gross income tax of residents, part-year residents and nonresidents: Forms NJ-1040
// and NJ-1040NR.
//
// Leaves out the deduction of tenants and the credit of 50 for small property taxes: the planner
// enters them with the deductions and the other credits.
#include "core/tables/jurisdictions.h"
#include "platform/number.h"
#include "tax/capital_gains.h"
#include "tax/medical_deduction.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/taxed_accounts.h"

namespace zintra {

namespace {

constexpr int kPartYear = 42;

constexpr int kIncomeByKind = Line::StateTax1;
constexpr int kPensionExclusion = Line::StateTax3;
constexpr int kOtherIncome = Line::StateTax4;
constexpr int kIncome = Line::StateTax5;
constexpr int kDeductions = Line::StateTax6;
constexpr int kTaxableIncome = Line::StateTax7;
constexpr int kTax = Line::StateTax8;
constexpr int kNonresidentTotalIncome = Line::StateTax13;
constexpr int kNonresidentIncome = Line::StateTax18;
constexpr int kNonresidentDeductions = Line::StateTax19;
constexpr int kNonresidentTaxableIncome = Line::StateTax20;
constexpr int kNonresidentTax = Line::StateTax21;
constexpr int kCreditForOtherStates = Line::StateTax22;
constexpr int kOtherCredits = Line::StateTax23;
constexpr int kEarnedIncomeCredit = Line::StateTax24;

constexpr int kPercentEarnedInState = Line::StateAdjustment1;
constexpr int kEnteredIncome = Line::StateAdjustment2;
constexpr int kEnteredDeductions = Line::StateAdjustment3;
constexpr int kResidentIncomeInstead = Line::StateAdjustment4;
constexpr int kIncomeElsewhere = Line::StateAdjustment5;
constexpr int kNonresidentIncomeInstead = Line::StateAdjustment6;
constexpr int kEnteredTotalIncome = Line::StateAdjustment7;
constexpr int kMonthsOfResidence = Line::StateAdjustment8;
constexpr int kTaxElsewhere = Line::StateAdjustment9;
constexpr int kEnteredCredits = Line::StateAdjustment10;

enum Carried : std::size_t { kTaxedAccounts };  // the client's, and the spouse's behind them

// --- Income ----------------------------------------------------------------------------------

// Of all contributions those to 401(k) plans alone are left out of the income. Behind these kinds
// follow SEP, 457 and SIMPLE plans, the same with catch-up contributions ten numbers higher.
bool DeductsContributions(int setType, int kind) {
    constexpr int kLast401k = 3;
    return setType == Line::CompanyRetirementPlan && (kind % 10 <= kLast401k || kind >= 20);
}

TaxedAccounts AccountsOf(const StateReturn& state, Person person) {
    constexpr AccountLaw kLaw{DeductsContributions, false};
    return TaxedAccountsOf(state, person, kLaw,
                           state.Carried(kTaxedAccounts + static_cast<std::size_t>(person)));
}

// Pay without what goes into company plans before tax.
double Wages(const StateReturn& state) {
    const YearValues& year = state.Year;
    double wages = UndeductedContributions(year, state.Household());
    for (const Person person : {Person::Client, Person::Spouse}) {
        const PersonLines& lines = LinesOf(person);
        wages += year[lines.Wages] + year[lines.ExemptWages] + year[lines.NoncashPay] +
                 year[lines.DeferredPay] - year[lines.RetirementContributions] +
                 AccountsOf(state, person).PaidIn;
    }
    return wages;
}

double BusinessIncome(const YearValues& year) {
    return year[Line::ClientBusinessIncome] + year[Line::ClientNoncashBusinessIncome] +
           year[Line::SpouseBusinessIncome] + year[Line::SpouseNoncashBusinessIncome];
}

double Pension(const StateReturn& state, Person person) {
    const TaxedAccounts accounts = AccountsOf(state, person);
    return NotNegative(TaxedPension(state.Year, state.Household(), person) -
                       accounts.FreeWithdrawals - accounts.FreeConversions);
}

double OtherIncome(const StateReturn& state) {
    return state.Year[Line::OtherIncomeCash] + state.Year[Line::OtherIncomeNoncash] -
           RothConversionIncome(state.Household(), state.Year.YearIndex);
}

// Each kind of income counts on its own: a loss of one lowers no other, and none is carried on.
double IncomeByKind(const StateReturn& state) {
    const YearValues& year = state.Year;
    const CapitalGains gains = GainsOfYear(year);
    const double kinds[] = {
        Wages(state),
        BusinessIncome(year),
        Pension(state, Person::Client) + Pension(state, Person::Spouse),
        year[Line::TaxableInterestAndDividends] - InterestOfObligations(year) +
            InterestOfOtherStates(year),
        gains.ShortTerm + gains.LongTerm + gains.Rate28 + gains.Rate25 + gains.FiveYear,
        year[Line::Royalties] + year[Line::LimitedPartnershipIncomeNoncash] +
            year[Line::NetInvestmentIncomeNoncash],
        OtherIncome(state),
    };
    double income = 0;
    for (const double kind : kinds) income += NotNegative(kind);
    return income;
}

// From age 62 on pensions are free up to a limit, and any other income where little is earned.
double PensionExclusion(const StateReturn& state, const LawTable& law) {
    constexpr double kIncomeLimit = 100000;
    constexpr double kLittleEarned = 3000;
    constexpr int kAge = 62;
    const YearValues& year = state.Year;
    if (year[kIncomeByKind] + year[kOtherIncome] > kIncomeLimit) return 0;
    const int aged = TaxpayersOfAge(state, kAge);
    if (aged == 0) return 0;
    const auto pension = [&](Person person) {
        if (AgeIn(year.Year, state.Household(), person) < kAge) return 0.0;
        return OfTaxpayer(state, person, [&](Person owner) { return Pension(state, owner); });
    };
    const bool earnsLittle =
        NotNegative(Wages(state)) + NotNegative(BusinessIncome(year)) <= kLittleEarned;
    const double free = aged == Taxpayers(year.Status) && earnsLittle
                            ? year[kIncomeByKind] + year[kOtherIncome]
                            : pension(Person::Client) + pension(Person::Spouse);
    return SmallerOf(law.Amount("pension_exclusion", year.Status), NotNegative(free));
}

// Income from New Jersey of who lives elsewhere: earnings by the percentage entered for them (a
// minus sign means none), other income by the percentage among its characteristics.
double IncomeInState(const StateReturn& state) {
    constexpr int kLines[] = {Line::Royalties,
                              Line::LimitedPartnershipIncomeNoncash,
                              Line::NetInvestmentIncomeNoncash,
                              Line::OtherIncomeCash,
                              Line::OtherIncomeNoncash,
                              Line::ShortTermGain,
                              Line::LongTermGain,
                              Line::ResidenceGain,
                              Line::Rate28Gain,
                              Line::Rate25Gain,
                              Line::FiveYearGain,
                              kEnteredIncome};
    const YearValues& year = state.Year;
    const double entered = year[kPercentEarnedInState];
    const double percentage = entered == 0 ? 100 : SmallerOf(100, NotNegative(entered));
    double income =
        percentage / 100 * (NotNegative(Wages(state)) + NotNegative(BusinessIncome(year)));
    for (const int line : kLines) {
        income += CountedPart(state.Household(), line, year.YearIndex, CountedShare::Percentage);
    }
    return NotNegative(income);
}

// --- Deductions ------------------------------------------------------------------------------

double Exemptions(const StateReturn& state) {
    constexpr double kForTaxpayer = 1000;
    constexpr double kForDependent = 1500;
    return kForTaxpayer * (Taxpayers(state.Year.Status) + TaxpayersOfAge(state, 65)) +
           kForDependent * Dependents(state.Year);
}

double Deductions(const StateReturn& state, double income, double share) {
    const YearValues& year = state.Year;
    return share * (Exemptions(state) + year[Line::AlimonyPaid] + year[kEnteredDeductions]) +
           NotNegative(share * MedicalExpenses(year) - 0.02 * income);
}

double PropertyTax(const YearValues& year, const LawTable& law) {
    return SmallerOf(law.Amount("property_tax_limit", year.Status), year[Line::RealEstateTax]);
}

// --- Tax -------------------------------------------------------------------------------------

double Tax(const StateReturn& state, double taxableIncome) {
    return state.Law("new-jersey-rates").Rates(state.Year.Status).Tax(taxableIncome);
}

struct IncomeParts {
    double InState = 0;  // of the time in the state
    double Elsewhere = 0;
};

// Part-year residents can enter the income of one part of the year or of both. What isn't entered
// is the rest of the year's income, or goes by the months.
IncomeParts PartsOf(const YearValues& year, double income, double share) {
    const double inState = year[kResidentIncomeInstead];
    const double elsewhere = year[kEnteredTotalIncome];
    if (IsNonresident(year[Line::StateTaxCode])) return {0, income};
    if (year[Line::StateTaxCode] != kPartYear) return {inState != 0 ? inState : income, 0};
    if (inState != 0) {
        return {inState, elsewhere != 0 ? elsewhere : NotNegative(income - inState)};
    }
    if (elsewhere != 0) return {NotNegative(income - elsewhere), elsewhere};
    return {share * income, (1 - share) * income};
}

void TaxResident(StateReturn& state, const LawTable& law, double income, double share) {
    YearValues& year = state.Year;
    year[kIncome] = income;
    year[kDeductions] = Deductions(state, income, share) + share * PropertyTax(year, law);
    year[kTaxableIncome] = NotNegative(income - year[kDeductions]);
    year[kTax] = Tax(state, year[kTaxableIncome]);
}

// The tax on all income of the time, as far as it comes from New Jersey.
void TaxNonresident(StateReturn& state, double income, double share) {
    YearValues& year = state.Year;
    const bool isPartYear = year[Line::StateTaxCode] == kPartYear;
    const double entered = year[kNonresidentIncomeInstead];
    year[kNonresidentIncome] = entered != 0 || isPartYear ? entered : IncomeInState(state);
    year[kNonresidentTotalIncome] = income;
    year[kNonresidentDeductions] = Deductions(state, income, share);
    year[kNonresidentTaxableIncome] = NotNegative(income - year[kNonresidentDeductions]);
    year[kNonresidentTax] =
        Tax(state, year[kNonresidentTaxableIncome]) * CappedRatio(year[kNonresidentIncome], income);
}

double ResidentShare(const YearValues& year) {
    constexpr double kMonths = 12;
    if (IsNonresident(year[Line::StateTaxCode])) return 0;
    if (year[Line::StateTaxCode] != kPartYear) return 1;
    return CappedRatio(year[kMonthsOfResidence], kMonths);
}

}  // namespace

void ComputeNewJerseyTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("new-jersey");
    for (const Person person : {Person::Client, Person::Spouse}) {
        state.CarryOn(kTaxedAccounts + static_cast<std::size_t>(person),
                      AccountsOf(state, person).Left);
    }
    year[kOtherIncome] = year[kEnteredIncome];
    year[kIncomeByKind] = IncomeByKind(state);
    year[kPensionExclusion] = 0 - PensionExclusion(state, law);
    const double income =
        NotNegative(year[kIncomeByKind] + year[kOtherIncome] + year[kPensionExclusion]);

    // Who has less than the limit from all sources owes nothing, but gets the credit.
    const double share = ResidentShare(year);
    const IncomeParts parts = PartsOf(year, income, share);
    const double fromAllSources = parts.InState + parts.Elsewhere;
    if (fromAllSources > law.Amount("no_tax_up_to", year.Status)) {
        if (parts.InState > 0) TaxResident(state, law, parts.InState, share);
        if (parts.Elsewhere > 0) TaxNonresident(state, parts.Elsewhere, 1 - share);
    } else {
        year[kIncome] = fromAllSources;
    }

    const double tax = year[kTax] + year[kNonresidentTax];
    year[kCreditForOtherStates] =
        0 - CreditForOtherStates(year[kTax], year[kIncome], year[kIncomeElsewhere],
                                 year[kTaxElsewhere]);
    year[kOtherCredits] = 0 - SmallerOf(year[kEnteredCredits], tax + year[kCreditForOtherStates]);
    // Only for the time in the state.
    year[kEarnedIncomeCredit] =
        0 - share * law.Amount("earned_income_credit") / 100 * year[Line::EarnedIncomeCredit];
    year[Line::StateIncomeTax] =
        tax + year[kCreditForOtherStates] + year[kOtherCredits] + year[kEarnedIncomeCredit];
}

}  // namespace zintra
