#include <cmath>

#include "analysis/questions/rules.h"
#include "core/characteristics.h"
#include "core/names.h"
#include "engine/entered_benefits.h"

namespace zintra {

// What is entered for the old age alone pays nothing for a disability before. That is about as much
// as the own benefit of the old age, in the prices of the time. Before it the same entry can have
// that of a widow, or of a mother.
std::vector<Slip> AskAboutBenefitsOfDisabled(const Plan& plan) {
    constexpr int kLine = Line::SocialSecurityIncome;
    const std::optional<Event> event = DisabilityIn(plan);
    if (!event || WagesWithout(plan, *event) + BusinessIncomeWithout(plan, *event) < 1) return {};
    const int first = event->Year + 1;
    const int old = UsualYearOfBenefits(plan, event->Affected) - plan.CalendarYear(0);
    const auto benefits = EnteredBenefitsOf(plan, event->Affected);
    const bool isPaid = plan.GetLineValue(BenefitLine(event->Affected), first) >= 1;
    if (isPaid || benefits[static_cast<std::size_t>(first)].IsOwn()) return {};
    for (const EnteredSet& own : SetsOf(plan, kLine)) {
        int begins = first;
        while (begins <= plan.PlanYears() && own(kLine, begins) < 1) ++begins;
        const int usualYear = MinInt(MaxInt(begins, old), plan.PlanYears());
        if (OwnerOf(plan, own.Dsi()) != event->Affected || own(kLine, usualYear) < 1) continue;
        const double prices = 1 + plan.GetLineValue(Line::TaxInflationRate, first) / 100;
        const double amount = own(kLine, usualYear) / std::pow(prices, usualYear - first);
        const auto usual =
            AmountUntil(plan, kLine, first, RoundHalfUp(amount), plan.PlanYears() + 1);
        return {Question(
            "benefits of the disabled",
            Slip{kLine, own.Dsi(), kLine, first, own.Title(), {}, event->Scenario},
            "These benefits begin in #, so Social Security pays nothing when # is disabled in "
            "#. Usually it pays about as much as in #, in the prices of the time: enter #.",
            plan.CalendarYear(begins), FirstNameOf(plan, event->Affected),
            plan.CalendarYear(event->Year), plan.CalendarYear(usualYear), usual)};
    }
    return {};
}

// An employer's policy, which costs nothing and is mostly entered as a share of the pay, pays what
// Social Security leaves open; one of one's own often pays in full.
std::vector<Slip> AskAboutInsuranceOfDisabled(const Plan& plan) {
    constexpr int kTaxation = CharacteristicsField::BenefitTaxation;
    const std::optional<Event> event = DisabilityIn(plan);
    if (!event || plan.GetLineValue(BenefitLine(event->Affected), event->Year + 1) < 1) return {};
    std::vector<Slip> questions;
    for (const EnteredSet& policy : SetsOf(plan, Line::DisabilityInsurance)) {
        const bool isEmployers =
            policy.FirstYearOf(Line::InsurancePremium) == 0 &&
            FollowsOtherValues(policy.Entry(policy.Type(), event->Year), policy.Type());
        if (OwnerOf(plan, policy.Dsi()) != event->Affected || isEmployers ||
            policy.IsEntered(Line::Characteristics, kTaxation)) {
            continue;
        }
        Slip taxation{policy.Type(), policy.Dsi(),   Line::Characteristics,
                      kTaxation,     policy.Title(), {}};
        taxation.Entries = {{Line::Characteristics, kTaxation, "2"}};
        questions.push_back(Question(
            "insurance of the disabled", std::move(taxation),
            "Social Security benefits are taken off what this policy pays. Enter 2 when it "
            "pays in full beside them, or 0."));
    }
    return questions;
}

// A pension that only begins later is entered as that of a whole working life.
std::vector<Slip> AskAboutPensionOfDisabled(const Plan& plan) {
    const std::optional<Event> event = DisabilityIn(plan);
    if (!event) return {};
    const Person person = event->Affected;
    const int line = PensionLine(person);
    std::vector<Slip> questions;
    for (const EnteredSet& pension : SetsOf(plan, line)) {
        const int begins = pension.FirstYearOf(line);
        const double earned = EarnedPartOfPension(plan, *event);
        const bool isAnswered = pension.IsOwnEntry(line, begins)
                                    ? !IsOutdated(pension, begins, earned, 1)
                                    : begins <= event->Year + 1;
        if (begins == 0 || isAnswered) continue;
        questions.push_back(Question(
            "pension of the disabled",
            Slip{line, pension.Dsi(), line, begins, pension.Title(), {}, event->Scenario},
            "# is disabled in #, and this pension begins in #. If it counts the years of work, "
            "enter #.",
            FirstNameOf(plan, person), plan.CalendarYear(event->Year), plan.CalendarYear(begins),
            PartOfPlan(pension, begins, earned)));
    }
    return questions;
}

}  // namespace zintra
