// Input fields of the forms. Texts are the program's own (Windows-1252); a character that has no
// place there is refused, and the planner told which.
#pragma once

#include <QComboBox>
#include <QDoubleSpinBox>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QSpinBox>
#include <QValidator>
#include <QWheelEvent>
#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/dates.h"

namespace zintra {

// A text whose content is selected when the planner enters the field.
class TextField : public QLineEdit {
  public:
    explicit TextField(int maximumLength = 255, QWidget* parent = nullptr);
    std::string Text() const;
    void SetText(std::string_view text);

  protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    void TellWhenFull();

    bool entered_ = false;  // also while a menu or another window is in front
    bool tells_ = false;
};

// A list or a number that isn't changed in passing: the arrow keys lead to the next field, as from
// a text, and the wheel scrolls the window. With Alt they open the list and step the number.
template <typename Box>
class PassedBy : public Box {
  public:
    using Box::Box;

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        const int key = event->key();
        if (event->modifiers() & Qt::AltModifier) return Box::keyPressEvent(event);
        if (key == Qt::Key_PageUp || key == Qt::Key_PageDown) return event->ignore();
        if (key != Qt::Key_Up && key != Qt::Key_Down) return Box::keyPressEvent(event);
        this->focusNextPrevChild(key == Qt::Key_Down);
    }
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};

// A number within its range. One beyond a limit counts as the limit, which is shown when the
// planner leaves the field. The box alone would refuse the last digit, and take 300 for 30.
template <typename Box>
class RangedNumber : public PassedBy<Box> {
  public:
    using PassedBy<Box>::PassedBy;
    using Number = decltype(std::declval<Box>().value());

    QValidator::State validate(QString& text, int& cursor) const override {
        const QValidator::State state = Box::validate(text, cursor);
        if (state != QValidator::Invalid) return state;
        if (text == "-") return QValidator::Intermediate;
        return LimitFor(text) ? QValidator::Acceptable : QValidator::Invalid;
    }
    Number valueFromText(const QString& text) const override {
        const std::optional<Number> limit = LimitFor(text);
        return limit ? *limit : Box::valueFromText(text);
    }

  private:
    std::optional<Number> LimitFor(const QString& text) const {
        bool isNumber = false;
        const double number = this->locale().toDouble(text, &isNumber);
        if (isNumber && number > this->maximum()) return this->maximum();
        if (isNumber && number < std::min<double>(this->minimum(), 0)) return this->minimum();
        return std::nullopt;
    }
};

class NumberField : public RangedNumber<QSpinBox> {
  public:
    NumberField(int lowest, int highest, int step = 1, QWidget* parent = nullptr);

    // For a window that refuses a wrong number: it stays in the field as it was typed.
    void KeepWrongNumber() { keepsWrongNumber_ = true; }
    bool HasWrongNumber() const;  // or none

  protected:
    void focusOutEvent(QFocusEvent* event) override;

  private:
    bool keepsWrongNumber_ = false;
};

class DecimalField : public RangedNumber<QDoubleSpinBox> {
  public:
    DecimalField(double lowest, double highest, int decimalPlaces, double step = 1,
                 QWidget* parent = nullptr);
};

// False when the text is neither empty nor a date that a DateField takes.
bool ReadDate(std::string_view text, CalendarDate& date);

// A calendar date. Takes mm/dd/yyyy, mm/dd/yy, mm/yyyy, mm/yy, a year, or digits alone, and shows
// "Mmm dd, yyyy" when the planner leaves the field.
class DateField : public TextField {
  public:
    explicit DateField(QWidget* parent = nullptr);
    // What is asked for are dates of birth. Nobody who was born in 2012 plans: "5/14/12" is a slip.
    bool Read(CalendarDate& date) const;
    void SetDate(const CalendarDate& date);  // year 0: none

    void ShowCalendar();  // to choose the date from

  private:
    void Tidy();
};

// A list to choose from; what it shows can't be typed over unless it is editable.
class ChoiceList : public PassedBy<QComboBox> {
  public:
    explicit ChoiceList(const std::vector<std::string>& choices = {}, QWidget* parent = nullptr);
    void SetChoices(const std::vector<std::string>& choices);
    void AllowTyping();  // any text, besides the choices
    // The choices are there to be looked through: keys and wheel lead from one to the next.
    void LeadThroughChoices() { leadsThroughChoices_ = true; }
    std::string Text() const;
    // Selects the choice; an editable list takes any text.
    void SetText(std::string_view text);
    // Shows a text, and as selected the choice "code--description" with this code.
    void SelectCode(std::string_view code);

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* target, QEvent* event) override;  // the open list
    void paintEvent(QPaintEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

  private:
    bool FindTyped(const QKeyEvent& key);

    bool leadsThroughChoices_ = false;
    QString typed_;
    int beforeTyping_ = -1;
    QElapsedTimer pause_;
};

// Several lines of text; read only unless told otherwise. Lines end with CR LF.
class Memo : public QPlainTextEdit {
  public:
    explicit Memo(std::string_view text = {}, QWidget* parent = nullptr);
    std::string Text() const;
    void SetText(std::string_view text);

  private:
    void RefuseForeign();
};

// A label that wraps its lines; its "&" gives the access key of the field beside it.
QLabel* MakeLabel(std::string_view text, QWidget* field = nullptr);
// In bold letters, so many times as large as others.
QLabel* MakeHeading(std::string_view text, double size);

}  // namespace zintra
