#include <cmath>

#include "analysis/questions/rules.h"
#include "core/characteristics.h"
#include "core/names.h"
#include "engine/entered_benefits.h"

namespace zintra {

// What is entered for the old age alone pays nothing for a disability before. That is about as
// much, in the prices of the time.
std::vector<Question> AskAboutBenefitsOfDisabled(const Plan& plan) {
    constexpr int kLine = Line::SocialSecurityIncome;
    const std::optional<Event> event = DisabilityIn(plan);
    if (!event || WagesWithout(plan, *event) + BusinessIncomeWithout(plan, *event) < 1) return {};
    const int first = event->Year + 1;
    const auto benefits = EnteredBenefitsOf(plan, event->Affected);
    const bool isPaid = plan.GetLineValue(BenefitLine(event->Affected), first) >= 1;
    if (isPaid || benefits[static_cast<std::size_t>(first)].IsOwn) return {};
    for (const EnteredSet& own : SetsOf(plan, kLine)) {
        const int begins = own.FirstYearOf(kLine);
        if (OwnerOf(plan, own.Dsi()) != event->Affected || begins <= first) continue;
        const double prices = 1 + plan.GetLineValue(Line::TaxInflationRate, first) / 100;
        const double amount = own(kLine, begins) / std::pow(prices, begins - first);
        const NewAmount usual(plan, own, first, amount, begins);
        return {{"benefits of the disabled",
                 Slip{kLine, own.Dsi(), kLine, first, own.Title(), {}, event->Scenario},
                 usual.Entries(),
                 "These benefits begin in #, so Social Security pays nothing when # is disabled in "
                 "#. Usually it pays about as much then, in the prices of the time: enter #.",
                 plan.CalendarYear(begins), FirstNameOf(plan, event->Affected),
                 plan.CalendarYear(event->Year), usual.Text()}};
    }
    return {};
}

// An employer's policy pays what Social Security leaves open; one of one's own often pays in full.
std::vector<Question> AskAboutInsuranceOfDisabled(const Plan& plan) {
    constexpr int kTaxation = CharacteristicsField::BenefitTaxation;
    const std::optional<Event> event = DisabilityIn(plan);
    if (!event || plan.GetLineValue(BenefitLine(event->Affected), event->Year + 1) < 1) return {};
    std::vector<Question> questions;
    for (const EnteredSet& policy : SetsOf(plan, Line::DisabilityInsurance)) {
        if (OwnerOf(plan, policy.Dsi()) != event->Affected ||
            policy.IsEntered(Line::Characteristics, kTaxation)) {
            continue;
        }
        const auto paysPremiums = [&](int profile) {
            const ProfileScope scope(plan, profile);
            return policy.FirstYearOf(Line::InsurancePremium) != 0;
        };
        const std::string taxation =
            paysPremiums(event->Scenario) || paysPremiums(Profile::CommonData) ? "2" : "1";
        questions.emplace_back(
            "insurance of the disabled",
            Slip{policy.Type(), policy.Dsi(), Line::Characteristics, kTaxation, policy.Title(), {}},
            Question::Entries{{Line::Characteristics, kTaxation, taxation}},
            "Social Security benefits are taken off what this policy pays. Enter # when it pays in "
            "full beside them, or 0.",
            taxation);
    }
    return questions;
}

// A pension that only begins later is entered as that of a whole working life.
std::vector<Question> AskAboutPensionOfDisabled(const Plan& plan) {
    constexpr double kUsualStart = 22;  // age
    const std::optional<Event> event = DisabilityIn(plan);
    if (!event) return {};
    const Person person = event->Affected;
    const int line = PensionLine(person);
    const double entered = SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, person);
    const double start = DateOf(plan, PersonalDate::BirthYear, person) +
                         (entered > 0 ? entered : kUsualStart) - plan.FirstPlanYear() + 1;
    const double share = NotNegative(event->Year - start) / (RetirementIndex(plan, person) - start);
    std::vector<Question> questions;
    for (const EnteredSet& pension : SetsOf(plan, line)) {
        const int begins = pension.FirstYearOf(line);
        if (begins <= event->Year + 1 || pension.HasOwnEntries(line)) continue;
        const auto less =
            NewAmount::InProportion(plan, pension, begins, pension(line, begins) * share);
        questions.emplace_back(
            "pension of the disabled",
            Slip{line, pension.Dsi(), line, begins, pension.Title(), {}, event->Scenario},
            less.Entries(),
            "This pension of # from # on is that of a whole working life. # is disabled in #: by "
            "the years of work enter #, or what the employer would pay.",
            pension(line, begins), plan.CalendarYear(begins), FirstNameOf(plan, person),
            plan.CalendarYear(event->Year), less.Text());
    }
    return questions;
}

}  // namespace zintra
