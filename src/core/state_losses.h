// The inputs of states that carry capital losses forward by themselves.
#pragma once

#include <optional>

namespace zintra {

// Their first row takes the losses from before the plan.
struct StateLossInputs {
    int ShortTerm;
    int LongTerm;
};
// Nothing for states that go by the federal losses.
std::optional<StateLossInputs> LossInputsOf(int stateCode);

}  // namespace zintra
