// KT84.QVN: the rows of the estate tax report, as numbers.
#include "platform/text_items.h"
#include "reports/estate_rows.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

int CodeOf(const SourceTable::Row& row) {
    const std::string kind = row.Text("row");
    if (kind == "underline") return EstateRowCode::Underline;
    if (kind == "blank") return EstateRowCode::EmptyLine;
    const int figure = row.Whole("row", 1, EstateRowCode::LastFigure);
    if (row.Text("shown") == "always") return -figure;
    if (row.Text("shown") != "if any") row.Refuse("is shown always or if any");
    return figure;
}

}  // namespace

void CompileEstateReport(const Folders& folders) {
    const SourceTable source(folders.Sources / "estate" / "report-rows.tsv");
    ItemWriter items;
    int count = 0;
    for (const auto& row : source.Rows()) {
        if (++count >= EstateRowCode::Count) row.Refuse("the report has too many rows");
        items.Number(CodeOf(row)).EndLine();
    }
    for (; count < EstateRowCode::Count; ++count) items.Number(EstateRowCode::End).EndLine();
    WriteFile(folders.Program / "KT84.QVN", items.Content());
}

}  // namespace zintra::data
