// The window that shows pages before they are printed, on paper or into a PDF file.
#pragma once

#include <QPrinter>
#include <functional>
#include <string_view>

namespace zintra {

// `paint` draws all pages, for the window and again to print them, and tells whether it could.
// False when what the planner printed went nowhere.
bool ShowPrintPreview(std::string_view title, QPrinter& printer, QWidget* owner,
                      const std::function<bool(QPrinter&)>& paint);

}  // namespace zintra
