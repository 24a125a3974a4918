#include "core/set_line_index.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <tuple>

namespace zintra {
namespace {

// Removals close the gaps in chains of entries that share a place; a wrong step loses one.
TEST(SetLineIndex, AgreesWithAMapThroughManyChanges) {
    std::mt19937 random(7);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    SetLineIndex index;
    std::map<std::tuple<int, int, int>, int> expected;
    for (int step = 1; step <= 60'000; ++step) {
        const std::tuple key(below(6), 1 + below(12), 1 + below(120));
        const auto [profile, line, dsi] = key;
        const auto found = expected.find(key);
        ASSERT_EQ(index.Find(profile, line, dsi), found == expected.end() ? 0 : found->second);
        if (found == expected.end()) {
            index.Add(profile, line, dsi, step);
            expected[key] = step;
        } else {
            index.Remove(profile, line, dsi);
            expected.erase(found);
        }
    }
    for (const auto& [key, setLine] : expected) {
        EXPECT_EQ(index.Find(std::get<0>(key), std::get<1>(key), std::get<2>(key)), setLine);
    }
    EXPECT_EQ(index.Find(0, 1, 0), 0);
    EXPECT_EQ(index.Find(0, 1, SetLineIndex::LastDsi + 1), 0);
}

}  // namespace
}  // namespace zintra
