#include "reports/entry_texts_row.h"

#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr double kHighestRate = 50;  // a larger number is an amount

// An entry like ">500" or "?76*0.02" makes its own amount.
bool IsFormula(std::string_view entry) {
    return !entry.empty() && std::string_view("0123456789.+-").find(entry[0]) == std::string::npos;
}

// A plain amount with separators, as in other reports. A sheet would take "5200" for a year.
std::string AmountText(std::string_view entry) {
    const bool isPlain = !entry.empty() && entry.size() <= 15 &&
                         entry.find_first_not_of("0123456789") == std::string::npos;
    return isPlain ? GroupedText(LeadingNumber(entry)) : std::string(entry);
}

// "5" as "%5".
std::string RateText(std::string_view entry) {
    const std::string text(Trim(entry));
    const bool amount = text.find('%') != std::string::npos || LeadingNumber(text) > kHighestRate;
    return amount || IsFormula(text) ? text : "%" + text;
}

// The first entry says how dividends are given. Amounts may grow in the second year: a "%4" there
// is no rate of dividends.
bool AreAmounts(const EntryTexts& dividends) {
    const double kind = LeadingNumber(dividends[0]);
    return !dividends[1].empty() && kind != 2 && kind != 5;
}

void WriteCells(ReportOutput& output, std::string_view value, std::string_view growth,
                std::string_view dividends) {
    for (const std::string_view cell : {value, growth, dividends}) {
        output.RptWriteText(TabChar + AmountText(cell));
    }
}

}  // namespace

void WriteEntryTexts(ReportOutput& output, const EntryTexts& texts, int first) {
    const std::string value(Trim(texts[first]));
    const std::string growth = RateText(texts[first + 1]);
    const bool unchanged = growth == value && !IsFormula(value);
    WriteCells(output, value, unchanged ? "%0" : growth, "");
}

void WriteShareTexts(ReportOutput& output, double value, const EntryTexts& growth,
                     const EntryTexts& dividends) {
    WriteCells(output, DecimalText(value), RateText(growth[1]),
               AreAmounts(dividends) ? dividends[1] : RateText(dividends[2]));
}

}  // namespace zintra
