#include "analysis/estate/left_out.h"

#include <algorithm>
#include <array>

#include "core/characteristics.h"

namespace zintra {
namespace {

constexpr const char* kBequests =
    "By the will others inherit; the scenarios leave it to the spouse.";

bool IsUntaxed(const Plan& plan, int setType, int dsi, int yearIndex) {
    const int balances = plan.FindSetLine(setType + BalanceOffset, dsi);
    return balances != 0 && plan.GetSetLineValue(balances, yearIndex) >= 1 &&
           !IsRothPlan(setType, Characteristic(plan, dsi, CharacteristicsField::Kind));
}

// Heirs owe income tax on what they draw from such accounts. A Roth account was taxed before.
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

bool CountsStateTax(const Plan& plan) {
    const SettingsOfEstates settings = ReadEstateSettings(plan);
    return std::ranges::any_of(settings, [](const EstateSettings& estate) {
        return estate.StateTax != StateTaxMethod::None ||
               estate.Overridden(EstateOverride::StateTax);
    });
}

}  // namespace

std::vector<std::string> EstateNotes(const Plan& plan, const EstateAnalysis& estates) {
    std::vector<std::string> notes;
    const bool isAnythingLeft = std::ranges::any_of(
        estates.Orders, [](const DeathsInOrder& deaths) { return deaths.LeftToHeirs() >= 1; });
    if (isAnythingLeft && LeavesUntaxedAccounts(plan, estates.Death)) {
        notes.push_back(
            "Heirs owe income tax on what they draw from traditional IRAs and company plans.");
    }
    if (isAnythingLeft && !CountsStateTax(plan)) {
        notes.push_back("State estate and inheritance taxes aren't in these figures.");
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

}  // namespace zintra
