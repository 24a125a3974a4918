// Finds the number at which a condition ends that holds for all smaller ones.
#pragma once

namespace zintra {

struct NumberRange {
    double Low, High;
};

// Halves the range between a number for which the condition holds and one for which it doesn't,
// until it is as narrow as wanted. Large numbers stand further apart than that: then both ends are
// neighbours.
template <typename Condition>
NumberRange Narrow(NumberRange range, double width, Condition holds) {
    auto& [low, high] = range;
    while (high - low > width) {
        const double middle = low + (high - low) / 2;
        if (middle <= low || middle >= high) break;
        (holds(middle) ? low : high) = middle;
    }
    return range;
}

}  // namespace zintra
