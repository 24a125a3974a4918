#include "core/station/plan_log.h"

#include <gtest/gtest.h>

#include "platform/error.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

const std::string kStamp = "\r\nDate: 03/14/2017  Time: 09:30:00\r\n";

struct PlanLogTest : ::testing::Test {
    TestFolder Work;
    TestFolder Program;
    RecordedMessages Planner;
    Files Disk{Program.Name(), Work.Name(), Planner};
    PlanLog Log{Disk, TestDate};

    std::string LogOf(const std::string& plan) {
        return Disk.TryRead(Work.Name() / "Backup" / "Log" / (plan + ".log")).value_or("none");
    }
};

TEST_F(PlanLogTest, EntriesWaitForADatedOneOrAPlan) {
    Log.WriteLog("lost");
    EXPECT_EQ(LogOf("Untitled"), "none");
    Log.WriteDatedLogEntry("begun");
    for (int mode = 0; mode <= 4; ++mode) Log.WriteLog("x", mode);
    EXPECT_EQ(LogOf("Untitled"), kStamp + "begun\r\n\r\n" + "x\r\n" + "x\r\n\r\n" + "\r\nx\r\n" +
                                     "\r\nx\r\n\r\n" + "\r\n");
}

TEST_F(PlanLogTest, EachPlanHasALogOfItsOwn) {
    Log.Follow("/plans/Miller.2017.zin");
    Log.WriteLog("first", 0);
    Log.Follow("/plans/Smith.zin");
    Log.WriteLog("second", 0);
    EXPECT_EQ(LogOf("Miller.2017"), "first\r\n");
    EXPECT_EQ(LogOf("Smith"), "second\r\n");
}

TEST_F(PlanLogTest, GatheredMessagesAreWrittenOnce) {
    Log.AppendMessage("one", 1);
    Log.AppendMessage("two", 1);
    Log.AppendMessage("too early", 5);  // there is no log yet: all stays gathered
    Log.AppendMessage("title", 4);
    const std::string entry = kStamp + "title\r\ntoo early\r\n\r\none\r\ntwo\r\n\r\n";
    EXPECT_EQ(LogOf("Untitled"), entry);

    Log.AppendMessage("three", 2);
    Log.AppendMessage("more", 5);
    EXPECT_EQ(LogOf("Untitled"), entry + "more\r\nthree\r\n\r\n");
}

TEST_F(PlanLogTest, ALogThatCannotBeWrittenIsMentionedOnce) {
    Disk.BeforeStep = [](FileStep step, const Path&) {
        if (step == FileStep::Write) throw RuntimeError(ErrorNumber::DiskFull, "Disk full");
    };
    Log.WriteDatedLogEntry("begun");
    Log.WriteLog("and on");
    EXPECT_EQ(Planner.Shown.size(), 1U);
}

}  // namespace
}  // namespace zintra
