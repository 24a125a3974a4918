// Whatever is typed into a field, and however the planner leaves it: the program lives, the plan
// computes, and who cancels has changed nothing. Nor has who only passes by.
#include <gmock/gmock.h>

#include <QAbstractSpinBox>
#include <QMessageBox>
#include <QPointer>
#include <QRadioButton>
#include <QTableWidget>
#include <QTimer>
#include <set>
#include <typeindex>

#include "core/plan_file.h"
#include "core/station/markers.h"
#include "entry/ui/input_form_window.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/help_book.h"
#include "tests/ui/chosen_files.h"
#include "tests/ui/modal.h"
#include "tests/ui/program_window.h"

namespace zintra {
namespace {

const QString kSlips[] = {
    "11/291954", "1/1/99999",        "1e999",        "1999",  QString(40, '9'), "-",      "\"",
    "?",         QString(5000, 'x'), "\u0416\u20ac", "%1e99", "3000000000",     "\\57:12"};

enum class Leave { Tab, Enter, Escape, Ok, Cancel, Close, End, F1, F9, OtherWindow };

// Comes to each window that opens while it is there.
class Visitor : public QObject {
  public:
    Visitor() { Watch(); }

    std::string Seen;  // the captions of the windows

  protected:
    virtual void Visit(QWidget& window) = 0;
    virtual void Read(QWidget& message) { static_cast<QDialog&>(message).accept(); }

  private:
    void Watch() {
        QTimer::singleShot(0, this, [this] {
            Watch();
            QWidget* window = QApplication::activeModalWidget();
            if (window == nullptr || !window->isVisible()) return;
            if (qobject_cast<QMessageBox*>(window)) return Read(*window);
            if (!open_.insert(window).second) return;
            Seen += window->windowTitle().toStdString() + "\n";
            Visit(*window);
            QApplication::processEvents();
            if (window->isVisible()) static_cast<QDialog&>(*window).done(QDialog::Rejected);
            open_.erase(window);
        });
    }

    std::set<QWidget*> open_;
};

// Walks over every field with the keys and scrolls over it with the wheel.
class PasserBy : public Visitor {
  private:
    void Visit(QWidget& window) override {
        const QStringList before = ChosenIn(window);
        for (QWidget* field : window.findChildren<QWidget*>()) {
            if (!field->isVisible() || !field->isEnabled() || ChoiceIn(*field).isEmpty()) continue;
            for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Up, Qt::Key_PageDown, Qt::Key_PageUp}) {
                field->setFocus();
                QTest::keyClick(field, key);
            }
            const QPointF place = field->rect().center();
            QWheelEvent wheel(place, field->mapToGlobal(place), {}, {0, -120}, Qt::NoButton,
                              Qt::NoModifier, Qt::NoScrollPhase, false);
            QApplication::sendEvent(field, &wheel);
        }
        EXPECT_TRUE(ChosenIn(window) == before) << window.windowTitle().toStdString();
    }

    static QStringList ChosenIn(const QWidget& window) {
        QStringList chosen;
        for (const QWidget* field : window.findChildren<QWidget*>()) chosen << ChoiceIn(*field);
        chosen.sort();  // a page that is turned to changes the order
        return chosen;
    }

    // Of a list, a number box or an option.
    static QString ChoiceIn(const QWidget& field) {
        if (const auto* list = qobject_cast<const QComboBox*>(&field)) {
            return list->accessibleName() + ": " + list->currentText();
        }
        if (const auto* number = qobject_cast<const QAbstractSpinBox*>(&field)) {
            return number->accessibleName() + ": " + number->text();
        }
        const auto* option = qobject_cast<const QRadioButton*>(&field);
        return option == nullptr ? "" : option->text() + (option->isChecked() ? ": yes" : ": no");
    }
};

// Fills in every field of each window, and leaves it in one way.
class CarelessPlanner : public Visitor {
  public:
    // Asks for help in each kind of window once with each slip.
    using Questions = std::set<std::pair<std::type_index, QString>>;

    CarelessPlanner(Leave way, std::size_t firstSlip, Questions& asked)
        : way_(way), next_(firstSlip), asked_(asked) {}

  private:
    // Not at once: meanwhile what the message came from may go.
    void Read(QWidget& message) override {
        constexpr int kMoments = 3;
        if (++read_ % kMoments != 0) return;
        if (way_ == Leave::F1) AskForHelp(message);
        Visitor::Read(message);
    }

    void Visit(QWidget& window) override {
        auto* pages = window.findChild<QTabWidget*>();
        for (int page = 0; page < (pages == nullptr ? 1 : pages->count()); ++page) {
            if (pages != nullptr) pages->setCurrentIndex(page);
            FillInPage(window);
        }
        if (window.isVisible()) Go(window);
    }

    void FillInPage(QWidget& window) {
        for (const QPointer<QWidget>& field : Fields(window)) {
            if (!field || !field->isVisible() || !field->isEnabled()) continue;
            if (field->focusPolicy() == Qt::NoFocus) continue;
            window.activateWindow();  // another one may have been open meanwhile
            field->setFocus(Qt::TabFocusReason);
            Type(*field);
            if (window.isVisible() && !LeavesWindow()) Go(window);
            QApplication::processEvents();
        }
    }

    static std::vector<QPointer<QWidget>> Fields(QWidget& window) {
        std::vector<QPointer<QWidget>> fields;
        for (QWidget* child : window.findChildren<QWidget*>()) {
            if (child->window() != &window) continue;  // that of the help, which belongs to it
            if (qobject_cast<QLineEdit*>(child) || qobject_cast<QPlainTextEdit*>(child) ||
                qobject_cast<QComboBox*>(child) || qobject_cast<QTableWidget*>(child)) {
                fields.push_back(child);
            }
        }
        return fields;
    }

    void Type(QWidget& field) {
        slip_ = kSlips[next_++ % std::size(kSlips)];
        if (auto* line = qobject_cast<QLineEdit*>(&field)) line->selectAll();
        if (auto* grid = qobject_cast<QTableWidget*>(&field)) OpenCell(*grid);
        // At once, as if pasted or spoken.
        QKeyEvent press(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, slip_);
        QWidget* focus = field.window()->focusWidget();
        if (focus != nullptr) QApplication::sendEvent(focus, &press);
    }

    static void OpenCell(QTableWidget& grid) {
        for (QTableWidgetItem* cell : grid.findItems("", Qt::MatchContains)) {
            if (!(cell->flags() & Qt::ItemIsEditable)) continue;
            grid.setCurrentItem(cell);
            return grid.editItem(cell);
        }
    }

    // Others lead from field to field.
    bool LeavesWindow() const {
        return way_ != Leave::Tab && way_ != Leave::Enter && way_ != Leave::F9 &&
               way_ != Leave::OtherWindow;
    }

    // Whatever has the focus of the application: another window may be about to lose it.
    static void Press(QWidget& window, Qt::Key key) {
        QWidget* focus = window.focusWidget();
        QTest::keyClick(focus != nullptr ? focus : &window, key);
    }

    static void Click(QWidget& window, std::initializer_list<const char*> captions) {
        for (const char* caption : captions) {
            QPushButton* button = ButtonOf(window, caption);
            if (button != nullptr && button->isEnabled()) return button->click();
        }
    }

    void AskForHelp(QWidget& window) {
        if (asked_.emplace(typeid(window), slip_).second) Press(window, Qt::Key_F1);
    }

    void Go(QWidget& window) {
        switch (way_) {
            case Leave::Tab:
                return Press(window, Qt::Key_Tab);
            case Leave::Enter:
                return Press(window, Qt::Key_Return);
            case Leave::Escape:
                return Press(window, Qt::Key_Escape);
            case Leave::End:
                return Press(window, Qt::Key_End);
            case Leave::F1:
                return AskForHelp(window);
            case Leave::F9:
                return Press(window, Qt::Key_F9);
            case Leave::Ok:
                return Click(window, {"OK", "Ok", "Save", "Next", "Close"});
            case Leave::Cancel:
                return Click(window, {"Cancel", "Close"});
            case Leave::Close:
                window.close();
                return;
            case Leave::OtherWindow: {
                QWidget other;
                other.show();
                other.activateWindow();
                QApplication::processEvents();
                other.hide();
                window.activateWindow();
            }
        }
    }

    const Leave way_;
    std::size_t next_;
    Questions& asked_;
    QString slip_;
    int read_ = 0;
};

class SlipsTest : public ProgramWindowTest<ChosenFiles>, public testing::WithParamInterface<Leave> {
  protected:
    SlipsTest() {
        Desk.ShowHelp = [this](int topic) { Help.Show(topic); };
        Work.Planner.OnShow = [this](const RecordedMessages::Box& box) {
            Status.Show(box.Text, box.Title, box.Picture, box.Choice);
        };
        SetMarker(Work.Disk, Marker::NewPlanWizard, true);
    }

    // Whether the input form was among the windows: what it takes is no longer Cancel's.
    static bool StoresAtOnce(const std::string& windows) {
        return windows.find("Data Input") != std::string::npos;
    }

    // Returns the captions of the windows that the door led to.
    template <typename Door>
    std::string GoThrough(const Door& door) {
        const auto state = [this] {
            const auto& setup = Work.Options;
            return std::tuple(WritePlan(Document.Open()), setup.SetupNumbers, setup.SetupStrings);
        };
        const auto before = state();
        CarelessPlanner planner(GetParam(), round_++, asked_);
        door();
        const bool cancels = GetParam() == Leave::Escape || GetParam() == Leave::Cancel ||
                             GetParam() == Leave::Close;
        if (cancels && !planner.Seen.empty() && !StoresAtOnce(planner.Seen)) {
            EXPECT_TRUE(state() == before) << planner.Seen;
        }
        EXPECT_NO_THROW(Results.Recalculate()) << planner.Seen;
        return planner.Seen;
    }

  private:
    HelpBook Help{Work.Disk};
    std::size_t round_ = static_cast<std::size_t>(GetParam());
    CarelessPlanner::Questions asked_;
};

TEST_P(SlipsTest, InEntriesDoNoHarm) {
    ForEachButton([&](const QString&, Button& button) {
        // Data sets have one window for all of them.
        constexpr int kRounds = 3;
        std::string seen;
        for (int round = 0; round < kRounds && !StoresAtOnce(seen); ++round) {
            seen = GoThrough([&] { button.click(); });
            EXPECT_NE(seen, "") << button.text().toStdString();
            if (!Document.HasChanges()) continue;
            ASSERT_TRUE(Document.LoadPlanFile(File));
        }
    });
}

TEST_P(SlipsTest, InSettingsDoNoHarm) {
    ForEachCommand(false, [&](QAction& action) { GoThrough([&] { action.trigger(); }); });
}

using PassingByTest = ProgramWindowTest<ChosenFiles>;

TEST_F(PassingByTest, ChangesNothing) {
    PasserBy planner;
    const std::string before = WritePlan(Document.Open());
    ForEachButton([&](const QString&, Button& button) {
        button.click();
        EXPECT_TRUE(WritePlan(Document.Open()) == before) << button.text().toStdString();
    });
    ForEachCommand(false, [&](QAction& action) { action.trigger(); });
    EXPECT_NE(planner.Seen.find("System Setup"), std::string::npos);
}

INSTANTIATE_TEST_SUITE_P(Ways, SlipsTest,
                         testing::Values(Leave::Tab, Leave::Enter, Leave::Escape, Leave::Ok,
                                         Leave::Cancel, Leave::Close, Leave::End, Leave::F1,
                                         Leave::F9, Leave::OtherWindow));

}  // namespace
}  // namespace zintra
