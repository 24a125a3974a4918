/*
 * Checks the working copies that a station keeps of the shipped files, and what becomes of a copy
 * that is missing, empty or damaged. Constructing StationFiles makes the copies in a temporary
 * folder, and Read parses one with the reader it is given, giving way to the shipped file if that
 * reader refuses it. The tests spoil copies directly through Disk, then compare what is read and
 * count the messages that Planner recorded. The last test needs no files and builds a report
 * catalog from graph assignments alone.
 */
#include "core/station/station_files.h"

#include <gtest/gtest.h>

#include "core/asset_format.h"
#include "core/station/graph_assignment.h"
#include "core/station/printer_definition.h"
#include "core/station/report_catalog.h"
#include "platform/ini_file.h"
#include "platform/text.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// Members are built in the order they stand: Disk needs the folder and the recorder, Copies needs
// Disk. Constructing Copies has already made the copies when a test body begins.
struct StationFilesTest : ::testing::Test {
    TestFolder Work;
    RecordedMessages Planner;
    Files Disk{ZINQV_PROGRAM_FOLDER, Work.Name(), Planner};
    StationFiles Copies{Disk, "99998"};

    std::string CopyOf(const StationFile& file) { return Disk.Read(Copies.PathOf(file)); }
    void Damage(const StationFile& file, std::string_view content) {
        Disk.Replace(Copies.PathOf(file), content);
    }
};

TEST_F(StationFilesTest, MissingCopiesAreMadeAndOthersKept) {
    EXPECT_EQ(CopyOf(PrinterFile), Disk.ReadProgramFile("QUORPDS.QVN"));
    EXPECT_EQ(CopyOf(GraphAssignmentFile), Disk.ReadProgramFile("GraphKT7.FMT"));
    EXPECT_EQ(CopyOf(AssetFormatFile), Disk.ReadProgramFile("AssetKT9.FMT"));
    const IniFile colours(CopyOf(ReportColourFile));
    // The colour file holds its own path, so it can't be compared whole with a shipped file as the
    // three above are.
    EXPECT_EQ(colours.Text("Report Name", "RptName"), Copies.PathOf(ReportColourFile).string());
    EXPECT_EQ(colours.Text("No Format", "NoDouble"), "False");
    EXPECT_EQ(colours.Text("KT111", "ColHeaderFontColor"), "&H4B2814");

    Damage(ReportColourFile, "[Report Name]\r\nRptName=mine.rpt\r\n");
    StationFiles(Disk, "99998");
    EXPECT_EQ(CopyOf(ReportColourFile), "[Report Name]\r\nRptName=mine.rpt\r\n");

    Damage(PrinterFile, "");  // as a crash can leave a copy that was just made
    StationFiles(Disk, "99998");
    EXPECT_EQ(CopyOf(PrinterFile), Disk.ReadProgramFile("QUORPDS.QVN"));
}

TEST_F(StationFilesTest, ADamagedCopyGivesWayToTheShippedFile) {
    const auto shipped = ReadGraphAssignments(Disk.ReadProgramFile("GraphKT7.FMT"));
    // One row fewer than TreeGraphCount: rows that are all well formed are still refused if one is
    // missing.
    const std::string short13 =
        WriteGraphAssignments({shipped.begin(), shipped.begin() + TreeGraphCount - 1});
    for (const std::string& damaged : {std::string(), short13, short13 + "014,Mine,3,0,0,0\r\n"}) {
        Planner.Shown.clear();
        Damage(GraphAssignmentFile, damaged);
        EXPECT_EQ(Copies.Read(GraphAssignmentFile, ReadGraphAssignments), shipped);
        // One message for two reads shows that the second found nothing left to repair. The .OLD
        // file must still hold the damaged text after it.
        EXPECT_EQ(Copies.Read(GraphAssignmentFile, ReadGraphAssignments), shipped);
        EXPECT_EQ(Planner.Shown.size(), 1U) << damaged;
        EXPECT_EQ(Disk.Read(Work.Name() / "99998KT7.OLD"), damaged);
    }
}

TEST_F(StationFilesTest, TheChosenPrinterIsInForce) {
    PrinterDefinition draft;
    draft.Name = "Draft, \"fast\"";
    draft.LeftMargin = 0.1;
    draft.Orientation = 0;
    draft.Fonts[4] = {"Georgia", 7, 0, 1, 1};
    const std::vector<PrinterDefinition> printers{PrinterDefinition(), draft};
    Damage(PrinterFile, WritePrinterDefinitions(printers));
    // Positions count from 1, so 1 picks printers[0] and 2 picks printers[1]. Both 0 and 3 lie
    // outside the list and quietly give the first printer.
    for (const auto& [position, expected] :
         {std::pair{0, 0}, std::pair{1, 0}, std::pair{2, 1}, std::pair{3, 0}}) {
        EXPECT_EQ(LoadPrinterConfig(Copies, Planner, position), printers[expected]) << position;
    }
    EXPECT_TRUE(Planner.Shown.empty());
}

TEST_F(StationFilesTest, ADamagedPrinterFileDoesNotStopTheStart) {
    const auto shipped = ReadPrinterDefinitions(Disk.ReadProgramFile("QUORPDS.QVN"));
    ASSERT_FALSE(shipped.empty());
    const std::string whole = WritePrinterDefinitions(shipped);
    // Taking this line out or doubling it moves the values behind it by one place, which the
    // reader has to notice.
    const std::string line = std::to_string(shipped.front().LinesLandscape) + "\r\n";
    for (const std::string& damaged :
         {std::string("?"), whole.substr(0, whole.size() / 3), "1\r\n" + whole,
          Replace(whole, line, ""), Replace(whole, line, line + line)}) {
        Planner.Shown.clear();
        Damage(PrinterFile, damaged);
        EXPECT_EQ(LoadPrinterConfig(Copies, Planner, 1), shipped.front()) << damaged;
        EXPECT_EQ(Planner.Shown.size(), 1U) << damaged;
    }
}

TEST_F(StationFilesTest, WithoutAnyPrinterFileTheDefaultConfigurationHolds) {
    TestFolder empty, work;
    Files disk{empty.Name(), work.Name(), Planner};
    StationFiles copies(disk, "99998");
    EXPECT_EQ(LoadPrinterConfig(copies, Planner, 1), PrinterDefinition());
    EXPECT_TRUE(Planner.Said("Printer configuration file could not be found."));
}

TEST_F(StationFilesTest, AssetCategoriesFindTheirPlanStrings) {
    std::string content;
    for (int i = 0; i < 7; ++i) content += "label,x,x,target\r\n";
    // Each of these 13 rows fills three strings: row k gives its fourth field to 7 + k, its second
    // to 20 + k and its third to 33 + k. With the 7 rows before and 3 after, that makes 49
    // strings. The quoted comma must not shift the fields.
    for (int i = 0; i < 13; ++i) content += "\"a, b\",name,group,own target\r\n";
    content += "label,46\r\nlabel,47\r\nlabel,48\r\n";
    const AssetFormat strings = ReadAssetFormat(content);
    for (const auto& [first, last, text] :
         {std::tuple{0, 6, "target"}, std::tuple{7, 19, "own target"}, std::tuple{20, 32, "name"},
          std::tuple{33, 45, "group"}, std::tuple{46, 46, "46"}, std::tuple{48, 48, "48"}}) {
        EXPECT_EQ(strings[first], text);
        EXPECT_EQ(strings[last], text);
    }

    const AssetFormat shipped = Copies.Read(AssetFormatFile, ReadAssetFormat);
    EXPECT_EQ(shipped[19], "0.00");
    EXPECT_EQ(shipped[20], "");
    EXPECT_EQ(shipped[48], "0");
    EXPECT_TRUE(Planner.Shown.empty());
}

TEST(ReportCatalogTest, TheLastTreeGraphsAreNamedAfterTheirCharts) {
    std::vector<GraphAssignment> graphs(TreeGraphCount);
    graphs[11].ChartName = "Debts";
    graphs[13].ChartName = "Savings";
    const ReportCatalog catalog(graphs);
    const auto& entries = catalog.Entries();
    // The entries from here on belong to graphs[11], graphs[12] and graphs[13]. The one without a
    // chart keeps its place under an empty name, and Number counts from 1.
    constexpr std::size_t kFirst = ReportCatalog::FirstAssignedGraphEntry;
    EXPECT_EQ(entries[kFirst].Name, "Debts");
    EXPECT_EQ(entries[kFirst + 1].Name, "");
    EXPECT_EQ(entries[kFirst + 2].Name, "Savings");
    EXPECT_EQ(entries[kFirst + 2].Number, 14);
    EXPECT_EQ(entries[8].Level, 2);
    EXPECT_FALSE(entries[8].Leaf);
    // Letters name the first twelve reports by their place.
    std::vector<std::string> reports;
    for (const ReportCatalogEntry& entry : entries) {
        // Headings are passed over, so index 6 is the seventh report, whatever headings stand
        // between.
        if (entry.Leaf && reports.size() < 12) reports.push_back(entry.Name);
    }
    EXPECT_EQ(reports[6], "Financial Independence");
    EXPECT_EQ(reports[11], "Asset Distribution Summary");
}

}  // namespace
}  // namespace zintra
