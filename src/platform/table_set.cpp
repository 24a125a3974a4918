/*
 * Packs a set of table files into one text and reads it back, refusing with BadFileContent
 * whatever doesn't fit. Reading works on a view that shrinks from the front: TakeHeader takes the
 * first line, then TableSet::Read takes one file after another up to the end mark. Names are
 * checked against a fixed list, so a set that was read is complete. The rest builds the headers
 * and file names by which issues are told apart.
 */
#include "platform/table_set.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr std::string_view kMark = "ZinQV tables";
constexpr std::string_view kEnd = "end";
// Read demands exactly these names. A name added here makes it refuse sets that were packed
// without it.
constexpr std::array<std::string_view, 12> kFileNames = {
    "INDEX.QVN",     // how prices have grown
    "LAW.QVN",       // federal and state law
    "KT700.QVN",     // federal rates,
    "KT702.QVN",     // those without the act of 2003,
    "KT711.QVN",     // and those up to 2000
    "KTTXTB91.QVN",  // payroll taxes
    "KT42.QVN",      // Social Security wages
    "KT42B.QVN",     // and benefits
    "KT701.QVN",     // depreciation
    "KTLIFEXP.QVN",  // life expectancy
    "EST.LIV",       // and mortality
    "SEC72.LIV",
};

[[noreturn]] void Refuse(const std::string& problem) {
    throw RuntimeError(ErrorNumber::BadFileContent, problem);
}

// Moves text behind the line end and returns the line without it. The last line needs a line feed
// too: without one the set counts as cut short.
std::string_view TakeLine(std::string_view& text) {
    const std::size_t end = text.find('\n');
    if (end == text.npos) Refuse("The set of tables is cut short.");
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(end + 1);
    return line;
}

int NumberIn(std::string_view text) {
    int number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number that fits an int and isn't negative, so "", "12x", "-1" and
    // "9999999999" are refused.
    if (read.ec != std::errc() || read.ptr != text.data() + text.size() || number < 0) {
        Refuse("The set of tables is damaged: \"" + std::string(text) + "\" is no number.");
    }
    return number;
}

// "ZinQV tables 1 2018 1"
TableIssue TakeHeader(std::string_view& packed) {
    if (!packed.starts_with(kMark)) Refuse("This is no set of tables.");
    // The mark has no line feed, so the line is at least as long as the mark. The example leaves
    // "1", "2018" and "1".
    const std::vector<std::string> words = Split(Trim(TakeLine(packed).substr(kMark.size())), ' ');
    // Checked before the number of words, so that a format with a different header is reported as
    // another version and not as damage.
    if (NumberIn(words[0]) != TableSet::Format) {
        Refuse("The tables were made for another version of the program.");
    }
    if (words.size() != 3) Refuse("The set of tables is damaged.");
    const TableIssue issue{NumberIn(words[1]), NumberIn(words[2])};
    // These limits keep the year at four digits and the number at two at most, which the sort
    // order of TableFileName needs.
    if (issue.Year < 1990 || issue.Year > 2200 || issue.Number < 1 || issue.Number > 99) {
        Refuse("The set of tables has no year.");
    }
    return issue;
}

bool IsTable(std::string_view name) {
    return std::ranges::find(kFileNames, name) != kFileNames.end();
}

}  // namespace

std::string ShownIssue(const TableIssue& issue) {
    return std::to_string(issue.Year) + ", issue " + std::to_string(issue.Number);
}

std::span<const std::string_view> TableSet::FileNames() {
    return kFileNames;
}

std::string TableHeader(const TableIssue& issue) {
    return std::string(kMark) + ' ' + std::to_string(TableSet::Format) + ' ' +
           std::to_string(issue.Year) + ' ' + std::to_string(issue.Number) + '\n';
}

// The view is passed by value, so the caller's stays at the header. The beginning of a set is
// enough if it includes the first line feed.
TableIssue ReadTableHeader(std::string_view packed) {
    return TakeHeader(packed);
}

// After the header each file: its name and length, a line end, its bytes. Then the end mark.
TableSet TableSet::Read(std::string_view packed) {
    TableSet set;
    set.Issue = TakeHeader(packed);
    for (;;) {
        const std::string_view line = TakeLine(packed);
        if (line == kEnd) break;
        const std::size_t blank = line.find(' ');
        const std::string name(line.substr(0, blank));
        if (blank == line.npos || !IsTable(name)) {
            Refuse("The set of tables holds something else: \"" + name + "\".");
        }
        // The content is taken by its length, so it may itself hold line feeds or the word "end".
        // The next name follows its last byte directly.
        const auto length = static_cast<std::size_t>(NumberIn(line.substr(blank + 1)));
        // Needed because substr would silently give a shorter content.
        if (length > packed.size()) Refuse("The set of tables is cut short.");
        if (!set.Files.emplace(name, packed.substr(0, length)).second) {
            Refuse("The set of tables holds " + name + " twice.");
        }
        packed.remove_prefix(length);
    }
    // Unknown and repeated names are refused above, so after this check each table is there
    // exactly once.
    for (const std::string_view name : kFileNames) {
        if (!set.Files.contains(name)) Refuse("The set of tables lacks " + std::string(name) + ".");
    }
    if (!packed.empty()) Refuse("The set of tables goes on after its end.");
    return set;
}

std::string TableSet::Packed() const {
    std::string packed = TableHeader(Issue);
    // The map goes by name, so equal sets give equal bytes. Read accepts the files in any order.
    for (const auto& [name, content] : Files) {
        packed += name + ' ' + std::to_string(content.size()) + '\n' + content;
    }
    return packed + std::string(kEnd) + '\n';
}

Path TablesFolder(const Path& workFolder) {
    return workFolder / "Tables";
}

std::string TableFileName(const TableIssue& issue) {
    const std::string number = std::to_string(issue.Number);
    // The zero keeps issues in order as text: "2018-02.tables" comes before "2018-10.tables",
    // while "2018-2" would come after it.
    return std::to_string(issue.Year) + (number.size() < 2 ? "-0" : "-") + number + ".tables";
}

}  // namespace zintra
