#include "reports/report_text.h"

#include <algorithm>
#include <set>

#include "platform/text.h"

namespace zintra {

std::string ReportText::Content() const {
    std::string content;
    for (const std::string& row : Rows) content.append(row).append(CrLf);
    return content;
}

int ReportText::ColumnCount() const {
    std::set<int> titles;
    for (const RowFormatTag& tag : ReportRowFormats) {
        if (tag.Tag == RowTag::Title) titles.insert(tag.Row);
    }
    int count = 2;
    for (int row = 1; row <= static_cast<int>(Rows.size()); ++row) {
        if (titles.contains(row)) continue;
        const std::string& text = Rows[static_cast<std::size_t>(row - 1)];
        const std::size_t end = text.find_last_not_of(TabChar) + 1;
        const auto tabs = std::count(text.begin(), text.begin() + static_cast<long>(end), TabChar);
        count = std::max(count, static_cast<int>(tabs) + 1);
    }
    return count;
}

}  // namespace zintra
