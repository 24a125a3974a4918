#include "tools/pack_tables/pack.h"

#include "tools/compile_data/source_table.h"
#include "updater/signature.h"
#include "updater/table_update.h"

namespace zintra {

void PackTables(const Path& programFolder, const std::string& secretKey, const Path& serverFolder,
                const std::string& programVersion, const std::string& text) {
    TableSet set;
    set.Issue = ReadTableHeader(data::ReadFile(programFolder / TableSet::ShippedIssue));
    for (const std::string_view name : TableSet::FileNames()) {
        set.Files[std::string(name)] = data::ReadFile(programFolder / name);
    }
    const UpdateNews news{programVersion, set.Issue, true, text};
    std::filesystem::create_directories(serverFolder);
    // The news last: it must not name a set that isn't there yet.
    data::WriteFile(serverFolder / TableFileName(set.Issue), Sign(set.Packed(), secretKey));
    data::WriteFile(serverFolder / UpdateNews::File, Sign(news.Content(), secretKey));
}

}  // namespace zintra
