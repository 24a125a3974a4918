/*
 * Checks the basic text helpers, then the readers and writers for comma-separated items and for
 * binary data. Program texts hold one byte per character, so many tests run through all 256 byte
 * values or use escapes for accented letters. Readers and writers work in sequence: items must be
 * read in the order, and by the kind, in which they were written.
 */
#include "platform/text.h"

#include <gtest/gtest.h>

#include "platform/bytes.h"
#include "platform/text_items.h"

namespace zintra {
namespace {

std::string AllCharacters() {
    std::string all;
    for (int c = 0; c < 256; ++c) all += static_cast<char>(c);
    return all;
}

TEST(Text, EveryCharacterSurvivesUtf8) {
    EXPECT_EQ(TextFromUtf8(Utf8FromText(AllCharacters())), AllCharacters());
    // Bytes from 0x80 to 0x9F stand for characters such as the euro sign, as in Windows-1252, and
    // not for the Unicode code points of the same number.
    EXPECT_EQ(Utf8FromText("Zo\xEB \x80 5 \x96 \x8Aime"), "Zoë € 5 – Šime");
}

// The first three are valid but have no single byte; the others are cut off, invalid, or longer
// than the shortest encoding.
TEST(Text, RefusesCharactersWithoutAPlace) {
    for (const char* utf8 :
         {"Łódź", "日本", "😀", "\xC3", "\xFF", "a\xE2\x82", "\xC0\xAF", "\xE0\x80\xAF"}) {
        EXPECT_FALSE(TextFromUtf8(utf8)) << utf8;
    }
}

// A plan may have any name, which windows show from the program's texts.
TEST(Text, ShowsEveryFileName) {
    for (const char* name : {"Łódź.zin", "Nguyễn Văn.zin", "日本 😀", "Zoë"}) {
        // Names that TextFromUtf8 refuses must still survive here, so the shown form carries such
        // characters in a way that Utf8FromText can undo.
        EXPECT_EQ(Utf8FromText(ShownFromUtf8(name)), name);
    }
    EXPECT_EQ(ShownFromUtf8("a\xFF"), "a?");
}

TEST(Text, ComparesAccentedLettersWithoutCase) {
    // The distance between the cases varies: 0xDC to 0xFC is 0x20, 0x8A to 0x9A is 0x10 and 0x9F
    // to 0xFF is 0x60, so setting one bit would not do.
    EXPECT_TRUE(SameText("M\xDCLLER \x8A\x9F", "m\xFCller \x9A\xFF"));
    EXPECT_FALSE(SameText("\xD7", "\xF7"));  // times and divided by are no letters
    EXPECT_FALSE(SameText("abc", "ab"));
    const std::string all = AllCharacters();
    // Fails if a letter changes in one direction without a matching way back.
    EXPECT_EQ(UpperCase(LowerCase(all)), UpperCase(all));
    EXPECT_EQ(LowerCase(UpperCase(all)), LowerCase(all));
}

// Positions count from 1, and the whole match must lie between start and limit. The last "abc"
// fills 9 to 11, so a limit of 10 leaves the one at 5. No match, or a start of 0, gives 0.
TEST(Text, FindsTheLastOccurrenceWithinALimit) {
    const struct {
        int Start, Limit, Position;
    } cases[] = {{1, 11, 9}, {1, 10, 5}, {1, 7, 5}, {1, 6, 1}, {2, 6, 0}, {1, 2, 0}, {0, 11, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(FindLastOccurrence(c.Start, c.Limit, "abc abc abc", "abc"), c.Position)
            << c.Start << ' ' << c.Limit;
    }
}

TEST(Text, SplitsReplacesAndStrips) {
    EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
    // Lines break at blanks, but a word longer than the width is cut: "anotherlongword" fills one
    // line with 10 characters and leaves 5.
    EXPECT_EQ(WrapText(" ten chars  and anotherlongword ", 10),
              (std::vector<std::string>{"ten chars", "and", "anotherlon", "gword"}));
    EXPECT_TRUE(WrapText("  ", 10).empty());
    // Inserted text is not searched again, or this would never end.
    EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(Replace("abc", "", "x"), "abc");
    // Only blanks are trimmed; the tab stays, and so does the blank behind it.
    EXPECT_EQ(Trim("  \ta b  "), "\ta b");
    EXPECT_EQ(StripLeadingDots("..Stock."), "Stock.");
    EXPECT_EQ(StripLeadingDots("..."), "");
}

TEST(TextItems, ReadsItemsAndLines) {
    // Commas and line ends both end an item, a doubled quote inside quotes stands for one, and the
    // 0x1A byte marks the end of the text.
    ItemReader reader(
        "\"Smith, J\" , 12.5,x y \r\n,-2.5\n\"say \"\"yes\"\"\"\r\nas, it \"stands\"\r\n7\x1A");
    EXPECT_EQ(reader.Item(), "Smith, J");
    EXPECT_EQ(reader.Number(), 12.5);
    EXPECT_EQ(reader.Item(), "x y");
    EXPECT_EQ(reader.Item(), "");
    EXPECT_EQ(reader.WholeNumber(), -2);
    EXPECT_EQ(reader.Item(), "say \"yes\"");
    // A line is taken as it stands, with its comma and quotes.
    EXPECT_EQ(reader.Line(), "as, it \"stands\"");
    EXPECT_EQ(reader.Item(), "7");
    EXPECT_TRUE(reader.AtEnd());
    EXPECT_THROW(reader.Item(), RuntimeError);
    // Whole numbers are limited to 16 signed bits.
    EXPECT_THROW(ItemReader("40000").WholeNumber(), RuntimeError);
    EXPECT_EQ(ItemReader("\"no end").Item(), "no end");
}

TEST(TextItems, ReadsBackWhatItWrote) {
    const std::string text = "a \"b\", c\r\n d ";
    ItemWriter writer;
    writer.Text(text).Number(0.1).Text("").EndLine().Line("x=1").Number(-1e20).EndLine();
    ItemReader reader(writer.Content());
    EXPECT_EQ(reader.Item(), text);
    EXPECT_EQ(reader.Number(), 0.1);
    EXPECT_EQ(reader.Item(), "");
    EXPECT_EQ(reader.Line(), "x=1");
    EXPECT_EQ(reader.Number(), -1e20);
    EXPECT_TRUE(reader.AtEnd());
}

TEST(Bytes, ReadsBackWhatItWroteAndRefusesDamage) {
    ByteWriter writer;
    writer.Int16(-2);
    writer.CountedString("");
    writer.CountedString("abc");
    writer.Double(0.1);
    EXPECT_THROW(writer.Int16(40000), RuntimeError);
    EXPECT_THROW(writer.CountedString(std::string(40000, 'x')), RuntimeError);
    // The two strings take a two-byte count plus their characters: 2 bytes when empty and 5 for
    // "abc".
    EXPECT_EQ(writer.Content().size(), 2U + 2 + 5 + 8) << "a refused value leaves nothing";

    ByteReader reader(writer.Content());
    EXPECT_EQ(reader.Int16(), -2);
    EXPECT_EQ(reader.CountedString(), "");
    EXPECT_EQ(reader.CountedString(), "abc");
    EXPECT_EQ(reader.Double(), 0.1);
    EXPECT_THROW(reader.Int16(), RuntimeError);
    using namespace std::string_view_literals;
    // The count is -1 if read as signed and 65535 if not; neither fits the two bytes that follow.
    EXPECT_THROW(ByteReader("\xFF\xFFzz"sv).CountedString(), RuntimeError);
    // The count promises 5 characters and only 3 follow.
    EXPECT_THROW(ByteReader("\x05\0abc"sv).CountedString(), RuntimeError);
}

}  // namespace
}  // namespace zintra
