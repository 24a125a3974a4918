#include "platform/ui/help_book.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QLineEdit>
#include <QScrollBar>
#include <QTest>
#include <QTextBlock>
#include <QTextBrowser>

#include "tests/support/test_station.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

QTextBrowser* OpenPage() {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->isVisible()) return window->findChild<QTextBrowser*>();
    }
    return nullptr;
}

TEST(HelpBookTest, OpensTheTopicOfANumberAndFollowsLinks) {
    TestFolder folder;
    RecordedMessages planner;
    Files files(ZINQV_PROGRAM_FOLDER, folder.Name(), planner);
    HelpBook help(files);
    ASSERT_TRUE(help.Show(24));
    QTextBrowser* page = OpenPage();
    ASSERT_NE(page, nullptr);
    EXPECT_GT(page->verticalScrollBar()->value(), 0);
    EXPECT_EQ(page->textCursor().block().text(), "Planning Horizon");
    Screenshot(*page->window(), "help-topic");

    ASSERT_TRUE(help.Show(99999));
    EXPECT_EQ(page->document()->begin().text(), "Help");
    emit page->anchorClicked(QUrl("state-taxes.md#new-york"));
    EXPECT_EQ(page->textCursor().block().text(), "New York");
    Screenshot(*page->window(), "help-states");
    EXPECT_THAT(planner.Shown, testing::IsEmpty());
}

TEST(HelpBookTest, SearchesThePageAndThenTheBook) {
    TestFolder folder;
    RecordedMessages planner;
    Files files(ZINQV_PROGRAM_FOLDER, folder.Name(), planner);
    HelpBook help(files);
    ASSERT_TRUE(help.Show(24));
    QTextBrowser* page = OpenPage();
    auto* search = page->window()->findChild<QLineEdit*>();
    const int place = page->verticalScrollBar()->value();
    const QString text = page->toPlainText();

    QTest::keyClicks(search, "xqzw");
    QTest::keyClick(search, Qt::Key_Return);
    EXPECT_NE(search->styleSheet(), "") << "found nowhere";
    EXPECT_EQ(page->toPlainText(), text);
    EXPECT_EQ(page->verticalScrollBar()->value(), place);

    search->clear();
    QTest::keyClicks(search, "louisiana");
    EXPECT_EQ(page->toPlainText(), text);
    EXPECT_EQ(search->styleSheet(), "") << "another page has it";
    QTest::keyClick(search, Qt::Key_Return);
    EXPECT_EQ(page->textCursor().selectedText(), "Louisiana");
}

}  // namespace
}  // namespace zintra
