// The layouts of the financial reports, a file for each level of detail. data/reports/README.md
// explains the sources.
#include <algorithm>
#include <cstdlib>

#include "core/line.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "reports/report_format.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

using Row = SourceTable::Row;
constexpr std::string_view kRule = "----------";
constexpr int kLastLine = 645;
constexpr int kLastInputLine = 350;  // those whose data sets can be listed

// An empty field gives an empty list, and the callers decide whether that will do. A number may be
// negative; without its sign it runs from 1 to kLastLine.
std::vector<int> LinesOf(const Row& row) {
    std::vector<int> lines;
    if (row.Empty("line")) return lines;
    for (const std::string& number : Split(row.Text("line"), ' ')) {
        const int line = RoundToInt(LeadingNumber(number));
        // Turning the number back into text catches whatever is read only in part or spelled in
        // another way: "007" gives 7, whose text "7" differs, so the row is refused.
        if (std::to_string(line) != number || std::abs(line) > kLastLine || line == 0) {
            row.Refuse("\"" + number + "\" isn't a line");
        }
        lines.push_back(line);
    }
    return lines;
}

// One report at one level of detail.
class FormatWriter {
  public:
    FormatWriter(const std::string& title, char level, bool startOfYear,
                 const std::vector<std::string>& lineNames)
        : level_(level), startOfYear_(startOfYear), lineNames_(lineNames) {
        // The title is numbered before any other text, so it gets number 1 and comes first in the
        // file.
        TextNumber(title);
        if (startOfYear_) codes_.push_back(FormatCode::YearBefore);
    }

    void AddRows(const std::vector<Row>& rows);
    std::string Content(const Row& report) const;

  private:
    void AddGroup(const Row& group, const std::vector<Row>& rows, std::size_t place);
    void AddInvestments(const std::vector<Row>& rows);
    void AddRow(const Row& row);
    void AddSum(const Row& row);
    void AddLine(const Row& row, int line);
    void Add(std::initializer_list<int> codes) { codes_.insert(codes_.end(), codes); }
    void AddList(int code, const std::vector<int>& lines);
    void ListDataSets(bool wanted);
    int TextNumber(const std::string& text);
    // The column holds the letters of the levels that show the row, so "AB" leaves it out at level
    // C.
    bool Shows(const Row& row) const {
        return row.Text("detail").find(level_) != std::string::npos;
    }

    char level_;
    bool startOfYear_;
    const std::vector<std::string>& lineNames_;
    std::vector<std::string> texts_;
    std::vector<int> codes_;
    // The mode in force after the codes so far. A report starts with data sets listed and needs no
    // code for that.
    bool listsDataSets_ = true;
    // Becomes true with the first row or heading, so that no empty row opens the report.
    bool begun_ = false;
    // Text and lines of the group met last, shown or not, for a sum that comes later.
    std::string groupText_;
    std::vector<int> groupLines_;
};

// The first row decides the layout: a table that opens with an investment goes wholly to
// AddInvestments, which writes its own End.
void FormatWriter::AddRows(const std::vector<Row>& rows) {
    if (!rows.empty() && rows.front().Text("row") == "investment") return AddInvestments(rows);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (rows[i].Text("row") == "group") {
            // Called for a hidden group too, as a later sum may need its text and lines. AddGroup
            // only reads ahead; the loop still visits the group's rows.
            AddGroup(rows[i], rows, i + 1);
        } else if (Shows(rows[i])) {
            AddRow(rows[i]);
        }
    }
    codes_.push_back(FormatCode::End);
}

// Kinds of data sets, each with its value, its debt and the lines that all kinds share.
void FormatWriter::AddInvestments(const std::vector<Row>& rows) {
    constexpr int kNoDebt = 345;  // a line that no data set has: the second place is the debt's
    // The captions and lines under every kind, gathered once and repeated in each block. An
    // investment with the lines "12 101" becomes 12 101 345, then these codes, then
    // DataSetBlockEnd.
    std::vector<int> shared;
    for (const Row& row : rows) {
        if (row.Text("row") == "investment" || !Shows(row)) continue;
        if (row.Text("row") != "line") row.Refuse("stands among investments, which take lines");
        const std::vector<int> lines = LinesOf(row);
        shared.insert(shared.end(), {FormatCode::Caption, TextNumber(row.Text("text"))});
        shared.insert(shared.end(), lines.begin(), lines.end());
    }
    codes_.push_back(FormatCode::DataSetBlock);
    for (const Row& row : rows) {
        if (row.Text("row") != "investment") continue;
        const std::vector<int> own = LinesOf(row);  // kind of data set, value, debt
        if (own.size() != 2 && own.size() != 3) row.Refuse("needs a kind of data set and a value");
        Add({own[0], own[1], own.size() == 3 ? own[2] : kNoDebt});
        codes_.insert(codes_.end(), shared.begin(), shared.end());
        codes_.push_back(FormatCode::DataSetBlockEnd);
    }
    Add({FormatCode::DataSetBlockEnd, FormatCode::End});
}

// The heading, under an empty row, where one of the group's rows has an amount.
void FormatWriter::AddGroup(const Row& group, const std::vector<Row>& rows, std::size_t place) {
    groupText_ = group.Text("text");
    groupLines_.clear();
    // Stops at the next group, sum or total. Rows that this level hides count as well, so a sum
    // still covers lines whose rows are left out.
    for (; place < rows.size(); ++place) {
        const std::string kind = rows[place].Text("row");
        if (kind == "group" || kind == "sum" || kind == "total") break;
        const std::vector<int> lines = LinesOf(rows[place]);
        groupLines_.insert(groupLines_.end(), lines.begin(), lines.end());
    }
    if (!Shows(group)) return;
    // Both headings get the same lines as their condition, so the empty row and the text appear or
    // stay away together.
    for (const std::string& text : {std::string(), groupText_}) {
        if (text.empty() && !begun_) continue;
        AddList(FormatCode::Heading, groupLines_);
        Add({FormatCode::HeadingEnd, TextNumber(text)});
    }
    begun_ = true;
}

void FormatWriter::AddRow(const Row& row) {
    const std::string kind = row.Text("row");
    begun_ = true;
    // Handled before the check for lines, since a sum without any takes those of its group.
    if (kind == "sum") return AddSum(row);

    const std::vector<int> lines = LinesOf(row);
    if (lines.empty()) row.Refuse("needs a line");
    if (kind == "rate" && !std::ranges::all_of(lines, IsRateLine)) {
        row.Refuse("src/reports/report_format.cpp doesn't name the line among the percentages");
    }
    // Level A writes the lines bare, with data sets listed and no caption from here. At levels B
    // and C the same row goes on to the last branches, like a plain line or sum.
    if (kind == "sets" && level_ == 'A') {
        ListDataSets(true);
        codes_.insert(codes_.end(), lines.begin(), lines.end());
    } else if (kind == "total") {
        if (lines.size() != 1) row.Refuse("a total is one line");
        // Written whatever the mode was, so the flag is set by hand to keep ListDataSets in step.
        codes_.push_back(FormatCode::LineTotals);
        listsDataSets_ = false;
        AddLine(row, lines.front());
    } else if (kind == "before") {
        if (startOfYear_) row.Refuse("a report of the start of the year has it already");
        // ResetYears follows right after the sum, so YearBefore holds for this row alone.
        codes_.push_back(FormatCode::YearBefore);
        AddList(FormatCode::Sum, lines);
        Add({FormatCode::SumEnd, TextNumber(row.Text("text")), 0, FormatCode::ResetYears});
    } else if (kind != "sets" && kind != "line" && kind != "rate") {
        row.Refuse("\"" + kind + "\" isn't a kind of row");
    } else if (lines.size() > 1) {
        AddList(FormatCode::Sum, lines);
        // The last number is the place where AddSum puts its rule. Texts count from 1, so 0 names
        // none.
        Add({FormatCode::SumEnd, TextNumber(row.Text("text")), 0});
    } else {
        if (std::abs(lines.front()) <= kLastInputLine) ListDataSets(false);
        AddLine(row, lines.front());
    }
}

void FormatWriter::AddSum(const Row& row) {
    const std::vector<int> own = LinesOf(row);
    AddList(FormatCode::Sum, own.empty() ? groupLines_ : own);
    const std::string text = row.Text("text");
    // At level C a sum called "Total" takes the text of its group, and no rule is written.
    if (level_ == 'C') {
        Add({FormatCode::SumEnd, TextNumber(text == "Total" ? groupText_ : text), 0});
    } else {
        Add({FormatCode::SumEnd, TextNumber(text), TextNumber(std::string(kRule))});
    }
}

// A caption of its own where the line's name isn't what the reader should see. A line with a single
// data set shows the name of that set, unless the line has a meaning beyond its sets.
void FormatWriter::AddLine(const Row& row, int line) {
    const std::string text = row.Text("text");
    const auto number = static_cast<std::size_t>(std::abs(line));
    const bool named = row.Text("row") == "sets" || std::abs(line) > kLastInputLine;
    // The lookup drops the sign, while the code written keeps it. A name that matches needs no
    // caption and so takes no room among the texts.
    if (named && SameText(lineNames_[number], text)) {
        codes_.push_back(line);
        return;
    }
    Add({FormatCode::Caption, TextNumber(text)});
    if (startOfYear_) codes_.push_back(FormatCode::YearBefore);
    Add({line, FormatCode::ResetYears});
    // ResetYears also ends the YearBefore that the constructor wrote, so it is set again for the
    // rows that follow.
    if (startOfYear_) codes_.push_back(FormatCode::YearBefore);
}

void FormatWriter::AddList(int code, const std::vector<int>& lines) {
    codes_.push_back(code);
    codes_.insert(codes_.end(), lines.begin(), lines.end());
}

void FormatWriter::ListDataSets(bool wanted) {
    if (listsDataSets_ == wanted) return;
    codes_.push_back(wanted ? FormatCode::DataSets : FormatCode::LineTotals);
    listsDataSets_ = wanted;
}

// Gives the place of the text in the header, counted from 1, and appends a text that is new. Equal
// texts share a number, so the rule takes one place however many sums use it.
int FormatWriter::TextNumber(const std::string& text) {
    auto found = std::ranges::find(texts_, text);
    if (found == texts_.end()) found = texts_.insert(texts_.end(), text);
    return static_cast<int>(found - texts_.begin()) + 1;
}

std::string FormatWriter::Content(const Row& report) const {
    // The header has a fixed number of lines, so too many texts are refused; if there are fewer,
    // the loop below fills up with empty ones.
    if (texts_.size() > ReportFormat::HeaderCount) {
        report.Refuse("level " + std::string(1, level_) + " has " + std::to_string(texts_.size()) +
                      " texts, there is room for " + std::to_string(ReportFormat::HeaderCount));
    }
    ItemWriter items;
    for (int i = 0; i < ReportFormat::HeaderCount; ++i) {
        const auto place = static_cast<std::size_t>(i);
        items.Text(place < texts_.size() ? texts_[place] : "").EndLine();
    }
    constexpr std::size_t kCodesInLine = 16;
    for (std::size_t i = 0; i < codes_.size(); ++i) {
        items.Number(codes_[i]);
        if (i % kCodesInLine == kCodesInLine - 1) items.EndLine();
    }
    return items.EndLine().Content();
}

std::vector<std::string> LineNames(const Folders& folders) {
    std::vector<std::string> names(kLastLine + 1);
    const SourceTable lines(folders.Sources / "lines.tsv");
    for (const Row& row : lines.Rows()) {
        const int line = row.Whole("line", 0, kLastLine);
        // The inner Trim brings the dots to the front, the outer one removes blanks between dots
        // and name. A line absent from the table keeps an empty name.
        names[static_cast<std::size_t>(line)] = Trim(StripLeadingDots(Trim(row.Text("name"))));
    }
    return names;
}

// Each report gives three files: format "net" becomes ANET.FMT, BNET.FMT and CNET.FMT. Every level
// gets a writer of its own, since texts, codes and modes belong to one file.
void CompileFormats(const Folders& folders) {
    const std::vector<std::string> lineNames = LineNames(folders);
    const SourceTable reports(folders.Sources / "reports" / "reports.tsv");
    std::filesystem::create_directories(folders.Program / "FMT");
    for (const Row& report : reports.Rows()) {
        const SourceTable source(folders.Sources / "reports" / (report.Text("source") + ".tsv"));
        for (const char level : {'A', 'B', 'C'}) {
            FormatWriter format(report.Text("title"), level,
                                report.Text("amounts") == "start of year", lineNames);
            format.AddRows(source.Rows());
            WriteFile(folders.Program / "FMT" / (level + UpperCase(report.Text("format")) + ".FMT"),
                      format.Content(report));
        }
    }
}

}  // namespace

void CompileReports(const Folders& folders) {
    CompileFormats(folders);
    const SourceTable footnotes(folders.Sources / "reports" / "footnotes.tsv");
    std::string lines;
    for (const Row& row : footnotes.Rows()) lines += row.Text("footnote") + CrLf;
    WriteFile(folders.Program / "Footnote.txt", lines);
}

}  // namespace zintra::data
