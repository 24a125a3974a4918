// A loan's payments, month by month, summed to years.
#pragma once

#include <vector>

namespace zintra {

// What the planner enters about a loan: year indexes of its item.
namespace LoanField {
inline constexpr int Amount = 0;
inline constexpr int TermYears = 1;
inline constexpr int TermMonths = 2;  // added to the years
inline constexpr int Rate = 3;        // below 0: equal parts of principal
inline constexpr int FirstMonth = 4;
inline constexpr int FirstYear = 5;
inline constexpr int PayoffMonth = 6;
inline constexpr int PayoffYear = 7;
inline constexpr int GainShare =
    8;  // of an installment sale: percent of the principal that is gain
}  // namespace LoanField

struct LoanTerms {
    double Amount = 0;
    int Months = 0;     // 0 pays interest alone, without an end
    double Rate = 0;    // percent a year; below 0 the principal is repaid in equal parts, with the
                        // interest on top
    int FirstYear = 0;  // of the payments
    int FirstMonth = 1;
    int PayoffYear = 0;               // 0 when it runs to its end
    int PayoffMonth = 0;              // 0 at the start of that year
    bool PaidOffWithoutCash = false;  // a buyer takes the loan over
    double ExtraPrincipal = 0;        // a month
};

// In whole amounts, so that the principal of all years adds up to the amount of the loan.
struct LoanYear {
    double Balance = 0;  // at its end
    double Principal = 0;
    double Interest = 0;
};

// The years from the first payment on, until the loan is repaid or the last year is reached. Empty
// for a loan that was paid off before it began.
std::vector<LoanYear> AmortizeLoan(const LoanTerms& terms, int lastYear);

}  // namespace zintra
