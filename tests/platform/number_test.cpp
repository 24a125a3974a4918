/*
 * Checks the conversions between text, floating-point and whole numbers, mostly through tables of
 * inputs and exact results. Reading is lenient and holds oversized numbers at the limit, while
 * rounding to a whole number throws an overflow error instead.
 */
#include "platform/number.h"

#include <gtest/gtest.h>

#include <limits>

#include "platform/error.h"

namespace zintra {
namespace {

// Blanks are skipped even after the sign or between digits, so "12 345" gives 12345, but a comma
// ends the number and "1,234" gives 1. Text without a leading number gives 0.
TEST(Number, ReadsTheNumberThatATextBeginsWith) {
    const struct {
        const char* Text;
        double Value;
    } cases[] = {
        {"", 0},          {"abc", 0},       {"12", 12},     {"  -3.5 % of pay", -3.5},
        {"+7", 7},        {"+-7", 0},       {".5", 0.5},    {"-.25x", -0.25},
        {"5.", 5},        {"1.2.3", 1.2},   {"1,234", 1},   {"12 345", 12345},
        {"1E3", 1000},    {"2e", 2},        {"2 euros", 2}, {"inf", 0},
        {"nan", 0},       {"-infinity", 0}, {"1e-999", 0},  {"\t\n 8\r\n", 8},
        {"12/31/99", 12}, {"$5", 0},        {"0x1F", 0},    {"- 4", -4},
    };
    for (const auto& c : cases) EXPECT_EQ(LeadingNumber(c.Text), c.Value) << '"' << c.Text << '"';
    EXPECT_EQ(LeadingNumber("1e999"), std::numeric_limits<double>::max());
    EXPECT_EQ(LeadingWhole("-1e999 days"), INT32_MIN);
    EXPECT_EQ(LeadingWhole("12345678901"), INT32_MAX);
    EXPECT_EQ(LeadingWhole(" 2.5"), 2);
}

// The two roundings part only at halves: 2.5 goes to 2 or 3, while -2.5 goes to -2 both ways,
// because up means towards the larger number.
TEST(Number, RoundsHalvesToTheEvenNeighbourOrUp) {
    const struct {
        double Value;
        int Even;
        double Up;
    } cases[] = {{0.5, 0, 1}, {1.5, 2, 2}, {2.5, 2, 3}, {-0.5, 0, 0}, {-2.5, -2, -2}, {2.4, 2, 2}};
    for (const auto& c : cases) {
        EXPECT_EQ(RoundToInt(c.Value), c.Even) << c.Value;
        EXPECT_EQ(RoundHalfUp(c.Value), c.Up) << c.Value;
    }
}

TEST(Number, RefusesWhatAWholeNumberCannotHold) {
    // The limit applies after rounding, so a value slightly above the largest int still passes.
    EXPECT_EQ(RoundToInt(2147483647.4), 2147483647);
    EXPECT_EQ(RoundToInt16(-32768), -32768);
    const double bad[] = {2147483648.0, -1e300, std::numeric_limits<double>::quiet_NaN(),
                          std::numeric_limits<double>::infinity()};
    for (const double value : bad) {
        try {
            RoundToInt(value);
            // Reached only if the call above did not throw.
            ADD_FAILURE() << value;
        } catch (const RuntimeError& error) {
            EXPECT_EQ(error.Number(), ErrorNumber::Overflow);
        }
    }
    // The half goes to the even 32768, one more than 16 bits hold.
    EXPECT_THROW(RoundToInt16(32767.5), RuntimeError);
}

// The full text keeps up to 15 significant digits, which hides the binary error of 0.1 + 0.2. The
// short one keeps 7, so 1234567.891 becomes 1234568, and it leaves zero empty.
TEST(Number, WritesShortTexts) {
    const struct {
        double Value;
        const char* Full;
        const char* Short;
    } cases[] = {
        {0, "0", ""},
        {-0.0, "0", ""},
        {-2.5, "-2.5", "-2.5"},
        {0.1 + 0.2, "0.3", "0.3"},
        {100000, "100000", "100000"},
        {1234567.891, "1234567.891", "1234568"},
        {123456789012345, "123456789012345", "1.234568E+14"},
        {1e20, "1E+20", "1E+20"},
        {0.00001, "1E-05", "1E-05"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(DecimalText(c.Value), c.Full);
        EXPECT_EQ(NumberText(c.Value), c.Short);
    }
}

TEST(Number, CapsARatio) {
    // A zero divisor gives 0 rather than infinity.
    EXPECT_EQ(CappedRatio(5, 0), 0);
    EXPECT_EQ(CappedRatio(-1, 4), 0);
    EXPECT_EQ(CappedRatio(5, 4), 1);
    EXPECT_EQ(CappedRatio(2, 4), 0.5);
}

}  // namespace
}  // namespace zintra
