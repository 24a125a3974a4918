// Entries that nobody would type: whatever they hold, they are taken or refused as a whole.
#include <gtest/gtest.h>

#include <cmath>

#include "entry/evaluation.h"
#include "tests/support/mutator.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

constexpr std::array<std::string_view, 16> kEntries{
    "1000",        "%3",        "$12.5",     "=",        "2*(3+4)/5-6",  ">-100",
    "<50+@2",      "?26:3",     "#157*1.02", "?157",     "\\ 2020 26:1", "%?76",
    "%(?163/100)", "((1))*-.5", "6/14/1975", "0.2*X+Y-Z"};

TEST(EntryFuzz, AnEntryIsTakenOrRefusedAsAWhole) {
    TestStation station;
    Plan plan(station);
    plan.ResetPlan(20);
    Mutator mutator(20170314);
    const auto pick = [&] { return std::string(kEntries[mutator.Below(kEntries.size())]); };
    constexpr std::array kSetTypes{Line::BankAccounts, Line::TaxFilingStatus, Line::Food,
                                   Line::StocksMutualFunds, Line::Ira};
    for (int i = 0; i < 20000; ++i) {
        LoadedSet set(plan);
        set.Open(kSetTypes[mutator.Below(kSetTypes.size())], static_cast<int>(mutator.Below(4)));
        int item = 0;
        do item = static_cast<int>(mutator.Below(ItemCount));
        while (set.ItemLayout[item].Line == 0);
        const std::string texts = set.ItemTexts[item];
        const Grid<double> values = set.ItemValues;

        const std::string entry = mutator.Below(3) == 0
                                      ? pick()
                                      : mutator.Damage(pick() + (i % 2 == 0 ? "+" : "") + pick());
        const int row = static_cast<int>(mutator.Below(24)) - 1;
        const EntryResult result = EnterItemText(set, item, row, entry);
        if (!result.Accepted) {
            ASSERT_FALSE(result.Problem.empty()) << entry;
            ASSERT_EQ(set.ItemTexts[item], texts) << entry;
            ASSERT_EQ(set.ItemValues, values) << entry;
            continue;
        }
        for (const double value : set.ItemValues.Row(item))
            ASSERT_TRUE(std::isfinite(value)) << entry;
        if (mutator.Below(4) == 0) set.StoreItems(true);
        if (mutator.Below(100) == 0) ReevaluateAllEntries(plan);
    }
}

}  // namespace
}  // namespace zintra
