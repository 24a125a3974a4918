// The rules that find questions. Each looks at the plan as it stands in one scenario, computed.
//
// To add one, write a function that finds where the question arises and what is usually answered,
// declare it here and name it in the table of questions.cpp. What the planner has entered there,
// also a 0, is his answer. Each rule has rows in tests/analysis/questions_test.cpp.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/slips/entered_set.h"

namespace zintra {

// The entries that the text names are the usual answer. The topic tells the question from others
// about the same item.
Slip Question(std::string_view topic, Slip slip, std::string_view text, const auto&... values) {
    Slips texts;
    texts.Add(std::move(slip), text, values...);
    Slip asked = texts.All().front();
    asked.About = std::string(topic) + ": " + std::to_string(asked.Dsi) + " in " +
                  std::to_string(asked.Scenario);
    return asked;
}

using QuestionRule = std::vector<Slip>(const Plan& plan);

// retirement_plans.cpp
QuestionRule AskAboutRollovers;

// disability.cpp
QuestionRule AskAboutBenefitsOfDisabled;
QuestionRule AskAboutInsuranceOfDisabled;
QuestionRule AskAboutPensionOfDisabled;

// living_costs.cpp
QuestionRule AskAboutLivingCosts;
QuestionRule AskAboutCostsWithoutChildren;

// survivors.cpp
QuestionRule AskAboutPensionOfDead;
QuestionRule AskAboutBenefitOfSurvivor;
QuestionRule AskAboutSurvivorOfDisabled;

// cash.cpp
QuestionRule AskAboutIdleCash;

// work.cpp
QuestionRule AskAboutHealthInsurance;
QuestionRule AskAboutBusiness;

// second_home.cpp
QuestionRule AskAboutSecondHome;

// wage_growth.cpp
QuestionRule AskAboutWageGrowth;

// --- What they share -----------------------------------------------------------------------------

// A death that somebody survives, a disability, or a retirement in the Common Data.
struct Event {
    Person Affected = Person::Client;
    int Year = 0;                        // index
    int Scenario = Profile::CommonData;  // where an answer belongs
};
// The one that the scenario is about; in the retirement the first death at the end of a long life.
std::optional<Event> DeathIn(const Plan& plan);
std::optional<Event> DisabilityIn(const Plan& plan);

// What the scenario has of its own from the event on is the planner's answer; before a death at the
// end of a long life also what he has planned for it.
bool IsAnswered(const EnteredSet& set, int line, const Event& event);

// One answer takes entries in several items.
std::vector<Slip> AtOnce(std::vector<Slip> questions);

// "Ann has died"
std::string WhatHappens(const Plan& plan, const Event& event);

// What somebody earns in the year of the event, had it not happened.
double WagesWithout(const Plan& plan, const Event& event);
double BusinessIncomeWithout(const Plan& plan, const Event& event);

// Grows with prices, and ends with 0.
AdvisedEntries AmountUntil(const Plan& plan, int line, int year, double amount, int end);

// From a year on a part of what the Common Data have, whatever becomes of that. For a scenario.
inline AdvisedEntries PartOfPlan(const EnteredSet& set, int year, double part) {
    return set.Advise(set.Type(), year, PartOfBasePlan(set.Type(), part));
}

// What has been earned before the event of a pension that counts the years of work and the last
// pay: neither grows any more.
double EarnedPartOfPension(const Plan& plan, const Event& event);
// The events have got other years since such a part was entered for this one, and by now it is
// clearly another. More than is usual at most the planner has from the contract.
bool IsOutdated(const EnteredSet& pension, int year, double part, double most);

}  // namespace zintra
