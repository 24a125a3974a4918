// The layout of a page of the ownership and allocation report: its rows from top to bottom, and the
// titles of its columns. data/reports/ownership.md tells how the files come about.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "analysis/ownership/asset_holdings.h"

namespace zintra {

namespace OwnershipCode {
inline constexpr int Listing = 621;  // every holding under its category
// Sums: lines, the code + 1, then the number of a caption. With 0 there is only the rule above a
// sum, with 1000 a sum without a caption; of plain sums, nothing.
inline constexpr int SumBelowRule = 1100;
inline constexpr int MainSum = 1200;
inline constexpr int Sum = 1300;
inline constexpr int Share = 1900;  // lines, 1901, number of the share that they are the whole of
inline constexpr int Percentages = 1910;
inline constexpr int Totals = 1920;
inline constexpr int LineTotals = 2000;  // one row for a line, otherwise one for each data set
inline constexpr int DataSets = 2001;
inline constexpr int List = 4000;  // lines, 4001, caption, 0
inline constexpr int Reset = 6000;
inline constexpr int YearBefore = 6001;
inline constexpr int FirstYear = 6002;  // calendar years in which the rows have amounts
inline constexpr int LastYear = 6003;
inline constexpr int Caption = 6004;
inline constexpr int BothYears = 6005;
inline constexpr int Unused = 6006;  // has a number behind it
inline constexpr int NoPageBreaks = 6500;
inline constexpr int RegistersOff = 7000;
inline constexpr int KeepAmounts = 7001;  // rows keep theirs in any case
inline constexpr int KeepTotals = 7002;   // the first register, see ownership_registers.h
inline constexpr int Heading = 8000;      // lines, 8001, caption: printed when a line has an amount
inline constexpr int OnlyIf = 9000;  // lines, 9001: what follows needs an amount of one of them
inline constexpr int EndOnlyIf = 9002;
inline constexpr int End = 9999;
}  // namespace OwnershipCode

struct OwnershipRow {
    enum class Kind {
        Heading,
        DataSets,
        Line,
        Sum,
        Share,
        Totals,
        Percentages,
        Listing,
        Register,
        RegistersOff,
        EmptyRegisters,
        OnlyIf,
        EndOnlyIf
    };
    enum class Rule { None, Single, Double };
    Kind Is = Kind::Line;
    std::vector<int> Lines = {};  // a minus sign takes off
    std::string Caption = {};     // empty: the name of the line
    int Share = 0;                // its number, from 1
    int Register = 0;             // its number, see OwnershipRegisters::Switch
    bool YearBefore = false;
    int FirstYear = 0;
    int LastYear = 9999;
    bool BreaksPage = true;
    Rule Above = Rule::None;   // a sum
    bool ShowsAmounts = true;  // a sum can be its rule alone
};

struct OwnershipTitles {
    std::array<std::string, AssetColumns> Upper;
    std::array<std::string, AssetColumns> Lower;
    std::string Page;
};

inline constexpr int OwnershipCaptions = 50;  // in a file, at most
inline constexpr int ListingCaption = 11;     // the first of the seven categories
inline constexpr int OwnershipShares = 4;

// A caption a line.
std::vector<std::string> ReadOwnershipCaptions(std::string_view content);
// Raises BadFileContent for what isn't a layout, as does the next one.
std::vector<OwnershipRow> ReadOwnershipRows(std::string_view codes,
                                            const std::vector<std::string>& captions);
OwnershipTitles ReadOwnershipTitles(std::string_view content);

}  // namespace zintra
