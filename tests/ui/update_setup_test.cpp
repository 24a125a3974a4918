#include "dialogs/settings/update_setup.h"

#include <gmock/gmock.h>

#include <QRadioButton>
#include <QTest>

#include "core/station/logon_entry.h"
#include "core/station/update_settings.h"
#include "platform/error.h"
#include "platform/ui/fields.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

class UpdateSetupTest : public testing::Test, protected Desk {
  protected:
    UpdateSetupTest() {
        zintra::InitUpdateSettings(Settings, Disk.ProgramDirectory, TestDate(), false);
        qputenv("XDG_CONFIG_HOME", (Folder.Name() / "settings").c_str());
    }
    ~UpdateSetupTest() override { qunsetenv("XDG_CONFIG_HOME"); }

    void Edit(std::function<void(QWidget& window)> act) {
        InNextWindow(std::move(act));
        EditUpdateSetup(Work, "Berg, 2017",
                        {"/opt/qvupdater", [this](const Path& file, const std::string& argument) {
                             Started = file.string() + " " + argument;
                             return UtilityStarts;
                         }});
    }
    std::string AllSettings() {
        std::string all;
        Settings.ReadAllSettings("HKLM", "Software\\Quorvel Zintra\\Update", all);
        return all;
    }
    template <typename Widget = QWidget>
    static Widget* Field(QWidget& window, const char* caption) {
        for (auto* field : window.findChildren<Widget*>()) {
            if (field->accessibleName() == caption) return field;
        }
        throw std::runtime_error(std::string("no field ") + caption);
    }
    static void Choose(QWidget& window, const char* caption, int option) {
        Field(window, caption)->findChildren<QRadioButton*>().at(option)->click();
    }
    static void Type(QWidget& window, const char* caption, const char* text) {
        auto* field = Field<QLineEdit>(window, caption);
        field->selectAll();
        QTest::keyClicks(field, text);
    }
    static std::vector<bool> Enabled(QWidget& window) {
        std::vector<bool> enabled;
        for (const char* caption : {"Perform Updates Silently", "At startup and again each day at:",
                                    "Every # of Days:", "Every # of times Quorvel is opened:"}) {
            enabled.push_back(Field(window, caption)->isEnabled());
        }
        return enabled;
    }

    const std::string Key = "4e99" + std::string(39, 'A') + "=";  // begins like a number
    std::string Started;
    bool UtilityStarts = true;
};

TEST_F(UpdateSetupTest, StoresEveryFieldAndFindsItAgain) {
    Edit([this](QWidget& window) {
        EXPECT_EQ(Enabled(window), (std::vector<bool>{false, false, false, false}));
        Screenshot(window, "update-setup");
        Choose(window, "Perform Automatic Update:", 0);
        EXPECT_EQ(Enabled(window), (std::vector<bool>{true, true, false, false}));
        Type(window, "At startup and again each day at:", "5:15 pm");
        Choose(window, "Check for Update By:", 0);
        EXPECT_EQ(Enabled(window), (std::vector<bool>{true, false, true, false}));
        Field<ChoiceList>(window, "Every # of Days:")->setCurrentIndex(4);
        Choose(window, "Check for Update By:", 1);
        EXPECT_EQ(Enabled(window), (std::vector<bool>{true, false, false, true}));
        Type(window, "Every # of times Quorvel is opened:", "7");
        Choose(window, "Perform Updates Silently", 1);
        Choose(window, "Create Backup Files when Updating:", 1);
        Type(window, "Last Checked for Zintra Update:", "2/3/2016");
        Type(window, "Update Server:", "https://Updates.example.com/Zintra");
        Type(window, "Key of the Server:", Key.c_str());
        Screenshot(window, "update-setup-filled");
        QTest::keyClick(window.focusWidget(), Qt::Key_S, Qt::ControlModifier);
    });
    SettingsStore next(Disk);
    const UpdateSettings settings = ReadUpdateSettings(next);
    EXPECT_TRUE(settings.Automatic);
    EXPECT_FALSE(settings.Silent);
    EXPECT_FALSE(settings.KeepsSetBefore);
    EXPECT_EQ(settings.Schedule, UpdateSchedule::EveryFewStarts);
    EXPECT_EQ(settings.MinuteOfDay, 17 * 60 + 15);
    EXPECT_EQ(settings.Days, 45);
    EXPECT_EQ(settings.Starts, 7);
    EXPECT_EQ(settings.LastCheck, (CalendarDate{2016, 2, 3}));
    EXPECT_EQ(settings.Server, "https://Updates.example.com/Zintra");
    EXPECT_EQ(settings.ServerKey, Key);
    EXPECT_TRUE(HasUpdateSettings(next)) << "the next start must not bring the defaults back";
    EXPECT_EQ(Started, "");

    const std::string stored = AllSettings();
    Edit([](QWidget& window) { ButtonOf(window, "Save")->click(); });
    EXPECT_EQ(AllSettings(), stored) << "what is shown is what was stored";
}

// The days until the next check are counted from the first start, but nothing was checked then.
TEST_F(UpdateSetupTest, ShowsTheDayOfTheLastCheckOnceThereWasOne) {
    const auto shown = [this] {
        std::string date;
        Edit([&](QWidget& window) {
            date =
                Field<QLineEdit>(window, "Last Checked for Zintra Update:")->text().toStdString();
            ButtonOf(window, "Save")->click();
        });
        return date;
    };
    EXPECT_EQ(shown(), "");
    EXPECT_EQ(ReadUpdateSettings(Settings).LastCheck, (CalendarDate{2017, 3, 14}));
    NoteUpdateCheck(Settings, TestDate());
    EXPECT_EQ(shown(), "Mar 14, 2017");
}

TEST_F(UpdateSetupTest, NamesWhatItCantTakeAndCancelsWithoutATrace) {
    const std::string before = AllSettings();
    Edit([this](QWidget& window) {
        const struct {
            const char* Field;
            const char* Wrong;
            std::string Right;
        } entries[] = {
            {"Last Checked for Zintra Update:", "13/45/2017", "3/5/2017"},
            {"Update Server:", "ftp://example.com", "http://example.com"},
            {"Key of the Server:", "secret", Key},
        };
        for (const auto& entry : entries) {
            Type(window, entry.Field, entry.Wrong);
            Planner.Shown.clear();
            ButtonOf(window, "Update Now")->click();
            ASSERT_EQ(Planner.Shown.size(), 1U) << entry.Field;
            EXPECT_EQ(Planner.Shown[0].Text.substr(0, 8), std::string(entry.Field).substr(0, 8));
            EXPECT_EQ(window.focusWidget()->accessibleName().toStdString(), entry.Field);
            Type(window, entry.Field, entry.Right.c_str());
        }
        TypeInto(window, "Key of the Server:", "");
        ButtonOf(window, "Save")->click();
        EXPECT_TRUE(Planner.Said("please enter the key that belongs to the update server"));
        Planner.Answers = {Answer::Yes};  // cancel the changes
        ButtonOf(window, "Cancel")->click();
    });
    EXPECT_EQ(AllSettings(), before);
    EXPECT_EQ(Started, "");
}

TEST_F(UpdateSetupTest, KeepsWhatTheUtilityNotesMeanwhile) {
    Edit([this](QWidget& window) {
        std::tm later = TestDate();
        later.tm_mday = 20;
        NoteUpdateCheck(Settings, later);
        Choose(window, "Perform Automatic Update:", 0);
        Choose(window, "Check for Update By:", 1);
        Type(window, "Every # of times Quorvel is opened:", "0");
        Choose(window, "Check for Update By:", 2);  // the number no longer counts
        ButtonOf(window, "Save")->click();
    });
    EXPECT_TRUE(Planner.Shown.empty());
    EXPECT_EQ(ReadUpdateSettings(Settings).Starts, 20);
    EXPECT_TRUE(ReadUpdateSettings(Settings).Automatic);
    EXPECT_EQ(ReadUpdateSettings(Settings).LastCheck, (CalendarDate{2017, 3, 20}));
}

TEST_F(UpdateSetupTest, OptionsAreChosenByLeftAndRight) {
    const bool silent = ReadUpdateSettings(Settings).Silent;
    Edit([](QWidget& window) {
        QTest::keyClick(window.focusWidget(), Qt::Key_Down);
        QTest::keyClick(window.focusWidget(), Qt::Key_Left);
        QTest::keyClick(window.focusWidget(), Qt::Key_Down);
        ButtonOf(window, "Save")->click();
    });
    const UpdateSettings settings = ReadUpdateSettings(Settings);
    EXPECT_TRUE(settings.Automatic);
    EXPECT_EQ(settings.Silent, silent);
}

TEST_F(UpdateSetupTest, HandsOverToTheUtility) {
    Edit([](QWidget& window) { ButtonOf(window, "Update Now")->click(); });
    EXPECT_EQ(Started, "/opt/qvupdater 00000,Berg, 2017");
    UtilityStarts = false;
    Edit([](QWidget& window) { ButtonOf(window, "Update Now")->click(); });
    EXPECT_TRUE(Planner.Said("/opt/qvupdater"));

    Edit([](QWidget& window) {
        ButtonOf(window, "Start Updater When Windows Starts")->click();
        ButtonOf(window, "Cancel")->click();
    });
    EXPECT_TRUE(HasLogOnEntry());

    Disk.BeforeStep = [](FileStep step, const Path&) {
        if (step == FileStep::Write) throw RuntimeError(ErrorNumber::DiskFull, "Disk full");
    };
    Edit([this](QWidget& window) {
        Choose(window, "Perform Automatic Update:", 0);
        ButtonOf(window, "Save")->click();
        EXPECT_TRUE(Planner.Said("can't be saved"));
        Planner.Answers = {Answer::Yes};
        ButtonOf(window, "Cancel")->click();
    });
}

}  // namespace
}  // namespace zintra
