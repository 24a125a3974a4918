// Estate and gift tax tables: one file for each period of the law, with a record for each band of
// the table: the upper limit and the rate.
#include "platform/text_items.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

constexpr double NoLimit = 2e15;

void WriteSchedule(const SourceTable& table, const std::string& column,
                   const std::filesystem::path& file) {
    ItemWriter items;
    double before = -1;
    for (const auto& row : table.Rows()) {
        const double limit = row.Number("up_to", 0, NoLimit);
        if (limit <= before) row.Refuse("the limits have to rise");
        before = limit;
        items.Number(limit).Number(row.Number(column, 0, 1)).EndLine();
    }
    WriteFile(file, items.Content());
}

}  // namespace

void CompileEstateTaxes(const Folders& folders) {
    const std::filesystem::path sources = folders.Sources / "estate";
    const SourceTable files(sources / "files.tsv");
    for (const char* name : {"tax-rates", "state-death-tax-credit"}) {
        const SourceTable table(sources / (std::string(name) + ".tsv"));
        for (const auto& row : files.Rows()) {
            if (row.Text("table") != name) continue;
            WriteSchedule(table, row.Text("column"), folders.Program / row.Text("file"));
        }
    }
}

}  // namespace zintra::data
