// Ten plan years from 2020. Expected amounts follow from the entries by hand.
#include <gmock/gmock.h>

#include <random>

#include "consolidation/gift_exclusion.h"
#include "tests/consolidation/cash_management.h"
#include "tests/consolidation/consolidated_plan.h"

namespace zintra {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

// The expected amounts of one line of the plan. Index 0 is the state at the start of the plan and
// index 1 is 2020, so {1000, 1050} means 1000 at the start and 1050 at the end of 2020.
struct LineYears {
    int Line;
    std::vector<double> Years;  // from year index 0
};
// Set holds the entries as text, one per row: line number, caption and value, parted by bars. The
// first row, as in "36|Fund", opens the set and names it. Lines lists just the lines worth
// checking, and each can stop at the year after which nothing new happens.
struct HoldingCase {
    const char* Name;
    const char* Set;
    std::vector<LineYears> Lines;
};

// A "$" before a value keeps an entry to its own year; without it the entry goes on in the later
// years. For purchases and sales a positive number counts shares and a negative one is an amount
// of money: $-400 at a price of 10 sells 40 shares. A growth of -12 is the price itself, so that
// 100 shares are then worth 1200. In a special purchase a negative price or basis is the total for
// all its shares: -1000 for 100 shares is 10 a share.
const HoldingCase kHoldings[] = {
    {"A fund's price grows in percent, or is entered with a minus",
     "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
     "|280|Growth of Price in 2020|5\n|280|Growth of Price in 2021|-12\n",
     {{Line::StockFundValue, {1000, 1050, 1200, 1200}}, {Line::Basis, {1000, 1000, 1000, 1000}}}},

    // 10 / (1 - 0.05) = 10.5263 a share: 95 shares for 1000; 950 of value bought
    {"The load is a part of the price and of the basis",
     "36|Fund\n|36|Price at Start of Plan|10\n|36|Sales Load on Purchases|5\n"
     "|290|Shares Bought in 2020|$-1000\n|290|Shares Bought in 2021|$19\n",
     {{Line::StockFundValue, {0, 950, 1140}},
      {Line::PurchaseOfAssets, {0, 1000, 200}},
      {Line::Basis, {0, 1000, 1200}}}},

    // 1000 x 10 x 5 % = 500, which buys 50 shares
    {"A reinvested distribution buys shares and is income",
     "36|Fund\n|36|Shares Held at Start of Plan|1000\n|36|Price at Start of Plan|10\n"
     "|292|How the Amounts Are Given|5\n|292|Amount in 2020|$5\n",
     {{Line::StockFundValue, {10000, 10500, 10500}},
      {Line::QualifiedDividendsNoncash, {0, 500, 0}},
      {Line::QualifiedDividendsCash, {0, 0, 0}},
      {Line::Basis, {10000, 10500, 10500}}}},

    // The fund pays 35 % tax on the 200; the rest has been taxed and stays in the basis.
    {"Gains that a fund keeps are taxed and raise the basis",
     "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
     "|358|How the Amounts Are Given|1\n|358|Amount in 2020|$200\n|288|Shares Sold in 2021|$100\n",
     {{Line::LongTermGain, {0, 200, -130}},
      {Line::RefundableCredits, {0, 70, 0}},
      {Line::Basis, {1000, 1130, 0}}}},

    // Opening shares cost 4, those of 2020 10, those of 2021 20. 2022 sells 100 + 20 at 20.
    {"The oldest shares are sold first",
     "33|Stock\n|33|Shares Held at Start of Plan|100\n|33|Price at Start of Plan|10\n"
     "|33|Price at End of 2020|20\n|296|Cost of One Share Held|4\n"
     "|290|Shares Bought in 2020|$50\n|290|Shares Bought in 2021|$50\n"
     "|296|Shares Sold in 2022|$120\n",
     {{Line::StockValue, {1000, 3000, 4000, 1600}},
      {Line::SaleOfAssets, {0, 0, 0, 2400}},
      {Line::LongTermGain, {0, 0, 0, 2400 - 400 - 200}},
      {Line::Basis, {400, 900, 1900, 1300}}}},

    {"Shares of the same year give a short-term gain, less their part of the charges",
     "33|Stock\n|33|Price at Start of Plan|10\n|290|Shares Bought in 2020|$50\n"
     "|296|Shares Sold in 2020|$-400\n|294|Amount per Share in 2020|$0.5\n",
     {{Line::SaleOfAssets, {0, 380}},
      {Line::ShortTermGain, {0, -20}},
      {Line::LongTermGain, {0, 0}}}},

    {"A fund's charges can be given in all",
     "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
     "|294|How the Amounts Are Given|1\n|294|Amount in 2020|$30\n|288|Shares Sold in 2020|$60\n",
     {{Line::SaleOfAssets, {0, 570}}, {Line::LongTermGain, {0, -30}}}},

    {"or in percent of the sale",
     "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
     "|294|How the Amounts Are Given|2\n|294|Amount in 2020|$5\n|288|Shares Sold in 2020|$60\n",
     {{Line::SaleOfAssets, {0, 570}}, {Line::LongTermGain, {0, -30}}}},

    {"No more is sold than there is, and a total distribution ends with the shares",
     "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
     "|292|How the Amounts Are Given|1\n|292|Amount in 2020|60\n|288|Shares Sold in 2021|-5000\n",
     {{Line::StockFundValue, {1000, 1000, 0, 0}},
      {Line::SaleOfAssets, {0, 0, 1000, 0}},
      {Line::QualifiedDividendsCash, {0, 60, 60, 0}}}},

    {"Totals that were reinvested are paid out in the year in which all shares are sold",
     "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
     "|292|How the Amounts Are Given|4\n|292|Amount in 2020|50\n"
     "|348|How the Amounts Are Given|4\n|348|Amount in 2020|70\n|288|Shares Sold in 2021|-5000\n",
     {{Line::StockFundValue, {1000, 1120, 0, 0}},
      {Line::QualifiedDividendsNoncash, {0, 50, 0, 0}},
      {Line::QualifiedDividendsCash, {0, 0, 50, 0}},
      {Line::LongTermGain, {0, 70, 70, 0}},
      {Line::CashReceived, {0, 0, 70, 0}}}},

    // 10 x 2 = 20 a year; what isn't income adds no basis, so that the sale is taxed
    {"Dividends can stay without being income",
     "33|Stock\n|33|Shares Held at Start of Plan|10\n|33|Price at Start of Plan|20\n"
     "|33|Price at End of 2020|20\n|292|Amount per Share in 2020|$2\n"
     "|300|Earnings Kept (Code)|2\n|296|Shares Sold in 2021|11\n",
     {{Line::StockValue, {200, 220, 0}},
      {Line::QualifiedDividendsNoncash, {0, 0, 0}},
      {Line::LongTermGain, {0, 0, 20}}}},

    // Options for 100 shares at 3 that are worth 10: the difference is pay.
    {"A special purchase has a basis of its own, and is sold last",
     "33|Stock\n|33|Shares Held at Start of Plan|100\n|33|Price at Start of Plan|10\n"
     "|33|Price at End of 2020|10\n"
     "|279|1st Purchase: Year|2021\n|279|1st Purchase: Shares|100\n"
     "|279|1st Purchase: Price a Share|3\n|279|1st Purchase: Basis a Share|-1000\n"
     "|279|2nd Purchase: Year|2012\n|279|2nd Purchase: Shares|50\n"
     "|279|2nd Purchase: Price a Share|-100\n|296|Shares Sold in 2021|$240\n",
     {{Line::StockValue, {1500, 1500, 100}},
      {Line::PurchaseOfAssets, {100, 0, 300}},
      {Line::OtherIncomeNoncash, {0, 0, 700}},
      {Line::Basis, {1100, 1100, 100}},
      {Line::LongTermGain, {0, 0, 400}}}},
};

TEST(ShareHoldings, AreFollowedOverTheYears) {
    for (const HoldingCase& expected : kHoldings) {
        SCOPED_TRACE(expected.Name);
        ConsolidatedPlan plan(expected.Set);
        // A notice would mean that an entry was refused or ignored, and the amounts below would
        // then belong to another holding than the one described.
        EXPECT_TRUE(plan.Planner.Shown.empty());
        for (const auto& [line, years] : expected.Lines) {
            // Pointwise also compares the lengths, so the last index has to come from the expected
            // list itself. The tolerance takes up the error of prices such as 10.5263, which have
            // no exact binary form.
            EXPECT_THAT(plan.Years(line, 0, static_cast<int>(years.size()) - 1),
                        Pointwise(DoubleNear(1e-6), years))
                << "line " << line;
        }
    }
}

// The window has no row for the price at the end of the tenth year: the last entry goes on.
TEST(Stocks, ContinueTheirLastPriceEntry) {
    struct Case {
        const char* Entry;  // for 2028, the last row
        double Last;
    };
    for (const auto& [entry, last] :
         {Case{"%5", 100 * 1.05 * 1.05}, Case{">7", 114}, Case{"<60", 0}, Case{"@5", 110},
          Case{"$%5", 105}, Case{"$20", 20}, Case{"30", 30}, Case{"%?288", 121}}) {
        SCOPED_TRACE(entry);
        ConsolidatedPlan plan(
            std::string("26|Growth\n|288|Withdrawal in 2020|10\n"
                        "33|Stock\n|33|Shares Held at Start of Plan|1\n"
                        "|33|Price at Start of Plan|100\n|33|Price at End of 2020|100\n"
                        "|33|Price at End of 2028|") +
            entry + "\n");
        // Index 10 is 2029, the year without a row. With a single share the value of the holding
        // is the price itself.
        EXPECT_NEAR(plan.Household.GetLineValue(Line::StockValue, 10), last, 1e-9);
    }
}

// With nine years from 2020 the plan ends in 2028, so its last year has a price row of its own and
// nothing needs to be carried past the entries.
TEST(Stocks, HaveARowForEachPriceInAShortPlan) {
    TestStation station;
    Plan plan(station);
    EnterHousehold(plan,
                   "plan\t2020\t9\n33\tStock\n\t33\tShares Held at Start of Plan\t1\n"
                   "\t33\tPrice at End of 2020\t10\n\t33\tPrice at End of 2028\t55\n");
    // The entries alone give no yearly values here: the sets have to be consolidated before the
    // value line can be read.
    ConsolidationRun(plan).ReconsolidateSets();
    // Index 8 is 2027, where the price of 2020 still goes on. The entry for 2028 must take effect
    // at index 9, neither a year early nor lost at the end of the plan.
    EXPECT_EQ(plan.GetLineValue(Line::StockValue, 8), 10);
    EXPECT_EQ(plan.GetLineValue(Line::StockValue, 9), 55);
}

// 100 shares with a basis of 100 sell for 5000: ten times the basis is taxed by half or less, and
// for the minimum tax 7 % of the rest count. Shares of 2016 have been held for five years in
// 2021.
TEST(ShareHoldings, TaxSmallBusinessStockByItsYear) {
    // Taxed is what remains taxable of the first 1000 of gain, which is ten times the basis of
    // 100. Preference is 7 % of the part that was left out.
    struct Case {
        const char* Bought;
        const char* Sold;
        double Taxed;
        double Preference;
    };
    // For 2008 half of the 1000 is free: 500 is taxed and 7 % of the other 500 is 35. For 2009 and
    // 2010 three quarters are free, and 7 % of 750 is 52.5, rounded up to 53. The last row sells
    // after four years, too early for any exclusion, so the whole 1000 is taxed.
    const Case cases[] = {
        {"2008", "2021", 500, 35}, {"2009", "2021", 250, 53}, {"2010", "2021", 250, 53},
        {"2011", "2021", 0, 0},    {"2016", "2021", 0, 0},    {"2016", "2020", 1000, 0},
    };
    for (const Case& c : cases) {
        ConsolidatedPlan plan(
            std::string("33|Stock\n|33|Price at Start of Plan|50\n|33|Price at End of 2020|50\n"
                        "|279|1st Purchase: Year|") +
            c.Bought +
            "\n|279|1st Purchase: Shares|200\n|279|1st Purchase: Price a Share|1\n"
            "|279|1st Purchase: Small Bus Basis|1\n|296|Shares Sold in " +
            c.Sold + "|$100\n");
        // Turns the calendar year into the index of the plan year: 2020 is 1 and 2021 is 2,
        // because 0 is the opening state.
        const int year = std::stoi(c.Sold) - 2019;
        // The gain is 5000 - 100 = 4900. The 3900 above the limit of 1000 is taxed in each case,
        // whatever the year of purchase.
        EXPECT_EQ(plan.Household.GetLineValue(Line::LongTermGain, year), 3900 + c.Taxed)
            << c.Bought;
        EXPECT_EQ(plan.Household.GetLineValue(Line::ExclusionTaxPreference, year), c.Preference)
            << c.Bought;
    }
}

// Without a price, neither the worth of the special purchase nor the number of shares that 5000
// would buy can be found. Both kinds must be left out with a notice instead of being computed with
// a price of zero.
TEST(ShareHoldings, NeedAPriceForAPurchase) {
    for (const auto& [setType, sets, purchase] :
         {std::tuple{Line::Stocks,
                     "33|Stock\n|279|1st Purchase: Year|2022\n|279|1st Purchase: Shares|100\n"
                     "|279|1st Purchase: Price a Share|3\n",
                     "Special purchase"},
          {Line::StocksMutualFunds, "36|Fund\n|290|Shares Bought in 2022|-5000\n", "Purchase"}}) {
        ConsolidatedPlan plan(sets);
        LoadedSet shares = plan.Opened(setType);
        ConsolidateEditedSet(shares, "Shares");
        // Counts the notices of the whole test, from building the plan as well as from the edited
        // set. The fund's entry goes on after 2022, yet the later years must add none. As an
        // ASSERT it ends the test if the count differs.
        ASSERT_EQ(plan.Planner.Shown.size(), 1u);
        EXPECT_TRUE(plan.Planner.Said(": Shares\r\n" + std::string(purchase) +
                                      " ignored: no value per share established for 2022"));
        // Index 3 is 2022. The ignored purchase must not cost any money either.
        EXPECT_EQ(plan.Household.GetLineValue(Line::PurchaseOfAssets, 3), 0);
    }
}

// A share costs its price divided by (1 - load), as in 10 / (1 - 0.05) above. At 100 percent the
// divisor is zero, so the entry has to be refused before any purchase is worked out.
TEST(ShareHoldings, RefuseALoadThatTakesEverything) {
    ConsolidatedPlan plan(
        "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
        "|36|Sales Load on Purchases|100\n");
    EXPECT_TRUE(plan.Planner.Said("A sales load of 100 percent leaves nothing"));
}

// --- The balance of money -----------------------------------------------------------------------

// A holding of any kind, with entries that a planner could make.
class Holdings {
  public:
    // The seed fixes the draws, so a failing holding turns up again when the same program is run
    // again.
    explicit Holdings(unsigned seed) : random_(seed) {}

    // Returns the text of one set, half of the time a fund and otherwise a stock. The two kinds
    // take different lines: a fund has growth in percent and a code for how its distributions are
    // given, a stock has yearly prices and amounts per share.
    std::string Next() {
        const bool fund = Chance(2);
        const std::string type = fund ? "36" : "33";
        // The price starts at 5 or more. A price of zero could get a purchase ignored with a
        // notice, and LoseNoMoney accepts no notice.
        std::string set = type + "|Holding\n" + Entry(type, "Shares Held at Start of Plan", 900) +
                          Entry(type, "Price at Start of Plan", 90, 5) + Purchases("1st") +
                          Purchases("2nd");
        if (fund) {
            set += Entry("36", "Sales Load on Purchases", 6) +
                   Entry("36", "Cost of One Share Held", 90) +
                   ByYear("280", "Growth of Price in ", 12);
            // The code is drawn from 0 to 5 for each line by itself, so a fund can mix totals,
            // percentages, cash and reinvestment. The amounts stay at 3 or below, small enough to
            // make sense under each reading.
            for (const char* line : {"292", "263", "271", "352", "348", "358", "291"}) {
                set += Entry(line, "How the Amounts Are Given", 6) + ByYear(line, "Amount in ", 4);
            }
            // The kind of limit is drawn once for all years: either up to 299 shares or, with the
            // minus, up to 3999 in money. Such sales go on from year to year and often ask for
            // more than is left, which tests the limit as well.
            set += ByYear("288", "Shares Sold in ", Chance(2) ? 300 : -4000);
        } else {
            // As with the opening price, 5 is the lowest, so that purchases in later years find a
            // price too.
            set += ByYear("33", "Price at End of ", 90, 5) +
                   Entry("296", "Cost of One Share Held", 90) +
                   Entry("300", "Earnings Kept (Code)", 3) +
                   ByYear("292", "Amount per Share in ", 4) + ByYear("291", "Distribution in ", 4) +
                   ByYear("294", "Amount per Share in ", 2) +
                   ByYear("296", "Shares Sold in ", Chance(2) ? 300 : -4000);
        }
        return set + ByYear("290", "Shares Bought in ", Chance(2) ? 200 : -3000);
    }

  private:
    // True once in so many draws on average: Chance(3) in about a third of them. The argument must
    // be above zero, because it is the divisor.
    bool Chance(int of) { return random_() % static_cast<unsigned>(of) == 0; }
    // Draws from lowest up to, but not including, the size of limit; a negative limit only puts a
    // minus before the result. Number(90, 5) gives 5 to 89 and Number(-4000) gives -0 to -3999.
    // The size of limit must exceed lowest, or the remainder would be taken by zero or by a
    // wrapped negative range.
    std::string Number(int limit, int lowest = 0) {
        const int range = std::abs(limit) - lowest;
        const int number = lowest + static_cast<int>(random_() % static_cast<unsigned>(range));
        return (limit < 0 ? "-" : "") + std::to_string(number);
    }
    std::string Entry(const std::string& line, const std::string& caption, int limit,
                      int lowest = 0) {
        return "|" + line + "|" + caption + "|" + Number(limit, lowest) + "\n";
    }
    std::string ByYear(const std::string& line, const std::string& caption, int limit,
                       int lowest = 0) {
        std::string entries;
        for (int year = 2020; year < 2029; ++year) {
            // 2020 has an entry in every case, so the line has a value from the first year. Each
            // later year gets a new one in about a third of the draws; in between, the last entry
            // goes on.
            if (year > 2020 && !Chance(3)) continue;
            entries += Entry(line, caption + std::to_string(year), limit, lowest);
        }
        return entries;
    }
    // Gives the rows of one special purchase, or nothing in half of the cases. Which is "1st" or
    // "2nd" and becomes part of each caption.
    std::string Purchases(const std::string& which) {
        if (Chance(2)) return "";
        const std::string caption = which + " Purchase: ";
        // Small business stock has gains that are free altogether if it was bought since 2011.
        const auto drawn = static_cast<int>(2012 + random_() % 16);
        // A drawn year of 2012 to 2015 becomes 2004 to 2007. Shares of those years have been held
        // for more than five years when the plan starts, and exactly half of their gain is free,
        // which is the share that LoseNoMoney reckons with. The other years, 2016 to 2027, fall
        // shortly before the plan or within it.
        const bool smallBusiness = drawn < 2016;
        const int year = smallBusiness ? drawn - 8 : drawn;
        // The price is at most 39 and the basis at least 40, so the basis is always above what was
        // paid and the difference can count as pay, never as a negative amount.
        return "|279|" + caption + "Year|" + std::to_string(year) + "\n" +
               Entry("279", caption + "Shares", 200) + Entry("279", caption + "Price a Share", 40) +
               Entry("279", caption + "Basis a Share", 120, 40) +
               (smallBusiness ? Entry("279", caption + "Small Bus Basis", 40) : "");
    }

    std::mt19937 random_;
};

// One plan with 300 drawn holdings, consolidated when it is built. The balance tests then read it
// by holding and year.
struct GeneratedHoldings : ConsolidatedPlan {
    static constexpr int Count = 300;
    GeneratedHoldings() : ConsolidatedPlan(Sets()) {}

    // Static, because its result is handed to the base class before this object's own part exists.
    // One generator serves all the sets; a new one with the same seed for each would repeat the
    // same holding 300 times.
    static std::string Sets() {
        Holdings holdings(2017);
        std::string sets;
        for (int i = 0; i < Count; ++i) sets += holdings.Next();
        return sets;
    }

    // Gives the key of each holding of a type. Together with a line number it finds the lines that
    // belong to that holding.
    std::vector<int> Dsis(int setType) const {
        std::vector<int> dsis;
        for (const int s : Household.SetLinesOf(setType)) {
            dsis.push_back(Household.SetLine(s).Dsi);
        }
        return dsis;
    }
    // Adds up several lines of one holding. On most lines the last argument is the plan year, with
    // 0 for the opening; on the set's own line and on lines with a code it picks a column of the
    // entries.
    double Of(int dsi, std::initializer_list<int> lines, int year) const {
        double total = 0;
        for (const int line : lines) {
            total += Household.GetSetLineValue(Household.FindSetLine(line, dsi), year);
        }
        return total;
    }
    double Paid(int dsi, int year) const {
        return Of(dsi,
                  {Line::QualifiedDividendsCash, Line::TaxableInterestCash,
                   Line::FederalTaxFreeInterestCash, Line::StateTaxFreeInterestCash,
                   Line::TaxFreeInterestCash},
                  year);
    }
    // Income that was turned into shares. Reinvested gains are not among these lines, and neither
    // is the pay from a special purchase; LoseNoMoney adds both itself.
    double Reinvested(int dsi, int year) const {
        return Of(dsi,
                  {Line::QualifiedDividendsNoncash, Line::TaxableInterestNoncash,
                   Line::FederalTaxFreeInterestNoncash, Line::StateTaxFreeInterestNoncash,
                   Line::TaxFreeInterestNoncash},
                  year);
    }
};

// All that was paid in, or taxed and kept in the holding, is basis until it is taken out:
//     change of basis = income and gains - tax credit + cash paid - cash received
// Half of the small business gain counts among the long-term gains, rounded.
TEST(ShareHoldings, LoseNoMoney) {
    const GeneratedHoldings plan;
    // The text of the first notice is read only if the check fails, so an empty list is never
    // indexed.
    ASSERT_TRUE(plan.Planner.Shown.empty()) << plan.Planner.Shown[0].Text;
    int sales = 0;
    for (const int setType : {Line::Stocks, Line::StocksMutualFunds}) {
        for (const int dsi : plan.Dsis(setType)) {
            for (int year = 1; year <= 10; ++year) {
                const auto of = [&](int line) { return plan.Of(dsi, {line}, year); };
                const double smallBusiness = of(Line::SmallBusinessGain);
                // The long-term line already holds the rounded half of the small business gain.
                // Adding the whole gain and taking that half off again counts it once: for 1001
                // the line holds 501, and 501 + 1001 - 501 = 1001. Adding 0.5 before the floor
                // rounds halves up.
                const double gains = of(Line::ShortTermGain) + of(Line::LongTermGain) +
                                     smallBusiness - std::floor(smallBusiness / 2 + 0.5);
                // What raises the basis without cash being paid in. Of a kept gain of 200 the tax
                // credit of 70 comes off, which leaves the 130 seen in the table above.
                const double kept = plan.Reinvested(dsi, year) + of(Line::OtherIncomeNoncash) +
                                    gains - of(Line::RefundableCredits);
                // Gains paid out in cash were counted as income in the sum before, so they come
                // off here. Dividends and interest paid in cash stand on neither side, because
                // they never enter the basis.
                const double received = of(Line::SaleOfAssets) + of(Line::CashReceived);
                ASSERT_NEAR(of(Line::Basis) - plan.Of(dsi, {Line::Basis}, year - 1),
                            kept + of(Line::PurchaseOfAssets) - received, 0.05)
                    << "set " << dsi << " of type " << setType << ", year " << year;
                sales += of(Line::SaleOfAssets) > 0;
            }
        }
    }
    // Guards against a test that passes because nothing happens: there must be more years with a
    // sale than there are holdings.
    EXPECT_GT(sales, GeneratedHoldings::Count);
}

// What goes in and comes out at the opening price grows with it until the end of the year:
//     value = (value before + purchases and reinvestment less the load - sales) x growth
TEST(Funds, AreWorthTheirSharesTimesThePrice) {
    const GeneratedHoldings plan;
    int tested = 0;
    for (const int dsi : plan.Dsis(Line::StocksMutualFunds)) {
        constexpr int kSalesLoad = 2;
        constexpr double kReinvested = 3;  // gains that are, show on no line of their own
        // Special purchases bring in shares that are worth more than was paid for them, so the
        // equation doesn't hold for them. Funds with reinvested gains are left out because their
        // value grows by an amount that the lines read here don't show.
        if (plan.Household.FindSetLine(Line::SpecialPurchases, dsi) != 0 ||
            plan.Of(dsi, {Line::FundCapitalGains}, 0) >= kReinvested) {
            continue;
        }
        // The load stands in percent in a column of the set's own line, so this index is not a
        // year. It holds for the whole plan and is read once.
        const double load = plan.Of(dsi, {Line::StocksMutualFunds}, kSalesLoad) / 100;
        for (int year = 1; year <= 10; ++year) {
            const auto of = [&](int line) { return plan.Of(dsi, {line}, year); };
            // Reinvested income pays the load just as new money does, so both are added before it
            // is taken off: 1000 at 5 percent adds 950 of value.
            const double bought = of(Line::PurchaseOfAssets) + plan.Reinvested(dsi, year);
            const double value = plan.Of(dsi, {Line::StockFundValue}, year - 1) +
                                 bought * (1 - load) - of(Line::SaleOfAssets);
            ASSERT_NEAR(of(Line::StockFundValue), value * (1 + of(Line::PriceGrowth) / 100), 1e-6)
                << "set " << dsi << ", year " << year;
            tested += of(Line::StockFundValue) > 0;
        }
    }
    // The filter above drops many funds; this makes sure that enough years with shares left were
    // really compared.
    EXPECT_GT(tested, 100);
}

// --- Cash management ----------------------------------------------------------------------------

struct AssetCase {
    const char* Name;
    int SetType;
    const char* Entries;
};
// Prices rise by 4 percent a year, so a sale in one year changes the amounts of the later ones.
// The stock also sells 20 shares a year from 2023 on, so year 5 already has a sale of its own and
// year 3 has none.
constexpr AssetCase kAssets[] = {
    {"dividends paid out", Line::Stocks,
     "|33|Shares Held at Start of Plan|1000\n|33|Price at Start of Plan|10\n"
     "|33|Price at End of 2020|%4\n|292|Amount per Share in 2020|0.5\n"
     "|296|Shares Sold in 2023|20\n"},
    {"distributions of all kinds", Line::StocksMutualFunds,
     "|36|Shares Held at Start of Plan|1000\n|36|Price at Start of Plan|10\n"
     "|280|Growth of Price in 2020|4\n|292|How the Amounts Are Given|2\n"
     "|292|Amount in 2020|3\n|352|How the Amounts Are Given|10\n|352|Amount in 2020|0.2\n"
     "|348|How the Amounts Are Given|5\n|348|Amount in 2020|4\n"
     "|359|How the Amounts Are Given|0\n|359|Amount in 2020|0.1\n"}};

// Raises money in two years, takes one half back, and computes again without asking for any.
TEST(ShareHoldings, RaiseTheCashThatIsAskedFor) {
    for (const AssetCase& asset : kAssets) {
        SCOPED_TRACE(asset.Name);
        ConsolidatedPlan plan(std::to_string(asset.SetType) + "|Asset\n" + asset.Entries);
        LoadedSet set = plan.Opened(asset.SetType);
        // Year -1 asks for no money and just computes the set. This gives the state to which
        // everything must return at the end.
        RaiseCash(set, ConsolidateShareHolding, -1, 0);
        const Grid<double> untouched = set.ConsolidatedValues;
        const double before3 = NetCash(set, 3);

        RaiseCash(set, ConsolidateShareHolding, 3, 1000);
        EXPECT_NEAR(NetCash(set, 3), before3 + 1000, 1e-6);
        // Read after the first withdrawal, because the shares sold in year 3 no longer pay
        // anything in year 5.
        const double before5 = NetCash(set, 5);
        RaiseCash(set, ConsolidateShareHolding, 5, 700);
        EXPECT_NEAR(NetCash(set, 3), before3 + 1000, 1e-6) << "the first withdrawal stays";
        EXPECT_NEAR(NetCash(set, 5), before5 + 700, 1e-6);

        const Grid<double> raised = set.ConsolidatedValues;
        RaiseCash(set, ConsolidateShareHolding, -1, 0);
        // The withdrawals are part of the set's state: computing again must neither lose them nor
        // take them twice. The comparison is exact, without a tolerance.
        EXPECT_EQ(set.ConsolidatedValues, raised);

        RaiseCash(set, ConsolidateShareHolding, 5, -350);
        EXPECT_NEAR(NetCash(set, 5), before5 + 350, 1e-6);
        // Far more is given back than was ever taken. The return has to end at zero taken, and the
        // values must then equal the untouched ones exactly.
        RaiseCash(set, ConsolidateShareHolding, 5, -5000);
        RaiseCash(set, ConsolidateShareHolding, 3, -5000);
        EXPECT_EQ(set.ConsolidatedValues, untouched);

        // No holding here is worth this much, so the request can't be met; it must end with all
        // shares sold. Row 0 holds the value of the holding.
        RaiseCash(set, ConsolidateShareHolding, 3, 1e9);
        EXPECT_EQ(set.ConsolidatedValues(0, 3), 0) << "all is sold";
    }
}

// The dividend of 10 a share is as large as the price, so what a sale brings can be lost again in
// dividends. The request must still end with 500 taken: 50 shares go, and the other 950 are worth
// 9500 through to year 10.
TEST(ShareHoldings, CanPayOutAllThatTheyAreWorth) {
    ConsolidatedPlan plan(
        "33|Stock\n|33|Shares Held at Start of Plan|1000\n|33|Price at Start of Plan|10\n"
        "|33|Price at End of 2020|10\n|292|Amount per Share in 2020|10\n");
    LoadedSet stock = plan.Opened(Line::Stocks);
    RaiseCash(stock, ConsolidateShareHolding, 1, 500);
    EXPECT_EQ(stock.ConsolidatedValues(kTaken, 1), 500);
    EXPECT_EQ(stock.ConsolidatedValues(0, 10), 9500);
}

// The last share also brings the total of 50 that was reinvested before. To give back less than
// that would only reinvest it again.
TEST(ShareHoldings, SettleWhenTheLastShareBringsMoreThanWasAskedFor) {
    ConsolidatedPlan plan(
        "36|Fund\n|36|Shares Held at Start of Plan|100\n|36|Price at Start of Plan|10\n"
        "|292|How the Amounts Are Given|4\n|292|Amount in 2020|50\n");
    LoadedSet fund = plan.Opened(Line::StocksMutualFunds);
    // The requests build on each other, so their order matters. Selling all brings 1000 + 50 =
    // 1050. As long as one share is left the 50 is reinvested, so no cash between 1000 and 1050
    // can be reached: giving back 30 or 20 changes nothing. Giving back 60 leads to 990, which can
    // be reached, and 5 more to 995.
    for (const auto& [asked, cash] :
         {std::pair{1020, 1050}, {-30, 1050}, {-20, 1050}, {-60, 990}, {5, 995}}) {
        RaiseCash(fund, ConsolidateShareHolding, 1, asked);
        EXPECT_NEAR(NetCash(fund, 1), cash, 1e-6) << asked;
    }
}

// --- Gifts --------------------------------------------------------------------------------------

// The annual exclusion as the Internal Revenue Service published it in its revenue procedures on
// inflation.
TEST(GiftExclusion, IsThePublishedOne) {
    TestStation station;
    Plan plan(station);
    // The rate for 2017 is needed for the step to 15,000 in 2018; the gift cases below enter none
    // and stay at 14,000.
    EnterHousehold(plan, "plan\t1998\t30\n13\tTax\n\t16\tInflation Rate for 2017\t2.1\n");
    struct Published {
        int FirstYear;
        double Exclusion;
    };
    // Each row holds until the next one begins. The loop below keeps the last row that has
    // started, so the years must ascend: 2007 gets the 12,000 of 2006.
    constexpr Published kPublished[] = {{1998, 10000}, {2002, 11000}, {2006, 12000},
                                        {2009, 13000}, {2013, 14000}, {2018, 15000}};
    for (int year = 1998; year <= 2018; ++year) {
        double expected = 0;
        for (const Published& published : kPublished) {
            if (published.FirstYear <= year) expected = published.Exclusion;
        }
        EXPECT_EQ(AnnualGiftExclusion(plan, year), expected) << year;
    }
}

// 1000 shares at 40; 500 of them are worth 20,000. The exclusion is 14,000, as in 2017: no
// inflation was entered.
struct GiftCase {
    // SharesLeft is what remains after 2020, and AboveExclusion is the value of the gift less the
    // exclusions that apply.
    const char* Name;
    const char* Entries;
    double SharesLeft;
    double AboveExclusion;
};
// The sign works the other way round than for purchases: a minus counts shares, a plain number is
// money. A gift of 9999 shares is cut to the 1000 held: 40,000 - 14,000 = 26,000. Two exclusions,
// by number, by couple or by splitting, leave 40,000 - 28,000 = 12,000. With -1 no exclusion
// applies, and a trust gives nothing at all.
constexpr GiftCase kGifts[] = {
    {"shares", "|200|Gift in 2020|$-500\n", 500, 6000},
    {"an amount", "|200|Gift in 2020|$20000\n", 500, 6000},
    {"more than there are", "|200|Gift in 2020|$-9999\n", 0, 26000},
    {"to two people", "|200|Gift in 2020|$-1000\n|300|Number of Gift Exclusions|2\n", 0, 12000},
    {"without exclusion", "|200|Gift in 2020|$-500\n|300|Number of Gift Exclusions|-1\n", 500,
     20000},
    {"of a couple", "|200|Gift in 2020|$-1000\n|300|Owner (Code)|2\n", 0, 12000},
    {"split with the spouse", "|200|Gift in 2020|$-1000\n|200|Kind of Gift (Code)|3\n", 0, 12000},
    {"of a trust", "|200|Gift in 2020|$-500\n|300|Owner (Code)|6\n", 1000, 0}};

TEST(Gifts, OfSharesLeaveTheHolding) {
    for (const GiftCase& gift : kGifts) {
        SCOPED_TRACE(gift.Name);
        ConsolidatedPlan plan(
            std::string("36|Fund\n|36|Shares Held at Start of Plan|1000\n"
                        "|36|Price at Start of Plan|40\n|36|Cost of One Share Held|7\n") +
            gift.Entries);
        // The price stays at 40 and each share has a basis of 7, so both lines must shrink in step
        // with the shares.
        EXPECT_EQ(plan.Household.GetLineValue(Line::StockFundValue, 1), 40 * gift.SharesLeft);
        EXPECT_EQ(plan.Household.GetLineValue(Line::Basis, 1), 7 * gift.SharesLeft);
        // The part of the gift above the exclusion is read from this line.
        EXPECT_EQ(plan.Household.GetLineValue(Line::ActivationCode, 1), gift.AboveExclusion);
    }
}

// The shares are gone after 2021; the planner hears of it once, not for each later year.
TEST(Gifts, AreRefusedWithoutShares) {
    ConsolidatedPlan plan(
        "36|Fund\n|36|Shares Held at Start of Plan|200\n|36|Price at Start of Plan|40\n"
        "|200|Gift in 2020|-100\n");
    ConsolidationRun run(plan.Household);
    // 100 shares go in 2020 and 100 in 2021, so the gift first fails in year 3 and would fail in
    // each year after it. The second pass meets the same failures again, and still a single notice
    // may be shown.
    run.ReconsolidateAllSets();
    run.ReconsolidateAllSets();
    run.ShowNotices();
    ASSERT_EQ(plan.Planner.Shown.size(), 1u);
    EXPECT_EQ(plan.Planner.Shown[0].Title, "Gift Warning");
    EXPECT_EQ(plan.Planner.Shown[0].Text,
              "Stocks/Mutual Funds: Fund\r\n"
              "Initial Case: There are no shares at the end of year  3.  Cannot give a gift this "
              "year.");
}

}  // namespace
}  // namespace zintra
