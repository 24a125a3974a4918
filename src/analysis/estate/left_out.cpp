#include "analysis/estate/left_out.h"

#include <algorithm>
#include <array>

#include "core/characteristics.h"
#include "tax/state_estate_tax.h"

namespace zintra {
namespace {

constexpr const char* kBequests =
    "By the will others inherit; the scenarios leave it to the spouse.";

bool IsUntaxed(const Plan& plan, int setType, int dsi, int yearIndex) {
    const int balances = plan.FindSetLine(setType + BalanceOffset, dsi);
    return balances != 0 && plan.GetSetLineValue(balances, yearIndex) >= 1 &&
           !IsRothPlan(setType, Characteristic(plan, dsi, CharacteristicsField::Kind));
}

bool CountsStateTax(const Plan& plan) {
    const SettingsOfEstates settings = ReadEstateSettings(plan);
    return std::ranges::any_of(settings, [](const EstateSettings& estate) {
        return estate.StateTax != StateTaxMethod::None ||
               estate.Overridden(EstateOverride::StateTax);
    });
}

}  // namespace

bool LeavesUntaxedAccounts(const Plan& plan, const ProjectedDeath& death) {
    constexpr std::array kKinds{Line::Ira, Line::CompanyRetirementPlan, Line::KeoghPlans};
    const int yearIndex = IndexOfBalances(plan, death);
    return std::ranges::any_of(kKinds, [&](int setType) {
        return std::ranges::any_of(plan.SetLinesOf(setType), [&](int setLine) {
            const SetLineRecord& set = plan.SetLine(setLine);
            return set.SetType == setType && IsUntaxed(plan, setType, set.Dsi, yearIndex);
        });
    });
}

std::string StateTaxLeftOut(const Plan& plan, const EstateAnalysis& estates) {
    const auto law = StateEstateTaxOf(plan, estates.Death.Year);
    if (!law || CountsStateTax(plan)) return "";
    const bool fromHeirs = law->RateFromHeirs > 0;
    const auto isTaxed = [&](const Estate& estate) {
        // Beneficiaries of a policy owe nothing.
        return estate.TaxableEstate - (fromHeirs ? estate.LifeInsurance : 0) > law->Free;
    };
    if (std::ranges::none_of(estates.Orders, [&](const DeathsInOrder& deaths) {
            return isTaxed(deaths.First) || isTaxed(deaths.Second);
        })) {
        return "";
    }
    return std::string(fromHeirs ? "inheritance" : "estate") + " tax of " + law->State->Name;
}

std::vector<std::string> EstateNotes(const Plan& plan, const EstateAnalysis& estates) {
    std::vector<std::string> notes;
    const bool isAnythingLeft = std::ranges::any_of(
        estates.Orders, [](const DeathsInOrder& deaths) { return deaths.LeftToHeirs() >= 1; });
    if (isAnythingLeft && LeavesUntaxedAccounts(plan, estates.Death)) {
        notes.push_back(
            "Heirs owe income tax on what they draw from traditional IRAs and company plans.");
    }
    if (const std::string tax = StateTaxLeftOut(plan, estates); !tax.empty()) {
        notes.push_back("The " + tax + " isn't in these figures.");
    }
    if (std::ranges::any_of(estates.Orders, &DeathsInOrder::UsesExemptionOfFirst)) {
        notes.push_back(
            "The tax of the second death assumes an estate tax return at the first one.");
    }
    if (std::ranges::any_of(estates.Orders, &DeathsInOrder::OthersInherit)) {
        notes.push_back(kBequests);
    }
    return notes;
}

std::string NoteOnBequests(Plan& plan, const ComputationResults& results) {
    if (!IsAboutDeath(plan.CurrentProfile)) return "";
    const EstateAnalysis estates = AnalyzeEstates(plan, results, EnteredDeath(plan));
    const auto dead = static_cast<std::size_t>(IsAboutSpouse(plan.CurrentProfile));
    return estates.Orders[dead].OthersInherit ? kBequests : "";
}

bool AnotherWillSavesTax(Plan& plan, const ComputationResults& results,
                         const EstateAnalysis& estates) {
    constexpr double kNotable = 1000;
    constexpr std::array kWills{WillType::Optimum, WillType::Entered, WillType::Simple,
                                WillType::CreditShelter};
    if (!estates.HasSpouse) return false;
    return std::ranges::any_of(kWills, [&](WillType will) {
        ProjectedDeath death = estates.Death;
        death.Will = will;
        const EstateAnalysis other = AnalyzeEstates(plan, results, death);
        return std::ranges::any_of(EachPerson, [&](Person diesFirst) {
            const DeathsInOrder& now = estates.Orders[static_cast<std::size_t>(diesFirst)];
            const DeathsInOrder& then = other.Orders[static_cast<std::size_t>(diesFirst)];
            return now.TotalTax() - then.TotalTax() >= kNotable &&
                   then.LeftToHeirs() > now.LeftToHeirs();
        });
    });
}

}  // namespace zintra
