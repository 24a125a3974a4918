/*
 * Drops a leading UTF-8 mark and converts the text, or keeps the bytes as they are where
 * conversion gives nothing.
 */
#include "platform/editor_text.h"

#include "platform/text.h"

namespace zintra {

std::string TextFromEditor(std::string content) {
    constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
    if (content.starts_with(kUtf8Mark)) content.erase(0, kUtf8Mark.size());
    return TextFromUtf8(content).value_or(content);
}

}  // namespace zintra
