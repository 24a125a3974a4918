/*
 * Checks the packed form of a set of table files and the choice of the set a program works with.
 * The first test packs a set, reads it back and then damages the text in many ways. The others
 * place packed sets in a work folder beside the tables shipped in a program folder, and look at
 * which content a newly built Files object returns.
 */
#include "platform/table_set.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/error.h"
#include "tests/support/mutator.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// Gives every file of the set the same content, so a test can tell from any one file which set was
// used.
TableSet SetOf(const TableIssue& issue, const std::string& content) {
    TableSet set;
    set.Issue = issue;
    for (const std::string_view name : TableSet::FileNames())
        set.Files[std::string(name)] = content;
    return set;
}

// The stream is a temporary that closes at the end of the statement, so the content is on disk
// before the next read.
void Write(const Path& file, const std::string& content) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
}

// What refuses the text, or "" when it is taken.
std::string ProblemOf(const std::string& packed) {
    try {
        TableSet::Read(packed);
        return "";
    } catch (const RuntimeError& error) {
        // Damage must be reported under this one error number; another number fails the test even
        // where the caller ignores the text.
        EXPECT_EQ(error.Number(), ErrorNumber::BadFileContent);
        return error.what();
    }
}

TEST(TableSetTest, TakesWholeSetsOnly) {
    // The content holds a line "end" and a NUL, so a reader that looked for an end mark instead of
    // counting 8 bytes would stop too early.
    const TableSet set = SetOf({2018, 2}, std::string("a\nend\n\0b", 8));
    const std::string packed = set.Packed();
    const TableSet read = TableSet::Read(packed);
    EXPECT_EQ(read.Issue, set.Issue);
    EXPECT_EQ(read.Files, set.Files);
    for (std::size_t length = 0; length < packed.size(); ++length) {
        EXPECT_NE(ProblemOf(packed.substr(0, length)), "") << length;
    }
    const struct {
        const char* Text;
        const char* Instead;
        const char* Problem;
    } changes[] = {
        {"ZinQV tables 1", "ZinQV tables 2", "another version of the program"},
        {"ZinQV tables 1", "ZinQV tables x", "no number"},
        {"2018 2", "0 2", "no year"},
        {"LAW.QVN", "../LAW.QVN", "holds something else"},
        {"LAW.QVN", "HELP.QVN", "holds something else"},
        {"LAW.QVN", "EST.LIV", "twice"},
        {"LAW.QVN 8", "LAW.QVN 99999999", "cut short"},
        {"LAW.QVN 8", "LAW.QVN -8", "no number"},
    };
    for (const auto& change : changes) {
        std::string changed = packed;
        // Changes the first occurrence only. Renaming LAW.QVN to EST.LIV therefore makes a second
        // EST.LIV, and the larger length asks for more bytes than follow.
        changed.replace(changed.find(change.Text), std::string(change.Text).size(), change.Instead);
        EXPECT_NE(ProblemOf(changed).find(change.Problem), std::string::npos)
            << change.Instead << ": " << ProblemOf(changed);
    }
    EXPECT_NE(ProblemOf(packed + "x"), "");
    Mutator damages(7);
    // The text returned is ignored, as the point is that nothing but a RuntimeError comes out.
    for (int i = 0; i < 2000; ++i) ProblemOf(damages.Damage(packed, 40));
}

// Sets up shipped tables of issue 2017/1. HELP.QVN does not belong to a table set, so it must come
// from the program folder whichever set is in use.
class StoredTablesTest : public testing::Test {
  protected:
    StoredTablesTest() {
        Write(Program.Name() / "TABLES.QVN", TableHeader({2017, 1}));
        Write(Program.Name() / "LAW.QVN", "shipped");
        Write(Program.Name() / "HELP.QVN", "help");
    }
    void Store(const TableIssue& issue, const std::string& packed) {
        Write(TablesFolder(Work.Name()) / TableFileName(issue), packed);
    }
    // The law that a program reads which starts now.
    std::string Law() {
        // The choice is made when Files is built, so a new object stands for a program start.
        Files disk(Program.Name(), Work.Name(), Planner);
        Refused = disk.RefusedTables();
        EXPECT_EQ(disk.ReadProgramFile("HELP.QVN"), "help");
        return disk.ReadProgramFile("LAW.QVN");
    }

    TestFolder Program, Work;
    RecordedMessages Planner;
    std::string Refused;
};

TEST_F(StoredTablesTest, AProgramStartsWithTheNewestWholeSet) {
    EXPECT_EQ(Law(), "shipped");
    Store({2016, 9}, SetOf({2016, 9}, "2016").Packed());
    // The stored set is older than the shipped 2017/1 and is passed over.
    EXPECT_EQ(Law(), "shipped");
    Store({2018, 2}, SetOf({2018, 2}, "second").Packed());
    // Written after the second issue, so the issue decides and not the order of writing.
    Store({2018, 1}, SetOf({2018, 1}, "first").Packed());
    EXPECT_EQ(Law(), "second");
    EXPECT_EQ(Refused, "");
    // Issue 10 is newer than issue 2, though as text it would sort before it. The set is cut
    // short, so the program falls back to 2018/2 and reports the refusal.
    Store({2018, 10}, SetOf({2018, 10}, "damaged").Packed().substr(0, 100));
    EXPECT_EQ(Law(), "second");
    EXPECT_NE(Refused.find("cut short"), std::string::npos) << Refused;
    Store({2019, 1}, "ZinQV tables 2 2019 1\n");
    EXPECT_EQ(Law(), "second");
    EXPECT_NE(Refused.find("another version"), std::string::npos) << Refused;
}

TEST_F(StoredTablesTest, ARunningProgramKeepsItsSet) {
    Store({2018, 1}, SetOf({2018, 1}, "2018").Packed());
    Files running(Program.Name(), Work.Name(), Planner);
    Store({2019, 1}, SetOf({2019, 1}, "2019").Packed());
    // Neither file below was read before this removal, so the whole set must have been taken in at
    // the start.
    std::filesystem::remove(TablesFolder(Work.Name()) / TableFileName({2018, 1}));
    EXPECT_EQ(running.ReadProgramFile("LAW.QVN"), "2018");
    EXPECT_EQ(running.ReadProgramFile("INDEX.QVN"), "2018");
    EXPECT_EQ(running.Tables().Year, 2018);
    EXPECT_EQ(Law(), "2019");
}

}  // namespace
}  // namespace zintra
