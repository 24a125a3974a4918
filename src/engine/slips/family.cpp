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
                  "Q is for the two years after the spouse's death. Enter H from then on, or S "
                  "without a child.");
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
            entries.Add(first, "0");
            const std::string growth = pay.Entry(line, wedding + 1);
            if (pay(line, wedding) > 0) {
                entries.Add(wedding, DecimalText(RoundHalfUp(pay(line, wedding))));
                if (growth.starts_with("%")) entries.Add(wedding + 1, growth);
            }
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

int ChildrenIn(const Plan& plan, int year) {
    return static_cast<int>(
        std::ranges::count_if(SetsOf(plan, Line::DependentChild), [&](const EnteredSet& child) {
            return AgeOfChild(plan, child, year) >= 0 && FirstYearWithout(plan, child) > year;
        }));
}

int PeopleIn(const Plan& plan, int year) {
    return FilingPersons(StatusIn(plan, year)) + ChildrenIn(plan, year);
}

int ExemptionsIn(const Plan& plan, int year) {
    const FilingStatus status = StatusIn(plan, year);
    const int entered = RoundToInt(plan.GetLineValue(Line::TotalDependents, year));
    return entered == 0 ? UsualExemptions(status) : MaxInt(entered, FilingPersons(status));
}

bool IsJoint(const Plan& plan, int year) {
    return StatusIn(plan, year) == FilingStatus::Joint;
}

// The exemptions of a couple from a year on, and of each later year in which there are more, with
// `others` whom they support.
AdvisedEntries ExemptionsFrom(const Plan& plan, int first, int others = 0) {
    AdvisedEntries entries(plan, Line::TotalDependents);
    int most = 0;
    for (int year = first; year <= plan.PlanYears(); ++year) {
        const int people = PeopleIn(plan, year) + others;
        if (!IsJoint(plan, year) || people <= most) continue;
        most = people;
        entries.Add(year, std::to_string(people));
    }
    return entries;
}

void AddExemptions(Slips& slips, int year, std::string_view text, const auto&... values) {
    slips.Add(Slip{Line::TaxFilingStatus, 0, Line::TotalDependents, year, "Exemptions", {}}, text,
              values...);
}

// Children who come later, by birth or with a wedding, need an entry for that year.
void CheckExemptionsOfCouple(const Plan& plan, Slips& slips) {
    const int others = ExemptionsIn(plan, 1) - PeopleIn(plan, 1);
    for (int year = 1; year <= plan.PlanYears(); ++year) {
        if (!IsJoint(plan, year) || ChildrenIn(plan, year) == 0) continue;
        const int exemptions = ExemptionsIn(plan, year);
        const int people = PeopleIn(plan, year);
        if (exemptions < people) {
            const std::string before = std::to_string(plan.FirstPlanYear() - 1);
            return AddExemptions(
                slips, year,
                "The tax return# counts # people. With the children it is #. Enter #.#",
                year == 1 ? std::string() : " of " + std::to_string(plan.CalendarYear(year)),
                exemptions, people, ExemptionsFrom(plan, year),
                year == 1 ? " For a child on the return of another parent enter " + before +
                                " as Dependent Until Age."
                          : std::string());
        }
        const bool isBirth = year > 1 && IsJoint(plan, 1) && people > PeopleIn(plan, year - 1);
        if (isBirth && others > 0 && exemptions == ExemptionsIn(plan, year - 1)) {
            return AddExemptions(slips, 1,
                                 "The tax return counts # people from # on, also before the birth "
                                 "in #. Enter #. If somebody else is among them, such as a parent, "
                                 "enter #.",
                                 exemptions, plan.FirstPlanYear(), plan.CalendarYear(year),
                                 ExemptionsFrom(plan, 1), ExemptionsFrom(plan, year, others));
        }
    }
}

}  // namespace

void CheckChildren(const Plan& plan, Slips& slips) {
    CheckExemptionsOfCouple(plan, slips);
    int alone = 0;  // the first year without any
    for (const EnteredSet& child : SetsOf(plan, Line::DependentChild)) {
        alone = MaxInt(alone, FirstYearWithout(plan, child));
    }
    if (ChildrenIn(plan, 1) == 0) return;
    const int exemptions = ExemptionsIn(plan, 1);
    const int people = PeopleIn(plan, 1);
    const bool onReturn = exemptions >= people;  // else on the other parent's
    if (StatusIn(plan, 1) == FilingStatus::Single && onReturn) {
        AddStatus(slips, 1, "Who keeps up a home for a child files as head of household. Enter H.");
    }
    const auto isHead = [&](int year) {
        return StatusIn(plan, year) == FilingStatus::HeadOfHousehold;
    };
    if (isHead(1) && exemptions == FilingPersons(FilingStatus::HeadOfHousehold)) {
        return AddExemptions(slips, 1,
                             "The tax return counts # alone. With the children it is #. Enter #.",
                             FirstNameOf(plan, Person::Client), people, people);
    }
    const bool others = exemptions > people;  // such as a parent
    if (!others && alone <= plan.PlanYears() && isHead(alone - 1) && isHead(alone)) {
        AddStatus(slips, alone,
                  "The last child leaves the tax return in #, and the status stays head of "
                  "household. Enter S for that year.",
                  plan.CalendarYear(alone));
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
    constexpr double kApart = 500;         // a new amount is worth an entry
    constexpr double kWorthAsking = 5000;  // of all years
    if (!SetsOf(plan, Line::RefundableCredits).empty()) return;
    AdvisedEntries entries(plan, Line::RefundableCredits);
    int first = 0;
    double entered = 0;
    double all = 0;
    const double rate = plan.GetLineValue(Line::TaxInflationRate, 1);
    double prices =
        std::pow(1 + rate / 100, MaxInt(plan.FirstPlanYear() - kLastYearOfCredits - 1, 0));
    for (int year = 1; year <= plan.PlanYears(); ++year) {
        if (plan.CalendarYear(year) <= kLastYearOfCredits) continue;
        prices *= 1 + plan.GetLineValue(Line::TaxInflationRate, year) / 100;
        const double exact = FamilyCredits(plan, year, prices);
        const double credit = exact < kApart ? 0 : 100 * RoundHalfUp(exact / 100);
        const bool ends = credit == 0 && entered > 0;
        all += credit;
        if (!ends && std::abs(credit - entered) < kApart) continue;
        if (first == 0) first = year;
        entered = credit;
        entries.Add(year, DecimalText(credit));
    }
    if (all < kWorthAsking) return;
    slips.Add(Slip{Line::RefundableCredits,
                   Slip::NewSet,
                   Line::RefundableCredits,
                   first,
                   "Refundable Credits",
                   {}},
              "The child tax credit and the earned income credit end with # in the plan, so the "
              "taxes of later years are too high for this family. By the law of that year enter #, "
              "or 0 to leave them out.",
              kLastYearOfCredits, entries);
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
    const int last = plan.PlanYears();
    const int ends = MaxInt(YearWithoutChildrenOf(kLastAge, plan, 0), first + kStudy);
    if (first == 0 || last - ends < kLong || !costs.GoesOn(line, last)) return;
    AdvisedEntries entries(plan, line);
    entries.Add(ends, "0");
    slips.Add(costs, line, ends, "These costs of study go on for life. Enter #.", entries);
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

    const int ends = YearWithoutChildrenOf(kTooOld, plan, first + kTooOld);
    const double amount = care(line, first);
    const double pay = PayOf(plan, Person::Client, first) + PayOf(plan, Person::Spouse, first);
    const double costs = ChildrenUnder(kTooOld, plan, first) == 1 ? kCostsOfOne : kCostsOfMore;
    const bool tooHigh = amount > costs * (pay > kLowPay ? kUsualShare : kLargestShare);
    const bool goesOn = ends > first && ends <= plan.PlanYears() && care(line, ends) > 0;
    if (!tooHigh && !goesOn) return;

    AdvisedEntries entries(plan, line);
    if (tooHigh) entries.Add(first, DecimalText(kUsualShare * SmallerOf(amount, costs)));
    if (goesOn) entries.Add(ends, "0");
    slips.Add(care, line, tooHigh ? first : ends,
              tooHigh ? "The law credits less than # for child care. When this is what the care "
                        "costs, enter #. The # belong under Household."
                      : "The credit of # for child care goes on for life. Enter #: the children "
                        "are 13 by then.",
              amount, entries, amount);
}

}  // namespace zintra
