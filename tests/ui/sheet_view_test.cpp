/*
 * Tests the sheet view as a user meets it: cells are judged by pixels grabbed from the viewport,
 * and input arrives as mouse and key events. A test fills Cells, passes it to ShowSheet and then
 * looks; after a later change to the cells it calls ShowSheet again. PlaceOf links cells to
 * pixels, both for the helpers that read colors and for the points where a drag begins and ends.
 */
#include "platform/ui/sheet_view.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QClipboard>
#include <QScrollBar>
#include <QTest>

#include "platform/ui/screen.h"
#include "tests/support/work_time.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

class SheetViewTest : public testing::Test {
  protected:
    void SetUp() override {
        View.resize(800, 600);
        View.show();
        // Key events need an active window, so without one the test stops here.
        ASSERT_TRUE(QTest::qWaitForWindowActive(&View));
    }
    // Whether anything but the ground is drawn in a cell.
    bool HasInk(int row, int column) {
        // Trims the edges, so that lines along the border of the cell don't count as ink.
        const QRect place = View.PlaceOf(row, column).adjusted(1, 1, -2, -2);
        const QImage picture = View.viewport()->grab(place).toImage();
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x) {
                // Only the darker half counts. A pale fill such as FFCC99 has a lightness of 204
                // and passes as ground.
                if (picture.pixelColor(x, y).lightness() < 128) return true;
            }
        }
        return false;
    }
    // Reads one pixel just inside the top left corner, where centered or bottom text is unlikely
    // to reach.
    QColor Ground(int row, int column) {
        const QPoint corner = View.PlaceOf(row, column).topLeft() + QPoint(1, 1);
        return View.viewport()->grab(QRect(corner, QSize(1, 1))).toImage().pixelColor(0, 0);
    }
    void Drag(QPoint from, QPoint to) {
        QTest::mousePress(View.viewport(), Qt::LeftButton, {}, from);
        QTest::mouseMove(View.viewport(), to);
        QTest::mouseRelease(View.viewport(), Qt::LeftButton, {}, to);
    }

    // Declared before the view, which is given its address, and therefore destroyed after it.
    Sheet Cells;
    SheetViewer View;
};

TEST_F(SheetViewTest, ShowsCellsAsTheyAreFormatted) {
    Cells.View.GridLines = false;
    Cells.SetText(1, 1, "A title that is longer than its cell");
    Cells.SetText(2, 1, "A caption that is longer than its cell");
    Cells.SetNumber(2, 2, 1);
    Cells.SetNumber(3, 1, 123456789012);
    // With separators and decimals the number is too wide for its column, which the check on its
    // right neighbor needs.
    Cells.SetRangeNumberFormat({3, 1, 3, 1}, "#,##0.00");
    Cells.SetRangePattern({4, 1, 4, 2}, {Pattern::Solid, 0x00FFCC99, AutomaticColor});
    Cells.SetText(5, 1, "Across");
    Cells.AlignRangeCenterAcross({5, 1, 5, 3});
    Cells.SetText(6, 1, "Merged");
    Cells.MergeRange({6, 1, 7, 3});
    Cells.AlignRange({6, 1, 6, 1}, Horizontal::Right);
    View.ShowSheet(&Cells);

    EXPECT_TRUE(HasInk(1, 2)) << "a text runs on over empty cells";
    Cells.SetNumber(1, 2, 5);
    // The cell holds 5 but draws nothing, so ink found there could only be the title running over
    // from the left.
    Cells.SetRangeNumberFormat({1, 2, 2, 2}, ";;");  // shows nothing
    View.ShowSheet(&Cells);
    EXPECT_FALSE(HasInk(1, 2)) << "but not over others";
    EXPECT_FALSE(HasInk(3, 2)) << "a number never does";
    EXPECT_EQ(Ground(4, 2), ColorOf(0x00FFCC99));
    EXPECT_EQ(Ground(4, 3), QColor(Qt::white));
    EXPECT_FALSE(HasInk(5, 1));
    // Centered across three columns, the short text lands in the middle one and leaves the first
    // blank.
    EXPECT_TRUE(HasInk(5, 2));
    EXPECT_FALSE(HasInk(6, 1));
    // Right alignment and the bottom of the merged block put the text in its last cell.
    EXPECT_TRUE(HasInk(7, 3));
    Screenshot(View, "sheet-view");
}

TEST_F(SheetViewTest, StaysFastWithLargeSheets) {
    for (int row = 1; row <= 2000; ++row) {
        for (int column = 1; column <= 100; ++column) Cells.SetNumber(row, column, row * column);
    }
    Cells.SetRangeNumberFormat({1, 1, 2000, 100}, "#,##0");
    Cells.View.FrozenRows = Cells.View.FrozenColumns = 1;
    // The best of three runs keeps a busy moment from failing the test. repaint() draws at once,
    // so the drawing falls within the measured time.
    const double fastest = FastestOf(3, [&] {
        View.ShowSheet(&Cells);
        View.repaint();
    });
    EXPECT_LT(fastest, 150);

    QTest::keyClick(&View, Qt::Key_End);
    EXPECT_FALSE(View.PlaceOf(2000, 1).isEmpty());
    EXPECT_FALSE(View.PlaceOf(1, 1).isEmpty()) << "frozen";
    // A cell scrolled out of view has an empty place. Row 2 is gone while frozen row 1 stays.
    EXPECT_TRUE(View.PlaceOf(2, 1).isEmpty());
    EXPECT_LE(View.PlaceOf(2000, 1).bottom(), View.viewport()->height()) << "the last row is whole";
    QTest::keyClick(&View, Qt::Key_Home);
    // With nothing marked, the arrows scroll by one row or column. Row 2 and column 2 slide away
    // behind the frozen ones, and cell (3, 3) comes next.
    QTest::keyClick(&View, Qt::Key_Down);
    QTest::keyClick(&View, Qt::Key_Right);
    EXPECT_TRUE(View.PlaceOf(2, 1).isEmpty());
    EXPECT_TRUE(View.PlaceOf(1, 2).isEmpty());
    EXPECT_FALSE(View.PlaceOf(3, 3).isEmpty());
}

TEST_F(SheetViewTest, CopiesWhatIsMarkedAsText) {
    Cells.LoadTabbedText("Name\t2017\nWages\t118000\nTaxes\t24101\n");
    Cells.SetRangeNumberFormat({2, 2, 3, 2}, "#,##0");
    View.ShowSheet(&Cells);
    Drag(View.PlaceOf(2, 1).center(), View.PlaceOf(3, 2).center());
    EXPECT_NE(Ground(2, 1), QColor(Qt::white)) << "shaded";
    EXPECT_NE(Ground(3, 2), QColor(Qt::white));
    EXPECT_EQ(Ground(1, 2), QColor(Qt::white));
    QTest::keyClick(&View, 'C', Qt::ControlModifier);
    // The copy holds the text as displayed, 118,000 rather than 118000, with a tab between columns
    // and a line end after each row, the last one too.
    EXPECT_EQ(QApplication::clipboard()->text().toStdString(),
              "Wages\t118,000\r\nTaxes\t24,101\r\n");
    // Moves the end where the drag stopped, from row 3 to row 2; the cell where it began stays
    // put.
    QTest::keyClick(&View, Qt::Key_Up, Qt::ShiftModifier);
    EXPECT_EQ(View.Selection(), (CellRange{2, 1, 2, 2}));
    QTest::keyClick(&View, Qt::Key_Escape);
    EXPECT_EQ(View.Selection(), (CellRange{1, 1, 3, 2})) << "all, when nothing is marked";
    // The first key only marks cell (1, 1). The second Down extends to row 2 and Right to column
    // 2; otherwise row 3 would be marked.
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Right}) {
        QTest::keyClick(&View, key, Qt::ShiftModifier);
    }
    EXPECT_EQ(View.Selection(), (CellRange{1, 1, 2, 2})) << "without the mouse";

    const int width = View.PlaceOf(1, 1).width();
    QTest::keyClick(&View, Qt::Key_Plus, Qt::ControlModifier);
    EXPECT_GT(View.PlaceOf(1, 1).width(), width);
    QTest::keyClick(&View, '0', Qt::ControlModifier);
    // Ctrl+0 must restore the exact width from before the zoom.
    EXPECT_EQ(View.PlaceOf(1, 1).width(), width);
}

}  // namespace
}  // namespace zintra
