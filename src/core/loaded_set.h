// The one data set that is being entered, consolidated or saved.
//
// A set is opened with what the plan holds of it, changed here, and stored back: nothing
// reaches the plan before a store pass, and a set that is dropped leaves the plan as it was.
#pragma once

#include <array>
#include <string>

#include "core/entry_texts.h"
#include "core/plan.h"
#include "platform/table.h"

namespace zintra {

struct SetItemRecord {
    int Line = 0;         // line that keeps the item or result; 0 when the set has none
    int SetLine = 0;      // the set's set line on it, 0 when there is none yet
    int FormatDigit = 0;  // 1 and above: kept even while empty; 2: written without comparing
    int Editable = 0;     // whether it may be written in the current profile
    int ProfileMark = 0;  // of its set line, or what a new one will get
    int SavedLine = 0;    // its line before the consolidation decoded the formats again
};

class LoadedSet {
  public:
    explicit LoadedSet(Plan& plan);

    // Opens a set of the current profile; a DSI without set lines opens a new, empty set.
    void Open(int setType, int dsi);

    Plan& Owner() const { return plan_; }
    int SetType() const { return setType_; }
    int ConsolidationClass() const {
        return plan_.SetTypes[static_cast<std::size_t>(setType_)].ConsolidationClass();
    }
    int Dsi = 0;
    std::string CurrentSetTitle;

    Table<SetItemRecord> ItemLayout{0, ItemCount - 1};
    Table<SetItemRecord> LineLayout{0, SlotCount - 1};

    // Packed entry texts of the items. In a what-if profile an item that the base plan owns has
    // its text in CommonItemTexts, and an empty one in ItemTexts until the planner enters his own.
    Table<std::string> ItemTexts{0, ItemCount - 1};
    Table<std::string> CommonItemTexts{0, ItemCount - 1};

    Grid<double> ItemValues;          // item by year index
    Grid<double> ConsolidatedValues;  // slot by year index

    // The item's texts, empty entries filled from the common data.
    void ReadItemTexts(int item, EntryTexts& texts) const;

    // The parts of opening a set, for those who need one alone.
    void InitSetBuffers();
    void BuildSetItemTables(int setType, int dsi);
    void LoadSetBuffers();
    // Decodes the result lines again after values that choose them have changed.
    void DecodeLineLayout();

    // Stores the items, or the results; makes set lines that are missing and deletes those that
    // became empty. `named` says that the set has a label of its own, so that its main line is
    // kept even when empty. Returns whether anything is stored.
    bool StoreItems(bool named);
    bool StoreResults(bool anyItemStored);

    int MainSetLine() const { return ItemLayout[0].SetLine; }

  private:
    Plan& plan_;
    int setType_ = 0;
};

}  // namespace zintra
