// One run of one report: what it shows, and how far it has come. A run reads the plan and leaves
// it as it is; its result is the report's text.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/plan.h"
#include "core/station/report_kind.h"
#include "core/station/session_choices.h"
#include "engine/computation_results.h"
#include "reports/page_settings.h"
#include "reports/report_output.h"

namespace zintra {

struct ReportRequest {
    int Kind = ReportKind::FinancialProfile;
    int Number = 1;
    ReportDetailLevel Detail = ReportDetailLevel::Detailed;
    Path Script = {};  // the planner's file, of a report by script
};

struct ReportRun {
    ReportRun(Plan& plan, ComputationResults& results, const ReportRequest& request);
    ReportRun(const ReportRun&) = delete;

    Plan& Household;
    ComputationResults& Results;
    const ReportRequest Request;
    PageSettings Page;
    const bool DoubleRules;  // the sheet marks the main totals by colour
    int Alternative;         // the what-if profile that headings name, 0 for the base plan

    std::function<void()> Heading = [] {};  // prints what every page begins with: see BeginPages
    std::string Title;
    std::string TitleSuffix;       // " (cont.)" on a report's later pages
    std::vector<int> PageYears;    // year indexes of the columns that are being printed
    int FirstRowOfPage = 0;        // below the years, where the body of a page begins
    std::size_t NextColumn = 0;    // the first of Page.YearIndexes not printed yet
    bool FilingStatusRow = false;  // above the years
    int BlankColumns = 0;          // between the captions and the first value

    ReportOutput Output;
};

}  // namespace zintra
