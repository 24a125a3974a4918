// Tables of law: which row holds in a year, whose column, and how amounts grow after the last row.
#include "core/tables/year_tables.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/plan.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using enum FilingStatus;

const std::string kContent =
    "table\trates\n"
    "from_year\trate\tover_single\tover_joint\n"
    "1990\t5\t0\t0\n"
    "2010\t5\t0\t0\n"
    "2010\t7\t1000\t\n"
    "2010\t9\t3020\t6000\n"
    "prices_of\t\t2013\t2013\n"
    "round_to\t\t50\t100\n"
    "rounding\t\t\tnearest\n"
    "table\tsteps\n"
    "from_year\tamount\n"
    "2000\t10\n"
    "2012\t100\n"
    "2016\t200\n"
    "prices_of\t2013\n"
    "grows_from\t2012\n"
    "table\tamounts\n"
    "from_year\tcredit\tcredit_joint\tlimit\n"
    "2000\t10\t25\tunlimited\n"
    "2005\t12\t\t80\n"
    "end\n";

struct YearTablesTest : testing::Test {
    TestStation Station;
    YearTables Tables{kContent};
    IndexTable Prices = Station.BuiltInIndex;

    LawTable In(const char* table, int year) { return {Tables.Find(table), Prices, 0, year}; }
};

TEST_F(YearTablesTest, ARowHoldsUntilTheNextOne) {
    EXPECT_EQ(In("amounts", 1990).Amount("credit"), 10);  // the first one also before
    EXPECT_EQ(In("amounts", 2004).Amount("credit"), 10);
    EXPECT_EQ(In("amounts", 2050).Amount("credit"), 12);
    EXPECT_GT(In("amounts", 2004).Amount("limit"), 1e300);
    EXPECT_EQ(In("rates", 2009).Rates().Tax(10000), 500);
}

TEST_F(YearTablesTest, AStatusTakesItsColumnOrTheNearest) {
    const LawTable amounts = In("amounts", 2000);
    EXPECT_EQ(amounts.Amount("credit", QualifyingWidow), 25);
    EXPECT_EQ(amounts.Amount("credit", HeadOfHousehold), 10);
    EXPECT_EQ(In("amounts", 2005).Amount("credit", Joint), 0);  // an empty field

    const LawTable rates = In("rates", 2010);
    EXPECT_DOUBLE_EQ(rates.Rates(MarriedSeparate).Tax(4020), 50 + 141.4 + 90);
    EXPECT_DOUBLE_EQ(rates.Rates(Joint).Tax(7000), 300 + 90);  // has no second bracket
    EXPECT_EQ(rates.AmountFor(1000, "rate"), 5);
    EXPECT_EQ(rates.AmountFor(1001, "rate"), 7);
    EXPECT_EQ(rates.AmountFor(-5, "rate"), 5);
    EXPECT_EQ(rates.AmountFor(5000, "rate", Joint), 5);
}

TEST_F(YearTablesTest, WhatTheLastRowsSayGrowsWithPrices) {
    for (const int year : {2013, 2014, 2015}) Prices.SetFactor(IndexSeries::From1983, 0, year, 2);
    Prices.SetFactor(IndexSeries::From1983, 0, 2015, 2.2);
    EXPECT_EQ(In("rates", 2015).AmountFor(3021, "over"), 3020);  // not even rounded
    EXPECT_EQ(In("rates", 2016).AmountFor(1101, "over"), 1100);
    EXPECT_EQ(In("rates", 2016).AmountFor(9000, "over"), 3300);         // 3322 down to 50
    EXPECT_EQ(In("rates", 2016).AmountFor(9000, "over", Joint), 6600);  // to the nearest 100
    EXPECT_EQ(In("rates", 2016).AmountFor(9000, "rate"), 9);
    Prices.SetFactor(IndexSeries::From1983, 0, 2014, 2.1);
    EXPECT_EQ(In("steps", 2011).Amount("amount"), 10);
    EXPECT_EQ(In("steps", 2015).Amount("amount"), 105);
    EXPECT_EQ(In("steps", 2016).Amount("amount"), 220);
}

TEST_F(YearTablesTest, DamageIsNamed) {
    EXPECT_THROW(Tables.Find("rate"), RuntimeError);
    EXPECT_THROW(In("amounts", 2000).Amount("cred"), RuntimeError);
    for (std::size_t length = 0; length < kContent.size() - 2; ++length) {
        EXPECT_THROW(YearTables(kContent.substr(0, length)), RuntimeError) << length;
    }
    const struct {
        const char* Row;
        const char* Problem;
    } rows[] = {{"2000\t1", "fields"},
                {"1980\t1\t1\t1", "don't rise"},
                {"2006\t1x\t1\t1", "isn't a number"},
                {"series\t1822\t\t", "no series"},
                {"round_to\t0\t\t", "rounded to 0"}};
    for (const auto& [row, problem] : rows) {
        std::string content = kContent;
        content.insert(content.size() - 4, std::string(row) + '\n');
        try {
            YearTables tables(content);
            ADD_FAILURE() << row;
        } catch (const RuntimeError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(problem));
            EXPECT_THAT(error.what(), testing::HasSubstr("amounts"));
            EXPECT_THAT(error.what(), testing::HasSubstr("LAW.QVN"));
        }
    }
}

}  // namespace
}  // namespace zintra
