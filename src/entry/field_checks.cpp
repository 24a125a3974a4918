#include "entry/field_checks.h"

#include <vector>

#include "core/filing_status.h"
#include "core/household.h"
#include "core/names.h"
#include "core/station/station.h"
#include "entry/findings.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

// --- Dependent children -------------------------------------------------------------------------

// Exemptions that are left for children.
int DependentsInTaxParameters(Plan& plan, FilingStatus status) {
    const int exemptions = RoundToInt16(plan.GetLineValue(Line::TotalDependents, 1));
    return MaxInt(exemptions - FilingPersons(status), 0);
}

Finding CheckNumberOfDependents(const LoadedSet& set) {
    Plan& plan = set.Owner();
    const FilingStatus status = StatusIn(plan, 1);
    const int expected = DependentsInTaxParameters(plan, status);
    const bool stored = plan.FindSetLine(set.SetType(), set.Dsi) != 0;
    const int entered = plan.SetDirectory(set.SetType()).Count + (stored ? 0 : 1);
    if (expected >= entered) {
        return {Grade::Informational, "You have entered dependent # " + std::to_string(entered) +
                                          " of " + std::to_string(expected) + "."};
    }
    return {Grade::Moderate,
            "You have entered dependent # " + std::to_string(entered) +
                ".  Total number of dependents entered on the Planning/Tax Parameters screen is " +
                std::to_string(expected) + "."};
}

std::vector<Finding> CheckDependentChild(const LoadedSet& set, const std::string& title) {
    std::vector<Finding> findings;
    if (title == "Dependent Child") {
        findings.push_back({Grade::Informational,
                            "The title for the dependent child was not "
                            "changed from the default.  It will be easier to identify the child if "
                            "the title is changed."});
    }
    findings.push_back(CheckNumberOfDependents(set));
    if (!set.HoldsItem(set.CharacteristicsItem())) {
        findings.push_back({Grade::Moderate,
                            "The age when the child will no longer be a dependent "
                            "was not entered.  Zintra will default the entry as age 21."});
    }
    return findings;
}

}  // namespace

bool CheckFields(const LoadedSet& set, const std::string& title) {
    std::vector<Finding> findings;
    if (set.SetType() == Line::DependentChild) findings = CheckDependentChild(set, title);

    return ReportFindings(set.Owner().Station(), GetSetTypeShortName(set.Owner(), set.SetType()),
                          findings);
}

}  // namespace zintra
