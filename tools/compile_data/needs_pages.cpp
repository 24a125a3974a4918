// The pages of the capital needs reports: names of figures become fields that the program fills in.
#include <algorithm>
#include <array>

#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "reports/page_file.h"
#include "tools/compile_data/needs_figures.h"

namespace zintra::data {

namespace {

using Row = SourceTable::Row;

constexpr int kCriticalPeriod = 105;  // first of the four places of a period row
constexpr int kPeriodPlaces = 4;
constexpr int kSumOfYears = 101;
constexpr const char* kTableYear = "{L}";
constexpr const char* kPageLabel = "page";
constexpr const char* kAmountEnd = ",1,12,0}";  // of the field in a cell

std::string Number(int number) {
    return std::to_string(number);
}

// "a + b - c": what is added and what is taken off.
struct Term {
    std::string Name;
    bool TakenOff = false;
};
std::vector<Term> TermsOf(std::string text) {
    std::vector<Term> terms;
    bool takenOff = text.starts_with("- ");
    if (takenOff) text.erase(0, 2);
    for (;;) {
        const std::size_t end = std::min({text.find(" + "), text.find(" - "), text.size()});
        terms.push_back({text.substr(0, end), takenOff});
        if (end == text.size()) return terms;
        takenOff = text[end + 1] == '-';
        text.erase(0, end + 3);
    }
}

class PageWriter {
  public:
    PageWriter(const Folders& folders, const NeedsFigures& figures, std::string currency)
        : folder_(folders.Sources / "capital-needs"),
          figures_(figures),
          currency_(std::move(currency)),
          conditions_(folder_ / "conditions.tsv") {}

    std::string Compile(const std::string& source);

  private:
    void AddRowsOf(const std::string& source);
    void Add(const Row& row);
    void AddText(const char* kind, const std::string& text) {
        items_.Text(kind).Text(text).EndLine();
    }
    void AddPeriod(const Row& row);
    void AddTable();
    void AddColumn(const Row& column, int width);
    std::vector<std::string> CaptionOf(const Row& column);

    std::string CellsOf(const Row& row);
    std::string FigureCell(const std::string& content, const Row& row);
    std::string WithFigures(const Row& row, const std::string& text);
    std::string ConditionsOf(const Row& row);
    const Row& Condition(const std::string& name, const Row& askedBy);
    std::string Test(const std::string& name, const Row& askedBy);
    std::string AllTests(const Row& row);

    // Places as fields: a number, or the year of the table row.
    std::string Field(const std::string& name, const std::string& place, const Row& askedBy);
    std::string Sum(const std::string& terms, const std::string& place, const Row& askedBy);
    std::string Formatted(const std::string& terms, const std::string& place, int width,
                          const Row& askedBy);
    std::string WithPerson(const std::string& terms, const std::string& text, const Row& askedBy);

    const std::filesystem::path folder_;
    const NeedsFigures& figures_;
    const std::string currency_;
    const SourceTable conditions_;
    ItemWriter items_;
    std::vector<const Row*> columns_;
    bool isTable_ = false;
    bool isOptional_ = false;  // the page
};

// --- Figures -------------------------------------------------------------------------------------

std::string PageWriter::Field(const std::string& name, const std::string& place,
                              const Row& askedBy) {
    constexpr const char* kLastYear = "{V2,6}";
    // Which of the savings was recommended: that of the scenario, one entered, or a monthly one.
    constexpr const char* kAnswerBlock = "{T{V2,2}<59={T{V2,28}<59=59>89}>97}";
    const NeedsFigure& figure = figures_.Find(name, askedBy);
    std::string cell = place;
    if (figure.Cell == "last year") {
        cell = kLastYear;
    } else if (const std::size_t range = figure.Cell.find(".."); range != std::string::npos) {
        const int first = RoundToInt(LeadingNumber(figure.Cell));
        cell = Number(first + RoundToInt(LeadingNumber(place)) - kCriticalPeriod);
    } else if (!figure.Cell.empty()) {
        cell = figure.Cell;
    }
    if (cell.empty()) askedBy.Refuse("\"" + name + "\" has a figure for each year");
    std::string row = Number(figure.Row);
    if (figure.Row >= NeedsFigure::FirstAnswer) {
        row = std::string("{+") + kAnswerBlock + "," +
              Number(figure.Row - NeedsFigure::FirstAnswer) + "}";
    }
    return (figure.InYearlyTable ? "{#" : "{V") + row + "," + cell + "}";
}

// Each figure is rounded, so that the printed amounts add up to the printed sum.
std::string PageWriter::Sum(const std::string& terms, const std::string& place,
                            const Row& askedBy) {
    std::string added;
    std::string takenOff;
    for (const Term& term : TermsOf(terms)) {
        (term.TakenOff ? takenOff : added) += "," + Field(term.Name, place, askedBy);
    }
    const std::string sum = "{+0" + added + "}";
    return takenOff.empty() ? sum : "{N" + sum + takenOff + "}";
}

std::string PageWriter::Formatted(const std::string& terms, const std::string& place, int width,
                                  const Row& askedBy) {
    const std::vector<Term> parts = TermsOf(terms);
    const NeedsFigure& first = figures_.Find(parts.front().Name, askedBy);
    const bool hasDecimal = first.Unit == "percent" || first.Unit == "tenths";
    const bool isAmount = first.Unit == "amount";
    const bool isAlone = parts.size() == 1 && !parts.front().TakenOff;
    std::string text = isAlone ? Field(terms, place, askedBy) : Sum(terms, place, askedBy);
    text = "{F" + text + "," + (isAmount || hasDecimal ? "1" : "0") + "," + Number(width) + "," +
           (hasDecimal ? "1" : "0") + "}";
    if (isAmount && width == 0) text = currency_ + text;
    return WithPerson(terms, text, askedBy);
}

// What is told of the spouse is left out where there is none.
std::string PageWriter::WithPerson(const std::string& terms, const std::string& text,
                                   const Row& askedBy) {
    const NeedsFigure& first = figures_.Find(TermsOf(terms).front().Name, askedBy);
    const bool ofSpouse = !first.InYearlyTable && first.Row == 1;
    return ofSpouse ? "{T{V2,17}>" + text + "=<}" : text;
}

// --- Texts ---------------------------------------------------------------------------------------

std::string PageWriter::WithFigures(const Row& row, const std::string& text) {
    constexpr std::array<std::pair<const char*, const char*>, 6> kNames{
        {{"client", "{M0}"},
         {"spouse", "{M1}"},
         {"household", "{M2}"},
         {"plan date", "{M3}"},
         {"scenario", "{M20}"},
         {"the dead", "{M{T{V3,1}>0=1}}"}}};
    if (text.find_first_of("\"{}") != std::string::npos) row.Refuse("a text has no such signs");
    std::string result;
    std::size_t position = 0;
    for (;;) {
        const std::size_t begin = std::min(text.find('[', position), text.size());
        result += text.substr(position, begin - position);
        if (begin == text.size()) return result;
        const std::size_t end = text.find(']', begin);
        if (end == std::string::npos) row.Refuse("a bracket isn't closed");
        const std::string name = text.substr(begin + 1, end - begin - 1);
        const auto* known = std::ranges::find(kNames, name, [](const auto& p) { return p.first; });
        result += known != kNames.end() ? known->second : Formatted(name, "", 0, row);
        position = end + 1;
    }
}

// A figure, or "this if condition else that": figures or words, and the last another such choice.
std::string PageWriter::FigureCell(const std::string& content, const Row& row) {
    constexpr int kCellWidth = 12;
    constexpr std::string_view kIf = " if ";
    constexpr std::string_view kElse = " else ";
    const auto figureOrWords = [&](const std::string& text) {
        return figures_.Knows(text) ? Formatted(text, "", kCellWidth, row) : TabChar + text;
    };
    const std::size_t condition = content.find(kIf);
    if (condition == std::string::npos) return Formatted(content, "", kCellWidth, row);
    const std::size_t other = content.find(kElse, condition);
    if (other == std::string::npos) row.Refuse("a cell with a condition needs other words");
    const std::size_t name = condition + kIf.size();
    const std::string asked = content.substr(name, other - name);
    const std::string rest = content.substr(other + kElse.size());
    const std::string choice =
        "{T" + Test(asked, row) + ">" + figureOrWords(content.substr(0, condition)) + "=" +
        (rest.find(kIf) == std::string::npos ? figureOrWords(rest) : FigureCell(rest, row)) + "}";
    return WithPerson(Condition(asked, row).Text("figure"), choice, row);
}

std::string PageWriter::CellsOf(const Row& row) {
    const bool isHeading = row.Text("row") == "heading";
    std::string cells;
    int waiting = 0;  // empty cells before the next one
    for (const char* column : {"first", "second", "third", "fourth"}) {
        const std::string content = row.Text(column);
        ++waiting;
        if (content.empty()) continue;
        if (isHeading) {
            cells += std::string(static_cast<std::size_t>(waiting), TabChar);
            cells += WithFigures(row, content);
        } else {
            cells += FigureCell(content, row);
        }
        waiting = 0;
    }
    return cells;
}

const Row& PageWriter::Condition(const std::string& name, const Row& askedBy) {
    const auto& rows = conditions_.Rows();
    const auto found =
        std::ranges::find_if(rows, [&](const Row& row) { return row.Text("condition") == name; });
    if (found == rows.end()) askedBy.Refuse("there is no condition \"" + name + "\"");
    return *found;
}

std::string PageWriter::Test(const std::string& name, const Row& askedBy) {
    const Row& condition = Condition(name, askedBy);
    std::string difference = "{N" + Sum(condition.Text("figure"), "", condition);
    difference += "," + Number(condition.Whole("number", -1000000, 1000000)) + "}";
    const std::string is = condition.Text("is");
    const char* choices = is == "above" ? "<0=0>1" : is == "equal" ? "<0=1>0" : "<1=0>0";
    return "{T" + difference + choices + "}";
}

// 1 when all conditions of the row hold, else 0.
std::string PageWriter::AllTests(const Row& row) {
    std::string tests;
    const std::vector<std::string> names = Split(row.Text("only_if"), ',');
    for (const std::string& name : names) {
        tests += (tests.empty() ? "" : ",") + Test(std::string(Trim(name)), row);
    }
    return names.size() == 1 ? tests : "{*" + tests + "}";
}

// Behind the text, where a number leaves no trace.
std::string PageWriter::ConditionsOf(const Row& row) {
    return row.Empty("only_if") ? "" : "{H{X" + AllTests(row) + "}}";
}

// --- Rows ----------------------------------------------------------------------------------------

void PageWriter::Add(const Row& row) {
    const std::string kind = row.Text("row");
    const std::string text = WithFigures(row, row.Text("text")) + ConditionsOf(row);
    if (isTable_) {
        if (kind == "end") return AddTable();
        if (kind != "column" && kind != "summed column") row.Refuse("a table has columns alone");
        columns_.push_back(&row);
    } else if (kind == "rows of") {
        AddRowsOf(row.Text("text"));
    } else if (kind == "new page") {
        if (!row.Empty("only_if")) {
            isOptional_ = true;
            AddText("SKIP", "{T" + AllTests(row) + ">=" + kPageLabel + "}");
        }
        items_.Text("P").EndLine();
    } else if (kind == "title") {
        AddText("*H", text);
    } else if (kind == "text") {
        AddText("L", text);
    } else if (kind == "blank") {
        AddText("L", " " + text);
    } else if (kind == "heading") {
        AddText("LH", text + CellsOf(row));
    } else if (kind == "figures") {
        const std::string cells = CellsOf(row);
        const bool hasAmounts = cells.find(kAmountEnd) != std::string::npos;
        AddText(hasAmounts ? "L" : "LN", text + cells);
    } else if (kind == "period") {
        AddPeriod(row);
    } else if (kind == "rule") {
        AddText("L", "----------");
    } else if (kind == "total") {
        AddText("L", "==========" + ConditionsOf(row));
    } else if (kind == "years") {
        isTable_ = true;
    } else {
        row.Refuse("\"" + kind + "\" isn't a kind of row");
    }
}

// The total, and its values of today at three rates. Without any of them the row is left out.
void PageWriter::AddPeriod(const Row& row) {
    constexpr int kWidth = 12;
    std::string cells;
    std::string squares;
    for (int i = 0; i < kPeriodPlaces; ++i) {
        const bool differs = i > 0 && !row.Empty("second");
        const std::string terms = row.Text(differs ? "second" : "first");
        const std::string place = Number(kCriticalPeriod + i);
        if (terms == "nothing") {
            cells += TabChar;
            continue;
        }
        cells += Formatted(terms, place, kWidth, row);
        const std::string amount = Sum(terms, place, row);
        squares += ",{*" + amount + "," + amount + "}";
    }
    squares = "{+0" + squares + "}";
    if (!row.Empty("only_if")) squares = "{*" + AllTests(row) + "," + squares + "}";
    AddText("L", WithFigures(row, row.Text("text")) + "{H{X" + squares + "}}" + cells);
}

// Its lines. Where the conditions hold, the second cell has another caption of as many.
std::vector<std::string> PageWriter::CaptionOf(const Row& column) {
    std::vector<std::string> lines = Split(column.Text("text"), '/');
    for (std::string& line : lines) line = Trim(line);
    if (column.Empty("only_if")) return lines;
    const std::vector<std::string> others = Split(column.Text("second"), '/');
    if (others.size() != lines.size()) column.Refuse("the other caption needs as many lines");
    for (std::size_t i = 0; i < lines.size(); ++i) {
        lines[i] =
            "{T" + AllTests(column) + ">" + std::string(Trim(others[i])) + "=" + lines[i] + "}";
    }
    return lines;
}

void PageWriter::AddTable() {
    constexpr int kCharacters = 78;
    constexpr int kLeastWidth = 12;
    const int count = static_cast<int>(columns_.size());
    const int width = std::max((kCharacters + count - 1) / std::max(count, 1), kLeastWidth);
    const bool isSummed = std::ranges::any_of(
        columns_, [](const Row* column) { return column->Text("row") == "summed column"; });

    items_.Text("T").Text("1").Text("{V2,6}").Text(Number(kSumOfYears)).EndLine();
    // The year, or the mark of the sums. It counts as a figure: a year of zeros has its row too.
    items_.Number(0).Number(0).Number(isSummed ? 3 : 1).Number(-1).Number(0).Number(0);
    items_.Text("{T{S{L},100}<{+{V2,14},{L}}>0.8125=}").Number(1).EndLine();
    for (const Row* column : columns_) AddColumn(*column, width);
    items_.Number(-1).EndLine();

    std::size_t lines = 0;
    std::vector<std::vector<std::string>> captions;
    for (const Row* column : columns_) {
        captions.push_back(CaptionOf(*column));
        lines = std::max(lines, captions.back().size());
    }
    for (std::size_t line = 0; line < lines; ++line) {
        std::string text = line + 1 == lines ? "Year" : "";
        for (const auto& caption : captions) {
            const std::size_t above = lines - caption.size();  // captions stand at the bottom
            text += TabChar + (line < above ? "" : caption[line - above]);
        }
        AddText("*LH", text);
    }
    items_.Text("TSTART").EndLine();
    items_.Text("TEND").EndLine();
    columns_.clear();
    isTable_ = false;
}

void PageWriter::AddColumn(const Row& column, int width) {
    const std::string terms = column.Text("first");
    const std::vector<Term> parts = TermsOf(terms);
    const NeedsFigure& figure = figures_.Find(parts.front().Name, column);
    const bool isPlain = parts.size() == 1 && figure.Row < NeedsFigure::FirstAnswer;
    const int presence = column.Text("row") == "summed column" ? 3 : 1;
    items_.Number(isPlain ? (figure.InYearlyTable ? 2 : 1) : 0);
    items_.Number(isPlain ? (parts.front().TakenOff ? -figure.Row : figure.Row) : 0);
    items_.Number(presence).Number(1).Number(width).Number(0);
    items_.Text(isPlain ? "0" : Sum(terms, kTableYear, column)).Number(1).EndLine();
}

void PageWriter::AddRowsOf(const std::string& source) {
    const SourceTable rows(folder_ / "pages" / (source + ".tsv"));
    for (const Row& row : rows.Rows()) Add(row);
}

std::string PageWriter::Compile(const std::string& source) {
    AddRowsOf(source);
    if (isOptional_) AddText("ENDSKIP", kPageLabel);
    return items_.Text("E").EndLine().Content();
}

}  // namespace

std::string CompileNeedsPage(const Folders& folders, const NeedsFigures& figures,
                             const std::string& source, const std::string& currency) {
    const std::string content = PageWriter(folders, figures, currency).Compile(source);
    PageFile check(content);  // refuses what the program couldn't read
    return content;
}

}  // namespace zintra::data
