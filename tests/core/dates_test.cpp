/*
 * Checks how dates pass from typed text to a year, month and day, on to one packed date number,
 * and to a day number that counts from the first day of year 1. Parts that were not typed are 0
 * and stay 0 until a day number is needed. Day numbers carry the arithmetic: adding to a date and
 * measuring the distance between two.
 */
#include "core/dates.h"

#include <gtest/gtest.h>

#include "platform/error.h"

namespace zintra {
namespace {

// Without separators the length and the range decide: "1299" is December 99, but "1300" is a year,
// since there is no month 13. Short years stay as typed.
TEST(Dates, ReadsTheFormsThatPlannersType) {
    const struct {
        const char* Text;
        int Year, Month, Day;
    } cases[] = {
        {"12/31/99", 99, 12, 31},     {"5/20/2017", 2017, 5, 20},
        {"12/99", 99, 12, 0},         {"123199", 99, 12, 31},
        {"12311999", 1999, 12, 31},   {"1021999", 1999, 1, 2},
        {"12-31-1999", 1999, 12, 31}, {"10299", 99, 1, 2},
        {"1299", 99, 12, 0},          {"199", 99, 1, 0},
        {" 2017 ", 2017, 0, 0},       {"99", 99, 0, 0},
        {"1300", 1300, 0, 0},         {"", 0, 0, 0},
        {"//17", 17, 0, 0},
    };
    for (const auto& c : cases) {
        const CalendarDate date = SplitDateText(c.Text);
        EXPECT_EQ(date, (CalendarDate{c.Year, c.Month, c.Day})) << c.Text;
        EXPECT_EQ(SplitDateNumber(MakeDateNumber(date.Year, date.Month, date.Day)), date);
    }
    // Forty nines exceed the range of int and float. Such text must still come back with a part
    // out of range, by which a caller can tell the slip.
    const std::string digits(40, '9');
    for (const std::string& slip : {std::string("11/291954"), std::string("1/1/99999"),
                                    std::string("1e999/1/1999"), digits, digits + "/1/1999"}) {
        const CalendarDate date = SplitDateText(slip);
        EXPECT_TRUE(date.Year > 9999 || date.Month > 12 || date.Day > 31) << slip;
    }
}

TEST(Dates, EveryDayHasANumberAndBack) {
    // A float holds whole numbers exactly up to 16,777,216; the 2200 years need about 804,000.
    float number = 1;
    for (int year = 1; year <= 2200; ++year) {
        for (int month = 1; month <= 12; ++month) {
            for (int day = 1; day <= DaysInMonth(month, year); ++day, ++number) {
                ASSERT_EQ(DayNumberFromDate(year, month, day), number);
                ASSERT_EQ(SplitDayNumber(number), (CalendarDate{year, month, day}));
            }
        }
    }
}

TEST(Dates, MonthsRollIntoNeighbouringYears) {
    EXPECT_EQ(DayNumberFromDate(2000, 13, 1), DayNumberFromDate(2001, 1, 1));
    EXPECT_EQ(DayNumberFromDate(2000, 24, 1), DayNumberFromDate(2001, 12, 1));
    EXPECT_EQ(DayNumberFromDate(2000, 0, 31), DayNumberFromDate(1999, 12, 31));
    EXPECT_EQ(DayNumberFromDate(2000, -12, 5), DayNumberFromDate(1998, 12, 5));
    EXPECT_EQ(DaysInMonth(14, 2003), 29);
    // 1900 counts as a leap year here, unlike in the Gregorian calendar.
    EXPECT_EQ(DaysInMonth(2, 1900), 29);
    // One year and eleven months lead to 29 January 2018, and three days more to 1 February.
    // Cutting the day to 28 in February 2017 on the way would end a day early.
    EXPECT_EQ(SplitDayNumber(AddToDate(DayNumberFromDate(2016, 2, 29), 1, 11, 3)),
              (CalendarDate{2018, 2, 1}));
}

TEST(Dates, MissingPartsFallInTheMiddleOfTheYear) {
    EXPECT_EQ(DayNumberFromDateNumber(2017), DayNumberFromDate(2017, 7, 1));
    EXPECT_EQ(DayNumberFromDateNumber(MakeDateNumber(2017, 3, 0)), DayNumberFromDate(2017, 3, 1));
    EXPECT_THROW(SplitDateNumber(1e9), RuntimeError);
}

// The result is positive if the first date is the later one. Left-over days count as parts of 31
// for months and of 365 for years.
TEST(Dates, MeasuresMonthsAndYears) {
    const struct {
        CalendarDate First, Second;
        float Months, Years;
    } cases[] = {
        {{2017, 5, 5}, {2017, 5, 5}, 0, 0},
        {{2017, 3, 20}, {2017, 1, 15}, 2 + 5 / 31.0F, 64 / 365.0F},
        {{2017, 1, 15}, {2017, 3, 20}, -2 - 5 / 31.0F, -64 / 365.0F},
        {{2017, 3, 15}, {2010, 3, 15}, 84, 7},
        {{2017, 1, 10}, {2016, 12, 20}, 21 / 31.0F, 21 / 365.0F},
        {{2017, 3, 1}, {2016, 12, 31}, 2 + 1 / 31.0F, 60 / 365.0F},
    };
    for (const auto& c : cases) {
        const float first = DayNumberFromDate(c.First.Year, c.First.Month, c.First.Day);
        const float second = DayNumberFromDate(c.Second.Year, c.Second.Month, c.Second.Day);
        EXPECT_FLOAT_EQ(MonthsBetweenDates(first, second), c.Months) << first << ' ' << second;
        EXPECT_FLOAT_EQ(YearsBetweenDates(first, second), c.Years) << first << ' ' << second;
    }
}

TEST(Dates, ExpandsShortYears) {
    // Zero stands for a missing year and must not become 1900.
    EXPECT_EQ(ExpandTwoDigitYear(0), 0);
    EXPECT_EQ(ExpandTwoDigitYear(55), 1955);
    EXPECT_EQ(ExpandTwoDigitYear(1955), 1955);
    EXPECT_EQ(DashesToSlashes("12-31-99"), "12/31/99");
}

}  // namespace
}  // namespace zintra
