/*
 * Builds the forms' lists, grid and outline on Qt's tree and table widgets. Texts go in through
 * Shown and come out through Typed, so callers deal only in the program's own encoding. Qt's
 * signals are turned into callbacks such as OnSelect and OnOpen, which stay silent while unset. In
 * the grid, changing_ is up while the program writes, so that OnChange doesn't tell of it. The
 * outline keeps entries_ and indents_ in step, and an entry's index is its place in the order of
 * adding.
 */
#include "platform/ui/lists.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QStyledItemDelegate>
#include <QToolTip>
#include <algorithm>
#include <utility>

#include "platform/ui/fields.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// Counts with the font's average width plus 12 pixels: at 7 pixels a character, 10 characters give
// 82. Wide letters may still be cut off.
int CharacterWidth(const QWidget& widget, int characters) {
    return widget.fontMetrics().averageCharWidth() * characters + 12;
}

QStringList ShownList(const std::vector<std::string>& texts) {
    QStringList shown;
    for (const std::string& text : texts) shown << Shown(text);
    return shown;
}

class CellEditor : public QStyledItemDelegate {
  public:
    using QStyledItemDelegate::QStyledItemDelegate;
    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex&) const override {
        auto* editor = new TextField(255, parent);
        editor->setFrame(false);
        return editor;
    }
};

// An Enter that has opened an entry goes no further: it would press the form's button as well.
void KeepEnter(QKeyEvent& event, bool opens) {
    if (opens && (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter)) event.accept();
}

QBrush BrushOf(int color) {
    return color < 0 ? QBrush() : QBrush(ColorOf(color));
}

// An empty brush leaves the colour to the view. Any other text is weighed against what will lie
// behind it, which is the list's Base when the row has no ground of its own.
QBrush TextBrush(const QWidget& list, int text, int back) {
    if (text < 0) return {};
    const QColor ground = back < 0 ? list.palette().color(QPalette::Base) : ColorOf(back);
    return ReadableOn(ground, ColorOf(text));
}

}  // namespace

// The pale colour lies 35 percent of the way from the ground to the selection colour, channel by
// channel: from 255 towards 0 gives 165. It goes into the Inactive group, which initViewItemOption
// brings into play.
RowList::RowList(QWidget* parent) : QTreeWidget(parent) {
    QPalette colors = palette();
    const QColor ground = colors.color(QPalette::Base);
    const QColor selected = colors.color(QPalette::Active, QPalette::Highlight);
    colors.setResolveMask(0);  // the window's own colours still count for all else
    constexpr double kShare = 0.35;
    const auto mix = [&](int a, int b) { return static_cast<int>(a + (b - a) * kShare); };
    const QColor pale(mix(ground.red(), selected.red()), mix(ground.green(), selected.green()),
                      mix(ground.blue(), selected.blue()));
    colors.setColor(QPalette::Inactive, QPalette::Highlight, pale);
    colors.setColor(QPalette::Inactive, QPalette::HighlightedText,
                    ReadableOn(pale, colors.color(QPalette::Text)));
    setPalette(colors);
}

// Qt calls an item active while its window is, whichever control has the keys. Taking the flag
// away without focus makes the style draw with the Inactive colours set in the constructor.
void RowList::initViewItemOption(QStyleOptionViewItem* option) const {
    QTreeWidget::initViewItemOption(option);
    if (!hasFocus()) option->state &= ~QStyle::State_Active;
}

bool RowList::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QTreeWidget::viewportEvent(event);
    const auto& help = static_cast<const QHelpEvent&>(*event);
    const QModelIndex entry = indexAt(help.pos());
    QStyleOptionViewItem look;
    initViewItemOption(&look);
    const QRect place = visualRect(entry);
    // The validity test comes first, as there is no entry to measure beside the rows. A text
    // counts as cut off when its delegate wants more width than the cell has, such as 90 pixels in
    // 80.
    const bool cutOff = entry.isValid() &&
                        itemDelegateForIndex(entry)->sizeHint(look, entry).width() > place.width();
    if (!cutOff) return QTreeWidget::viewportEvent(event);
    QToolTip::showText(help.globalPos(), entry.data().toString(), viewport(), place);
    return true;
}

OptionList::OptionList(const std::vector<int>& widths, QWidget* parent) : RowList(parent) {
    setColumnCount(static_cast<int>(widths.size()));
    setRootIsDecorated(false);
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    for (std::size_t i = 0; i < widths.size(); ++i) {
        const int column = static_cast<int>(i);
        if (widths[i] == 0) {
            header()->setSectionResizeMode(column, QHeaderView::Stretch);
        } else {
            setColumnWidth(column, CharacterWidth(*this, widths[i]));
        }
    }
    // Columns of width 0 take up the slack; without one, the last column does. Widths of 0 and 10
    // stretch column 0 and keep column 1 at ten characters.
    header()->setStretchLastSection(std::find(widths.begin(), widths.end(), 0) == widths.end());
    connect(this, &QTreeWidget::currentItemChanged, this, [this] {
        // Emptying the list or selecting a missing row leaves no current row, and SelectedRow then
        // gives -1, which is not passed on.
        if (OnSelect && SelectedRow() >= 0) OnSelect(SelectedRow());
    });
    connect(this, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem* item) {
        if (OnOpen) OnOpen(indexOfTopLevelItem(item));
    });
}

void OptionList::SetHeadings(const std::vector<std::string>& headings) {
    setHeaderLabels(ShownList(headings));
    setHeaderHidden(false);
}

int OptionList::AddRow(const std::vector<std::string>& texts) {
    addTopLevelItem(new QTreeWidgetItem(ShownList(texts)));
    return RowCount() - 1;
}

void OptionList::SetRow(int row, const std::vector<std::string>& texts) {
    QTreeWidgetItem* item = topLevelItem(row);
    if (item == nullptr) return;
    for (std::size_t i = 0; i < texts.size(); ++i) {
        item->setText(static_cast<int>(i), Shown(texts[i]));
    }
}

void OptionList::Clear() {
    clear();
}

// Empty for a missing row, and also when the text holds a character that Typed can't turn into the
// program's encoding.
std::string OptionList::Text(int row, int column) const {
    const QTreeWidgetItem* item = topLevelItem(row);
    return item == nullptr ? "" : Typed(item->text(column)).value_or("");
}

void OptionList::ShowRow(int row, bool shown) {
    if (QTreeWidgetItem* item = topLevelItem(row)) item->setHidden(!shown);
}

void OptionList::SetRowColors(int row, int text, int back) {
    QTreeWidgetItem* item = topLevelItem(row);
    for (int column = 0; item != nullptr && column < columnCount(); ++column) {
        item->setForeground(column, TextBrush(*this, text, back));
        item->setBackground(column, BrushOf(back));
    }
}

void OptionList::SetPicture(int row, int column, const QIcon& picture) {
    if (QTreeWidgetItem* item = topLevelItem(row)) item->setIcon(column, picture);
}

int OptionList::SelectedRow() const {
    return indexOfTopLevelItem(currentItem());
}

void OptionList::Select(int row) {
    setCurrentItem(topLevelItem(row));
}

void OptionList::keyPressEvent(QKeyEvent* event) {
    // Asked before Qt handles the key, since OnOpen runs within that call and may empty the list.
    // KeepEnter has to come after it, because Qt marks the Enter as ignored once it has signalled
    // the activation.
    const bool opens = OnOpen && currentItem() != nullptr;
    QTreeWidget::keyPressEvent(event);
    KeepEnter(*event, opens);
}

CellGrid::CellGrid(int rows, int columns, QWidget* parent) : QTableWidget(rows, columns, parent) {
    horizontalHeader()->hide();
    horizontalHeader()->setHighlightSections(false);  // bold, they may not fit
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 6);
    setSelectionMode(SingleSelection);
    setTabKeyNavigation(false);
    setItemDelegate(new CellEditor(this));
    connect(this, &QTableWidget::currentCellChanged, this, [this](int row, int column) {
        if (OnCell && row >= 0) OnCell(row, column);
    });
    connect(this, &QTableWidget::cellChanged, this, [this](int row, int column) {
        if (OnChange && !changing_) OnChange(row, column);
    });
    connect(this, &QTableWidget::cellDoubleClicked, this, [this](int row, int column) {
        if (OnOpen) OnOpen(row, column);
    });
}

void CellGrid::SetHeadings(const std::vector<std::string>& headings) {
    setHorizontalHeaderLabels(ShownList(headings));
    horizontalHeader()->show();
}

void CellGrid::SetColumnWidth(int column, int characters) {
    setColumnWidth(column, CharacterWidth(*this, characters));
}

// Makes a cell on first use, without the editing flag that a new Qt item would have. setItem
// itself reports a changed cell, so callers raise changing_ before they come here. Null when the
// place lies outside the grid.
QTableWidgetItem* CellGrid::Cell(int row, int column) {
    QTableWidgetItem* cell = item(row, column);
    if (cell == nullptr && row >= 0 && row < rowCount() && column >= 0 && column < columnCount()) {
        cell = new QTableWidgetItem;
        cell->setFlags(Qt::ItemIsSelectable | Qt::ItemIsEnabled);
        setItem(row, column, cell);
    }
    return cell;
}

std::string CellGrid::CellText(int row, int column) const {
    const QTableWidgetItem* cell = item(row, column);
    return cell == nullptr ? "" : Typed(cell->text()).value_or("");
}

void CellGrid::SetCellText(int row, int column, std::string_view text) {
    changing_ = true;
    if (QTableWidgetItem* cell = Cell(row, column)) cell->setText(Shown(text));
    changing_ = false;
}

// Qt reports new colours as a changed cell too, so changing_ is needed here as much as for texts.
void CellGrid::SetCellColors(int row, int column, int text, int back) {
    changing_ = true;
    if (QTableWidgetItem* cell = Cell(row, column)) {
        cell->setForeground(TextBrush(*this, text, back));
        cell->setBackground(BrushOf(back));
    }
    changing_ = false;
}

void CellGrid::SetCellEditable(int row, int column, bool editable) {
    changing_ = true;
    if (QTableWidgetItem* cell = Cell(row, column)) {
        cell->setFlags(editable ? cell->flags() | Qt::ItemIsEditable
                                : cell->flags() & ~Qt::ItemIsEditable);
    }
    changing_ = false;
}

Outline::Outline(QWidget* parent) : RowList(parent) {
    setHeaderHidden(true);
    connect(this, &QTreeWidget::currentItemChanged, this, [this] {
        if (OnSelect && Selected() >= 0) OnSelect(Selected());
    });
    connect(this, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem* entry) {
        if (OnOpen) OnOpen(IndexOf(entry));
    });
    connect(this, &QTreeWidget::itemClicked, this, [this](QTreeWidgetItem* entry) {
        // Some desktops open with a single click.
        const bool opens = style()->styleHint(QStyle::SH_ItemView_ActivateItemOnSingleClick);
        // The flag is taken down with each click, so it counts for one press only. Where a single
        // click opens, OnOpen already answers it. OnClickAgain is called without a test, so it
        // must hold a function, as its default does.
        if (std::exchange(pressedAgain_, false) && !opens) OnClickAgain(IndexOf(entry));
    });
}

void Outline::mousePressEvent(QMouseEvent* event) {
    // Qt's handler makes the pressed entry current, so the one before has to be noted first. The
    // result waits in pressedAgain_ until itemClicked comes, when the button is let go.
    const QTreeWidgetItem* before = currentItem();
    QTreeWidget::mousePressEvent(event);
    pressedAgain_ = before != nullptr && itemAt(event->position().toPoint()) == before;
}

void Outline::keyPressEvent(QKeyEvent* event) {
    const bool opens = OnOpen && currentItem() != nullptr;
    // OnSelect runs inside Qt's handler, so the flag is up just for that call. Enter opens rather
    // than walks and leaves it down.
    walkedByKeys_ = event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter;
    QTreeWidget::keyPressEvent(event);
    walkedByKeys_ = false;
    KeepEnter(*event, opens);
}

// Walks back from the newest entry to the nearest one with a smaller indent, which becomes the
// parent; without one, the entry goes to the top level. After indents 0, 1, 2, another 1 passes
// the 2 and the 1 and lands under the 0. An indent of 5 straight after 0 is still one level down.
int Outline::Add(std::string_view text, int indent) {
    auto* entry = new QTreeWidgetItem(QStringList(Shown(text)));
    int parent = Count() - 1;
    while (parent >= 0 && indents_[static_cast<std::size_t>(parent)] >= indent) --parent;
    if (parent < 0) {
        addTopLevelItem(entry);
    } else {
        entries_[static_cast<std::size_t>(parent)]->addChild(entry);
    }
    entries_.push_back(entry);
    indents_.push_back(indent);
    return Count() - 1;
}

void Outline::Clear() {
    // The pointers go first, because clear() deletes the entries they point to and may signal a
    // change of selection meanwhile.
    entries_.clear();
    indents_.clear();
    clear();
}

std::string Outline::Text(int index) const {
    if (index < 0 || index >= Count()) return "";
    return Typed(entries_[static_cast<std::size_t>(index)]->text(0)).value_or("");
}

void Outline::SetText(int index, std::string_view text) {
    // An index out of range makes at() throw, while Text and Expand put up with one.
    entries_.at(static_cast<std::size_t>(index))->setText(0, Shown(text));
}

int Outline::IndexOf(QTreeWidgetItem* entry) const {
    const auto found = std::find(entries_.begin(), entries_.end(), entry);
    return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}

int Outline::Selected() const {
    return IndexOf(currentItem());
}

void Outline::Select(int index) {
    if (index < 0) clearSelection();  // the last one would stay marked
    setCurrentItem(index < 0 || index >= Count() ? nullptr
                                                 : entries_[static_cast<std::size_t>(index)]);
}

void Outline::Expand(int index, bool open) {
    if (index >= 0 && index < Count()) entries_[static_cast<std::size_t>(index)]->setExpanded(open);
}

void Outline::SetPicture(int index, const QIcon& picture) {
    if (index >= 0 && index < Count()) {
        entries_[static_cast<std::size_t>(index)]->setIcon(0, picture);
    }
}

bool Outline::HasSubItems(int index) const {
    return index >= 0 && index < Count() &&
           entries_[static_cast<std::size_t>(index)]->childCount() > 0;
}

}  // namespace zintra
