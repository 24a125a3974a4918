// Where each button and command leads, and whether dialogs keep what is typed.
//
// The doors stand in tests/reports/expected/doors.txt, a line for each, for a person to read
// through. A new button or command writes its own line with ZINQV_WRITE_REPORTS=1; a new dialog
// with fields gets a row in the table of the second test.
#include <gmock/gmock.h>

#include <QTimer>

#include "core/names.h"
#include "dialogs/parameter_dialogs.h"
#include "entry/ui/input_form_window.h"
#include "platform/text.h"
#include "tests/reports/expected_text.h"
#include "tests/ui/chosen_files.h"
#include "tests/ui/modal.h"
#include "tests/ui/program_window.h"

namespace zintra {
namespace {

// Without access key, shortcut and number of sets.
std::string Plain(const QString& text) {
    return QString(text).remove('&').section('\t', 0, 0).section(" (", 0, 0).toStdString();
}

// Notes which file the planner would be asked for.
class FileQuestions : public ChosenFiles {
  public:
    std::vector<std::string> Asked;
    std::optional<Path> AskOpenFile(std::string_view title, const Path&,
                                    std::string_view) override {
        Asked.emplace_back(title);
        return std::nullopt;
    }
    std::optional<Path> AskSaveFile(std::string_view title, const Path&,
                                    std::string_view) override {
        Asked.emplace_back(title);
        return std::nullopt;
    }
    std::optional<Path> AskFolder(std::string_view title, const Path&) override {
        Asked.emplace_back(title);
        return std::nullopt;
    }
};

class EveryDoorTest : public ProgramWindowTest<FileQuestions> {
  protected:
    EveryDoorTest() {
        Desk.ShowHelp = [this](int topic) { opened_ += "; help " + std::to_string(topic); };
    }

    // All that opens until the action is over, each window closed at once.
    template <typename Action>
    std::string Opened(Action action) {
        opened_.clear();
        Work.Planner.Shown.clear();
        Dialogs.Asked.clear();
        QTimer watch;
        QObject::connect(&watch, &QTimer::timeout, [this] { CloseWindow(); });
        watch.start(0);
        action();
        watch.stop();
        for (QWidget* window : QApplication::topLevelWidgets()) {
            if (window == &Window || !window->isVisible()) continue;
            opened_ += "; " + window->windowTitle().toStdString();
            window->close();
        }
        for (const std::string& title : Dialogs.Asked) opened_ += "; file: " + title;
        for (const auto& box : Work.Planner.Shown) {
            opened_ += "; message: " + box.Text.substr(0, box.Text.find(CrLf));
        }
        opened_ = Replace(opened_, File.parent_path().string(), "(folder)");
        return opened_.empty() ? "nothing" : opened_.substr(2);
    }

    std::string Shown() const {
        const std::string profile = ProfileName(Document.Open().ActiveProfile);
        const std::string shown = Window.ShownView() == View::Reports ? "reports of "
                                  : Window.findChild<QTabWidget*>()   ? "data on tabs of "
                                                                      : "data on buttons of ";
        return Window.windowTitle().toStdString() + ": " + shown + profile;
    }

  private:
    void CloseWindow() {
        QWidget* window = QApplication::activeModalWidget();
        if (window == nullptr || !window->isVisible()) return;
        opened_ += "; " + window->windowTitle().toStdString();
        if (const auto* form = dynamic_cast<InputFormWindow*>(window)) {
            opened_ += " (" + form->Model().ShownOption().Name + ")";
        }
        static_cast<QDialog*>(window)->done(QDialog::Rejected);
    }
    std::string opened_;
};

TEST_F(EveryDoorTest, LeadsWhereItSays) {
    std::string doors;
    for (const Command style : {Command::Tabs, Command::Buttons}) {
        Window.Run(style);
        ForEachButton([&](const QString& page, Button& button) {
            const std::string caption = Plain(button.text());
            doors += Plain(page) + " | " + caption + " | " + Opened([&] { button.click(); }) + "\n";
        });
    }
    for (const bool reports : {false, true}) {
        ForEachCommand(reports, [&](QAction& action) {
            const std::string before = Shown();
            std::string opened = Opened([&] { action.trigger(); });
            if (Shown() != before) opened = Shown();
            doors +=
                (reports ? "Reports | " : "Data | ") + Plain(action.text()) + " | " + opened + "\n";
        });
    }
    EXPECT_EQ(DifferingLines("doors.txt", doors), "");
}

struct Answer {
    const char* Field;
    const char* Text;
};
struct Dialog {
    void (*Open)(Workplace&);
    std::vector<Answer> Answers;  // for each of its fields, as it shows them
};
const Dialog FilledDialogs[] = {
    {EditIdentification,
     {{"Case Title/Heading*", "Title 1"},
      {"Common Last Name*", "Lund"},
      {"Client Name*", "Ada"},
      {"Spouse Name*", "Ben"},
      {"Street Address", "1 First St"},
      {"City State Zip", "Salem, OR 97301"},
      {"Telephone #", "555 0100"},
      {"Plan Assumptions", "Assumption 1"},
      {"Report Footnotes", "Note 1"},
      {"Planner", "Planner 1"}}},
    {EditPlanningFirm,
     {{"Planning Firm", "Firm 1"},
      {"Firm Address", "2 Second St"},
      {"Planning Date", "May 1, 2017"},
      {"Case Assumptions", "Assumption 2"},
      {"Foot Notes", "Note 2"}}},
    {EditTaxParameters,
     {{"Tax Filing Status*", "J--Joint"},
      {"# of Dependents*", "5"},
      {"State Tax Code", "091--Ohio"},
      {"Tax Inflation Rate", "3.25"},
      {"Rate of Return on Surplus Cash", "4.5"},
      {"Owner of Surplus Cash", "6--Trust/Client"}}},
    {EditPlanningHorizon,
     {{"Client's Date of Birth", "Mar 05, 1961"},
      {"Spouse's Date of Birth", "Apr 06, 1962"},
      {"Client Retirement Age", "61"},
      {"Spouse Retirement Age", "62"},
      {"Client Life Expectancy", "91"},
      {"Spouse Life Expectancy", "92"}}},
    {EditClientData,
     {{"Case Title/Heading", "Title 2"},
      {"Common Last Name", "Lind"},
      {"Client Name", "Eva"},
      {"Spouse Name", "Jon"},
      {"Street Address", "3 Third St"},
      {"City State Zip", "Boise, ID 83701"},
      {"Telephone #", "555 0101"},
      {"Planning Firm", "Firm 2"},
      {"Firm Address", "4 Fourth St"},
      {"Planning Date", "May 2, 2017"},
      {"Case Assumptions", "Assumption 3"},
      {"Foot Notes", "Note 3"}}},
    {EditTaxTechnical,
     {{"Tax Filing Status*", "J--Joint"},
      {"# of Dependents*", "4"},
      {"State Tax Code", "341--Oregon"},
      {"Tax Inflation Rate", "2.75"},
      {"Client's Date of Birth", "May 07, 1963"},
      {"Spouse's Date of Birth", "Jun 08, 1964"},
      {"Client Retirement Age", "63"},
      {"Spouse Retirement Age", "64"},
      {"Client Life Expectancy", "93"},
      {"Spouse Life Expectancy", "94"}}},
};

std::string TextOf(const QWidget* field) {
    if (const auto* list = qobject_cast<const QComboBox*>(field)) {
        return list->currentText().toStdString();
    }
    return static_cast<const QLineEdit*>(field)->text().toStdString();
}

TEST_F(EveryDoorTest, FieldsKeepWhatIsTyped) {
    for (const Dialog& dialog : FilledDialogs) {
        // Every field has an answer: one that joins the dialog joins the table.
        const auto forEachField = [&](QWidget& window, const auto& visit) {
            for (QWidget* field : window.findChildren<QWidget*>()) {
                const bool edit = qobject_cast<QLineEdit*>(field) != nullptr &&
                                  qobject_cast<QComboBox*>(field->parentWidget()) == nullptr;
                if (!edit && qobject_cast<QComboBox*>(field) == nullptr) continue;
                const auto answer =
                    std::ranges::find_if(dialog.Answers, [&](const Answer& candidate) {
                        return field->accessibleName() == candidate.Field;
                    });
                if (answer == dialog.Answers.end()) {
                    ADD_FAILURE() << "no answer for " << field->accessibleName().toStdString();
                } else {
                    visit(field, *answer);
                }
            }
        };
        InNextWindow([&](QWidget& window) {
            forEachField(window, [](QWidget* field, const Answer& answer) {
                if (auto* list = qobject_cast<QComboBox*>(field)) {
                    list->setCurrentText(answer.Text);
                } else {
                    field->setFocus(Qt::TabFocusReason);
                    QTest::keyClicks(field, answer.Text);
                }
            });
            ButtonOf(window, "OK")->click();
        });
        dialog.Open(Desk);
        InNextWindow([&](QWidget& window) {
            forEachField(window, [](QWidget* field, const Answer& answer) {
                EXPECT_EQ(TextOf(field), answer.Text) << answer.Field;
            });
            static_cast<QDialog&>(window).done(QDialog::Rejected);
        });
        dialog.Open(Desk);
    }
}

}  // namespace
}  // namespace zintra
