// Filing status and number of persons by year (class 3). In a what-if profile the deaths of the
// couple change what the planner didn't enter there.
#include <algorithm>

#include "consolidation/set_values.h"
#include "core/filing_status.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

enum Item {
    Status = 0,  // a code for each year, entered as a letter
    Persons = 1  // exemptions of the household
};

constexpr int kSingle = 0;  // codes
constexpr int kJoint = 1;
constexpr int kHeadOfHousehold = 2;
constexpr int kQualifyingWidow = 4;
constexpr int kNone = 5;

// The first letter decides; "$" marks an entry for one year alone.
int FilingCode(std::string_view entry) {
    if (entry.starts_with('$')) entry.remove_prefix(1);
    const char letter = entry.empty() ? ' ' : UpperCase(entry.front());
    const auto* const found =
        std::ranges::find(FilingStatusNames, letter, &FilingStatusName::Letter);
    return found == FilingStatusNames.end() ? kSingle
                                            : static_cast<int>(found - FilingStatusNames.begin());
}

// Years without an entry keep their code: one that a program set stands without a text.
void ReadFilingCodes(SetWork& work) {
    EntryTexts texts;
    UnpackEntryTexts(work.Set.ItemTexts[Status], texts);
    for (int year = 1; year <= work.PlanYears(); ++year) {
        if (!texts[year].empty()) work.Item(Status, year) = FilingCode(texts[year]);
    }
}

// Two years as qualifying widow or widower, then head of the household, while others live there.
int SurvivorStatus(double persons, int yearsSinceDeath) {
    if (persons <= 1) return kSingle;
    return yearsSinceDeath <= 1 ? kQualifyingWidow : kHeadOfHousehold;
}

void ApplyDeaths(SetWork& work) {
    const FilledEntries statusEntered = OwnEntries(work, Status);
    const FilledEntries personsEntered = OwnEntries(work, Persons);
    const int setLine = work.Set.ItemLayout[Status].SetLine;
    const auto [firstDeath, secondDeath] =
        std::minmax({work.Death(Person::Client), work.Death(Person::Spouse)});

    // A joint return that the planner entered for the survivor is a new marriage: nobody is
    // missing from it. Any other joint return becomes the survivor's, once.
    for (int year = MaxInt(firstDeath, 1); year < secondDeath; ++year) {
        const int before = RoundToInt(work.Household.GetSetLineValue(setLine, year));
        if (statusEntered[year] || before != kJoint) continue;
        double& persons = work.Item(Persons, year);
        if (!personsEntered[year] && persons >= 2) persons -= 1;
        work.Item(Status, year) = SurvivorStatus(persons, year - firstDeath);
    }
    for (int year = MaxInt(secondDeath, 1); year <= work.PlanYears(); ++year) {
        if (!statusEntered[year]) work.Item(Status, year) = kNone;
        if (!personsEntered[year]) work.Item(Persons, year) = 0;
    }
}

}  // namespace

void ConsolidateFilingStatus(SetWork& work) {
    ReadFilingCodes(work);
    if (work.WhatIf()) ApplyDeaths(work);
}

}  // namespace zintra
