#include "reports/page_text.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

// --- Figures -------------------------------------------------------------------------------------

std::string WholeText(double value, bool separated) {
    return separated ? GroupedText(value) : FixedText(RoundHalfUp(value), 0);
}

// A month is a sixteenth; the thirteenth stands for the total of a year.
std::string MonthText(double value) {
    constexpr std::string_view kMonths = "JanFebMarAprMayJunJulAugSepOctNovDecTot";
    const double year = std::floor(value);
    const auto month = static_cast<std::size_t>(16 * (value - year));
    std::string text;
    if (month >= 1 && month <= 13) text = kMonths.substr(3 * (month - 1), 3);
    if (year == 0) return text;
    return text + (text.empty() ? "" : " ") + WholeText(year, false);
}

std::string FittingText(double value, bool separated, std::size_t width) {
    constexpr std::size_t kLeastToShorten = 5;
    std::string text = WholeText(value, separated);
    if (width < kLeastToShorten) return text;
    for (const char* unit : {"T", "M", "B"}) {
        if (text.size() <= width) break;
        value /= 1000;
        text = WholeText(value, separated) + unit;
    }
    return text;
}

// --- Fields --------------------------------------------------------------------------------------

class PageTextReader {
  public:
    PageTextReader(const PageFigures& figures, std::string_view text)
        : figures_(figures), text_(text) {}

    std::optional<std::string> Read() {
        std::string result = ReadUpTo('\0');
        if (isLeftOut_) return std::nullopt;
        return result;
    }

  private:
    // Up to the end of the field or, outside of fields, of the text.
    std::string ReadUpTo(char end) {
        std::string result;
        while (position_ < text_.size()) {
            const char c = text_[position_++];
            if (c == end && end != '\0') break;
            if (c == '{') {
                result += ReadField();
            } else {
                result += c;
            }
        }
        return result;
    }

    std::string ReadField() {
        if (position_ >= text_.size()) return {};
        const char code = text_[position_++];
        return ResultOf(code >= 'a' && code <= 'z' ? static_cast<char>(code - 'a' + 'A') : code,
                        ReadUpTo('}'));
    }

    std::string ResultOf(char code, const std::string& content);
    double NumberOf(char code, const std::vector<double>& numbers) const;
    double CellOf(const Grid<double>& table, const std::vector<double>& numbers) const;
    static std::string Choice(const std::string& content);
    static std::string InWords(const std::string& content);

    const PageFigures& figures_;
    const std::string_view text_;
    std::size_t position_ = 0;
    bool isLeftOut_ = false;
};

double At(const std::vector<double>& numbers, std::size_t place, double missing = 0) {
    return place < numbers.size() ? numbers[place] : missing;
}

int WholeAt(const std::vector<double>& numbers, std::size_t place, double missing = 0) {
    constexpr double kFar = 1e6;
    return RoundToInt(std::clamp(At(numbers, place, missing), -kFar, kFar));
}

std::string PageTextReader::ResultOf(char code, const std::string& content) {
    switch (code) {
        case 'H':
            return {};
        case 'T':
            return Choice(content);
        case '&':
            return InWords(content);
        default:
            break;
    }
    std::vector<double> numbers;
    for (const std::string& argument : Split(content, ',')) {
        numbers.push_back(LeadingNumber(argument));
    }
    switch (code) {
        case 'X':
            isLeftOut_ = isLeftOut_ || At(numbers, 0) == 0;
            return content;
        case 'M': {
            const int last = static_cast<int>(figures_.Names.size()) - 1;
            return figures_
                .Names[static_cast<std::size_t>(std::clamp(WholeAt(numbers, 0), 0, last))];
        }
        case 'A': {
            const int setLine = WholeAt(numbers, 0);
            const bool exists = setLine > 0 && setLine < figures_.Household.SetLineCount();
            return exists ? figures_.Household.SetLineTexts(setLine) : std::string();
        }
        case 'F':
            return PageFigureText(At(numbers, 0), WholeAt(numbers, 1, 1), WholeAt(numbers, 2),
                                  WholeAt(numbers, 3));
        default:
            return DecimalText(NumberOf(code, numbers));
    }
}

double PageTextReader::NumberOf(char code, const std::vector<double>& numbers) const {
    double result = At(numbers, 0);
    const auto withOthers = [&](auto combine) {
        for (std::size_t i = 1; i < numbers.size(); ++i) result = combine(result, numbers[i]);
        return result;
    };
    switch (code) {
        case 'V':
            return CellOf(figures_.First, numbers);
        case '#':
            return CellOf(figures_.Second, numbers);
        case '?':
            return figures_.Household.GetLineValue(
                WholeAt(numbers, 0), WholeAt(numbers, 1, figures_.Household.PlanYears()));
        case 'L':
            return figures_.TableYear;
        case '+':
            return withOthers([](double a, double b) { return a + RoundHalfUp(b); });
        case 'P':
            return NotNegative(withOthers([](double a, double b) { return a + RoundHalfUp(b); }));
        case '-':
            return -result;
        case 'S':
            return withOthers([](double a, double b) { return a - b; });
        case 'N':
            return withOthers([](double a, double b) { return a - RoundHalfUp(b); });
        case '*':
            return withOthers([](double a, double b) { return a * b; });
        case '/':
            return withOthers([](double a, double b) { return b == 0 ? 0 : a / b; });
        default:
            return result;
    }
}

double PageTextReader::CellOf(const Grid<double>& table, const std::vector<double>& numbers) const {
    const int row = WholeAt(numbers, 0);
    const int place = WholeAt(numbers, 1, table.Rows() - 1);
    const bool exists = row >= 0 && row < table.Columns() && place >= 0 && place < table.Rows();
    return exists ? table(place, row) : 0;
}

// Each choice stands behind its mark, up to the next one.
std::string PageTextReader::Choice(const std::string& content) {
    constexpr const char* kMarks = "<=>";
    const std::size_t first = std::min(content.find_first_of(kMarks), content.size());
    const double number = std::trunc(LeadingNumber(content.substr(0, first)));
    const char wanted = number < 0 ? '<' : number > 0 ? '>' : '=';
    const std::size_t mark = content.find(wanted, first);
    if (mark == std::string::npos) return {};
    const std::size_t end = content.find_first_of(kMarks, mark + 1);
    return content.substr(mark + 1, end == std::string::npos ? end : end - mark - 1);
}

std::string PageTextReader::InWords(const std::string& content) {
    const std::vector<std::string> parts = Split(content, '&');
    if (parts.size() < 3) return {};
    const std::size_t count = parts.size() - 2;
    std::string text = parts.front();
    for (std::size_t i = 1; i <= count; ++i) {
        if (i > 1) text += count > 2 ? ", " : " ";
        if (i > 1 && i == count) text += "and ";
        text += parts[i];
    }
    return text + parts.back();
}

}  // namespace

std::string PageFigureText(double value, int mode, int width, int decimals) {
    const auto room = static_cast<std::size_t>(std::max(width, 0));
    const std::string text =
        mode < 0       ? MonthText(value)
        : decimals > 0 ? FixedText(RoundToMultiple(value, std::pow(10, -decimals)), decimals)
                       : FittingText(value, mode > 0, room);
    if (room == 0) return text;
    return TabChar + (text.size() <= room ? text : std::string(room, '*'));
}

std::optional<std::string> ExpandPageText(const PageFigures& figures, std::string_view text) {
    return PageTextReader(figures, text).Read();
}

}  // namespace zintra
