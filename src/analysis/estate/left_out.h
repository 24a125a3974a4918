// What the figures of the estates leave out or could better.
#pragma once

#include <string>
#include <vector>

#include "analysis/estate/estate_analysis.h"

namespace zintra {

// Heirs owe income tax on what they draw from such accounts. A Roth account was taxed before.
bool LeavesUntaxedAccounts(const Plan& plan, const ProjectedDeath& death);

// "estate tax of New York": the household's state takes it, or takes it from the heirs, while the
// plan doesn't count it. Empty where nothing is due.
std::string StateTaxLeftOut(const Plan& plan, const EstateAnalysis& estates);

// Sentences that stand below the estate reports and in letters.
std::vector<std::string> EstateNotes(const Plan& plan, const EstateAnalysis& estates);
// The one of them that belongs to the scenario of a death, too; empty where there is none.
std::string NoteOnBequests(Plan& plan, const ComputationResults& results);

// Whether the taxes of both deaths would be lower by an amount worth telling, and leave the heirs
// more.
bool AnotherWillSavesTax(Plan& plan, const ComputationResults& results,
                         const EstateAnalysis& estates);

}  // namespace zintra
