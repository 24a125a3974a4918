// SCRIPT.QVN, the dictionary of the states and of the usual asset classes, and HELP.QVN, the help
// texts of the input form by number.
#include <array>
#include <charconv>
#include <map>

#include "core/tables/asset_class.h"
#include "core/tables/state_dictionary.h"
#include "platform/bytes.h"
#include "platform/text.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

// The file begins with a directory of numbered sections: entry n holds the negated position of
// section n, counted from 1, or 0 when there is none.
class Dictionary {
  public:
    // Reserves the 1000 bytes of the directory as zeros, so an entry without a section needs
    // nothing more.
    Dictionary() { file_.Bytes(std::string(4 * LastEntry, '\0')); }

    int NextPosition() const { return static_cast<int>(file_.Content().size()) + 1; }
    // Must be called before the section's first byte is written, as it records the position of the
    // next byte. Entry 201 lies at offset 800; a section right behind the directory would get
    // -1001.
    void BeginSection(int entry) {
        ByteWriter position;
        position.Int32(-NextPosition());
        file_.Content().replace(4 * static_cast<std::size_t>(entry - 1), 4, position.Content());
    }
    ByteWriter& File() { return file_; }

  private:
    static constexpr int LastEntry = 250;
    ByteWriter file_;
};

// --- States ----------------------------------------------------------------------------------

constexpr int FirstGroupEntry = 200;  // group 1 is entry 201
constexpr int LastGroup = 49;
constexpr int FirstInput = 243;
constexpr int LastInput = 253;

struct StateGroup {
    std::vector<int> Codes;
    // The rows by line number. They point into the table that ReadGroups was given, so that table
    // must outlive the groups.
    std::map<int, const SourceTable::Row*> Lines;
};

std::vector<int> StateCodes(const SourceTable::Row& row, int group) {
    std::vector<int> codes;
    for (const std::string& part : Split(row.Text("state_codes"), ',')) {
        const std::string text(Trim(part));
        int code = -1;
        std::from_chars(text.data(), text.data() + text.size(), code);
        // The code stays -1 when no number can be read. The text must come back unchanged, so "7x"
        // and "07" are refused, and so is an empty part.
        if (std::to_string(code) != text || code > 499 || StateGroupOf(code) != group) {
            row.Refuse("state code \"" + text + "\" doesn't belong to group " +
                       std::to_string(group));
        }
        codes.push_back(code);
    }
    return codes;
}

std::map<int, StateGroup> ReadGroups(const SourceTable& source) {
    std::map<int, StateGroup> groups;
    for (const auto& row : source.Rows()) {
        const int number = row.Whole("group", 1, LastGroup);
        const int line = row.Whole("line", 0, 538);
        // Lets through 0, 243 to 253, 444 to 458 and 521 to 538, the lines that WriteGroup writes;
        // 300 is refused.
        if (line != 0 && !(line >= FirstInput && line <= LastInput) &&
            !(line >= 444 && line <= 458) && line < 521) {
            row.Refuse("line " + std::to_string(line) + " has the same name in every state");
        }
        if (row.Text("name").size() > 25) row.Refuse("name has more than 25 characters");
        StateGroup& group = groups[number];
        group.Codes = StateCodes(row, number);
        if (!group.Lines.emplace(line, &row).second) {
            row.Refuse("line " + std::to_string(line) + " comes twice in the group");
        }
    }
    return groups;
}

// Names have a fixed width of 25 and no length in front. A longer one would be cut here, which is
// why ReadGroups refuses it.
void WriteName(ByteWriter& file, std::string name) {
    name.resize(25, ' ');
    file.Bytes(name);
}

// An input that the group doesn't name still gets a full record, so that each of the eleven keeps
// its place. The help position is 0 where there is no help text.
void WriteInput(ByteWriter& file, const SourceTable::Row* row, int helpPosition) {
    WriteName(file, row == nullptr ? "Z" : row->Text("name"));  // Z: the state doesn't use it
    file.Int16(row == nullptr ? 0 : row->Whole("field_kind", 0, 99));
    file.CountedString(row == nullptr ? "" : row->Text("help_line"));
    file.Int32(helpPosition);
}

// Writes the help texts of a group and then its section: the state codes, the eleven inputs and 34
// result names. A missing result name is taken from common, which is group 1; a missing input is
// not.
void WriteGroup(Dictionary& dictionary, int number, const StateGroup& group,
                const StateGroup& common) {
    ByteWriter& file = dictionary.File();
    const auto rowOf = [&](const StateGroup& of, int line) {
        const auto found = of.Lines.find(line);
        return found == of.Lines.end() ? nullptr : found->second;
    };

    // Help texts go before the section because each input record holds the position of its text,
    // which must be known by then. Unlike those in the directory, these positions aren't negated.
    std::array<int, LastInput - FirstInput + 1> helpPositions{};
    for (int line = FirstInput; line <= LastInput; ++line) {
        const SourceTable::Row* row = rowOf(group, line);
        if (row == nullptr || row->Empty("help_text")) continue;
        helpPositions[static_cast<std::size_t>(line - FirstInput)] = dictionary.NextPosition();
        file.Int16(1);
        file.CountedString(row->Text("help_text"));
    }

    dictionary.BeginSection(FirstGroupEntry + number);
    // Group 1 gets no list of codes, not even a count.
    if (number > 1) {
        file.Int16(static_cast<long>(group.Codes.size()));
        for (const int code : group.Codes) file.Int16(code);
    }
    file.Int16(0);
    for (int line = FirstInput; line <= LastInput; ++line) {
        WriteInput(file, rowOf(group, line),
                   helpPositions[static_cast<std::size_t>(line - FirstInput)]);
    }
    file.Int16(0);
    const auto writeResults = [&](int first, int last) {
        for (int line = first; line <= last; ++line) {
            const SourceTable::Row* own = rowOf(group, line);
            const SourceTable::Row* row = own != nullptr ? own : rowOf(common, line);
            if (row == nullptr) {
                // Some row is needed to name the place in the source. There is at least one, as
                // ReadGroups makes a group only along with a row.
                group.Lines.begin()->second->Refuse("neither this group nor the first names line " +
                                                    std::to_string(line));
            }
            WriteName(file, row->Text("name"));
        }
    };
    // These are 1, 15 and 18 names. No line number is written with them, so their order and number
    // must stay fixed.
    writeResults(0, 0);
    writeResults(444, 458);
    writeResults(521, 538);
}

// --- Assets ----------------------------------------------------------------------------------

void WriteAssetClasses(Dictionary& dictionary, const SourceTable& source) {
    dictionary.BeginSection(UsualAssetClasses::DictionarySection);
    ByteWriter& file = dictionary.File();
    for (int unused = 0; unused < 3; ++unused) file.Int16(0);
    int type = Line::BeginningCash;
    for (const auto& row : source.Rows()) {
        // The range is a single value, so a gap, a repeat or a wrong order is refused. The type
        // isn't written: the place of the pair tells it.
        row.Whole("set_type", type, type);  // every type, in order
        file.Int16(row.Whole("category", 1, 7));
        file.Int16(row.Whole("risk", 0, 5));
        ++type;
    }
    // By now the type is one past the last row; if that is still an asset type, the table ended
    // too early.
    if (IsAssetType(type)) source.Rows().back().Refuse("classes of other assets are missing");
}

// --- Help ------------------------------------------------------------------------------------

// \n stands for a line end, \t for a tab, \s for a blank.
std::string Unescaped(const SourceTable::Row& row, std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\') {
            result += text[i];
            continue;
        }
        // A backslash at the very end yields a null character here and is refused like any unknown
        // letter.
        switch (++i < text.size() ? text[i] : '\0') {
            case 'n':
                result += CrLf;
                break;
            case 't':
                result += TabChar;
                break;
            case 's':
                result += ' ';
                break;
            default:
                row.Refuse("only \\n, \\t and \\s can follow a backslash");
        }
    }
    return result;
}

std::string HelpFile(const SourceTable& source) {
    ByteWriter file;
    file.Int16(static_cast<long>(source.Rows().size()));
    int previous = 0;
    for (const auto& row : source.Rows()) {
        // The lowest value allowed is one above the previous number, so numbers rise and can't
        // repeat: after 7, another 7 is refused.
        previous = row.Whole("number", previous + 1, 23205);
        file.Int16(previous);
        file.CountedString(Unescaped(row, row.Text("text")));
    }
    return file.Content();
}

}  // namespace

void CompileScript(const Folders& folders) {
    const SourceTable states(folders.Sources / "state-groups.tsv");
    const std::map<int, StateGroup> groups = ReadGroups(states);
    // Group 1 supplies the result names that other groups leave out, so the lookup of it below
    // relies on this check.
    if (!groups.contains(1)) throw SourceError(states.File().string() + ": has no group 1");
    Dictionary dictionary;
    for (const auto& [number, group] : groups) {
        WriteGroup(dictionary, number, group, groups.at(1));
    }
    WriteAssetClasses(dictionary, SourceTable(folders.Sources / "usual-classes.tsv"));
    // Reached only when all sections are built, so a row refused above leaves an existing
    // SCRIPT.QVN as it was.
    WriteFile(folders.Program / "SCRIPT.QVN", dictionary.File().Content());
    WriteFile(folders.Program / "HELP.QVN",
              HelpFile(SourceTable(folders.Sources / "field-help.tsv")));
}

}  // namespace zintra::data
