/*
 * Checks how INI text is searched, edited and read back, all in memory. The lookup and edit tests
 * each parse the same constant text, while the last test starts from an empty file and parses its
 * output again after each change.
 */
#include "platform/ini_file.h"

#include <gtest/gtest.h>

#include "platform/error.h"

namespace zintra {
namespace {

// The mixed line ends, the blank after the title and the unfinished last line are deliberate,
// since the edit test expects CRLF on every line afterwards.
constexpr char kFile[] =
    "; colours of the reports\r\n"
    "[Colors]\r\n"
    "; the title\r\n"
    "Title = &H0000FF \r\n"
    "\r\n"
    "[Font]\n"
    "Size=12.7\r\n"
    "Name=\" Arial \"\r\n"
    "Empty=\r\n"
    "no setting";

TEST(IniFile, FindsSettingsInAnyLetterCase) {
    const IniFile file(kFile);
    EXPECT_EQ(file.Text("COLORS", "title"), "&H0000FF");
    EXPECT_EQ(file.Text("font", "NAME"), " Arial ");
    EXPECT_EQ(file.Text("Font", "Title", "none"), "none");
    EXPECT_EQ(file.Text("Font", "Empty", "none"), "");
    // The fraction is cut off, as rounding would give 13.
    EXPECT_EQ(file.Number("Font", "Size"), 12);
    // Text that is no number counts as 0; the default serves only missing or empty settings.
    EXPECT_EQ(file.Number("Font", "Name", 7), 0);
    EXPECT_EQ(file.Number("Font", "Empty", 7), 7);
    EXPECT_EQ(file.Number("Font", "Missing", 7), 7);
    EXPECT_EQ(IniFile("[a]\nb=99999999999").Number("a", "b"), 2147483647);
    EXPECT_EQ(file.Section("Font").size(), 3U);
    EXPECT_FALSE(file.Has("Colors", "; the title"));
}

TEST(IniFile, AChangeKeepsCommentsAndOrder) {
    IniFile file(kFile);
    file.Set("colors", "title", "red");
    // A new setting lands after the last one of its section, before the blank line.
    file.Set("Colors", "Line", "blue");
    file.Remove("Font", "size");
    file.Remove("Nowhere", "size");
    file.Set("New", "Key", "1");
    EXPECT_EQ(file.Content(),
              "; colours of the reports\r\n"
              "[Colors]\r\n"
              "; the title\r\n"
              "Title=red\r\n"
              "Line=blue\r\n"
              "\r\n"
              "[Font]\r\n"
              "Name=\" Arial \"\r\n"
              "Empty=\r\n"
              "no setting\r\n"
              "[New]\r\n"
              "Key=1\r\n");
}

TEST(IniFile, AnyValueReadsBackOrIsRefused) {
    IniFile file;
    for (const char* value : {"", " a ", "\"", "\"a\"", "'a'", "a=b", "[x]", ";x", "\ta"}) {
        file.Set("s", "k", value);
        EXPECT_EQ(IniFile(file.Content()).Text("s", "k"), value);
    }
    // A refused change must leave the content exactly as it was.
    const std::string before = file.Content();
    EXPECT_THROW(file.Set("s", "k", "a\r\nother=1"), RuntimeError);
    EXPECT_THROW(file.Set("s", "a=b", "1"), RuntimeError);
    EXPECT_THROW(file.Set("s", "[a]", "1"), RuntimeError);
    EXPECT_THROW(file.Set("s\n", "a", "1"), RuntimeError);
    EXPECT_EQ(file.Content(), before);
}

}  // namespace
}  // namespace zintra
