#include "reports/scripts/script_value.h"

#include <array>
#include <cmath>
#include <numeric>

#include "core/dates.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/workbook/number_format.h"

namespace zintra {

// --- Values -------------------------------------------------------------------------------------

ScriptValue ScriptValue::Array(std::vector<double> numbers) {
    ScriptValue value;
    value.Kind = ValueKind::Numbers;
    value.Numbers = std::move(numbers);
    return value;
}

ScriptValue ScriptValue::OfNumbers(std::vector<double> numbers) {
    return numbers.size() == 1 ? ScriptValue(numbers.front()) : Array(std::move(numbers));
}

ScriptValue ScriptValue::OfTexts(std::vector<std::string> texts) {
    if (texts.empty()) return {};
    if (texts.size() == 1) return std::move(texts.front());
    ScriptValue value;
    value.Kind = ValueKind::Texts;
    value.Texts = std::move(texts);
    return value;
}

std::vector<double> ScriptValue::Elements() const {
    return Kind == ValueKind::Numbers ? Numbers : std::vector<double>{Single()};
}

double ScriptValue::Single() const {
    return Kind == ValueKind::Text ? NumberOfText(Text) : Number;
}

std::string ConvertValueKind(ScriptValue& value, int kinds) {
    const bool isListOfOne = value.Is(ValueKind::Text) && (kinds & ValueKind::Texts) != 0;
    if (value.Is(kinds) || isListOfOne) return "";
    if ((kinds & ValueKind::Number) != 0) {
        if (value.Is(ValueKind::Texts)) return "wrong expression type";
        value = value.Is(ValueKind::Numbers)
                    ? std::accumulate(value.Numbers.begin(), value.Numbers.end(), 0.0)
                    : value.Single();
    } else if ((kinds & ValueKind::Text) != 0) {
        if (!value.Is(ValueKind::Null | ValueKind::Number)) return "cannot convert to string";
        value = value.Is(ValueKind::Null) ? std::string() : PlainNumberText(value.Number);
    } else if ((kinds & ValueKind::Numbers) != 0) {
        if (!value.Is(ValueKind::Null | ValueKind::Number)) return "array expected";
        value = ScriptValue::Array(value.Is(ValueKind::Null) ? std::vector<double>()
                                                             : std::vector{value.Number});
    }
    return "";
}

// --- Texts --------------------------------------------------------------------------------------

double NumberOfText(std::string_view text) {
    try {
        return LeadingNumber(Replace(text, ",", ""));
    } catch (const RuntimeError&) {
        return 0;  // a number that is none: "1E999"
    }
}

std::string PlainNumberText(double number) {
    if (number == 0) return "0";
    // Seven digits hide what rounding has left, but an amount keeps its dollars.
    constexpr double kSevenDigits = 1e7;
    return std::abs(number) < kSevenDigits ? NumberText(number) : DecimalText(std::round(number));
}

std::string FormatValue(double value, std::string_view format) {
    return FormatNumber(value, format).Text;
}

std::string PossessiveForm(std::string_view text) {
    constexpr std::array<std::array<std::string_view, 2>, 10> kPronouns{{{"I", "MY"},
                                                                         {"ME", "MY"},
                                                                         {"WE", "OUR"},
                                                                         {"US", "OUR"},
                                                                         {"YOU", "YOUR"},
                                                                         {"HE", "HIS"},
                                                                         {"HIM", "HIS"},
                                                                         {"SHE", "HER"},
                                                                         {"THEY", "THEIR"},
                                                                         {"THEM", "THEIR"}}};
    const std::string capitals = UpperCase(text);
    const bool inCapitals = text == capitals;
    for (const auto& [word, possessive] : kPronouns) {
        if (capitals != word) continue;
        if (inCapitals) return std::string(possessive);
        std::string lower = LowerCase(possessive);
        if (text.front() == capitals.front()) lower.front() = possessive.front();
        return lower;
    }
    return std::string(text) + (inCapitals ? "'S" : "'s");
}

// --- Dates --------------------------------------------------------------------------------------

namespace {

constexpr int kTotalMonth = 13;  // marks the total of a year

int DateSection(const CalendarDate& date) {
    if (date.Year < 1850) return 4;
    if (date.Month == kTotalMonth) return 5;
    if (date.Month != 0) return 1;
    return date.Day != 0 ? 2 : 3;
}

std::string SectionOf(std::string_view formats, int number) {
    const std::vector<std::string> sections = Split(formats, ';');
    const auto place = static_cast<std::size_t>(number);
    if (place <= sections.size()) return sections[place - 1];
    return number == 5 ? SectionOf(formats, 2) : sections.back();
}

// Each character stands for itself.
std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) (escaped += '\\') += c;
    return escaped;
}

// Dates are formatted in a leap year. Their own year shows through digits put into the picture.
double SerialOfLeapYear(int month, int day) {
    constexpr double kLastDayOf1991 = 33603;
    return kLastDayOf1991 + DayNumberFromDate(1992, month, day) - DayNumberFromDate(1992, 1, 0);
}

}  // namespace

std::string FormatDateValue(double dateNumber, std::string_view formats) {
    const CalendarDate date = SplitDateNumber(dateNumber);
    const int section = DateSection(date);
    std::string picture = SectionOf(formats.empty() ? "m/d/yy" : formats, section);
    if (section == 5) {
        picture = Replace(picture, "mmmm", Escaped("total"));
        picture = Replace(picture, "mmm", Escaped("tot"));
    }
    if (section >= 2) picture = Replace(picture, "d", "");
    if (section >= 3) picture = Replace(picture, "m", "");
    if (section == 4) picture = Replace(picture, "y", Escaped("0"));
    const std::string year = Escaped(NumberText(date.Year));
    picture = Replace(picture, "yyyy", year);
    picture = Replace(picture, "yy", year.size() > 4 ? year.substr(year.size() - 4) : year);
    if (Trim(picture).empty()) return "";  // it would print the day's number
    const int month = date.Month < 1 || date.Month > 12 ? 7 : date.Month;
    return FormatValue(SerialOfLeapYear(month, date.Day == 0 ? 1 : date.Day), picture);
}

}  // namespace zintra
