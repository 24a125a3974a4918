// The rows of the estate tax report, as the file KT84.QVN lists them from top to bottom.
//
// A figure's number stands for a row that is left out where all estates have 0, the negative
// number for one that always stands.
#pragma once

#include <string_view>
#include <vector>

namespace zintra {

namespace EstateRowCode {
inline constexpr int Underline = 0;  // the row above
inline constexpr int LastFigure = 50;
inline constexpr int EmptyLine = 92;
inline constexpr int End = 99;
inline constexpr int Count = 41;  // of the file, whatever it lists
}  // namespace EstateRowCode

// Up to the end mark. Raises BadFileContent for a code that there isn't.
std::vector<int> ReadEstateRows(std::string_view content);

}  // namespace zintra
