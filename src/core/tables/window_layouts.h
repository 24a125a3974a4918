// Input windows: the rows that the input form shows for a line.
//
// A caption can differ by the first year of the plan and by set type. The shipped layout files
// hold all versions; a plan asks for the labels of its own years.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/table.h"

namespace zintra {

class Plan;

struct RowLabel {
    std::string Label;   // trimmed; empty means no row
    int HelpString = 0;  // number of the help line
    int FieldKind = 0;   // decides how an entry is checked and shown; -1 takes none
    int HelpIndex = 0;   // the first text of the F9 help is HelpIndex x 10 + 990
};

struct WindowLabels {
    int Window = 0;
    int FirstIndex = 0;    // number of leading blank labels, which is the index of the first one
    int Count = 0;         // labels from FirstIndex on
    Table<RowLabel> Rows;  // by entry index, 0 to the last year index + 1
};

struct WindowVersion {
    int LastFirstYear = 9999;  // serves plans that begin up to this year
    int Repeat = 1;            // labels that it gives; 0 one for each plan year
    int YearOffset = 0;
    int LastSetType = 9999;
    char YearRule = ' ';
    std::string Caption;
    int Attributes[3] = {0, 0, 0};
};

// Content of WIND.QVN or WINDs.QVN, whose captions are 30 and 13 characters long.
class WindowLayouts {
  public:
    WindowLayouts() = default;
    WindowLayouts(std::string_view content, int captionLength);  // raises BadFileContent

    struct Entry {
        int FirstLabel = 0;
        int Unused = 0;
        int FirstSlot = 0;
        int SlotCount = 0;
    };
    const Entry& Window(int window) const { return windows_[window]; }
    const WindowVersion& Slot(int slot, int firstPlanYear) const;
    int LastWindow() const { return windows_.Upper(); }

  private:
    Table<Entry> windows_;
    Table<std::vector<WindowVersion>> slots_;
};

// A window code names two windows: that of a whole set and that of an item, whose rows the input
// form shows. Below 300 both are the code.
struct ItemCode {
    int Window;
    int Item;
};
ItemCode SplitItemCode(int code);

// The labels of a line's window for the years of the plan. `setType` is the type of the set that
// is being entered and decides which captions apply; without a set it is the line itself.
WindowLabels GetWindowLabels(const Plan& plan, int line, int setType);
WindowLabels GetWindowLabels(const Plan& plan, int setType);
WindowLabels GetShortWindowLabels(const Plan& plan, int line, int setType);

}  // namespace zintra
