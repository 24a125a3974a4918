#include "platform/ui/help_book.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QLineEdit>
#include <QScrollBar>
#include <QTest>
#include <QTextBlock>
#include <QTextBrowser>
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>

#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "shell/commands.h"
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

// "&Print Setup...\tF1" as a text names it.
std::string NameOf(std::string_view caption) {
    std::string name(caption.substr(0, caption.find('\t')));
    std::erase(name, '&');
    return std::string(Trim(name.substr(0, name.find("..."))));
}

TEST(HelpBookTest, NamesCommandsThatThereAre) {
    std::vector<std::string> commands;
    std::string menus;
    for (const CommandDescription& command : Commands()) {
        const std::string menu = NameOf(command.Menu);
        commands.push_back(menu + " > " + NameOf(command.Caption));
        menus += (menus.empty() ? "" : "|") + menu;
    }
    const std::regex named("\\b(" + menus + ") > ");
    int found = 0;
    for (const auto& file : std::filesystem::directory_iterator(
             std::filesystem::path(ZINQV_PROGRAM_FOLDER) / "Help")) {
        std::ifstream in(file.path());
        for (std::string line; std::getline(in, line);) {
            for (std::sregex_iterator place(line.begin(), line.end(), named), end; place != end;
                 ++place, ++found) {
                const std::string text = line.substr(static_cast<std::size_t>(place->position()));
                EXPECT_TRUE(std::ranges::any_of(
                    commands, [&](const std::string& name) { return text.starts_with(name); }))
                    << file.path().filename() << ": " << text.substr(0, 40);
            }
        }
    }
    EXPECT_GT(found, 30);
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

TEST(HelpBookTest, HasAHeadingForEachLink) {
    std::map<std::string, std::string> links;  // with a page that has it
    const std::regex link("\\]\\(([^)#]*)(#[^)]+)\\)");
    for (const auto& file : std::filesystem::directory_iterator(
             std::filesystem::path(ZINQV_PROGRAM_FOLDER) / "Help")) {
        const std::string name = file.path().filename().string();
        std::ifstream in(file.path());
        for (std::string line; std::getline(in, line);) {
            for (std::sregex_iterator place(line.begin(), line.end(), link), end; place != end;
                 ++place) {
                links[((*place)[1].length() == 0 ? name : (*place)[1].str()) + (*place)[2].str()] =
                    name;
            }
        }
    }
    EXPECT_GT(links.size(), 100U);
    TestFolder folder;
    RecordedMessages planner;
    Files files(ZINQV_PROGRAM_FOLDER, folder.Name(), planner);
    HelpBook help(files);
    ASSERT_TRUE(help.Show(0));
    QTextBrowser* page = OpenPage();
    for (const auto& [target, name] : links) {
        page->moveCursor(QTextCursor::End);
        emit page->anchorClicked(QUrl(QString::fromStdString(target)));
        EXPECT_GT(page->textCursor().blockFormat().headingLevel(), 0) << name << ": " << target;
    }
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

    // What follows is what one wants to read.
    const int third = page->viewport()->height() / 3;
    EXPECT_THAT(page->cursorRect().top(), testing::AllOf(testing::Gt(0), testing::Lt(third)));
    search->clear();
    const int scrolled = page->verticalScrollBar()->value();
    QTest::keyClicks(search, "louis");
    EXPECT_EQ(page->verticalScrollBar()->value(), scrolled) << "it is in sight already";

    // Headings come first, then the pages in the order of the contents, with the states last.
    const auto find = [&](const char* text) {
        ASSERT_TRUE(help.Show(HelpTopic::SampleCharts));
        search->clear();
        QTest::keyClicks(search, text);
        QTest::keyClick(search, Qt::Key_Return);
    };
    find("planning horizon");
    EXPECT_EQ(page->textCursor().blockFormat().headingLevel(), 2);
    find("retirement age");
    EXPECT_THAT(page->toPlainText().toStdString(), testing::StartsWith("Getting started"));

    // An everyday word leads to where it belongs, before any heading that has it.
    find("rent");
    EXPECT_EQ(page->textCursor().block().text(), "Rent");
    find("day care");
    EXPECT_THAT(page->textCursor().block().text().toStdString(), testing::StartsWith("Day care,"));

    // All words, in any order, where no page has them as they were typed; but not parts of words.
    find("home loan cards");
    EXPECT_EQ(page->textCursor().block().text(), "Credit cards paid off by a loan on the home");
    find("home loan xqzw");
    EXPECT_NE(search->styleSheet(), "");
    find("sep");
    EXPECT_EQ(page->textCursor().selectedText(), "SEP") << "not \"separate\"";
    find("irst");
    EXPECT_NE(search->styleSheet(), "") << "no word begins so";
}

}  // namespace
}  // namespace zintra
