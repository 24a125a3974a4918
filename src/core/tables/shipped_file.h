// Reading the files that ship with the program: whatever is wrong inside one becomes a single
// error that says which kind of file is damaged.
#pragma once

#include <string>

#include "platform/error.h"

namespace zintra {

template <typename Reader>
auto ReadShippedFile(const std::string& kind, Reader read) {
    try {
        return read();
    } catch (const RuntimeError& error) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           "The " + kind + " is damaged: " + error.what());
    }
}

inline void CheckContent(bool sound, const std::string& problem) {
    if (!sound) throw RuntimeError(ErrorNumber::BadFileContent, problem);
}

}  // namespace zintra
