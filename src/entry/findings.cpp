#include "entry/findings.h"

#include <algorithm>

#include "platform/text.h"

namespace zintra {

namespace {

struct Advice {
    Grade Weight;
    const char* Text;
};
constexpr Advice kAdvice[] = {
    {Grade::Critical,
     " critical error(s).  You will need to correct these error(s) before continuing."},
    {Grade::Moderate,
     " moderate error(s).  You may continue but these error(s) may adversely effect your plan.  "
     "You should correct them in the Tax & Technical area on the next screen."},
    {Grade::Informational,
     " informational error(s).  You may continue.  This error will not have any effect on your "
     "plan."},
};

auto CountOf(const std::vector<Finding>& findings, Grade grade) {
    return std::ranges::count(findings, grade, &Finding::Weight);
}

bool WantsToSee(const Station& station) {
    const std::string& mode = station.Options.SetupStrings[SetupString::WarningMode];
    return mode == "0" || mode == "1";
}

}  // namespace

bool ReportFindings(Station& station, const std::string& screen,
                    const std::vector<Finding>& findings) {
    std::string shown = "No error's on " + screen + ".";
    std::string logged = shown + CrLf;
    if (!findings.empty()) {
        shown.clear();
        logged = "Error check on " + screen + " performed:" + CrLf;
        for (const Advice& advice : kAdvice) {
            const auto count = CountOf(findings, advice.Weight);
            if (count == 0) continue;
            shown += "You have  " + std::to_string(count) + advice.Text + CrLf + CrLf;
        }
        shown += CrLf;
    }
    for (const Finding& finding : findings) {
        shown += finding.Text + CrLf + CrLf;
        logged += finding.Text + CrLf;
    }
    if (WantsToSee(station)) station.Planner().Show(shown, "Quorvel Zintra", Icon::Information);
    constexpr int kOnLinesOfItsOwn = 3;
    station.Log.WriteLog(logged, kOnLinesOfItsOwn);
    return CountOf(findings, Grade::Critical) > 0;
}

}  // namespace zintra
