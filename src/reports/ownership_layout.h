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
inline constexpr int Sum = 1300;     // lines, 1301, caption
inline constexpr int Share = 1900;   // lines, 1901, number of the share that they are the whole of
inline constexpr int Percentages = 1910;
inline constexpr int Totals = 1920;
inline constexpr int LineTotals = 2000;  // one row for a line, otherwise one for each data set
inline constexpr int DataSets = 2001;
inline constexpr int List = 4000;  // lines, 4001, caption, 0
inline constexpr int Reset = 6000;
inline constexpr int YearBefore = 6001;
inline constexpr int Caption = 6004;
inline constexpr int KeepTotals = 7002;  // sums keep theirs in any case
inline constexpr int Heading = 8000;     // lines, 8001, caption: printed when a line has an amount
inline constexpr int End = 9999;
}  // namespace OwnershipCode

struct OwnershipRow {
    enum class Kind { Heading, DataSets, Line, Sum, Share, Totals, Percentages, Listing };
    Kind Is = Kind::Line;
    std::vector<int> Lines = {};  // a minus sign takes off
    std::string Caption = {};     // empty: the name of the line
    int Share = 0;                // its number, from 1
    bool YearBefore = false;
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
