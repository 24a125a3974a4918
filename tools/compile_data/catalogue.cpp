// The catalogue of lines and set types, and the index series.
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <vector>

#include "core/tables/set_types.h"
#include "platform/bytes.h"
#include "platform/number.h"
#include "platform/table.h"
#include "platform/text_items.h"
#include "tools/compile_data/years.h"

namespace zintra::data {

namespace {

constexpr int LineNameLength = 25;
constexpr int ItemFormatRows = 41;
constexpr int SlotFormatRows = 51;

using Numbers = std::set<int>;

int NumberOnce(const SourceTable::Row& row, std::string_view column, int highest, Numbers& seen) {
    const int number = row.Whole(column, 0, highest);
    if (!seen.insert(number).second) {
        row.Refuse(std::string(column) + " " + std::to_string(number) + " comes twice");
    }
    return number;
}

using Names = std::array<std::string, LineCount>;

Names LineNames(const SourceTable& lines) {
    Names names;
    Numbers seen;
    for (const auto& row : lines.Rows()) {
        const int line = NumberOnce(row, "line", LineCount - 1, seen);
        const std::string name = row.Text("name");
        if (name.size() > LineNameLength) row.Refuse("name has more than 25 characters");
        names[static_cast<std::size_t>(line)] = name;
    }
    if (seen.size() != names.size()) {
        throw SourceError(lines.File().string() + ": has " + std::to_string(seen.size()) +
                          " lines of " + std::to_string(LineCount));
    }
    return names;
}

std::string NameLines(const Names& names) {
    ItemWriter items;
    for (const std::string& name : names) items.Text(name).EndLine();
    return items.Content();
}

// A table in the file lies column after column.
std::string Int16Columns(const Grid<int>& table) {
    ByteWriter file;
    for (int column = 0; column < table.Columns(); ++column) {
        for (int row = 0; row < table.Rows(); ++row) file.Int16(table(row, column));
    }
    return file.Content();
}

Grid<int> Formats(const SourceTable& source, std::string_view columnName, int rows, int columns) {
    Grid<int> formats(rows, columns);
    Numbers seen;
    for (const auto& row : source.Rows()) {
        const int format = NumberOnce(row, "format", rows - 1, seen);
        for (int column = 0; column < columns; ++column) {
            const std::string name = std::string(columnName) + std::to_string(column);
            formats(format, column) = row.Whole(name, 0, 29999, 0);
        }
    }
    return formats;
}

constexpr int ChosenByValue = 20000;  // such a code takes its line from what the planner entered

// Codes from 10000 on count from the set type; the thousands of others tell how to keep the line.
int LineOfCode(int code, int setType) {
    return code % 1000 + (code >= 10000 ? setType : 0);
}

void CheckLines(const SourceTable::Row& row, int setType, std::span<const int> codes) {
    for (const int code : codes) {
        if (code < ChosenByValue && LineOfCode(code, setType) >= InputLineCount) {
            row.Refuse("its format gives it line " + std::to_string(LineOfCode(code, setType)) +
                       ", which can't hold sets");
        }
    }
}

// The tables that tell readers in words what the formats say in codes must agree with them.
void CheckReadableCopy(const SourceTable& copy, std::string_view place, const Grid<int>& formats,
                       const std::function<int(int)>& formatOf) {
    for (const auto& row : copy.Rows()) {
        const int setType = row.Whole("set_type", 0, InputLineCount - 1);
        const int code = formats(formatOf(setType), row.Whole(place, 0, formats.Columns() - 1));
        const std::string line = std::to_string(LineOfCode(code, setType));
        if (code < ChosenByValue && row.Text("line") != line) {
            row.Refuse("the formats give it line " + line);
        }
    }
}

Grid<int> SetTypeRows(const SourceTable& source, const Names& names, const Grid<int>& itemFormats,
                      const Grid<int>& slotFormats) {
    Grid<int> types(InputLineCount, 6);
    Numbers seen;
    for (const auto& row : source.Rows()) {
        const int type = NumberOnce(row, "set_type", InputLineCount - 1, seen);
        const std::string& name = names[static_cast<std::size_t>(type)];
        if (row.Text("name") != name) row.Refuse("lines.tsv calls it \"" + name + "\"");
        const int slotFormat = row.Whole("slot_format", 0, SlotFormatRows - 1);
        const int itemFormat = row.Whole("item_format", 0, ItemFormatRows - 1);
        CheckLines(row, type, itemFormats.Row(itemFormat));
        CheckLines(row, type, slotFormats.Row(slotFormat));

        types(type, 0) = row.Whole("storage", 0, 3699);
        types(type, 1) = row.Whole("window", 0, 999);
        types(type, 2) =
            100 * row.Whole("first_yearly_index", 0, 100) + row.Whole("consolidation_class", 0, 99);
        types(type, 3) = 100 * slotFormat + itemFormat;
        types(type, 4) = row.Whole("state_mark", 0, 1);
        types(type, 5) = row.Whole("cash", 0, 15);
    }
    return types;
}

// The program's series tell how prices have grown since the year of their name.
const struct {
    const char* Prices;
    double Precision;  // 1 by the last decimal of a factor: limits round to steps, and each counts
    std::vector<std::string> Names;
} kIndexSeries[] = {
    {"medical_costs", 1e10, {"1996"}},
    {"company_plans", 1e4, {"1997B", "1999", "2001B", "2004", "2007"}},
    {"consumer_prices",
     1e10,
     {"1983", "1987", "1988", "1990", "1992", "1993", "1995", "1997", "1999B", "2000", "2001",
      "2001C", "2002", "2005", "2010", "2011", "2012", "2013"}},
};

std::map<int, double> PricesByYear(const SourceTable& source, std::string_view prices) {
    std::map<int, double> known;
    int year = source.Rows().at(0).Whole("year", 1980, 2100);
    for (const auto& row : source.Rows()) {
        CheckYear(row, year);
        if (!known.empty() || !row.Empty(prices)) known[year] = row.Number(prices, 1, 10000);
        ++year;
    }
    return known;
}

// One line for each factor: series, year, factor.
std::string IndexSeriesLines(const SourceTable& source) {
    ItemWriter lines;
    for (const auto& [column, precision, names] : kIndexSeries) {
        const std::map<int, double> prices = PricesByYear(source, column);
        for (const std::string& name : names) {
            const auto base = prices.find(LeadingWhole(name));
            for (auto year = base; year != prices.end(); ++year) {
                const double factor = year->second / base->second;
                lines.Text(name)
                    .Number(year->first)
                    .Number(std::round(factor * precision) / precision)
                    .EndLine();
            }
        }
    }
    return lines.Content();
}

}  // namespace

void CompileCatalogue(const Folders& folders) {
    const Names names = LineNames(SourceTable(folders.Sources / "lines.tsv"));
    const Grid<int> itemFormats = Formats(SourceTable(folders.Sources / "item-formats.tsv"),
                                          "item_", ItemFormatRows, ItemCount);
    const Grid<int> slotFormats = Formats(SourceTable(folders.Sources / "slot-formats.tsv"),
                                          "slot_", SlotFormatRows, SlotCount);
    const Grid<int> setTypes = SetTypeRows(SourceTable(folders.Sources / "set-types.tsv"), names,
                                           itemFormats, slotFormats);
    CheckReadableCopy(SourceTable(folders.Sources / "items.tsv"), "item", itemFormats,
                      [&](int type) { return setTypes(type, 3) % 100; });
    CheckReadableCopy(SourceTable(folders.Sources / "slots.tsv"), "slot", slotFormats,
                      [&](int type) { return setTypes(type, 3) / 100; });

    WriteFile(folders.Program / "X1.dat", NameLines(names));
    WriteFile(folders.Program / "X11A.QVN", Int16Columns(setTypes));
    WriteFile(folders.Program / "X11B.QVN", Int16Columns(slotFormats));
    WriteFile(folders.Program / "X11C.QVN", Int16Columns(itemFormats));
    WriteFile(folders.Program / "INDEX.QVN",
              IndexSeriesLines(SourceTable(folders.Sources / "index-series.tsv")));
}

}  // namespace zintra::data
