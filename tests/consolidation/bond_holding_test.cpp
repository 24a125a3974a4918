// Ten plan years from 2020. Unless a source is named, the amounts follow from the entries by hand.
#include <gmock/gmock.h>

#include <random>

#include "tests/consolidation/cash_management.h"
#include "tests/consolidation/consolidated_plan.h"
#include "tests/engine/computed_plan.h"

namespace zintra {
namespace {

using testing::DoubleNear;
using testing::Pointwise;

// The expected amounts of one result line. Index 0 is the end of 2019, before the plan begins, and
// index 1 is 2020. Years after the last one given are not checked.
struct LineYears {
    int Line;
    std::vector<double> Years;  // from year index 0
};
struct BondCase {
    const char* Name;
    // These rows begin with a bar and so belong to the set named Bonds that the test puts in front
    // of them; a row without the bar opens a set.
    const char* Entries;
    std::vector<LineYears> Lines;
    // The textbook schedule is in whole dollars, so its case allows 1.5.
    double Rounding = 0.01;  // of the amounts
};

// A bond has a face value of 1,000 and pays twice a year. In the case of two planned sales, four
// bonds at 101 bring 4,040 less 20 of commission; 4,020 less their cost of 3,920 is a gain of 100.
// A coupon due on the day of a sale still goes to the seller: in 2023 six bonds pay 180 on 1
// January, three are sold, and the other three pay 90 in July, which makes 360 - 90. The call on
// 15 May 2022 leaves nothing for the sale planned on the 16th.
const BondCase kBonds[] = {
    // Kieso, Weygandt, Warfield, "Intermediate Accounting": schedule of bond premium amortization,
    // effective-interest method. 100,000 of 8 % bonds bought to yield 6 %: 744, 766 and 789 are
    // written off by the first three coupons; the carrying amount falls to 107,786 and 106,231.
    {"A premium is written off by its yield",
     "|35|Purchase Date|1/1/2020\n|35|Number of Bonds|100\n|35|Purchase Price (% of Face)|108.530\n"
     "|35|Coupon Rate|8\n|35|Maturity Date|1/1/2025\n|258|Premium Method (Code)|1\n",
     {{Line::PurchaseOfAssets, {0, 108530, 0}},
      {Line::TaxableInterestCash, {0, 3256, 3234 + 3211}},
      {Line::CashReceived, {0, 744, 766 + 789}},
      {Line::Basis, {0, 107786, 106231}},
      {Line::SaleOfAssets, {0, 0, 0, 0, 0, 0, 100000}},
      {Line::LongTermGain, {0, 0, 0, 0, 0, 0, 0}}},
     1.5},

    // Internal Revenue Service, Publication 1212: a 15-year bond of 100,000 that pays 10 % and was
    // issued at 86,235.17 to yield 12 %. 86,235.17 x 6 % - 5,000 = 174.11, then 184.56.
    {"A discount at issue is earned by its yield",
     "|35|Purchase Date|12/31/2019\n|35|Number of Bonds|100\n"
     "|35|Purchase Price (% of Face)|86.23517\n|35|Coupon Rate|10\n|35|Maturity Date|12/31/2034\n"
     "|258|Issue Date|12/31/2019\n|258|Issue Price (% of Face)|86.23517\n",
     {{Line::TaxableInterestCash, {0, 10000}},
      {Line::TaxableInterestNoncash, {0, 174.11 + 184.56}},
      {Line::Basis, {86235.17, 86593.84}},
      {Line::SpecificBondValue, {86235.17, 86593.84}}}},

    // 81 has grown to 90 after two of the four years, and grows to 94.868 in the third. A buyer at
    // 95 earns half of that.
    {"A later buyer earns less of the discount",
     "|35|Purchase Date|12/31/2019\n|35|Number of Bonds|1\n|35|Purchase Price (% of Face)|95\n"
     "|35|Maturity Date|12/31/2021\n|258|Issue Date|12/31/2017\n|258|Issue Price (% of Face)|81\n",
     {{Line::TaxableInterestNoncash, {0, 24.34, 25.66}}, {Line::Basis, {950, 974.34, 0}}}},

    {"A small discount is a gain at maturity",  // 0.25 % for each of ten years
     "|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|97.6\n|35|Coupon Rate|4\n"
     "|35|Maturity Date|6/30/2023\n|258|Issue Date|6/30/2013\n|258|Issue Price (% of Face)|97.6\n",
     {{Line::TaxableInterestNoncash, {0, 0, 0, 0, 0}}, {Line::LongTermGain, {0, 0, 0, 0, 240}}}},

    // Internal Revenue Code, sections 1276 and 1278. 2,000 accrue in 1,461 days, half of that until
    // the sale of 40 bonds for 900 of gain more than has accrued on them.
    {"A discount of a later purchase is interest, of tax-free bonds too",
     "|35|Purchase Date|12/31/2019\n|35|Number of Bonds|100\n|35|Purchase Price (% of Face)|98\n"
     "|35|Coupon Rate|3\n|35|Maturity Date|12/31/2023\n|35|Kind of Bond (Code)|2\n"
     "|255|1st Sale: Date|12/31/2021\n|255|1st Sale: Bonds Sold|40\n"
     "|255|1st Sale: Price (% of Face)|101.25\n",
     {{Line::TaxableInterestNoncash, {0, 0, 400.27, 0, 1200}},
      {Line::LongTermGain, {0, 0, 899.73, 0, 0}},
      {Line::FederalTaxFreeInterestNoncash, {0, 0, 0, 0, 0}}}},

    // 100 x 1.05^-10 = 61.39 for five years
    {"A bond without coupons earns its discount from the purchase",
     "|35|Purchase Date|12/31/2019\n|35|Number of Bonds|10\n|35|Purchase Price (% of "
     "Face)|61.3913\n"
     "|35|Maturity Date|12/31/2024\n",
     {{Line::TaxableInterestNoncash, {0, 629.26, 693.76}},
      {Line::SpecificBondValue, {6139.13, 6768.39, 7462.15}},
      {Line::LongTermGain, {0, 0, 0, 0, 0, 0}}}},

    // Bought in the middle of the period from 15 November to 15 May: 10,000 x 2.5 % / 2 = 125
    {"Accrued interest that was paid comes back untaxed",
     "|35|Purchase Date|2/14/2020\n|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|100\n"
     "|35|Coupon Rate|5\n|35|Maturity Date|11/15/2030\n",
     {{Line::PurchaseOfAssets, {0, 10125}},
      {Line::TaxableInterestCash, {0, 375, 500}},
      {Line::CashReceived, {0, 125, 0}},
      {Line::Basis, {0, 10000, 10000}}}},

    {"Bonds held before the plan paid for no accrued interest",
     "|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|100\n|35|Coupon Rate|5\n"
     "|35|Maturity Date|11/15/2030\n|35|Kind of Bond (Code)|3\n",
     {{Line::PurchaseOfAssets, {0, 0}},
      {Line::TaxFreeInterestCash, {0, 500, 500}},
      {Line::CashReceived, {0, 0}}}},

    {"A called bond ends at its call price",
     "|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|100\n|35|Coupon Rate|5\n"
     "|35|Maturity Date|11/15/2030\n|258|First Call Date|5/15/2022\n"
     "|258|Call Price (% of Face)|102\n|258|Bonds Are Called (1=Yes)|1\n"
     "|255|1st Sale: Date|5/16/2022\n|255|1st Sale: Bonds Sold|5\n",
     {{Line::SaleOfAssets, {0, 0, 0, 10200, 0}},
      {Line::LongTermGain, {0, 0, 0, 200, 0}},
      {Line::TaxableInterestCash, {0, 500, 500, 250, 0}},
      {Line::Basis, {10000, 10000, 10000, 0, 0}}}},

    // The second sale takes its price from the yield, which is that of the coupon: the face value.
    {"Two planned sales",
     "|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|98\n|35|Coupon Rate|6\n|35|Yield|6\n"
     "|35|Maturity Date|1/1/2031\n"
     "|255|1st Sale: Date|7/1/2021\n|255|1st Sale: Bonds Sold|4\n"
     "|255|1st Sale: Price (% of Face)|101\n|255|1st Sale: Commissions|20\n"
     "|255|2nd Sale: Date|1/1/2023\n|255|2nd Sale: Bonds Sold|3\n",
     {{Line::SaleOfAssets, {0, 0, 4020, 0, 3000}},
      {Line::LongTermGain, {0, 0, 100, 0, 60}},
      {Line::TaxableInterestCash, {0, 600, 600, 360, 360 - 90, 180}},
      {Line::Basis, {9800, 9800, 5880, 5880, 2940}}}},

    {"Planned sales that can't be are left out",
     "|35|Purchase Date|1/1/2021\n|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|100\n"
     "|35|Coupon Rate|6\n|35|Maturity Date|1/1/2031\n"
     "|255|1st Sale: Date|7/1/2022\n|255|1st Sale: Price (% of Face)|101\n"
     "|255|2nd Sale: Date|7/1/2020\n|255|2nd Sale: Bonds Sold|3\n",
     {{Line::SaleOfAssets, {0, 0, 0, 0}}, {Line::Basis, {0, 0, 10000, 10000}}}},

    // 4 % of premium until the call in two years, the rest until maturity two years later
    {"A premium above the call price is written off by the call",
     "|35|Number of Bonds|100\n|35|Purchase Price (% of Face)|104\n|35|Coupon Rate|9\n"
     "|35|Maturity Date|12/31/2023\n|258|First Call Date|12/31/2021\n"
     "|258|Call Price (% of Face)|101\n|258|Premium Method (Code)|3\n|258|Issue Date|6/1/1984\n",
     {{Line::Basis, {104000, 102500, 101000, 100500, 0}},
      {Line::CashReceived, {0, 1500, 1500, 500, 500}},
      {Line::TaxableInterestCash, {0, 7500, 7500, 8500, 8500}}}},

    {"Nothing is computed without a maturity date",
     "|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|100\n|35|Coupon Rate|5\n",
     {{Line::SpecificBondValue, {0, 0}}, {Line::TaxableInterestCash, {0, 0}}}},
};

TEST(BondLots, AreFollowedFromPurchaseToRedemption) {
    for (const BondCase& bond : kBonds) {
        SCOPED_TRACE(bond.Name);
        ConsolidatedPlan plan(std::string("35|Bonds\n") + bond.Entries);
        // Sales that can't be made and a missing maturity date must pass without a notice to the
        // planner, too.
        EXPECT_TRUE(plan.Planner.Shown.empty());
        for (const auto& [line, years] : bond.Lines) {
            EXPECT_THAT(plan.Years(line, 0, static_cast<int>(years.size()) - 1),
                        Pointwise(DoubleNear(bond.Rounding), years))
                << "line " << line;
        }
    }
}

// --- The balance of money -----------------------------------------------------------------------

std::string GeneratedBond(std::mt19937& random) {
    // Both ends can come up: for 5 and 90 the remainder runs from 0 to 85.
    const auto number = [&](int lowest, int highest) {
        return std::to_string(lowest + static_cast<int>(random() % (highest - lowest + 1U)));
    };
    // The day stops at 28, so that it exists in February as well.
    const auto date = [&](int first, int last) {
        return number(1, 12) + "/" + number(1, 28) + "/" + number(first, last);
    };
    // Purchases end in 2023, and maturities run from 2024 to 2029. So a lot is bought before it
    // matures, and its whole life lies within the ten plan years, which the balance over the years
    // 1 to 10 depends on.
    std::string bond = "35|Bonds\n|35|Purchase Date|" + date(2020, 2023) +
                       "\n|35|Number of Bonds|" + number(5, 90) +
                       "\n|35|Purchase Price (% of Face)|" + number(70, 125) +
                       "\n|35|Coupon Rate|" + number(0, 9) + "\n|35|Maturity Date|" +
                       date(2024, 2029) + "\n|35|Kind of Bond (Code)|" + number(0, 3) +
                       "\n|258|Premium Method (Code)|" + number(0, 3) + "\n";
    // Issue dates end in 2019, so an issue comes before the purchase. A price below 100 adds a
    // discount at issue, which a buyer may have paid for in part or in full.
    if (random() % 2 == 0) {
        bond += "|258|Issue Date|" + date(1965, 2019) + "\n|258|Issue Price (% of Face)|" +
                number(60, 100) + "\n";
    }
    // A call date may lie before the purchase or after maturity, and some calls are entered but
    // not carried out.
    if (random() % 3 == 0) {
        bond += "|258|First Call Date|" + date(2021, 2027) + "\n|258|Call Price (% of Face)|" +
                number(100, 105) + "\n|258|Bonds Are Called (1=Yes)|" + number(0, 1) + "\n";
    }
    // Sales may fall before the purchase or after maturity, ask for no bonds, or ask for more than
    // there are: up to 40 twice, from a lot that may have 5. The test accepts no notice for that
    // and still wants the money to balance.
    for (const std::string sale : {"1st", "2nd"}) {
        bond += "|255|" + sale + " Sale: Date|" + date(2020, 2029) + "\n|255|" + sale +
                " Sale: Bonds Sold|" + number(0, 40) + "\n|255|" + sale + " Sale: Commissions|" +
                number(0, 99) + "\n";
    }
    return bond;
}

// Over its life a lot earns what it pays out above what it has cost, however that is taxed.
TEST(BondLots, LoseNoMoney) {
    constexpr int kLots = 300;
    // The fixed seed brings the same lots in each run, so a broken one can be found again by its
    // set number.
    std::mt19937 random(2017);
    std::string sets;
    for (int i = 0; i < kLots; ++i) sets += GeneratedBond(random);
    ConsolidatedPlan plan(sets);
    ASSERT_TRUE(plan.Planner.Shown.empty()) << plan.Planner.Shown[0].Text;

    Plan& household = plan.Household;
    for (const int s : household.SetLinesOf(Line::SpecificBonds)) {
        const auto life = [&](std::initializer_list<int> lines) {
            double total = 0;
            for (const int line : lines) {
                // The results of a lot are spread over several lines; the Dsi that its rows share
                // leads from one to the other.
                const int setLine = household.FindSetLine(line, household.SetLine(s).Dsi);
                for (int year = 1; year <= 10; ++year) {
                    total += household.GetSetLineValue(setLine, year);
                }
            }
            return total;
        };
        // The kind of bond decides which line gets the interest, so the four are added and the
        // balance holds for each kind.
        const double interest = life({Line::TaxableInterestCash, Line::FederalTaxFreeInterestCash,
                                      Line::StateTaxFreeInterestCash, Line::TaxFreeInterestCash});
        const double discount =
            life({Line::TaxableInterestNoncash, Line::FederalTaxFreeInterestNoncash,
                  Line::StateTaxFreeInterestNoncash, Line::TaxFreeInterestNoncash});
        // This counts the coupons in full: premium written off and accrued interest paid at the
        // purchase come back as CashReceived, not as interest. In the table, the first coupon of
        // 250 on the bonds bought in February splits into 125 and 125.
        const double received = interest + life({Line::CashReceived, Line::SaleOfAssets});
        // A lot without any results would pass the balance below as 0 = 0.
        ASSERT_GT(received, 0);
        // For the bonds without coupons in the table: 3,860.87 of discount earned equals 10,000
        // received less 6,139.13 paid.
        ASSERT_NEAR(interest + discount + life({Line::LongTermGain}),
                    received - life({Line::PurchaseOfAssets}), 0.05)
            << "set " << household.SetLine(s).Dsi;
    }
}

// --- Cash management ----------------------------------------------------------------------------

// Raises money in two years, takes half of it back, and computes again without asking for any.
TEST(BondLots, RaiseTheCashThatIsAskedFor) {
    // The second lot has a premium written off by its yield and a planned sale in 2022, index 3,
    // the same year in which cash is first raised.
    for (const char* entries :
         {"|35|Purchase Price (% of Face)|95\n|35|Coupon Rate|5\n|35|Maturity Date|11/15/2035\n",
          "|35|Purchase Price (% of Face)|108\n|35|Coupon Rate|7\n|35|Maturity Date|1/1/2031\n"
          "|258|Premium Method (Code)|1\n|255|1st Sale: Date|9/1/2022\n"
          "|255|1st Sale: Bonds Sold|20\n"}) {
        SCOPED_TRACE(entries);
        ConsolidatedPlan plan(std::string("35|Bonds\n|35|Number of Bonds|100\n") + entries);
        LoadedSet set = plan.Opened(Line::SpecificBonds);
        // No year has the index -1, so this computes the lot with nothing asked for. That is the
        // base for the comparisons below, and it shows that the routine called by hand agrees with
        // the plan's own result.
        RaiseCash(set, ProjectBondHolding, -1, 0);
        const Grid<double> untouched = set.ConsolidatedValues;
        EXPECT_EQ(untouched(0, 3), plan.Household.GetLineValue(Line::SpecificBondValue, 3));
        const double before3 = NetCash(set, 3);

        RaiseCash(set, ProjectBondHolding, 3, 10000);
        EXPECT_NEAR(NetCash(set, 3), before3 + 10000, 1e-6);
        // Read after the first withdrawal, because the bonds sold in year 3 no longer pay coupons
        // in year 5.
        const double before5 = NetCash(set, 5);
        RaiseCash(set, ProjectBondHolding, 5, 7000);
        // RaiseCash clears the results except the row kTaken, so the 10,000 of year 3 last only if
        // the routine raises them again from that row.
        EXPECT_NEAR(NetCash(set, 3), before3 + 10000, 1e-6) << "the first withdrawal stays";
        EXPECT_NEAR(NetCash(set, 5), before5 + 7000, 1e-6);

        const Grid<double> raised = set.ConsolidatedValues;
        // With no new demand, what was carried over in the row kTaken has to lead to exactly the
        // same results.
        RaiseCash(set, ProjectBondHolding, -1, 0);
        EXPECT_EQ(set.ConsolidatedValues, raised);

        // A negative amount gives cash back: of the 7,000 taken, 3,500 stay.
        RaiseCash(set, ProjectBondHolding, 5, -3500);
        EXPECT_NEAR(NetCash(set, 5), before5 + 3500, 1e-6);
        // More is given back here than was taken. The excess must not buy bonds: the lot has to
        // end as if no cash had been raised.
        RaiseCash(set, ProjectBondHolding, 5, -50000);
        RaiseCash(set, ProjectBondHolding, 3, -50000);
        EXPECT_EQ(set.ConsolidatedValues, untouched);

        // A demand far above the worth of the lot has to end at zero, not at a negative holding.
        RaiseCash(set, ProjectBondHolding, 3, 1e9);
        EXPECT_NEAR(set.ConsolidatedValues(0, 3), 0, 1e-6) << "all is sold";
    }
}

TEST(BondLots, RaiseNothingFromBondsThatLeaveInTheYear) {
    ConsolidatedPlan plan(
        "35|Bonds\n|35|Number of Bonds|10\n|35|Purchase Price (% of Face)|100\n"
        "|35|Coupon Rate|5\n|35|Maturity Date|11/15/2024\n"
        "|255|1st Sale: Date|9/1/2022\n|255|1st Sale: Bonds Sold|4\n");
    LoadedSet set = plan.Opened(Line::SpecificBonds);
    RaiseCash(set, ProjectBondHolding, 3, 100000);
    // Ten bonds of 1,000 less the four of the planned sale leave 6,000 to raise, although 100,000
    // are asked for.
    EXPECT_NEAR(set.ConsolidatedValues(kTaken, 3), 6000, 1) << "four are sold in September";
    // Giving it all back restores the six bonds. Without this step year 5 would raise nothing
    // merely because nothing is left.
    RaiseCash(set, ProjectBondHolding, 3, -100000);
    RaiseCash(set, ProjectBondHolding, 5, 1000);
    EXPECT_EQ(set.ConsolidatedValues(kTaken, 5), 0) << "they mature in November";
}

// Bought at 99 with a yield that makes them worth their face value.
TEST(BondLots, CostHeirsWhatTheyAreWorth) {
    // The text ends open, and the loop adds the owner code. With a yield equal to the coupon the
    // lot is worth 100,000 against a cost of 99,000, so a gain of 1,000 waits until it matures at
    // the end of 2021.
    const std::string sets = Couple +
                             "|24|Year of Client's Death|2019\n35|Bonds\n|35|Number of Bonds|100\n"
                             "|35|Purchase Price (% of Face)|99\n|35|Coupon Rate|5\n"
                             "|35|Yield|5\n|35|Maturity Date|12/31/2021\n"
                             "|300|Owner (Code)|";
    // With code 8 the death lifts the whole cost to 100,000 and no gain is left. With code 2 half
    // of the lot is lifted, to 99,500 in all, which leaves 500. With code 1 the cost stays at
    // 99,000.
    const std::pair<const char*, double> gains[] = {{"8", 0}, {"2", 500}, {"1", 1000}};
    for (const auto& [owner, gain] : gains) {
        ComputedPlan plan(sets + owner + "\n");
        // Before the switch to the death the gain is 1,000 for each code, so the differences below
        // come from the death.
        EXPECT_NEAR(plan.At(Line::LongTermGain, 5), 1000, 0.01);
        plan.Results.SelectAlternative(Profile::ClientDeath);
        EXPECT_NEAR(plan.At(Line::LongTermGain, 5), gain, 0.01) << owner;
    }
}

}  // namespace
}  // namespace zintra
