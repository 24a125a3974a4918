/*
 * Input widgets on top of Qt that take only characters the program's own texts can hold, and
 * convert between those texts and Qt's strings through Typed and Shown. A validator checks line
 * edits as they change, while the memo removes what doesn't fit afterwards. Messages about refused
 * input go through AfterEvent instead of opening while Qt is still handling the change. Dates
 * travel as text: ReadDate splits what was typed, DateField narrows that further and writes the
 * date back in one form, which the same reader understands. ChoiceList does its own search by
 * typed letters, both on the closed field and in its open list.
 */
#include "platform/ui/fields.h"

#include <QAbstractItemView>
#include <QAction>
#include <QApplication>
#include <QCalendarWidget>
#include <QFocusEvent>
#include <QKeyEvent>
#include <QMenu>
#include <QMessageBox>
#include <QPainter>
#include <QPointer>
#include <QStyleOptionFrame>
#include <QValidator>
#include <QWheelEvent>
#include <QWidgetAction>
#include <algorithm>
#include <array>
#include <utility>

#include "platform/choices.h"
#include "platform/text.h"
#include "platform/ui/events.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// The characters that the program's texts don't have, each once.
QStringList ForeignIn(const QString& text) {
    QStringList foreign;
    // Goes by whole code points, so a character beyond the basic plane is one entry and not two
    // halves.
    for (const char32_t c : text.toUcs4()) {
        const QString character = QString::fromUcs4(&c, 1);
        if (!Typed(character) && !foreign.contains(character)) foreign << character;
    }
    return foreign;
}

void TellOfForeign(QWidget* field, const QString& text) {
    // Collected before the call is put off, because the field may hold another text by the time
    // the message appears.
    const QStringList foreign = ForeignIn(text);
    AfterEvent(field, [field, foreign] {
        QApplication::beep();
        QMessageBox(
            QMessageBox::Warning, "Quorvel Zintra",
            QString("A plan can't hold %1. Please write it in another way.").arg(foreign.join(" ")),
            QMessageBox::Ok, field->window())
            .exec();
    });
}

// Keeps a line edit to one line of characters that the program's texts have.
class ProgramTexts : public QValidator {
  public:
    explicit ProgramTexts(QWidget* field) : QValidator(field), field_(field) {}
    // Qt takes over the text as it is changed here, so a pasted line is repaired and accepted in
    // one go. Invalid makes the line edit keep what it held before.
    State validate(QString& text, int& cursor) const override {
        DropControls(text);
        // The text may just have become shorter than the place of the cursor.
        cursor = std::min(cursor, static_cast<int>(text.size()));
        if (Typed(text)) return Acceptable;
        TellOfForeign(field_, text);
        return Invalid;
    }

  private:
    QWidget* field_;

    // What is copied from a spreadsheet or a letter brings tabs and line ends along.
    static void DropControls(QString& text) {
        // Controls at the end are cut off, those before it become blanks: "A", tab, "B", line end
        // turns into "A B".
        const auto isControl = [](QChar c) { return c < QChar(' ') || c == QChar(0x7F); };
        while (!text.isEmpty() && isControl(text.back())) text.chop(1);
        for (QChar& c : text) {
            if (isControl(c)) c = ' ';
        }
    }
};

constexpr std::array MonthNames{"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};

// "Mmm dd, yyyy", as a field shows it, also with the month in full; nothing when the text has
// another form.
std::optional<CalendarDate> ReadShownDate(std::string_view text) {
    // The month's name ends at the first blank, point, comma or digit. "March 05, 1960" leaves "
    // 05, 1960" for the numbers. Only the first three letters are compared, which is how the full
    // name is accepted too.
    const std::size_t monthEnd = std::min(text.find_first_of(" .,0123456789"), text.size());
    for (std::size_t month = 0; month < MonthNames.size(); ++month) {
        if (text.size() < 4 || !SameText(text.substr(0, 3), MonthNames[month])) continue;
        CalendarDate date{0, static_cast<int>(month) + 1, 0};
        const std::string rest(text.substr(std::max<std::size_t>(monthEnd, 3)));
        if (std::sscanf(rest.c_str(), " %d , %d", &date.Day, &date.Year) == 2) return date;
        if (std::sscanf(rest.c_str(), " %d", &date.Year) == 1) {
            // The attempt above has already put the year here: for "Mar 1960" it read 1960 as the
            // day, then found no comma. Day 0 means that only month and year are known.
            date.Day = 0;
            return date;
        }
    }
    return std::nullopt;
}

}  // namespace

TextField::TextField(int maximumLength, QWidget* parent) : QLineEdit(parent) {
    setMaxLength(maximumLength);
    setValidator(new ProgramTexts(this));
    // Qt emits this both for text that is too long and for text that the validator refuses, so
    // TellWhenFull has to tell the two apart.
    connect(this, &QLineEdit::inputRejected, this, [this] { TellWhenFull(); });
}

// The end of a long text that is pasted would go without a word.
void TextField::TellWhenFull() {
    if (text().size() < maxLength()) return;  // another reason, which the validator tells
    AfterEvent(this, [this] {
        // Checked again, as the text may have changed since. The flag stays set while the message
        // is open, since its event loop could bring the next rejection and with it a second
        // message.
        if (text().size() < maxLength() || std::exchange(tells_, true)) return;
        const QPointer<TextField> field = this;  // that of a cell goes with the focus
        QApplication::beep();
        QMessageBox(QMessageBox::Warning, "Quorvel Zintra",
                    QString("This field has room for %1 characters. What doesn't fit is left out.")
                        .arg(maxLength()),
                    QMessageBox::Ok, window())
            .exec();
        if (field) field->tells_ = false;
    });
}

// A text that can't be converted comes back empty, just like an empty field.
std::string TextField::Text() const {
    return Typed(text()).value_or("");
}

void TextField::SetText(std::string_view text) {
    setText(Shown(text));
}

void TextField::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    // Entering with the keyboard selects everything, so typing replaces the old text. With the
    // mouse the cursor stays where the planner clicked.
    if (!std::exchange(entered_, true) && event->reason() != Qt::MouseFocusReason) selectAll();
}

void TextField::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    const Qt::FocusReason reason = event->reason();
    // A menu, a popup or another window takes the focus only for a while. The field then still
    // counts as entered, and coming back doesn't select the text, which the next key would
    // overwrite.
    entered_ = reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason ||
               reason == Qt::ActiveWindowFocusReason;
}

NumberField::NumberField(int lowest, int highest, int step, QWidget* parent)
    : RangedNumber(parent) {
    setRange(lowest, highest);
    setSingleStep(step);
    // Unlike the default of a spin box, this doesn't let the wheel give the field the focus.
    setFocusPolicy(Qt::StrongFocus);
}

// True while the text in sight differs from the value that the box has accepted, as with a number
// outside the range. Text that isn't a number counts as 0 here.
bool NumberField::HasWrongNumber() const {
    return locale().toDouble(text()) != value();
}

void NumberField::focusOutEvent(QFocusEvent* event) {
    // The base class would replace the text by a valid value when the focus goes. It is bypassed
    // so that the wrong number stays in sight.
    if (!keepsWrongNumber_ || !HasWrongNumber()) return RangedNumber::focusOutEvent(event);
    lineEdit()->event(event);  // only the text cursor goes
    QWidget::focusOutEvent(event);
}

DecimalField::DecimalField(double lowest, double highest, int decimalPlaces, double step,
                           QWidget* parent)
    : RangedNumber(parent) {
    // Decimals are written with a point, whatever the language of the system.
    setLocale(QLocale::c());
    setDecimals(decimalPlaces);
    setRange(lowest, highest);
    setSingleStep(step);
    setFocusPolicy(Qt::StrongFocus);
}

namespace {

QIcon CalendarPicture() {
    QPixmap picture = EmptyPicture(16);
    QPainter painter(&picture);
    painter.setPen(QColor(0x40, 0x50, 0x60));
    painter.fillRect(QRectF(2, 3, 12, 3), QColor(0x40, 0x70, 0xA0));
    painter.drawRect(QRectF(2, 3, 12, 11));
    // Two rows of three squares for the days, at x 4, 7 and 10 and y 8 and 11.
    for (int line = 0; line < 2; ++line) {
        for (int day = 0; day < 3; ++day) {
            painter.fillRect(QRectF(4 + day * 3, 8 + line * 3, 2, 2), QColor(0x40, 0x50, 0x60));
        }
    }
    return picture;
}

// A year that is typed into its heading turns to the same day of that year. The calendar stays open
// for the day to be chosen.
class Calendar : public QCalendarWidget {
  public:
    explicit Calendar(const QDate& date) {
        // Selected before the signal is connected, so that turning to the first page doesn't
        // already run the handler below.
        setSelectedDate(date);
        connect(this, &QCalendarWidget::currentPageChanged, this, [this](int year, int month) {
            const int day = selectedDate().day();
            // Keeps the day within the new month: from January 31 to February 2023 it becomes 28,
            // as February 31 would be no valid date.
            setSelectedDate(QDate(year, month, std::min(day, QDate(year, month, 1).daysInMonth())));
        });
    }

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        QCalendarWidget::keyPressEvent(event);
        if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) return;
        event->accept();  // the menu around it would close
        // Takes the focus out of the heading, so that the arrow keys lead through the days.
        setFocus();
    }
};

}  // namespace

// 20 characters leave room for a month in full: "September 30, 1960" has 18.
DateField::DateField(QWidget* parent) : TextField(20, parent) {
    setPlaceholderText("mm/dd/yyyy");
    connect(this, &QLineEdit::editingFinished, this, [this] { Tidy(); });
    QAction* choose = addAction(CalendarPicture(), QLineEdit::TrailingPosition);
    choose->setToolTip("Choose the date from a calendar");
    choose->setShortcut(Qt::ALT | Qt::Key_Down);  // as it opens lists
    // Works only in the field with the focus, so several date fields in one window don't compete
    // for the same keys.
    choose->setShortcutContext(Qt::WidgetShortcut);
    connect(choose, &QAction::triggered, this, [this] { ShowCalendar(); });
}

void DateField::ShowCalendar() {
    auto* menu = new QMenu(this);
    // The menu is deleted when it closes, and with it the action and the calendar, which belongs
    // to the action once it is its default widget.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    constexpr int kUsualAge = 40;
    CalendarDate date;
    // An empty field also reads as valid, with year 0, hence the second test. Where month or day
    // is missing the calendar starts with 1, so "1960" opens on January 1, 1960; without a date it
    // opens 40 years before today.
    const bool hasDate = Read(date) && date.Year > 0;
    auto* calendar =
        new Calendar(hasDate ? QDate(date.Year, std::max(date.Month, 1), std::max(date.Day, 1))
                             : QDate::currentDate().addYears(-kUsualAge));
    auto* content = new QWidgetAction(menu);
    content->setDefaultWidget(calendar);
    menu->addAction(content);
    const auto take = [this, menu](const QDate& chosen) {
        SetDate({chosen.year(), chosen.month(), chosen.day()});
        menu->close();
    };
    connect(calendar, &QCalendarWidget::clicked, this, take);
    connect(calendar, &QCalendarWidget::activated, this, take);  // Enter
    // Returns at once while the menu stays open, so the date is set later, in `take`.
    menu->popup(mapToGlobal(QPoint(0, height())));
    calendar->setFocus();
}

// Empty text is valid and gives year 0; month 0 or day 0 means that this part is unknown. `date`
// is overwritten even when the result is false, so callers must look at the result first.
bool ReadDate(std::string_view typed, CalendarDate& date) {
    const std::string text(Trim(typed));
    date = {};
    if (text.empty()) return true;
    if (const auto shown = ReadShownDate(text)) {
        date = *shown;
    } else if (text.find_first_not_of("0123456789/- ") == std::string::npos) {
        date = SplitDateText(text);
    }
    if (date.Year > 0) date.Year = static_cast<int>(WithCentury(date.Year));
    // A day needs a month. The order matters: DaysInMonth is asked only once the month is known to
    // lie between 1 and 12.
    return date.Year >= 1800 && date.Year <= 2999 && date.Month >= 0 && date.Month <= 12 &&
           date.Day >= 0 && (date.Month > 0 || date.Day == 0) &&
           (date.Month == 0 || date.Day <= DaysInMonth(date.Month, date.Year));
}

bool DateField::Read(CalendarDate& date) const {
    const std::string text = Text();
    // A year from 2000 on must stand in the text with all its digits. If the century added to
    // "3/5/05" makes it 2005, the date is refused, as "2005" isn't in the text; a short year that
    // becomes 1960 is accepted.
    return ReadDate(text, date) &&
           (date.Year < 2000 || text.find(std::to_string(date.Year)) != std::string::npos);
}

// Writes as much as is known: "", "1960", "Mar 1960" or "Mar 05, 1960". The month may be at most
// 12, otherwise at() throws.
void DateField::SetDate(const CalendarDate& date) {
    if (date.Year == 0) return SetText("");
    if (date.Month == 0) return SetText(std::to_string(date.Year));
    std::string text = MonthNames.at(static_cast<std::size_t>(date.Month) - 1);
    if (date.Day > 0) text += (date.Day < 10 ? " 0" : " ") + std::to_string(date.Day) + ",";
    SetText(text + " " + std::to_string(date.Year));
}

void DateField::Tidy() {
    CalendarDate date;
    // What can't be read stays as it was typed, so that the planner can correct it.
    if (Read(date)) SetDate(date);
}

ChoiceList::ChoiceList(const std::vector<std::string>& choices, QWidget* parent)
    : PassedBy(parent) {
    setFocusPolicy(Qt::StrongFocus);
    SetChoices(choices);
    // While the list is open its view gets the keys, not this widget; the filter lets FindTyped
    // see them there too.
    view()->installEventFilter(this);
}

void ChoiceList::SetChoices(const std::vector<std::string>& choices) {
    // This also drops the selection, so the caller has to set the wanted choice again.
    clear();
    for (const std::string& choice : choices) addItem(Shown(choice));
    update();  // the arrow comes and goes with the choices
}

void ChoiceList::AllowTyping() {
    // Must come first: completer and validator belong to the line edit, which exists only from
    // here on.
    setEditable(true);
    setInsertPolicy(NoInsert);
    setCompleter(nullptr);  // "1" is an entry, not the beginning of "12--..."
    setValidator(new ProgramTexts(this));
}

std::string ChoiceList::Text() const {
    return Typed(currentText()).value_or("");
}

void ChoiceList::SetText(std::string_view text) {
    // The whole text must match, but upper and lower case are the same.
    const int place = findText(Shown(text), Qt::MatchFixedString);
    setCurrentIndex(place);
    // After the index, since setting that to -1 empties the edit. A list without typing is left
    // with nothing selected.
    if (place < 0 && isEditable()) setEditText(Shown(text));
}

void ChoiceList::SelectCode(std::string_view code) {
    const QString shown = Shown(code);
    // With the "--" the code "1" finds "1--..." but not "12--...". An empty code would search for
    // "--" alone, so it selects nothing.
    setCurrentIndex(shown.isEmpty() ? -1 : findText(shown + "--", Qt::MatchStartsWith));
    // Where typing is allowed, the field then shows the bare code instead of the whole choice.
    setEditText(shown);
}

// Typing finds a choice "code--name" by its name too: nobody knows all codes by heart. What names
// none of them changes nothing, though its first letters may have found one.
bool ChoiceList::FindTyped(const QKeyEvent& key) {
    // Letters belong together when they follow within the system's interval for keyboard input.
    const bool goesOn =
        pause_.isValid() && pause_.elapsed() < QApplication::keyboardInputInterval();
    const QString letters = key.text();
    // A blank counts only within a name that is being typed; as the first key it keeps its usual
    // use of opening the list.
    if (letters.isEmpty() || !letters.front().isPrint() || (letters == " " && !goesOn) ||
        key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) {
        return false;
    }
    const bool listIsOpen = view()->isVisible();
    const int current = listIsOpen ? view()->currentIndex().row() : currentIndex();
    // The row to go back to when the letters, taken together, name no choice.
    if (!goesOn) beforeTyping_ = current;
    // "m" typed twice goes to the next choice with m instead of searching for "mm". Digits are
    // excepted, because "11" may be a code.
    const bool again = letters == typed_ && letters.front().isLetter();  // to the next one
    typed_ = goesOn && !again ? typed_ + letters : letters;
    pause_.start();
    std::vector<std::string> choices;
    for (int row = 0; row < count(); ++row) choices.push_back(Typed(itemText(row)).value_or(""));
    // One letter leads from choice to choice; more of them narrow it down.
    const int first = std::max(0, typed_.size() == 1 ? current + 1 : current);
    // Letters that the program's texts don't have become a line end here, so that they don't turn
    // into an empty search.
    const int found = FindChoice(choices, Typed(typed_).value_or("\n"), first);
    const int row = found < 0 ? beforeTyping_ : found;
    if (listIsOpen) {
        // In the open list only the marked row moves; nothing is chosen until the planner confirms
        // it.
        view()->setCurrentIndex(model()->index(row, modelColumn(), rootModelIndex()));
    } else if (row != currentIndex()) {
        setCurrentIndex(row);
        // Setting the index doesn't emit this by itself, but for those who listen the planner has
        // made a choice.
        emit activated(row);
    }
    return true;
}

// Without choices it is a plain field: an arrow would promise a list.
void ChoiceList::paintEvent(QPaintEvent* event) {
    if (!isEditable() || count() > 0) return QComboBox::paintEvent(event);
    QStyleOptionFrame frame;
    frame.initFrom(this);
    frame.lineWidth = 1;
    frame.state |= QStyle::State_Sunken;
    if (lineEdit()->hasFocus()) frame.state |= QStyle::State_HasFocus;
    QPainter painter(this);
    // Only the frame and background are drawn; the line edit is a child and paints its own text.
    style()->drawPrimitive(QStyle::PE_PanelLineEdit, &frame, &painter, this);
}

void ChoiceList::keyPressEvent(QKeyEvent* event) {
    // With Ctrl it leads to the next page. The list would look for a choice that begins with it.
    if (event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab) return event->ignore();
    // Comes before the branches below, so letters find a choice even where the arrow keys don't
    // lead through the list.
    if (!isEditable() && FindTyped(*event)) return;
    if (leadsThroughChoices_) return QComboBox::keyPressEvent(event);
    const bool toEnd = event->key() == Qt::Key_Home || event->key() == Qt::Key_End;
    // Home and End have no use in a field without typing. Ignored, they reach the widget around
    // it, which may act on them.
    toEnd && !isEditable() ? event->ignore() : PassedBy::keyPressEvent(event);
}

bool ChoiceList::eventFilter(QObject* target, QEvent* event) {
    // True keeps the key from the view, which would otherwise start a search of its own.
    return (event->type() == QEvent::KeyPress && !isEditable() &&
            FindTyped(*static_cast<QKeyEvent*>(event))) ||
           QComboBox::eventFilter(target, event);
}

void ChoiceList::wheelEvent(QWheelEvent* event) {
    // The same switch as for the keys decides whether the wheel changes the choice.
    leadsThroughChoices_ ? QComboBox::wheelEvent(event) : PassedBy::wheelEvent(event);
}

Memo::Memo(std::string_view text, QWidget* parent) : QPlainTextEdit(parent) {
    setReadOnly(true);
    setTabChangesFocus(true);
    // Set before the signal is connected, so the first text isn't checked; later calls of SetText
    // are.
    SetText(text);
    connect(this, &QPlainTextEdit::textChanged, this, [this] { RefuseForeign(); });
}

// A character that the program's texts don't have would make the whole text unreadable.
void Memo::RefuseForeign() {
    const QString text = toPlainText();
    // Also ends the second round: removing characters emits textChanged again, and by then the
    // text converts.
    if (Typed(text)) return;
    TellOfForeign(this, text);
    QTextCursor cursor(document());
    cursor.joinPreviousEditBlock();  // undone together with what brought it
    // From the end to the start, so that a removal doesn't shift the places still to be looked at.
    // Both halves of a surrogate pair go, one after the other.
    for (int i = static_cast<int>(text.size()) - 1; i >= 0; --i) {
        if (!text[i].isSurrogate() && Typed(text[i])) continue;
        cursor.setPosition(i);
        cursor.setPosition(i + 1, QTextCursor::KeepAnchor);
        cursor.removeSelectedText();
    }
    cursor.endEditBlock();
}

std::string Memo::Text() const {
    // Qt separates lines with "\n", the program's texts with CrLf; SetText converts the other way.
    return Replace(Typed(toPlainText()).value_or(""), "\n", CrLf);
}

void Memo::SetText(std::string_view text) {
    setPlainText(Shown(Replace(text, CrLf, "\n")));
}

QLabel* MakeLabel(std::string_view text, QWidget* field) {
    // Has no parent yet: the layout or widget that takes it in becomes its owner.
    auto* label = new QLabel;
    label->setTextFormat(Qt::PlainText);  // it may hold what a planner typed
    label->setText(Shown(text));
    label->setWordWrap(text.size() > 40);  // a short caption stays on its line
    label->setBuddy(field);
    return label;
}

// `size` is a factor on the usual font size: 1.5 turns 10 points into 15.
QLabel* MakeHeading(std::string_view text, double size) {
    auto* heading = new QLabel(Shown(text));
    QFont font = heading->font();
    font.setPointSizeF(font.pointSizeF() * size);
    font.setBold(true);
    heading->setFont(font);
    return heading;
}

}  // namespace zintra
