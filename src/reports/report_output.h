// Writes a report row by row. Every report goes through these operations, whatever makes it.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "reports/report_text.h"

namespace zintra {

class ReportOutput {
  public:
    // The number of the row that is being written, from 1.
    int OutputRow() const { return static_cast<int>(text_.Rows.size()) + 1; }
    int PageLineCount() const { return OutputRow() - pageStart_; }
    std::size_t PageCount() const { return text_.Pages.size(); }
    int LastPageLength() const {  // in lines, also when it has ended
        return text_.Pages.empty() ? 0 : OutputRow() - text_.Pages.back().FirstRow;
    }

    // Text in the current row; a tab in it begins the next cell.
    void RptWriteText(std::string_view text) { row_ += text; }
    void RptNewLine();
    void WriteRow(std::string_view text);  // that ends the current row
    // The next cell of the current row with an amount.
    void WriteColumnValue(double value, int decimals = 0);

    // What a cell is in the report; tags may come before or after the text.
    void RptAddFormatTag(int row, int column, std::string_view tag);
    void RptAddFormatTag(int column, std::string_view tag) {
        RptAddFormatTag(OutputRow(), column, tag);
    }

    // A page begins with its heading; each page but the first gets a page break above it.
    void StartPage();
    void BeginTable() { beginsTable_ = true; }  // with the next page
    void EndPageHeading();
    // An empty row, with the footnotes above it. A page without rows has no end.
    void RptEndPage(std::span<const std::string> footnotes = {});

    // Settings of the whole text; its rows and tags are written by the operations above.
    const std::string& StyleCode() const { return text_.StyleCode; }
    void SetStyle(std::string_view styleCode, std::string_view formatName);

    ReportText RptCloseOutput();  // the finished report

  private:
    ReportText text_;
    std::string row_;
    int pageStart_ = 1;
    bool beginsTable_ = false;
};

}  // namespace zintra
