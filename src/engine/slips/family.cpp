#include <algorithm>
#include <cmath>

#include "core/names.h"
#include "engine/slips/rules.h"
#include "entry/entry_defaults.h"
#include "platform/text.h"
#include "tax/federal_amounts.h"
#include "tax/personal_credits.h"

namespace zintra {

namespace {

void AddStatus(Slips& slips, int year, std::string_view text, const auto&... values) {
    slips.Add(Slip{Line::TaxFilingStatus, 0, Line::TaxFilingStatus, year, "Filing Status", {}},
              text, values...);
}

}  // namespace

void CheckFilingStatus(const Plan& plan, Slips& slips) {
    constexpr int kTooLong = 3;  // years
    const FilingStatus status = StatusIn(plan, 1);
    const bool named = !GetClientNames(plan, 0).Spouse.empty();
    const int paid = FirstYearWithPay(plan, Person::Spouse);
    if (paid != 0 && StatusIn(plan, paid) == FilingStatus::Single && !HasSpouse(plan) && named) {
        AddStatus(
            slips, paid,
            "The filing status is Single, so one person is taxed with the pay of both, and "
            "the scenarios leave out #. Enter J for a joint return#. An unmarried couple needs "
            "two plans.",
            FirstNameOf(plan, Person::Spouse),
            paid == 1 ? std::string()
                      : " from the wedding on, such as " + std::to_string(plan.CalendarYear(paid)));
    }
    if (status == FilingStatus::MarriedSeparate && PayOf(plan, Person::Client, 1) > 0 &&
        PayOf(plan, Person::Spouse, 1) > 0) {
        AddStatus(slips, 1,
                  "A separate return holds one person's income, and this one taxes the pay of "
                  "both. Enter J, or leave out what belongs to one of them.");
    }
    if (status == FilingStatus::QualifyingWidow && SetsOf(plan, Line::DependentChild).empty()) {
        AddStatus(slips, 1,
                  "Q is for a widow or widower with a dependent child. Enter S, or the child under "
                  "Dependent Children.");
    } else if (status == FilingStatus::QualifyingWidow && plan.PlanYears() >= kTooLong &&
               StatusIn(plan, kTooLong) == status) {
        AddStatus(slips, kTooLong,
                  "Q is for the two years after the spouse's death. Enter H in #, or S without a "
                  "child.",
                  plan.CalendarYear(kTooLong));
    }
}

// Typed: the pay of a spouse in the first row, which fills all years. Those before the wedding are
// taxed on the client's return.
void CheckPayBeforeWedding(const Plan& plan, Slips& slips) {
    const int wedding = FirstYearMarried(plan);
    if (wedding == 1 || wedding > plan.PlanYears()) return;
    for (const int line : {WagesLine(Person::Spouse), BusinessLine(Person::Spouse)}) {
        for (const EnteredSet& pay : SetsOf(plan, line)) {
            const int first = pay.FirstYearOf(line);
            if (first == 0 || first >= wedding) continue;
            AdvisedEntries entries(plan, line);
            for (int year = first; year < wedding; ++year) entries.Add(year, "$0");
            slips.Add(pay, line, first,
                      "Until the wedding in # #'s pay is taxed on the return of #. Enter #.",
                      plan.CalendarYear(wedding), FirstNameOf(plan, Person::Spouse),
                      FirstNameOf(plan, Person::Client), entries);
        }
    }
}

// --- Children ------------------------------------------------------------------------------------

namespace {

// The first year in which the child isn't on the tax return any more; 0 for one without a year of
// birth.
int FirstYearWithout(const Plan& plan, const EnteredSet& child) {
    if (child(Line::DependentChild, 0) == 0) return 0;
    const int last = RoundToInt(LastYearAsDependent(plan, child.SetLine()));
    return last == 0 ? plan.PlanYears() + 1 : last + 1 - plan.FirstPlanYear() + 1;
}

int AgeOfChild(const Plan& plan, const EnteredSet& child, int year) {
    return plan.CalendarYear(year) - RoundToInt(child(Line::DependentChild, 0));
}

// Those on the tax return of the first year.
int ChildrenOnReturn(const Plan& plan) {
    return static_cast<int>(
        std::ranges::count_if(SetsOf(plan, Line::DependentChild), [&](const EnteredSet& child) {
            return AgeOfChild(plan, child, 1) >= 0 && FirstYearWithout(plan, child) > 1;
        }));
}

int ExemptionsIn(const Plan& plan, int year) {
    const FilingStatus status = StatusIn(plan, year);
    const int entered = RoundToInt(plan.GetLineValue(Line::TotalDependents, year));
    return entered == 0 ? UsualExemptions(status) : MaxInt(entered, FilingPersons(status));
}

}  // namespace

void CheckChildren(const Plan& plan, Slips& slips) {
    const int children = ChildrenOnReturn(plan);
    if (children == 0) return;
    const FilingStatus status = StatusIn(plan, 1);
    const int exemptions = ExemptionsIn(plan, 1);
    const int people = FilingPersons(status) + children;
    const bool onReturn = exemptions >= people;  // else on the other parent's
    if (status == FilingStatus::Single && onReturn) {
        AddStatus(slips, 1, "Who keeps up a home for a child files as head of household. Enter H.");
    }
    const auto isHead = [&](int year) {
        return StatusIn(plan, year) == FilingStatus::HeadOfHousehold;
    };
    const bool withoutChildren = exemptions == FilingPersons(status);
    if (!onReturn && (status == FilingStatus::Joint || (isHead(1) && withoutChildren))) {
        constexpr int kLine = Line::TotalDependents;
        const EnteredSet tax = SetsOf(plan, Line::TaxFilingStatus).front();
        slips.Add(Slip{tax.Type(), 0, kLine, 1, "Exemptions", {}},
                  "The tax return counts # of # people. Enter #. For a child on the return of "
                  "another parent enter # as Dependent Until Age.",
                  exemptions, people, tax.KeepLater(tax.Advise(kLine, 1, std::to_string(people))),
                  plan.CalendarYear(0));
    }
    int alone = 0;  // the first year without any
    for (const EnteredSet& child : SetsOf(plan, Line::DependentChild)) {
        alone = MaxInt(alone, FirstYearWithout(plan, child));
    }
    const bool others = exemptions > people;  // such as a parent
    if (!others && alone <= plan.PlanYears() && isHead(alone - 1) && isHead(alone)) {
        AddStatus(slips, alone,
                  "The last child leaves the tax return in #, and the status stays head of "
                  "household. Enter S for that year.",
                  plan.CalendarYear(alone));
    }
    int single = 2;  // too early, once a child stays longer than was thought
    while (single < alone &&
           !(isHead(single - 1) && StatusIn(plan, single) == FilingStatus::Single)) {
        ++single;
    }
    if (single < alone && alone <= plan.PlanYears()) {
        constexpr int kLine = Line::TaxFilingStatus;
        AdvisedEntries longer(plan, kLine);
        longer.Add(single, "H");
        longer.Add(alone, "S");
        AddStatus(slips, single,
                  "A child is on the tax return up to #, and the status is Single before. Enter #.",
                  plan.CalendarYear(alone - 1), SetsOf(plan, kLine).front().KeepLater(longer));
    }
}

// --- Credits -------------------------------------------------------------------------------------

namespace {

constexpr int kLastYearOfCredits = 2017;  // in the law that the plan carries forward

int ChildrenUnder(int age, const Plan& plan, int year) {
    return static_cast<int>(
        std::ranges::count_if(SetsOf(plan, Line::DependentChild), [&](const EnteredSet& child) {
            const int now = AgeOfChild(plan, child, year);
            return now >= 0 && now < age;
        }));
}

// What a family with children gets by the law of 2017, whose limits for the earned income credit
// grow with prices.
double FamilyCredits(const Plan& plan, int year, double prices) {
    constexpr int kTooOld = 17;
    constexpr double kPayrollTax = 0.0765;
    const FilingStatus status = StatusIn(plan, year);
    const int exemptions = ExemptionsIn(plan, year);
    const int children =
        MinInt(ChildrenUnder(kTooOld, plan, year), exemptions - FilingPersons(status));
    if (children <= 0) return 0;
    const double pay = PayOf(plan, Person::Client, year) + PayOf(plan, Person::Spouse, year);
    const ChildCreditLaw law = PersonalCreditsOf(plan, kLastYearOfCredits, status).Child;
    const double income = LargerOf(plan.GetLineValue(Line::AdjustedGrossIncome, year), pay);
    const double forChildren = ChildTaxCredit(children, income, law);
    EarnedIncomeCreditInputs household;
    household.Exemptions = exemptions;
    household.EarnedIncome = pay / prices;
    household.AdjustedGrossIncome = income / prices;
    return AdditionalChildCredit(forChildren, children, pay, kPayrollTax * pay, law) +
           prices * EarnedIncomeCredit(plan, kLastYearOfCredits, status, household);
}

}  // namespace

// The credits for children and low pay end with 2017 in the plan.
void CheckFamilyCredits(const Plan& plan, Slips& slips) {
    constexpr int kLine = Line::RefundableCredits;
    constexpr double kApart = 500;         // a new amount is worth an entry
    constexpr double kWorthAsking = 2000;  // a year
    if (!SetsOf(plan, kLine).empty()) return;
    std::vector<double> credits(static_cast<std::size_t>(plan.PlanYears() + 1));
    double prices = 1;
    int last = 0;
    const int first = MaxInt(kLastYearOfCredits + 1 - plan.CalendarYear(0), 1);
    for (int year = first; year <= plan.PlanYears(); ++year) {
        prices *= 1 + plan.GetLineValue(Line::TaxInflationRate, year) / 100;
        const double exact = FamilyCredits(plan, year, prices);
        if (exact < kApart) continue;
        credits[static_cast<std::size_t>(year)] = 100 * RoundHalfUp(exact / 100);
        last = year;
    }
    // As a part of the pay they end with it, in every scenario. Of two earners one goes on.
    const std::vector<int> paid = PaidLines(plan, first, last);
    const auto pay = [&](int year) {
        return paid.size() == 1 ? plan.GetLineValue(paid.front(), year) : 0;
    };
    AdvisedEntries entries(plan, kLine);
    double part = 0;  // of the pay, or the amount
    double most = 0;
    for (int year = first; year <= plan.PlanYears(); ++year) {
        const double credit = credits[static_cast<std::size_t>(year)];
        const bool isPart = pay(year) >= 1 && credit > 0;
        const bool ends = credit == 0 && part != 0;
        const double entered = part * (part < 1 ? pay(year) : 1);
        // Pay that rises takes the credits along: a part of it would need an entry every few years.
        const double enough = isPart ? 2 * kApart : kApart;
        if (!ends && std::abs(credit - entered) < enough) continue;
        part = isPart ? RoundHalfUp(1000 * credit / pay(year)) / 1000 : credit;
        entries.Add(year, isPart ? "?" + std::to_string(paid.front()) + "*" + DecimalText(part)
                                 : DecimalText(part));
        most = LargerOf(most, credit);
    }
    if (most < kWorthAsking) return;
    slips.Add(
        Slip{kLine, Slip::NewSet, kLine, entries.All().front().Row, "Refundable Credits", {}},
        "The child tax credit and the earned income credit end with # in the plan, so the taxes of "
        "later years are too high for this family. By the law of that year enter #, or 0 to leave "
        "them out.#",
        kLastYearOfCredits, entries,
        std::string(paid.size() == 1 ? " As a part of the pay they end with it." : ""));
}

namespace {

// The first one in which all children are older; `unknown` without children in the plan.
int YearWithoutChildrenOf(int age, const Plan& plan, int unknown) {
    int youngest = 0;
    for (const EnteredSet& child : SetsOf(plan, Line::DependentChild)) {
        youngest = MaxInt(youngest, RoundToInt(child(Line::DependentChild, 0)));
    }
    return youngest == 0 ? unknown : youngest + age + 1 - plan.FirstPlanYear() + 1;
}

}  // namespace

void CheckEducation(const Plan& plan, const EnteredSet& costs, Slips& slips) {
    constexpr int kLastAge = 21;
    constexpr int kStudy = 4;  // years
    constexpr int kLong = 10;
    const int line = costs.Type();
    const int first = costs.FirstYearOf(line);
    const int ends = MaxInt(YearWithoutChildrenOf(kLastAge, plan, 0), first + kStudy);
    if (first == 0 || plan.PlanYears() - ends < kLong || !costs.GoesOn(line, ends)) return;
    slips.Add(costs, line, ends, "These costs of study go on for life. Enter #.",
              costs.Advise(line, ends, "0"));
}

// Typed: what the care costs, or the credit of one year, which goes on for life.
void CheckCareCredit(const Plan& plan, const EnteredSet& care, Slips& slips) {
    constexpr int kTooOld = 13;
    constexpr double kCostsOfOne = 3000;  // that are credited at most
    constexpr double kCostsOfMore = 6000;
    constexpr double kUsualShare = 0.2;
    constexpr double kLargestShare = 0.35;  // at low pay
    constexpr double kLowPay = 43000;
    const int line = care.Type();
    const int first = care.FirstYearOf(line);
    if (first == 0) return;

    const double amount = care(line, first);
    const double pay = PayOf(plan, Person::Client, first) + PayOf(plan, Person::Spouse, first);
    const double costs = ChildrenUnder(kTooOld, plan, first) == 1 ? kCostsOfOne : kCostsOfMore;
    if (amount > costs * (pay > kLowPay ? kUsualShare : kLargestShare)) {
        const double credit = kUsualShare * SmallerOf(amount, costs);
        return slips.Add(care, line, first,
                         "The law credits less than # for child care. When this is what the care "
                         "costs, enter #. The # belong under Household.",
                         amount, care.Advise(line, first, DecimalText(credit)), amount);
    }
    const int ends = YearWithoutChildrenOf(kTooOld, plan, first + kTooOld);
    if (ends <= first || !care.GoesOn(line, ends)) return;
    slips.Add(care, line, ends,
              "The credit of # for child care goes on for life. Enter #: the children are 13 by "
              "then.",
              amount, care.Advise(line, ends, "0"));
}

}  // namespace zintra
