/*
 * Reads the data file of a graph into GraphData and writes one in the same order of items. The
 * reader goes forward once: mark and version, then pairs of keyword and text in any order, then
 * DATA with the number of columns, the headings and the rows. A row ends when its columns are
 * counted off, so an item too many or too few shifts those after it. Contents that don't fit are
 * raised as BadFileContent.
 */
#include "graphs/graph_data.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {
namespace {

[[noreturn]] void Refuse(const std::string& problem) {
    throw RuntimeError(ErrorNumber::BadFileContent, problem);
}

[[noreturn]] void RefuseContents(const std::string& name, const std::string& reason) {
    Refuse("Error in Data File" + CrLf + "File --> " + name + " Has Incorrect Contents." + CrLf +
           reason);
}

// Blank lines at the end would be taken for a row.
std::string_view WithoutBlankEnd(std::string_view content) {
    const std::size_t last = content.find_last_not_of(" \t\r\n");
    if (last == content.npos) return "";
    // Keeps the line break that ends the last filled line and drops what follows it.
    const std::size_t end = content.find('\n', last);
    return end == content.npos ? content : content.substr(0, end + 1);
}

// False: the keyword is none of these pairs.
bool ReadPair(GraphData& graph, const std::string& keyword, ItemReader& items) {
    // Their text still has to be taken, or it would be read as the next keyword.
    constexpr std::array kNotShown{"MAINTITLE", "SUBTITLE", "DATE", "CASETITLE", "FOOTER"};
    // A keyword that comes twice leaves its last text.
    std::string* const value = keyword == "GRAPHTITLE"    ? &graph.Title
                               : keyword == "BOTTOMTITLE" ? &graph.BottomTitle
                               : keyword == "LEFTTITLE"   ? &graph.LeftTitle
                               : keyword == "GRAPHTYPE"   ? &graph.Type
                                                          : nullptr;
    if (value != nullptr) {
        *value = items.Item();
    } else if (std::ranges::find(kNotShown, keyword) != kNotShown.end()) {
        items.Item();
    } else {
        return false;
    }
    return true;
}

// An item that holds nothing is a value that is missing.
double ReadValue(ItemReader& items, const std::string& name, const std::string& row) {
    const std::string text = items.Item();
    if (text.empty()) return ChartGap;
    // Turns away texts such as "1,5" or "n/a" and names their row, while "-2.5E3" passes.
    if (text.find_first_not_of("+-.0123456789eE") != std::string::npos) {
        RefuseContents(name, "In the row \"" + row + "\", \"" + text + "\" is no amount.");
    }
    return LeadingNumber(text);
}

void ReadRows(GraphData& graph, ItemReader& items, const std::string& name) {
    // The number in the file counts the column of row names too: 4 means three columns of values,
    // and 0 gives -1 and is refused.
    const int columns = items.WholeNumber() - 1;
    if (columns < 0 || columns > MostGraphColumns) {
        RefuseContents(name, "It can't have " + std::to_string(columns + 1) + " columns.");
    }
    items.Item();  // stands above the names of the rows
    for (int i = 0; i < columns; ++i) graph.Values.Columns.push_back(items.Item());
    while (!items.AtEnd()) {
        // Tested before another row is begun, so exactly MostGraphRows rows are still accepted.
        if (std::ssize(graph.Values.Rows) == MostGraphRows) {
            RefuseContents(name, "It has more than " + std::to_string(MostGraphRows) + " rows.");
        }
        // Stored before its values so that an error among them can name the row; ReadGraphData
        // uses the last one for that.
        graph.Values.Rows.push_back(items.Item());
        std::vector<double>& row = graph.Values.Values.emplace_back();
        for (int i = 0; i < columns; ++i)
            row.push_back(ReadValue(items, name, graph.Values.Rows.back()));
    }
}

}  // namespace

GraphData ReadGraphData(std::string_view content, const std::string& name) {
    GraphData graph;
    ItemReader items(WithoutBlankEnd(content));
    const std::string refused = "The Datafile " + name + ", is not the correct ";
    // Testing for the end first gives an empty file this message too.
    if (items.AtEnd() || UpperCase(items.Item()) != "QVGRAPH") {
        Refuse(refused + "type. It will not be graphed.");
    }
    if (items.AtEnd() || UpperCase(items.Item()) != "V1.0") {
        Refuse(refused + "version.  It will not be graphed.");
    }
    try {
        std::string keyword = UpperCase(items.Item());
        while (ReadPair(graph, keyword, items)) keyword = UpperCase(items.Item());
        if (keyword != "DATA") {
            RefuseContents(name, "\"" + keyword + "\" stands where the data should begin.");
        }
        ReadRows(graph, items, name);
    } catch (const RuntimeError& error) {
        // Refusals from above already have their words and pass unchanged. Other errors raised
        // while reading are put in terms of the file, by whether a row had been begun.
        if (error.Number() == ErrorNumber::BadFileContent) throw;
        const std::vector<std::string>& rows = graph.Values.Rows;
        RefuseContents(name, rows.empty() ? "It ends before its data, or their number is none."
                                          : "It ends within the row \"" + rows.back() + "\".");
    }
    return graph;
}

std::string WriteGraphData(const GraphData& graph) {
    ItemWriter items;
    items.Text("QVGRAPH").Text("V1.0").EndLine();
    items.Text("GRAPHTYPE").Text(graph.Type).EndLine();
    items.Text("GRAPHTITLE").Text(graph.Title).EndLine();
    items.Text("BOTTOMTITLE").Text(graph.BottomTitle).EndLine();
    items.Text("LEFTTITLE").Text(graph.LeftTitle).EndLine();
    const ChartData& data = graph.Values;
    // One more for the row names, which ReadRows takes off again.
    items.Text("DATA").Number(static_cast<double>(data.Columns.size() + 1)).EndLine();
    // Fills the place above the row names, which ReadRows skips.
    items.Text(graph.BottomTitle);
    for (const std::string& name : data.Columns) items.Text(name);
    items.EndLine();
    for (std::size_t row = 0; row < data.Rows.size(); ++row) {
        items.Text(data.Rows[row]);
        for (std::size_t column = 0; column < data.Columns.size(); ++column) {
            const double value = data.At(row, column);
            // NaN becomes an empty item, which ReadValue turns into ChartGap.
            std::isnan(value) ? items.Text("") : items.Number(value);
        }
        items.EndLine();
    }
    return items.Content();
}

}  // namespace zintra
