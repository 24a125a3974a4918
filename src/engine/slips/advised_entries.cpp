#include "engine/slips/advised_entries.h"

#include <algorithm>

#include "consolidation/consolidation.h"
#include "core/loaded_set.h"
#include "entry/evaluation.h"
#include "entry/form_layout.h"
#include "platform/number.h"

namespace zintra {

std::string AdvisedEntries::Text() const {
    std::string text;
    for (const Slip::Entry& entry : all_) {
        const bool isLast = &entry == &all_.back();
        text += text.empty() ? "" : isLast ? ", and " : ", ";
        text += TextOf(entry);
    }
    return text;
}

std::string AdvisedEntries::TextOf(const Slip::Entry& entry) const {
    if (entry.Row < plan_->SetTypes[static_cast<std::size_t>(entry.Line)].FirstYearlyIndex()) {
        const WindowLabels labels = LabelsOfItem(*plan_, setType_, entry.Line);
        return entry.Text + " as " + labels.Rows[entry.Row].Label;
    }
    const std::string text = entry.Text + " in " + std::to_string(plan_->CalendarYear(entry.Row));
    const bool isOneItem = std::ranges::all_of(
        all_, [&](const Slip::Entry& other) { return other.Line == entry.Line; });
    return isOneItem ? text : text + " under " + PlainNameOf(*plan_, entry.Line);
}

namespace {

int ItemOf(const LoadedSet& set, int line) {
    int item = 0;
    while (item < ItemCount && set.ItemLayout[item].Line != line) ++item;
    return item;
}

}  // namespace

void TypeIn(Plan& plan, const Slip& slip) {
    LoadedSet set(plan);
    set.Open(slip.SetType, MaxInt(slip.Dsi, 0));  // or a new one
    for (const Slip::Entry& entry : slip.Entries) {
        EnterItemText(set, ItemOf(set, entry.Line), entry.Row, entry.Text);
    }
    FillEntryDefaults(set, slip.Kinds);
    ConsolidateEditedSet(set, slip.Title);
}

}  // namespace zintra
