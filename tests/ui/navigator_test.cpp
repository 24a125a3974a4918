#include <gmock/gmock.h>

#include <QTest>

#include "core/plan_document.h"
#include "dialogs/kind_list.h"
#include "dialogs/tab_navigator.h"
#include "engine/recalc.h"
#include "platform/ui/dialogs.h"
#include "tests/support/test_station.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

class NavigatorTest : public testing::Test {
  protected:
    void SetUp() override {
        ASSERT_TRUE(Document.LoadPlanFile(Work.Disk.ProgramDirectory / "Plans" / "Sample.zin"));
    }
    TestStation Work;
    PlanDocument Document{Work.Home};
    Computation Results{Document.Open()};
    CommonDialogs Dialogs;
    Workplace Desk{Work.Home, Document, Results, Dialogs};
};

TEST_F(NavigatorTest, ShowsWhatThePlanHolds) {
    TabNavigator navigator(Desk);
    navigator.resize(1300, 600);
    navigator.show();
    for (int page = 0; page < 6; ++page) {
        navigator.ShowPage(page);
        Screenshot(navigator, ("navigator-" + std::to_string(page)).c_str());
    }
    navigator.ShowPage(1);
    std::vector<std::string> captions;
    for (const Button* button : navigator.findChildren<Button*>()) {
        if (button->isVisible()) captions.push_back(button->text().toStdString());
    }
    EXPECT_THAT(captions, testing::IsSupersetOf({"Bank Accounts (2)", "IRAs (1)", "Roth IRAs (1)",
                                                 "Government Bonds (0)"}));
}

}  // namespace
}  // namespace zintra
