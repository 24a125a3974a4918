// What a state's return of one year leaves for the next, beside the carryovers that have lines.
#pragma once

#include <array>

namespace zintra {

struct StateCarryover {
    int State = 0;  // whose return has left it (StateGroupOf); another state's can't use it
    std::array<double, 16> Amounts{};  // by numbers of the state's own
};

}  // namespace zintra
