#include "platform/ui/form.h"

#include <gmock/gmock.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QCalendarWidget>
#include <QClipboard>
#include <QFocusEvent>
#include <QMessageBox>
#include <QPaintEvent>
#include <QScreen>
#include <QTest>
#include <QToolButton>
#include <QToolTip>
#include <QVBoxLayout>

#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/lists.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

class TallForm : public Form {
  public:
    TallForm() : Form("Tall") {
        auto* layout = new QVBoxLayout(Body());
        for (int i = 0; i < 100; ++i) layout->addWidget(new TextField);
        AddButton("OK");
    }
    int Previewed = 0;
    bool Closes = false;

  protected:
    bool PreviewKey(QKeyEvent& key) override {
        ++Previewed;
        return key.key() == Qt::Key_F9;
    }
    bool MayClose() override { return Closes; }
};

class PaintedRegion : public QObject {
  public:
    QRegion Painted;

  protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::Paint) Painted += static_cast<QPaintEvent*>(event)->region();
        return false;
    }
};

TEST(ChoiceListTest, LosesItsArrowWithItsChoices) {
    ChoiceList list({"0--Client", "10--Spouse"});
    list.AllowTyping();
    list.SelectCode("");
    list.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&list));
    QApplication::processEvents();

    PaintedRegion painted;
    list.installEventFilter(&painted);
    list.SetChoices({});
    QApplication::processEvents();
    const QPoint arrow(list.width() - 8, list.height() / 2);
    EXPECT_TRUE(painted.Painted.contains(arrow));
}

TEST(FormTest, NeverExceedsTheScreenAndAsksBeforeItCloses) {
    TallForm form;
    form.show();
    const QSize room = form.screen()->availableGeometry().size();
    EXPECT_LE(form.height(), room.height());
    EXPECT_LE(form.width(), room.width());
    Screenshot(form, "tall-form");

    auto* field = form.Body()->findChild<TextField*>();
    field->setFocus();
    QTest::keyClick(field, Qt::Key_F9);
    QTest::keyClick(field, Qt::Key_A);
    EXPECT_EQ(form.Previewed, 2);
    EXPECT_EQ(field->Text(), "a");

    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    TextField* last = form.Body()->findChildren<TextField*>().back();
    last->setFocus();
    EXPECT_FALSE(last->visibleRegion().isEmpty());

    QTest::keyClick(field, Qt::Key_Escape);
    EXPECT_TRUE(form.isVisible());
    form.close();
    EXPECT_TRUE(form.isVisible());
    form.Closes = true;
    form.close();
    EXPECT_FALSE(form.isVisible());
}

TEST(MessageWindowsTest, EnterDestroysNothing) {
    const std::pair<Buttons, Answer> answers[] = {{Buttons::YesNo, Answer::Yes},
                                                  {Buttons::NoYes, Answer::No},
                                                  {Buttons::OkCancel, Answer::Ok},
                                                  {Buttons::CancelOk, Answer::Cancel}};
    for (const auto& [buttons, answer] : answers) {
        InNextWindow([](QWidget& box) { QTest::keyClick(box.focusWidget(), Qt::Key_Return); });
        EXPECT_EQ(MessageWindows().Show("Replace it?", "Test", Icon::Question, buttons), answer);
    }
}

// The program can end while it asks.
TEST(MessageWindowsTest, NoAnswerAgreesToNothing) {
    for (const Buttons buttons : {Buttons::OkCancel, Buttons::CancelOk, Buttons::RetryCancel,
                                  Buttons::YesNo, Buttons::YesNoCancel}) {
        InNextWindow([](QWidget& box) { static_cast<QDialog&>(box).done(0); });
        EXPECT_EQ(MessageWindows().Show("Replace it?", "Test", Icon::Question, buttons),
                  Declined(buttons));
    }
}

TEST(FieldsTest, TakeOnlyWhatThePlanCanHold) {
    // The planner is told which character a plan can't hold.
    const auto refused = [](const char* character) {
        InNextWindow([character](QWidget& box) {
            EXPECT_TRUE(
                static_cast<QMessageBox&>(box).text().contains(QString::fromUtf8(character)));
            box.close();
        });
        QTest::qWait(1);
    };
    TextField text(5);
    text.show();
    for (const QChar c : QString::fromUtf8("a\u20ac\u0416bcd")) text.insert(c);
    refused("\u0416");
    EXPECT_EQ(text.Text(),
              "a\x80"
              "bcd");

    // Nor does the end of a long text go without a word.
    text.clear();
    QApplication::clipboard()->setText("1234567");
    text.paste();
    refused("room for 5 characters");
    EXPECT_EQ(text.Text(), "12345");

    text.clear();
    text.insert("1\t2\r\n");  // as a spreadsheet copies it
    EXPECT_EQ(text.Text(), "1 2");

    Memo letter;
    letter.setReadOnly(false);
    letter.SetText("Dear \xC4nne");
    letter.show();
    letter.insertPlainText(QString::fromUtf8("\u0416\U0001F600!"));
    refused("\u0416 \U0001F600");
    EXPECT_EQ(letter.Text(), "!Dear \xC4nne");

    CellGrid grid(1, 1);
    grid.SetCellEditable(0, 0, true);
    grid.editItem(grid.item(0, 0));
    auto* editor = grid.findChild<QLineEdit*>();
    ASSERT_NE(editor, nullptr);
    editor->insert("5");
    editor->insert(QString::fromUtf8("\u0416"));
    refused("\u0416");
    QTest::keyClick(editor, Qt::Key_Return);
    EXPECT_TRUE(QTest::qWaitFor([&] { return grid.CellText(0, 0) == "5"; }));

    struct Case {
        const char* Typed;
        const char* Shown;
    };
    for (const Case& c : {Case{"12/3/1955", "Dec 03, 1955"},
                          {"3/61", "Mar 1961"},
                          {"5/14/22", "May 14, 1922"},
                          {"5/14/05", "5/14/05"},
                          {"5/14/2005", "May 14, 2005"},
                          {"1948", "1948"},
                          {"1154", "Nov 1954"},
                          {"11291954", "Nov 29, 1954"},
                          {"11-29-1954", "Nov 29, 1954"},
                          {"29.11.1954", "29.11.1954"},
                          {"Feb 29, 1960", "Feb 29, 1960"},
                          {"02/30/1960", "02/30/1960"}}) {
        DateField date;
        date.SetText(c.Typed);
        QTest::keyClick(&date, Qt::Key_Return);
        EXPECT_EQ(date.Text(), c.Shown);
    }
}

TEST(FieldsTest, KeepTheirSelectionWhileAMenuIsOpen) {
    TextField text;
    text.SetText("Daniel");
    text.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&text));
    EXPECT_EQ(text.selectedText(), "Daniel") << "entered with the keys";
    text.setSelection(0, 3);
    QFocusEvent menuOpens(QEvent::FocusOut, Qt::PopupFocusReason);
    QFocusEvent menuCloses(QEvent::FocusIn, Qt::PopupFocusReason);
    QApplication::sendEvent(&text, &menuOpens);
    QApplication::sendEvent(&text, &menuCloses);
    EXPECT_EQ(text.selectedText(), "Dan");
}

// A wrong number never becomes another one: it is held at the limit, or stays to be refused. While
// a year is corrected, nothing jumps.
TEST(FieldsTest, HoldNumbersAtTheirLimits) {
    QWidget window;
    auto* layout = new QVBoxLayout(&window);
    auto* whole = new NumberField(25, 360);
    auto* year = new NumberField(1900, 2050);
    auto* refused = new NumberField(1900, 2050);
    auto* decimal = new DecimalField(0, 5, 2);
    auto* after = new TextField;
    refused->KeepWrongNumber();
    for (QWidget* field : std::initializer_list<QWidget*>{whole, year, refused, decimal, after}) {
        layout->addWidget(field);
    }
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    struct Case {
        QAbstractSpinBox* Field;
        const char* Typed;
        const char* Left;
    };
    for (const Case& tried : std::initializer_list<Case>{{whole, "400", "360"},
                                                         {whole, "99999999999", "360"},
                                                         {whole, "-30", "25"},
                                                         {whole, "30", "30"},
                                                         {decimal, "12.5", "5.00"},
                                                         {decimal, "-1", "0.00"},
                                                         {refused, "20077", "20077"},
                                                         {refused, "195", "195"}}) {
        tried.Field->setFocus();
        tried.Field->selectAll();
        QTest::keyClicks(tried.Field, tried.Typed);
        EXPECT_EQ(tried.Field->text(), tried.Typed);
        after->setFocus(Qt::MouseFocusReason);
        EXPECT_EQ(tried.Field->text(), tried.Left) << tried.Typed;
        EXPECT_EQ(tried.Field == refused, refused->HasWrongNumber());
    }
    year->setValue(2007);
    year->setFocus();
    QTest::keyClick(year, Qt::Key_Home);
    for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Right, Qt::Key_1, Qt::Key_Delete}) {
        QTest::keyClick(year, key);
    }
    EXPECT_EQ(year->value(), 2017);
}

// Who walks or scrolls through a window has chosen nothing.
TEST(FieldsTest, ListsAndNumbersChangeOnlyWhenChosen) {
    QWidget window;
    auto* layout = new QVBoxLayout(&window);
    auto* before = new TextField;
    auto* after = new TextField;
    const std::vector<std::string> choices{"1--One", "2--Two", "3--Three"};
    auto* list = new ChoiceList(choices);
    auto* typed = new ChoiceList(choices);
    typed->AllowTyping();
    auto* whole = new NumberField(1, 9);
    auto* decimal = new DecimalField(1, 9, 2);
    const auto valueOf = [](QWidget* field) {
        return field->property("currentText").toString() + field->property("value").toString();
    };
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    for (QWidget* field : std::initializer_list<QWidget*>{list, typed, whole, decimal}) {
        for (QWidget* each : {static_cast<QWidget*>(before), field, static_cast<QWidget*>(after)}) {
            layout->addWidget(each);
            each->show();
        }
        QWidget::setTabOrder(before, field);
        QWidget::setTabOrder(field, after);
        field->setProperty("currentIndex", 1);
        field->setProperty("value", 5);
        const QString value = valueOf(field);
        for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_PageUp, Qt::Key_PageDown,
                                  Qt::Key_Home, Qt::Key_End}) {
            field->setFocus();
            QTest::keyClick(field, key);
            EXPECT_EQ(valueOf(field), value) << field->metaObject()->className() << key;
            EXPECT_EQ(before->hasFocus(), key == Qt::Key_Up);
            EXPECT_EQ(after->hasFocus(), key == Qt::Key_Down);
        }
        field->setFocus();
        const QPointF place = field->rect().center();
        QWheelEvent wheel(place, field->mapToGlobal(place), {}, {0, 120}, Qt::NoButton,
                          Qt::NoModifier, Qt::NoScrollPhase, false);
        QApplication::sendEvent(field, &wheel);
        EXPECT_EQ(valueOf(field), value) << field->metaObject()->className();
        field->hide();
    }
    whole->show();
    QTest::keyClick(whole, Qt::Key_Up, Qt::AltModifier);
    EXPECT_EQ(whole->value(), 6);
    list->show();
    QTest::keyClick(list, Qt::Key_Down, Qt::AltModifier);
    EXPECT_TRUE(list->view()->isVisible());
    list->hidePopup();
    QTest::keyClicks(list, "tt");
    EXPECT_EQ(list->Text(), "2--Two") << "round, from the second to the second";
    QTest::qWait(QApplication::keyboardInputInterval() + 50);
    QTest::keyClicks(list, "th");
    EXPECT_EQ(list->Text(), "3--Three");
    QTest::keyClick(list, 'x');  // there is no such choice: it is as before the typing
    EXPECT_EQ(list->Text(), "2--Two");
}

TEST(FieldsTest, DateComesFromTheCalendarToo) {
    DateField date;
    date.SetDate({1954, 11, 3});
    date.show();
    date.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&date));
    QTest::keyClick(&date, Qt::Key_Down, Qt::AltModifier);
    auto* calendar = date.findChild<QCalendarWidget*>();
    ASSERT_NE(calendar, nullptr);
    EXPECT_EQ(calendar->selectedDate(), QDate(1954, 11, 3));
    emit calendar->clicked(QDate(1954, 11, 29));
    EXPECT_EQ(date.Text(), "Nov 29, 1954");

    date.ShowCalendar();
    calendar = date.findChildren<QCalendarWidget*>().back();
    calendar->findChild<QToolButton*>("qt_calendar_yearbutton")->click();
    auto* year = calendar->findChild<QSpinBox*>("qt_calendar_yearedit");
    QTest::keyClicks(year, "1965");
    QTest::keyClick(year, Qt::Key_Return);
    ASSERT_TRUE(calendar->isVisible());
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    EXPECT_EQ(date.Text(), "Nov 29, 1965");
}

TEST(ListsTest, EnterOpensARowAndPressesNothingElse) {
    Form form("Rows");
    auto* list = new OptionList({10});
    (new QVBoxLayout(form.Body()))->addWidget(list);
    Button* ok = form.AddButton("OK");
    ok->setDefault(true);
    int opened = 0, pressed = 0;
    list->OnOpen = [&](int) { ++opened; };
    QObject::connect(ok, &QPushButton::clicked, &form, [&] { ++pressed; });
    list->AddRow({"First"});
    form.show();
    list->setFocus();
    list->Select(0);
    QTest::keyClick(list, Qt::Key_Return);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(pressed, 0);
}

TEST(ListsTest, KeepsTheSelectedRowWhenAClickHitsNone) {
    OptionList list({10});
    list.AddRow({"First"});
    list.resize(200, 200);
    list.show();
    list.Select(0);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, {20, 150});
    EXPECT_EQ(list.SelectedRow(), 0);
    EXPECT_FALSE(list.selectedItems().isEmpty());
}

TEST(ListsTest, OutlineNestsByIndent) {
    Outline tree;
    tree.Add("Reports", 0);
    tree.Add("Income", 1);
    tree.Add("Detail", 2);
    const int last = tree.Add("Estate", 1);
    EXPECT_TRUE(tree.HasSubItems(0));
    EXPECT_TRUE(tree.HasSubItems(1));
    EXPECT_FALSE(tree.HasSubItems(last));
    int selected = -1;
    tree.OnSelect = [&](int index) { selected = index; };
    tree.Select(last);
    EXPECT_EQ(selected, last);
    EXPECT_EQ(tree.Text(last), "Estate");
}

TEST(ListsTest, OutlineShowsTextsWholeThatAreCutOff) {
    Outline tree;
    tree.Add("Short", 0);
    tree.Add("Needs and Recommendations for the Household", 0);
    tree.resize(120, 100);
    tree.show();
    const auto helpOn = [&](int entry) {
        const QPoint place = tree.visualItemRect(tree.topLevelItem(entry)).center();
        QHelpEvent rests(QEvent::ToolTip, place, tree.viewport()->mapToGlobal(place));
        QApplication::sendEvent(tree.viewport(), &rests);
        return QToolTip::isVisible() ? QToolTip::text().toStdString() : "";
    };
    EXPECT_EQ(helpOn(0), "");
    EXPECT_EQ(helpOn(1), "Needs and Recommendations for the Household");
}

}  // namespace
}  // namespace zintra
