// The heading of a report page, and the rows that name its year columns.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "reports/report_run.h"

namespace zintra {

// A text of the plan or the setup in the letters that the report options ask for.
std::string TitleCased(const ReportRun& run, std::string_view text);

// As much of a text as fits beside the value columns, ended with a whole word.
std::string FitCaption(const std::string& text, std::size_t longest = 26);
// The title of a data set; its set lines may keep only the beginning of it.
std::string DataSetCaption(const ReportRun& run, int setLine);

// Firm, date, the run's title, what-if case and client. Begins a page. Other rows can tell who the
// clients are.
void RptPageHeading(ReportRun& run, std::string_view subtitle = "",
                    const std::vector<std::string>& clients = {});

// Whom the planner calls the clients: beside the columns' names where that fits, or else in a row
// of the page heading.
struct CaseTitle {
    std::string BesideColumns;
    std::vector<std::string> Clients;  // for the page heading
};
CaseTitle PlaceCaseTitle(const ReportRun& run);

// As entered, or that of the day; empty when the plan wants none.
std::string RptPlanningDate(const ReportRun& run);
// "Daniel & Rachel Whitfield"
std::string RptClientNames(const ReportRun& run, bool withSpouse = true);

// What a what-if profile assumes: "Assuming Daniel's Death", "in 2025"; empty for the base plan.
struct AlternativeCaption {
    std::string PersonText;
    std::string Caption;
};
AlternativeCaption RptAlternativeCaption(ReportRun& run, int alternative);

// Takes the next year columns that fit on a page; false when all have been printed.
bool TakeNextColumns(ReportRun& run);

// The page heading and, above the value columns, the years and ages.
void PrintYearHeading(ReportRun& run);

// Begins the first page. The later ones begin with the same heading, and " (cont.)" in their title.
void BeginPages(ReportRun& run, std::function<void()> heading);

// Prints what belongs together, on one page if that is possible with a little smaller print.
// `print` begins the pages anew whenever it is called.
void PrintPages(ReportRun& run, const std::function<void()>& print);

// Whether so many lines are left on the page, footnotes aside.
bool HasRoom(const ReportRun& run, int lines);

// Goes on with a new page when fewer lines are left on this one, footnotes aside.
void MakeRoom(ReportRun& run, int lines = 8);

}  // namespace zintra
