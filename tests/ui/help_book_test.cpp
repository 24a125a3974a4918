#include "platform/ui/help_book.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QLineEdit>
#include <QScrollBar>
#include <QTest>
#include <QTextBlock>
#include <QTextBrowser>

#include "platform/ui/dialogs.h"
#include "tests/support/test_station.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

QTextBrowser* OpenPage() {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        auto* page = window->isVisible() ? window->findChild<QTextBrowser*>() : nullptr;
        if (page != nullptr) return page;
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

// The message belongs to the window behind the help, which gives way to one beside the message.
TEST(HelpBookTest, OpensFromAMessageThatCameWhileItWasRead) {
    TestFolder folder;
    RecordedMessages planner;
    Files files(ZINQV_PROGRAM_FOLDER, folder.Name(), planner);
    HelpBook help(files);
    QWidget main;
    main.show();
    ASSERT_TRUE(help.Show(24));
    ASSERT_TRUE(QTest::qWaitForWindowActive(OpenPage()->window()));
    bool opened = false;
    InNextWindow([&](QWidget& message) {
        EXPECT_EQ(message.parentWidget(), &main);
        opened = help.Show(24);
        QApplication::processEvents();
        static_cast<QDialog&>(message).accept();
    });
    MessageWindows().Show("The plan could not be saved automatically.", "", Icon::Warning,
                          Buttons::Ok);
    EXPECT_TRUE(opened);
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
