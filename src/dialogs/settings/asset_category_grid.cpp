/*
 * Shows the asset categories with their recommended percentages and lets the planner name and
 * group his own. The constructor fills the cells from the plan and keeps a snapshot in opened_;
 * Entered turns the cells back into plan strings, and Changed compares the two. FindProblem and
 * Store both do nothing on an unchanged grid. Store takes the cells without checking them, so
 * FindProblem belongs before it, and GoTo leads to the cell it refused.
 */
#include "dialogs/settings/asset_category_grid.h"

#include <algorithm>

#include "core/names.h"
#include "core/own_categories.h"
#include "core/plan_document.h"
#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"

namespace zintra {

namespace {

// Assets that can't be sold, the last category, are in no report.
constexpr int kRows = AssetCategoryNumber::Last - 1;
constexpr int kFirstOwnRow = AssetCategoryNumber::FirstOwn - 1;
constexpr int kFirstGroup = 2;  // behind the choice "None"
constexpr int kGroups = 4;

// Counts from the first own category: the first own row gives the place first itself, the next one
// first + 1. With first 0 it is the index in groups_.
std::size_t PlaceOf(int first, int row) {
    return static_cast<std::size_t>(first + row - kFirstOwnRow);
}

}  // namespace

AssetCategoryGrid::AssetCategoryGrid(Workplace& work) : CellGrid(kRows, 3), work_(work) {
    const Plan& plan = work.Document.Open();
    const auto nameOf = [&](int category) {
        return GetLineName(plan, Line::CashAndEquivalents + category - 1);
    };
    std::vector<std::string> groups{"None"};
    for (int i = 0; i < kGroups; ++i) groups.push_back(nameOf(kFirstGroup + i));

    SetHeadings({"Category", "Reported Under", "Recommended %"});
    SetColumnWidth(Name, 28);
    SetColumnWidth(Group, 26);
    SetColumnWidth(Target, 16);
    for (int row = 0; row < kRows; ++row) {
        const int category = row + 1;
        SetCellText(row, Target, FixedText(TargetOf(plan, category), 2));
        SetCellEditable(row, Target, true);
        SetCellText(row, Group, "");
        // Own categories add one list each, in the order of the rows. PlaceOf(0, row) relies on
        // that order when it looks up a row's list.
        if (!IsOwnCategory(category)) {
            SetCellText(row, Name, nameOf(category));
            continue;
        }
        SetCellText(row, Name, plan.PlanStrings[PlaceOf(PlanString::OwnNames, row)]);
        SetCellEditable(row, Name, true);
        auto* group = new ChoiceList(groups);
        group->setAccessibleName(Shown("Category " + std::to_string(category) + " Reported Under"));
        const int chosen = OwnCategory(plan, category).Group;
        // Entry 0 is "None" and the groups follow from 1 on: group 3 stands at 3 - 2 + 1 = 2.
        // Entered reverses this, 2 + 2 - 1 = 3.
        group->setCurrentIndex(chosen == 0 ? 0 : chosen - kFirstGroup + 1);
        setCellWidget(row, Group, group);
        groups_.push_back(group);
    }
    // Taken from the cells, not from the plan's strings, so that a percentage written with other
    // decimals there doesn't count as a change.
    opened_ = Entered();
}

AssetFormat AssetCategoryGrid::Entered() const {
    AssetFormat strings = work_.Document.Open().PlanStrings;
    for (int row = 0; row < kRows; ++row) {
        strings[static_cast<std::size_t>(row)] = FixedText(LeadingNumber(CellText(row, Target)), 2);
        if (row < kFirstOwnRow) continue;
        strings[PlaceOf(PlanString::OwnNames, row)] = Trim(CellText(row, Name));
        const int chosen = groups_.at(PlaceOf(0, row))->currentIndex();
        strings[PlaceOf(PlanString::OwnGroups, row)] =
            chosen <= 0 ? "" : std::to_string(chosen + kFirstGroup - 1);
    }
    return strings;
}

std::string AssetCategoryGrid::TargetProblem(int row) const {
    const std::string text(Trim(CellText(row, Target)));
    // A minus sign isn't among the allowed characters, so only the upper limit is left to test.
    // "1.2.3" and a lone point are refused, while an empty cell passes as a number.
    const bool number = text.find_first_not_of("0123456789.") == std::string::npos &&
                        std::ranges::count(text, '.') <= 1 && text != ".";
    return number && LeadingNumber(text) <= 100
               ? ""
               : "Please enter a percentage from 0 to 100 instead of \"" + text + "\".";
}

// What an older plan lacks needn't be mended by a planner who came for another page.
std::optional<AssetCategoryGrid::Refusal> AssetCategoryGrid::FindProblem() const {
    if (!Changed()) return std::nullopt;
    for (int row = 0; row < kRows; ++row) {
        const std::string problem = TargetProblem(row);
        if (!problem.empty()) return {{row, Target, problem}};
        if (row < kFirstOwnRow) continue;
        const std::string name(Trim(CellText(row, Name)));
        const bool isReported = groups_.at(PlaceOf(0, row))->currentIndex() > 0;
        // Name and group go together: both given or both missing is fine, and just one of them is
        // refused.
        if (name.empty() != isReported) continue;
        if (isReported) {
            return {{row, Name,
                     "Please name category " + std::to_string(row + 1) +
                         ", or choose None as what it is reported under."}};
        }
        return {{row, Group,
                 "Please choose the category that \"" + name +
                     "\" is reported under, or take its name out."}};
    }
    return std::nullopt;
}

double AssetCategoryGrid::Recommended() const {
    double sum = 0;
    for (int row = 0; row < kRows; ++row) {
        // An own category under "None" is in no report, so its percentage doesn't count here. The
        // sum isn't held to 100.
        const bool isReported =
            row < kFirstOwnRow || groups_.at(PlaceOf(0, row))->currentIndex() > 0;
        if (isReported) sum += LeadingNumber(CellText(row, Target));
    }
    return sum;
}

// After Enter the cell below is ready, so that a column can be typed from top to bottom.
void AssetCategoryGrid::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    // The base class ends the editing first; only then can another cell become current. In the
    // last row the same cell stays current.
    CellGrid::closeEditor(editor, hint);
    if (hint != QAbstractItemDelegate::SubmitModelCache) return;
    Activate(std::min(currentRow() + 1, rowCount() - 1), currentColumn());
}

void AssetCategoryGrid::GoTo(const Refusal& refusal) {
    Activate(refusal.Row, refusal.Column);
    // The group column holds a list widget, which has to get the focus itself.
    refusal.Column == Group ? groups_.at(PlaceOf(0, refusal.Row))->setFocus() : setFocus();
}

void AssetCategoryGrid::Store() {
    if (!Changed()) return;
    Plan& plan = work_.Document.Open();
    plan.PlanStrings = Entered();
    plan.CountEdit();
}

}  // namespace zintra
