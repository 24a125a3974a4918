// Tax schedules typed in from the instructions of Form 1040 and from Form 6251, so that cases
// don't depend on the program's own tables.
#pragma once

#include <initializer_list>
#include <utility>
#include <vector>

#include "tax/rate_tables.h"

namespace zintra {

inline constexpr double kNoLimit = 1e15;

// Pairs of rate in percent and the income up to which it holds.
inline std::vector<BracketRecord> Schedule(std::initializer_list<std::pair<double, double>> rates) {
    std::vector<BracketRecord> brackets{{0, 0, 0, 0}};
    double base = 0;
    double from = 0;
    for (const auto& [rate, upTo] : rates) {
        brackets.push_back({upTo, base, rate, from});
        base += (upTo - from) * rate / 100;
        from = upTo;
    }
    return brackets;
}

inline std::vector<BracketRecord> ExemptionSchedule(double exemption, double phaseOutFrom) {
    const double end = phaseOutFrom + 4 * exemption;
    return {{0, 0, 0, 0},
            {phaseOutFrom, exemption, 0, 0},
            {end, exemption, -25, phaseOutFrom},
            {kNoLimit, 0, 0, end}};
}

inline const auto kSingle1987 =
    Schedule({{11, 1800}, {15, 16800}, {28, 27000}, {35, 54000}, {38.5, kNoLimit}});
inline const auto kSingle1989 = Schedule({{15, 18550}, {28, 44900}, {33, 93130}, {28, kNoLimit}});
inline const auto kJoint1993 =
    Schedule({{15, 36900}, {28, 89150}, {31, 140000}, {36, 250000}, {39.6, kNoLimit}});
inline const auto kSingle1999 =
    Schedule({{15, 25750}, {28, 62450}, {31, 130250}, {36, 283150}, {39.6, kNoLimit}});
inline const auto kJoint2001 =
    Schedule({{15, 45200}, {27.5, 109250}, {30.5, 166500}, {35.5, 297350}, {39.1, kNoLimit}});
inline const auto kJoint2004 =
    Schedule({{10, 14300}, {15, 58100}, {25, 117250}, {28, 178650}, {33, 319100}, {35, kNoLimit}});
inline const auto kSingle2012 =
    Schedule({{10, 8700}, {15, 35350}, {25, 85650}, {28, 178650}, {33, 388350}, {35, kNoLimit}});
inline const auto kJoint2012 =
    Schedule({{10, 17400}, {15, 70700}, {25, 142700}, {28, 217450}, {33, 388350}, {35, kNoLimit}});
inline const auto kSingle2013 = Schedule({{10, 8925},
                                          {15, 36250},
                                          {25, 87850},
                                          {28, 183250},
                                          {33, 398350},
                                          {35, 400000},
                                          {39.6, kNoLimit}});
inline const auto kJoint2013 = Schedule({{10, 17850},
                                         {15, 72500},
                                         {25, 146400},
                                         {28, 223050},
                                         {33, 398350},
                                         {35, 450000},
                                         {39.6, kNoLimit}});

}  // namespace zintra
