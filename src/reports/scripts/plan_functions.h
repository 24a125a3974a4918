// The functions of report scripts that read the plan: its lines, its data sets with what was
// entered for them, and the results of the analyses.
//
// What they read is chosen by lists of numbers. A left-out list is the script's current selection
// (CURCOLUMNS and others); what doesn't exist is dropped from a list. The minus sign of a line or
// data set takes its values off instead of adding them. A year is an index of the plan or a
// calendar year.
#pragma once

#include <vector>

#include "reports/scripts/script_scope.h"

namespace zintra {

using ScriptOperands = std::vector<ScriptValue>;

ScriptValue Summary(ScriptScope& scope, ScriptOperands& operands);  // (lines, years, case)
ScriptValue Detail(ScriptScope& scope, ScriptOperands& operands);   // (lines, sets, years, case)
ScriptValue DetailByInput(ScriptScope& scope, ScriptOperands& operands);  // the same, by data set
ScriptValue Entered(ScriptScope& scope, ScriptOperands& operands);        // as Detail: entry texts
ScriptValue CapitalNeeds(ScriptScope& scope, ScriptOperands& operands);   // (rows, columns, case)
ScriptValue EstateResults(ScriptScope& scope, ScriptOperands& operands);  // the same
ScriptValue Inputs(ScriptScope& scope, ScriptOperands& operands);         // (set type)
ScriptValue SetName(ScriptScope& scope, ScriptOperands& operands);        // (set type, data set)
ScriptValue LineName(ScriptScope& scope, ScriptOperands& operands);       // (line)
ScriptValue AssetCategory(ScriptScope& scope, ScriptOperands& operands);  // (sets, case)
ScriptValue AssetRisk(ScriptScope& scope, ScriptOperands& operands);
ScriptValue AssetOwner(ScriptScope& scope, ScriptOperands& operands);

}  // namespace zintra
