#include "entry/findings.h"

#include <algorithm>

#include "platform/text.h"

namespace zintra {

namespace {

struct Advice {
    Grade Weight;
    const char* Name;
    const char* Text;
    const char* TextOfHeadings;
};
constexpr Advice kAdvice[] = {
    {Grade::Critical, "Critical",
     " error(s).  You will need to correct these error(s) before continuing.",
     " error(s).  You will need to correct these error(s) before continuing."},
    {Grade::Moderate, "Moderate",
     " error(s).  You may continue but these error(s) may adversely effect your plan.  You should "
     "correct them in the Tax & Technical area on the next screen.",
     " error(s).  You may continue but these error(s) will effect the presentation appearance of "
     "reports in your plan."},
    {Grade::Informational, "Informational",
     " error(s).  You may continue.  This error will not have any effect on your plan.",
     " error(s).  You may continue.  These error(s) will not have any effect on the computations "
     "in your plan but may effect the presentation appearance of the reports."},
};

auto CountOf(const std::vector<Finding>& findings, Grade grade) {
    return std::ranges::count(findings, grade, &Finding::Weight);
}

std::string NameOf(Grade grade, const std::string& gravest) {
    return grade == Grade::Critical ? gravest : kAdvice[static_cast<std::size_t>(grade)].Name;
}

std::string TextOf(const Finding& finding, const std::string& gravest) {
    return NameOf(finding.Weight, gravest) + " Error: " + finding.Text;
}

bool WantsToSee(const Station& station) {
    const std::string& mode = station.Options.SetupStrings[SetupString::WarningMode];
    return mode == "0" || mode == "1";
}

}  // namespace

std::string DescribeFindings(const std::vector<Finding>& findings, const std::string& gravest,
                             Concerns concerns) {
    if (findings.empty()) return "";
    std::string text;
    for (const Advice& advice : kAdvice) {
        const auto count = CountOf(findings, advice.Weight);
        if (count == 0) continue;
        text += "You have  " + std::to_string(count) + " " +
                LowerCase(NameOf(advice.Weight, gravest)) +
                (concerns == Concerns::Figures ? advice.Text : advice.TextOfHeadings) + CrLf + CrLf;
    }
    text += CrLf;
    for (const Finding& finding : findings) text += TextOf(finding, gravest) + CrLf + CrLf;
    return text;
}

bool HasCritical(const std::vector<Finding>& findings) {
    return CountOf(findings, Grade::Critical) > 0;
}

bool ReportFindings(Station& station, const std::string& screen,
                    const std::vector<Finding>& findings, Concerns concerns) {
    const std::string gravest = "Critical";
    const std::string nothing = "No error's on " + screen + ".";
    std::string logged = findings.empty() ? nothing : "Error check on " + screen + " performed:";
    logged += CrLf;
    for (const Finding& finding : findings) logged += TextOf(finding, gravest) + CrLf;
    if (WantsToSee(station)) {
        station.Planner().Show(
            findings.empty() ? nothing : DescribeFindings(findings, gravest, concerns),
            "Quorvel Zintra", Icon::Information);
    }
    constexpr int kOnLinesOfItsOwn = 3;
    station.Log.WriteLog(logged, kOnLinesOfItsOwn);
    return HasCritical(findings);
}

}  // namespace zintra
