// Save Report and Append Report: the report that is shown goes into a file of the planner's.
#pragma once

#include <optional>

#include "platform/file_names.h"
#include "platform/ui/workplace.h"
#include "platform/workbook/workbook.h"

namespace zintra {

// What is offered as the name of a file of the open plan: whose it is, and what it shows.
std::string NameForFile(Workplace& work, const std::string& shows);
Path OfferedFile(Workplace& work, const std::string& shows, const char* ending);

// Each asks for the file: an .xls workbook, or text with a tab between the cells under any other
// name and when the plan's reports are meant for a word processor. False: the planner cancelled, or
// it failed and he was told.
bool SaveReport(Workplace& work, const Workbook& report);
// The name of a new file, which ends with a kind that the program writes. `kinds` tells these.
std::optional<Path> AskNameOfFile(Workplace& work, const char* title, const Path& offered,
                                  const char* filter, const char* kinds);
// False: there is such a file already, and the planner would rather keep it.
bool MayReplaceFile(Workplace& work, const Path& file, const char* title);
// The report goes below what the file has; in a workbook, below the rows of the sheet in front. A
// file that isn't there yet is made.
bool AppendReport(Workplace& work, const Workbook& report);

}  // namespace zintra
