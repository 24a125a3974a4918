// The values of report scripts: a number, a text, a list of either, or nothing.
//
// A list of one element is that element, except where an array is asked for.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace zintra {

// Bits, so that what an operation accepts is their sum.
namespace ValueKind {
inline constexpr int Null = 1;
inline constexpr int Number = 8;
inline constexpr int Text = 64;
inline constexpr int Numbers = 512;
inline constexpr int Texts = 4096;
}  // namespace ValueKind

struct ScriptValue {
    int Kind = ValueKind::Null;
    double Number = 0;
    std::string Text;
    std::vector<double> Numbers;
    std::vector<std::string> Texts;

    ScriptValue() = default;
    ScriptValue(double number) : Kind(ValueKind::Number), Number(number) {}
    ScriptValue(std::string text) : Kind(ValueKind::Text), Text(std::move(text)) {}
    static ScriptValue Array(std::vector<double> numbers);      // also of one number, or none
    static ScriptValue OfNumbers(std::vector<double> numbers);  // one number is that number
    static ScriptValue OfTexts(std::vector<std::string> texts);

    bool Is(int kinds) const { return (Kind & kinds) != 0; }
    // The numbers of a list, or what any other value counts as.
    std::vector<double> Elements() const;
    // As a number where only one can be used: a text counts by the number at its beginning.
    double Single() const;
};

// Scripts know true as -1 and false as 0.
inline double TruthValue(bool holds) {
    return holds ? -1 : 0;
}

inline constexpr std::size_t LongestArray = 2500;

// Brings a value to one of the accepted kinds; returns what is wrong with it, "" for nothing.
std::string ConvertValueKind(ScriptValue& value, int kinds);

// The number that a text begins with, "1,250" included; 0 without one.
double NumberOfText(std::string_view text);
// As scripts print a number without a format: 39.6, 2017, -.5 as -0.5.
std::string PlainNumberText(double number);
// By a number format such as "$#,##0".
std::string FormatValue(double value, std::string_view format);
// A plan date number by a list of date formats: with day, without, the year alone, none, totals.
std::string FormatDateValue(double dateNumber, std::string_view formats);
// "they" gives "their", "Anna" gives "Anna's".
std::string PossessiveForm(std::string_view text);

}  // namespace zintra
