/*
 * Reads and writes texts of items, and splits tables into cells. ItemReader moves one position
 * through its view; reading an item also takes the comma or line end behind it, so the next Item
 * or Line starts right at its own text. ItemWriter puts a comma before an item unless it is the
 * first of its line, and TableRows uses Split twice, for lines and then for cells.
 */
#include "platform/text_items.h"

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {
constexpr char kEndOfFileMark = '\x1A';  // older editors end a text file with it
}

ItemReader::ItemReader(std::string_view content) : content_(content) {
    if (content_.ends_with(kEndOfFileMark)) content_.remove_suffix(1);
}

std::string ItemReader::Item() {
    CheckNotAtEnd();
    while (!AtEnd() && content_[position_] == ' ') ++position_;
    std::string item;
    if (!AtEnd() && content_[position_] == QuoteChar) item = QuotedItem();
    const std::size_t end = std::min(content_.find_first_of(",\r\n", position_), content_.size());
    // Whatever stands between a closing quote and the separator joins the item: "a" b, gives a b.
    // For the usual quoted item this adds nothing.
    item += TrimRight(content_.substr(position_, end - position_));
    position_ = end;
    if (!AtEnd() && content_[position_] == ',') {
        ++position_;
    } else {
        SkipLineEnd();
    }
    return item;
}

std::string ItemReader::QuotedItem() {
    std::string item;
    for (++position_; !AtEnd(); ++position_) {
        if (content_[position_] == QuoteChar) {
            ++position_;
            // A second quote directly behind is a doubled one: it is added, and the item goes on.
            // "a""b" gives a"b; without a closing quote the item runs to the end of the content.
            if (AtEnd() || content_[position_] != QuoteChar) return item;
        }
        item += content_[position_];
    }
    return item;
}

double ItemReader::Number() {
    return LeadingNumber(Item());
}

int ItemReader::WholeNumber() {
    return RoundToInt16(Number());
}

std::string ItemReader::Line() {
    CheckNotAtEnd();
    const std::size_t end = std::min(content_.find_first_of("\r\n", position_), content_.size());
    const std::string_view line = content_.substr(position_, end - position_);
    position_ = end;
    SkipLineEnd();
    return std::string(line);
}

void ItemReader::CheckNotAtEnd() const {
    if (AtEnd()) throw RuntimeError(ErrorNumber::PastEndOfFile, "Input past end of file");
}

void ItemReader::SkipLineEnd() {
    // CR LF, LF and CR alone each count as one line end. No more than one is taken, so an empty
    // line remains as an empty item.
    if (!AtEnd() && content_[position_] == '\r') ++position_;
    if (!AtEnd() && content_[position_] == '\n') ++position_;
}

ItemWriter& ItemWriter::Text(std::string_view text) {
    Separate();
    content_.append(1, QuoteChar).append(Replace(text, "\"", "\"\"")).append(1, QuoteChar);
    return *this;
}

ItemWriter& ItemWriter::Number(double value) {
    Separate();
    content_ += DecimalText(value);
    return *this;
}

ItemWriter& ItemWriter::EndLine() {
    content_ += CrLf;
    first_ = true;
    return *this;
}

ItemWriter& ItemWriter::Line(std::string_view text) {
    content_ += text;
    return EndLine();
}

void ItemWriter::Separate() {
    if (!first_) content_ += ',';
    first_ = false;
}

// --- Tables -------------------------------------------------------------------------------------

std::vector<std::vector<std::string>> TableRows(std::string_view table) {
    std::vector<std::vector<std::string>> rows;
    for (std::string& line : Split(table, '\n')) {
        if (line.ends_with('\r')) line.pop_back();
        if (!line.empty() && !line.starts_with('#')) rows.push_back(Split(line, TabChar));
    }
    // Comments and empty lines are gone by now, so this is the row of column names even below a
    // leading comment.
    if (!rows.empty()) rows.erase(rows.begin());
    return rows;
}

}  // namespace zintra
