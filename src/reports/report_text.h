// What a report run produces: rows of text and, for some rows, what they are in the report, so that
// a sheet can be styled after them.
#pragma once

#include <string>
#include <vector>

namespace zintra {

struct RowFormatTag {
    int Row = 0;      // from 1
    int Column = 0;   // from 1
    std::string Tag;  // up to five characters, without blanks at its end: "font1", "Singl", "%"
};

struct ReportPage {
    int FirstRow = 1;
    int HeadingLineCount = 0;  // rows of the page heading; the column headings follow it
    int FootnoteRow = 0;       // the first row of the footnotes, 0 without any
};

struct ReportText {
    std::vector<std::string> Rows;               // a tab separates the cells
    std::vector<RowFormatTag> ReportRowFormats;  // in the order in which they are applied
    std::vector<ReportPage> Pages;
    std::string StyleCode = "1";  // of the sheet's layout: "0", "1", "2", "5", "414"
    std::string FormatName;  // that names the report's colours: "KT111"; "" for reports without any

    // Windows-1252 lines ended by CR LF.
    std::string Content() const;
};

}  // namespace zintra
