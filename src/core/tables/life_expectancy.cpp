/*
 * Loads remaining years in hundredths, all ages of one person before those of the other, and adds
 * them to a present age.
 */
#include "core/tables/life_expectancy.h"

#include <algorithm>

#include "core/tables/shipped_file.h"
#include "platform/bytes.h"

namespace zintra {

LifeExpectancyTable::LifeExpectancyTable(std::string_view content) {
    ReadShippedFile("life expectancy file (KTLIFEXP.QVN)", [&] {
        ByteReader file(content);
        for (auto& ages : hundredths_) {
            for (int& remaining : ages) {
                remaining = file.Int16();
                CheckContent(remaining >= 0, "a life expectancy is negative");
            }
        }
        CheckContent(file.Remaining() == 0, "it is too long");
    });
}

int LifeExpectancyTable::ExpectedAge(Person person, int age) const {
    const auto& ages = hundredths_[static_cast<std::size_t>(person)];
    // Ages outside the table use its nearest entry, but the sum starts from the age itself.
    const int remaining = ages[static_cast<std::size_t>(std::clamp(age, 0, Ages - 1))];
    // Rounds to whole years: at 70, 1250 hundredths give 83 and 1249 give 82.
    return age + (remaining + 50) / 100;
}

}  // namespace zintra
