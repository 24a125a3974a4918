// Shows a sheet of a workbook as it is formatted. The planner scrolls it by rows and columns,
// enlarges it and copies cells; he can't type into it.
#pragma once

#include <QAbstractScrollArea>
#include <functional>
#include <optional>
#include <vector>

#include "platform/ui/sheet_painter.h"

namespace zintra {

class SheetViewer : public QAbstractScrollArea {
  public:
    explicit SheetViewer(QWidget* parent = nullptr);

    // The sheet has to stay where it is until another one is shown; nullptr shows an empty page.
    // After a change of the sheet, show it again: the view stays where it was.
    void ShowSheet(const Sheet* sheet);
    void ShowTop();  // from the first row and column on

    double Zoom() const { return zoom_; }  // 1 is full size
    void SetZoom(double zoom);
    std::function<void(double zoom)> OnZoom = [](double) {};  // also by the keys

    // What the planner has marked; all that is shown when he has marked nothing.
    CellRange Selection() const;
    void Select(const CellRange& range);
    void CopySelection();  // as text, with a tab between the cells

    // The place of a cell in the viewport; empty when it isn't in sight.
    QRect PlaceOf(int row, int column) const { return PlaceOf({row, column, row, column}); }

    int FullWidth() const;  // that shows all used columns, and a spare one

    QSize sizeHint() const override;

  protected:
    void paintEvent(QPaintEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

    // Empty rows and columns behind the used ones, for a sheet that the planner fills.
    void ShowSpare(int rows, int columns);
    int Last(bool rows) const;  // row or column that can be shown
    void BringIntoSight(int row, int column);

  private:
    struct Axis {
        std::vector<int> Shown;  // rows or columns in sight
        int Frozen = 0;
    };
    void AddAction(const char* caption, const QKeySequence& key, void (SheetViewer::*act)());
    void Enlarge() { SetZoom(zoom_ * 1.1); }
    void Reduce() { SetZoom(zoom_ / 1.1); }
    void ShowFullSize() { SetZoom(1); }

    int Size(bool rows, int number) const;
    Axis Layout(bool rows) const;
    QRect PlaceOf(const CellRange& range) const;
    void FitScrollBar(bool rows);
    void MoveSelection(int down, int right);
    int NumberAt(bool rows, int place) const;

    const Sheet* sheet_ = nullptr;
    std::optional<SheetSizes> sizes_;
    std::optional<SheetPainter> painter_;
    double zoom_ = 1;
    int spareRows_ = 0;
    int spareColumns_ = 0;
    // Where marking began and where it has come to; row 0: nothing is marked.
    int anchorRow_ = 0;
    int anchorColumn_ = 0;
    int row_ = 0;
    int column_ = 0;
};

}  // namespace zintra
