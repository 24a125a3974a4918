/*
 * Turns the pieces that a report script prints into paged rows or, for a letter or a chart, into
 * one string of data. In a report a piece becomes a cell of the pending row, which goes to the
 * output when it grows wider than the page or when the line ends. Open runs before a piece or a
 * row is written, since it decides whether the last page is full or ended and begins the next. An
 * end of page is only noted and is carried out by the next Open or by Finish, so a script that
 * ends with one leaves no empty page.
 */
#include "reports/scripts/script_printer.h"

#include <algorithm>

#include "platform/number.h"
#include "platform/text.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

// What the planner entered must not end the row or the cell that it is printed in, nor, in data,
// the quotes around it.
std::string Harmless(std::string text, bool inData) {
    for (char& c : text) {
        // Without the cast, characters above 127 would be negative where char is signed, and would
        // turn into blanks.
        if (static_cast<unsigned char>(c) < ' ') c = ' ';
        if (inData && c == QuoteChar) c = '\'';
    }
    return text;
}

// Tabs begin cells and take no room.
std::size_t VisibleLength(std::string_view row) {
    return row.size() - static_cast<std::size_t>(std::ranges::count(row, TabChar));
}

// Where a row of the width ends: at its last blank, or in the middle of a word that is too long.
std::size_t BreakingPlace(std::string_view row, std::size_t width) {
    std::size_t visible = 0;
    std::size_t lastBlank = row.npos;
    for (std::size_t i = 0; i < row.size(); ++i) {
        // A blank ahead of the first visible character is no place to break, as the row cut off
        // there would be empty.
        if (row[i] == ' ' && visible > 0) lastBlank = i;
        if (row[i] != TabChar && ++visible > width) return lastBlank == row.npos ? i : lastBlank;
    }
    return row.size();
}

}  // namespace

int ScriptPrinter::Number(std::string_view setting) const {
    // The clamp comes before the rounding, so a huge or negative setting still fits an int.
    constexpr double kMost = 10000;
    return RoundToInt(std::clamp(scope_.Setting(setting).Number, 0.0, kMost));
}

// --- Pages --------------------------------------------------------------------------------------

void ScriptPrinter::Open() {
    begun_ = true;
    if (!PrintsReport()) return;
    ReportRun& run = scope_.Run();
    const int length = run.Output.PageLineCount();
    // A page with nothing below its heading isn't full, even if the heading alone exceeds
    // PAGEDEPTH; otherwise the next Open would close it and print one more heading.
    const bool isFull = pageOpen_ && length > headingLength_ && length > Number("PAGEDEPTH");
    if (pageEnds_ || isFull) ClosePage();
    if (pageOpen_) return;
    pageOpen_ = true;
    run.Title = scope_.Setting("REPORTTITLE").Text;
    const std::string& subtitle = scope_.Setting("REPORTSUBTITLE").Text;
    if (run.Title.empty() && subtitle.empty()) {
        run.Output.StartPage();
    } else {
        RptPageHeading(run, subtitle);
    }
    headingLength_ = run.Output.PageLineCount();
}

void ScriptPrinter::ClosePage() {
    ReportRun& run = scope_.Run();
    pageEnds_ = pageOpen_ = false;
    if (Number("PRINTFOOTNOTE") != 0) {
        run.Output.RptEndPage(run.Page.Footnotes);
    } else {
        run.Output.RptEndPage();
    }
}

void ScriptPrinter::EndPage() {
    if (!PrintsReport()) return;
    if (!row_.empty()) EndLine();  // it belongs to this page
    pageEnds_ = pageOpen_;
}

void ScriptPrinter::Finish() {
    if (!PrintsReport()) return;
    if (!row_.empty()) EndLine();
    if (pageOpen_) ClosePage();
}

// --- Lines --------------------------------------------------------------------------------------

void ScriptPrinter::CheckSize(std::size_t more) {
    constexpr std::size_t kLargest = 16 << 20;
    // The extra 1 makes empty lines count as well. The sum runs over the whole script and isn't
    // reset with a page.
    size_ += more + 1;
    scope_.Spend(more / 16);
    if (size_ > kLargest) {
        throw RuntimeError(ErrorNumber::InvalidCall, "The script prints more than a report holds.");
    }
}

void ScriptPrinter::WriteRow(std::string_view text) {
    scope_.Run().Output.WriteRow(TrimRight(text));
}

void ScriptPrinter::EndLine() {
    CheckSize(0);
    Open();
    if (PrintsReport()) {
        WriteRow(std::exchange(row_, {}));
    } else {
        result_.Data += CrLf;
    }
}

void ScriptPrinter::WriteSection() {
    // Taking the title empties it, so it is printed once, above the row that is still pending.
    const std::string title = TakeSection();
    if (title.empty()) return;
    if (PrintsReport()) {
        WriteRow(title);
    } else {
        result_.Data += title + CrLf;
    }
}

void ScriptPrinter::Write(std::string_view text) {
    if (text.empty()) return;
    CheckSize(text.size());
    Open();
    WriteSection();
    if (PrintsReport()) {
        WriteCell(text);
    } else {
        result_.Data += text;
    }
}

void ScriptPrinter::WriteCell(std::string_view text) {
    (row_ += TabChar) += text;
    // At least 1, since a width of 0 would cut nothing off and the loop would not end. With 10,
    // the cell "abcde fghij" has 11 visible characters: "abcde" is written and "fghij" begins the
    // next row.
    const auto width = static_cast<std::size_t>(std::max(Number("PAGEWIDTH"), 1));
    while (VisibleLength(TrimRight(row_)) > width) {
        const std::size_t end = BreakingPlace(row_, width);
        WriteRow(std::string_view(row_).substr(0, end));
        row_ = TabChar + std::string(TrimLeft(std::string_view(row_).substr(end)));
    }
}

void ScriptPrinter::PrintValue(const ScriptValue& value) {
    const std::string& format = scope_.Setting("NUMBERFORMAT").Text;
    const auto textOf = [&](double number) {
        return format.empty() ? PlainNumberText(number) : FormatValue(number, format);
    };
    std::string text;
    switch (value.Kind) {
        case ValueKind::Number:
            text = textOf(value.Number);
            break;
        case ValueKind::Text:
            text = value.Text;
            break;
        case ValueKind::Numbers:
            if (value.Numbers.size() == 1) {
                text = textOf(value.Numbers.front());
                break;
            }
            text = "[";
            for (const double number : value.Numbers) {
                // The minus sign takes the place of the blank: 1, -2 and 3 give "[ 1-2 3]".
                text += (number < 0 ? "" : " ") + PlainNumberText(number);
            }
            text += "]";
            break;
        default:
            text = "(expression type " + std::to_string(value.Kind) + ")";
    }
    Write(Harmless(std::move(text), !PrintsReport()));
}

}  // namespace zintra
