/*
 * Prints the capital needs reports and composes two short texts, a verdict and an advice, from the
 * same analysis. Layouts and sentences come from page files on the program disk and are filled
 * with the analysis figures and the clients' names. Printing first gets the figures, then may ask
 * about missing years, and only then touches the output, so a failure in either step leaves no
 * half-printed report. While results are missing, the texts are empty but printing raises an
 * error.
 */
#include "reports/capital_needs_reports.h"

#include <array>
#include <vector>

#include "analysis/needs/capital_needs.h"
#include "analysis/needs/figures.h"
#include "analysis/needs/household.h"
#include "core/household.h"
#include "core/names.h"
#include "core/station/station.h"
#include "core/tables/shipped_file.h"
#include "platform/text.h"
#include "reports/page_file.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

// Report numbers are consecutive, and the fourth one consists of four page files. A number outside
// the list makes at() throw; one below the first turns into a huge index and throws as well.
const std::vector<const char*>& PagesOf(int report) {
    static const std::array<std::vector<const char*>, 4> kPages{{
        {"KT411"},
        {"KT412"},
        {"KT413"},
        {"KT4141", "KT4142", "KT4143", "KT4144"},
    }};
    return kPages.at(static_cast<std::size_t>(report - FirstCapitalNeedsReport));
}

PageNames NamesFor(const ReportRun& run, double kindOfScenario) {
    constexpr std::size_t kScenario = 20;
    constexpr std::array kScenarios{"normal retirement", "death", "disability"};
    const auto [client, spouse] = GetClientNames(run.Household, run.Page.TitleCase);
    PageNames names;
    names[0] = client.empty() ? "Client" : client;
    // "Spouse" stands in only if there is a spouse without a name. For a single client the entry
    // stays empty.
    names[1] = spouse.empty() && HasSpouse(run.Household) ? "Spouse" : spouse;
    names[2] = RptClientNames(run);
    names[3] = RptPlanningDate(run);
    const auto kind = static_cast<std::size_t>(kindOfScenario);
    // Kind 1 gives "death"; a kind beyond the list leaves the entry as it was.
    if (kind < kScenarios.size()) names[kScenario] = kScenarios[kind];
    return names;
}

// A profile needs the years up to the last death. The planner is asked once whether fewer will do.
void AskAboutMissingYears(Plan& plan) {
    const int needed = YearsToLastDeath(plan);
    if (plan.ActiveProfile == Profile::CommonData || plan.PlanYears() >= needed) return;
    const std::string problem =
        "This plan is structured to span " + std::to_string(plan.PlanYears()) + " years." + CrLf +
        "These reports require " + std::to_string(needed) + " years for proper presentation.";
    // The text contains both numbers of years, so a change in either leads to a new question. A
    // refusal throws before the text is remembered, and the planner is asked again next time.
    if (plan.Told.contains(problem)) return;
    const Answer answer =
        plan.Station().Planner().Show(problem + CrLf + "Do you want to continue?",
                                      "Capital Needs Reports", Icon::None, Buttons::OkCancel);
    if (answer != Answer::Ok) throw RuntimeError(ErrorNumber::InvalidCall, problem);
    plan.Told.insert(problem);
}

PageFigures FiguresFor(const ReportRun& run) {
    const CapitalAdvice needs = AdviceOf(run.Household, run.Results);
    if (needs.Figures.Rows() == 0) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "The results of the capital needs analysis aren't available yet");
    }
    constexpr int kPlanRow = 2;
    return {run.Household, needs.Figures, needs.Years,
            NamesFor(run, needs.Figures(PlanCell::KindOfScenario, kPlanRow))};
}

PageFile ReadPage(const Station& station, const std::string& page) {
    const std::string name = "FMT/" + page + ".FMT";
    const std::string content = station.Disk.ReadProgramFile(name);
    return ReadShippedFile("report page " + name, [&] { return PageFile(content); });
}

std::string Paragraph(const ReportRun& run, const std::string& page) {
    // Checked here because FiguresFor throws when there are no results.
    if (AdviceOf(run.Household, run.Results).Figures.Rows() == 0) return {};
    const PageFigures figures = FiguresFor(run);
    const PageFile file = ReadPage(run.Household.Station(), page);
    std::string text;
    for (const PageStatement& statement : file.Statements()) {
        // Only the first text of a statement is used. A sentence that expands to nothing is left
        // out together with its space.
        if (statement.Texts.empty()) continue;
        const auto sentence = ExpandPageText(figures, statement.Texts.front());
        if (sentence) text += (text.empty() ? "" : " ") + *sentence;
    }
    return text;
}

}  // namespace

std::string MoneyVerdict(ReportRun& run) {
    return Paragraph(run, "Verdict");
}

std::string MoneyAdvice(ReportRun& run) {
    return Paragraph(run, "Advice");
}

void PrintCapitalNeedsReport(ReportRun& run) {
    Plan& plan = run.Household;
    PageFigures values = FiguresFor(run);
    AskAboutMissingYears(plan);
    const std::vector<const char*>& pages = PagesOf(run.Request.Number);
    run.Output.SetStyle("1", pages.front());
    for (const char* page : pages) {
        const PageFile file = ReadPage(plan.Station(), page);
        // Compares pointers, not letters, which works because both come from the same list.
        const bool isLast = page == pages.back();
        run.Output.BeginTable();
        PrintPages(run, [&] {
            PrintPageFile(run, file, values);
            // Footnotes appear only with the last page file; the others pass an empty list.
            run.Output.RptEndPage(isLast ? run.Page.Footnotes : std::vector<std::string>());
        });
    }
}

}  // namespace zintra
