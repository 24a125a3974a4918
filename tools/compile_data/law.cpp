// LAW.QVN: all tables of tax law, as core/tables/year_tables.h tells.
#include <map>

#include "core/tables/year_tables.h"
#include "platform/error.h"
#include "platform/table_set.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

// A source with a column "table" holds several tables: "new-york" with "city" is "new-york city".
void AddTables(const std::filesystem::path& file, std::map<std::string, std::string>& tables) {
    const SourceTable source(file);
    std::string header = "from_year";
    for (const std::string& column : source.Columns()) {
        if (column != "from_year" && column != "table") header += '\t' + column;
    }
    for (const SourceTable::Row& row : source.Rows()) {
        std::string name = file.stem().string();
        if (source.HasColumn("table")) name += ' ' + row.Text("table");
        std::string& text = tables.try_emplace(name, header + '\n').first->second;
        text += row.Text("from_year");
        for (const std::string& column : source.Columns()) {
            if (column != "from_year" && column != "table") text += '\t' + row.Text(column);
        }
        text += '\n';
    }
}

}  // namespace

void CompileLaw(const Folders& folders) {
    std::map<std::string, std::string> tables;
    for (const char* folder : {"federal", "states"}) {
        if (!exists(folders.Sources / folder)) continue;
        for (const auto& file : std::filesystem::directory_iterator(folders.Sources / folder)) {
            AddTables(file.path(), tables);
        }
    }
    std::string content;
    for (const auto& [name, text] : tables) content += "table\t" + name + '\n' + text;
    content += std::string(YearTables::EndMark) + '\n';
    YearTables check(content);  // refuses what the program couldn't read
    WriteFile(folders.Program / "LAW.QVN", content);
}

void CompileTableIssue(const Folders& folders) {
    const SourceTable source(folders.Sources / "tables.tsv");
    const SourceTable::Row& row = source.Rows().at(0);
    WriteFile(folders.Program / TableSet::ShippedIssue,
              TableHeader({row.Whole("year", 1990, 2200), row.Whole("issue", 1, 99)}));
}

}  // namespace zintra::data
