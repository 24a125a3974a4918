// The jurisdictions whose income tax a plan can ask for, by the state tax code of the year.
//
// Each has a file of its own with one procedure, which computes its tax from the year's figures and
// writes it to the lines of the state tax. To add one, write the file, declare the procedure here
// and enter it in the table.
#pragma once

#include "tax/state_return.h"

namespace zintra {

using StateProcedure = void (*)(StateReturn& state);

struct Jurisdiction {
    int FirstCode;
    int LastCode;
    const char* Name;
    // The tax depends on the year's federal tax, which depends on it: both are computed in passes
    // until they settle.
    bool NeedsFederalTax;
    StateProcedure Compute = nullptr;  // none as long as it isn't covered
};

// Null for a code that no jurisdiction has.
const Jurisdiction* FindJurisdiction(double stateTaxCode);

void ComputeNewYorkTax(StateReturn& state);

}  // namespace zintra
