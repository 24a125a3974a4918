/*
 * Loads a whole table into memory, checks its shape while reading, and leaves the values to be
 * checked when a caller asks for them with a range. The constructor takes the first line that is
 * neither empty nor a comment as the header and turns the later ones into rows. A row finds a
 * field through the columns of its table, so it can be used only while that table lives. Whatever
 * is refused ends in a SourceError, and so does a file that can't be read or written.
 */
#include "tools/compile_data/source_table.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>

#include "platform/text.h"

namespace zintra::data {

namespace {

[[noreturn]] void RefuseLine(const std::filesystem::path& file, int line,
                             const std::string& reason) {
    throw SourceError(file.string() + ":" + std::to_string(line) + ": " + reason);
}

// Gives the shortest text that reads back as the same value, so a bound of 1e7 appears as 1e+07.
// The 32 characters are enough for any double in this form.
std::string NumberName(double value) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

template <typename T>
T ParseNumber(const SourceTable::Row& row, std::string_view column, const std::string& text,
              T lowest, T highest) {
    T value{};
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // The parser takes neither leading blanks nor a plus sign, and comparing stop with end refuses
    // whatever follows the number, as in "12x". An empty field fails too.
    if (error != std::errc() || stop != end) {
        row.Refuse(std::string(column) + " \"" + text + "\" isn't a number that fits here");
    }
    // Written as a negation so that "nan", which from_chars accepts for a double, is refused: it
    // fails both comparisons.
    if (!(value >= lowest && value <= highest)) {
        row.Refuse(std::string(column) + " " + text + " is outside " + NumberName(lowest) + " to " +
                   NumberName(highest));
    }
    return value;
}

}  // namespace

SourceTable::SourceTable(const std::filesystem::path& file) : file_(file) {
    int number = 0;
    for (std::string& utf8 : Split(ReadFile(file), '\n')) {
        ++number;
        // Comes before the test for an empty line, so that a blank line ending in CR LF is skipped
        // too.
        if (!utf8.empty() && utf8.back() == '\r') utf8.pop_back();
        if (utf8.empty() || utf8.front() == '#') continue;
        const std::optional<std::string> text = TextFromUtf8(utf8);
        if (!text) RefuseLine(file, number, "has a character that Windows-1252 doesn't know");

        std::vector<std::string> fields = Split(*text, '\t');
        if (columns_.empty()) {
            columns_ = std::move(fields);
            continue;
        }
        // Equal counts let Field use the place of a column as an index into any row.
        if (fields.size() != columns_.size()) {
            RefuseLine(file, number,
                       "has " + std::to_string(fields.size()) + " fields, the header has " +
                           std::to_string(columns_.size()));
        }
        Row row;
        row.table_ = this;
        row.line_ = number;
        row.fields_ = std::move(fields);
        rows_.push_back(std::move(row));
    }
    // Callers can rely on a first and a last row; a header alone isn't enough.
    if (rows_.empty()) throw SourceError(file.string() + ": has no rows");
}

bool SourceTable::HasColumn(std::string_view column) const {
    return std::find(columns_.begin(), columns_.end(), column) != columns_.end();
}

const std::string& SourceTable::Row::Field(std::string_view column) const {
    const auto& columns = table_->columns_;
    const auto found = std::find(columns.begin(), columns.end(), column);
    if (found == columns.end()) {
        throw SourceError(table_->file_.string() + ": has no column " + std::string(column));
    }
    return fields_[static_cast<std::size_t>(found - columns.begin())];
}

std::string SourceTable::Row::Text(std::string_view column) const {
    return Field(column);
}

bool SourceTable::Row::Empty(std::string_view column) const {
    return Field(column).empty();
}

int SourceTable::Row::Whole(std::string_view column, int lowest, int highest) const {
    return ParseNumber<int>(*this, column, Field(column), lowest, highest);
}

// The default isn't held against the range, so a caller can choose one outside it.
int SourceTable::Row::Whole(std::string_view column, int lowest, int highest, int whenEmpty) const {
    return Empty(column) ? whenEmpty : Whole(column, lowest, highest);
}

double SourceTable::Row::Number(std::string_view column, double lowest, double highest) const {
    return ParseNumber<double>(*this, column, Field(column), lowest, highest);
}

double SourceTable::Row::Number(std::string_view column, double lowest, double highest,
                                double whenEmpty) const {
    return Empty(column) ? whenEmpty : Number(column, lowest, highest);
}

void SourceTable::Row::Refuse(const std::string& reason) const {
    RefuseLine(table_->file_, line_, reason);
}

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string content{std::istreambuf_iterator<char>(stream), std::istreambuf_iterator<char>()};
    // Catches a file that couldn't be opened; an empty file passes and gives an empty text.
    if (!stream) throw SourceError(file.string() + ": can't be read");
    return content;
}

void WriteFile(const std::filesystem::path& file, std::string_view content) {
    std::ofstream stream(file, std::ios::binary | std::ios::trunc);
    stream.write(content.data(), static_cast<std::streamsize>(content.size()));
    // Closing writes out what is still buffered, so the check has to come after it to see that
    // fail.
    stream.close();
    if (!stream) throw SourceError(file.string() + ": can't be written");
}

}  // namespace zintra::data
