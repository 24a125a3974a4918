/*
 * Starts a whole Station on the shipped files and on damaged ones, and checks what a new plan
 * takes from it. The damage test works on its own copy of the program folder, spoils one table at
 * a time and expects an error that names it. The other tests inspect a TestStation and its
 * recorded messages.
 */
#include "core/station/station.h"

#include <gtest/gtest.h>

#include "core/plan_document.h"
#include "platform/error.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

TEST(StationTest, AFirstStartAsksNothing) {
    const TestStation station;
    EXPECT_TRUE(station.Planner.Shown.empty());
    EXPECT_EQ(station.Reports.Entries()[35].Name, "Assets and Debts");
    EXPECT_EQ(station.CurrentPrinter.Name, "Portrait");
}

TEST(StationTest, AMissingOrDamagedTableIsNamed) {
    const TestFolder program, work;
    std::filesystem::copy(ZINQV_PROGRAM_FOLDER, program.Name(),
                          std::filesystem::copy_options::recursive);
    RecordedMessages planner;
    Files disk(program.Name(), work.Name(), planner);
    for (const char* name :
         {"X1.dat", "X11A.QVN", "X11B.QVN", "X11C.QVN", "INDEX.QVN", "LAW.QVN", "WIND.QVN",
          "WINDs.QVN", "SCRIPT.QVN", "KTLIFEXP.QVN", "KT42.QVN", "KT42B.QVN", "TABLES.QVN"}) {
        const std::string whole = disk.ReadProgramFile(name);
        // Both objects are built anew on each call, so each attempt is a full start. A start that
        // succeeds returns false, as does an error that doesn't name this file.
        const auto startFails = [&] {
            try {
                Files atStart(program.Name(), work.Name(), planner);
                const Station station(atStart, TestDate);
            } catch (const RuntimeError& error) {
                return std::string(error.what()).find(name) != std::string::npos;
            }
            return false;
        };
        disk.Replace(program.Name() / name, whole.substr(0, whole.size() / 2));
        EXPECT_TRUE(startFails()) << name << " cut short";
        disk.Delete(program.Name() / name);
        EXPECT_TRUE(startFails()) << name << " missing";
        // Put back before the next round, or this table's error would hide the next one's.
        disk.Replace(program.Name() / name, whole);
    }
}

TEST(StationTest, ANewPlanStartsWithTheStationsAssetCategories) {
    TestStation station;
    PlanDocument document(station);
    EXPECT_EQ(document.Open().PlanStrings[7], "0.00");
    document.NewPlan();
    EXPECT_EQ(document.Open().PlanStrings[7], "0.00");
}

}  // namespace
}  // namespace zintra
