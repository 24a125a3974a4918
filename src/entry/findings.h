// What a check of a dialog or an input form has found: shown as far as the setup wants it, and
// always written to the plan log.
#pragma once

#include <string>
#include <vector>

#include "core/station/station.h"

namespace zintra {

enum class Grade { Critical, Moderate, Informational };

struct Finding {
    Grade Weight;
    std::string Text;
    int Line = 0;  // the answer to correct, where it is about one
    int EntryIndex = 0;
};

enum class Concerns { Figures, ReportHeadings };

// Counts and texts by grade, as a window shows them; empty when nothing was found. The gravest
// errors are critical, unless the screen calls them otherwise.
std::string DescribeFindings(const std::vector<Finding>& findings,
                             const std::string& gravest = "Critical",
                             Concerns concerns = Concerns::Figures);
bool HasCritical(const std::vector<Finding>& findings);

// The screen is named as in "No errors on <screen>.". Returns whether something has to be
// corrected.
bool ReportFindings(Station& station, const std::string& screen,
                    const std::vector<Finding>& findings, Concerns concerns = Concerns::Figures);
// The same for a check that nobody asked for: without findings only the log tells of it.
void ReportProblems(Station& station, const std::string& screen,
                    const std::vector<Finding>& findings);

}  // namespace zintra
