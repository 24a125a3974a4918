// What the input form shows of a data set: the names of its items, those items and rows that don't
// apply to its type, and captions that differ from those of the window.
#pragma once

#include <string>
#include <string_view>

#include "core/names.h"
#include "core/plan.h"
#include "core/tables/window_layouts.h"

namespace zintra {

// Of an item beside the first one of its set.
std::string PlainNameOf(const Plan& plan, int line);
std::string NameOfItem(const Plan& plan, int setType, int item, int line, ShownKinds kinds);
std::string TitleOfNewSet(const Plan& plan, int setType, ShownKinds kinds);

// Whether the sets of the type are listed with this one. The premium of a disability policy is paid
// like that of a car insurance, and surplus cash is invested like a stock, but the planner enters
// both elsewhere.
bool IsListedAs(const Plan& plan, int setType, int setLine);

// `option` counts the items that the set has, from 0, as the list shows them.
bool IsOptionHidden(int setType, int option, ShownKinds kinds);

// The item that says whose the set is.
inline constexpr std::string_view OwnershipName = "Ownership";

// `row` counts the rows of the item's window from 0.
bool IsRowHidden(int setType, int option, bool ownership, int row);

// The window of an item with its captions as this form shows them.
WindowLabels LabelsOfItem(const Plan& plan, int setType, int line);

// Whether the yearly amounts of a line follow one for the start of the plan: what an asset is
// worth, the price of a share, the benefit of a life insurance.
bool HasStartValue(const Plan& plan, int line);

// A row that only keeps the rows after it at their place.
bool IsPlaceholder(const RowLabel& label);

}  // namespace zintra
