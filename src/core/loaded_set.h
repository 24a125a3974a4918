// The one data set that is being entered, consolidated or saved.
//
// A set is opened with what the plan holds of it, changed here, and stored back: nothing
// reaches the plan before a store pass, and a set that is dropped leaves the plan as it was.
// In a what-if profile a store pass never touches the base plan or another profile.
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
    int FormatDigit = 0;  // 1 and above: kept even while empty
    int Editable = 0;     // whether it may be written in the current profile
    int ProfileMark = 0;  // of its set line, or what a new one will get
};

// Names, dates and children are the same in all profiles: they are entered in the base plan alone.
// The title of the plan, its assumptions and who made it can differ.
bool BelongsToHousehold(int setType, int line);

class LoadedSet {
  public:
    explicit LoadedSet(Plan& plan);

    // Opens a set of the current profile; a DSI without set lines opens a new, empty set.
    void Open(int setType, int dsi);

    Plan& Owner() const { return plan_; }
    int SetType() const { return setType_; }
    zintra::ConsolidationClass ConsolidationClass() const {
        return plan_.SetTypes[static_cast<std::size_t>(setType_)].ConsolidationClass();
    }
    int Dsi = 0;              // 0 takes the next free one when the set is stored
    std::string Notes;        // the planner's; what forms call title is entry text -3
    bool HadNotices = false;  // the planner was told something when it was consolidated last

    Table<SetItemRecord> ItemLayout{0, ItemCount - 1};
    Table<SetItemRecord> LineLayout{0, SlotCount - 1};

    // Packed entry texts of the items. In a what-if profile an item that it shares with the base
    // plan has its text in CommonItemTexts and an empty one in ItemTexts. Any entry that the
    // planner makes there belongs to the profile, even one that equals the common data.
    Table<std::string> ItemTexts{0, ItemCount - 1};
    Table<std::string> CommonItemTexts{0, ItemCount - 1};

    Grid<double> ItemValues;          // item by year index
    Grid<double> ConsolidatedValues;  // slot by year index

    // The item's texts, empty entries filled from the common data.
    void ReadItemTexts(int item, EntryTexts& texts) const;
    FilledEntries AllEntries(int item) const;  // which of them aren't empty
    // Takes back what was entered: in a what-if profile the common data shows again.
    void RestoreCommonItem(int item);
    // In a what-if profile: the years without an entry of its own have the values of the base plan.
    void TakeCommonValues(int item);

    // The parts of opening a set, for those who need one alone.
    void InitSetBuffers();
    void BuildSetItemTables(int setType, int dsi);
    void LoadSetBuffers();
    // Decodes the result lines again after values that choose them have been stored. Results on
    // lines that no longer take them are deleted.
    void DecodeLineLayout();

    // Stores the items, or the results; makes set lines that are missing and deletes those that
    // became empty. A set that holds anything has its main line; `named` says that it has a label
    // of its own and stays even when all is empty. Returns whether anything is stored.
    bool StoreItems(bool named);
    bool StoreResults(bool anyItemStored);
    void StoreResult(int slot);  // one alone, whatever it holds

    // The item with the set's characteristics (core/characteristics.h).
    int CharacteristicsItem() const { return characteristicsItem_; }
    double& Characteristic(int field) { return ItemValues(characteristicsItem_, field); }
    double Characteristic(int field) const { return ItemValues(characteristicsItem_, field); }

    int MainSetLine() const { return ItemLayout[0].SetLine; }
    bool HoldsItem(int item) const;  // an entry or a value
    bool IsEmpty() const;            // no item holds anything

  private:
    int FindCharacteristicsItem() const;
    int DecodeLine(int code, int main) const;  // the set line with the entered kind
    void AttachSetLine(SetItemRecord& entry, bool editable) const;
    int CommonSetLine(int item) const;

    void KeepTitle();
    void StoreItem(int item);
    void FallBackOnCommonData(int item, int common);
    void StoreResult(int slot, const std::string& label, bool shared);
    std::string ResultLabel() const;
    bool SharesSet() const;
    int PrepareSetLine(SetItemRecord& entry, bool shared);
    void DeleteSetLine(SetItemRecord& entry);

    Plan& plan_;
    int setType_ = 0;
    int characteristicsItem_ = 0;
    int storedType_ = 0;  // of the set that keeps the main set line: a loan can belong to a house
};

}  // namespace zintra
