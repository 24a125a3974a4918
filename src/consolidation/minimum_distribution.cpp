#include "consolidation/minimum_distribution.h"

#include <algorithm>
#include <array>

namespace zintra {

namespace {

// Both tables as the regulations of 2002 have them (section 1.401(a)(9)-9).
constexpr int kFirstAge = 70;
constexpr std::array MrdDivisorTable{
    27.4, 26.5, 25.6, 24.7, 23.8, 22.9, 22.0, 21.2, 20.3, 19.5,  // 70
    18.7, 17.9, 17.1, 16.3, 15.5, 14.8, 14.1, 13.4, 12.7, 12.0,  // 80
    11.4, 10.8, 10.2, 9.6,  9.1,  8.6,  8.1,  7.6,  7.1,  6.7,   // 90
    6.3,  5.9,  5.5,  5.2,  4.9,  4.5,  4.2,  3.9,  3.7,  3.4,   // 100
    3.1,  2.9,  2.6,  2.4,  2.1,  1.9};                          // 110, the last one from 115 on

constexpr std::array SingleLifeTable{
    82.4, 81.6, 80.6, 79.7, 78.7, 77.7, 76.7, 75.8, 74.8, 73.8,  // 0
    72.8, 71.8, 70.8, 69.9, 68.9, 67.9, 66.9, 66.0, 65.0, 64.0,  // 10
    63.0, 62.1, 61.1, 60.1, 59.1, 58.2, 57.2, 56.2, 55.3, 54.3,  // 20
    53.3, 52.4, 51.4, 50.4, 49.4, 48.5, 47.5, 46.5, 45.6, 44.6,  // 30
    43.6, 42.7, 41.7, 40.7, 39.8, 38.8, 37.9, 37.0, 36.0, 35.1,  // 40
    34.2, 33.3, 32.3, 31.4, 30.5, 29.6, 28.7, 27.9, 27.0, 26.1,  // 50
    25.2, 24.4, 23.5, 22.7, 21.8, 21.0, 20.2, 19.4, 18.6, 17.8,  // 60
    17.0, 16.3, 15.5, 14.8, 14.1, 13.4, 12.7, 12.1, 11.4, 10.8,  // 70
    10.2, 9.7,  9.1,  8.6,  8.1,  7.6,  7.1,  6.7,  6.3,  5.9,   // 80
    5.5,  5.2,  4.9,  4.6,  4.3,  4.1,  3.8,  3.6,  3.4,  3.1,   // 90
    2.9,  2.7,  2.5,  2.3,  2.1,  1.9,  1.7,  1.5,  1.4,  1.2,   // 100
    1.1,  1.0};                                                  // 110, the last one from 111 on

template <std::size_t Count>
double AtAge(const std::array<double, Count>& table, int age) {
    return table[std::min(static_cast<std::size_t>(age), Count - 1)];
}

}  // namespace

double UniformLifetimeDivisor(int age) {
    return age < kFirstAge ? 0 : AtAge(MrdDivisorTable, age - kFirstAge);
}

double SingleLifeDivisor(int age) {
    return age < 0 ? SingleLifeTable.back() : AtAge(SingleLifeTable, age);
}

}  // namespace zintra
