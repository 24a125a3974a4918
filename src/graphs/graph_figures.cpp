/*
 * Turns the data of a graph into a sheet and back. FiguresOf writes the names into the first row
 * and column and the amounts from row 2, column 2 on, then has Format dress the cells. WithFigures
 * reads the same layout, so both rest on kFirstRow and kFirstColumn. A gap is NaN in the graph and
 * a cell left unwritten in the sheet. AmountAt decides what counts as an amount, for WithFigures
 * and TextAmongFigures alike.
 */
#include "graphs/graph_figures.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr int kFirstRow = 2;  // of the figures, below and beside their names
constexpr int kFirstColumn = 2;

// Other programs write amounts as "$1,234" or "(1,234)".
std::optional<double> AmountAt(const Sheet& figures, int row, int column) {
    if (figures.KindOf(row, column) == CellKind::Number) return figures.Number(row, column);
    std::string text = figures.Text(row, column);
    const bool isNegative = text.starts_with('(') && text.ends_with(')');
    // The brackets must be looked at before this, since they go here with the other signs:
    // "(1,234)" is left as "1234" and comes back as -1234.
    std::erase_if(text, [](char c) {
        return c == '$' || c == ',' || c == ' ' || c == '\xA0' || c == '(' || c == ')';
    });
    // The first test refuses texts without a digit, such as "-" or an empty one, the second those
    // with other characters, such as "12%" or "1e5".
    if (text.find_first_of("0123456789") == text.npos ||
        text.find_first_not_of("+-.0123456789") != text.npos) {
        return std::nullopt;
    }
    return isNegative ? -LeadingNumber(text) : LeadingNumber(text);
}

// A range that ends before it starts counts as empty too.
bool IsEmpty(const Sheet& figures, const CellRange& range) {
    for (int row = range.Row1; row <= range.Row2; ++row) {
        for (int column = range.Column1; column <= range.Column2; ++column) {
            if (figures.KindOf(row, column) != CellKind::Empty) return false;
        }
    }
    return true;
}

bool HasCents(const ChartData& data) {
    // NaN differs from its own rounded value, so without the test for it a single gap would give
    // all amounts cents.
    return std::ranges::any_of(data.Values, [](const std::vector<double>& row) {
        return std::ranges::any_of(
            row, [](double value) { return !std::isnan(value) && value != std::round(value); });
    });
}

void Format(Sheet& figures, const GraphData& graph) {
    // At least one row and one column of amounts, so that the ranges below aren't reversed for a
    // graph without any.
    const int rows = std::max(figures.LastRow(), kFirstRow);
    const int columns = std::max(figures.LastColumn(), kFirstColumn);
    figures.Print.HeadingRows = 1;
    // An ampersand starts a code in the header, as "&C" does, so those of the title are doubled:
    // "R&D" becomes "&CR&&D".
    figures.Print.Header = "&C" + Replace(graph.Title, "&", "&&");
    figures.View.FrozenRows = 1;
    figures.View.FrozenColumns = 1;
    constexpr const char* kWhole = "#,##0";
    constexpr const char* kBroken = "#,##0.00";
    figures.SetRangeNumberFormat({kFirstRow, kFirstColumn, rows, columns},
                                 HasCents(graph.Values) ? kBroken : kWhole);
    constexpr CellColor kGround = 0x00F2ECE6;
    const CellFill names{Pattern::Solid, kGround, AutomaticColor};
    figures.SetRangePattern({1, 1, 1, columns}, names);
    figures.SetRangePattern({kFirstRow, 1, rows, 1}, names);
    figures.AlignRange({1, 1, 1, 1}, Horizontal::Left, true);
    figures.AlignRange({1, kFirstColumn, 1, columns}, Horizontal::Right, true);
    figures.AlignRangeLeft({kFirstRow, 1, rows, 1});
    constexpr int kCharacter = 256;
    std::size_t widest = 8;
    for (int row = kFirstRow; row <= rows; ++row) {
        widest = std::max(widest, figures.Text(row, 1).size());
    }
    constexpr std::size_t kWidest = 32;
    // A longest name of 12 bytes gives 14 characters, which is 3584 in the units of the sheet. The
    // bounds are 8 and 32 before the 2 are added.
    const int nameWidth = static_cast<int>(std::min(widest, kWidest)) + 2;
    figures.SetRangeColWidth({1, 1, 1, 1}, nameWidth * kCharacter);
    constexpr int kAmountWidth = 13;
    figures.SetRangeColWidth({1, kFirstColumn, 1, columns}, kAmountWidth * kCharacter);
}

// "Start of 2017 = $512,000"
std::string WithSum(const std::string& title, const ChartData& data) {
    const std::size_t sign = title.find('=');
    if (sign == title.npos || data.Columns.size() != 1) return title;
    double sum = 0;
    for (const std::vector<double>& row : data.Values) {
        // One gap would otherwise turn the whole sum into NaN.
        if (!std::isnan(row.front())) sum += row.front();
    }
    // What stood behind the sign is dropped: with amounts of 500,000 and 20,000 the title above
    // becomes "Start of 2017 = $520,000".
    return title.substr(0, sign + 1) + " " + FormatNumber(sum, "$#,##0;-$#,##0").Text;
}

}  // namespace

Sheet FiguresOf(const GraphData& graph) {
    const ChartData& data = graph.Values;
    Sheet figures;
    figures.SetText(1, 1, graph.BottomTitle);
    int column = kFirstColumn;
    for (const std::string& name : data.Columns) figures.SetText(1, column++, name);
    for (std::size_t i = 0; i < data.Rows.size(); ++i) {
        const int row = static_cast<int>(i) + kFirstRow;
        figures.SetText(row, 1, data.Rows[i]);
        for (std::size_t j = 0; j < data.Columns.size(); ++j) {
            const double value = data.At(i, j);
            if (!std::isnan(value)) {
                figures.SetNumber(row, static_cast<int>(j) + kFirstColumn, value);
            }
        }
    }
    // Comes last, because it takes the extent of the sheet and the width of the names from the
    // cells written above.
    Format(figures, graph);
    return figures;
}

GraphData WithFigures(GraphData graph, const Sheet& figures) {
    // One more than the limit, for the row of names: row 1001 is the last one read. Empty rows in
    // between use up the limit too.
    const int lastRow = std::min(figures.LastRow(), MostGraphRows + 1);
    const int lastColumn = std::min(figures.LastColumn(), MostGraphColumns + 1);
    std::vector<int> columns;
    for (int column = kFirstColumn; column <= lastColumn; ++column) {
        // The range starts in row 1, so a name alone keeps a column, which then has nothing but
        // gaps.
        if (!IsEmpty(figures, {1, column, lastRow, column})) columns.push_back(column);
    }
    graph.BottomTitle = figures.Text(1, 1);
    graph.Values = {};
    for (const int column : columns) graph.Values.Columns.push_back(figures.Text(1, column));
    for (int row = kFirstRow; row <= lastRow; ++row) {
        if (IsEmpty(figures, {row, 1, row, lastColumn})) continue;
        graph.Values.Rows.push_back(figures.Text(row, 1));
        // Grows together with Rows, and gets one value for each kept column, so names and amounts
        // stay in step.
        std::vector<double>& values = graph.Values.Values.emplace_back();
        for (const int column : columns) {
            values.push_back(AmountAt(figures, row, column).value_or(ChartGap));
        }
    }
    // Needs all rows read. The title comes from the sheet, so a sum typed there gives way to the
    // real one.
    graph.BottomTitle = WithSum(graph.BottomTitle, graph.Values);
    return graph;
}

std::string TextAmongFigures(const Sheet& figures) {
    for (int row = kFirstRow; row <= figures.LastRow(); ++row) {
        for (int column = kFirstColumn; column <= figures.LastColumn(); ++column) {
            // A text that AmountAt can read, such as "$1,234", isn't reported. The search covers
            // the whole sheet, beyond the limits of WithFigures too.
            if (figures.KindOf(row, column) == CellKind::Text && !AmountAt(figures, row, column)) {
                return figures.Text(row, column);
            }
        }
    }
    return "";
}

}  // namespace zintra
