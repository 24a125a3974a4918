#include "analysis/estate/estate_settings.h"

#include <cmath>

#include "platform/number.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

// Each line has a field for each estate, in the order of EstateColumn.
namespace Field {
constexpr int Expenses = 0;  // line 196
constexpr int Charity = 4;
constexpr int StateTaxMethod = 0;  // line 197
constexpr int StateTaxRate = 1;
constexpr int StateTaxBase = 5;
constexpr int AdditionCode = 0;  // line 198
constexpr int Addition = 1;
constexpr int OverrideCode = 0;  // line 199
constexpr int Override = 1;
}  // namespace Field

enum AdditionCode { ToEstate = 1, ToBoth = 2, ToAssets = 3 };

// The estate of the same person in the other order of deaths.
constexpr int SamePerson(int column) {
    return EstateCount - 1 - column;
}
constexpr bool IsSecond(int column) {
    return column % 2 == 1;
}

// Small numbers are percentages, others amounts whatever their sign.
ShareOrAmount Entered(double entry, bool isPercentage) {
    return isPercentage ? ShareOrAmount{entry, 0} : ShareOrAmount{0, RoundHalfUp(std::abs(entry))};
}

void ReadCosts(const Plan& plan, int column, EstateSettings& settings) {
    const auto field = [&](int first, int estate) {
        return plan.GetLineValue(Line::EstateCosts, first + estate);
    };
    double expenses = field(Field::Expenses, column);
    if (expenses == 0 && IsSecond(column)) expenses = field(Field::Expenses, SamePerson(column));
    settings.Expenses = Entered(expenses, expenses > 0 && expenses < 100);
    const double charity = field(Field::Charity, column);
    settings.Charity = Entered(charity, charity >= 0 && charity <= 100);
    if (settings.Overridden(EstateOverride::Charity)) {
        settings.Charity = {0, settings.Or(EstateOverride::Charity, 0)};
    }
}

// Of codes above 9 the last digit counts, but for the one that has a method of its own.
int MethodOf(int code) {
    return code > 9 && code != StateTaxMethod::FormerCredit ? code % 10 : code;
}

void ReadStateTax(const Plan& plan, int column, EstateSettings& settings) {
    const auto field = [&](int index) { return plan.GetLineValue(Line::StateDeathTax, index); };
    settings.StateTax = MethodOf(RoundToInt(field(Field::StateTaxMethod)));
    settings.StateTaxRate = field(Field::StateTaxRate + column);
    settings.StateTaxBase = field(Field::StateTaxBase + column);
    if (settings.StateTax == StateTaxMethod::Amount) return;
    // What is left out for these two holds as for the same person in the other order of deaths.
    const auto estate = static_cast<EstateColumn>(column);
    const bool follows =
        estate == EstateColumn::SpouseFirst || estate == EstateColumn::ClientSecond;
    if (follows && settings.StateTaxRate == 0) {
        settings.StateTaxRate = field(Field::StateTaxRate + SamePerson(column));
        if (settings.StateTaxBase == 0) {
            settings.StateTaxBase = field(Field::StateTaxBase + SamePerson(column));
        }
    }
    settings.StateTaxRate = SmallerOf(NotNegative(settings.StateTaxRate), 100);
}

void ReadAdditions(const Plan& plan, int column, EstateSettings& settings) {
    const int code = RoundToInt(plan.GetLineValue(Line::EstateAdditions, Field::AdditionCode));
    if (code < ToEstate || code > ToAssets) return;
    settings.Added =
        RoundHalfUp(plan.GetLineValue(Line::EstateAdditions, Field::Addition + column));
    settings.AddsToEstate = code != ToAssets;
    settings.AddsToAssets = code != ToEstate;
}

void ReadOverrides(const Plan& plan, SettingsOfEstates& estates) {
    for (const int setLine : plan.SetLinesOf(Line::EstateOverrides)) {
        const int code = RoundToInt(plan.GetSetLineValue(setLine, Field::OverrideCode));
        if (code < 1 || code >= EstateOverride::Count) continue;  // a set of gifts alone has none
        for (int column = 0; column < EstateCount; ++column) {
            estates[static_cast<std::size_t>(column)].Overrides[static_cast<std::size_t>(code)] +=
                RoundHalfUp(plan.GetSetLineValue(setLine, Field::Override + column));
        }
    }
}

}  // namespace

SettingsOfEstates ReadEstateSettings(const Plan& plan) {
    SettingsOfEstates estates;
    ReadOverrides(plan, estates);
    for (int column = 0; column < EstateCount; ++column) {
        EstateSettings& settings = estates[static_cast<std::size_t>(column)];
        ReadCosts(plan, column, settings);
        ReadStateTax(plan, column, settings);
        ReadAdditions(plan, column, settings);
    }
    return estates;
}

}  // namespace zintra
