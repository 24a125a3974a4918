// The planner's report options as a report run reads them.
#pragma once

#include <string>
#include <vector>

#include "core/plan.h"

namespace zintra {

struct PageSettings {
    int LineWidth = 80;  // characters
    int PageDepth = 58;  // lines
    bool PageBreaks = true;
    bool AgesInHeadings = false;
    int GroupLines = 5;                  // rows of years, then an empty one
    int TitleCase = 4;                   // the option of ApplyNameCase
    std::vector<std::string> Footnotes;  // lines at the foot of a report
    std::vector<int> YearIndexes;        // the years to print: at least one
};

// Announces a footnote file that is missing, once while the plan is open.
PageSettings RptReadOptions(Plan& plan);

}  // namespace zintra
