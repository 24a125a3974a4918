#include "reports/column_values.h"

#include <gtest/gtest.h>

#include <vector>

namespace zintra {
namespace {

TEST(ColumnValues, FitIntoAColumn) {
    const struct {
        double Value;
        int Decimals;
        const char* Text;
    } cases[] = {
        {0, 0, "0"},
        {0, 2, "0.00"},
        {2.5, 0, "3"},
        {-2.5, 0, "-2"},
        {-234.6, 0, "-235"},
        {1234567, 0, "1,234,567"},
        {-99999999, 0, "-99,999,999"},
        {99999999.5, 0, "100,000T"},
        {-123456789, 0, "-123,457T"},
        {9999999999, 0, "10,000M"},  // one scale higher than its digits ask for
        {12345678901, 0, "12,346M"},
        {12345678901234, 0, "12,346B"},
        {1e17, 0, "**********"},
        {1e300, 0, "**********"},
        {0.125, 2, "0.13"},
        {-0.125, 2, "-0.13"},
        {0.05, 4, "0.0500"},
        {12345678.9, 2, "12345678.90"},
        {123456789, 2, "***********"},
        {-1e300, 2, "***********"},
    };
    for (const auto& [value, decimals, text] : cases) {
        EXPECT_EQ(ColumnValueText(value, decimals), text) << value;
    }
}

TEST(ColumnValues, RateOfReturnExplainsTheFinalValue) {
    const std::vector<double> oneYear{0};
    EXPECT_NEAR(SolveRateOfReturn(1000, 1100, oneYear), 0.1, 0.001);
    EXPECT_NEAR(SolveRateOfReturn(100000, 50000, oneYear), -0.5, 0.0001);
    EXPECT_EQ(SolveRateOfReturn(100, 100, oneYear), 0);
    EXPECT_EQ(SolveRateOfReturn(100, 10000, oneYear), 0) << "above 200 %";

    // 5,000 in the middle of each year, on 100,000 that stay: r = 0.05 x the root of (1 + r).
    EXPECT_NEAR(SolveRateOfReturn(100000, 100000, std::vector<double>(10, 5000)), 0.05127, 0.0001);
}

}  // namespace
}  // namespace zintra
