/*
 * Takes an extension for a type only when it is a point with three letters or one of four longer
 * ones: "a.XLS" gives ".xls", "a.mp3" nothing.
 */
#include "platform/file_type.h"

#include <algorithm>
#include <array>

#include "platform/text.h"

namespace zintra {

std::string FileType(const Path& file) {
    constexpr std::array<std::string_view, 4> kLonger = {".xlsx", ".docx", ".html", ".jpeg"};
    const std::string type = LowerCase(file.extension().string());
    const bool isUsual =
        type.size() == 4 && type.find_first_not_of("abcdefghijklmnopqrstuvwxyz", 1) == type.npos;
    return isUsual || std::ranges::find(kLonger, type) != kLonger.end() ? type : "";
}

}  // namespace zintra
