// How the sets that cash management keeps are laid out: investments of excess cash (types 181 and
// 182) and the loan that covers a shortfall (183).
#pragma once

#include "core/line.h"

namespace zintra {

// Year indexes of the main item; -1 where a set type has no such field.
struct CashFundFields {
    int Growth = -1;
    int IncomeLine = -1;  // that the income or interest goes to
    int IncomeRate = -1;
    int Distributions = -1;  // rate of the capital gains that a mutual fund distributes

    static constexpr int Investment = 0;    // line of the investment, loan or expense
    static constexpr int YearlyAmount = 1;  // of a specific investment
    static constexpr int OpeningGain = 9;   // in the opening amount; not of a loan
    static constexpr int Opening = 10;
};

constexpr CashFundFields CashFundFieldsOf(int setType) {
    switch (setType) {
        case Line::ExcessCashFund:
            return {1, 2, 3, 4};
        case Line::SpecificInvestments:
            return {2, 3, 4, 5};
        default:  // the loan
            return {-1, 1, 2, -1};
    }
}

// Income that stays in the investment: its growth holds it already.
constexpr bool IsKeptIncome(int incomeLine) {
    return incomeLine == Line::TaxFreeInterestNoncash ||
           (incomeLine >= Line::TaxableInterestNoncash &&
            incomeLine <= Line::NonqualifiedDividendsNoncash);
}

// Results. The loan has its borrowing in place of the sales, its repayment in that of purchases.
namespace CashFundResult {
inline constexpr int Balance = 0;
inline constexpr int Income = 1;
inline constexpr int PaidDistributions = 3;
inline constexpr int Sales = 4;
inline constexpr int Purchases = 5;
inline constexpr int Gains = 6;
inline constexpr int Basis = 20;
}  // namespace CashFundResult

}  // namespace zintra
