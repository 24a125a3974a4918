// Dates of plans come in two forms. A plan date number packs year + month/16 + day/512 into
// one value; month 0 and day 0 mean that none was given. A day number counts days for date
// arithmetic: day 1 is 1 January of year 1, every fourth year is a leap year, century years
// included. Months outside 1 to 12 roll into neighbouring years everywhere.
#pragma once

#include <string>
#include <string_view>

namespace zintra {

struct CalendarDate {
    int Year = 0;
    int Month = 0;
    int Day = 0;
    bool operator==(const CalendarDate&) const = default;
};

double MakeDateNumber(int year, int month, int day);
CalendarDate SplitDateNumber(double date);
// "12/31/99", "12-31-99", "12/99", "123199", "12311999", "1299" or a year alone; two-digit years
// stay as entered. Whatever else is typed gives a date that can't be, such as one in year 32767.
CalendarDate SplitDateText(std::string_view text);
int DaysInMonth(int month, int year);
float DayNumberFromDate(int year, int month, int day);
float DayNumberFromDateNumber(double date);  // without a month 1 July, without a day the 1st
CalendarDate SplitDayNumber(float dayNumber);
float AddToDate(float dayNumber, int years, int months, int days);
// Fractional months and years from the second day to the first; negative when the first is earlier.
float MonthsBetweenDates(float first, float second);
float YearsBetweenDates(float first, float second);
std::string DashesToSlashes(std::string_view text);
// The year that a planner means by two digits: 20 to 99 are 1920 to 1999, 0 to 19 are 2000 to 2019.
double WithCentury(double year);
// The year of a date as planners enter it, with its century; 0 when it has none.
int YearOfDateText(std::string_view text);
// In loans and property: a year entered with two digits, or after 1900 alone: 1 to 1899 become 1901
// to 3799.
double ExpandTwoDigitYear(double year);

}  // namespace zintra
