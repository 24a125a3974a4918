#include "entry/input_grid_values.h"

#include "entry/field_kinds.h"

namespace zintra {

std::vector<std::string> GridValues(const LoadedSet& set, int item, const WindowLabels& labels) {
    EntryTexts texts;
    set.ReadItemTexts(item, texts);
    std::vector<std::string> shown;
    for (int index = labels.FirstIndex; index < labels.FirstIndex + labels.Count; ++index) {
        const int kind = FieldKindOf(set.ItemLayout[item].Line, labels.Rows[index].FieldKind);
        shown.push_back(FormatFieldValue(kind, set.ItemValues(item, index), set.ItemValues(item, 0),
                                         texts[index], set.SetType()));
    }
    return shown;
}

}  // namespace zintra
