// Required minimum distributions: how many years a balance has to last, by age.
#pragma once

namespace zintra {

// In most years the balance of the year before is divided by these. Ages below 70 have none: 0.
double UniformLifetimeDivisor(int age);
double SingleLifeDivisor(int age);  // remaining life expectancy of one person

// Nothing had to be withdrawn in 2009.
constexpr bool RequiresDistributions(int calendarYear) {
    return calendarYear != 2009;
}

}  // namespace zintra
