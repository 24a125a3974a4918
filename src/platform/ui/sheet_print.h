// A sheet on paper: each page holds whole rows and columns, with the sheet's headings repeated.
#pragma once

#include <QPrinter>
#include <functional>
#include <string_view>
#include <vector>

#include "platform/ui/sheet_painter.h"

namespace zintra {

struct SheetPage {
    std::vector<int> Rows;  // the repeated ones first
    std::vector<int> Columns;
};

struct SheetPages {
    // Divides the sheet for the room on a page, in points, as its print setup asks.
    SheetPages(const Sheet& sheet, const SheetSizes& sizes, const QSizeF& room);

    std::vector<SheetPage> Pages;  // to the right, then down: year after year
    double Scale = 1;              // of the print
};

// Orientation and margins of the sheet. What the planner sets in the printer's own windows later
// holds for that print.
void SetUpPrinter(const Sheet& sheet, QPrinter& printer);

// Prints the pages that the printer is asked for. False when it doesn't take them.
bool PrintSheet(const Sheet& sheet, QPrinter& printer);

// The sheet as it is laid out for paper that stands upright or lies on its side.
using SheetForPaper = std::function<const Sheet&(bool landscape)>;

// Shows the pages; from there the planner prints them, on paper or into a PDF file. False when a
// print has failed.
bool PreviewSheet(const SheetForPaper& sheetFor, std::string_view title, QPrinter& printer,
                  QWidget* owner);

}  // namespace zintra
