// The tables that follow the tax law from year to year. One set ships with the program. Later ones
// arrive as a whole in the work folder, each as one file, so that a single rename switches them on
// and none is ever half there.
#pragma once

#include <compare>
#include <map>
#include <span>
#include <string>
#include <string_view>

#include "platform/file_names.h"

namespace zintra {

struct TableIssue {
    int Year = 0;    // whose tax law the tables know
    int Number = 0;  // within the year, from 1
    auto operator<=>(const TableIssue&) const = default;
};
std::string ShownIssue(const TableIssue& issue);  // "2018, issue 1"

class TableSet {
  public:
    // Goes up when the program reads its tables in another way: sets of another format aren't used.
    static constexpr int Format = 1;
    static constexpr std::string_view ShippedIssue = "TABLES.QVN";
    static std::span<const std::string_view> FileNames();  // each set has just these

    TableIssue Issue;
    std::map<std::string, std::string, std::less<>> Files;

    // Read raises BadFileContent, with what is wrong, for all that Packed doesn't write.
    static TableSet Read(std::string_view packed);
    std::string Packed() const;
};

// The first line of a set; all that the shipped one has in ShippedIssue.
std::string TableHeader(const TableIssue& issue);
TableIssue ReadTableHeader(std::string_view packed);

// Where sets lie in the work folder, and how they are called there: sorted by name, the newest
// last.
Path TablesFolder(const Path& workFolder);
std::string TableFileName(const TableIssue& issue);
inline constexpr std::string_view TableFilePattern = "*.tables";

}  // namespace zintra
