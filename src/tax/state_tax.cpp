/*
 * Computes a year's state and local income tax and splits it into what is paid, due and overpaid.
 * PrepareStateYear settles what applies: the procedure of a known state, entered formulas or plain
 * amounts. ComputeStateTax takes that through one pass: it clears the results, moves interest to
 * where the state sees it, computes, moves it back and adds up the taxes. PayStateTax then reads
 * these totals and chooses the tax that is deducted. The steps hand their results on through the
 * lines of the year, so their order matters.
 */
#include "tax/state_tax.h"

#include <array>

#include "core/names.h"
#include "core/station/station.h"
#include "core/tables/jurisdictions.h"
#include "core/tables/state_dictionary.h"
#include "platform/number.h"
#include "platform/text.h"
#include "tax/itemized_deductions.h"

namespace zintra {

namespace {

// --- Preparation -----------------------------------------------------------------------------

void TellOnce(Plan& household, const std::string& subject, const std::string& problem) {
    // The subject alone is the key: a second message with the same subject but another ending
    // isn't shown.
    if (!household.Told.insert(subject).second) return;
    const std::string text = subject + problem;
    household.Station().Log.WriteLog(text);
    household.Station().Planner().Show(text, "State Tax", Icon::Information);
}

// Code 0 means no state and passes in silence; a code that FindJurisdiction doesn't know is told
// to the planner. Whether something is entered only changes the wording.
auto ProcedureOf(const Jurisdiction* home, const YearValues& year, bool hasFormula, Plan& household)
    -> decltype(StateYear::Procedure) {
    const double code = year[Line::StateTaxCode];
    if (code == 0) return nullptr;
    if (home != nullptr) return home->Compute;
    const bool entered = hasFormula || year[Line::StateTaxFormula] != 0;
    TellOnce(
        household, "The tax of a state with the code " + DecimalText(code) + " can't be computed",
        entered
            ? ": the plan counts what the State Tax Formula gives."
            : ": the plan counts none." + CrLf + "Enter it as State Tax Formula to include it.");
    return nullptr;
}

std::optional<TaxFormula> FormulaOf(const YearValues& year, int line, Plan& household) {
    const std::string entry = GetSetTypeText(household, line, year.YearIndex);
    // Nothing comes back both for a plain amount and for a formula that can't be read, but only
    // the latter is told. FormulaTax takes a plain amount from the line itself.
    if (!IsTaxFormula(entry)) return std::nullopt;
    const auto formula = ReadTaxFormula(entry);
    if (!formula) {
        TellOnce(household,
                 household.LineNames[static_cast<std::size_t>(line)] + " \"" + entry +
                     "\" can't be read",
                 ": the plan counts no tax for it." + CrLf +
                     "A formula is an amount, one of the letters X, Y, Z and U, and a rate in "
                     "percent, such as 150Z3.5.");
    }
    return formula;
}

bool ReadsFederalTax(const std::optional<TaxFormula>& formula) {
    return formula && formula->FederalTaxShare != 0;
}

// --- Interest --------------------------------------------------------------------------------

// Interest that is free by its kind, and where it stands when the state taxes it after all.
struct FreeInterest {
    int Line;
    int TaxedLine;
};
// The first two pairs move interest to the lines that InterestOfOtherStates reads, the last two
// take it off those that InterestOfObligations reads. TaxedInterest has its amounts in the same
// order, so the index ties the two together.
constexpr std::array kFreeInterest = {
    FreeInterest{Line::TaxFreeInterestCash, Line::FederalTaxFreeInterestCash},
    FreeInterest{Line::TaxFreeInterestNoncash, Line::FederalTaxFreeInterestNoncash},
    FreeInterest{Line::StateTaxFreeInterestCash, Line::TaxableInterestCash},
    FreeInterest{Line::StateTaxFreeInterestNoncash, Line::TaxableInterestNoncash},
};

// What the state taxes of it, by the percentages that the planner enters.
using TaxedInterest = std::array<double, kFreeInterest.size()>;
TaxedInterest InterestTaxedByState(const YearValues& year, const Plan& household) {
    TaxedInterest taxed{};
    // For a nonresident code all amounts stay 0, and CountAsTaxed then moves nothing.
    if (IsNonresident(year[Line::StateTaxCode])) return taxed;
    for (std::size_t i = 0; i < taxed.size(); ++i) {
        for (const int setLine : household.SetLinesOf(kFreeInterest[i].Line)) {
            const SetLineRecord& set = household.SetLine(setLine);
            // No state taxes the interest of U.S. bonds.
            if (set.SetType == Line::SavingsBonds || set.SetType == Line::GovernmentBonds) continue;
            // A set with 1,000 of interest and 30 percent entered has 300 moved to the taxed line;
            // 700 stay free.
            taxed[i] += ShareOf(household, set.Dsi, CountedShare::Percentage) *
                        household.GetSetLineValue(setLine, year.YearIndex);
        }
    }
    return taxed;
}

// With sign 1 the amounts go to the taxed lines, with -1 they go back. The sum of each pair of
// lines stays the same, and the second call has to get the same amounts as the first.
void CountAsTaxed(YearValues& year, const TaxedInterest& interest, double sign) {
    for (std::size_t i = 0; i < interest.size(); ++i) {
        year[kFreeInterest[i].Line] -= sign * interest[i];
        year[kFreeInterest[i].TaxedLine] += sign * interest[i];
    }
}

// --- Tax -------------------------------------------------------------------------------------

void ClearResults(YearValues& year) {
    // Results are cleared by ranges of line numbers, so a line placed between these ends is
    // cleared too. LocalIncomeTax has to start from 0 because ComputeStateTax adds to it, and a
    // further pass would otherwise count the tax twice.
    for (int line = Line::StateTax1; line <= Line::LocalIncomeTax; ++line) year[line] = 0;
    for (int line = Line::StateTax13; line <= Line::StateTax30; ++line) year[line] = 0;
    year[Line::StateLossCarryover1] = 0;
    year[Line::StateLossCarryover2] = 0;
}

// An entry that isn't a formula is the tax of the year.
double FormulaTax(const std::optional<TaxFormula>& formula, int line, const StateReturn& state) {
    const double tax = formula ? formula->Tax(state) : state.Year[line];
    // Rounding comes first, and a result below 0 counts as no tax.
    return NotNegative(RoundHalfUp(tax));
}

// --- Payment ---------------------------------------------------------------------------------

// What is left to pay or comes back next year; amounts that only come from rounding don't count.
double Balance(double amount) {
    constexpr double kLeastBalance = 2;
    // Anything below 0 gives 0 too, so callers can pass a difference in either direction: 1.50 and
    // -800 give 0, 800 stays.
    return amount <= kLeastBalance ? 0 : amount;
}

double TaxBeforeLocal(const YearValues& year) {
    return year[Line::StateIncomeTax] + year[Line::StateAndLocalTax];
}

void PayShare(YearValues& year, double share) {
    const double state = TaxBeforeLocal(year);
    const double local = year[Line::LocalIncomeTax];
    // State and local tax each get a paid share of their own. Where it is 0.9 of a tax of 5,000,
    // 4,500 are paid and 500 due; where it is 1.1, 5,500 are paid and 500 overpaid.
    const double ofState = PaidShareOf(state, share);
    const double ofLocal = PaidShareOf(local, share);
    year[Line::StateTaxPaid] = ofState * state;
    year[Line::LocalTaxPaid] = ofLocal * local;
    year[Line::StateTaxDue] = NotNegative((1 - ofState) * state);
    year[Line::LocalTaxDue] = NotNegative((1 - ofLocal) * local);
    year[Line::StateTaxOverpaid] = Balance((ofState - 1) * state);
    year[Line::LocalTaxOverpaid] = Balance((ofLocal - 1) * local);
}

// One payment for both taxes.
void PayAmount(YearValues& year, double amount) {
    // Reads the total of both taxes, which has to be set before. The whole payment stands on the
    // state's lines and the local ones are 0, so nothing counts twice: 4,200 paid on 5,000 leaves
    // 800 due.
    const double tax = year[Line::StateAndLocalIncomeTax];
    year[Line::StateTaxPaid] = amount;
    year[Line::LocalTaxPaid] = 0;
    year[Line::StateTaxDue] = Balance(tax - amount);
    year[Line::LocalTaxDue] = 0;
    year[Line::StateTaxOverpaid] = Balance(amount - tax);
    year[Line::LocalTaxOverpaid] = 0;
}

// Since 2004 general sales taxes can be deducted instead of the income taxes. Those paid for
// earlier years have a line of their own: the sales taxes are deducted as far as they exceed these.
void ChooseDeductedTax(YearValues& year) {
    const double past = year.Prior(Line::StateTaxDue) + year.Prior(Line::LocalTaxDue);
    const double salesTax = year[Line::SalesTax] - past;
    // Credits that a state pays out are no tax, and don't lower the other deductions.
    const double stateTax = NotNegative(year[Line::StateTaxPaid]);
    // With sales taxes of 3,000 and 500 paid for the year before, 2,500 are compared with the
    // income taxes paid. If those are 2,200, the sales tax is deducted and both income taxes are
    // set to 0; at a tie the income taxes are kept.
    const bool takesSalesTax = year.Year >= 2004 && stateTax + year[Line::LocalTaxPaid] < salesTax;
    year[Line::SalesTaxDeducted] = takesSalesTax ? salesTax : 0;
    year[Line::StateTaxDeducted] = takesSalesTax ? 0 : stateTax;
    year[Line::LocalTaxDeducted] = takesSalesTax ? 0 : year[Line::LocalTaxPaid];
}

}  // namespace

StateYear PrepareStateYear(const YearValues& year, TaxRun& run) {
    if (year.Status == FilingStatus::None) return {};
    const Jurisdiction* home = FindJurisdiction(year[Line::StateTaxCode]);
    StateYear state;
    state.StateFormula = FormulaOf(year, Line::StateTaxFormula, run.Household);
    // The state formula has to be read first, because the message for an unknown code depends on
    // whether there is one.
    state.Procedure = ProcedureOf(home, year, state.StateFormula.has_value(), run.Household);
    state.LocalFormula = FormulaOf(year, Line::LocalTaxFormula, run.Household);
    // ProcedureOf returns a procedure only from a jurisdiction that was found, so testing it first
    // also guards the access to `home`.
    state.NeedsPasses = (state.Procedure != nullptr && home->NeedsFederalReturn) ||
                        ReadsFederalTax(state.StateFormula) || ReadsFederalTax(state.LocalFormula);
    state.DeductsAsFederal = state.Procedure != nullptr && home->DeductsAsFederal;
    return state;
}

void PayStateTax(YearValues& year) {
    double& entry = year[Line::StateTaxPaidInYearPercent];
    // The entry is a reference, so the default of 100 percent is written back to the line.
    if (entry == 0) entry = 100;
    if (entry > 0) {
        PayShare(year, entry / 100);
    } else {
        // Above 0 the entry is a percentage; below 0 it is an amount, so -4000 pays 4,000. From
        // the second plan year on, -1 stands for the tax of the year before, or 0 if that was
        // negative.
        const bool likeLastYear = entry == -1 && year.YearIndex > 1;
        const double lastYear = NotNegative(year.Prior(Line::StateAndLocalIncomeTax));
        PayAmount(year, likeLastYear ? lastYear : -entry);
    }
    ChooseDeductedTax(year);
}

void ComputeStateTax(YearValues& year, const StateYear& state, const FederalYear& federal,
                     TaxRun& run, int pass) {
    constexpr int kPassWithoutFederalTax = 1;
    DeductExpenses(year, run);
    ClearResults(year);

    const TaxedInterest taxedInterest = InterestTaxedByState(year, run.Household);
    // For the state's computation the income from obligations counts as interest; line by line
    // this is undone below, where it becomes dividends again. The local formula is computed before
    // that and sees the same income as the state.
    CountAsInterest(year, federal.Income.FromObligations);
    CountAsTaxed(year, taxedInterest, 1);
    // Set anew in each pass, so that amounts carried on by an earlier pass don't remain. The state
    // has to be there before the procedure runs, since Carried compares it.
    run.NextState = {StateGroupOf(RoundToInt(year[Line::StateTaxCode])), {}};
    StateReturn stateReturn{year, federal, run};
    // The first pass has no federal tax to go by, so the state's procedure waits for the next one;
    // entered formulas are computed in each pass.
    if (state.Procedure != nullptr && pass != kPassWithoutFederalTax) state.Procedure(stateReturn);
    const double stateTax = FormulaTax(state.StateFormula, Line::StateTaxFormula, stateReturn);
    const double localTax = FormulaTax(state.LocalFormula, Line::LocalTaxFormula, stateReturn);
    CountAsTaxed(year, taxedInterest, -1);
    CountAsDividends(year, federal.Income.FromObligations);

    // Formula taxes come on top of what the procedure has put on these lines. Both were computed
    // before either is added, so the local formula doesn't see the state formula's tax.
    year[Line::StateIncomeTax] += stateTax;
    year[Line::LocalIncomeTax] += localTax;
    // PayStateTax needs this total when the entry is an amount, and next year's run reads it when
    // the entry is -1.
    year[Line::StateAndLocalIncomeTax] = TaxBeforeLocal(year) + year[Line::LocalIncomeTax];
    PayStateTax(year);
}

}  // namespace zintra
