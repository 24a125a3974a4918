/*
 * Draws a scrolling view of a sheet and lets the user mark cells by mouse or keys. The position is
 * held in the two scroll bars alone, counted in whole rows and columns; Layout turns it into the
 * list of numbers in sight, and painting, hit testing and placing a range work from that list, so
 * they agree. ShowSheet builds the sizes and then the painter from them, and a new zoom replaces
 * just the painter. Both then fit the scroll bars, which needs the new painter, and ask for a
 * repaint. Methods that take a flag handle rows when it is true and columns when it is false.
 */
#include "platform/ui/sheet_view.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPaintEvent>
#include <QScrollBar>
#include <QWheelEvent>
#include <algorithm>
#include <utility>

#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr double SmallestZoom = 0.4;
constexpr double LargestZoom = 4;

}  // namespace

SheetViewer::SheetViewer(QWidget* parent) : QAbstractScrollArea(parent) {
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setCursor(Qt::ArrowCursor);
    // The actions added below are also the entries of the context menu.
    setContextMenuPolicy(Qt::ActionsContextMenu);
    AddAction("&Copy", QKeySequence::Copy, &SheetViewer::CopySelection);
    AddAction("&Larger", QKeySequence::ZoomIn, &SheetViewer::Enlarge);
    AddAction("&Smaller", QKeySequence::ZoomOut, &SheetViewer::Reduce);
    AddAction("&Full Size", QKeySequence("Ctrl+0"), &SheetViewer::ShowFullSize);
}

void SheetViewer::AddAction(const char* caption, const QKeySequence& key,
                            void (SheetViewer::*act)()) {
    auto* action = new QAction(caption, this);
    action->setShortcut(key);
    // The keys work while this widget itself has the focus, so two viewers in one window don't
    // compete for them.
    action->setShortcutContext(Qt::WidgetShortcut);
    connect(action, &QAction::triggered, this, act);
    addAction(action);
}

void SheetViewer::ShowSheet(const Sheet* sheet) {
    // The same sheet shown again after a change keeps its marking; row and column numbers of
    // another sheet would mean nothing here.
    if (sheet != sheet_) anchorRow_ = 0;
    sheet_ = sheet;
    painter_.reset();
    sizes_.reset();
    if (sheet_ != nullptr) {
        const CellRange used = sheet_->UsedRange();
        sizes_.emplace(*sheet_, spareRows_ > 0 ? used.Row2 + spareRows_ : 0,
                       spareColumns_ > 0 ? used.Column2 + spareColumns_ : 0);
        painter_.emplace(*sheet_, *sizes_, zoom_, *viewport());
    }
    // Sizes are measured through the painter, so the bars are fitted after it is made. Qt pulls a
    // scroll position that is now too large back into the new range.
    FitScrollBar(true);
    FitScrollBar(false);
    viewport()->update();
}

void SheetViewer::ShowTop() {
    anchorRow_ = 0;
    verticalScrollBar()->setValue(0);
    horizontalScrollBar()->setValue(0);
}

void SheetViewer::SetZoom(double zoom) {
    zoom_ = std::clamp(zoom, SmallestZoom, LargestZoom);
    // Steps of 1.1 up and down again can end slightly beside 1 by rounding. What lies closer than
    // 0.03 becomes exactly 1, so 1.02 is shown as 1; a step from 1 leads to 1.1 or about 0.91 and
    // isn't caught.
    if (std::abs(zoom_ - 1) < 0.03) zoom_ = 1;
    if (sheet_ != nullptr) painter_.emplace(*sheet_, *sizes_, zoom_, *viewport());
    FitScrollBar(true);
    FitScrollBar(false);
    viewport()->update();
    // Called even when the limits left the zoom as it was.
    OnZoom(zoom_);
}

int SheetViewer::FullWidth() const {
    int full = verticalScrollBar()->sizeHint().width() + 2 * frameWidth();
    if (sheet_ == nullptr) return full;
    // One spare column is added if there are any, but none beyond the last that can be shown.
    const int last = std::min(sheet_->UsedRange().Column2 + (spareColumns_ > 0), Last(false));
    for (int column = 1; column <= last; ++column) full += Size(false, column);
    return full;
}

QSize SheetViewer::sizeHint() const {
    return {Twips(12000), Twips(8000)};
}

// --- What is in sight ---------------------------------------------------------------------------

int SheetViewer::Size(bool rows, int number) const {
    return rows ? painter_->RowHeight(number) : painter_->ColumnWidth(number);
}

// 0 without a sheet, which callers take as nothing to lay out, scroll or mark.
int SheetViewer::Last(bool rows) const {
    if (!sizes_) return 0;
    return rows ? sizes_->Used.Row2 : sizes_->Used.Column2;
}

// The frozen rows, the column headings that were scrolled away, and from the row that the scroll
// bar stands at on as many as there is room for.
SheetViewer::Axis SheetViewer::Layout(bool rows) const {
    Axis axis;
    const int last = Last(rows);
    if (last == 0) return axis;
    const int room = rows ? viewport()->height() : viewport()->width();
    const int frozen = std::min(rows ? sheet_->View.FrozenRows : sheet_->View.FrozenColumns, last);
    int used = 0;
    for (int number = 1; number <= frozen; ++number) used += Size(rows, number);
    // In a room of 600 pixels, frozen rows may take up to 400. Above that none is frozen and they
    // scroll like the rest, otherwise the scrolling rows might never come into sight.
    if (used > room * 2 / 3) {
        used = 0;  // too much to leave room for the others
    } else {
        axis.Frozen = frozen;
    }
    for (int number = 1; number <= axis.Frozen; ++number) axis.Shown.push_back(number);
    const int scrolled = (rows ? verticalScrollBar() : horizontalScrollBar())->value();
    const int first = axis.Frozen + 1 + scrolled;
    for (const ColumnHeading& heading : sheet_->View.ColumnHeadings) {
        // Taken are headings that begin above the first scrolling row and whose End reaches it.
        if (!rows || heading.First >= first || heading.End < first) continue;
        // A heading that is partly scrolled away adds just the missing rows. With a heading in
        // rows 10 to 12 and row 12 first in sight, 10 and 11 are put before it, and 12 follows in
        // its own place below.
        for (int row = heading.First; row <= std::min(heading.Last, first - 1); ++row) {
            axis.Shown.push_back(row);
            used += Size(rows, row);
        }
    }
    // Stops once the room is filled, so the last one may be cut off: with 100 pixels and rows of
    // 30, four are listed and 10 pixels of the fourth are seen.
    for (int number = first; number <= last && used < room; ++number) {
        axis.Shown.push_back(number);
        used += Size(rows, number);
    }
    return axis;
}

// One step is one row or column. The last position shows the last one whole.
void SheetViewer::FitScrollBar(bool rows) {
    QScrollBar* bar = rows ? verticalScrollBar() : horizontalScrollBar();
    const int last = Last(rows);
    if (last == 0) return bar->setRange(0, 0);
    const int frozen = Layout(rows).Frozen;
    int room = rows ? viewport()->height() : viewport()->width();
    for (int number = 1; number <= frozen; ++number) room -= Size(rows, number);
    const auto& headings = sheet_->View.ColumnHeadings;
    if (rows && !headings.empty()) {  // the last ones stand above the last row
        for (int row = headings.back().First; row <= headings.back().Last; ++row) {
            room -= Size(rows, row);
        }
    }
    // Counts back from the end as long as whole rows fit. With 100 rows of 20 pixels, 2 of them
    // frozen, and 200 pixels left, it stops at row 91; the maximum becomes 88, and Layout then
    // begins at 2 + 1 + 88 = 91.
    int first = last + 1;
    while (first > frozen + 1 && room >= Size(rows, first - 1)) room -= Size(rows, --first);
    // When not even the last one fits, it still has to be reachable, cut off.
    first = std::min(first, last);
    bar->setRange(0, std::max(0, first - frozen - 1));
    bar->setSingleStep(1);
    bar->setPageStep(std::max(1, last - first));
}

// Cells of a range that are in sight lie side by side: others are scrolled away between them.
QRect SheetViewer::PlaceOf(const CellRange& range) const {
    const auto extent = [this](bool rows, int first, int last) {
        int start = 0;
        int size = 0;
        for (const int number : Layout(rows).Shown) {
            if (number > last) break;
            (number < first ? start : size) += Size(rows, number);
        }
        return std::pair(size == 0 ? 0 : start, size);
    };
    const auto [top, height] = extent(true, range.Row1, range.Row2);
    const auto [left, width] = extent(false, range.Column1, range.Column2);
    return {left, top, width, height};
}

// Takes sizes off the place until it falls below 0: with rows of 20 pixels, place 45 leaves 25, 5,
// then -15, so it is the third in sight. A place behind the last gives the last one, a negative
// place gives 1.
int SheetViewer::NumberAt(bool rows, int place) const {
    int found = 1;
    for (const int number : Layout(rows).Shown) {
        if (place < 0) break;
        found = number;
        place -= Size(rows, number);
    }
    return found;
}

void SheetViewer::ShowSpare(int rows, int columns) {
    spareRows_ = rows;
    spareColumns_ = columns;
    ShowSheet(sheet_);
}

void SheetViewer::BringIntoSight(int row, int column) {
    for (const bool rows : {true, false}) {
        const int number = rows ? row : column;
        QScrollBar* bar = rows ? verticalScrollBar() : horizontalScrollBar();
        const int frozen = Layout(rows).Frozen;
        // Frozen ones are in sight at any scroll position.
        if (number <= frozen) continue;
        // Scrolls back if the cell lies before the first scrolling one, and then puts it there.
        bar->setValue(std::min(bar->value(), number - frozen - 1));
        const int room = rows ? viewport()->height() : viewport()->width();
        const auto end = [&] {
            const QRect place = PlaceOf(row, column);
            return rows ? place.y() + place.height() : place.x() + place.width();
        };
        const auto isShown = [&] {
            const std::vector<int> shown = Layout(rows).Shown;
            return std::ranges::find(shown, number) != shown.end() && end() <= room;
        };
        // Goes step by step, because sizes differ and repeated headings can take up room on the
        // way. It ends at the latest when the cell is the first to scroll, so one larger than the
        // room shows its beginning. The bar's maximum is a limit too, since setValue stops there
        // and the loop would go on forever.
        while (!isShown() && bar->value() < std::min(bar->maximum(), number - frozen - 1)) {
            bar->setValue(bar->value() + 1);
        }
    }
}

void SheetViewer::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    painter.fillRect(event->rect(), Qt::white);
    if (!painter_) return;
    const Axis rows = Layout(true);
    const Axis columns = Layout(false);
    painter_->Paint(painter, rows.Shown, columns.Shown, viewport()->rect(), sheet_->View.GridLines);
    QColor shade = palette().color(QPalette::Highlight);
    if (hasFocus()) {
        painter.setPen(shade);
        painter.drawRect(viewport()->rect().adjusted(0, 0, -1, -1));
    }
    // Selection gives the whole sheet when nothing is marked, which would shade all of it here.
    if (anchorRow_ == 0) return;
    // Half transparent and painted last, so the cells show through.
    shade.setAlpha(70);
    painter.fillRect(PlaceOf(Selection()), shade);
}

void SheetViewer::focusInEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusInEvent(event);
    viewport()->update();
}

void SheetViewer::focusOutEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusOutEvent(event);
    viewport()->update();
}

void SheetViewer::resizeEvent(QResizeEvent* event) {
    QAbstractScrollArea::resizeEvent(event);
    // More room lets more rows stand above the last one, so the end of the scroll range moves.
    FitScrollBar(true);
    FitScrollBar(false);
}

// Moves no pixels: frozen rows and repeated headings don't shift along with the others, so all is
// drawn anew from the bars.
void SheetViewer::scrollContentsBy(int, int) {
    viewport()->update();
}

// --- Marking and copying ------------------------------------------------------------------------

CellRange SheetViewer::Selection() const {
    // Without a sheet the range ends before it begins, so it holds no cell.
    if (anchorRow_ == 0) return sizes_ ? sizes_->Used : CellRange{1, 1, 0, 0};
    return {std::min(anchorRow_, row_), std::min(anchorColumn_, column_),
            std::max(anchorRow_, row_), std::max(anchorColumn_, column_)};
}

// Row1 and Column1 are taken as the anchor and may lie behind Row2 and Column2; Selection puts
// them in order. Anchor 8 and row 3 give rows 3 to 8.
void SheetViewer::Select(const CellRange& range) {
    anchorRow_ = range.Row1;
    anchorColumn_ = range.Column1;
    row_ = range.Row2;
    column_ = range.Column2;
    viewport()->update();
}

void SheetViewer::CopySelection() {
    if (sheet_ != nullptr)
        QApplication::clipboard()->setText(Shown(sheet_->TabbedText(Selection())));
}

void SheetViewer::mousePressEvent(QMouseEvent* event) {
    // Other buttons leave the marking alone, so Copy from the context menu still finds it.
    if (event->button() != Qt::LeftButton || !sizes_ || Last(true) == 0) return;
    const int row = NumberAt(true, event->position().toPoint().y());
    const int column = NumberAt(false, event->position().toPoint().x());
    if ((event->modifiers() & Qt::ShiftModifier) && anchorRow_ > 0) {
        Select({anchorRow_, anchorColumn_, row, column});
    } else {
        Select({row, column, row, column});
    }
}

void SheetViewer::mouseMoveEvent(QMouseEvent* event) {
    if (!(event->buttons() & Qt::LeftButton) || anchorRow_ == 0) return;
    const QPoint at = event->position().toPoint();
    for (const bool rows : {true, false}) {  // beyond the edge it scrolls on
        QScrollBar* bar = rows ? verticalScrollBar() : horizontalScrollBar();
        const int place = rows ? at.y() : at.x();
        const int room = rows ? viewport()->height() : viewport()->width();
        // Each move of the mouse outside scrolls one step; there is no timer that goes on while it
        // rests.
        if (place < 0 || place > room) bar->setValue(bar->value() + (place < 0 ? -1 : 1));
    }
    // NumberAt would give 1 for a negative place, and the marking would jump to the start of the
    // sheet. Place 0 is the first in sight.
    Select({anchorRow_, anchorColumn_, NumberAt(true, std::max(at.y(), 0)),
            NumberAt(false, std::max(at.x(), 0))});
}

// Marking by keys begins with the first cell in sight that scrolls.
void SheetViewer::MoveSelection(int down, int right) {
    if (!sizes_ || Last(true) == 0) return;
    if (anchorRow_ == 0) {
        const auto first = [this](bool rows) {
            const QScrollBar* bar = rows ? verticalScrollBar() : horizontalScrollBar();
            // The cap matters when all rows or columns are frozen and none is left to scroll.
            return std::min(Layout(rows).Frozen + bar->value() + 1, Last(rows));
        };
        const int row = first(true);
        const int column = first(false);
        return Select({row, column, row, column});
    }
    Select({anchorRow_, anchorColumn_, std::clamp(row_ + down, 1, Last(true)),
            std::clamp(column_ + right, 1, Last(false))});
    // Follows the end that moves, while the anchor may scroll out of sight.
    BringIntoSight(row_, column_);
}

void SheetViewer::keyPressEvent(QKeyEvent* event) {
    const bool marks = (event->modifiers() & Qt::ShiftModifier) != 0;
    switch (event->key()) {
        case Qt::Key_Home:
            return ShowTop();
        case Qt::Key_End:
            return verticalScrollBar()->setValue(verticalScrollBar()->maximum());
        case Qt::Key_Escape:
            // With nothing marked the key goes on to the base class, so that a window around the
            // view can use it.
            if (anchorRow_ == 0) break;
            anchorRow_ = 0;
            return viewport()->update();
        case Qt::Key_A:
            if (event->modifiers() != Qt::ControlModifier || !sizes_) break;
            return Select(sizes_->Used);
        case Qt::Key_Up:
        case Qt::Key_Down:
            if (marks) return MoveSelection(event->key() == Qt::Key_Up ? -1 : 1, 0);
            // Without Shift the arrows reach the base class, which scrolls.
            break;
        case Qt::Key_Left:
        case Qt::Key_Right:
            if (marks) return MoveSelection(0, event->key() == Qt::Key_Left ? -1 : 1);
            break;
        default:
            break;
    }
    QAbstractScrollArea::keyPressEvent(event);
}

void SheetViewer::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return QAbstractScrollArea::wheelEvent(event);
    event->angleDelta().y() > 0 ? Enlarge() : Reduce();
    event->accept();
}

}  // namespace zintra
