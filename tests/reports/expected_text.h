// Texts that a reader has proof-read, kept in tests/reports/expected. With ZINQV_WRITE_REPORTS=1 in
// the environment they are written anew.
#pragma once

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "platform/text.h"
#include "tests/support/folders.h"

namespace zintra {

// Line by line, so that a differing figure stands beside the expected one.
inline std::string DifferingLines(const std::string& file, const std::string& printed) {
    const std::string path = std::string(ZINQV_DATA_FOLDER) + "/../tests/reports/expected/" + file;
    if (std::getenv("ZINQV_WRITE_REPORTS") != nullptr) std::ofstream(path) << printed;
    std::ifstream stream(path);
    const std::string expected{std::istreambuf_iterator<char>(stream), {}};

    constexpr int kMost = 20;
    const std::vector<std::string> before = Split(expected, '\n');
    const std::vector<std::string> now = Split(printed, '\n');
    std::string text;
    int differing = 0;
    for (std::size_t i = 0; i < std::max(before.size(), now.size()); ++i) {
        const std::string was = i < before.size() ? before[i] : "(end)";
        const std::string is = i < now.size() ? now[i] : "(end)";
        if (was == is || ++differing > kMost) continue;
        text +=
            "line " + std::to_string(i + 1) + "\n  expected " + was + "\n  printed  " + is + "\n";
    }
    return differing > kMost ? text + "and " + std::to_string(differing - kMost) + " more\n" : text;
}

}  // namespace zintra
