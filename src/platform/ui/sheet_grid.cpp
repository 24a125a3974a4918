/*
 * Lets a sheet be filled by keyboard and clipboard, on top of SheetViewer, which shows it. The
 * grid writes straight into the caller's sheet, and every change takes the same path: Remember
 * copies the whole sheet, the cells are altered, then Changed tells the owner and shows the sheet
 * again. Undo puts the latest copy back. One hidden text field serves all cells: OpenCell lays it
 * over the selected one, and CloseCell enters or drops what it holds. Keys arrive by event and
 * keyPressEvent while the grid has the focus, and by eventFilter while the field has it.
 */
#include "platform/ui/sheet_grid.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QScrollBar>
#include <algorithm>

#include "platform/error.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// Characters that have no place in the program's texts become question marks: the rest of a table
// isn't refused for one of them.
std::string PastedText(const QString& text) {
    std::string pasted;
    // toUcs4 joins surrogate pairs first, so a character outside the basic plane becomes one
    // question mark and not two.
    for (const char32_t c : text.toUcs4()) pasted += ByteOf(c).value_or('?');
    return pasted;
}

}  // namespace

SheetGrid::SheetGrid(QWidget* parent)
    : SheetViewer(parent), field_(new TextField(255, viewport())) {
    field_->hide();
    field_->setFrame(false);
    field_->installEventFilter(this);
    connect(field_, &QLineEdit::editingFinished, this, [this] { CloseCell(true); });
    const auto offer = [this](const char* caption, QKeySequence::StandardKey key, Deed deed) {
        auto* action = new QAction(caption, this);
        action->setShortcut(key);
        // The keys work only while the grid itself has the focus: in the open field, Delete or
        // Undo concern the typed text.
        action->setShortcutContext(Qt::WidgetShortcut);
        connect(action, &QAction::triggered, this, deed);
        // Each action goes before the one that is first so far, so the calls below run from the
        // bottom up: Undo ends on top, then Cut, Paste and Clear.
        insertAction(actions().value(0), action);
    };
    offer("Clea&r", QKeySequence::Delete, &SheetGrid::Clear);
    offer("&Paste", QKeySequence::Paste, &SheetGrid::Paste);
    offer("Cu&t", QKeySequence::Cut, &SheetGrid::Cut);
    offer("&Undo", QKeySequence::Undo, &SheetGrid::Undo);
    constexpr int kSpareRows = 20;
    constexpr int kSpareColumns = 5;
    ShowSpare(kSpareRows, kSpareColumns);
}

void SheetGrid::EditSheet(Sheet* sheet) {
    // This comes before sheet_ changes: the open text belongs to a cell of the old sheet and is
    // dropped.
    CloseCell(false);
    before_.clear();
    forgotten_ = false;
    sheet_ = sheet;
    ShowSheet(sheet);
    ShowTop();
    if (sheet != nullptr) Select({2, 2, 2, 2});
}

// --- Typing into a cell -------------------------------------------------------------------------

void SheetGrid::OpenCell(const std::optional<QString>& typed) {
    if (sheet_ == nullptr) return;
    row_ = Selection().Row1;
    column_ = Selection().Column1;
    // Scrolling closes an open field (see scrollContentsBy), so it has to be done before the field
    // is placed and shown.
    BringIntoSight(row_, column_);
    field_->SetText(sheet_->Text(row_, column_));
    field_->setGeometry(PlaceOf(row_, column_));
    field_->show();
    field_->setFocus();
    // F2 and a double click keep the cell's text, a typed letter replaces it, and Backspace passes
    // an empty string to start from nothing.
    if (typed) field_->setText(*typed);
    field_->end(false);
}

void SheetGrid::CloseCell(bool keep) {
    if (field_->isHidden()) return;
    const std::string text = field_->Text();
    const bool hadFocus = field_->hasFocus();
    // Hiding takes the focus from the field, which can emit editingFinished and call
    // CloseCell(true) from within. The field then already counts as hidden and that call returns
    // at once; otherwise Escape would enter the text after all.
    field_->hide();
    if (hadFocus) setFocus();
    // Unchanged text leaves no step to undo and doesn't call OnChange.
    if (!keep || text == sheet_->Text(row_, column_)) return;
    Remember({row_, column_, row_, column_});
    sheet_->SetEntry(row_, column_, text);
    Changed();
}

bool SheetGrid::eventFilter(QObject* target, QEvent* event) {
    if (target != field_ || event->type() != QEvent::KeyPress) {
        return SheetViewer::eventFilter(target, event);
    }
    const auto finish = [&](int down, int right) {
        // The text is entered before the selection moves. Returning true keeps the key from the
        // field; keys without a case, such as Left and Right, still reach it.
        CloseCell(true);
        Move(down, right);
        return true;
    };
    switch (static_cast<QKeyEvent*>(event)->key()) {
        case Qt::Key_Escape:
            CloseCell(false);
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Down:
            return finish(1, 0);
        case Qt::Key_Up:
            return finish(-1, 0);
        case Qt::Key_Tab:
            return finish(0, 1);
        case Qt::Key_Backtab:
            return finish(0, -1);
        default:
            return false;
    }
}

void SheetGrid::mouseDoubleClickEvent(QMouseEvent*) {
    OpenCell();
}

void SheetGrid::scrollContentsBy(int dx, int dy) {
    // The field gets its place only once, in OpenCell, so the text is entered before the cells
    // move.
    CloseCell(true);
    SheetViewer::scrollContentsBy(dx, dy);
}

// --- Moving and marking -------------------------------------------------------------------------

void SheetGrid::MoveTo(int row, int column) {
    // std::clamp needs an upper bound that isn't below the lower one, hence at least 1 even if
    // Last gives 0. Going up from row 1 asks for row 0 and stays at 1.
    row = std::clamp(row, 1, std::max(1, Last(true)));
    column = std::clamp(column, 1, std::max(1, Last(false)));
    Select({row, column, row, column});
    BringIntoSight(row, column);
}

void SheetGrid::Move(int down, int right) {
    // Counted from the first marked cell: with rows 3 to 6 marked, one down selects row 4 alone.
    MoveTo(Selection().Row1 + down, Selection().Column1 + right);
}

void SheetGrid::SelectAll() {
    // No check for a sheet here: keyPressEvent makes it before it calls a deed.
    const CellRange used = sheet_->UsedRange();
    Select({1, 1, std::max(used.Row2, 1), std::max(used.Column2, 1)});
}

// --- Keys ---------------------------------------------------------------------------------------

SheetGrid::Deed SheetGrid::DeedOf(const QKeyEvent& key) {
    constexpr std::pair<QKeySequence::StandardKey, Deed> kDeeds[] = {
        {QKeySequence::Cut, &SheetGrid::Cut},
        {QKeySequence::Copy, &SheetGrid::Copy},
        {QKeySequence::Paste, &SheetGrid::Paste},
        {QKeySequence::Delete, &SheetGrid::Clear},
        {QKeySequence::SelectAll, &SheetGrid::SelectAll},
        {QKeySequence::Undo, &SheetGrid::Undo},
    };
    for (const auto& [standard, deed] : kDeeds) {
        if (key.matches(standard)) return deed;
    }
    return nullptr;
}

// In the grid these keys mean what they mean in every spreadsheet, whatever the main window's menus
// use them for.
bool SheetGrid::event(QEvent* event) {
    // Accepting the override makes Qt deliver the key as an ordinary key press instead of a
    // shortcut. The deed itself is done later, in keyPressEvent.
    if (event->type() == QEvent::ShortcutOverride && DeedOf(*static_cast<QKeyEvent*>(event))) {
        event->accept();
        return true;
    }
    // Tab goes to the next cell, and only with Ctrl to the next field.
    if (event->type() == QEvent::KeyPress && sheet_ != nullptr) {
        // QWidget::event would spend a plain Tab on changing the focus before keyPressEvent saw
        // it, so it is caught here.
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (key == Qt::Key_Tab || key == Qt::Key_Backtab) {
            if (static_cast<QKeyEvent*>(event)->modifiers() & Qt::ControlModifier) {
                return focusNextPrevChild(key == Qt::Key_Tab);
            }
            Move(0, key == Qt::Key_Tab ? 1 : -1);
            return true;
        }
    }
    return SheetViewer::event(event);
}

void SheetGrid::keyPressEvent(QKeyEvent* event) {
    if (sheet_ == nullptr) return SheetViewer::keyPressEvent(event);
    if (const Deed deed = DeedOf(*event)) return (this->*deed)();
    const bool marks = (event->modifiers() & Qt::ShiftModifier) != 0;
    const int page = std::max(1, verticalScrollBar()->pageStep());
    switch (event->key()) {
        case Qt::Key_Up:
        case Qt::Key_Down:
            // With Shift the arrow goes to SheetViewer at the end of this method.
            if (marks) break;
            return Move(event->key() == Qt::Key_Up ? -1 : 1, 0);
        case Qt::Key_Left:
        case Qt::Key_Right:
            if (marks) break;
            return Move(0, event->key() == Qt::Key_Left ? -1 : 1);
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            return Move(event->key() == Qt::Key_PageUp ? -page : page, 0);
        case Qt::Key_Home:
            return MoveTo(1, 1);
        case Qt::Key_End:
            return MoveTo(sheet_->LastRow(), sheet_->LastColumn());
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return Move(1, 0);
        case Qt::Key_F2:
            return OpenCell();
        case Qt::Key_Backspace:
            return OpenCell(QString());
        case Qt::Key_Escape:
            // Left unaccepted, the key goes on to the parent widget.
            return event->ignore();
        default: {
            // Shift is allowed, since capitals need it; with Ctrl or Alt the key is a command and
            // not text.
            const bool types = !event->text().isEmpty() && event->text().front().isPrint() &&
                               !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
            if (types) return OpenCell(event->text());
        }
    }
    SheetViewer::keyPressEvent(event);
}

// --- Clipboard ----------------------------------------------------------------------------------

void SheetGrid::Copy() {
    if (sheet_ == nullptr) return;
    CellRange range = Selection();
    const CellRange used = sheet_->UsedRange();
    // Marks that reach beyond the used cells are cut back: rows 10 to 500 with 40 in use give 10
    // to 40. Marks that begin beyond them, say at row 50, keep just that first row.
    range.Row2 = std::clamp(range.Row2, range.Row1, std::max(range.Row1, used.Row2));
    range.Column2 = std::clamp(range.Column2, range.Column1, std::max(range.Column1, used.Column2));
    QApplication::clipboard()->setText(Shown(sheet_->TabbedText(range)));
}

void SheetGrid::Cut() {
    // Only Clear remembers a state, so a single Undo brings the cut cells back.
    Copy();
    Clear();
}

void SheetGrid::Clear() {
    if (sheet_ == nullptr) return;
    Remember(Selection());
    sheet_->ClearContents(Selection());
    Changed();
}

void SheetGrid::Paste() {
    const QString text = QApplication::clipboard()->text();
    if (sheet_ == nullptr || text.isEmpty()) return;
    // The text is loaded into a copy: if it proves too large halfway, the sheet is untouched and
    // no step to undo has been added.
    Sheet changed = *sheet_;
    try {
        changed.LoadTabbedText(PastedText(text), Selection().Row1, Selection().Column1);
    } catch (const RuntimeError&) {  // it has more rows or columns than a sheet
        return QApplication::beep();
    }
    Remember(Selection());
    *sheet_ = std::move(changed);
    Changed();
}

// --- Taking back --------------------------------------------------------------------------------

void SheetGrid::Remember(const CellRange& place) {
    constexpr std::size_t kMost = 50;
    // The state is copied as it is now, so this has to be called before the cells are altered.
    before_.push_back({*sheet_, place});
    // The 51st state pushes out the oldest. From then on the beginning can't be reached by
    // undoing, so HasChanges stays true even when before_ is empty.
    if (before_.size() <= kMost) return;
    before_.pop_front();
    forgotten_ = true;
}

void SheetGrid::Undo() {
    if (before_.empty()) return QApplication::beep();
    *sheet_ = std::move(before_.back().Content);
    // Copied, because pop_back destroys the state that it lies in.
    const CellRange place = before_.back().Place;
    before_.pop_back();
    Changed();
    Select(place);
    BringIntoSight(place.Row1, place.Column1);
}

void SheetGrid::Changed() {
    // OnChange runs first, so that whatever it alters in the sheet is shown too. It is called
    // unchecked: an empty function would throw.
    OnChange();
    ShowSheet(sheet_);
}

}  // namespace zintra
