#include <algorithm>

#include "analysis/questions/rules.h"
#include "core/names.h"
#include "platform/text.h"

namespace zintra {

namespace {

std::optional<Event> EndOfWorkIn(const Plan& plan) {
    if (plan.ActiveProfile == Profile::Retirement) return {};
    return IsAboutDeath(plan.ActiveProfile) ? DeathIn(plan) : DisabilityIn(plan);
}

}  // namespace

namespace {

// Also as an expense of another kind, by its name.
bool PaysHealthInsurance(const Plan& plan, const Event& event) {
    const int year = event.Year + 1;
    return std::ranges::any_of(SetsOf(plan, Line::MedicalPremium),
                               [&](const EnteredSet& set) {
                                   return set(Line::MedicalPremium, year) >= 1 ||
                                          IsAnswered(set, Line::MedicalPremium, event);
                               }) ||
           std::ranges::any_of(
               std::array{Line::Household, Line::Medicine, Line::OtherMedical}, [&](int line) {
                   return std::ranges::any_of(SetsOf(plan, line), [&](const EnteredSet& set) {
                       const bool isInsurance =
                           UpperCase(set.Title()).find("INSURANCE") != std::string::npos;
                       return isInsurance && set(line, year) >= 1;
                   });
               });
}

}  // namespace

// An employer's insurance ends with the job that it came with.
std::vector<Slip> AskAboutHealthInsurance(const Plan& plan) {
    constexpr double kUsualPremium = 7000;  // a year, of one person
    constexpr int kLine = Line::MedicalPremium;
    const std::optional<Event> event = EndOfWorkIn(plan);
    if (!event || !IsMarried(plan, event->Year) || WagesWithout(plan, *event) < 1) return {};
    const Person other = OtherOf(event->Affected);
    const int first = event->Year + 1;
    const int medicare = MedicareIndex(plan, other);
    if (medicare <= first || medicare > plan.PlanYears() ||
        WagesOf(plan, other, first) + PayOf(plan, other, first) >= 1 ||
        PaysHealthInsurance(plan, *event)) {
        return {};
    }
    return {
        Question("health insurance",
                 Slip{kLine, Slip::NewSet, kLine, first, "Health Insurance", {}, event->Scenario},
                 "Nobody pays for #'s health insurance when #. If it came with the job, enter "
                 "about #, when Medicare begins.",
                 FirstNameOf(plan, other), WhatHappens(plan, *event),
                 AmountUntil(plan, kLine, first, kUsualPremium, medicare))};
}

namespace {

// Only pay ends by itself. What becomes of the firm is left to the planner.
std::vector<Slip> AskAboutFirmsOf(const Plan& plan, const Event& event, const std::string& reason) {
    // Taxed where the firm keeps it, and so without cash of its own.
    constexpr int kIncome[] = {Line::ClientNoncashPay,
                               Line::SpouseNoncashPay,
                               Line::ClientNoncashBusinessIncome,
                               Line::SpouseNoncashBusinessIncome,
                               Line::LimitedPartnershipIncomeNoncash,
                               Line::OtherIncomeNoncash,
                               Line::PropertyIncome,
                               Line::QualifiedDividendsNoncash};
    const bool hasRetired = plan.ActiveProfile == Profile::Retirement;
    const int sold = event.Year + 1;
    std::vector<Slip> questions;
    for (const FirmLines& firm : kFirms) {
        const double earned =
            BusinessIncomeWithout(plan, event) + (firm.PaysWages ? WagesWithout(plan, event) : 0);
        if (earned < 1) continue;
        for (const EnteredSet& business : SetsOf(plan, firm.Type)) {
            const double value = business(firm.Value, sold);
            if (value < 1 || OwnerOf(plan, business.Dsi()) != event.Affected ||
                business.HasOwnEntries(firm.Value) ||
                business.HasOwnEntries(Line::DepreciableAsset)) {
                continue;
            }
            const auto isPaid = [&](int line) { return business(line, sold) >= 1; };
            if (hasRetired && !std::ranges::any_of(kIncome, isPaid) &&
                !business.GoesOn(firm.Receipts, sold)) {
                continue;
            }
            Slip sale{firm.Type, business.Dsi(), firm.Value, sold, business.Title(),
                      {},        event.Scenario};
            sale.Entries = {{firm.Value, sold, "0"},
                            {firm.Receipts, sold, DecimalText(RoundHalfUp(value))},
                            {firm.Receipts, sold + 1, "0"}};
            std::string more;
            for (const int line : kIncome) {
                if (business(line, sold) == 0) continue;
                sale.Entries.push_back({line, sold, "0"});
                more = " Enter 0 in " + std::to_string(plan.CalendarYear(sold)) +
                       " for its other income, too.";
            }
            // After a death nobody owes tax on it.
            int planned = sold;
            while (planned <= plan.PlanYears() && business(firm.Value, planned) >= 1) ++planned;
            const auto isTaxed = [&](const EnteredSet& set) {
                return set(Line::LongTermGain, planned) >= 1;
            };
            if (hasRetired || (!IsAboutDeath(event.Scenario) && planned <= plan.PlanYears() &&
                               (isTaxed(business) ||
                                std::ranges::any_of(SetsOf(plan, Line::LongTermGain), isTaxed)))) {
                more += " Under Long-Term Gain or Loss enter the gain in " +
                        std::to_string(plan.CalendarYear(sold)) + " and 0 in " +
                        std::to_string(plan.CalendarYear(sold + 1)) + ".";
            }
            questions.push_back(
                Question("business", std::move(sale),
                         "What becomes of this business of # when #? When it is sold, enter 0 in "
                         "#, then under # the price in # and 0 in #.#",
                         value, reason, plan.CalendarYear(sold),
                         std::string(firm.Receipts == Line::CashReceipts ? "Cash Receipts"
                                                                         : "Cash Received"),
                         plan.CalendarYear(sold), plan.CalendarYear(sold + 1), more));
        }
    }
    return questions;
}

}  // namespace

// What a firm pays beside the pay would go on in the retirement, too.
std::vector<Slip> AskAboutBusiness(const Plan& plan) {
    if (const std::optional<Event> event = EndOfWorkIn(plan)) {
        return AskAboutFirmsOf(plan, *event, WhatHappens(plan, *event));
    }
    std::vector<Slip> questions;
    for (const Person person : EachPerson) {
        const Event retirement{person, RetirementIndex(plan, person) - 1};
        if (plan.ActiveProfile != Profile::Retirement || retirement.Year < 1 ||
            retirement.Year >= plan.ComputedYears()) {
            continue;
        }
        std::ranges::copy(
            AskAboutFirmsOf(plan, retirement, FirstNameOf(plan, person) + " has retired"),
            std::back_inserter(questions));
    }
    return questions;
}

}  // namespace zintra
