// Filing status and number of persons by year (class 3). In a what-if profile the deaths of the
// couple change what the planner didn't enter there.
#include <algorithm>

#include "consolidation/set_values.h"
#include "core/filing_status.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item {
    Status = 0,  // a code for each year, entered as a letter
    Persons = 1  // exemptions of the household
};

constexpr int CodeOf(FilingStatus status) {
    return static_cast<int>(status);
}

// Years without an entry keep their code: one that a program set stands without a text.
void ReadFilingCodes(SetWork& work) {
    EntryTexts texts;
    UnpackEntryTexts(work.Set.ItemTexts[Status], texts);
    for (int year = 1; year <= work.PlanYears(); ++year) {
        if (!texts[year].empty()) work.Item(Status, year) = CodeOf(StatusOfEntry(texts[year]));
    }
}

// Two years as qualifying widow or widower, then head of the household, while others live there.
FilingStatus SurvivorStatus(double persons, int yearsSinceDeath) {
    if (persons <= 1) return FilingStatus::Single;
    return yearsSinceDeath <= 1 ? FilingStatus::QualifyingWidow : FilingStatus::HeadOfHousehold;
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
        if (statusEntered[year] || before != CodeOf(FilingStatus::Joint)) continue;
        double& persons = work.Item(Persons, year);
        if (!personsEntered[year] && persons >= 2) persons -= 1;
        work.Item(Status, year) = CodeOf(SurvivorStatus(persons, year - firstDeath));
    }
    for (int year = MaxInt(secondDeath, 1); year <= work.PlanYears(); ++year) {
        if (!statusEntered[year]) work.Item(Status, year) = CodeOf(FilingStatus::None);
        if (!personsEntered[year]) work.Item(Persons, year) = 0;
    }
}

}  // namespace

void ConsolidateFilingStatus(SetWork& work) {
    ReadFilingCodes(work);
    if (work.WhatIf()) ApplyDeaths(work);
}

}  // namespace zintra
