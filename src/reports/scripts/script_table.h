// The table that a report script is printing. When its columns don't fit on the page beside each
// other, it is printed in sections, one below the other; the first columns come again in each.
#pragma once

#include <string>
#include <vector>

#include "reports/scripts/script_printer.h"
#include "reports/scripts/script_scope.h"

namespace zintra {

class ScriptTable {
  public:
    ScriptTable(ScriptScope& scope, ScriptPrinter& printer) : scope_(scope), printer_(printer) {}

    bool IsOpen() const { return section_ < sections_.size(); }
    // False when there is no column to print.
    bool Begin(const ScriptValue& columns);
    bool NextSection();  // false behind the last one
    void Close() { sections_.clear(); }

    void PrintRow(const std::vector<ScriptValue>& values);
    void PrintTotals(bool ofReport);  // of the whole report, or since the last totals
    void SetTitles(const ScriptValue& columns, const std::string& title);

  private:
    using Cells = std::vector<std::string>;

    double SettingOf(std::string_view list, int column) const;
    std::size_t WidthOf(int column) const;
    std::string Formatted(double value) const;
    bool Passes(const std::vector<ScriptValue>& row) const;
    void PrintTitles();
    void PrintCells(const Cells& cells);
    template <typename CellOf>
    void PrintLine(CellOf cellOf);
    void AddToTotals(const char* totals, const std::vector<ScriptValue>& row);
    std::vector<double> TotalsOf(const char* totals) const;

    ScriptScope& scope_;
    ScriptPrinter& printer_;
    std::vector<std::string> titles_;         // by column, from 0
    std::vector<std::vector<int>> sections_;  // the columns of each, from 1
    std::size_t section_ = 0;
    int columnCount_ = 0;
    bool titlesPrinted_ = false;
    int rowsSinceTotals_ = 0;
};

}  // namespace zintra
