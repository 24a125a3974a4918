/*
 * Cuts texts out of fixed records by position: record 3 starts at byte 160, and a shorter last
 * record still counts.
 */
#include "core/tables/menu_texts.h"

#include "platform/text.h"

namespace zintra {

std::string_view MenuTexts::Text(int record) const {
    if (record < 1) return {};
    const std::size_t start = static_cast<std::size_t>(record - 1) * RecordLength;
    if (start >= content_.size()) return {};
    return Trim(std::string_view(content_).substr(start, RecordLength));
}

}  // namespace zintra
