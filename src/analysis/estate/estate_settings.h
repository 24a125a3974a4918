// What the planner has entered for the settlement of the estates.
#pragma once

#include <array>

#include "core/plan.h"

namespace zintra {

// The four estates, in the order of the planner's entries and of all tables.
enum class EstateColumn { ClientFirst, SpouseSecond, SpouseFirst, ClientSecond };
inline constexpr int EstateCount = 4;

// Part of what there is, or a fixed amount; never both.
struct ShareOrAmount {
    double Percent = 0;
    double Amount = 0;
};

// Codes of the state death tax (line 197).
namespace StateTaxMethod {
inline constexpr int None = 0;
inline constexpr int Amount = 1;
inline constexpr int FederalCredit = 2;
inline constexpr int AfterExpensesAndBase = 3;
inline constexpr int TaxBaseAndBase = 4;
inline constexpr int WithoutInsuranceAndCharity = 5;
inline constexpr int TaxBasePlusAmount = 6;
inline constexpr int AfterExpensesPlusAmount = 7;
inline constexpr int GrossEstateAndBase = 8;
inline constexpr int GrossEstatePlusAmount = 9;
inline constexpr int FormerCredit = 12;  // the federal credit as it was before 2002
}  // namespace StateTaxMethod

// Figures of an estate that the planner can replace (line 199).
namespace EstateOverride {
inline constexpr int OwnProperty = 1;
inline constexpr int JointProperty = 2;
inline constexpr int CommunityProperty = 3;
inline constexpr int Inherited = 4;
inline constexpr int LifeInsurance = 5;
inline constexpr int LifetimeGifts = 6;
inline constexpr int Debts = 7;
inline constexpr int JointDebts = 8;
inline constexpr int Expenses = 9;
inline constexpr int MaritalDeduction = 10;
inline constexpr int Charity = 11;
inline constexpr int StateTax = 12;
inline constexpr int UnifiedCredit = 13;
inline constexpr int StateTaxCredit = 14;
inline constexpr int GiftTax = 15;
inline constexpr int Additions = 16;
inline constexpr int Count = 17;
}  // namespace EstateOverride

struct EstateSettings {
    ShareOrAmount Expenses;  // percentages are of the estate after debts
    ShareOrAmount Charity;   // of what costs, taxes and the spouse's share leave

    int StateTax = StateTaxMethod::None;
    double StateTaxRate = 0;  // in percent, or the tax itself
    double StateTaxBase = 0;  // added to the base or to the tax, by the method

    // An expected inheritance, or property that the plan doesn't show; below 0 what isn't there.
    double Added = 0;
    bool AddsToEstate = false;
    bool AddsToAssets = false;

    std::array<double, EstateOverride::Count> Overrides{};  // 0 where there is none
    bool Overridden(int figure) const { return Overrides[static_cast<std::size_t>(figure)] != 0; }
    double Or(int figure, double computed) const {
        return Overridden(figure) ? Overrides[static_cast<std::size_t>(figure)] : computed;
    }
};

using SettingsOfEstates = std::array<EstateSettings, EstateCount>;
SettingsOfEstates ReadEstateSettings(const Plan& plan);

}  // namespace zintra
