// How the reports of a plan are printed. The options are texts, as the plan file holds them.
#pragma once

#include <string_view>

namespace zintra {

class Plan;

// Places in Plan::ReportOptions. A new option takes a free one below FirstYear, which is empty in
// plans that were stored before. It needs
// - a field in dialogs/settings/report_options_form.cpp: Read and OptionOf turn the option into
//   what it shows and back, Explain names its help in data/help/window-help.tsv
// - where new plans begin with a default of the setup: Plan::BuildReportOptions and, for "No" or
//   "Yes", IsOn
namespace ReportOption {
inline constexpr int LineWidth = 2;  // characters; empty: that of the printer, as the page depth
inline constexpr int PageBreaks = 3;
inline constexpr int PageDepth = 4;       // lines
inline constexpr int FirstPage = 5;       // its number; empty: pages have none
inline constexpr int GroupLines = 6;      // so many lines, then an empty one
inline constexpr int ControlCodes = 7;    // N, Y, or W for the word processor
inline constexpr int AgesInHeadings = 8;  // below the years
inline constexpr int NameCase = 12;       // C, M, A, F: the options of ApplyNameCase
inline constexpr int FootnoteFile = 13;
inline constexpr int LeftEntries = 14;  // what Plan::Told holds of them, a line for each
inline constexpr int FirstYear = 26;    // from here on the years of the columns, one for each
}  // namespace ReportOption

// What such an option can be; the setup counts its default among these letters.
inline constexpr std::string_view NameCaseLetters = "CMAF";
inline constexpr std::string_view ControlCodeLetters = "NYW";

// Whether an option that is "No" or "Yes" is on; its first letter counts. One that is left empty
// follows the setup.
bool IsOn(const Plan& plan, int reportOption);

// Of printed pages, where they have numbers at all.
int FirstPageNumber(const Plan& plan);

// Whether reports are saved for the word processor.
bool WritesForWordProcessor(const Plan& plan);

// Whether texts of reports are saved with the codes that a printer needs between pages.
bool WritesForPrinter(const Plan& plan);

}  // namespace zintra
