#include "reports/scripts/script_table.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kMostColumns = 2500;

std::string AlignedRight(const std::string& text, std::size_t width) {
    return text.size() < width ? std::string(width - text.size(), ' ') + text : text;
}
std::string AlignedLeft(std::string text, std::size_t width) {
    text.resize(width, ' ');
    return text;
}
// A rule under a figure leaves a gap to the column before it.
std::string Rule(char sign, std::size_t width) {
    constexpr std::size_t kGap = 2;
    return AlignedRight(std::string(width - std::min(width, kGap), sign), width);
}

}  // namespace

// --- Columns ------------------------------------------------------------------------------------

// A list has an entry for each column; its last one stands for all that follow.
double ScriptTable::SettingOf(std::string_view list, int column) const {
    const std::vector<double> entries = scope_.Setting(list).Elements();
    if (entries.empty()) return 0;
    return entries[std::min(static_cast<std::size_t>(column), entries.size()) - 1];
}

std::size_t ScriptTable::WidthOf(int column) const {
    constexpr double kWidest = 1000;
    return static_cast<std::size_t>(std::clamp(SettingOf("COLUMNWIDTHS", column), 0.0, kWidest));
}

bool ScriptTable::Begin(const ScriptValue& columns) {
    columnCount_ = static_cast<int>(std::clamp(columns.Number, 0.0, double{kMostColumns}));
    const int fixed =
        static_cast<int>(std::clamp(scope_.Setting("LASTFIXEDCOLUMN").Number, 0.0, 1e6));
    if (fixed >= columnCount_) return false;
    std::vector<int> fixedColumns(static_cast<std::size_t>(fixed));
    std::iota(fixedColumns.begin(), fixedColumns.end(), 1);
    std::size_t fixedWidth = 0;
    for (const int column : fixedColumns) fixedWidth += WidthOf(column);

    std::size_t width = 0;
    scope_.Spend(static_cast<std::size_t>(columnCount_) * (1 + fixedColumns.size()));
    for (int column = fixed + 1; column <= columnCount_; ++column) {
        width += WidthOf(column);
        const auto page = scope_.Setting("PAGEWIDTH").Number;
        if (sections_.empty() || static_cast<double>(width) > page) {
            sections_.push_back(fixedColumns);
            width = fixedWidth + WidthOf(column);
        }
        sections_.back().push_back(column);
    }
    section_ = 0;
    titlesPrinted_ = false;
    rowsSinceTotals_ = 0;
    return true;
}

bool ScriptTable::NextSection() {
    titlesPrinted_ = false;
    if (++section_ < sections_.size()) return true;
    Close();
    return false;
}

void ScriptTable::SetTitles(const ScriptValue& columns, const std::string& title) {
    for (const double number : columns.Elements()) {
        if (number < 1 || number > kMostColumns) continue;
        const auto column = static_cast<std::size_t>(number);
        if (titles_.size() < column) titles_.resize(column);
        titles_[column - 1] = title;
    }
}

// --- Rows ---------------------------------------------------------------------------------------

std::string ScriptTable::Formatted(double value) const {
    const std::string& format = scope_.Setting("NUMBERFORMAT").Text;
    return format.empty() ? PlainNumberText(value) : FormatValue(value, format);
}

void ScriptTable::PrintCells(const Cells& cells) {
    for (const std::string& cell : cells) printer_.Write(cell);
    printer_.EndLine();
}

template <typename CellOf>
void ScriptTable::PrintLine(CellOf cellOf) {
    Cells cells;
    for (const int column : sections_[section_]) cells.push_back(cellOf(column, WidthOf(column)));
    PrintCells(cells);
}

void ScriptTable::PrintTitles() {
    if (std::exchange(titlesPrinted_, true)) return;
    const auto titleOf = [&](int column, std::size_t width) {
        const auto place = static_cast<std::size_t>(column - 1);
        return place < titles_.size() ? titles_[place].substr(0, width) : std::string();
    };
    std::string section = printer_.TakeSection();  // stands below the titles
    PrintLine(
        [&](int column, std::size_t width) { return AlignedRight(titleOf(column, width), width); });
    PrintLine([&](int column, std::size_t width) {
        return AlignedRight(std::string(titleOf(column, width).size(), '-'), width);
    });
    printer_.SetSection(std::move(section));
}

// Whether any column reaches its least value; those without a number need one of 0.
bool ScriptTable::Passes(const std::vector<ScriptValue>& row) const {
    return std::ranges::any_of(sections_[section_], [&](int column) {
        const auto place = static_cast<std::size_t>(column - 1);
        const double least = SettingOf("COLUMNMIN", column);
        const bool isNumber = place < row.size() && row[place].Is(ValueKind::Number);
        return isNumber ? row[place].Number >= least : least == 0;
    });
}

void ScriptTable::PrintRow(const std::vector<ScriptValue>& values) {
    std::vector<ScriptValue> row;
    for (const ScriptValue& value : values) {
        for (const std::string& text : value.Texts) row.emplace_back(text);
        for (const double number : value.Numbers) row.emplace_back(number);
        if (!value.Is(ValueKind::Texts | ValueKind::Numbers)) row.push_back(value);
    }
    scope_.Spend(sections_[section_].size() + static_cast<std::size_t>(columnCount_));
    if (!Passes(row)) return;
    PrintTitles();
    PrintLine([&](int column, std::size_t width) {
        const auto place = static_cast<std::size_t>(column - 1);
        const ScriptValue value = place < row.size() ? row[place] : ScriptValue();
        return value.Is(ValueKind::Number) ? AlignedRight(Formatted(value.Number), width)
                                           : AlignedLeft(value.Text, width);
    });
    ++rowsSinceTotals_;
    AddToTotals("SUBTOTALS", row);
    AddToTotals("TOTALS", row);
}

// --- Totals -------------------------------------------------------------------------------------

std::vector<double> ScriptTable::TotalsOf(const char* totals) const {
    std::vector<double> sums = scope_.Setting(totals).Elements();
    sums.resize(std::max(sums.size(), static_cast<std::size_t>(columnCount_)));
    return sums;
}

// Of all columns: each section prints all rows again, and begins its totals anew.
void ScriptTable::AddToTotals(const char* totals, const std::vector<ScriptValue>& row) {
    std::vector<double> sums = TotalsOf(totals);
    for (std::size_t place = 0; place < std::min(row.size(), sums.size()); ++place) {
        const bool hasTotal = SettingOf("AUTOTOTAL", static_cast<int>(place) + 1) != 0;
        if (hasTotal && row[place].Is(ValueKind::Number)) sums[place] += row[place].Number;
    }
    scope_.Assign(totals, ScriptValue::Array(std::move(sums)));
}

void ScriptTable::PrintTotals(bool ofReport) {
    if (!ofReport && rowsSinceTotals_ == 0) return;
    const std::vector<double> sums = TotalsOf(ofReport ? "TOTALS" : "SUBTOTALS");
    const auto printLine = [&](auto cellOf) {
        PrintLine([&](int column, std::size_t width) {
            const bool hasTotal = SettingOf("AUTOTOTAL", column) != 0;
            return hasTotal ? cellOf(column, width) : std::string(width, ' ');
        });
    };
    const auto rule = [](char sign) {
        return [sign](int, std::size_t width) { return Rule(sign, width); };
    };
    printLine(rule('-'));
    printLine([&](int column, std::size_t width) {
        return AlignedRight(Formatted(sums[static_cast<std::size_t>(column - 1)]), width);
    });
    if (ofReport) printLine(rule('='));
    rowsSinceTotals_ = 0;
    const ScriptValue none =
        ScriptValue::Array(std::vector<double>(static_cast<std::size_t>(columnCount_)));
    scope_.Assign("SUBTOTALS", none);
    if (ofReport) scope_.Assign("TOTALS", none);
}

}  // namespace zintra
