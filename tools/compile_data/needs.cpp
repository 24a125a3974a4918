// Cells that the capital needs analysis fills from others, which figures it sums up, and the pages
// of its reports. data/capital-needs/README.md explains the sources.
#include <algorithm>
#include <array>

#include "platform/bytes.h"
#include "platform/number.h"
#include "platform/text_items.h"
#include "tools/compile_data/needs_figures.h"

namespace zintra::data {

namespace {

constexpr int kPlanRows = 186;
constexpr int kYearlyRows = 111;

std::string CellPairs(const Folders& folders, const NeedsFigures& figures) {
    const SourceTable pairs(folders.Sources / "capital-needs" / "cell-pairs.tsv");
    ItemWriter items;
    for (const SourceTable::Row& row : pairs.Rows()) {
        for (const char* column : {"to", "from"}) {
            const NeedsFigure& figure = figures.Find(row.Text(column), row);
            if (figure.InYearlyTable) row.Refuse("only figures of table y can be filled");
            constexpr int kFirstYear = 1;
            const int place =
                figure.Cell.empty() ? kFirstYear : RoundToInt(LeadingNumber(figure.Cell));
            items.Number(100 * figure.Row + place);
        }
        items.EndLine();
    }
    return items.Number(999).EndLine().Content();
}

std::string Summaries(const NeedsFigures& figures) {
    std::array<int, kPlanRows + kYearlyRows> codes{};
    for (const auto& [name, figure] : figures.All()) {
        if (figure.Summary.empty() || figure.Row >= NeedsFigure::FirstAnswer) continue;
        const int row = figure.Row + (figure.InYearlyTable ? kPlanRows : 0);
        codes.at(static_cast<std::size_t>(row)) = figure.Summary == "total" ? 1 : 3;
    }
    ByteWriter bytes;
    for (const int code : codes) bytes.Int16(code);
    return bytes.Content();
}

}  // namespace

NeedsFigures::NeedsFigures(const Folders& folders) {
    const SourceTable source(folders.Sources / "capital-needs" / "figures.tsv");
    for (const SourceTable::Row& row : source.Rows()) {
        NeedsFigure figure;
        const std::string table = row.Text("table");
        if (table != "y" && table != "ye") row.Refuse("the table is y or ye");
        figure.InYearlyTable = table == "ye";
        constexpr std::string_view kAnswer = "answer ";
        const std::string place = row.Text("row");
        figure.Row =
            place.starts_with(kAnswer)
                ? NeedsFigure::FirstAnswer + RoundToInt(LeadingNumber(place.substr(kAnswer.size())))
                : row.Whole("row", 0, figure.InYearlyTable ? kYearlyRows : kPlanRows);
        figure.Cell = row.Text("cell");
        figure.Unit = row.Text("unit");
        figure.Summary = row.Text("summary");
        const bool known =
            figure.Summary.empty() || figure.Summary == "total" || figure.Summary == "last";
        if (!known) row.Refuse("a summary is total or last");
        if (!figures_.try_emplace(row.Text("name"), figure).second) row.Refuse("the name is taken");
    }
}

const NeedsFigure& NeedsFigures::Find(const std::string& name,
                                      const SourceTable::Row& askedBy) const {
    const auto found = figures_.find(name);
    if (found == figures_.end()) askedBy.Refuse("there is no figure \"" + name + "\"");
    return found->second;
}

void CompileCapitalNeeds(const Folders& folders) {
    const NeedsFigures figures(folders);
    WriteFile(folders.Program / "KT41.QVN", CellPairs(folders, figures));
    WriteFile(folders.Program / "KT43.QVN", Summaries(figures));
    const SourceTable pages(folders.Sources / "capital-needs" / "pages.tsv");
    std::filesystem::create_directories(folders.Program / "FMT");
    for (const SourceTable::Row& page : pages.Rows()) {
        WriteFile(folders.Program / "FMT" / (page.Text("format") + ".FMT"),
                  CompileNeedsPage(folders, figures, page.Text("source"), page.Text("currency")));
    }
}

}  // namespace zintra::data
