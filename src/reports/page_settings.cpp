#include "reports/page_settings.h"

#include <algorithm>
#include <iterator>

#include "core/names.h"
#include "core/report_options.h"
#include "core/station.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr int kSmallestPage = 30;  // characters and lines

int WholeNumber(const std::string& option) {
    return static_cast<int>(std::clamp(LeadingNumber(option), 0.0, 9999.0));
}

int PageMeasure(const std::string& option, int ofPrinter, int usual) {
    const int size = option.empty() ? ofPrinter : WholeNumber(option);
    return size <= 0 ? usual : std::max(size, kSmallestPage);
}

int TitleCaseOption(const std::string& option, int setupNumber) {
    constexpr std::string_view kLetters = "CMAF";
    const std::size_t place =
        option.empty() ? static_cast<std::size_t>(std::max(setupNumber, 0)) : kLetters.find(option);
    return static_cast<int>(std::min(place, kLetters.size() - 1)) + 1;
}

// The chosen years that have been computed in the current profile.
std::vector<int> YearsToPrint(const Plan& plan) {
    std::vector<int> indexes;
    const int computed = plan.ProfileState[static_cast<std::size_t>(plan.CurrentProfile)][1];
    for (std::size_t i = ReportOption::FirstYear; i < plan.ReportOptions.size(); ++i) {
        const int index = WholeNumber(plan.ReportOptions[i]) - plan.CalendarYear(0);
        if (index >= 1 && index <= computed) indexes.push_back(index);
    }
    if (indexes.empty()) indexes.push_back(1);
    return indexes;
}

// Those of the station's file, or the one that the planner chose; then the plan's own.
std::vector<std::string> FootnotesOf(const Plan& plan, const std::string& chosenFile, int width) {
    Station& station = plan.Station();
    std::vector<std::string> notes = station.Disk.ReadFootnotes(
        chosenFile.empty() ? station.Options.SetupStrings[SetupString::FootnoteFile] : chosenFile);
    constexpr int kIndent = 3;
    std::string own = GetSetTypeText(plan, Line::FootNotes, 0);
    std::ranges::replace_if(
        own, [](char c) { return static_cast<unsigned char>(c) < ' '; }, ' ');
    std::ranges::move(WrapText(own, static_cast<std::size_t>(width - kIndent)),
                      std::back_inserter(notes));
    return notes;
}

}  // namespace

PageSettings RptReadOptions(const Plan& plan) {
    Station& station = plan.Station();
    const auto& options = plan.ReportOptions;

    PageSettings page;
    page.LineWidth =
        PageMeasure(options[ReportOption::LineWidth], station.CurrentPrinter.CharsPerLine, 80);
    page.PageDepth =
        PageMeasure(options[ReportOption::PageDepth], station.CurrentPrinter.LinesPerPage, 58);
    page.PageBreaks = IsOn(plan, ReportOption::PageBreaks);
    page.AgesInHeadings = IsOn(plan, ReportOption::AgesInHeadings);
    page.ForWordProcessor = WritesForWordProcessor(plan);
    page.TitleCase = TitleCaseOption(options[ReportOption::NameCase],
                                     station.Options.SetupNumbers[SetupNumber::NameCase]);
    page.Footnotes = FootnotesOf(plan, options[ReportOption::FootnoteFile], page.LineWidth);
    page.YearIndexes = YearsToPrint(plan);
    return page;
}

}  // namespace zintra
