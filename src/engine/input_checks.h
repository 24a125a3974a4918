// Checks of the answers that a plan rests on: who the household is, its taxes, its dates. They say
// what they find; windows show it and decide whether to go on.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/plan_parameters.h"
#include "entry/findings.h"

namespace zintra {

// Who has a last name of his own enters it with the first name.
bool HoldsLastName(std::string_view name);
// Identification. Only these lines are asked; the assumptions go by the name that the form gives
// them.
std::vector<Finding> CheckClientData(const Answers& answers, std::span<const int> lines,
                                     const std::string& assumptions = "Case Assumptions");
// Filing status, exemptions, state, inflation.
std::vector<Finding> CheckTaxData(const Answers& answers);
std::vector<Finding> CheckSurplusCash(const Answers& answers);
// Dates of birth, retirement ages, life expectancies; the spouse's where there is one.
std::vector<Finding> CheckDates(const Answers& answers, bool couple);
// Why nobody can be born then: a line for each reason, none when the date can be taken.
std::string ProblemsOfBirthDate(const std::string& entered, int firstPlanYear);
// The first answer among the dates that can't be taken at all, with the reason as its text.
std::optional<ParameterEntry> FindImpossibleDate(const Plan& plan, const Answers& answers,
                                                 bool couple);
// Children are entered, but no exemptions for them.
std::vector<Finding> CheckExemptionsForChildren(Plan& plan);

// Years of scenario events that the plan doesn't take as they were entered, and those that it
// assumes: a line for each, none when all can be taken.
std::string DescribeMovedEvents(const Plan& plan);

// A question without an answer, for the input error report.
struct MissingInput {
    int Line = 0;
    int EntryIndex = 0;
    Grade Weight = Grade::Informational;
    std::string Field;
    std::string Text;

    bool IsClientData() const { return Line <= zintra::Line::FootNotes; }
};
// Identification first, then taxes and dates. Nobody is asked for a spouse whom he hasn't.
std::vector<MissingInput> FindMissingInput(const Answers& answers);

}  // namespace zintra
