// Workbook files as spreadsheet programs have read and written them since 1997 (.xls).
#pragma once

#include <string>
#include <string_view>

#include "platform/files.h"
#include "platform/workbook/workbook.h"

namespace zintra {

std::string WriteXls(const Workbook& book);
// Raises BadFileContent with a text for the planner when this is no such file, is damaged or holds
// more than a sheet of the program can. Formulas become the values that they had.
Workbook ReadXls(std::string_view content);

inline constexpr long LargestWorkbook = 100L << 20;  // in bytes

// Replaces the file as a whole. Raises RuntimeError at once.
void SaveWorkbook(Files& files, const Path& path, const Workbook& book);

}  // namespace zintra
