#include "shell/application.h"

#include <gmock/gmock.h>

#include <QLineEdit>
#include <QTest>
#include <QVBoxLayout>
#include <stdexcept>

#include "platform/ui/dialogs.h"
#include "platform/ui/events.h"
#include "tests/support/test_station.h"
#include "tests/ui/modal.h"

namespace zintra {
namespace {

// A field that can't be left without an error.
class FaultyField : public QLineEdit {
  protected:
    void focusOutEvent(QFocusEvent*) override { throw std::runtime_error("no end"); }
};

// Each message takes the focus away, which brings the error about again.
TEST(ApplicationTest, OutlivesErrorsAndTellsThemOnce) {
    TestStation station;
    auto& application = static_cast<Application&>(*qApp);
    application.ReportTo(&station);
    station.Planner.OnShow = [](const RecordedMessages::Box& box) {
        InNextWindow([](QWidget& message) { message.close(); });
        MessageWindows().Show(box.Text, box.Title, box.Picture, box.Choice);
    };
    {
        QWidget window;
        auto* layout = new QVBoxLayout(&window);
        auto* field = new FaultyField;
        auto* other = new QLineEdit;
        layout->addWidget(field);
        layout->addWidget(other);
        WhenFocusMoves(&window, [](QWidget*, QWidget*) { throw std::runtime_error("no place"); });
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
        QApplication::processEvents();
        station.Planner.Shown.clear();

        field->setFocus();
        other->setFocus();
        EXPECT_THAT(station.Planner.Shown, testing::IsEmpty()) << "within the event";
        QApplication::processEvents();
        EXPECT_EQ(station.Planner.Shown.size(), 1U);
    }
    QApplication::processEvents();  // what closing the window brings about
    application.ReportTo(nullptr);
}

}  // namespace
}  // namespace zintra
