/*
 * Parses a page file into a list of statements and prints that list into a report run. PageFile
 * reads items until the input or an E statement ends, and PagePrinter walks the result with next_,
 * which skips move forward. Page breaks come back into the printer through run.Heading: MakeRoom
 * calls it, and it performs the starred statements again. A table takes two steps, T setting
 * columns and years and TSTART writing the rows, so T has to come first.
 */
#include "reports/page_file.h"

#include <algorithm>
#include <cmath>

#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "reports/page_heading.h"
#include "reports/sheet/tag_styles.h"

namespace zintra {

namespace {

// --- Reading -------------------------------------------------------------------------------------

int TextCount(const std::string& kind) {
    // The reader takes exactly this many texts after a kind. A new kind with a text must be
    // entered here, or its text would be read as the next statement.
    if (kind == "T") return 3;
    if (kind == "S") return 2;
    for (const char* withText : {"I", "C", "L", "LH", "LN", "H", "SKIP", "ENDSKIP"}) {
        if (kind == withText) return 1;
    }
    return 0;
}

std::string ReadText(ItemReader& items) {
    std::string text = items.Item();
    while (text.ends_with('_')) {
        text.pop_back();
        text += items.Item();
    }
    return text;
}

std::vector<PageColumn> ReadColumns(ItemReader& items) {
    std::vector<PageColumn> columns;
    for (;;) {
        const int source = items.WholeNumber();
        if (source < 0) return columns;
        PageColumn& column = columns.emplace_back();
        column.From = static_cast<PageColumn::Source>(std::min(source, 3));
        const int row = items.WholeNumber();
        // The sign of the row number is split off: -12 becomes Row 12 with Sign -1, and 0 counts
        // as positive.
        column.Row = std::abs(row);
        column.Sign = row < 0 ? -1 : 1;
        const int presence = items.WholeNumber();
        // Two flags in one number: 1 shows the first year, 2 sums the column, 3 does both, other
        // numbers neither.
        column.InFirstYear = presence == 1 || presence == 3;
        column.IsSummed = presence == 2 || presence == 3;
        column.Mode = items.WholeNumber();
        column.Width = items.WholeNumber();
        column.Decimals = items.WholeNumber();
        column.Text = items.Item();
        column.Threshold = items.Number();
    }
}

// --- Printing ------------------------------------------------------------------------------------

class PagePrinter {
  public:
    PagePrinter(ReportRun& run, const std::vector<PageStatement>& statements, PageFigures& figures)
        : run_(run), statements_(statements), figures_(figures) {}

    void Print() {
        run_.Heading = [this] { Repeat(); };
        for (next_ = 0; next_ < statements_.size();) {
            const PageStatement& statement = statements_[next_++];
            if (statement.Kind == "E") break;
            if (statement.Repeats) repeated_.push_back(&statement);
            Perform(statement);
        }
        // The handler above holds a pointer to this printer, which is gone after PrintPageFile. A
        // function that does nothing keeps later page breaks callable, where an empty
        // std::function would throw.
        run_.Heading = [] {};
    }

  private:
    void Perform(const PageStatement& statement);
    void Repeat();
    void BeginPage();
    void WriteLine(const std::string& text, std::string_view tag = {});
    void Indent(const std::string& text);
    void SkipTo(const std::string& kind, const std::string& label = {});

    void DefineTable(const PageStatement& statement);
    void PrintTable();
    void WriteYear(int year);
    double ValueOf(const PageColumn& column, int place);
    bool IsEmpty(int place);
    std::string CellText(const PageColumn& column, double value, bool isShown);
    std::string YearText(int year);
    std::string TotalText();

    std::string Expand(const std::string& text) {
        return ExpandPageText(figures_, text).value_or("");
    }
    int WholeNumber(const std::string& text) {
        return RoundToInt(std::clamp(LeadingNumber(Expand(text)), -1e6, 1e6));
    }

    ReportRun& run_;
    const std::vector<PageStatement>& statements_;
    PageFigures& figures_;
    std::size_t next_ = 0;
    std::vector<const PageStatement*> repeated_;
    bool isRepeating_ = false;
    int indent_ = 0;

    const std::vector<PageColumn>* columns_ = nullptr;  // of the table that is being printed
    int firstYear_ = 0;
    int lastYear_ = 0;
    int firstOfGroup_ = 0;      // the year after the last empty row; 0 at the top of a page
    int total_ = 0;             // place whose month names the row of sums
    std::vector<double> sums_;  // of the printed figures, by column
};

// The order matters: T and the kinds without a text are dealt with first, then S, whose second
// text is stored unexpanded. What follows may rely on Texts[0]. TEND and ENDSKIP do nothing here
// and only serve as targets of a skip.
void PagePrinter::Perform(const PageStatement& statement) {
    const std::string& kind = statement.Kind;
    if (kind == "P") return BeginPage();
    if (kind == "B") return WriteLine("");
    if (kind == "T") return DefineTable(statement);
    if (kind == "TSTART") return PrintTable();
    if (TextCount(kind) == 0 || kind == "ENDSKIP") return;
    if (kind == "S") {
        const int last = static_cast<int>(figures_.Names.size()) - 1;
        const int place = std::clamp(WholeNumber(statement.Texts[0]), 0, last);
        figures_.Names[static_cast<std::size_t>(place)] = statement.Texts[1];
        return;
    }
    const std::optional<std::string> text = ExpandPageText(figures_, statement.Texts[0]);
    // No text at all, unlike an empty one, drops the statement, so not even an empty line is
    // written.
    if (!text) return;
    if (kind == "I") return Indent(*text);
    if (kind == "SKIP") return SkipTo("ENDSKIP", *text);
    if (kind == "H") {
        run_.Title = Trim(*text);
        return RptPageHeading(run_);
    }
    constexpr std::size_t kLineWidth = 110;
    // For C a text of 30 characters gets (110 - 30) / 2 = 40 blanks. The test keeps the unsigned
    // subtraction from wrapping for longer texts.
    const std::size_t middle = text->size() < kLineWidth ? (kLineWidth - text->size()) / 2 : 0;
    std::string_view tag;
    if (kind == "LH") tag = RowTag::ColumnHeading;
    if (kind == "LN") tag = NumbersTag;
    WriteLine(kind == "C" ? std::string(middle, ' ') + *text : *text, tag);
}

// A new page starts a new group of years, so the count in WriteYear begins again. While the flag
// is set WriteLine doesn't ask for room, which could lead through MakeRoom back into this method.
void PagePrinter::Repeat() {
    firstOfGroup_ = 0;
    isRepeating_ = true;
    for (const PageStatement* statement : repeated_) Perform(*statement);
    isRepeating_ = false;
}

void PagePrinter::BeginPage() {
    repeated_.clear();
    run_.Output.RptEndPage();
    run_.TitleSuffix.clear();
}

void PagePrinter::WriteLine(const std::string& text, std::string_view tag) {
    ReportOutput& output = run_.Output;
    if (text.find("----------") != std::string::npos) {
        return output.RptAddFormatTag(output.OutputRow() - 1, 1, RowTag::RuleBelow);
    }
    if (text.find("==========") != std::string::npos) {
        return output.RptAddFormatTag(output.OutputRow() - 1, 1, RowTag::MainTotal);
    }
    // Room is made before the tag is set, because a page break writes heading rows that would come
    // between the tag and its row.
    if (!isRepeating_) MakeRoom(run_, 1);
    if (!tag.empty()) output.RptAddFormatTag(1, tag);
    output.WriteRow(std::string(static_cast<std::size_t>(indent_), ' ') +
                    std::string(TrimRight(text)));
}

void PagePrinter::Indent(const std::string& text) {
    constexpr int kMost = 30;
    const std::string_view change = Trim(text);
    // With indent_ at 4, "+2" gives 6, "-10" stops at 0 and a plain "2" gives 2.
    const bool isRelative = change.starts_with('+') || change.starts_with('-');
    indent_ = std::clamp((isRelative ? indent_ : 0) + WholeNumber(text), 0, kMost);
}

// Behind the next statement of the kind, with the label when there is one.
void PagePrinter::SkipTo(const std::string& kind, const std::string& label) {
    const auto plain = [](const std::string& text) { return UpperCase(Replace(text, " ", "")); };
    // A label made of fields can expand to blanks, which makes the skip conditional: printing then
    // goes on with the next statement.
    if (kind == "ENDSKIP" && plain(label).empty()) return;
    while (next_ < statements_.size()) {
        const PageStatement& statement = statements_[next_++];
        if (statement.Kind != kind) continue;
        if (statement.Texts.empty() || plain(Expand(statement.Texts[0])) == plain(label)) return;
    }
}

// --- Tables --------------------------------------------------------------------------------------

void PagePrinter::DefineTable(const PageStatement& statement) {
    // Set first, since IsEmpty goes through these columns. The pointer leads into the PageFile,
    // which must stay alive meanwhile.
    columns_ = &statement.Columns;
    firstYear_ = WholeNumber(statement.Texts[0]);
    lastYear_ = std::min(WholeNumber(statement.Texts[1]), figures_.First.Rows() - 1);
    total_ = WholeNumber(statement.Texts[2]);
    while (firstYear_ <= lastYear_ && IsEmpty(firstYear_)) ++firstYear_;
    if (firstYear_ > lastYear_) SkipTo("TEND");
}

void PagePrinter::PrintTable() {
    if (columns_ == nullptr) return;
    sums_.assign(columns_->size(), 0);
    firstOfGroup_ = 0;
    for (int year = firstYear_; year <= lastYear_; ++year) {
        if (!IsEmpty(year)) WriteYear(year);
    }
    if (!std::ranges::any_of(*columns_, &PageColumn::IsSummed)) return;
    ReportOutput& output = run_.Output;
    output.RptAddFormatTag(output.OutputRow() - 1, 1, RowTag::RuleBelow);
    output.RptAddFormatTag(1, RowTag::MainTotal);
    output.WriteRow(TotalText());  // on the page of the last year
}

// An empty row parts the groups of years that the planner has chosen, but begins no page.
void PagePrinter::WriteYear(int year) {
    // Counts years, not rows: with GroupLines 5 and a group begun in year 1, the empty row comes
    // before year 6, even if year 3 was left out.
    const auto isFull = [&] {
        return firstOfGroup_ > 0 && year - firstOfGroup_ >= run_.Page.GroupLines;
    };
    // The empty row and the year behind it stay together, hence two lines. A break here runs
    // Repeat, which resets firstOfGroup_, so the test is made again afterwards and the new page
    // doesn't begin with an empty row.
    MakeRoom(run_, isFull() ? 2 : 1);
    if (isFull()) {
        WriteLine("");
        firstOfGroup_ = 0;
    }
    if (firstOfGroup_ == 0) firstOfGroup_ = year;
    WriteLine(YearText(year));
}

double PagePrinter::ValueOf(const PageColumn& column, int place) {
    // Set before Expand, which works on the same figures and so gets the year of this row.
    figures_.TableYear = place;
    const double added = LeadingNumber(Expand(column.Text));
    const auto cell = [&](const Grid<double>& table) {
        const bool exists = place >= 0 && place < table.Rows() && column.Row < table.Columns();
        return exists ? table(place, column.Row) : 0;
    };
    // The sign applies to the looked-up value only: 500 with Sign -1 and the text "20" gives -480.
    // For Text the added number is all there is.
    switch (column.From) {
        case PageColumn::Source::First:
            return column.Sign * cell(figures_.First) + added;
        case PageColumn::Source::Second:
            return column.Sign * cell(figures_.Second) + added;
        case PageColumn::Source::Plan:
            return column.Sign * figures_.Household.GetLineValue(column.Row, place) + added;
        default:
            return added;
    }
}

// Negative values count by their size: with thresholds of 1, values of 0.4 and -0.7 leave the row
// empty. Nothing lies below a threshold of 0, so one such column keeps each row in the table.
bool PagePrinter::IsEmpty(int place) {
    return std::ranges::all_of(*columns_, [&](const PageColumn& column) {
        return std::abs(ValueOf(column, place)) < column.Threshold;
    });
}

// One cell for each column, also where nothing is shown: sums stand below their columns.
std::string PagePrinter::CellText(const PageColumn& column, double value, bool isShown) {
    // Compared by address, so callers must pass the elements of *columns_ and no copies.
    const bool isFirst = &column == columns_->data();
    if (!isShown) return isFirst ? "" : std::string(1, TabChar);
    const std::string text = PageFigureText(value, column.Mode, column.Width, column.Decimals);
    const bool hasTab = text.starts_with(TabChar);
    if (isFirst) return text.substr(hasTab ? 1 : 0);
    return (hasTab ? "" : std::string(1, TabChar)) + text;
}

std::string PagePrinter::YearText(int year) {
    std::string text;
    for (std::size_t i = 0; i < columns_->size(); ++i) {
        const PageColumn& column = (*columns_)[i];
        const double value = ValueOf(column, year);
        // With Decimals 2 the step is 0.01 and with 0 it is 1, so that 1.4 and 1.4 add up to 2,
        // like the printed figures, and not to 2.8.
        const double step = std::pow(10, -column.Decimals);
        sums_[i] += RoundToMultiple(value, step);
        text += CellText(column, value, year != 1 || column.InFirstYear);
    }
    return text;
}

// Whoever adds up the printed figures gets the printed sum.
std::string PagePrinter::TotalText() {
    std::string text;
    for (std::size_t i = 0; i < columns_->size(); ++i) {
        const PageColumn& column = (*columns_)[i];
        // A column with a negative Mode shows its value at the place total_ in this row instead of
        // a sum.
        const double value = column.Mode < 0 ? ValueOf(column, total_) : sums_[i];
        text += CellText(column, value, column.IsSummed);
        if (text.ends_with("Tot")) text += "al";  // as short as a month's name elsewhere
    }
    return text;
}

}  // namespace

PageFile::PageFile(std::string_view content) {
    ItemReader items(content);
    while (!items.AtEnd()) {
        PageStatement statement;
        statement.Kind = UpperCase(items.Item());
        if (statement.Kind.starts_with('*')) {
            statement.Repeats = true;
            statement.Kind.erase(0, 1);
        }
        for (int i = 0; i < TextCount(statement.Kind); ++i) {
            statement.Texts.push_back(ReadText(items));
        }
        if (statement.Kind == "T") statement.Columns = ReadColumns(items);
        // Asked before the move, which leaves statement.Kind unspecified. Whatever stands behind E
        // isn't read.
        const bool isEnd = statement.Kind == "E";
        statements_.push_back(std::move(statement));
        if (isEnd) break;
    }
}

void PrintPageFile(ReportRun& run, const PageFile& file, PageFigures& figures) {
    PagePrinter(run, file.Statements(), figures).Print();
}

}  // namespace zintra
