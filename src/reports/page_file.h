// Reports that are written as files: lines of text with fields (see page_text.h), and tables with a
// row for each year.
//
// A file is a list of items, statement by statement:
//
//     "P"                a new page
//     "H","title"        its heading
//     "L","text"         a line; a tab begins the next cell. Ten dashes draw a rule below the row
//                        above, ten equals signs make that row a main total
//     "LH","text"        a line that heads what follows
//     "LN","text"        a line whose figures are ages, years or rates, and no amounts
//     "C","text"         a line in the middle
//     "B"                an empty line
//     "I","2"            the lines from here on begin with so many blanks; "+2" adds some
//     "S","4","text"     gives a name (field M) a text
//     "SKIP","label"     goes on behind "ENDSKIP","label", unless the label is empty
//     "T",first,last,total, columns, -1     defines a table by the places of its years
//     "TSTART"           prints it, with an empty row between groups of years; "TEND" ends it. A
//                        table without any figure is left out with all that stands before its end
//     "E"                the end
//
// A star before a statement repeats it at the top of each page that the text runs on to. A text
// that ends with "_" goes on in the next item.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "reports/page_text.h"
#include "reports/report_run.h"

namespace zintra {

struct PageColumn {
    enum class Source { Text, First, Second, Plan };  // where the value comes from

    Source From = Source::Text;
    int Row = 0;  // or line
    double Sign = 1;
    bool InFirstYear = false;
    bool IsSummed = false;
    int Mode = 0;  // these three as in PageFigureText
    int Width = 0;
    int Decimals = 0;
    std::string Text;      // is added
    double Threshold = 0;  // a row whose values all lie below theirs is empty
};

struct PageStatement {
    std::string Kind;
    bool Repeats = false;
    std::vector<std::string> Texts;
    std::vector<PageColumn> Columns;
};

class PageFile {
  public:
    explicit PageFile(std::string_view content);  // raises RuntimeError when it breaks off

    const std::vector<PageStatement>& Statements() const { return statements_; }

  private:
    std::vector<PageStatement> statements_;
};

// Writes the pages behind what the run has written so far. The last one stays open for more.
void PrintPageFile(ReportRun& run, const PageFile& file, PageFigures& figures);

}  // namespace zintra
