// The jurisdictions whose income tax a plan can ask for, by the state tax code of the year.
//
// The table stands with the returns, in tax/states/jurisdictions.cpp.
#pragma once

#include <span>

namespace zintra {

struct StateReturn;

struct Jurisdiction {
    int FirstCode;
    int LastCode;
    const char* Name;
    const char* ShortName;  // for the cells of a form
    int IncomeLine;         // on which the return leaves the state's income; 0 for none
    // The return reads the year's federal tax or deductions, which depend on it: both are computed
    // in passes until they settle.
    bool NeedsFederalReturn;
    void (*Compute)(StateReturn& state);
    // Deductions are itemized here by who itemizes on the federal return, and by nobody else.
    bool DeductsAsFederal = false;
};

std::span<const Jurisdiction> Jurisdictions();
// Null for a code that no jurisdiction has.
const Jurisdiction* FindJurisdiction(double stateTaxCode);
// Whether the code stands for people who live elsewhere and owe tax on what they have from the
// state. For them the percentages among the characteristics tell that part of an income.
bool IsNonresident(double stateTaxCode);

}  // namespace zintra
