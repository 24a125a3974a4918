// Lists and grids of the forms. Rows and columns count from 0.
#pragma once

#include <QTableWidget>
#include <QTreeWidget>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace zintra {

// A list in which a click beside the rows leaves the selected one selected. That one is pale as
// long as the keys go elsewhere. A text that is cut off shows whole under the mouse.
class RowList : public QTreeWidget {
  protected:
    explicit RowList(QWidget* parent);
    void initViewItemOption(QStyleOptionViewItem* option) const override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override {
        return index.isValid() ? QTreeWidget::selectionCommand(index, event)
                               : QItemSelectionModel::NoUpdate;
    }
    bool viewportEvent(QEvent* event) override;
};

// Rows of text in columns, one of them selected.
class OptionList : public RowList {
  public:
    // Widths in characters; a width of 0 lets the column take what is left.
    explicit OptionList(const std::vector<int>& widths, QWidget* parent = nullptr);
    void SetHeadings(const std::vector<std::string>& headings);

    int AddRow(const std::vector<std::string>& texts);
    void SetRow(int row, const std::vector<std::string>& texts);
    void Clear();
    int RowCount() const { return topLevelItemCount(); }
    std::string Text(int row, int column) const;

    void ShowRow(int row, bool shown);
    void SetRowColors(int row, int text, int back);  // a negative number: the window's own
    void SetPicture(int row, int column, const QIcon& picture);

    int SelectedRow() const;  // -1: none
    // Calls OnSelect too, unless the row is selected already.
    void Select(int row);

    std::function<void(int row)> OnSelect;
    std::function<void(int row)> OnOpen;  // a double click, or Enter

  protected:
    void keyPressEvent(QKeyEvent* event) override;
};

// A grid of cells with fixed headings or none. Cells are plain texts; the ones that a planner may
// change are edited in place.
class CellGrid : public QTableWidget {
  public:
    CellGrid(int rows, int columns, QWidget* parent = nullptr);
    void SetHeadings(const std::vector<std::string>& headings);
    void SetColumnWidth(int column, int characters);

    std::string CellText(int row, int column) const;
    void SetCellText(int row, int column, std::string_view text);
    void SetCellColors(int row, int column, int text, int back);  // negative: the window's own
    void SetCellEditable(int row, int column, bool editable);
    void ShowRow(int row, bool shown) { setRowHidden(row, !shown); }
    void Activate(int row, int column) { setCurrentCell(row, column); }

    std::function<void(int row, int column)> OnCell;  // another cell became the active one
    // The planner changed a cell. Its editor is still being closed: messages have to wait.
    std::function<void(int row, int column)> OnChange;
    std::function<void(int row, int column)> OnOpen;  // a double click

  private:
    QTableWidgetItem* Cell(int row, int column);
    bool changing_ = false;  // by the program, not by the planner
};

// Entries that open and close, such as the reports to choose from.
class Outline : public RowList {
  public:
    explicit Outline(QWidget* parent = nullptr);

    // An entry one level below the last one whose indent is smaller. Returns its index.
    int Add(std::string_view text, int indent);
    void Clear();
    int Count() const { return static_cast<int>(entries_.size()); }
    std::string Text(int index) const;
    void SetText(int index, std::string_view text);
    int Selected() const;  // -1: none
    void Select(int index);
    void Expand(int index, bool open);
    bool HasSubItems(int index) const;
    void SetPicture(int index, const QIcon& picture);
    // Within OnSelect: the planner may only be passing by.
    bool IsWalkedByKeys() const { return walkedByKeys_; }

    std::function<void(int index)> OnSelect;
    std::function<void(int index)> OnOpen;                     // a double click, or Enter
    std::function<void(int index)> OnClickAgain = [](int) {};  // of the selected one

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

  private:
    int IndexOf(QTreeWidgetItem* entry) const;
    bool walkedByKeys_ = false;
    bool pressedAgain_ = false;
    std::vector<QTreeWidgetItem*> entries_;
    std::vector<int> indents_;
};

}  // namespace zintra
