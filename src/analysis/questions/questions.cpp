#include "analysis/questions/questions.h"

#include <algorithm>

#include "analysis/questions/rules.h"
#include "analysis/questions/trials.h"
#include "core/household.h"

namespace zintra {

namespace {

// In the order in which they are asked.
constexpr QuestionRule* kRules[] = {AskAboutRollovers,          AskAboutLaterAmounts,
                                    AskAboutBenefitsOfDisabled, AskAboutPensionOfDisabled,
                                    AskAboutCostsOfSurvivor,    AskAboutPensionOfDead,
                                    AskAboutLargerBenefit,      AskAboutHealthInsurance,
                                    AskAboutBusiness,           AskAboutCostsWithoutChildren};

constexpr std::size_t kMostAtOnce = 3;

// After the death of somebody single there is nobody to ask for.
bool HasScenario(const Plan& plan, int scenario) {
    return HasSpouse(plan) || (!IsAboutSpouse(scenario) && !IsAboutDeath(scenario));
}

}  // namespace

std::vector<Slip> FindQuestions(const Plan& plan) {
    Trials trials(plan);
    std::vector<Slip> asked;
    const auto isOpen = [&](const Slip& slip) {
        return !plan.Told.contains(slip.Name()) &&
               std::ranges::find(asked, slip.About, &Slip::About) == asked.end();
    };
    for (QuestionRule* const rule : kRules) {
        for (int scenario = Profile::Retirement; scenario < Profile::Count; ++scenario) {
            if (!HasScenario(plan, scenario)) continue;
            const Plan* shown = trials.In(scenario);
            if (shown == nullptr) continue;
            for (const Question& question : rule(*shown)) {
                if (!isOpen(question.Asked) || !trials.ChangesResult(question, scenario)) continue;
                asked.push_back(question.Asked);
                if (asked.size() == kMostAtOnce) return asked;
            }
        }
    }
    return asked;
}

}  // namespace zintra
