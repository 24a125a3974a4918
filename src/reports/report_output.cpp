#include "reports/report_output.h"

#include <utility>

#include "platform/text.h"
#include "reports/column_values.h"

namespace zintra {

void ReportOutput::RptNewLine() {
    text_.Rows.push_back(std::exchange(row_, {}));
}

void ReportOutput::WriteRow(std::string_view text) {
    RptWriteText(text);
    RptNewLine();
}

void ReportOutput::WriteColumnValue(double value, int decimals) {
    row_ += TabChar;
    row_ += ColumnValueText(value, decimals);
}

void ReportOutput::RptAddFormatTag(int row, int column, std::string_view tag) {
    text_.ReportRowFormats.push_back({row, column, std::string(TrimRight(tag.substr(0, 5)))});
}

void ReportOutput::StartPage() {
    if (!text_.Pages.empty()) RptAddFormatTag(1, RowTag::PageBreak);
    pageStart_ = OutputRow();
    text_.Pages.push_back({pageStart_, 0, 0, std::exchange(beginsTable_, false)});
}

void ReportOutput::EndPageHeading() {
    if (!text_.Pages.empty()) text_.Pages.back().HeadingLineCount = PageLineCount();
}

void ReportOutput::RptEndPage(std::span<const std::string> footnotes) {
    if (!row_.empty()) RptNewLine();
    if (PageLineCount() == 0) return;
    if (!footnotes.empty()) {
        RptNewLine();
        if (!text_.Pages.empty()) text_.Pages.back().FootnoteRow = OutputRow();
    }
    for (const std::string& line : footnotes) {
        RptWriteText("   " + line);
        RptNewLine();
    }
    RptNewLine();
    pageStart_ = OutputRow();
}

void ReportOutput::SetStyle(std::string_view styleCode, std::string_view formatName) {
    text_.StyleCode = styleCode;
    text_.FormatName = formatName;
}

ReportText ReportOutput::RptCloseOutput() {
    if (!row_.empty()) RptNewLine();
    return std::exchange(text_, {});
}

}  // namespace zintra
