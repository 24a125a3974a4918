// A sheet that the planner fills: he types into its cells and exchanges them with other programs
// over the clipboard, as text with a tab between the cells.
#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "platform/ui/sheet_view.h"

namespace zintra {

class TextField;

class SheetGrid : public SheetViewer {
  public:
    explicit SheetGrid(QWidget* parent = nullptr);

    // The sheet has to stay where it is until another one is edited.
    void EditSheet(Sheet* sheet);

    void Cut();
    void Copy();
    void Paste();  // from the first marked cell on
    void Clear();  // what is marked
    void Undo();   // the last change
    // Whether the planner has changed anything since he began to edit the sheet.
    bool HasChanges() const { return !before_.empty() || forgotten_; }

    std::function<void()> OnChange = [] {};

  protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* target, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

  private:
    using Deed = void (SheetGrid::*)();
    static Deed DeedOf(const QKeyEvent& key);

    void MoveTo(int row, int column);
    void Move(int down, int right);
    void OpenCell(const std::optional<QString>& typed = std::nullopt);
    void CloseCell(bool keep);
    void SelectAll();
    void Remember(const CellRange& place);
    void Changed();

    struct State {
        Sheet Content;
        CellRange Place;  // that was changed then
    };

    Sheet* sheet_ = nullptr;
    std::deque<State> before_;  // each of the last changes
    bool forgotten_ = false;    // there were more
    TextField* field_;          // over the cell that is typed into
    int row_ = 1;               // of that cell
    int column_ = 1;
};

}  // namespace zintra
