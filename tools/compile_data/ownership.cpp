// The layouts of the ownership and allocation report: data/reports/ownership.md explains the
// sources and the files that they become.
#include <algorithm>
#include <cstdlib>
#include <set>

#include "core/line.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "reports/ownership_layout.h"
#include "reports/report_format.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

using Row = SourceTable::Row;
constexpr std::size_t kLongestCaption = 25;
constexpr std::size_t kLongestGroup = 17;
constexpr std::size_t kLongestTitle = 11;

// Reads the numbers in the cell "line", separated by spaces. An empty cell gives an empty list,
// which AddRow treats as a case of its own for shares and sums.
std::vector<int> LinesOf(const Row& row) {
    std::vector<int> lines;
    if (row.Empty("line")) return lines;
    for (const std::string& number : Split(row.Text("line"), ' ')) {
        const int line = RoundToInt(LeadingNumber(number));
        // Turning the number back into text catches what LeadingNumber would let pass: "12"
        // survives the round trip, while "012" or "12.5" doesn't. Negative numbers are allowed
        // within the same range, but 0 isn't, which leaves it free as a mark for an empty list in
        // AddRow.
        if (std::to_string(line) != number || std::abs(line) >= LineCount || line == 0) {
            row.Refuse("\"" + number + "\" isn't a line");
        }
        lines.push_back(line);
    }
    return lines;
}

// The captions that all levels of a layout share: ten for rows, then the groups and categories,
// then those of the other rows.
class Captions {
  public:
    // Collects each text once, in the order of its first appearance, so rows with the same text
    // share a number. The numbers depend on this order: moving a row in the source can renumber
    // captions, and the files of all levels must then be written again along with the captions.
    explicit Captions(const SourceTable& source) {
        std::vector<std::string> groups;
        std::vector<std::string> others;
        const auto add = [](std::vector<std::string>& texts, const std::string& text) {
            if (std::ranges::find(texts, text) == texts.end()) texts.push_back(text);
        };
        for (const Row& row : source.Rows()) {
            const std::string kind = row.Text("row");
            const std::string text = row.Text("text");
            const bool group = kind == "group" || kind == "listing";
            // Only the captions of groups have the shorter limit; those of listings are numbered
            // among the groups but may be as long as the others.
            if (text.size() > (kind == "group" ? kLongestGroup : kLongestCaption)) {
                row.Refuse("the text is too long");
            }
            // The text of a "share" row is a number that AddRow reads, not a caption.
            if (kind != "share" && !text.empty()) add(group ? groups : others, text);
        }
        constexpr std::size_t kBefore = ListingCaption - 1;
        // The groups and listings must start at the number ListingCaption, whatever the number of
        // other rows. Empty captions fill the gap: if kBefore is 10 and there are 7 other texts,
        // three empty ones follow and the first group still gets 11. The padding also keeps the
        // iterators below within the list.
        others.resize(std::max(others.size(), kBefore));
        texts_.assign(others.begin(), others.begin() + kBefore);
        texts_.insert(texts_.end(), groups.begin(), groups.end());
        texts_.insert(texts_.end(), others.begin() + kBefore, others.end());
        if (texts_.size() > OwnershipCaptions) {
            source.Rows().back().Refuse("the page has too many captions");
        }
    }

    // Numbers start at 1. A text that isn't in the list gets the number behind the last caption,
    // so the texts asked for should come from the rows that the captions were built from.
    int NumberOf(const std::string& text) const {
        return static_cast<int>(std::ranges::find(texts_, text) - texts_.begin()) + 1;
    }
    std::string Content() const {
        ItemWriter items;
        for (const std::string& text : texts_) items.Line(text);
        return items.Content();
    }

  private:
    std::vector<std::string> texts_;
};

// The rows of a page at one level of detail.
class LayoutWriter {
  public:
    // Keeps references to the rows and captions, so both must outlive the writer. The source needs
    // at least one row, because the kind of the last one decides the layout: "totals" there means
    // columns. That test uses rows_, which therefore has to be declared before overColumns_.
    LayoutWriter(const SourceTable& source, const Captions& captions, char level, bool grouped)
        : rows_(source.Rows()),
          captions_(captions),
          level_(level),
          grouped_(grouped),
          overColumns_(rows_.back().Text("row") == "totals") {}

    // Appends to codes_ and never clears it, so a writer serves for one call and one level.
    std::string Content() {
        if (overColumns_ && level_ == 'B') Add({OwnershipCode::LineTotals});
        if (overColumns_ && level_ == 'C') Add({OwnershipCode::KeepTotals});
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            // A group is set up even when its own row isn't shown at this level, since later sums
            // may still need its lines and its number.
            if (rows_[i].Text("row") == "group") BeginGroup(i);
            if (rows_[i].Text("detail").find(level_) != std::string::npos) AddRow(rows_[i]);
        }
        Add({OwnershipCode::End});
        ItemWriter items;
        for (const int code : codes_) items.Number(code).EndLine();
        return items.Content();
    }

  private:
    void Add(std::initializer_list<int> codes) { codes_.insert(codes_.end(), codes); }
    void AddList(int code, const std::vector<int>& lines, std::initializer_list<int> end) {
        codes_.push_back(code);
        codes_.insert(codes_.end(), lines.begin(), lines.end());
        codes_.push_back(code + 1);
        Add(end);
    }
    int Caption(const Row& row) const { return captions_.NumberOf(row.Text("text")); }

    // Looks ahead from the group's row and gathers its lines before any of them is written,
    // because the heading already lists them. It ignores the level of detail, so a heading or sum
    // also covers rows that this level leaves out.
    void BeginGroup(std::size_t place) {
        group_ = captions_.NumberOf(rows_[place].Text("text"));
        groupLines_.clear();
        groupSets_.clear();
        while (++place < rows_.size()) {
            const std::string kind = rows_[place].Text("row");
            // The group's sum ends it, so the sum's own lines don't count among those of the
            // group.
            if (kind == "group" || kind == "sum" || kind == "total") return;
            for (const int line : LinesOf(rows_[place])) {
                groupLines_.push_back(line);
                if (kind == "sets") groupSets_.push_back(line);
            }
        }
    }

    // The order of the branches matters. In a layout over columns, rows that no earlier branch has
    // taken become single lines, except sums; the last branches therefore see only layouts with
    // one amount. Likewise "sets" rows at level A are taken first, and the later tests for that
    // kind meet only the other levels.
    void AddRow(const Row& row) {
        const std::string kind = row.Text("row");
        const std::vector<int> lines = LinesOf(row);
        if (kind == "group") {
            if (grouped_ && overColumns_) Add({OwnershipCode::Reset});
            if (grouped_) AddList(OwnershipCode::Heading, groupLines_, {group_});
        } else if (kind == "share") {
            const int share = row.Whole("text", 1, OwnershipShares);
            // Without lines, the list gets the single entry 0, so it is never empty. LinesOf
            // refuses a 0 in the source, so this can't be confused with a line.
            AddList(OwnershipCode::Share, lines.empty() ? std::vector{0} : lines, {share});
        } else if (kind == "listing") {
            // One code stands for the whole listing: the first such row writes it and the others
            // add nothing here, though their texts have their places among the captions.
            if (listed_++ == 0) Add({OwnershipCode::Listing});
        } else if (kind == "totals") {
            // The lines that AddLine held back at level C are put in here, before the totals.
            codes_.insert(codes_.end(), behindGroups_.begin(), behindGroups_.end());
            Add({OwnershipCode::Totals, OwnershipCode::Percentages});
        } else if (kind == "sets" && level_ == 'A') {
            codes_.insert(codes_.end(), lines.begin(), lines.end());
        } else if (kind == "before") {
            Add({OwnershipCode::YearBefore});
            AddList(OwnershipCode::List, lines, {Caption(row), 0});
            Add({OwnershipCode::Reset});
        } else if (kind == "total" || kind == "rate" || (overColumns_ && kind != "sum")) {
            AddLine(row, lines);
        } else if (kind == "sum" && overColumns_) {
            AddList(OwnershipCode::Sum, groupSets_, {group_});
        } else if (kind == "sum" || kind == "line" || kind == "sets") {
            // A sum that names no lines stands for the whole group and takes the group's lines and
            // caption. With lines of its own, it uses these and its own text.
            const bool ofGroup = kind == "sum" && lines.empty();
            AddList(OwnershipCode::List, ofGroup ? groupLines_ : lines,
                    {ofGroup ? group_ : Caption(row), 0});
        } else {
            row.Refuse("\"" + kind + "\" isn't a kind of row");
        }
    }

    // In the shortest report, what stands in a group follows behind all groups.
    void AddLine(const Row& row, const std::vector<int>& lines) {
        if (lines.size() != 1) row.Refuse("needs one line");
        if (row.Text("row") == "rate" && !IsRateLine(lines.front())) {
            row.Refuse("src/reports/report_format.cpp doesn't name the line among the percentages");
        }
        std::vector<int>& codes = overColumns_ && level_ == 'C' ? behindGroups_ : codes_;
        if (row.Text("text").empty()) {
            codes.push_back(lines.front());
        } else {
            codes.insert(codes.end(), {OwnershipCode::Caption, Caption(row), lines.front(),
                                       OwnershipCode::Reset});
        }
    }

    const std::vector<Row>& rows_;
    const Captions& captions_;
    const char level_;
    const bool grouped_;
    const bool overColumns_;  // assets spread over columns, not an amount with its shares
    std::vector<int> codes_;
    std::vector<int> behindGroups_;
    std::vector<int> groupLines_;
    std::vector<int> groupSets_;
    int group_ = 0;
    int listed_ = 0;
};

// Each page has a row for every asset; cash has no data sets, so it is never one of "sets".
void CheckAssets(const SourceTable& source) {
    std::multiset<int> shown;
    for (const Row& row : source.Rows()) {
        const std::string kind = row.Text("row");
        if (kind != "sets" && kind != "line") continue;
        for (const int line : LinesOf(row)) shown.insert(line);
    }
    for (int line = Line::BankAccountBalance; line <= Line::AnnuityValue; ++line) {
        if (shown.count(line) != 1) {
            source.Rows().back().Refuse("line " + std::to_string(line) + " has " +
                                        std::to_string(shown.count(line)) + " rows");
        }
    }
    if (shown.count(Line::EndingCashBalance) != 1) source.Rows().back().Refuse("cash is missing");
}

// The titles of all pages share one source, so the columns are picked by page, in the order of
// their rows. The file has three lines: the upper titles, the lower titles, and the title of the
// page.
std::string Titles(const SourceTable& columns, const Row& page) {
    std::vector<std::string> upper;
    std::vector<std::string> lower;
    for (const Row& column : columns.Rows()) {
        if (column.Text("page") != page.Text("page")) continue;
        for (const char* line : {"upper", "lower"}) {
            if (column.Text(line).size() > kLongestTitle) column.Refuse("the title is too long");
        }
        upper.push_back(column.Text("upper"));
        lower.push_back(column.Text("lower"));
    }
    if (upper.size() != AssetColumns) page.Refuse("the page needs titles of five columns");
    ItemWriter items;
    for (const std::string& title : upper) items.Text(title);
    items.EndLine();
    for (const std::string& title : lower) items.Text(title);
    return items.EndLine().Text(page.Text("title")).EndLine().Content();
}

}  // namespace

void CompileOwnership(const Folders& folders) {
    const auto sourceOf = [&](const std::string& name) {
        return SourceTable(folders.Sources / "reports" / (name + ".tsv"));
    };
    const std::filesystem::path target = folders.Program / "FMT";
    std::filesystem::create_directories(target);
    const SourceTable pages = sourceOf("ownership-pages");
    const SourceTable columns = sourceOf("ownership-columns");
    constexpr int kLastPageOfAssets = 4;
    for (const Row& page : pages.Rows()) {
        const SourceTable source = sourceOf(page.Text("rows"));
        // Only pages up to kLastPageOfAssets must show each asset exactly once.
        if (page.Whole("page", 0, 6) <= kLastPageOfAssets) CheckAssets(source);
        // One set of captions serves all three levels, because their codes refer to captions by
        // number and the page has a single caption file.
        const Captions captions(source);
        const std::string name = page.Text("codes");
        WriteFile(target / (name + ".FMT"), captions.Content());
        WriteFile(target / (page.Text("titles") + ".FMT"), Titles(columns, page));
        for (const char level : {'A', 'B', 'C'}) {
            // Each level needs a new writer, since the codes, the current group and the count of
            // listings build up inside it.
            LayoutWriter layout(source, captions, level, page.Text("layout") == "grouped");
            WriteFile(target / (name + level + ".FMT"), layout.Content());
        }
    }
}

}  // namespace zintra::data
