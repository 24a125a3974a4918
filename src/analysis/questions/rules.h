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

struct Question {
    using Entry = Slip::Entry;
    using Entries = std::vector<Entry>;

    // The topic tells it from other questions about the same item. The answer is the usual one.
    Question(std::string_view topic, Slip slip, Entries answer, std::string_view text,
             const auto&... values) {
        slip.Entries = std::move(answer);
        Slips texts;
        texts.Add(std::move(slip), text, values...);
        Asked = texts.All().front();
        Asked.About = std::string(topic) + ": " + std::to_string(Asked.Dsi) + " in " +
                      std::to_string(Asked.Scenario);
    }

    Slip Asked;
};

using QuestionRule = std::vector<Question>(const Plan& plan);

// retirement_plans.cpp
QuestionRule AskAboutRollovers;

// disability.cpp
QuestionRule AskAboutBenefitsOfDisabled;
QuestionRule AskAboutInsuranceOfDisabled;
QuestionRule AskAboutPensionOfDisabled;

// survivors.cpp
QuestionRule AskAboutCostsOfSurvivor;
QuestionRule AskAboutCostsWithoutChildren;
QuestionRule AskAboutPensionOfDead;
QuestionRule AskAboutLargerBenefit;

// cash.cpp
QuestionRule AskAboutIdleCash;

// work.cpp
QuestionRule AskAboutHealthInsurance;
QuestionRule AskAboutBusiness;

// later_amounts.cpp
QuestionRule AskAboutLaterAmounts;

// wage_growth.cpp
QuestionRule AskAboutWageGrowth;

// --- What they share -----------------------------------------------------------------------------

// A death that somebody survives, or a disability.
struct Event {
    Person Affected = Person::Client;
    int Year = 0;                        // index
    int Scenario = Profile::CommonData;  // where an answer belongs
};
// The one that the scenario is about. In the retirement the first death at the end of a long life:
// it belongs to the plan itself.
std::optional<Event> DeathIn(const Plan& plan);
std::optional<Event> DisabilityIn(const Plan& plan);

// Whether something new begins in the year of the event or in the next one: the planner's answer.
bool IsAnswered(const EnteredSet& set, int line, const Event& event);

// What somebody earns in the year of the event, had it not happened.
double WagesWithout(const Plan& plan, const Event& event);
double BusinessIncomeWithout(const Plan& plan, const Event& event);

constexpr int PensionLine(Person person) {
    return person == Person::Client ? Line::ClientPensionIncome : Line::SpousePensionIncome;
}

// Whether the plan itself changes there with the first death at the end of a long life. In the
// scenario of an earlier death that has happened already.
bool IsChangeOfPlannedDeath(const Plan& plan, int year);

// An amount from a year on, that grows as the plan itself does there, or from another year on.
class NewAmount {
  public:
    NewAmount(const Plan& plan, const EnteredSet& set, int year, double amount, int growthFrom = 0);
    // It also replaces what the plan has in later years: that changes in proportion.
    static NewAmount InProportion(const Plan& plan, const EnteredSet& set, int year, double amount);

    const Question::Entries& Entries() const { return entries_; }
    std::string Text() const;  // "66566 in 2019, and %2.5 in 2020"

  private:
    void AddLaterAmounts(const EnteredSet& set, double share);

    const Plan& plan_;
    Question::Entries entries_;
};

}  // namespace zintra
