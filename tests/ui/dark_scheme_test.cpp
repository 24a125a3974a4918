// Windows on a desktop with dark colours: texts are readable on the grounds that the program sets.
#include <gtest/gtest.h>

#include <QApplication>
#include <QLabel>
#include <QTest>

#include "dialogs/navigator_colors.h"
#include "dialogs/tab_navigator.h"
#include "entry/ui/input_form_window.h"
#include "platform/ui/screen.h"
#include "tests/ui/desk.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

class DarkSchemeTest : public testing::Test, protected Desk {
  protected:
    void SetUp() override {
        ASSERT_TRUE(Document.LoadPlanFile(Disk.ProgramDirectory / "Plans" / "Sample.zin"));
        QPalette dark(QColor(0x30, 0x30, 0x30));
        dark.setColor(QPalette::Base, QColor(0x20, 0x20, 0x20));
        QApplication::setPalette(dark);
    }
    void TearDown() override { QApplication::setPalette(usual_); }

    static bool IsLight(const QColor& color) { return color.lightness() > 127; }
    static void ExpectReadable(const QWidget& window) {
        for (const QWidget* child : window.findChildren<QWidget*>()) {
            if (!child->isVisible()) continue;
            const QPalette& colors = child->palette();
            EXPECT_NE(IsLight(colors.color(QPalette::Window)),
                      IsLight(colors.color(QPalette::WindowText)))
                << child->metaObject()->className();
            EXPECT_NE(IsLight(colors.color(QPalette::Base)), IsLight(colors.color(QPalette::Text)))
                << child->metaObject()->className();
        }
    }

  private:
    const QPalette usual_ = QApplication::palette();
};

TEST_F(DarkSchemeTest, InputFormIsReadable) {
    InputFormWindow form(Work, Line::Residence, {});
    form.show();
    Screenshot(form, "dark-input-form");
    ExpectReadable(form);
}

TEST_F(DarkSchemeTest, NavigatorFollowsTheChosenColors) {
    PageColors night;
    night.DefaultTab = night.DefaultButtons = false;
    night.Tab = night.Button = night.CountBox = 0x402000;
    WritePageColors(Settings, 1, night);
    TabNavigator navigator(Work);
    navigator.resize(1300, 620);
    navigator.show();
    for (const int page : {0, 1}) {
        navigator.ShowPage(page);
        Screenshot(navigator, ("dark-navigator-" + std::to_string(page)).c_str());
    }
    ExpectReadable(navigator);
}

}  // namespace
}  // namespace zintra
