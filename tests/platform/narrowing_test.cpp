#include "platform/narrowing.h"

#include <gtest/gtest.h>

#include <cmath>

namespace zintra {
namespace {

// As near as wanted, or as near as numbers of this size stand.
TEST(Narrowing, EndsWhateverTheSize) {
    constexpr double kCent = 0.01;
    for (double end = 0.001; end < 1e300; end *= 47) {
        const auto [low, high] = Narrow({0, 8 * end}, kCent, [&](double x) { return x < end; });
        EXPECT_LT(low, end);
        EXPECT_GE(high, end);
        EXPECT_TRUE(high - low <= kCent || std::nextafter(low, high) == high) << end;
    }
}

}  // namespace
}  // namespace zintra
