// Files of the program folder, for tests that need no station.
#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>

#include "tests/support/folders.h"

namespace zintra {

// By its path there: "Graphs/looks.tsv".
inline std::string ProgramFile(const std::string& name) {
    std::ifstream file(std::string(ZINQV_PROGRAM_FOLDER) + "/" + name, std::ios::binary);
    EXPECT_TRUE(file) << name;
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace zintra
