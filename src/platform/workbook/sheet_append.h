// Puts the rows of one sheet below those of another.
#pragma once

#include "platform/workbook/sheet.h"

namespace zintra {

// The rows that are there stay as they are; columns get the greater width of the two. The rows
// added begin a page. Returns the first of them. Raises SubscriptOutOfRange when there is no room.
int AppendRows(Sheet& sheet, const Sheet& added);

}  // namespace zintra
