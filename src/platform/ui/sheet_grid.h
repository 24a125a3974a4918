// A sheet that the planner fills: he types into its cells and exchanges them with other programs
// over the clipboard, as text with a tab between the cells.
#pragma once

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
    void Changed();

    Sheet* sheet_ = nullptr;
    TextField* field_;  // over the cell that is typed into
    int row_ = 1;       // of that cell
    int column_ = 1;
};

}  // namespace zintra
