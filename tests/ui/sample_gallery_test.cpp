/*
 * Drives the sample gallery through its own widgets. Each test first hands InNextWindow a
 * callback, then opens the gallery with ShowSampleGallery, so the callback has to be registered
 * before that call. Inside it, Gallery finds the controls, the test changes them and compares
 * chart and grid, and closing the window ends it. Messages gather in the desk's planner, where
 * they can be checked after the gallery is gone.
 */
#include "graphs/ui/sample_gallery.h"

#include <gtest/gtest.h>

#include <QTest>

#include "platform/error.h"
#include "platform/ui/chart_view.h"
#include "platform/ui/fields.h"
#include "platform/ui/lists.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

// Controls are told apart by type and order alone: the first choice list is the kind, the second
// the format. A list added ahead of them would shift both.
struct Gallery {
    explicit Gallery(QWidget& window)
        : Window(window),
          Kind(window.findChildren<ChoiceList*>().at(0)),
          Format(window.findChildren<ChoiceList*>().at(1)),
          Grid(window.findChild<CellGrid*>()),
          View(nullptr) {
        // The view has no meta object of its own, by which the window could find it.
        for (QWidget* child : window.findChildren<QWidget*>()) {
            // The cast gives null for other widgets, so the first chart view is kept. Shown()
            // relies on one being found.
            if (View == nullptr) View = dynamic_cast<ChartView*>(child);
        }
    }
    const Chart& Shown() const { return View->Shown(); }

    QWidget& Window;
    ChoiceList* Kind;
    ChoiceList* Format;
    CellGrid* Grid;
    ChartView* View;
};

TEST(SampleGallery, ShowsEveryFormatBesideItsNumbers) {
    Desk desk;
    int help = 0;
    desk.Work.ShowHelp = [&](int context) { help = context; };
    InNextWindow([&](QWidget& window) {
        const Gallery gallery(window);
        EXPECT_EQ(gallery.Kind->Text(), "VBar");
        EXPECT_EQ(gallery.Format->Text(), "2D Bar");
        Screenshot(window, "sample-gallery");

        int formats = 0;
        for (int kind = 0; kind < gallery.Kind->count(); ++kind) {
            gallery.Kind->setCurrentIndex(kind);
            // A new kind starts at its first format. Index 0 is thus already set when the inner
            // loop begins, and the first chart checked is the one that the kind itself brought up.
            EXPECT_EQ(gallery.Format->currentIndex(), 0);
            for (int format = 0; format < gallery.Format->count(); ++format, ++formats) {
                gallery.Format->setCurrentIndex(format);
                // This title is what remains when a sample can't be read, as the next test shows.
                EXPECT_NE(gallery.Shown().Title.Text, "Default Chart");
                EXPECT_GT(gallery.Grid->rowCount() * gallery.Grid->columnCount(), 1);
            }
        }
        EXPECT_EQ(formats, 130);

        gallery.Kind->setFocus();
        // The loop ended on the last kind; Home returns to index 0 and Down goes to 1.
        QTest::keyClick(gallery.Kind, Qt::Key_Home);
        QTest::keyClick(gallery.Kind, Qt::Key_Down);
        EXPECT_EQ(gallery.Shown().Type, ChartType::HorizontalBar2D);
        QTest::keyClick(gallery.Kind, Qt::Key_F, Qt::AltModifier);
        // Sent to whatever has the focus, so the format only changes if Alt+F moved it there.
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Down);
        EXPECT_EQ(gallery.Format->Text(), "2D Labeled");
        QTest::keyClick(gallery.Format, Qt::Key_F9);
        EXPECT_EQ(help, HelpTopic::SampleCharts);
        QTest::keyClick(gallery.Format, Qt::Key_Escape);
    });
    ShowSampleGallery(desk.Work);
    EXPECT_TRUE(desk.Planner.Shown.empty());
}

TEST(SampleGallery, NamesTheDataThatItCantShow) {
    Desk desk;
    InNextWindow([&](QWidget& window) {
        const Gallery gallery(window);
        // Set once the window is open, so only later choices meet the failure.
        desk.Disk.BeforeStep = [](FileStep, const Path& file) {
            if (file.filename() == "line9.smp")
                throw RuntimeError(ErrorNumber::FileNotFound, "gone");
        };
        gallery.Kind->SetText("Line");
        EXPECT_TRUE(desk.Planner.Said("Can't open file: "));
        EXPECT_TRUE(desk.Planner.Said("line9.smp"));
        EXPECT_EQ(gallery.Shown().Title.Text, "Default Chart");
        EXPECT_EQ(gallery.Grid->CellText(1, 1), "4");
        // One unreadable sample must not keep the next from being shown.
        gallery.Format->setCurrentIndex(1);
        EXPECT_NE(gallery.Shown().Title.Text, "Default Chart");
        window.close();
    });
    ShowSampleGallery(desk.Work);
    EXPECT_EQ(desk.Planner.Shown.size(), 1U);
}

}  // namespace
}  // namespace zintra
