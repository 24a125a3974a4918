// The files that a station starts from and may then change: printers, colours of reports, graphs
// and asset categories.
#include "core/station/graph_assignment.h"
#include "core/station/printer_definition.h"
#include "platform/ini_file.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

using Row = SourceTable::Row;

bool OneOf(const Row& row, std::string_view column, std::string_view yes, std::string_view no) {
    const std::string value = row.Text(column);
    if (value != yes && value != no) {
        row.Refuse("\"" + value + "\" is neither " + std::string(yes) + " nor " + std::string(no));
    }
    return value == yes;
}

// "Arial 14 bold": the name, the size in points and, where it is wanted, bold.
PrinterFont Font(const Row& row, std::string_view column) {
    std::vector<std::string> words = Split(row.Text(column), ' ');
    PrinterFont font;
    if (words.back() == "bold") {
        font.Bold = 1;
        words.pop_back();
    }
    font.Size = words.empty() ? 0 : RoundToInt(LeadingNumber(words.back()));
    if (words.size() < 2 || font.Size < 6) row.Refuse("a font needs a name and a size from 6 on");
    font.Name = words.front();
    for (std::size_t i = 1; i + 1 < words.size(); ++i) font.Name += ' ' + words[i];
    return font;
}

std::string Printers(const SourceTable& source) {
    std::vector<PrinterDefinition> printers;
    for (const Row& row : source.Rows()) {
        PrinterDefinition& printer = printers.emplace_back();
        printer.Name = row.Text("name");
        printer.LinesPerPage = row.Whole("lines", 30, 99);
        printer.LinesLandscape = row.Whole("sideways_lines", 30, 99);
        printer.CharsPerLine = row.Whole("characters", 40, 1250);
        printer.TopMargin = row.Number("top", 0, 9.99);
        printer.BottomMargin = row.Number("bottom", 0, 9.99);
        printer.LeftMargin = row.Number("left", 0, 9.99);
        printer.RightMargin = row.Number("right", 0, 9.99);
        printer.Port.clear();
        printer.Orientation = OneOf(row, "orientation", "portrait", "landscape") ? -1 : 0;
        printer.Fonts = {Font(row, "standard_font"), Font(row, "title_font"),
                         Font(row, "client_font"), Font(row, "heading_font"),
                         Font(row, "footnote_font")};
    }
    return WritePrinterDefinitions(printers);
}

std::string Graphs(const SourceTable& source) {
    std::vector<GraphAssignment> graphs;
    for (const Row& row : source.Rows()) {
        const std::string name = row.Text("name");
        if (name.find_first_of(",\"/\\") != std::string::npos) {
            row.Refuse("a graph's name can't hold a comma, a quote or a slash");
        }
        graphs.push_back({row.Text("id"), name, row.Whole("style", 1, 114),
                          OneOf(row, "own_type", "yes", "no"), row.Whole("type", 0, 15),
                          row.Whole("format", 0, 16)});
    }
    return WriteGraphAssignments(graphs);
}

std::string AssetCategories(const SourceTable& source) {
    ItemWriter items;
    for (const Row& row : source.Rows()) {
        const std::string kind = row.Text("kind");
        items.Text(row.Text("label"));
        if (kind != "setting") items.Text(row.Text("name")).Text(row.Text("group"));
        items.Text(row.Text("value")).EndLine();
    }
    return items.Content();
}

// "#DCE6F0" (red, green, blue) becomes "&HF0E6DC", a switch a number.
std::string ColourValue(const Row& row) {
    const std::string value = row.Text("value");
    if (value.size() == 7 && value.front() == '#') {
        return "&H" + value.substr(5, 2) + value.substr(3, 2) + value.substr(1, 2);
    }
    return OneOf(row, "value", "yes", "no") ? "-1" : "0";
}

std::string ReportColours(const SourceTable& colours, const SourceTable& reports) {
    IniFile file;
    file.Set("Report Name", "RptName", "");
    file.Set("No Format", "NoDouble", "False");  // the colours are on
    for (const Row& report : reports.Rows()) {
        const int number = report.Whole("number", 0, 9999);
        const std::string section = number == 0 ? "ALL" : "KT" + std::to_string(number);
        for (const Row& colour : colours.Rows()) {
            file.Set(section, colour.Text("setting"), ColourValue(colour));
        }
    }
    return file.Content();
}

std::string ReportList(const SourceTable& reports) {
    ItemWriter items;
    for (const Row& report : reports.Rows()) {
        items.Number(report.Whole("number", 0, 9999)).Text(report.Text("title")).EndLine();
    }
    return items.Content();
}

}  // namespace

void CompileStationDefaults(const Folders& folders) {
    const auto source = [&](const char* name) {
        return SourceTable(folders.Sources / "station" / name);
    };
    const SourceTable reports = source("coloured-reports.tsv");
    WriteFile(folders.Program / PrinterFile.Shipped, Printers(source("printers.tsv")));
    WriteFile(folders.Program / GraphAssignmentFile.Shipped,
              Graphs(SourceTable(folders.Sources / "graphs" / "scripts" / "graphs.tsv")));
    WriteFile(folders.Program / AssetFormatFile.Shipped,
              AssetCategories(source("asset-categories.tsv")));
    WriteFile(folders.Program / ReportColourFile.Shipped,
              ReportColours(source("colours.tsv"), reports));
    WriteFile(folders.Program / "RptList.txt", ReportList(reports));
}

}  // namespace zintra::data
