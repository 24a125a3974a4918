// The input form without its window: all that happens while the planner enters data sets.
//
// The form is open on the sets of one type and shows one of them, one item of it, and for that
// item a row for each entry. Entries change the buffers of the shown set; the plan gets them when
// the form leaves the set or closes. The window (entry/ui) shows what stands here and passes on
// what the planner does.
//
// Rows, items of the list and sets are counted from 0.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/loaded_set.h"
#include "core/window_layouts.h"
#include "entry/choice_lists.h"
#include "entry/entry_defaults.h"
#include "entry/entry_deletion.h"

namespace zintra {

struct OptionEntry {  // a row of the item list
    int Line = 0;
    std::string Name;
    int ItemIndex = 0;  // in the set
    bool Hidden = false;
    bool Editable = true;
    bool HoldsData = false;
};

struct GridRow {
    int EntryIndex = 0;
    std::string Label;
    std::string Value;
    int FieldKind = 0;
    bool Hidden = false;
};

struct HelpText {
    std::string Caption;
    std::string Text;  // empty when there is none
};

class InputForm {
  public:
    // Opens the sets of a type in the plan's current profile, at the first one; without any, at a
    // new one.
    InputForm(Plan& plan, int setType, EntryKinds kinds = {});
    InputForm(const InputForm&) = delete;

    int SetType() const { return set_.SetType(); }
    std::string Caption() const;
    LoadedSet& Set() { return set_; }
    EntryKinds Kinds;

    // --- Sets -------------------------------------------------------------------------------

    // The set with this DSI; 0 and one that isn't there begin a new set.
    void SetItem(int dsi);
    // Limits the form to these sets, in their order.
    void SetItems(std::vector<int> dsis, int dsi);

    int ItemCount() const { return static_cast<int>(ItemToks.size()); }
    int CurItem() const { return curItem_; }
    int ShownDsi() const { return ItemToks[static_cast<std::size_t>(curItem_)]; }
    std::string NavigatorText() const;
    // The shown set has no entry yet; "Del/Mod" then cancels it.
    bool IsNew() const { return set_.Dsi == 0; }
    bool CanAddSet() const;  // New

    // Each leaves the shown set: a changed one is stored and consolidated. False when an entry in
    // the Edit Value box was refused; the form then stays where it is.
    bool ShowNextSet();  // from the last to the first
    bool ShowPreviousSet();
    bool NewSet();

    // --- Title and notes ----------------------------------------------------------------------

    const std::string& Title() const { return title_; }
    const std::string& Notes() const { return set_.CurrentSetTitle; }
    static constexpr std::size_t LongestNotes = 128;
    void SetTitle(const std::string& title);
    void SetNotes(const std::string& notes);

    // --- Items --------------------------------------------------------------------------------

    const std::vector<OptionEntry>& Options() const { return options_; }
    int CurOption() const { return curOption_; }
    const OptionEntry& ShownOption() const {
        return options_[static_cast<std::size_t>(curOption_)];
    }
    bool SelectOption(int option);  // false when an entry was refused
    // Why the shown item can't be changed here; empty when it can.
    std::string ReadOnlyReason() const;

    // --- Rows ---------------------------------------------------------------------------------

    const std::vector<GridRow>& Rows() const { return rows_; }
    int CurRow() const { return curRow_; }
    int FirstRow() const;  // that can be selected, -1 without any
    int LastRow() const;
    // Commits what was typed, then selects. False when it was refused.
    bool SelectRow(int row);
    bool SelectNextRow();  // from the last to the first
    bool SelectPreviousRow();

    // --- The Edit Value box -------------------------------------------------------------------

    const std::string& EditText() const { return editText_; }
    const std::vector<std::string>& Choices() const { return choicesShown_; }
    void TypeText(std::string_view text);  // as it is typed or chosen
    void RevertText();                     // back to the entry as it is stored
    bool EditPending() const { return editText_ != shownText_; }
    // Enter: takes the entry and goes on to the next row. A refused entry leaves the set as it was
    // and stays in the box; the planner is told why.
    bool Enter();
    const std::string& Problem() const {
        return problem_;
    }  // of the refused entry, until it changes

    bool CanUndo() const;
    void Undo();

    // --- Deleting -----------------------------------------------------------------------------

    bool CanDelete() const;  // the shown item may be changed
    // After the planner has chosen how much. Returns false when an empty form for a new set is
    // left because the last set went.
    bool Delete(DeletionScope scope);

    // --- Help ---------------------------------------------------------------------------------

    std::string HelpLine() const;  // of the selected row
    HelpText QuickHelp() const;    // the longer text that F9 shows
    static HelpText TitleHelp();

    // --- Closing ------------------------------------------------------------------------------

    // Ok: stores the shown set. False when an entry was refused; the form stays open.
    bool Close();
    // Cancel of a new set, and the end of a form that isn't closed otherwise: drops what wasn't
    // stored.
    void Abandon();

    bool RecalcPending = false;  // the plan changed: the results are out of date
    bool StateChanged = false;   // another state of residence was entered
    bool LastSetDeleted = false;

  private:
    void ListSets();
    void OpenSet(int dsi);
    void BuildOptions();
    void MarkOptions();
    void ShowOption();
    void FillRows();
    void ShowRow(int row);
    bool Commit();
    bool CommitText(const std::string& text);
    bool LeaveSet();
    void StoreSet();
    void EnterDependentAge();
    bool ShowSet(int position);
    bool IsSelectable(int row) const;
    int FromSetType() const;

    Plan& plan_;
    LoadedSet set_;
    const ChoiceLists choices_;
    UndoStore undo_;

    std::vector<int> ItemToks;  // the DSI of each set
    int curItem_ = 0;
    std::string title_;
    bool setChanged_ = false;

    std::vector<OptionEntry> options_;
    int curOption_ = 0;
    WindowLabels labels_;
    std::vector<GridRow> rows_;
    int curRow_ = -1;

    std::string editText_;
    std::string shownText_;
    std::string problem_;
    std::vector<std::string> choicesShown_;
};

}  // namespace zintra
