// What the figures of the estates leave out, in sentences.
#pragma once

#include <string>
#include <vector>

#include "analysis/estate/estate_analysis.h"

namespace zintra {

// They stand below the estate reports and in letters.
std::vector<std::string> EstateNotes(const Plan& plan, const EstateAnalysis& estates);
// The one of them that belongs to the scenario of a death, too; empty where there is none.
std::string NoteOnBequests(Plan& plan, const ComputationResults& results);

}  // namespace zintra
