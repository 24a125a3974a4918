#include "entry/input_grid_values.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "entry/field_kinds.h"
#include "platform/number.h"

namespace zintra {

namespace {

bool IsDate(int fieldKind) {
    return fieldKind == FieldKind::Date || fieldKind == FieldKind::DateOrCode ||
           fieldKind == FieldKind::DateNearPlan;
}

// Amounts are shown in whole dollars. Of a price, a dividend or a percentage of 4.5 this would
// leave something else than what was entered.
bool NeedsDecimals(int setType, double value, const std::string& entry) {
    constexpr std::array kPricedByUnit{Line::Stocks, Line::SpecificBonds, Line::StocksMutualFunds,
                                       Line::PartnershipUnits};
    constexpr double kSmall = 1000;
    const bool typed = entry.find_first_not_of("0123456789.-$ ") == std::string::npos;
    const bool priced = std::ranges::find(kPricedByUnit, setType) != kPricedByUnit.end();
    return std::abs(value) < kSmall && std::nearbyint(value) != value && (typed || priced);
}

}  // namespace

std::vector<std::string> GridValues(const LoadedSet& set, int item, const WindowLabels& labels) {
    EntryTexts texts;
    set.ReadItemTexts(item, texts);
    const int line = set.ItemLayout[item].Line;
    const int setType = line == Line::StateTaxCode ? line : set.SetType();  // states by name
    std::vector<std::string> shown;
    for (int index = labels.FirstIndex; index < labels.FirstIndex + labels.Count; ++index) {
        const int kind = labels.Rows[index].FieldKind;
        const double value = set.ItemValues(item, index);
        const std::string text =
            IsDate(kind) && value == 0
                ? ""
                : FormatFieldValue(kind, value, set.ItemValues(item, 0), texts[index], setType);
        const bool rounded = text == FormatFieldValue(FieldKind::Any, value);
        shown.push_back(rounded && NeedsDecimals(set.SetType(), value, texts[index])
                            ? FixedText(value, 2)
                            : text);
    }
    return shown;
}

}  // namespace zintra
