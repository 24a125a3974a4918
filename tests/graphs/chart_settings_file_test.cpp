/*
 * Saves chart settings to an INI file, reads them back and checks what becomes of odd, damaged or
 * unwritable files. A value is looked up in the planner's file first, then in the office's file
 * beside the program, then among the shipped settings. Saving names the sections to write and
 * leaves the rest of the file as it is. Each case puts text on a disk of its own with Keep, goes
 * through ReadChartSettings or SaveChartSettings, and looks at the file again with Kept or
 * Problem.
 */
#include "graphs/chart_settings_file.h"

#include <gmock/gmock.h>

#include "platform/error.h"
#include "tests/support/mutator.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// TestDisk is a base and not a member, so Folder exists before File is made from it.
struct ChartSettingsOnDisk : TestDisk, testing::Test {
    Path File = Folder.Name() / "QVG50.INI";

    void Keep(std::string_view content) { Disk.ReplaceUnflushed(File, content); }
    // A file that isn't there gives "(none)", which tells it from an empty one.
    std::string Kept() { return Disk.TryRead(File).value_or("(none)"); }
    // Reads the file anew on each call, so it reports what is on the disk now and not what a case
    // holds in memory. An empty text means no problem.
    std::string Problem() { return ProblemOfChartSettings(Disk, ReadChartSettings(Disk)); }
};

TEST_F(ChartSettingsOnDisk, ReadBackAsSaved) {
    ChartSettings settings = ReadChartSettings(Disk);
    settings.SetOn("Bar Charts", "Legend", false);
    settings.SetOn("Bar Charts", "LFontBold", true);
    settings.SetNumber("Bar Charts", "TopRatio", 0.3);
    settings.SetNumber("Bar Charts", "Elevation", 42);
    settings.SetColor("Bar Charts", "TFontColor", 0x00FF0A);
    // Quotes, a semicolon, brackets, an equals sign and a space at the end all mean something in
    // an INI file or get trimmed there. The text has to come back unchanged all the same.
    settings.SetText("Bar Charts", "FNText", std::string(100, 'x') + " \"'; [a]=b\" ");
    settings.SetOn("Line Charts", "Legend", false);
    // Line Charts was changed too but isn't named here, so it must not reach the file.
    SaveChartSettings(Disk, settings, {"Bar Charts"});
    EXPECT_THAT(Kept(), HasSubstr("\r\nLegend=False\r\n"));
    EXPECT_THAT(Kept(), HasSubstr("\r\nTFontColor=&H00FF0A\r\n"));
    EXPECT_THAT(Kept(), testing::Not(HasSubstr("[Line Charts]")));

    const ChartSettings again = ReadChartSettings(Disk);
    // Compared as text, so that a value can't change its spelling on the way without being
    // noticed.
    for (const std::string& key : settings.Keys("Bar Charts")) {
        EXPECT_EQ(again.Text("Bar Charts", key), settings.Text("Bar Charts", key)) << key;
    }
    EXPECT_TRUE(again.IsOn("Bar Charts", "LFontBold"));
    EXPECT_EQ(again.Number("Bar Charts", "TopRatio"), 0.3);
    EXPECT_EQ(again.Color("Bar Charts", "TFontColor"), 0x00FF0AU);
    EXPECT_EQ(Problem(), "");

    // Restores one section only: the Legend of Line Charts stays off.
    settings.RestoreShipped("Bar Charts");
    EXPECT_TRUE(settings.IsOn("Bar Charts", "Legend"));
    EXPECT_FALSE(settings.IsOn("Line Charts", "Legend"));
}

TEST_F(ChartSettingsOnDisk, KeepWhatIsNotTheirs) {
    Keep(
        "; by hand\r\n[Pie Charts]\r\nElevation=33\r\nHeight=7\r\n\r\n[Other]\r\na = 1\r\n"
        "rubbish\r\n[Colors]\r\nColor1=green\r\n");
    // Nothing was changed, yet the section is filled up with its settings. Height is no setting of
    // this section, but its line stays where it was, and new lines follow it. Other sections keep
    // even their spaces and lines that mean nothing.
    SaveChartSettings(Disk, ReadChartSettings(Disk), {"Pie Charts"});
    EXPECT_THAT(Kept(), testing::StartsWith("; by hand\r\n[Pie Charts]\r\nElevation=33\r\n"
                                            "Height=7\r\n3D=-1\r\n"));
    EXPECT_THAT(Kept(), testing::EndsWith("\r\n\r\n[Other]\r\na = 1\r\nrubbish\r\n[Colors]\r\n"
                                          "Color1=green\r\n"));
}

TEST_F(ChartSettingsOnDisk, FollowTheOfficeWherePlannersHaveNone) {
    // A second folder stands for the program's, so the office's file and the planner's lie apart.
    const TestFolder program;
    Files office(program.Name(), Folder.Name(), Planner);
    // This program folder starts empty, so the shipped settings have to be copied into it. The 50
    // at the end comes from them.
    office.ReplaceUnflushed(program.Name() / ShippedChartSettingsFile,
                            Disk.ReadProgramFile(ShippedChartSettingsFile));
    office.ReplaceUnflushed(program.Name() / "qvg50.ini",
                            "[Pie Charts]\r\nElevation=61\r\nThickness=7\r\nLegend=True\r\n");
    Keep("[Pie Charts]\r\nElevation=33\r\nThickness=thin\r\n");
    ChartSettings settings = ReadChartSettings(office);
    EXPECT_EQ(settings.Number("Pie Charts", "Elevation"), 33);
    // The planner's "thin" is no number and counts as 0. It still hides the office's 7, since the
    // planner's file has the key.
    EXPECT_EQ(settings.Number("Pie Charts", "Thickness"), 0);
    EXPECT_TRUE(settings.IsOn("Pie Charts", "Legend"));
    // Goes back to the shipped 50, not to the office's 61.
    settings.RestoreShipped("Pie Charts");
    EXPECT_EQ(settings.Number("Pie Charts", "Elevation"), 50);
}

// As people and older versions wrote them.
TEST_F(ChartSettingsOnDisk, ReadColorsAndNumbersAsFarAsTheyGo) {
    // Numbers are read up to the first character that doesn't fit, so "40 degrees" is 40 and "5.9"
    // is 5 here. Colors are read in pairs from the left: &H0A1 is 0A, then 1, then nothing, which
    // makes 0A0100.
    Keep(
        "[Area Charts]\r\nElevation=40 degrees\r\nRotation=\r\nSmooth=much\r\nWHRatio=5.9\r\n"
        "LgFrameColor=\r\nTFrameColor=&H0A1\r\nGrFrameColor=&HFF\r\nLegend=0\r\n");
    const ChartSettings settings = ReadChartSettings(Disk);
    EXPECT_EQ(Problem(), "");
    EXPECT_EQ(settings.Number("Area Charts", "Elevation"), 40);
    EXPECT_EQ(settings.Number("Area Charts", "Rotation"), 0);
    EXPECT_EQ(settings.Number("Area Charts", "Smooth"), 0);
    EXPECT_EQ(settings.Number("Area Charts", "WHRatio"), 5);
    EXPECT_EQ(settings.Color("Area Charts", "LgFrameColor"), 0U);
    EXPECT_EQ(settings.Color("Area Charts", "TFrameColor"), 0x0A0100U);
    EXPECT_EQ(settings.Color("Area Charts", "GrFrameColor"), 0xFF0000U);
    EXPECT_FALSE(settings.IsOn("Area Charts", "Legend"));
}

TEST_F(ChartSettingsOnDisk, SayWhatCannotBeRead) {
    Keep(
        "[Pie Charts]\r\nLegend=\r\nLabels=yes\r\nElevation=123456789\r\n"
        "[Step Charts]\r\nLegend=perhaps\r\n");
    EXPECT_THAT(ReadChartSettings(Disk).Unreadable(),
                testing::UnorderedElementsAre("Pie Charts, Legend", "Pie Charts, Labels",
                                              "Pie Charts, Elevation", "Step Charts, Legend"));
    EXPECT_THAT(Problem(), HasSubstr("\r\nPie Charts, Elevation\r\n"));
    // The text is in two pieces because E is a hex digit and would otherwise be read as part of
    // \x7f.
    Keep(
        "\x7f"
        "ELF\0\1\2");
    EXPECT_THAT(Problem(), HasSubstr("holds no chart settings"));
    // The length is given because a plain literal would end at the zero character in the middle.
    Keep(std::string_view("[Pie Charts]\nFNText=a\0b\n", 25));
    EXPECT_THAT(ReadChartSettings(Disk).Unreadable(), ElementsAre("Pie Charts, FNText"));
    Keep("[Polar Charts]\r\nLgFrameStyle=9\r\nLgPosition=-3\r\n");  // no choices of their lists
    EXPECT_EQ(ReadChartSettings(Disk).Number("Polar Charts", "LgFrameStyle"), 4);
    EXPECT_EQ(ReadChartSettings(Disk).Number("Polar Charts", "LgPosition"), 0);
    Keep("[Font]\r\nGraphfont=Courier New\r\n");  // from an older version
    EXPECT_EQ(Problem(), "");
    // Having no file at all is no problem, as the other settings still apply.
    Disk.Delete(File);
    EXPECT_EQ(Problem(), "");
}

TEST_F(ChartSettingsOnDisk, StayWholeWhenTheyCannotBeWritten) {
    const std::string content = "[Pie Charts]\r\nElevation=33\r\n";
    Keep(content);
    const ChartSettings settings = ReadChartSettings(Disk);
    // Saving reads the old file, writes and renames. Whichever of these fails, the old content has
    // to remain.
    for (const FileStep failing : {FileStep::Read, FileStep::Write, FileStep::Rename}) {
        Disk.BeforeStep = [&](FileStep step, const Path& path) {
            if (step == failing && path.filename() == "QVG50.INI") {
                throw RuntimeError(ErrorNumber::FileAccess, "No");
            }
        };
        EXPECT_THROW(SaveChartSettings(Disk, settings, {"Pie Charts"}), RuntimeError);
        if (failing == FileStep::Read) {
            EXPECT_THAT(Problem(), HasSubstr("can't be read"));
        }
        // The hook has to go before Kept reads the file, or a failing Read would hit the check
        // itself.
        Disk.BeforeStep = nullptr;
        EXPECT_EQ(Kept(), content);
    }
    EXPECT_THAT(Planner.Shown, IsEmpty());
}

TEST_F(ChartSettingsOnDisk, SurviveAnyDamage) {
    ChartSettings settings = ReadChartSettings(Disk);
    SaveChartSettings(Disk, settings, {"Pie Charts", "Colors", "Polar Charts"});
    const std::string whole = Kept();
    Mutator mutator(23);
    for (int i = 0; i < 60; ++i) {
        // Damages the whole text each time, so the damage doesn't add up over the rounds.
        Keep(mutator.Damage(whole));
        settings = ReadChartSettings(Disk);
        // The answer doesn't matter here, only that asking neither throws nor crashes.
        Problem();
        settings.SetNumber("Pie Charts", "Elevation", 33);
        SaveChartSettings(Disk, settings, {"Pie Charts"});
        EXPECT_EQ(ReadChartSettings(Disk).Number("Pie Charts", "Elevation"), 33) << Kept();
    }
}

TEST_F(ChartSettingsOnDisk, RefuseWhatIsNoValue) {
    ChartSettings settings = ReadChartSettings(Disk);
    EXPECT_THROW(settings.SetText("Pie Charts", "Elevation", "steep"), RuntimeError);
    EXPECT_THROW(settings.SetText("Pie Charts", "Height", "1"), RuntimeError);
    // A line break in a value would start a new section in the file.
    EXPECT_THROW(settings.SetText("Pie Charts", "FNText", "a\r\n[Bar Charts]"), RuntimeError);
    // A refused value leaves the old one in place.
    EXPECT_EQ(settings.Number("Pie Charts", "Elevation"), 50);
}

}  // namespace
}  // namespace zintra
