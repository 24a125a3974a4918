/*
 * Works out which part of an asset gets a new tax cost when an owner dies. The constructor fixes a
 * year and a part for each person, NewPartIn adds up the parts of one year, and InheritedParts
 * pairs them with the asset's value one year index earlier, in the order of the deaths.
 * HasOwnEntry stands apart: it compares a scenario's entry with the common one.
 */
#include "consolidation/cost_at_death.h"

#include "core/characteristics.h"
#include "core/personal_dates.h"
#include "entry/entry_defaults.h"
#include "platform/number.h"

namespace zintra {

namespace {

// Who was expected to die before the plan counts as dead from its first year on: the cost has
// changed already.
bool IsExpectedToLive(const Plan& plan, Person person) {
    const double age = EnteredDate(plan, PersonalDate::LifeExpectancy, person);
    const double birthYear = DateOf(plan, PersonalDate::BirthYear, person);
    // An age of 0 passes. Birth in 1930 and an age of 70 give 2000, so with a plan from 2001 the
    // person is passed over.
    return age == 0 || birthYear + age >= plan.FirstPlanYear();
}

double PartOf(Person deceased, const Ownership& owner) {
    if (owner.IsTrust()) return 0;
    return owner.Holder == Holder::Community ? 1 : owner.ShareOf(deceased);
}

}  // namespace

CostAtDeath::CostAtDeath(const Plan& plan, const Ownership& owner) {
    for (const Person person : EachPerson) {
        const bool isSomebody = person == Person::Client || HasSpouse(plan);
        if (!isSomebody || !IsExpectedToLive(plan, person)) continue;
        const auto place = static_cast<std::size_t>(person);
        deaths_[place] = DeathOf(plan, person);
        parts_[place] = PartOf(person, owner);
    }
}

double CostAtDeath::NewPartIn(int yearIndex) const {
    double part = 0;
    for (std::size_t person = 0; person < deaths_.size(); ++person) {
        if (deaths_[person] == yearIndex) part += parts_[person];
    }
    // When both die in one year, community property adds up to 1 + 1; the cap keeps it at the
    // whole.
    return SmallerOf(part, 1);
}

std::vector<InheritedPart> InheritedParts(const SetWork& work, int saleYearIndex) {
    constexpr int kValue = 0;  // item
    std::vector<InheritedPart> parts;
    // A value that remains in the year of the sale means that the asset was not sold as a whole.
    if (saleYearIndex < 1 || saleYearIndex > work.PlanYears() ||
        work.Item(kValue, saleYearIndex) != 0) {
        return parts;
    }
    const Ownership owner =
        OwnershipOfCode(work.Household, work.Characteristic(CharacteristicsField::Owner));
    const CostAtDeath atDeath(work.Household, owner);
    for (int year = 1; year <= saleYearIndex; ++year) {
        const double part = atDeath.NewPartIn(year);
        const double value = work.Item(kValue, year - 1);
        if (part > 0 && value > 0)
            parts.push_back({work.Household.CalendarYear(year), part, value});
    }
    return parts;
}

bool HasOwnEntry(const SetWork& work, int item, int yearIndex) {
    if (BelongsToProfile(work.Set)) return false;
    const std::string own = GetEntryText(work.Set.ItemTexts[item], yearIndex);
    return !own.empty() && own != GetEntryText(work.Set.CommonItemTexts[item], yearIndex);
}

}  // namespace zintra
