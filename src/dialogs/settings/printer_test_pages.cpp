#include "dialogs/settings/printer_test_pages.h"

#include "reports/page_settings.h"
#include "reports/report_book.h"
#include "reports/report_output.h"

namespace zintra {

namespace {

constexpr const char* kStandardLine = "Printing Standard Font";

// Read from top to bottom, its three rows number the characters of a line: 001, 002 and so on.
void PrintRuler(ReportOutput& output, int width) {
    for (const int divisor : {100, 10, 1}) {
        std::string digits;
        for (int column = 1; column <= width; ++column) {
            digits += static_cast<char>('0' + column / divisor % 10);
        }
        output.WriteRow(digits);
    }
}

void PrintFonts(ReportOutput& output) {
    struct Part {
        std::string_view Tag;
        const char* Text;
    };
    for (const Part& part : {Part{RowTag::Title, "Printing Report Title Font"},
                             {RowTag::Client, "Printing Company/Client Font"},
                             {RowTag::Heading, "Printing Heading Font"}}) {
        output.RptAddFormatTag(1, part.Tag);
        output.WriteRow(part.Text);
        // Right below a title stands what a scenario assumes, in the font of headings.
        if (part.Tag == RowTag::Title) output.RptNewLine();
        output.WriteRow(kStandardLine);
    }
}

std::string TextOfLine(int line, int last) {
    const std::string text = " " + std::to_string(line);
    if (line == 1) return text + " Top of report will be on this line";
    return line == last ? text + " Report will normally skip to next page here" : text;
}

}  // namespace

Workbook MakeTestPages(Plan& plan) {
    const PageSettings page = RptReadOptions(plan);
    ReportOutput output;
    output.StartPage();
    output.WriteRow(kStandardLine);
    output.WriteRow("Testing printer width");
    PrintRuler(output, page.LineWidth);
    output.WriteRow("Width test complete");
    PrintFonts(output);
    output.WriteRow("Testing end of page. The following line should appear on a new page");
    // The footnote's font belongs to the foot of a page.
    const std::vector<std::string> footnotes{"Printing Footnote Font"};
    output.RptEndPage(footnotes);
    output.StartPage();
    for (int line = 1; line <= page.PageDepth; ++line) {
        output.WriteRow(TextOfLine(line, page.PageDepth));
    }
    return MakeReportBook(plan, {ReportKind::Text, 0}, output.RptCloseOutput());
}

}  // namespace zintra
