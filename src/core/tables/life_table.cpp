/*
 * Loads counts of survivors by age and derives from them the years that one or two lives can
 * expect. The expectancies add up the chances of living 1, 2, 3 and more years, each a ratio of
 * two counts. Two lives are taken as independent of each other, and each may follow its own table.
 */
#include "core/tables/life_table.h"

#include <cmath>
#include <limits>

#include "core/tables/shipped_file.h"
#include "platform/bytes.h"
#include "platform/number.h"

namespace zintra {

namespace {

// The full years that are lived through and half of the last one, cut to tenths.
template <typename ChanceAfter>
double Expectancy(int age, ChanceAfter chanceAfter) {
    // Adding the chance of completing each year gives the expected full years. A sum of 12.34
    // becomes trunc(123.4 + 5) / 10 = 12.8.
    double years = 0;
    for (int k = 1; age + k <= LifeTable::LastCountedAge; ++k) years += chanceAfter(k);
    return std::trunc(10 * years + 5) / 10;
}

double ChanceToLive(const Life& life, int years) {
    return life.Table.SurvivalRatio(life.Age, life.Age + years);
}

}  // namespace

LifeTable::LifeTable(const std::string& file, std::string_view content) {
    ReadShippedFile("life table (" + file + ")", [&] {
        ByteReader table(content);
        // Starts at the largest double so that age 0 passes. Counts that never rise keep the
        // chances at 1 or below.
        double alive = std::numeric_limits<double>::max();
        for (std::size_t age = 0; age < survivors_.size() && table.Remaining() > 0; ++age) {
            survivors_[age] = table.Double();
            CheckContent(survivors_[age] >= 0 && survivors_[age] <= alive,
                         "survivors at age " + std::to_string(age) +
                             " are no part of those of the age before");
            alive = survivors_[age];
        }
        constexpr double kFew = 0.05;
        // Refuses a table that breaks off early, and an empty one, for which alive still has its
        // starting value.
        CheckContent(alive <= kFew * survivors_[0], "it ends before most have died");
    });
}

double LifeTable::SurvivalRatio(int fromAge, int toAge) const {
    // Without survivors at the first age there is nothing to divide by, so the chance is 0.
    if (fromAge > LastCountedAge || toAge > LastCountedAge || Survivors(fromAge) <= 0) return 0;
    return Survivors(toAge) / Survivors(fromAge);
}

double SingleLifeExpectancy(const Life& life) {
    return Expectancy(life.Age, [&](int years) { return ChanceToLive(life, years); });
}

double JointLifeExpectancy(const Life& first, const Life& second) {
    // Counting from the first age is enough: once either life passes the last counted age, the
    // product is 0.
    return Expectancy(first.Age, [&](int years) {
        return ChanceToLive(first, years) * ChanceToLive(second, years);
    });
}

double JointSurvivorExpectancy(const Life& first, const Life& second) {
    // Counts from the younger age, as the sum must go on after the older life has run out.
    return Expectancy(MinInt(first.Age, second.Age), [&](int years) {
        return 1 - (1 - ChanceToLive(first, years)) * (1 - ChanceToLive(second, years));
    });
}

}  // namespace zintra
