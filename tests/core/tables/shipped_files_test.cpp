// The readers of the tables that ship with the program, on the files that the build made and on
// damaged copies of them.
#include <gmock/gmock.h>

#include <functional>

#include "core/line.h"
#include "core/tables/asset_class.h"
#include "core/tables/help_strings.h"
#include "core/tables/index_series.h"
#include "core/tables/set_types.h"
#include "core/tables/state_dictionary.h"
#include "core/tables/window_layouts.h"
#include "tests/support/program_file.h"

namespace zintra {
namespace {

SetTypeTables ShippedTables() {
    return {ProgramFile("X1.dat"), ProgramFile("X11A.QVN"), ProgramFile("X11B.QVN"),
            ProgramFile("X11C.QVN")};
}

struct ShippedFile {
    std::string Name;
    // The words that follow "The " in the error, so that a refusal tells which file was at fault.
    std::string Kind;
    // Runs the reader on the content and drops the result, since only an error matters here.
    std::function<void(const std::string&)> Read;
};

// Built once, on the first call. SetTypeTables needs four files at a time, so each of its four
// entries puts the content under test in one place and shipped files in the others; a refusal must
// then name the one that was changed.
const std::vector<ShippedFile>& ShippedFiles() {
    static const std::vector<ShippedFile> files{
        {"X1.dat", "file of line names",
         [](const std::string& content) {
             SetTypeTables(content, ProgramFile("X11A.QVN"), ProgramFile("X11B.QVN"),
                           ProgramFile("X11C.QVN"));
         }},
        {"X11A.QVN", "set-type file",
         [](const std::string& content) {
             SetTypeTables(ProgramFile("X1.dat"), content, ProgramFile("X11B.QVN"),
                           ProgramFile("X11C.QVN"));
         }},
        {"X11B.QVN", "slot format file",
         [](const std::string& content) {
             SetTypeTables(ProgramFile("X1.dat"), ProgramFile("X11A.QVN"), content,
                           ProgramFile("X11C.QVN"));
         }},
        {"X11C.QVN", "item format file",
         [](const std::string& content) {
             SetTypeTables(ProgramFile("X1.dat"), ProgramFile("X11A.QVN"), ProgramFile("X11B.QVN"),
                           content);
         }},
        {"INDEX.QVN", "index series file", [](const std::string& content) { IndexTable{content}; }},
        {"WIND.QVN", "input window file",
         [](const std::string& content) { WindowLayouts(content, 30); }},
        {"WINDs.QVN", "short input window file",
         [](const std::string& content) { WindowLayouts(content, 13); }},
        {"SCRIPT.QVN", "state and script dictionary",
         [](const std::string& content) {
             // Two readers share this file, and it counts as refused as soon as one of them
             // throws. The braces are needed: with round brackets the line would declare a
             // variable named content.
             StateDictionary{content};
             UsualAssetClasses{content};
         }},
        {"HELP.QVN", "help text file", [](const std::string& content) { HelpStrings{content}; }},
    };
    return files;
}

TEST(ShippedFiles, AnyThatEndsTooEarlyIsRefusedByItsKind) {
    for (const ShippedFile& file : ShippedFiles()) {
        const std::string content = ProgramFile(file.Name);
        // The whole file has to be readable, or the refusals below would prove nothing.
        EXPECT_NO_THROW(file.Read(content)) << file.Name;
        for (std::size_t part = 0; part < 40; ++part) {
            try {
                // Cuts run from 0/40 to 39/40 of the size, so from an empty file to one that lacks
                // its last fortieth. Getting past this line means that a cut went unnoticed.
                file.Read(content.substr(0, content.size() * part / 40));
                ADD_FAILURE() << file.Name << " was read up to part " << part;
            } catch (const RuntimeError& error) {
                EXPECT_EQ(error.Number(), ErrorNumber::BadFileContent);
                EXPECT_THAT(error.what(), testing::HasSubstr("The " + file.Kind));
            }
        }
    }
}

// A wrong byte may go unnoticed in a caption, but never ends in anything but the one error.
TEST(ShippedFiles, WrongBytesAreReadOrRefused) {
    for (const ShippedFile& file : ShippedFiles()) {
        std::string content = ProgramFile(file.Name);
        int refused = 0;
        // The step grows with the file: 10000 bytes give 25 * 2 + 1 = 51, or about 200 places,
        // while a file under 400 bytes is tried at each byte. As the step is odd, it falls on low
        // and high bytes of two-, four- and eight-byte numbers alike.
        for (std::size_t i = 0; i < content.size(); i += content.size() / 400 * 2 + 1) {
            // In the top byte of a signed number, 0xFF makes it negative and 0x7F makes it very
            // large.
            for (const char wrong : {'\xFF', '\x7F'}) {
                const char right = std::exchange(content[i], wrong);
                try {
                    file.Read(content);
                } catch (const RuntimeError& error) {
                    EXPECT_EQ(error.Number(), ErrorNumber::BadFileContent);
                    ++refused;
                }
                // Put back, so that just one byte is wrong at a time.
                content[i] = right;
            }
        }
        // Text can take nearly any byte, so these two files may pass without a refusal. The others
        // have to refuse at least once, which shows that their numbers are checked.
        const bool isNearlyAllText = file.Name == "X1.dat" || file.Name == "SCRIPT.QVN";
        EXPECT_TRUE(refused > 0 || isNearlyAllText) << file.Name;
    }
}

TEST(SetTypeTables, HoldNamesAndFormatsByTheirNumbers) {
    const SetTypeTables tables = ShippedTables();
    EXPECT_EQ(tables.LineNames[Line::Characteristics], "Characteristics");
    EXPECT_EQ(tables.LineNames[Line::BankAccounts], "Bank Accounts");

    // Formats are found in two steps: the set type gives the number of its format, then that
    // number and a field's number give the code.
    const SetType& bank = tables.SetTypes[Line::BankAccounts];
    EXPECT_EQ(bank.WindowCode, 29);
    EXPECT_EQ(bank.FirstYearlyIndex(), 1);
    EXPECT_EQ(bank.ConsolidationClass(), ConsolidationClass::Account);
    EXPECT_EQ(tables.FieldFormatsC(bank.ItemFormat(), 1), 157);    // deposits
    EXPECT_EQ(tables.FieldFormatsC(bank.ItemFormat(), 13), 300);   // owner
    EXPECT_EQ(tables.FieldFormatsB(bank.SlotFormat(), 0), 11276);  // balance
    EXPECT_EQ(tables.SetTypes[Line::StateAdjustment11].Storage, 3600);
    EXPECT_EQ(tables.SetTypes[360].WindowCode, 122);
}

TEST(SetTypeTables, NamesMayHoldACommaAndAreCutTo25Characters) {
    std::string names = "\"Rent, Royalties\"\r\nA name that goes on and on and on\r\n";
    // The reader wants a name for each of the LineCount lines, so the rest are filled up.
    for (int line = 2; line < LineCount; ++line) names += "x\r\n";
    const SetTypeTables tables(names, ProgramFile("X11A.QVN"), ProgramFile("X11B.QVN"),
                               ProgramFile("X11C.QVN"));
    EXPECT_EQ(tables.LineNames[0], "Rent, Royalties");
    EXPECT_EQ(tables.LineNames[1], "A name that goes on and o");
    EXPECT_EQ(tables.LineNames[2], "x");
}

TEST(IndexTable, HoldsEachSeriesFromItsBaseYearOn) {
    const IndexTable index(ProgramFile("INDEX.QVN"));
    const struct {
        IndexSeries Series;
        int BaseYear;
        int LastYear;
        double Last;
    } cases[] = {
        {IndexSeries::From1983, 1983, 2016, 2.421398495},
        {IndexSeries::From1997, 1997, 2016, 1.496310152},
        {IndexSeries::From1996, 1996, 2016, 2.046675393},
        {IndexSeries::From2001B, 2001, 2016, 1.3555},
        {IndexSeries::From2013, 2013, 2016, 1.0285789403},
    };
    for (const auto& expected : cases) {
        // As shipped, both plan cases agree at the two ends of these series, and the base year
        // stands at exactly 1.
        for (const int planCase : {0, 1}) {
            EXPECT_EQ(index.BaseYear(expected.Series), expected.BaseYear);
            EXPECT_EQ(index.LastYear(expected.Series), expected.LastYear);
            EXPECT_EQ(index.Factor(expected.Series, planCase, expected.BaseYear), 1.0);
            EXPECT_EQ(index.Factor(expected.Series, planCase, expected.LastYear), expected.Last);
        }
    }
}

TEST(IndexTable, GrowsForBothCasesAndNeverShrinks) {
    IndexTable index(ProgramFile("INDEX.QVN"));
    index.Lengthen(IndexSeries::From2013, 2020);
    // Lengthening has carried the factor of 2016 on to 2020; setting case 1 must leave that value
    // in case 0.
    index.SetFactor(IndexSeries::From2013, 1, 2020, 1.5);
    // The series already reaches further than 2015, so this call must change nothing.
    index.Lengthen(IndexSeries::From2013, 2015);
    EXPECT_EQ(index.LastYear(IndexSeries::From2013), 2020);
    EXPECT_EQ(index.Factor(IndexSeries::From2013, 0, 2020), 1.0285789403);
    EXPECT_EQ(index.Factor(IndexSeries::From2013, 1, 2020), 1.5);
    // Years outside the series, which now runs from 2013 to 2020, throw instead of giving the
    // nearest factor.
    EXPECT_THROW(index.Factor(IndexSeries::From2013, 0, 2021), RuntimeError);
    EXPECT_THROW(index.Factor(IndexSeries::From2013, 0, 2012), RuntimeError);
}

TEST(HelpStrings, AreFoundByNumberAndJoinedForF9) {
    const HelpStrings help(ProgramFile("HELP.QVN"));
    EXPECT_EQ(help.Text(41), "A list of valid state codes can be seen by pressing F9.");
    EXPECT_EQ(help.Text(40), "");
    // Help index 46 leads to long text 1450. Both its start and its end are checked, since a text
    // that was joined only in part would still start correctly.
    const std::string text = help.TextOfHelpIndex(46);
    EXPECT_TRUE(
        text.starts_with("This entry fine-tunes when state and local income taxes are paid. "
                         "Leave it empty"));
    EXPECT_TRUE(text.ends_with("in the year in which they are paid."));
    EXPECT_EQ(text, help.LongText(1450));
    EXPECT_THAT(help.LongText(1400), testing::HasSubstr("\r\nAL:241  \tHI:411"));
}

}  // namespace
}  // namespace zintra
