#include "entry/input_grid_values.h"

#include "entry/field_kinds.h"

namespace zintra {

std::vector<std::string> GridValues(const LoadedSet& set, int item, const WindowLabels& labels) {
    EntryTexts texts;
    set.ReadItemTexts(item, texts);
    const bool states = set.ItemLayout[item].Line == Line::StateTaxCode;  // shown by name
    std::vector<std::string> shown;
    for (int index = labels.FirstIndex; index < labels.FirstIndex + labels.Count; ++index) {
        shown.push_back(FormatFieldValue(labels.Rows[index].FieldKind, set.ItemValues(item, index),
                                         set.ItemValues(item, 0), texts[index],
                                         states ? Line::StateTaxCode : set.SetType()));
    }
    return shown;
}

}  // namespace zintra
