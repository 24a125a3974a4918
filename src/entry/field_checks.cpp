#include "entry/field_checks.h"

#include <algorithm>
#include <vector>

#include "core/filing_status.h"
#include "core/names.h"
#include "core/station.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

enum class Grade { Critical, Moderate, Informational };

struct Finding {
    Grade Weight;
    std::string Text;
    std::string LogText = Text;
};

// --- Dependent children -------------------------------------------------------------------------

constexpr int kCharacteristics = 13;  // item; it holds the age until which a child is a dependent

// Exemptions that are left for children.
int DependentsInTaxParameters(Plan& plan, bool joint) {
    return MaxInt(RoundToInt16(plan.GetLineValue(Line::TotalDependents, 1)) - (joint ? 2 : 1), 0);
}

Finding CheckNumberOfDependents(const LoadedSet& set) {
    Plan& plan = set.Owner();
    const bool joint =
        FilingStatusOfCode(plan.GetLineValue(Line::TaxFilingStatus, 1)).Letter == 'J';
    const int expected = DependentsInTaxParameters(plan, joint);
    const bool stored = plan.FindSetLine(set.SetType(), set.Dsi) != 0;
    const int entered = plan.SetDirectory(set.SetType()).Count + (stored ? 0 : 1);
    if (expected >= entered) {
        return {Grade::Informational, "Informational Error: You have entered dependent # " +
                                          std::to_string(entered) + " of " +
                                          std::to_string(expected) + "."};
    }
    const std::string text =
        "You have entered dependent # " + std::to_string(entered) + ".  Total number of " +
        (joint ? "dependnets enterd" : "dependents enterd") +
        " on the Planning/Tax Parameters screen is " + std::to_string(expected) + ".";
    return {Grade::Moderate, "Moderate Error: " + text, "Moderate Error:  " + text};
}

std::vector<Finding> CheckDependentChild(const LoadedSet& set, const std::string& title) {
    std::vector<Finding> findings;
    if (title == "Dependent Child") {
        findings.push_back({Grade::Informational,
                            "Informational Error: The title for the dependent child was not "
                            "changed from the default.  It will be easier to identify the child if "
                            "the title is changed."});
    }
    findings.push_back(CheckNumberOfDependents(set));
    if (!set.HoldsItem(kCharacteristics)) {
        findings.push_back({Grade::Moderate,
                            "Moderate Error: The age when the child will no longer be a dependent "
                            "was not enetered.  Zintra will default the entry as age 21."});
    }
    return findings;
}

// --- Report -------------------------------------------------------------------------------------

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

std::string Summary(const std::vector<Finding>& findings) {
    std::string summary;
    for (const Advice& advice : kAdvice) {
        const auto count = CountOf(findings, advice.Weight);
        if (count == 0) continue;
        summary += "You have  " + std::to_string(count) + advice.Text + CrLf + CrLf;
    }
    return summary;
}

bool WantsToSee(const Station& station) {
    const std::string& mode = station.Options.SetupStrings[SetupString::WarningMode];
    return mode == "0" || mode == "1";
}

}  // namespace

bool CheckFields(const LoadedSet& set, const std::string& title) {
    std::vector<Finding> findings;
    if (set.SetType() == Line::DependentChild) findings = CheckDependentChild(set, title);

    const std::string name = GetSetTypeShortName(set.Owner(), set.SetType());
    std::string shown = "No error's on " + name + ".";
    std::string logged = shown + CrLf;
    if (!findings.empty()) {
        shown = Summary(findings) + CrLf;
        logged = "Error check on " + name + " performed:" + CrLf;
    }
    for (const Finding& finding : findings) {
        shown += finding.Text + CrLf + CrLf;
        logged += finding.LogText + CrLf;
    }
    Station& station = set.Owner().Home();
    if (WantsToSee(station)) station.Planner().Show(shown, "Quorvel Zintra", Icon::Information);
    constexpr int kOnLinesOfItsOwn = 3;
    station.Log.WriteLog(logged, kOnLinesOfItsOwn);
    return CountOf(findings, Grade::Critical) > 0;
}

}  // namespace zintra
