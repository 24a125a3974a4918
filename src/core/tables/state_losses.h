// The inputs of states that carry capital losses forward by themselves.
#pragma once

#include <optional>

namespace zintra {

class Plan;

// Their first row takes the losses from before the plan.
struct StateLossInputs {
    int ShortTerm;
    int LongTerm;  // 0 where the state has one loss of both kinds
};
// Nothing for states that go by the federal losses.
std::optional<StateLossInputs> LossInputsOf(int stateCode);

// A loss that is carried into a year. Its entry stands in the later years too, but the loss comes
// once. Into the first year it can be entered in either of two rows; the one of the year counts.
double LossCarriedInto(const Plan& plan, int line, int yearIndex);

}  // namespace zintra
