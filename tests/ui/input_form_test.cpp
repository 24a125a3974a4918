#include <gmock/gmock.h>

#include <QApplication>
#include <QClipboard>
#include <QScreen>
#include <QTest>
#include <QTimer>

#include "core/characteristics.h"
#include "core/names.h"
#include "entry/ui/delete_form.h"
#include "entry/ui/input_form_window.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

class InputFormWindowTest : public testing::Test, protected Desk {
  protected:
    InputFormWindowTest() {
        Document.Open().ResetPlan(30);
        Results.Recalculate();
    }

    template <typename Control>
    static Control& Find(const QWidget& window, const char* name) {
        auto* control = window.findChild<Control*>(name);
        if (control == nullptr) throw std::runtime_error(std::string("no control ") + name);
        return *control;
    }
    static void Open(QWidget& window) {
        window.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }
    // Keys go to the control that has the focus.
    static void Type(QWidget& window, const char* text) {
        QTest::keyClicks(window.focusWidget(), text);
    }
    static void Press(QWidget& window, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(window.focusWidget(), key, modifiers);
    }
};

// Interest follows from the account. The entry is closed then, and Enter must not turn the page.
TEST_F(InputFormWindowTest, EnterBeginsASetWhereFiguresFollowFromOthers) {
    InputForm account(Document.Open(), Line::BankAccounts);
    for (const char* entry : {"1000", "5"}) {
        account.TypeText(entry);
        EXPECT_TRUE(account.Enter());
    }
    EXPECT_TRUE(account.Close());

    InputFormWindow window(Work, Line::TaxableInterestNoncash);
    Open(window);
    Press(window, Qt::Key_Return);
    Type(window, "20");
    Press(window, Qt::Key_Return);
    EXPECT_EQ(Find<CellGrid>(window, "InputGrid").CellText(0, 1), "20");
}

// He named the owner of the first new plan alone.
TEST_F(InputFormWindowTest, AsksForTheOwnerOfOneNewPlanOnly) {
    Plan& plan = Document.Open();
    InputForm form(plan, Line::KeoghPlans, {.PlanOwnerCode = OwnerCode::Spouse});
    for (const char* balance : {"1000", "2000"}) {
        form.TypeText(balance);
        EXPECT_TRUE(form.Enter());
        EXPECT_TRUE(form.NewSet());
    }
    EXPECT_TRUE(form.Close());
    std::vector<Person> owners;
    for (const int s : plan.SetLinesOf(Line::KeoghPlans)) {
        owners.push_back(OwnerOf(plan, plan.SetLine(s).Dsi));
    }
    EXPECT_THAT(owners, testing::ElementsAre(Person::Spouse, Person::Client));
}

TEST_F(InputFormWindowTest, EntersASetByKeyboardAlone) {
    InputFormWindow window(Work, Line::BankAccounts);
    Open(window);
    const auto& entry = Find<ChoiceList>(window, "Combo1_text");
    const auto& grid = Find<CellGrid>(window, "InputGrid");
    const auto& label = Find<QLabel>(window, "EditValueLabel");
    const auto& help = Find<QLabel>(window, "HelpFrame");
    EXPECT_EQ(window.windowTitle(), "Data Input - Bank Accounts");
    EXPECT_EQ(label.text(), "Balance at Start of Plan:");
    EXPECT_FALSE(help.text().isEmpty());

    Type(window, "12t");
    Press(window, Qt::Key_Return);
    EXPECT_EQ(grid.CellText(0, 1), "12,000");
    EXPECT_EQ(grid.currentRow(), 1);
    Type(window, "4x");
    Press(window, Qt::Key_Return);
    EXPECT_EQ(Planner.Shown.size(), 1U);
    EXPECT_EQ(grid.currentRow(), 1);
    EXPECT_EQ(entry.Text(), "4x");
    EXPECT_THAT(help.text().toStdString(), HasSubstr("4x"));
    Screenshot(window, "input-form-refused");
    Press(window, Qt::Key_Backspace);
    Press(window, Qt::Key_Return);
    EXPECT_EQ(grid.CellText(30, 1), "4.0000%");
    Screenshot(window, "input-form");

    Press(window, Qt::Key_Down);
    Type(window, "9");
    Press(window, Qt::Key_Up);  // takes it, as Enter does
    EXPECT_EQ(entry.Text(), "4");
    EXPECT_EQ(grid.CellText(3, 1), "9.0000%");
    Press(window, Qt::Key_Down);
    Type(window, "8");
    Press(window, Qt::Key_Escape);  // leaves the row as it was
    EXPECT_EQ(entry.Text(), "9");

    window.close();
    EXPECT_FALSE(window.isVisible());
    EXPECT_FALSE(Results.IsCurrent());
    EXPECT_DOUBLE_EQ(Document.Open().GetLineValue(Line::BankAccounts + BalanceOffset, 1), 12480);
}

TEST_F(InputFormWindowTest, AnAutomaticSaveHoldsWhatTheOpenFormHasTaken) {
    {
        InputFormWindow window(Work, Line::BankAccounts);
        Open(window);
        Type(window, "500");
        Press(window, Qt::Key_Return);
        Type(window, "7");  // not accepted yet
        const int setLines = Document.Open().SetLineCount();
        Document.KeepChanges();
        EXPECT_EQ(Document.Open().SetLineCount(), setLines);
    }
    Document.Close();
    PlanDocument next(*this);
    Planner.Answers = {Answer::Yes};
    ASSERT_TRUE(next.RecoverNewPlan());
    Computation(next.Open()).Recalculate();
    EXPECT_EQ(next.Open().GetLineValue(Line::BankAccounts + BalanceOffset, 0), 500);
    Document.KeepChanges();  // without the form, which is gone
}

TEST_F(InputFormWindowTest, StaysAtARefusedEntryWhereverThePlannerClicks) {
    InputFormWindow window(Work, Line::BankAccounts);
    Open(window);
    auto& list = Find<OptionList>(window, "OptionList");
    auto& grid = Find<CellGrid>(window, "InputGrid");
    const auto click = [](QAbstractItemView& view, const QModelIndex& place) {
        QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, view.visualRect(place).center());
        QApplication::processEvents();
    };
    const auto selected = [](const QAbstractItemView& view) {
        return view.selectionModel()->selectedIndexes().front().row();
    };
    Type(window, "?");
    click(grid, grid.model()->index(3, 1));
    click(list, list.model()->index(2, 1));
    EXPECT_EQ(Planner.Shown.size(), 2U);
    EXPECT_EQ(selected(grid), 0);
    EXPECT_EQ(selected(list), 0);
    EXPECT_EQ(Find<ChoiceList>(window, "Combo1_text").Text(), "?");

    Press(window, Qt::Key_Escape);
    Type(window, "300");
    click(grid, grid.model()->index(3, 1));
    EXPECT_EQ(grid.CellText(0, 1), "300");
    EXPECT_EQ(selected(grid), 3);
    click(list, list.model()->index(2, 1));
    EXPECT_EQ(selected(list), 2);
    EXPECT_EQ(grid.horizontalHeaderItem(0)->text(), "Sales & Withdrawals");
}

// Typed without looking: after New a key that went to the disabled button's neighbour would cancel.
TEST_F(InputFormWindowTest, TakesKeysAsEntriesAfterAnyClick) {
    InputFormWindow window(Work, Line::BankAccounts);
    Open(window);
    const auto& grid = Find<CellGrid>(window, "InputGrid");
    const auto click = [&](const char* button) {
        auto& control = Find<Button>(window, button);
        control.setFocus();
        QTest::mouseClick(&control, Qt::LeftButton);
    };
    const auto enter = [&](const char* text) {
        Type(window, text);
        Press(window, Qt::Key_Return);
    };
    enter("100");
    click("NewButton");
    enter("200");
    ASSERT_TRUE(window.isVisible());
    EXPECT_EQ(grid.CellText(0, 1), "200");
    for (const char* scroll : {"ItemScrollButton0", "ItemScrollButton1"}) {
        click(scroll);
        enter("300");
        EXPECT_EQ(grid.CellText(0, 1), "300") << scroll;
    }
    click("UndoButton");
    enter("400");
    EXPECT_EQ(grid.CellText(0, 1), "400");

    auto& list = Find<OptionList>(window, "OptionList");
    list.setFocus();
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {},
                      list.visualRect(list.model()->index(1, 1)).center());
    QApplication::processEvents();
    enter("50");
    EXPECT_EQ(grid.CellText(0, 1), "50");

    // The row of the entry is selected already when the planner comes from the title.
    Find<TextField>(window, "ItemNameText").setFocus();
    Type(window, "Savings");
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {},
                      grid.visualRect(grid.model()->index(0, 1)).center());
    enter("60");
    EXPECT_EQ(grid.CellText(0, 1), "60");

    list.setFocus();  // as by Shift+Tab
    QTest::keyClick(&list, Qt::Key_Down);
    QApplication::processEvents();
    QTest::keyClicks(&list, "7");
    QTest::keyClicks(QApplication::focusWidget(), "5");
    Press(window, Qt::Key_Return);
    EXPECT_EQ(grid.CellText(0, 1), "75");

    QApplication::clipboard()->setText("85");
    list.setFocus();
    QTest::keyClick(&list, Qt::Key_V, Qt::ControlModifier);
    Press(window, Qt::Key_Up);  // takes it
    EXPECT_EQ(grid.CellText(1, 1), "85");
}

// Typed as fast as a planner does who knows the keys.
TEST_F(InputFormWindowTest, KeysBelongToTheSetThatTheyFollow) {
    InputFormWindow window(Work, Line::BankAccounts);
    Open(window);
    const auto& grid = Find<CellGrid>(window, "InputGrid");
    const auto& entry = Find<ChoiceList>(window, "Combo1_text");
    Press(window, Qt::Key_N, Qt::AltModifier);  // grey: there is no set to follow yet
    EXPECT_EQ(entry.Text(), "");
    Type(window, "100");
    Press(window, Qt::Key_Return);
    Press(window, Qt::Key_N, Qt::AltModifier);
    Type(window, "200");
    Press(window, Qt::Key_Return);
    EXPECT_EQ(window.Model().ItemCount(), 2);
    EXPECT_EQ(grid.CellText(0, 1), "200");

    // From an entry Tab leads to what takes it, then to Ok.
    Type(window, "5");
    Press(window, Qt::Key_Tab);
    EXPECT_EQ(window.focusWidget(), &Find<Button>(window, "CheckButton"));
    Press(window, Qt::Key_Return);
    EXPECT_EQ(grid.CellText(1, 1), "5.0000%");
    Type(window, "4");
    Press(window, Qt::Key_Tab);
    Press(window, Qt::Key_Tab);
    EXPECT_EQ(window.focusWidget(), &Find<Button>(window, "CloseButton"));
    Press(window, Qt::Key_Return);
    EXPECT_FALSE(window.isVisible());
    EXPECT_DOUBLE_EQ(Document.Open().GetLineValue(Line::BankAccounts + BalanceOffset, 0), 300);

    InputFormWindow looked(Work, Line::BankAccounts);
    looked.show();
    Press(looked, Qt::Key_Escape);
    EXPECT_FALSE(looked.isVisible());
}

TEST_F(InputFormWindowTest, StaysOpenWithARefusedEntry) {
    InputFormWindow window(Work, Line::ClientWages);
    Open(window);
    Type(window, "oops");
    window.close();
    EXPECT_TRUE(window.isVisible());
    Press(window, Qt::Key_Escape);
    EXPECT_TRUE(window.isVisible());
    EXPECT_THAT(Find<ChoiceList>(window, "Combo1_text").Text(), IsEmpty());
    QTest::mouseClick(&Find<Button>(window, "CommandButton1"), Qt::LeftButton);  // Cancel
    EXPECT_FALSE(window.isVisible());
    EXPECT_TRUE(Results.IsCurrent());
    EXPECT_EQ(Document.Open().SetDirectory(Line::ClientWages).Count, 0);
}

TEST_F(InputFormWindowTest, OffersTheChoicesOfARow) {
    InputFormWindow window(Work, Line::TaxFilingStatus);
    Open(window);
    auto& entry = Find<ChoiceList>(window, "Combo1_text");
    Type(window, "j");
    Press(window, Qt::Key_Return);
    EXPECT_EQ(entry.Text(), "j") << "an entry holds for the years after it";
    EXPECT_EQ(entry.currentText(), "j");
    EXPECT_EQ(entry.itemText(entry.currentIndex()), "J--Joint");
    entry.showPopup();
    QTest::keyClick(entry.view(), Qt::Key_Down);
    QTest::keyClick(entry.view(), Qt::Key_Return);
    EXPECT_EQ(entry.Text(), "H--Head of Household");
    Press(window, Qt::Key_Return);
    const auto& grid = Find<CellGrid>(window, "InputGrid");
    EXPECT_EQ(grid.CellText(0, 1), "JOINT");
    EXPECT_EQ(grid.CellText(1, 1), "HOUSE HEAD");
}

TEST_F(InputFormWindowTest, ShowsHelpOnTheFormAndOnARow) {
    InputFormWindow window(Work, Line::ClientWages);
    Open(window);
    EXPECT_EQ(window.HelpContext, 100 + Line::ClientWages);

    QString caption;
    QTimer::singleShot(0, [&] {  // while the help is open
        QWidget* help = QApplication::activeModalWidget();
        if (help == nullptr) return;
        caption = help->windowTitle();
        help->close();
    });
    Press(window, Qt::Key_F9);
    EXPECT_EQ(caption, "Help on Client Wages: Wages in 2017");
}

TEST_F(InputFormWindowTest, WalksFromNotesToTitleToEntry) {
    InputFormWindow window(Work, Line::ClientWages);
    Open(window);
    auto& notes = Find<Memo>(window, "NoteBox");
    notes.setFocus();
    Type(window, "raise in May");
    Press(window, Qt::Key_Return);
    EXPECT_EQ(window.focusWidget(), &Find<TextField>(window, "ItemNameText"));
    Type(window, "Day job");
    Press(window, Qt::Key_Return);
    Type(window, "50t");
    auto& list = Find<OptionList>(window, "OptionList");
    EXPECT_EQ(list.RowCount(), 2);
    EXPECT_TRUE(list.topLevelItem(1)->isHidden());
    window.close();

    InputFormWindow again(Work, Line::ClientWages);
    Open(again);
    auto& title = Find<TextField>(again, "ItemNameText");
    title.setFocus();
    Type(again, " and more");
    Press(again, Qt::Key_Escape);
    EXPECT_EQ(title.Text(), "Day job");
    EXPECT_EQ(Find<Memo>(again, "NoteBox").Text(), "raise in May");
    EXPECT_EQ(Find<TextField>(again, "ItemNameText").Text(), "Day job");
    EXPECT_EQ(Find<ChoiceList>(again, "Combo1_text").Text(), "50000");

    // What fits stays, and all that was there before.
    auto& longer = Find<Memo>(again, "NoteBox");
    longer.setFocus();
    longer.moveCursor(QTextCursor::Start);
    longer.insertPlainText(QString(200, 'n'));
    EXPECT_EQ(longer.Text(), std::string(128 - 12, 'n') + "raise in May");
    EXPECT_THAT(Find<QLabel>(again, "HelpFrame").text().toStdString(), HasSubstr("128 characters"));
    Press(again, Qt::Key_Return);
    Type(again, " 2");
    EXPECT_EQ(title.Text(), "Day job 2") << "not written over";
}

TEST_F(InputFormWindowTest, DeletesByLettersAloneAndNotByShortcuts) {
    InNextWindow([](QWidget& window) {
        for (const Qt::Key key : {Qt::Key_S, Qt::Key_A, Qt::Key_I}) {
            QTest::keyClick(window.focusWidget(), key, Qt::ControlModifier);
        }
        EXPECT_TRUE(window.isVisible());
        QTest::keyClick(window.focusWidget(), Qt::Key_S);
    });
    EXPECT_EQ(AskDeletionScope(Line::ClientWages, true), DeletionScope::Item);
}

// Nothing may be cut off, on the smallest screen or where letters are twice as large.
TEST_F(InputFormWindowTest, FitsTheScreen) {
    const QSize room = SmallestScreen;
    for (const int setType : {Line::Ira, Line::TaxFilingStatus, Line::ExcessCashFund}) {
        InputFormWindow window(Work, setType);
        Open(window);
        Screenshot(window, ("input-form-" + std::to_string(setType)).c_str());
        EXPECT_TRUE(QRect(QPoint(), room).contains(window.geometry()));
        for (const QSize size : {window.size(), room / 2 - QSize(20, 50)}) {
            window.resize(size);
            QApplication::processEvents();
            EXPECT_EQ(window.findChild<QScrollArea*>()->horizontalScrollBar()->maximum(), 0);
            const auto& help = Find<QLabel>(window, "HelpFrame");
            EXPECT_GE(help.height(), help.heightForWidth(help.width()));
            for (const Button* button : window.findChildren<Button*>()) {
                EXPECT_GE(button->width(), button->sizeHint().width());
            }
        }
    }
}

}  // namespace
}  // namespace zintra
