#include "core/filing_status.h"

#include <algorithm>

#include "platform/text.h"

namespace zintra {

FilingStatus StatusOfEntry(std::string_view entry) {
    if (entry.starts_with('$')) entry.remove_prefix(1);
    const char letter = entry.empty() ? ' ' : UpperCase(entry.front());
    const auto* const found =
        std::ranges::find(FilingStatusNames, letter, &FilingStatusName::Letter);
    return found == FilingStatusNames.end()
               ? FilingStatus::Single
               : static_cast<FilingStatus>(found - FilingStatusNames.begin());
}

}  // namespace zintra
