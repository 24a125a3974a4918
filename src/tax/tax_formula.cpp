#include "tax/tax_formula.h"

#include <charconv>
#include <cmath>

#include "core/tables/jurisdictions.h"
#include "platform/number.h"
#include "platform/text.h"
#include "tax/federal_lines.h"
#include "tax/state_return.h"

namespace zintra {

namespace {

constexpr std::string_view kLetters = "XYZUxyzu";

std::string_view WithoutMarks(std::string_view entry) {
    entry = Trim(entry);
    if (entry.starts_with('$')) entry.remove_prefix(1);  // holds for one year only
    return Trim(entry);
}

// The whole text as a number without an exponent; an empty one has none.
std::optional<double> ReadNumber(std::string_view text) {
    text = Trim(text);
    double number = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number, std::chars_format::fixed);
    if (error != std::errc() || stop != end || !std::isfinite(number)) return std::nullopt;
    return number;
}

std::optional<double> ReadAmount(std::string_view text) {
    return Trim(text).empty() ? 0 : ReadNumber(text);
}

// The formulas for a tax beside that of a state with a procedure of its own start from simpler
// incomes.
bool HasStateTax(const YearValues& year) {
    return year[Line::StateTaxCode] > 10;
}

double AfterDeductions(const YearValues& year) {
    const double salesTax = year.Year < 1987 ? year[Line::SalesTax] : 0;
    return year[Line::AdjustedGrossIncome] - year[Line::GrossDeductions] -
           year[Line::RealEstateTax] - salesTax - year[Line::OtherTaxes];
}

// From the federal to the state's income.
double StateDifferences(const YearValues& year) {
    return InterestOfOtherStates(year) - InterestOfObligations(year) -
           year[Line::EnteredStateTaxRefund];
}

// The federal tax on the taxable income as the state counts it, with the planner's adjustments;
// they belong to a plan without a state, which alone has inputs for them.
double FederalTaxOnStateIncome(const StateReturn& state) {
    YearValues& year = state.Year;
    const bool adjusted = !HasStateTax(year);
    const auto adjustment = [&](int line) { return adjusted ? year[line] : 0; };

    const double federalIncome = FederalIncomeLessDeductions(year);
    const double differences = InterestOfOtherStates(year) - InterestOfObligations(year) +
                               adjustment(Line::StateAdjustment1);
    const double income = federalIncome + differences;
    // Reports show these steps, unless the lines hold those of a state's own return.
    if (FindJurisdiction(year[Line::StateTaxCode]) == nullptr) {
        year[Line::StateTax1] = federalIncome;
        year[Line::StateTax2] = differences;
        year[Line::StateTax4] = income;
    }
    const IncomeTaxSchedule schedule(state.Run.Federal.Schedule, year.Year);
    const double tax = CapitalGainTax(schedule, income, NetCapitalGain(GainsOfYear(year)),
                                      year[Line::QualifiedDividends])
                           .Tax;
    const double otherTaxes = year[Line::LumpSumTax] + year[Line::AdditionalIncomeTax] +
                              year[Line::InvestmentCreditRecapture] +
                              year[Line::OtherFederalTaxes] + year[Line::RetirementPlanExciseTax];
    const double credits = NotNegative(year[Line::GrossFederalTax] - year[Line::FederalIncomeTax] +
                                       adjustment(Line::StateAdjustment3));
    return NotNegative(tax + otherTaxes + adjustment(Line::StateAdjustment2) - credits);
}

double BaseOf(const TaxFormula& formula, const StateReturn& state) {
    const YearValues& year = state.Year;
    const bool besideState = HasStateTax(year);
    switch (formula.Base) {
        case TaxFormula::Income::Gross:
            return year[Line::AdjustedGrossIncome] + StateDifferences(year) +
                   (besideState ? 0 : year[Line::FormulaBaseXAdjustment]);
        case TaxFormula::Income::AfterDeductions:
            if (besideState) return AfterDeductions(year) + InterestOfOtherStates(year);
            [[fallthrough]];
        default:
            return AfterDeductions(year) + StateDifferences(year) +
                   year[Line::FormulaBaseYZAdjustment];
    }
}

}  // namespace

double TaxFormula::Tax(const StateReturn& state) const {
    double income = BaseOf(*this, state) + AddedIncome;
    if (FederalTaxShare != 0) income -= FederalTaxShare * FederalTaxOnStateIncome(state);
    return income * Rate + FixedTax;
}

bool IsTaxFormula(std::string_view entry) {
    return entry.find_first_of(kLetters) != std::string_view::npos;
}

std::optional<TaxFormula> ReadTaxFormula(std::string_view entry) {
    entry = WithoutMarks(entry);
    const std::size_t at = entry.find_first_of(kLetters);
    if (at == std::string_view::npos) return std::nullopt;
    std::string_view amountText = entry.substr(0, at);
    std::string_view rateText = TrimRight(entry.substr(at + 1));
    if (rateText.ends_with('%')) rateText.remove_suffix(1);

    TaxFormula formula;
    const char letter = UpperCase(entry[at]);
    if (letter == 'U') {
        // Behind the point stands the share of the federal tax.
        const std::size_t point = amountText.rfind('.');
        const auto share = point == std::string_view::npos ? std::optional<double>(1)
                                                           : ReadNumber(amountText.substr(point));
        if (!share) return std::nullopt;
        formula.FederalTaxShare = *share;
        amountText = amountText.substr(0, point);
    }
    const auto amount = ReadAmount(amountText);
    const auto rate = ReadNumber(rateText);
    if (!amount || !rate) return std::nullopt;
    formula.Rate = *rate / 100;
    (letter == 'X' || letter == 'Y' ? formula.AddedIncome : formula.FixedTax) = *amount;
    formula.Base = letter == 'X'   ? TaxFormula::Income::Gross
                   : letter == 'Y' ? TaxFormula::Income::AfterDeductions
                                   : TaxFormula::Income::StateAfterDeductions;
    return formula;
}

}  // namespace zintra
