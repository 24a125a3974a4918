#include <algorithm>

#include "analysis/questions/rules.h"
#include "consolidation/depreciation.h"
#include "core/characteristics.h"
#include "core/names.h"
#include "engine/slips/property_lines.h"
#include "platform/text.h"

namespace zintra {

namespace {

std::optional<Event> EndOfWorkIn(const Plan& plan) {
    if (plan.ActiveProfile == Profile::Retirement) return {};
    return IsAboutDeath(plan.ActiveProfile) ? DeathIn(plan) : DisabilityIn(plan);
}

// Also as an expense of another kind, by its name.
bool PaysHealthInsurance(const Plan& plan, int year) {
    const auto isPaid = [&](const EnteredSet& set) { return set(set.Type(), year) >= 1; };
    return std::ranges::any_of(SetsOf(plan, Line::MedicalPremium), isPaid) ||
           std::ranges::any_of(
               std::array{Line::Household, Line::Medicine, Line::OtherMedical}, [&](int line) {
                   return std::ranges::any_of(SetsOf(plan, line), [&](const EnteredSet& set) {
                       return UpperCase(set.Title()).find("INSURANCE") != std::string::npos &&
                              isPaid(set);
                   });
               });
}

// In the retirement that of the last wages, which a short life can end.
std::optional<Event> EndOfLastJobIn(const Plan& plan) {
    if (plan.ActiveProfile != Profile::Retirement) return EndOfWorkIn(plan);
    for (int year = plan.ComputedYears() - 1; year > 0; --year) {
        for (const Person person : EachPerson) {
            if (plan.GetLineValue(WagesLine(person), year) <= 1) continue;
            const bool hasDied = DeathOf(plan, person) <= year + 1;
            return Event{person, year, hasDied ? Profile::Retirement : Profile::CommonData};
        }
    }
    return {};
}

// Too young for Medicare.
bool NeedsInsurance(const Plan& plan, Person person, int year) {
    return MinInt(MedicareIndex(plan, person), DeathOf(plan, person)) > year;
}

// Those whom the job has insured.
std::vector<Person> InsuredByJob(const Plan& plan, const Event& end) {
    const bool hasRetired = end.Scenario == Profile::CommonData;
    std::vector<Person> insured;
    for (const Person person : EachPerson) {
        const bool isInsured = person == end.Affected ? hasRetired : IsMarried(plan, end.Year);
        if (isInsured && NeedsInsurance(plan, person, end.Year + 1)) insured.push_back(person);
    }
    return insured;
}

// From the end of the job on, until Medicare begins or the plan has premiums of its own.
AdvisedEntries UsualPremiums(const Plan& plan, const std::vector<Person>& insured, int first) {
    constexpr double kUsual = 7000;  // a year, of one person, in the prices of the first one
    AdvisedEntries entries(plan, Line::MedicalPremium);
    double premium = kUsual;
    std::ptrdiff_t before = 0;
    bool grows = true;
    for (int year = 2; year <= plan.PlanYears() && (year <= first || before > 0); ++year) {
        const double growth = plan.GetLineValue(Line::TaxInflationRate, year);
        premium *= 1 + growth / 100;
        if (year < first) continue;
        const auto people = std::ranges::count_if(insured, [&](Person person) {
            return NeedsInsurance(plan, person, year) && !PaysHealthInsurance(plan, year);
        });
        if (people != before) {
            entries.Add(year, DecimalText(100 * RoundHalfUp(premium / 100) * people));
        } else if (!grows && growth > 0) {
            entries.Add(year, "%" + DecimalText(growth));
        }
        grows = people == before;
        before = people;
    }
    return entries;
}

}  // namespace

// An employer's insurance ends with the job that it came with.
std::vector<Slip> AskAboutHealthInsurance(const Plan& plan) {
    constexpr int kLine = Line::MedicalPremium;
    const std::optional<Event> end = EndOfLastJobIn(plan);
    if (!end || WagesWithout(plan, *end) <= 1) return {};
    const int first = end->Year + 1;
    const std::vector<Person> insured = InsuredByJob(plan, *end);
    if (insured.empty() || PaysHealthInsurance(plan, first) ||
        std::ranges::any_of(EachPerson,
                            [&](Person person) { return Earns(plan, person, first); }) ||
        std::ranges::any_of(SetsOf(plan, kLine), [&](const EnteredSet& premium) {
            return IsAnswered(premium, kLine, *end);
        })) {
        return {};
    }
    const std::string name = FirstNameOf(plan, insured.front());
    return {
        Question("health insurance",
                 Slip{kLine, Slip::NewSet, kLine, first, "Health Insurance", {}, end->Scenario},
                 "Nobody pays for #'s health insurance when #, until Medicare begins. If it came "
                 "with the job, enter about #.",
                 insured.size() == 1 ? name : name + " and " + FirstNameOf(plan, insured.back()),
                 WhatHappens(plan, *end), UsualPremiums(plan, insured, first))};
}

namespace {

// What it takes to sell a firm for its value when its owner stops working, typed as the text says.
std::vector<Slip> AskAboutFirm(const Plan& plan, const Event& event, const PropertyLines& firm,
                               const EnteredSet& business) {
    constexpr int kKind = CharacteristicsField::ActivityKind;
    const bool hasRetired = plan.ActiveProfile == Profile::Retirement;
    const int sold = event.Year + 1;
    const std::string year = std::to_string(plan.CalendarYear(sold));
    const std::string next = std::to_string(plan.CalendarYear(sold + 1));
    const double value = business(firm.Value, sold);
    const std::string price = DecimalText(RoundHalfUp(value));
    Slip sale{firm.Type, business.Dsi(), firm.Value, sold, business.Title(), {}, event.Scenario};
    const auto enter = [&](int line, int row, const std::string& entry) {
        sale.Entries.push_back({line, row, entry});
    };
    enter(firm.Value, sold, "0");
    std::string more = " the price in " + year + " and 0 in " + next + ".";
    if (firm.Price == Line::DepreciableAsset) {
        more = " the price, and " + year + " as Year of Sale.";
        enter(firm.Price, AssetField::SaleYear, year);
        enter(firm.Price, AssetField::SalePrice, price);
    } else {
        enter(firm.Price, sold, price);
        enter(firm.Price, sold + 1, "0");
    }
    // Also what comes with a sale that was planned for a later year.
    const int last = hasRetired ? sold : plan.PlanYears();
    const std::size_t entered = sale.Entries.size();
    for (const int line : kYearlyOfProperty) {
        int paid = sold;
        while (paid <= last && business(line, paid) == 0) ++paid;
        if (line != firm.Price && business.HasEntries(line) && paid <= last) enter(line, sold, "0");
    }
    const bool isTaxed = !IsAboutDeath(plan.ActiveProfile);
    const bool isApart = firm.Type == Line::SoleProprietorship;  // its gain has a set of its own
    const bool hasGain = !isApart && firm.Gain == Line::LongTermGain;
    if (hasGain && !isTaxed) enter(firm.Gain, sold, "0");  // also of a sale that is planned later
    if (sale.Entries.size() > entered) {
        more += " Enter 0 in " + year + " for its other income" +
                (hasGain && !isTaxed ? ", gains" : "") + " and costs, too.";
    } else if (hasRetired && !business.GoesOn(firm.Price, sold)) {
        return {};
    }
    if (isTaxed && hasGain) {
        more +=
            " Under Long-Term Gain or Loss enter the gain in " + year + " and 0 in " + next + ".";
        enter(firm.Gain, sold, price);
        enter(firm.Gain, sold + 1, "0");
    }
    const bool hasKind = !isApart && firm.Value == firm.Type;  // other interests have none
    if (isTaxed && hasKind && !business.IsEntered(Line::Characteristics, kKind)) {
        more += " Who has worked in it enters 1 as Kind of Activity.";
        enter(Line::Characteristics, kKind, "1");
    }
    std::vector<Slip> questions{Question(
        "business", std::move(sale),
        "What becomes of this business of # when #? When it is sold, enter 0 in #, then under ##",
        value, WhatHappens(plan, event), year, GetLineName(plan, firm.Price), more)};
    if (isTaxed && isApart) {
        Slip gain{firm.Gain, Slip::NewSet, firm.Gain, sold, business.Title(), {}, event.Scenario};
        gain.Entries = {{firm.Gain, sold, "$" + price}};
        questions.push_back(Question("business", std::move(gain),
                                     "When it is sold, enter the gain in # here, with a dollar "
                                     "sign, and 1 as Kind of Activity.",
                                     year));
    }
    int planned = sold + 1;
    while (planned <= last && !IsGoneFrom(business, firm.Value, planned)) ++planned;
    for (const EnteredSet& gain : SetsOf(plan, Line::LongTermGain)) {
        if (planned > last || gain(gain.Type(), planned) <= 0 ||
            !gain.IsEnteredAnew(gain.Type(), planned)) {
            continue;
        }
        questions.push_back(Question(
            "business",
            Slip{gain.Type(), gain.Dsi(), gain.Type(), planned, gain.Title(), {}, event.Scenario},
            "When the business is sold before, enter #.", gain.Advise(gain.Type(), planned, "0")));
    }
    return AtOnce(std::move(questions));
}

// Only pay ends by itself. What becomes of the firm is left to the planner.
std::vector<Slip> AskAboutFirmsOf(const Plan& plan, const Event& event) {
    std::vector<Slip> questions;
    for (const PropertyLines& firm : kFirms) {
        const double earned =
            BusinessIncomeWithout(plan, event) + (firm.PaysWages ? WagesWithout(plan, event) : 0);
        if (earned < 1) continue;
        for (const EnteredSet& business : SetsOf(plan, firm.Type)) {
            if (business(firm.Value, event.Year + 1) < 1 ||
                OwnerOf(plan, business.Dsi()) != event.Affected ||
                business.HasOwnEntries(firm.Value) ||
                business.HasOwnEntries(Line::DepreciableAsset)) {
                continue;
            }
            std::ranges::copy(AskAboutFirm(plan, event, firm, business),
                              std::back_inserter(questions));
        }
    }
    return questions;
}

}  // namespace

// What a firm pays beside the pay would go on in the retirement, too.
std::vector<Slip> AskAboutBusiness(const Plan& plan) {
    if (const std::optional<Event> event = EndOfWorkIn(plan)) return AskAboutFirmsOf(plan, *event);
    std::vector<Slip> questions;
    for (const Person person : EachPerson) {
        const Event retirement{person, RetirementIndex(plan, person) - 1};
        if (plan.ActiveProfile != Profile::Retirement || retirement.Year < 1 ||
            retirement.Year >= plan.ComputedYears()) {
            continue;
        }
        std::ranges::copy(AskAboutFirmsOf(plan, retirement), std::back_inserter(questions));
    }
    return questions;
}

}  // namespace zintra
