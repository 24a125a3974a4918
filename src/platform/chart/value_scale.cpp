/*
 * Turns the limits of some values into an axis with two ends, ticks, fine ticks and labels. The
 * constructor picks one of three ways to divide it, by dates, by powers of ten or evenly, and that
 * way fills in the ends and ticks; afterwards the object is only read. Ticks are kept as plain
 * values, and Share finds their place through Measure, which alone knows about logarithms and left
 * out weekends. Dates are day numbers counted from December 30, 1899, a Saturday, so the remainder
 * by 7 tells the day of the week.
 */
#include "platform/chart/value_scale.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "platform/workbook/number_format.h"

namespace zintra {
namespace {

// The smallest of 1, 2, 2.5 and 5 times a power of ten that isn't below the wish.
double RoundStep(double wish) {
    // The wish must be above 0 for the logarithm. A wish of 37 has the power 10 and gets 50; 0.3
    // has the power 0.1 and gets 0.5; 80 fits none of the factors and gets 100.
    const double power = std::pow(10, std::floor(std::log10(wish)));
    for (const double factor : {1.0, 2.0, 2.5, 5.0}) {
        if (factor == 2.5 && power < 10) continue;  // would need decimals
        if (factor * power >= wish * (1 - 1e-9)) return factor * power;
    }
    return 10 * power;
}

int DecimalsOf(double step) {
    for (int decimals = 0; decimals < 6; ++decimals) {
        const double shifted = step * std::pow(10, decimals);
        // The tolerance grows with the number, or a tiny step would pass for a whole one. A step
        // of 0.25 fails as 0.25 and 2.5 and passes as 25, so it needs 2 decimals.
        if (std::abs(shifted - std::round(shifted)) < 1e-6 * shifted) return decimals;
    }
    return 6;
}

std::string Number(double value, int decimals) {
    if (std::abs(value) < 0.5 * std::pow(10, -decimals)) value = 0;  // no "-0"
    std::string picture = "#,##0";
    if (decimals > 0) picture += "." + std::string(static_cast<std::size_t>(decimals), '0');
    return FormatNumber(value, picture).Text;
}

using Days = std::chrono::days;
using Date = std::chrono::year_month_day;

std::chrono::sys_days DayOf(double number) {
    using namespace std::chrono;
    return sys_days(year(1899) / December / 30) + Days(static_cast<int>(std::floor(number)));
}
double NumberOf(std::chrono::sys_days day) {
    return static_cast<double>((day - DayOf(0)).count());
}

// The last Monday up to this day, or the first one from it on.
double MondayBeside(double day, bool before) {
    // Day 2 is a Monday. Day 10 gives 9 before and 16 after; a Monday gives itself both ways.
    const double weeks = (day - 2) / 7;
    return (before ? std::floor(weeks) : std::ceil(weeks)) * 7 + 2;
}

// Days of the week before this one that are worked on; the weeks begin on Saturday 0.
double WorkedDays(double number) {
    const double weeks = std::floor(number / 7);
    // Saturday and Sunday add nothing, so they share the place of the Monday after them: days 7, 8
    // and 9 all give 5, day 10 gives 6.
    return weeks * 5 + std::clamp(number - weeks * 7 - 2, 0.0, 5.0);
}

// First days of months, so many months apart, counted from January.
std::vector<double> FirstDays(double lowest, double highest, int months) {
    using namespace std::chrono;
    std::vector<double> found;
    const Date start(DayOf(lowest));
    // Starting in January keeps the ticks on the usual months, such as January, April, July and
    // October for 3, wherever the range begins.
    year_month month = start.year() / January;
    for (; NumberOf(month / 1) <= highest; month += std::chrono::months(months)) {
        if (NumberOf(month / 1) >= lowest) found.push_back(NumberOf(month / 1));
    }
    return found;
}

// The last first day of so many months, up to twelve, that isn't behind this day, or the next one.
double FirstDayBeside(double day, int months, bool before) {
    using namespace std::chrono;
    const Date date(DayOf(day));
    // Months since the group began: May in groups of 3 gives 1, which leads back to April. A day
    // that is itself such a first day is returned even when the next one is asked for.
    const int past = (static_cast<int>(static_cast<unsigned>(date.month())) - 1) % months;
    const year_month month = date.year() / date.month() - std::chrono::months(past);
    const double first = NumberOf(month / 1);
    return before || first >= day ? first : NumberOf((month + std::chrono::months(months)) / 1);
}

std::vector<double> EveryDay(double lowest, double highest, int step, bool weekends) {
    std::vector<double> found;
    // Whole weeks begin on Mondays, day 2 of a week that begins on Saturday.
    double day = step % 7 == 0 ? MondayBeside(lowest, false) : std::ceil(lowest);
    for (; day <= highest; day += step) {
        if (weekends || std::fmod(day, 7) >= 2) found.push_back(day);
    }
    return found;
}

}  // namespace

std::string ChartNumber(double value) {
    const double hundredths = std::round(value * 100);
    const int decimals = std::fmod(hundredths, 100) == 0  ? 0
                         : std::fmod(hundredths, 10) == 0 ? 1
                                                          : 2;
    return Number(value, decimals);
}

ValueScale::ValueScale(const ChartAxis& axis, const ScaleNeeds& needs)
    : kind_(axis.Kind),
      dates_(needs.Dates),
      weekends_(axis.Weekends),
      dateFormat_(axis.DateFormat) {
    if (dates_) {
        // Measure looks at the kind before the dates, so a logarithmic axis would otherwise
        // distort them.
        kind_ = ChartAxis::Scale::Linear;
        DivideDates(axis, needs);
        return;
    }
    if (kind_ == ChartAxis::Scale::Logarithmic && needs.Highest <= 0) {
        kind_ = ChartAxis::Scale::Linear;  // nothing that could stand on such an axis
    }
    if (kind_ == ChartAxis::Scale::Logarithmic) {
        DivideByTens(needs);
    } else {
        DivideEvenly(axis, needs);
    }
}

void ValueScale::DivideEvenly(const ChartAxis& axis, const ScaleNeeds& needs) {
    double lowest = needs.Lowest;
    double highest = needs.Highest;
    double step = 0;
    const int most = std::max(needs.MostDivisions, 1);
    if (axis.Range) {
        lowest_ = axis.Range->Lowest;
        highest_ = axis.Range->Highest;
        // A fixed range keeps its own divisions if the room allows them. For 0 to 100 in 20
        // divisions with room for 8, the step becomes a round 20 instead.
        const int wanted = std::min(axis.Range->Divisions, most);
        step = wanted > 0 && wanted == axis.Range->Divisions
                   ? (highest_ - lowest_) / wanted
                   : RoundStep((highest_ - lowest_) / most);
    } else {
        if (needs.FromZero) {
            lowest = std::min(lowest, 0.0);
            highest = std::max(highest, 0.0);
        }
        // Equal values still need an axis with some length: 5 alone reaches to 10, and 0 to 1.
        if (highest <= lowest) highest = lowest + (lowest == 0 ? 1 : std::abs(lowest));
        // Rounding both ends outwards may take one division more than the room allows.
        step = RoundStep((highest - lowest) / most);
        // From 9 to 81 with room for 8, the step 10 would take 9 divisions from 0 to 90. Asking
        // for slightly more than 10 then gives 20, and 5 divisions.
        const auto divisions = [&] {
            return std::ceil(highest / step - 1e-9) - std::floor(lowest / step + 1e-9);
        };
        while (divisions() > most && most > 1) step = RoundStep(step * 1.01);
        lowest_ = std::floor(lowest / step + 1e-9) * step;
        highest_ = std::ceil(highest / step - 1e-9) * step;
    }
    decimals_ = DecimalsOf(step);
    // Own divisions count from the low end, other ticks are multiples of the step: a range from 3
    // to 50 without divisions has its first tick at 10.
    const double first =
        axis.Range && axis.Range->Divisions > 0 ? lowest_ : std::ceil(lowest_ / step - 1e-9) * step;
    const auto count = static_cast<int>(std::floor((highest_ - first) / step + 1e-9));
    for (int i = 0; i <= count; ++i) {
        ticks_.push_back(first + i * step);
        if (i < count) fineTicks_.push_back(first + (i + 0.5) * step);
    }
}

void ValueScale::DivideByTens(const ScaleNeeds& needs) {
    // Zero and less have no logarithm, so the axis then begins about three powers of ten below the
    // highest value.
    const double smallest = needs.Lowest > 0 ? needs.Lowest : needs.Highest / 1000;
    const double first = std::floor(std::log10(smallest) + 1e-9);
    const double last = std::max(std::ceil(std::log10(needs.Highest) - 1e-9), first + 1);
    lowest_ = std::pow(10, first);
    highest_ = std::pow(10, last);
    const int step = std::max(1, static_cast<int>(std::ceil((last - first) / needs.MostDivisions)));
    for (int power = 0; power <= last - first; power += step) {
        const double tick = std::pow(10, first + power);
        ticks_.push_back(tick);
        // Twice to nine times each tick, but only if no power of ten is skipped and not beyond the
        // top.
        for (int part = 2; part < 10 && step == 1 && tick < highest_; ++part) {
            fineTicks_.push_back(part * tick);
        }
    }
    decimals_ = DecimalsOf(std::min(lowest_, 1.0));
}

void ValueScale::DivideDates(const ChartAxis& axis, const ScaleNeeds& needs) {
    constexpr double kLastDay = 2958465;  // of the year 9999; amounts may end up here by mistake
    lowest_ = std::clamp(axis.Range ? axis.Range->Lowest : needs.Lowest, 0.0, kLastDay);
    highest_ = std::clamp(axis.Range ? axis.Range->Highest : needs.Highest, 0.0, kLastDay);
    if (highest_ <= lowest_) highest_ = lowest_ + 1;
    const double most = std::max(needs.MostDivisions, 1);
    const double days = highest_ - lowest_;
    // Without a day in the format, ticks within one month would all read the same.
    const bool monthsOnly = dateFormat_.find('d') == std::string::npos && !dateFormat_.empty();
    if (!monthsOnly && days / 7 <= most * 2) {
        // Sixty days with room for 8 ticks are more than 8 weeks but less than 16, so every second
        // Monday gets one.
        const int weeks = days / 7 <= most ? 1 : 2;
        if (!axis.Range && days > most) {
            lowest_ = MondayBeside(lowest_, true);
            highest_ = MondayBeside(highest_, false);
        }
        if (days <= most) {
            ticks_ = EveryDay(lowest_, highest_, 1, weekends_);
        } else {
            ticks_ = EveryDay(lowest_, highest_, 7 * weeks, true);
            if (days <= 100) fineTicks_ = EveryDay(lowest_, highest_, 1, weekends_);
        }
        return;
    }
    for (const int months : {1, 2, 3, 6, 12, 24, 60, 120, 240}) {
        // Takes the first distance that fits, and the longest in any case. Three years with room
        // for 8 ticks end up with 6 months.
        if (days / 30.4 / months > most && months < 240) continue;
        if (!axis.Range) {
            lowest_ = FirstDayBeside(lowest_, std::min(months, 12), true);
            highest_ = FirstDayBeside(highest_, std::min(months, 12), false);
        }
        ticks_ = FirstDays(lowest_, highest_, months);
        break;
    }
}

double ValueScale::Measure(double value) const {
    // Values of zero or less are held a tenth of the low end, which places them below the axis
    // instead of failing.
    if (kind_ == ChartAxis::Scale::Logarithmic) return std::log10(std::max(value, lowest_ / 10));
    return dates_ && !weekends_ ? WorkedDays(value) : value;
}

double ValueScale::Share(double value) const {
    const double start = Measure(lowest_);
    const double length = Measure(highest_) - start;
    // An axis can have no length here if it covers only a weekend that is left out.
    return length > 0 ? (Measure(value) - start) / length : 0;
}

double ValueScale::Base() const {
    return std::clamp(0.0, lowest_, highest_);
}

std::string ValueScale::Label(double tick) const {
    if (dates_) return FormatNumber(tick, dateFormat_.empty() ? "m/d/yy" : dateFormat_).Text;
    if (kind_ == ChartAxis::Scale::Percent) return Number(tick, decimals_) + "%";
    if (kind_ == ChartAxis::Scale::Logarithmic) return ChartNumber(tick);
    return Number(tick, decimals_);
}

}  // namespace zintra
