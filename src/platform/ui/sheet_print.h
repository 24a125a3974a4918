// A sheet on paper: each page holds whole rows and columns, with the sheet's headings repeated.
#pragma once

#include <QPrinter>
#include <functional>
#include <span>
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

// Prints the pages that the printer is asked for, sheet after sheet. False when it doesn't take
// them.
bool PrintSheets(std::span<const Sheet> sheets, QPrinter& printer);
inline bool PrintSheet(const Sheet& sheet, QPrinter& printer) {
    return PrintSheets({&sheet, 1}, printer);
}

// The sheets as they are laid out for paper that stands upright or lies on its side.
using SheetsForPaper = std::function<std::span<const Sheet>(bool landscape)>;

// Shows the pages; from there the planner prints them, on paper or into a PDF file. False when a
// print has failed.
bool PreviewSheets(const SheetsForPaper& sheetsFor, std::string_view title, QPrinter& printer,
                   QWidget* owner);

}  // namespace zintra
