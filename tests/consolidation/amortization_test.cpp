#include "consolidation/amortization.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace zintra {

bool operator==(const LoanYear& a, const LoanYear& b) {
    return a.Balance == b.Balance && a.Principal == b.Principal && a.Interest == b.Interest;
}
void PrintTo(const LoanYear& year, std::ostream* out) {
    *out << "{" << year.Balance << ", " << year.Principal << ", " << year.Interest << "}";
}

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

LoanTerms Mortgage(double amount, double rate, int years, int firstYear = 2015) {
    LoanTerms terms;
    terms.Amount = amount;
    terms.Rate = rate;
    terms.Months = 12 * years;
    terms.FirstYear = firstYear;
    return terms;
}

double PrincipalPaid(const std::vector<LoanYear>& years) {
    double sum = 0;
    for (const LoanYear& year : years) sum += year.Principal;
    return sum;
}

TEST(AmortizeLoan, GivesThePublishedFigures) {
    struct Case {
        const char* Source;
        LoanTerms Terms;
        int Year;  // counted from 0
        LoanYear Expected;
    };
    const Case cases[] = {
        {"annuity formula, 1st year", Mortgage(100000, 6, 30), 0, {98772, 1228, 5967}},
        {"annuity formula, 2nd year", Mortgage(100000, 6, 30), 1, {97468, 1304, 5891}},
        {"program help, Home Mortgage", Mortgage(300000, 4, 30), 2, {283496, 5723, 11464}},
        {"program help, Rental Home", Mortgage(150000, 4.5, 30), 2, {142402, 2647, 6473}},
        {"program help, Student Loans", Mortgage(30000, 6, 10), 1, {25344, 2398, 1599}},
    };
    for (const Case& c : cases) {
        const auto years = AmortizeLoan(c.Terms, 2060);
        EXPECT_EQ(years.at(static_cast<std::size_t>(c.Year)), c.Expected) << c.Source;
    }
    // Loan Estimate of Regulation Z, form H-24(B): 15,773 of principal paid off in 5 years.
    EXPECT_EQ(PrincipalPaid(AmortizeLoan(Mortgage(162000, 3.875, 30), 2019)), 15773);
}

TEST(AmortizeLoan, RepaysItsAmountToTheDollar) {
    for (const double rate : {0.0, 3.875, 12.0, -5.0}) {
        for (const double amount : {1.0, 1000.0, 162000.49, 1234567.5, 98765432.0}) {
            for (const int firstMonth : {1, 6, 12}) {
                LoanTerms terms = Mortgage(amount, rate, 30);
                terms.FirstMonth = firstMonth;
                const auto years = AmortizeLoan(terms, 2100);
                EXPECT_EQ(PrincipalPaid(years), std::floor(amount + 0.5)) << amount << " " << rate;
                EXPECT_EQ(years.back().Balance, 0);
                EXPECT_LE(years.size(), firstMonth == 1 ? 30U : 31U);
            }
        }
    }
}

TEST(AmortizeLoan, KnowsOtherWaysToRepay) {
    // 1,200 at 12 percent over a year.
    LoanTerms terms = Mortgage(1200, -12, 1);  // 100 a month and 1 percent of what is left
    EXPECT_THAT(AmortizeLoan(terms, 2060), ElementsAre(LoanYear{0, 1200, 78}));
    terms.Rate = 0;
    EXPECT_THAT(AmortizeLoan(terms, 2060), ElementsAre(LoanYear{0, 1200, 0}));
    terms.Rate = 12;
    terms.Months = 0;  // interest alone
    EXPECT_THAT(AmortizeLoan(terms, 2016),
                ElementsAre(LoanYear{1200, 0, 144}, LoanYear{1200, 0, 144}));
}

TEST(AmortizeLoan, ShortensWithExtraPrincipal) {
    LoanTerms terms = Mortgage(300000, 4, 30);
    terms.ExtraPrincipal = 500;
    const auto years = AmortizeLoan(terms, 2060);
    // ln(A / (A - P r)) / ln(1 + r) payments of A = 1,932.25: 219.4, so the 220th is the last.
    EXPECT_EQ(years.size(), 19U);
    EXPECT_EQ(PrincipalPaid(years), 300000);
    EXPECT_EQ(years[0], (LoanYear{288606, 11394, 11793}));
}

TEST(AmortizeLoan, EndsWithItsPayoff) {
    struct Case {
        const char* Name;
        int Year;
        int Month;
        bool WithoutCash;
        LoanYear Last;
        std::size_t Years;
    };
    const Case cases[] = {
        // 12 payments of 1,432.25 leave 277,541 at the end of 2018.
        {"start of a year", 2019, 0, false, {0, 277541, 0}, 5},
        {"after a month's payment", 2018, 12, false, {0, 283496, 11232}, 4},
        {"taken over by a buyer", 2018, 12, true, {0, 5955, 11232}, 4},
        {"taken over at the start of a year", 2019, 0, true, {0, 0, 0}, 5},
        {"in its first year without a month", 2015, 0, false, {0, 300000, 1000}, 1},
    };
    for (const Case& c : cases) {
        LoanTerms terms = Mortgage(300000, 4, 30);
        terms.PayoffYear = c.Year;
        terms.PayoffMonth = c.Month;
        terms.PaidOffWithoutCash = c.WithoutCash;
        const auto years = AmortizeLoan(terms, 2060);
        ASSERT_EQ(years.size(), c.Years) << c.Name;
        EXPECT_EQ(years.back(), c.Last) << c.Name;
    }
    LoanTerms before = Mortgage(300000, 4, 30);
    before.PayoffYear = 2014;
    EXPECT_THAT(AmortizeLoan(before, 2060), IsEmpty());
}

}  // namespace
}  // namespace zintra
