// No caption is cut off, and every window fits its screen.
#include <gmock/gmock.h>

#include <QLayout>
#include <QScrollArea>

#include "dialogs/button_navigator.h"
#include "dialogs/color_options.h"
#include "dialogs/kind_list.h"
#include "dialogs/missing_input.h"
#include "dialogs/new_plan_wizard.h"
#include "dialogs/parameter_dialogs.h"
#include "dialogs/restore_form.h"
#include "dialogs/tab_navigator.h"
#include "platform/ui/form.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

TEST(CutOffTest, NamesCaptionsWithoutRoom) {
    QWidget window;
    QLabel label("Birth Year", &window);
    label.resize(label.sizeHint());
    window.show();
    EXPECT_EQ(CutOff(window), "");
    label.resize(label.width() - 2, label.height());
    EXPECT_THAT(CutOff(window), testing::HasSubstr("Birth Year"));
}

class WindowFitTest : public testing::Test, protected Desk {
  protected:
    // They stand in line with what is above them, and each has an access key.
    static void ExpectSoundButtons(Form& form) {
        const std::string title = form.windowTitle().toStdString();
        const QRect above = form.Body()->rect() - form.Body()->layout()->contentsMargins();
        const int begin = form.Body()->mapTo(&form, above.topLeft()).x();
        int left = form.width();
        int right = 0;
        for (const QPushButton* button : form.findChildren<QPushButton*>()) {
            if (button->parentWidget() != &form) continue;
            left = std::min(left, button->x());
            right = std::max(right, button->x() + button->width());
            EXPECT_TRUE(button->text().contains('&') || button->text().startsWith("F9"))
                << title << ": " << button->text().toStdString();
        }
        EXPECT_EQ(right, begin + above.width()) << title;
        EXPECT_GE(left, begin) << title;
    }

    template <typename Open>
    void Look(Open open) {
        InNextWindow([](QWidget& window) {
            // As wide as it wants to be, also where the test's own screen is too small for it.
            window.resize(std::max(window.width(), window.sizeHint().width()), window.height());
            QApplication::processEvents();
            EXPECT_EQ(CutOff(window), "");
            ExpectSoundButtons(static_cast<Form&>(window));
            window.close();
        });
        open();
    }
};

TEST_F(WindowFitTest, ShowsAllOfItsCaptions) {
    Document.Open().ResetPlan(30);
    Planner.Answers = {Answer::Yes};
    Look([&] { RunNewPlanWizard(Work); });
    Look([&] { ShowMissingInput(Work, FindMissingInput(AnswersOf(Document.Open()))); });

    ASSERT_TRUE(Document.LoadPlanFile(Disk.ProgramDirectory / "Plans" / "Sample.zin"));
    for (const auto edit :
         {EditIdentification, EditTaxParameters, EditPlanningHorizon, EditPlanningFirm}) {
        Look([&] { edit(Work); });
    }
    for (const Opens group : {Opens::StateInputs, Opens::OtherKinds}) {
        Look([&] { ChooseKind(Work, group, NavigatorStyle::Tabs); });
    }
    Look([&] { EditTabColors(Work); });
    Look([&] { EditButtonColors(Work); });
    Look([&] { RestoreScenarios(Work); });
    Look([&] { AskPlanOwner(Line::Ira); });
}

TEST_F(WindowFitTest, NavigatorsShowAllOfTheirButtons) {
    ASSERT_TRUE(Document.LoadPlanFile(Disk.ProgramDirectory / "Plans" / "Sample.zin"));
    const QSize room = SmallestScreen - QSize(0, 130);
    TabNavigator tabs(Work);
    tabs.resize(room);
    tabs.show();
    for (int page = 0; page < 6; ++page) {
        tabs.ShowPage(page);
        QApplication::processEvents();
        EXPECT_EQ(CutOff(tabs), "") << page;
    }
    ButtonNavigator buttons(Work);
    buttons.resize(room);
    buttons.show();
    EXPECT_EQ(CutOff(buttons), "");
    constexpr int kSmallScreen = 1024;
    const QSize needed = buttons.findChild<QScrollArea*>()->widget()->minimumSizeHint();
    EXPECT_LE(needed.width(), kSmallScreen);
    EXPECT_LE(needed.height(), room.height());
}

}  // namespace
}  // namespace zintra
