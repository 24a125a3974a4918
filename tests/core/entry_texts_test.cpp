#include "core/entry_texts.h"

#include <gtest/gtest.h>

namespace zintra {
namespace {

struct Entry {
    int First;
    int Last;
    std::string Text;
};

EntryTexts Texts(const std::vector<Entry>& entries) {
    EntryTexts texts;
    for (const Entry& entry : entries) {
        for (int index = entry.First; index <= entry.Last; ++index) texts[index] = entry.Text;
    }
    return texts;
}

TEST(EntryTexts, PackAsRunsOfEqualTextsAndReadBack) {
    const struct {
        std::vector<Entry> Entries;
        std::string Packed;
    } cases[] = {
        {{}, ""},
        {{{-3, 100, "5"}},
         "\x68"
         "5"},
        {{{-3, 49, "5"}},
         "\x35"
         "5"},
        {{{50, 100, "7"}},
         "\x35\x7F\x33"
         "7"},
        {{{-3, -3, "Title"}}, "\x01Title"},
        {{{0, 0, "5"}},
         "\x03\x7F\x01"
         "5"},
        {{{1, 1, "a"}, {2, 2, "A"}, {4, 5, ">3"}},
         "\x04\x7F\x01"
         "a\x7F\x01"
         "A\x7F\x01\x7F\x02>3"},
    };
    for (const auto& [entries, packed] : cases) {
        const EntryTexts texts = Texts(entries);
        EXPECT_EQ(PackEntryTexts(texts), packed);
        EntryTexts read = Texts({{-3, 100, "left over"}});
        UnpackEntryTexts(packed, read);
        EXPECT_EQ(read, texts);
        for (int index = EntryTexts::First; index <= EntryTexts::Last; ++index) {
            EXPECT_EQ(GetEntryText(packed, index), texts[index]) << index;
        }
    }
}

// It would end the text and turn what follows into another year's entry.
TEST(EntryTexts, LeaveOutTheCharacterThatSeparatesRuns) {
    EXPECT_EQ(PackEntryTexts(Texts({{0, 0,
                                     "1\x7F"
                                     "2"},
                                    {1, 1, "12"}})),
              "\x03\x7F\x02"
              "12");
    std::string packed;
    SetFirstEntryText("Sav\x7Fings", packed);
    EXPECT_EQ(packed, "\x01Savings");
}

TEST(EntryTexts, ANewTitleLeavesTheOtherEntries) {
    std::string packed = PackEntryTexts(Texts({{-3, 1, "5"}}));
    SetFirstEntryText("House", packed);
    EXPECT_EQ(packed,
              "\x01House\x7F\x04"
              "5");
    EXPECT_EQ(GetShortText(packed), "House");
    SetFirstEntryText("5", packed);
    EXPECT_EQ(packed,
              "\x05"
              "5");
    SetFirstEntryText("A title of more than nineteen characters", packed);
    EXPECT_EQ(GetShortText(packed), "A title of more tha");
    SetFirstEntryText("", packed = "\x01House");
    EXPECT_EQ(packed, "");
}

TEST(EntryTexts, ReferencesCountInEntriesOnly) {
    EXPECT_FALSE(HoldReferences(PackEntryTexts(Texts({{-3, -1, "Flat #5?"}, {0, 9, "100"}}))));
    for (const char* entry : {"100+?26", "#57:12", "\\ 2030 57:12"}) {
        EXPECT_TRUE(HoldReferences(PackEntryTexts(Texts({{7, 7, entry}})))) << entry;
    }
    // 35 equal entries: the length of the run is the character "#" itself.
    EXPECT_FALSE(HoldReferences(PackEntryTexts(Texts({{0, 34, "1"}}))));
}

// An amount for one year keeps what goes on underneath, also when its neighbours don't tell.
TEST(EntryTexts, KeepWhatAnEntryForOneYearCovers) {
    const struct {
        std::string OneYear;
        std::string Covers;
        std::string After;
    } cases[] = {
        {"$9", "5", "5"}, {"$9", "6", "6"}, {"$9", "6", "7"}, {"$9", "6", "5"}, {"", "6", "7"}};
    for (const auto& [oneYear, covers, after] : cases) {
        EntryTexts texts = Texts({{1, 1, "5"}, {2, 2, covers}, {3, 3, after}});
        texts.EnterForOneYear(2, oneYear);
        EntryTexts read;
        UnpackEntryTexts(PackEntryTexts(texts), read);
        EXPECT_EQ(read[2], oneYear);
        ASSERT_NE(read.Lasting(2), nullptr) << covers << " before " << after;
        EXPECT_EQ(*read.Lasting(2), covers) << covers << " before " << after;
    }
}

// Packed texts come from files too.
TEST(EntryTexts, DamagedTextsAreReadWithoutHarm) {
    for (const std::string packed : {"\x7F", "\x7F\x7F\x7F", "\xFFx\x7F\xFFy", "\x01",
                                     "\x68"
                                     "a\x7F\x68"
                                     "b"}) {
        EntryTexts texts;
        UnpackEntryTexts(packed, texts);
        for (int index = EntryTexts::First; index <= EntryTexts::Last; ++index) {
            EXPECT_EQ(GetEntryText(packed, index), texts[index]);
        }
    }
}

}  // namespace
}  // namespace zintra
