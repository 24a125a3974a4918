// Brings newer tax tables from the update server into the work folder. Nothing changes unless all
// of it went well: the answer and the tables are signed, the set is whole, and the program can
// compute with it. Every step raises a RuntimeError with a text for the planner.
//
// The server holds plain files (tools/pack_tables makes them): the news, and each set of tables.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/station/update_settings.h"
#include "platform/files.h"
#include "platform/table_set.h"

namespace zintra {

struct UpdateNews {
    static constexpr std::string_view File = "news";

    std::string ProgramVersion;  // the newest one
    TableIssue Tables;           // the newest set
    bool TablesFit = true;       // false: only a newer program reads them
    std::string Text;            // what is new, in UTF-8

    static UpdateNews Read(std::string_view content);
    std::string Content() const;
};

class TableUpdate {
  public:
    // Fetches a file of the server; larger ones than `largest` are refused.
    using Download = std::function<std::string(std::string_view file, long largest)>;

    TableUpdate(Files& disk, SettingsStore& store, Download download)
        : disk_(disk), store_(store), download_(std::move(download)) {}

    // Asks the server what is new.
    UpdateNews Ask();
    static bool IsNewerProgram(const UpdateNews& news);
    bool HasNewerTables(const UpdateNews& news) const;
    // The planner went back from these tables: only he gets them again.
    bool WereDropped(const UpdateNews& news) const;
    // Gets the tables of the news. Programs that start from now on use them.
    void Install(const UpdateNews& news);

    TableIssue InUse() const;  // by programs that start now
    // What they would use without the newest set; nothing when that one ships with the program.
    std::optional<TableIssue> Before() const;
    void GoBack();

  private:
    Path FolderOfSets() const { return TablesFolder(disk_.WorkDirectory); }
    std::string GetSigned(std::string_view file, long largest);
    void TryOut(const TableSet& set) const;
    void DropOtherSets(const TableIssue& newest);

    Files& disk_;
    SettingsStore& store_;
    Download download_;
};

}  // namespace zintra
