#include "core/dates.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr int kDaysOfFourYears = 1461;  // three of 365 days, then one of 366

struct YearAndMonth {
    int Year;
    int Month;
};

YearAndMonth RollOver(int year, int month) {
    const int carry = month > 12 ? (month - 1) / 12 : month < 1 ? month / 12 - 1 : 0;
    return {year + carry, month - 12 * carry};
}

float DayInMonth(int year, int month, int day) {
    return DayNumberFromDate(year, month, std::min(day, DaysInMonth(month, year)));
}

// A number without end is a month, a day or a year that can't be, as 13 months are.
int PartOfDate(std::string_view text) {
    return std::clamp(LeadingWhole(text), INT16_MIN, INT16_MAX);
}

}  // namespace

double MakeDateNumber(int year, int month, int day) {
    return year + month / 16.0 + day / 512.0;
}

CalendarDate SplitDateNumber(double date) {
    const double year = std::floor(date);
    const double month = std::floor(16 * (date - year));
    const double day = std::floor(512 * (date - year) - 32 * month);
    return {RoundToInt16(year), static_cast<int>(month), static_cast<int>(day)};
}

CalendarDate SplitDateText(std::string_view text) {
    constexpr std::string_view kSeparators = "/-";
    const std::size_t slash = text.find_first_of(kSeparators);
    if (slash != text.npos) {
        const std::size_t second = text.find_first_of(kSeparators, slash + 1);
        const int month = PartOfDate(text.substr(0, slash));
        if (second == text.npos) return {PartOfDate(text.substr(slash + 1)), month, 0};
        return {PartOfDate(text.substr(second + 1)), month,
                PartOfDate(text.substr(slash + 1, second - slash - 1))};
    }
    text = Trim(text);
    const std::size_t length = text.size();
    if (length >= 7) {  // with the century
        return {PartOfDate(text.substr(length - 4)), PartOfDate(text.substr(0, length - 6)),
                PartOfDate(text.substr(length - 6, 2))};
    }
    if (length >= 5) {
        return {PartOfDate(text.substr(length - 2)), PartOfDate(text.substr(0, length - 4)),
                PartOfDate(text.substr(length - 4, 2))};
    }
    const int value = PartOfDate(text);
    if (value < 100 || value > 1299) return {value, 0, 0};
    return {PartOfDate(text.substr(length - 2)), PartOfDate(text.substr(0, length - 2)), 0};
}

int DaysInMonth(int month, int year) {
    static constexpr std::array<int, 12> days = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const YearAndMonth date = RollOver(year, month);
    const bool leapDay = date.Month == 2 && date.Year % 4 == 0;
    return days[static_cast<std::size_t>(date.Month - 1)] + (leapDay ? 1 : 0);
}

float DayNumberFromDate(int year, int month, int day) {
    const YearAndMonth date = RollOver(year, month);
    int number = kDaysOfFourYears * ((date.Year - 1) / 4) + 365 * ((date.Year - 1) % 4) + day;
    for (int m = 1; m < date.Month; ++m) number += DaysInMonth(m, date.Year);
    return static_cast<float>(number);
}

float DayNumberFromDateNumber(double date) {
    const CalendarDate split = SplitDateNumber(date);
    return DayNumberFromDate(split.Year, split.Month == 0 ? 7 : split.Month,
                             split.Day == 0 ? 1 : split.Day);
}

CalendarDate SplitDayNumber(float dayNumber) {
    int rest = RoundToInt(dayNumber - 1);
    const int blocks = rest / kDaysOfFourYears;
    rest -= kDaysOfFourYears * blocks;
    const int yearOfBlock = std::min(rest / 365, 3);  // the last day of a leap year stays in it
    rest -= 365 * yearOfBlock;
    const int year = 4 * blocks + yearOfBlock + 1;
    int month = 1;
    for (; month <= 12 && rest >= DaysInMonth(month, year); ++month)
        rest -= DaysInMonth(month, year);
    return {year, month, rest + 1};
}

float AddToDate(float dayNumber, int years, int months, int days) {
    const CalendarDate date = SplitDayNumber(dayNumber);
    return DayNumberFromDate(date.Year + years, date.Month + months, date.Day + days);
}

float MonthsBetweenDates(float first, float second) {
    if (first < second) return -MonthsBetweenDates(second, first);
    const CalendarDate later = SplitDayNumber(first);
    const CalendarDate earlier = SplitDayNumber(second);
    const int month = later.Day > earlier.Day ? later.Month : later.Month - 1;  // last full month
    const float begin = DayInMonth(later.Year, month, earlier.Day);
    const float end = DayNumberFromDate(later.Year, month + 1, earlier.Day);
    const int months = (later.Year - earlier.Year) * 12 + month - earlier.Month;
    return (first - begin) / (end - begin) + static_cast<float>(months);
}

float YearsBetweenDates(float first, float second) {
    if (first < second) return -YearsBetweenDates(second, first);
    const CalendarDate later = SplitDayNumber(first);
    const CalendarDate earlier = SplitDayNumber(second);
    const bool reached = std::pair(later.Month, later.Day) > std::pair(earlier.Month, earlier.Day);
    const int year = reached ? later.Year : later.Year - 1;  // of the last anniversary
    const float begin = DayInMonth(year, earlier.Month, earlier.Day);
    const float end = DayNumberFromDate(year + 1, earlier.Month, earlier.Day);
    return (first - begin) / (end - begin) + static_cast<float>(year - earlier.Year);
}

std::string DashesToSlashes(std::string_view text) {
    return Replace(text, "-", "/");
}

double WithCentury(double year) {
    if (year >= 20 && year < 100) return year + 1900;
    if (year >= 0 && year < 20) return year + 2000;
    return year;
}

int YearOfDateText(std::string_view text) {
    const int year = SplitDateText(text).Year;
    return year > 0 ? static_cast<int>(WithCentury(year)) : 0;
}

double ExpandTwoDigitYear(double year) {
    return year > 0 && year < 1900 ? year + 1900 : year;
}

}  // namespace zintra
