// Text files of items. In most a comma or a line end separates them, quotes keep both, and a quote
// within quotes is doubled. Tables of the program folder have tabs between their cells.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zintra {

class ItemReader {
  public:
    explicit ItemReader(std::string_view content);  // refers to the content, keeps no copy

    bool AtEnd() const { return position_ >= content_.size(); }
    // The next item without its quotes or the blanks around it; past the end raises
    // PastEndOfFile.
    std::string Item();
    double Number();
    int WholeNumber();  // an Int16; halves to the even one, Overflow outside
    // The rest of the line as it stands.
    std::string Line();

  private:
    std::string QuotedItem();
    void CheckNotAtEnd() const;
    void SkipLineEnd();

    std::string_view content_;
    std::size_t position_ = 0;
};

// Builds such a text: strings in quotes, numbers with a point, lines ended by CR LF.
class ItemWriter {
  public:
    ItemWriter& Text(std::string_view text);
    ItemWriter& Number(double value);
    ItemWriter& EndLine();
    ItemWriter& Line(std::string_view text);  // a line as it stands, without quotes

    const std::string& Content() const { return content_; }

  private:
    void Separate();

    std::string content_;
    bool first_ = true;
};

// The cells of each row of a table: "#" begins a comment, and the first row names the columns.
std::vector<std::vector<std::string>> TableRows(std::string_view table);

}  // namespace zintra
