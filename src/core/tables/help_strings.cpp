/*
 * Reads numbered strings into a sorted list, finds one by binary search and joins neighbours into
 * longer texts. A number without a string gives an empty text, which also ends a joined one.
 */
#include "core/tables/help_strings.h"

#include <algorithm>

#include "core/tables/shipped_file.h"
#include "platform/bytes.h"

namespace zintra {

HelpStrings::HelpStrings(std::string_view content) {
    ReadShippedFile("help text file (HELP.QVN)", [&] {
        ByteReader file(content);
        for (int count = file.Int16(); count > 0; --count) {
            const int number = file.Int16();
            // Numbers must rise strictly, without duplicates, or the binary search in Text could
            // miss entries.
            CheckContent(strings_.empty() || number > strings_.back().first,
                         "its numbers are out of order");
            strings_.emplace_back(number, file.CountedString());
        }
        CheckContent(file.Remaining() == 0, "it is too long");
    });
}

std::string_view HelpStrings::Text(int number) const {
    const auto found =
        std::lower_bound(strings_.begin(), strings_.end(), number,
                         [](const auto& entry, int key) { return entry.first < key; });
    if (found == strings_.end() || found->first != number) return {};
    return found->second;
}

std::string HelpStrings::LongText(int firstNumber) const {
    std::string text;
    // Ten numbers at most, the distance between two help indexes: index 1 takes 1000 to 1009,
    // index 2 starts at 1010.
    for (int number = firstNumber; number < firstNumber + 10 && !Text(number).empty(); ++number) {
        if (number > firstNumber) text += ' ';
        text += Text(number);
    }
    return text;
}

}  // namespace zintra
