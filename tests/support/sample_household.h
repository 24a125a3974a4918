// The sample household that ships with the program, for tests and benchmarks.
#pragma once

#include <fstream>
#include <iterator>

#include "entry/household_text.h"
#include "tests/support/folders.h"

namespace zintra {

inline void MakeSampleHousehold(Plan& plan) {
    std::ifstream file(std::string(ZINQV_DATA_FOLDER) + "/sample/household.tsv", std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>()};
    EnterHousehold(plan, text);
}

}  // namespace zintra
