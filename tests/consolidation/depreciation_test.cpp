/*
 * Checks the depreciation of single assets: the yearly schedule, the year of sale, the percentages
 * built by rule, the minimum tax and the split of a gain. Asset makes a plain asset, and Sold and
 * MidQuarter return changed copies, so a case can nest them into one expression. The fixture
 * passes the result to ComputeAssetDepreciation together with the tables of its station. Expected
 * amounts are mostly whole dollars compared exactly, so a change in how the code rounds shows up
 * here.
 */
#include "consolidation/depreciation.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::DoubleNear;
using testing::ElementsAreArray;
using testing::Pointwise;

// GoogleTest builds a new fixture for each test, so the station and its tables aren't shared
// between tests.
class DepreciationTest : public testing::Test {
  protected:
    AssetDepreciation Compute(const DepreciableAsset& asset) {
        return ComputeAssetDepreciation(asset, Station.Depreciation);
    }
    TestStation Station;
};

// Fields not set here keep the defaults of DepreciableAsset. Tests that name no sale and no
// election rely on these defaults.
DepreciableAsset Asset(int method, double cost, int year, int month) {
    DepreciableAsset asset;
    asset.Method = method;
    asset.Cost = cost;
    asset.ServiceYear = year;
    asset.ServiceMonth = month;
    return asset;
}
// Takes the asset by value, so one constant asset can be sold on several terms without changing
// it. Price and basis can be left out where a test looks only at the schedule.
DepreciableAsset Sold(DepreciableAsset asset, int year, int month, double price = 0,
                      double basis = 0) {
    asset.SaleYear = year;
    asset.SaleMonth = month;
    asset.SalePrice = price;
    asset.BasisSold = basis;
    return asset;
}
DepreciableAsset MidQuarter(DepreciableAsset asset) {
    asset.SpecialConvention = true;
    return asset;
}

// Codes for the method of an asset. The bare 2, 8, 14 and 20 passed to Asset in the cases are
// codes of the same kind.
constexpr int Equipment5 = 13;
constexpr int Residential = 18;

TEST_F(DepreciationTest, FollowsThePublishedTables) {
    struct Case {
        const char* Source;
        DepreciableAsset Asset;
        // Only the start of the schedule; the length and the sum cover the years after it.
        std::vector<double> FirstYears;
        // Calendar years with depreciation, which can exceed the recovery period because the first
        // year is partial. Over 27.5 years, a home of January has 11.5 months in its first year
        // and is done in the 28th, while one of July has 5.5 months and needs a 29th.
        std::size_t Years;
    };
    const Case cases[] = {
        {"IRS Publication 946, table A-1, 5 years",
         Asset(Equipment5, 10000, 2017, 3),
         {2000, 3200, 1920, 1152, 1152, 576},
         6},
        {"IRS Publication 946, table A-1, 7 years",
         Asset(14, 10000, 2017, 3),
         {1429, 2449, 1749, 1249, 893, 892, 893, 446},
         8},
        {"IRS Publication 946, table A-5, 5 years, 4th quarter",
         MidQuarter(Asset(Equipment5, 10000, 2017, 12)),
         {500, 3800, 2280, 1368, 1094, 958},
         6},
        {"IRS Publication 946, table A-6, January",
         Asset(Residential, 100000, 2015, 1),
         {3485, 3636, 3636},
         28},
        {"IRS Publication 946, table A-6, July",
         Asset(Residential, 100000, 2017, 7),
         {1667, 3636, 3636},
         29},
        {"IRS Publication 946, table A-7a, April", Asset(20, 100000, 2017, 4), {1819, 2564}, 40},
        {"IRS Publication 534, 5-year property",
         Asset(2, 10000, 1984, 8),
         {1500, 2200, 2100, 2100, 2100},
         5},
        {"program help, Rental Home", Asset(Residential, 200000, 2015, 1), {6970, 7272, 7272}, 28},
    };
    for (const Case& c : cases) {
        const std::vector<double> schedule = Compute(c.Asset).Regular;
        // Must stop the test on a mismatch, since the next check takes as many elements from the
        // schedule as the case lists and would run past the end of a shorter one.
        ASSERT_EQ(schedule.size(), c.Years) << c.Source;
        EXPECT_THAT(std::vector(schedule.begin(), schedule.begin() + c.FirstYears.size()),
                    ElementsAreArray(c.FirstYears))
            << c.Source;
        // Rounding in single years must even out over the whole life. For 7 years, 1429 + 2449 +
        // 1749 + 1249 + 893 + 892 + 893 + 446 is exactly 10000.
        EXPECT_EQ(std::accumulate(schedule.begin(), schedule.end(), 0.0), c.Asset.Cost) << c.Source;
    }
}

TEST_F(DepreciationTest, ProratesTheYearOfSale) {
    struct Case {
        const char* Source;
        DepreciableAsset Asset;
        // The whole schedule, so a year too many after the sale fails as well. The last amount is
        // the full year's times the share held: 1920 / 2 = 960, 2280 * 0.375 = 855, and 3636 * 2.5
        // / 12 = 757.5, rounded to 758. The recovery's own last year, 576, isn't halved again.
        // Where the year of sale gets nothing, the list ends the year before, but an asset bought
        // and sold in one year still has one entry of 0.
        std::vector<double> Years;
    };
    const Case cases[] = {
        {"IRS Publication 946, half-year convention: half of the year",
         Sold(Asset(Equipment5, 10000, 2017, 3), 2019, 11),
         {2000, 3200, 960}},
        {"the last full year",
         Sold(Asset(Equipment5, 10000, 2017, 3), 2021, 2),
         {2000, 3200, 1920, 1152, 576}},
        {"the year in which recovery ends anyway",
         Sold(Asset(Equipment5, 10000, 2017, 3), 2022, 2),
         {2000, 3200, 1920, 1152, 1152, 576}},
        {"IRS Publication 946, mid-quarter convention: 37.5 percent for a sale in June",
         Sold(MidQuarter(Asset(Equipment5, 10000, 2017, 12)), 2019, 6),
         {500, 3800, 855}},
        {"IRS Publication 946, mid-month convention: 2.5 months for a sale in March",
         Sold(Asset(Residential, 100000, 2017, 7), 2020, 3),
         {1667, 3636, 3636, 758}},
        {"IRS Publication 534: none for equipment in the year of sale",
         Sold(Asset(2, 10000, 1984, 8), 1986, 12),
         {1500, 2200}},
        {"bought and sold in one year", Sold(Asset(Equipment5, 10000, 2017, 3), 2017, 9), {0}},
    };
    for (const Case& c : cases) {
        EXPECT_THAT(Compute(c.Asset).Regular, ElementsAreArray(c.Years)) << c.Source;
    }
    // A sale before the asset was in service is none.
    const auto kept = Compute(Sold(Asset(Equipment5, 10000, 2017, 3), 2017, 2, 9000, 10000));
    // Sold in February but in service from March: the schedule runs its full six years, and the
    // price and basis passed in produce no gain.
    EXPECT_EQ(kept.Regular.size(), 6U);
    EXPECT_EQ(kept.Gain, 0);
}

TEST_F(DepreciationTest, BuildsWhatIsNotPublishedByTheSameRule) {
    struct Case {
        RecoveryRule Rule;
        // The part of a full year that the first year gets: 0.5 for the half-year convention,
        // 0.125 for 1.5 months in the fourth quarter, and for the mid-month convention 11.5 / 12
        // in January down to 0.5 / 12 in December.
        double FirstYearShare;
    };
    const Case cases[] = {
        {{3, 2, 31}, 0.5},       {{5, 2, 31}, 0.5},          {{10, 2, 31}, 0.5},
        {{20, 1.5, 31}, 0.5},    {{7, 2, 35}, 0.125},        {{5, 1, 38}, 0.5},
        {{12.5, 1.5, 44}, 0.5},  {{27.5, 1, 36}, 11.5 / 12}, {{27.5, 1, 36}, 0.5 / 12},
        {{39, 1, 49}, 8.5 / 12}, {{31.5, 1, 37}, 4.5 / 12},
    };
    for (const Case& c : cases) {
        const auto published = Station.Depreciation.Percentages(c.Rule, c.FirstYearShare);
        ASSERT_FALSE(published.empty()) << c.Rule.Table;
        // Published percentages are rounded, so the built ones are allowed to be off by one in the
        // second decimal; the extra 0.001 keeps binary rounding from failing such a case.
        // Pointwise also requires both tables to have the same length.
        EXPECT_THAT(BuildDecliningBalanceTable(c.Rule, c.FirstYearShare),
                    Pointwise(DoubleNear(0.011), published))
            << c.Rule.Table << ", " << c.Rule.Period << " years";
    }
    // An entered period of 14.5 years has no published straight line for older buildings.
    DepreciableAsset building = Asset(8, 145000, 1984, 1);
    building.Election = DepreciationElection::StraightLine;
    building.RecoveryPeriod = 14.5;
    // Index 1 is the second year, the first full one: 145000 / 14.5 = 10000.
    EXPECT_EQ(Compute(building).Regular[1], 10000);
    building.RecoveryPeriod = 1e6;
    EXPECT_THROW(Compute(building), RuntimeError);
}

// The second year of an asset, by regular and by minimum tax (Internal Revenue Code, sections
// 168(g) and 56(a)(1)).
TEST_F(DepreciationTest, DiffersForTheMinimumTaxWhereTheLawSaysSo) {
    using enum DepreciationElection;
    struct Case {
        const char* Name;
        DepreciableAsset Asset;
        DepreciationElection Election;
        // A period of 0 means that none was entered; only the last case enters one, and its 10000
        // / 8 gives 1250.
        double Period;
        double Regular;
        // Before 1999 buildings take 40 years here, 100000 / 40 = 2500. Equipment declines at 150
        // percent: 1500 in the first year, then 30 percent of the remaining 8500, which is 2550.
        double MinimumTax;
    };
    const Case cases[] = {
        {"a home from before 1999", Asset(Residential, 100000, 1998, 1), None, 0, 3636, 2500},
        {"a home of 1999", Asset(Residential, 100000, 1999, 1), None, 0, 3636, 3636},
        {"an office from before 1999", Asset(20, 100000, 1998, 1), None, 0, 2564, 2500},
        {"equipment", Asset(Equipment5, 10000, 2017, 3), None, 0, 3200, 2550},
        {"straight line", Asset(Equipment5, 10000, 2017, 3), StraightLine, 0, 2000, 2000},
        {"the alternative system is a straight line too", Asset(Equipment5, 10000, 2017, 3),
         AlternativeSystem, 8, 1250, 1250},
    };
    // Copies each case, because the election and the period are written into its asset before the
    // computation.
    for (Case c : cases) {
        c.Asset.Election = c.Election;
        c.Asset.RecoveryPeriod = c.Period;
        const AssetDepreciation result = Compute(c.Asset);
        EXPECT_EQ(result.Regular[1], c.Regular) << c.Name;
        EXPECT_EQ(result.MinimumTax[1], c.MinimumTax) << c.Name;
    }
}

TEST_F(DepreciationTest, SplitsTheGainOfASale) {
    struct Case {
        const char* Name;
        DepreciableAsset Asset;
        // The part of the gain that only takes back depreciation. The equipment stands at 10000 -
        // 6160 = 3840 when sold: for 12000 the gain of 8160 splits into 6160 and 2000, for 9000
        // the whole 5160 is recapture, and for 3000 there is a loss of 840 and no recapture.
        double Recapture;
        double Gain;
        // Less depreciation under the minimum tax leaves a higher basis and so a smaller gain:
        // 4943 - 6160 = -1217, whatever the price.
        double AmtDifference;
    };
    // Depreciation until the sale: equipment 6,160 (minimum tax 4,943), residential 9,697,
    // an 18-year building of 1984 24,000 of accelerated and 15,000 of straight line depreciation.
    const DepreciableAsset equipment = Asset(Equipment5, 10000, 2017, 3);
    // The basis sold, 120000, exceeds the cost of 100000 by the land, which isn't depreciated. The
    // gain is 150000 - 120000 + 9697 = 39697.
    const DepreciableAsset home = Asset(Residential, 100000, 2017, 7);
    const Case cases[] = {
        {"equipment above cost", Sold(equipment, 2019, 6, 12000, 10000), 6160, 2000, -1217},
        {"equipment below cost", Sold(equipment, 2019, 6, 9000, 10000), 5160, 0, -1217},
        {"equipment with a loss", Sold(equipment, 2019, 6, 3000, 10000), 0, -840, -1217},
        {"residential with its land", Sold(home, 2020, 3, 150000, 120000), 0, 39697, 0},
    };
    for (const Case& c : cases) {
        const AssetDepreciation result = Compute(c.Asset);
        EXPECT_EQ(result.Recapture, c.Recapture) << c.Name;
        EXPECT_EQ(result.Gain, c.Gain) << c.Name;
        EXPECT_EQ(result.GainAmt - result.Gain, c.AmtDifference) << c.Name;
    }
    // Before 1999 the minimum tax writes a building off over 40 years: 31 of them until the sale.
    const AssetDepreciation old =
        Compute(Sold(Asset(Residential, 200000, 1988, 6), 2019, 6, 500000, 250000));
    // After 27.5 years the regular depreciation has reached the full cost, while 31 years at
    // 200000 / 40 = 5000 make 155000.
    EXPECT_EQ(old.GainFromDepreciation, 200000);
    EXPECT_EQ(old.GainFromDepreciationAmt, 155000);
}

// What older buildings had beyond the straight line is income, the rest of the gain stays a gain.
TEST_F(DepreciationTest, RecapturesTheExcessOfOlderBuildings) {
    const DepreciableAsset sold = Sold(Asset(8, 100000, 1984, 7), 1988, 1, 130000, 100000);
    const AssetDepreciation result = Compute(sold);
    const double total = std::accumulate(result.Regular.begin(), result.Regular.end(), 0.0);
    const double straight =
        std::accumulate(result.MinimumTax.begin(), result.MinimumTax.end(), 0.0);
    // Guards the next check, which would prove little if there were no excess to recapture.
    EXPECT_GT(total, straight);
    EXPECT_EQ(result.Recapture, total - straight);
    EXPECT_EQ(result.Recapture + result.Gain, 30000 + total);
    // Regular tax moves the excess out of the gain and the minimum tax never deducted it, so both
    // end at 30000 plus the straight line.
    EXPECT_EQ(result.GainAmt, result.Gain);
}

TEST_F(DepreciationTest, RefusesADamagedTable) {
    std::string file = Station.Disk.ReadProgramFile("KT701.QVN");
    EXPECT_THROW(DepreciationTables(file.substr(0, 300)), RuntimeError);
    // A single missing byte at the end must be noticed too, not just a file cut off near its
    // start.
    EXPECT_THROW(DepreciationTables(file.substr(0, file.size() - 1)), RuntimeError);
    file[3] = '\x7F';  // the first table lies far behind the end
    // Braces are needed: with parentheses this statement would declare a new variable called file
    // instead of reading the damaged text.
    EXPECT_THROW(DepreciationTables{file}, RuntimeError);
}

}  // namespace
}  // namespace zintra
