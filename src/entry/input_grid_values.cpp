#include "entry/input_grid_values.h"

#include "entry/field_kinds.h"

namespace zintra {

namespace {

bool IsDate(int fieldKind) {
    return fieldKind == FieldKind::Date || fieldKind == FieldKind::DateOrCode ||
           fieldKind == FieldKind::DateNearPlan;
}

}  // namespace

std::vector<std::string> GridValues(const LoadedSet& set, int item, const WindowLabels& labels) {
    EntryTexts texts;
    set.ReadItemTexts(item, texts);
    const bool states = set.ItemLayout[item].Line == Line::StateTaxCode;  // shown by name
    std::vector<std::string> shown;
    for (int index = labels.FirstIndex; index < labels.FirstIndex + labels.Count; ++index) {
        const int kind = labels.Rows[index].FieldKind;
        const double value = set.ItemValues(item, index);
        const bool noDate = IsDate(kind) && value == 0;
        shown.push_back(noDate
                            ? ""
                            : FormatFieldValue(kind, value, set.ItemValues(item, 0), texts[index],
                                               states ? Line::StateTaxCode : set.SetType()));
    }
    return shown;
}

}  // namespace zintra
