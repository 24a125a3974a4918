// Kinds of reports, as the report catalogue and stored files number them.
#pragma once

namespace zintra {

namespace ReportKind {
inline constexpr int Heading = 0;           // of a group in the catalogue
inline constexpr int FinancialProfile = 1;  // 1 to 6; 7 prints them all
inline constexpr int DataSetAnalysis = 2;   // 1 to 3
inline constexpr int CapitalNeeds = 3;
inline constexpr int Estate = 4;
inline constexpr int Text = 5;
inline constexpr int Graphic = 6;
inline constexpr int DataInput = 7;
inline constexpr int Ownership = 8;
inline constexpr int Script = 9;
}  // namespace ReportKind

}  // namespace zintra
