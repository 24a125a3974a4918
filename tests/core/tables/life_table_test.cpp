/*
 * Checks survivor tables and the life expectancies worked out from them, against published figures
 * and against small tables made here. A LifeTable holds how many are still alive at each age; an
 * expectancy adds up the shares that survive, plus half a year, and comes out in tenths.
 * TestStation supplies the two shipped tables, while the tables of three ages show the arithmetic
 * and the damage that the constructor refuses.
 */
#include "core/tables/life_table.h"

#include <gtest/gtest.h>

#include "platform/bytes.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// The expected return multiples that the income tax regulations publish (26 CFR 1.72-9).
TEST(LifeTables, GiveThePublishedMultiples) {
    const TestStation station;
    const LifeTable& lives = station.AnnuityLives;

    const struct {
        int Age;
        double Years;
    } ofOne[] = {{5, 76.6},  {10, 71.7}, {20, 61.9}, {30, 52.2}, {40, 42.5}, {50, 33.1},
                 {55, 28.6}, {60, 24.2}, {62, 22.5}, {65, 20.0}, {66, 19.2}, {68, 17.6},
                 {70, 16.0}, {75, 12.5}, {80, 9.5},  {85, 6.9},  {90, 5.0},  {95, 3.7},
                 {100, 2.7}, {105, 1.8}, {115, 0.5}};
    for (const auto& published : ofOne) {  // table V
        EXPECT_DOUBLE_EQ(SingleLifeExpectancy({lives, published.Age}), published.Years)
            << published.Age;
    }

    const struct {
        int First, Second;
        double Years;
    } ofTwo[] = {{65, 65, 25.0}, {70, 60, 26.2}, {70, 65, 23.1}, {70, 70, 20.6},
                 {71, 61, 25.3}, {75, 65, 21.8}, {80, 70, 17.6}, {85, 75, 13.8},
                 {90, 80, 10.5}, {95, 85, 7.8},  {100, 90, 5.7}};
    // For two people aged 65 the sum below is 20.0 + 20.0 - 25.0 = 15.0 years together. It needs
    // the tolerance because its terms are rounded to a tenth.
    for (const auto& published : ofTwo) {  // table VI
        const Life first{lives, published.First};
        const Life second{lives, published.Second};
        EXPECT_DOUBLE_EQ(JointSurvivorExpectancy(first, second), published.Years)
            << published.First << ' ' << published.Second;
        EXPECT_DOUBLE_EQ(JointSurvivorExpectancy(second, first), published.Years);
        // What one of them lives longer than the other is what both don't live together.
        EXPECT_NEAR(JointLifeExpectancy(first, second),
                    SingleLifeExpectancy(first) + SingleLifeExpectancy(second) - published.Years,
                    0.11);
    }
}

// Table 2000CM: of 100,000 persons born, 82,224 are alive at 65.
TEST(LifeTables, ValueEstatesByTheCensus) {
    const TestStation station;
    const LifeTable& lives = station.EstateLives;
    EXPECT_EQ(lives.Survivors(0), 100000);
    EXPECT_DOUBLE_EQ(lives.SurvivalRatio(0, 65), 0.82224);
    // Ages past the end of the table or below zero give a ratio of 0, not an error.
    EXPECT_EQ(lives.SurvivalRatio(50, 116), 0);
    EXPECT_EQ(lives.SurvivalRatio(-1, 20), 0);
}

TEST(LifeTables, MissingAgesHaveNoSurvivors) {
    ByteWriter file;
    for (const double survivors : {100.0, 80.0, 4.0}) file.Double(survivors);
    const LifeTable lives("A.LIV", file.Content());
    EXPECT_EQ(lives.SurvivalRatio(0, 2), 0.04);
    EXPECT_EQ(lives.SurvivalRatio(0, 3), 0);
    EXPECT_EQ(SingleLifeExpectancy({lives, 0}), 1.3);  // 0.8 + 0.04 and half a year
    // A table without entries counts as nobody alive. The survivor's expectancy is then that of
    // the other life, 1.3, and the joint one has just the half year left.
    const LifeTable nobody;
    EXPECT_EQ(JointSurvivorExpectancy({lives, 0}, {nobody, 0}), 1.3);
    EXPECT_EQ(JointLifeExpectancy({lives, 0}, {nobody, 0}), 0.5);
}

TEST(LifeTables, RefuseDamagedFiles) {
    ByteWriter file;
    for (const double survivors : {100.0, 80.0, 4.0}) file.Double(survivors);
    const std::string_view whole = file.Content();
    // Three doubles take 24 bytes, so 20 bytes cut the last one in half.
    EXPECT_THROW(LifeTable("A.LIV", whole.substr(0, 20)), RuntimeError);
    EXPECT_THROW(LifeTable("A.LIV", whole.substr(0, 16)), RuntimeError);  // 80 are alive
    // Neither can follow 4 survivors: a count can't be negative, and it can't rise with age.
    for (const double wrong : {-1.0, 5.0}) {
        ByteWriter damaged = file;
        damaged.Double(wrong);
        EXPECT_THROW(LifeTable("A.LIV", damaged.Content()), RuntimeError);
    }
}

}  // namespace
}  // namespace zintra
