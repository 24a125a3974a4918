#include "shell/start.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QTest>
#include <QTimer>

#include "shell/start_forms.h"
#include "tests/ui/desk.h"

namespace zintra {
namespace {

class StartTest : public testing::Test, protected Desk {
  protected:
    StartTest() {
        Disk.PlanDirectory = Folder.Name();
        Disk.Copy(Disk.ProgramDirectory / "Plans" / "Sample.zin", Berg);
    }

    // What the planner does in the window that opens next.
    template <typename Window, typename Action>
    void Then(Action action) {
        QTimer::singleShot(0, [this, action] {
            auto* window = dynamic_cast<Window*>(QApplication::activeModalWidget());
            // Access keys work in the active window only.
            if (window == nullptr || !window->isActiveWindow()) return Then<Window>(action);
            action(*window);
        });
    }

    const Path Berg = Folder.Name() / "Berg.zin";
    MessageWindows Status;
    MainWindow Window{Work, Status};
};

TEST_F(StartTest, TheWelcomeLeadsToAPlan) {
    Then<WelcomeForm>([&](WelcomeForm& welcome) {
        Then<StartUpForm>([&](StartUpForm& list) {
            list.SelectPlan(Berg);
            QTest::keyClick(&list, Qt::Key_Return);
        });
        QTest::keyClick(&welcome, Qt::Key_M, Qt::AltModifier);
    });
    ShowFirstPlan(Window, Work, {});
    EXPECT_EQ(Document.PlanPath(), Berg);
}

TEST_F(StartTest, ANamedPlanOpensAtOnce) {
    ShowFirstPlan(Window, Work, Berg);
    EXPECT_EQ(Document.PlanPath(), Berg);
    EXPECT_EQ(Window.ShownView(), View::DataEntry);
}

TEST_F(StartTest, GoesOnWithoutUpdateSettingsWhenTheDiskIsFull) {
    Disk.BeforeStep = [](FileStep step, const Path&) {
        if (step == FileStep::Write) throw RuntimeError(ErrorNumber::DiskFull, "Disk full");
    };
    EXPECT_NO_THROW(InitUpdateSettings(*this));
    Disk.BeforeStep = nullptr;
    InitUpdateSettings(*this);
    EXPECT_EQ(Settings.Text("HKLM", "Software\\Quorvel Zintra\\Update", "Counter"), "1");
}

TEST_F(StartTest, WritesTheUpdateSettingsOnce) {
    constexpr const char* key = "Software\\Quorvel Zintra\\Update";
    SettingsStore& settings = Settings;
    InitUpdateSettings(*this);
    std::string all;
    settings.ReadAllSettings("HKLM", key, all);
    EXPECT_EQ(std::count(all.begin(), all.end(), '='), 18);
    settings.WriteSetting("HKLM", key, "NumDays", 'S', std::string("30 Days"));
    InitUpdateSettings(*this);
    EXPECT_EQ(settings.Text("HKLM", key, "NumDays"), "30 Days");
}

}  // namespace
}  // namespace zintra
