/*
 * Finds the bracket an amount falls in and taxes it from that bracket's base, or adds up the tax
 * row by row from a table of thresholds. ComputeBracketBases must have filled the base taxes, or
 * the data must bring them, before TaxFromBrackets is called.
 */
#include "core/tables/brackets.h"

#include "platform/number.h"

namespace zintra {

BracketTax TaxFromBrackets(double amount, std::span<const BracketRecord> brackets) {
    if (brackets.empty()) return {};
    std::size_t index = 0;
    while (index + 1 < brackets.size() && brackets[index].UpperLimit <= amount) ++index;
    const BracketRecord& bracket = brackets[index];
    return {(amount - bracket.LowerLimit) * bracket.Rate / 100 + bracket.BaseTax,
            static_cast<int>(index)};
}

void ComputeBracketBases(std::span<BracketRecord> brackets) {
    for (std::size_t index = 1; index < brackets.size(); ++index) {
        const BracketRecord& below = brackets[index - 1];
        // Goes upward because each base builds on the one below: limits 0, 1000 and 3000 with
        // rates 10 and 20 give bases 100 and 500.
        brackets[index].BaseTax =
            (brackets[index].LowerLimit - below.LowerLimit) * below.Rate / 100 + below.BaseTax;
    }
}

BracketTax TaxFromBracketTable(double amount, std::span<const RateStep> table) {
    BracketTax result;
    if (amount < 0) return result;
    // With rows 0 at 10%, 1000 at 20% and 3000, an amount of 1500 is taxed 100 + 100 in bracket 1.
    for (std::size_t row = 1; row < table.size(); ++row) {
        const RateStep& step = table[row - 1];
        const double reached = SmallerOf(amount, table[row].Over);
        result.Tax += (reached - step.Over) * step.Rate / 100;
        if (amount <= table[row].Over) {
            result.Bracket = static_cast<int>(row) - 1;
            break;
        }
    }
    return result;
}

}  // namespace zintra
