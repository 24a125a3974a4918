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

std::vector<ReportText> ReportText::Tables() const {
    std::vector<ReportText> tables;
    for (std::size_t i = 0; i < Pages.size(); ++i) {
        ReportPage page = Pages[i];
        if (tables.empty() || page.BeginsTable) {
            tables.emplace_back();
            tables.back().StyleCode = StyleCode;
            tables.back().FormatName = FormatName;
        }
        ReportText& table = tables.back();
        const bool isLast = i + 1 == Pages.size();
        const int first = i == 0 ? 1 : page.FirstRow;
        const int end = isLast ? static_cast<int>(Rows.size()) + 1 : Pages[i + 1].FirstRow;
        const int moved = static_cast<int>(table.Rows.size()) + 1 - first;
        table.Rows.insert(table.Rows.end(), Rows.begin() + first - 1, Rows.begin() + end - 1);
        for (RowFormatTag tag : ReportRowFormats) {
            if (tag.Row < first || tag.Row >= end) continue;
            tag.Row += moved;
            table.ReportRowFormats.push_back(tag);
        }
        page.FirstRow += moved;
        if (page.FootnoteRow != 0) page.FootnoteRow += moved;
        table.Pages.push_back(page);
    }
    return tables;
}

}  // namespace zintra
