#include "analysis/questions/questions.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "analysis/questions/rules.h"
#include "analysis/questions/trials.h"
#include "core/household.h"

namespace zintra {

namespace {

enum class Role {
    Agrees,    // asked wherever the Retirement has it: letters are read side by side
    Tells,     // a fact: asked where the answer changes the result, or clearly what is left
    Corrects,  // a habit: asked where it changes the result
    Helps,     // the same, but it changes nothing where nothing lacks
    Underlies  // all advice: asked wherever something lacks
};
// In the order in which they are asked.
constexpr struct {
    QuestionRule* Find;
    Role Of;
} kRules[] = {{AskAboutIdleCash, Role::Underlies},
              {AskAboutRollovers, Role::Helps},
              {AskAboutBenefitsOfDisabled, Role::Helps},
              {AskAboutInsuranceOfDisabled, Role::Helps},
              {AskAboutPensionOfDisabled, Role::Tells},
              {AskAboutLivingCosts, Role::Corrects},
              {AskAboutPensionOfDead, Role::Tells},
              {AskAboutSurvivorOfDisabled, Role::Agrees},
              {AskAboutHealthInsurance, Role::Corrects},
              {AskAboutBusiness, Role::Tells},
              {AskAboutSecondHome, Role::Corrects},
              {AskAboutCostsWithoutChildren, Role::Helps},
              {AskAboutWageGrowth, Role::Corrects},
              {AskAboutBenefitOfSurvivor, Role::Tells}};  // estimated by these wages

constexpr std::size_t kMostAtOnce = 3;

// After the death of somebody single there is nobody to ask for.
bool HasScenario(const Plan& plan, int scenario) {
    return HasSpouse(plan) || (!IsAboutSpouse(scenario) && !IsAboutDeath(scenario));
}

// Also when the slip has been left as it is.
bool IsAskedBy(const Slip& slip, const Slip& question) {
    return slip.Dsi == question.Dsi && slip.Scenario == question.Scenario &&
           slip.Line == question.Line;
}

// What a question advises can depend on an answer: a new item of the Common Data counts in the
// scenarios, too, and the growth of wages in the benefits that are estimated.
bool Depends(const Slip& question, const Slip& asked) {
    if (asked.Line == Line::OasdiWageBase) return question.Line == Line::SocialSecurityIncome;
    return asked.Scenario == Profile::CommonData && asked.Dsi == Slip::NewSet &&
           question.Dsi == Slip::NewSet && asked.Line == question.Line &&
           question.Scenario != Profile::CommonData;
}

// What the planner has entered in one scenario alone can be answered only there.
int WhereToAnswer(const Plan& plan, const Slip& asked, int scenario) {
    const bool isCommon =
        asked.Dsi <= 0 || plan.FindSetLine(Profile::CommonData, asked.SetType, asked.Dsi) != 0;
    return isCommon ? asked.Scenario : scenario;
}

// Small accounts can matter together, and are then all asked about. Where they don't, none has to
// be tried alone.
void KeepThoseThatMatter(std::vector<Slip>& questions, Trials& trials, int scenario, Role role) {
    const auto matter = [&](std::span<const Slip> some) {
        return trials.ChangeResult(some, scenario,
                                   role == Role::Tells ? Matter::Left : Matter::Needs);
    };
    if (questions.empty() || !matter(questions)) return questions.clear();
    if (questions.front().About == questions.back().About) return;
    std::vector<Slip> kept;
    for (auto next = questions.begin(); next != questions.end() && kept.size() < kMostAtOnce;) {
        const auto first = next;
        while (next != questions.end() && next->About == first->About) ++next;
        if (matter({first, next})) kept.insert(kept.end(), first, next);
    }
    if (!kept.empty()) questions = std::move(kept);
}

// The scenarios in which the usual answer decides whether the money lasts.
std::string DecidedBy(const std::string& about, const std::vector<Slip>& questions,
                      const Plan& plan, Trials& trials) {
    std::vector<Slip> parts;
    std::ranges::copy_if(questions, std::back_inserter(parts),
                         [&](const Slip& part) { return part.About == about; });
    const int answered = parts.front().Scenario;
    std::string decided;
    for (int scenario = Profile::Retirement; scenario < Profile::Count; ++scenario) {
        const bool isConcerned = answered == Profile::CommonData || answered == scenario;
        if (isConcerned && HasScenario(plan, scenario) &&
            trials.ChangeResult(parts, scenario, Matter::Verdict)) {
            decided += std::to_string(scenario);
        }
    }
    return decided;
}

// Whether the planner has left the question as it is when it decided as much.
bool IsLeft(const Plan& plan, const Slip& question) {
    const std::string left = question.About + Slip::DecidesWord;
    return std::ranges::any_of(plan.Told, [&](const std::string& told) {
        if (!told.starts_with(left)) return told == question.About;  // in an earlier version
        return std::ranges::all_of(question.Decides, [&](char scenario) {
            return told.find(scenario, left.size()) != std::string::npos;
        });
    });
}

}  // namespace

std::vector<Slip> FindQuestions(const Plan& plan, const std::vector<Slip>& slips,
                                const TimeLimit& limit) {
    Trials trials(plan, limit);
    std::vector<Slip> asked;
    std::map<std::string, std::string> decisions;  // by what the question is about
    const auto addDecisions = [&](Slip& question, const std::vector<Slip>& found) {
        const auto [known, isNew] = decisions.try_emplace(question.About);
        if (isNew) known->second = DecidedBy(question.About, found, plan, trials);
        question.Decides = known->second;
    };
    const auto isOpen = [&](const Slip& slip) {
        return std::ranges::none_of(slips,
                                    [&](const Slip& told) { return IsAskedBy(told, slip); }) &&
               std::ranges::none_of(asked, [&](const Slip& other) {
                   return other.About == slip.About || Depends(slip, other);
               });
    };
    for (const auto& [find, role] : kRules) {
        for (int scenario = Profile::Retirement; scenario < Profile::Count; ++scenario) {
            if (!HasScenario(plan, scenario)) continue;
            const Plan* shown = trials.In(scenario);
            if (shown == nullptr || (role > Role::Corrects && !trials.IsShortIn(scenario)))
                continue;
            for (const int where : {int{Profile::CommonData}, scenario}) {
                std::vector<Slip> found = find(*shown);
                std::erase_if(found, [&](Slip& question) {
                    question.Scenario = WhereToAnswer(plan, question, scenario);
                    return question.Scenario != where || !isOpen(question);
                });
                for (Slip& question : found) {
                    if (IsLeft(plan, question)) addDecisions(question, found);
                }
                std::erase_if(found, [&](const Slip& slip) { return IsLeft(plan, slip); });
                if (role != Role::Agrees && role != Role::Underlies) {
                    KeepThoseThatMatter(found, trials, scenario, role);
                }
                for (Slip& question : found) {
                    const bool isOther = asked.empty() || question.About != asked.back().About;
                    if (isOther && asked.size() >= kMostAtOnce) return asked;
                    addDecisions(question, found);
                    asked.push_back(question);
                }
            }
        }
    }
    return asked;
}

}  // namespace zintra
