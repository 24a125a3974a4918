// The word processor on this computer that the system setup leads to.
#pragma once

#include <string>

#include "platform/files.h"

namespace zintra {

struct InstalledProgram {
    Path File;            // empty: there is none
    std::string Product;  // with its version, such as "LibreOffice 7.4"
    bool LacksWriter = false;

    bool OpensLetters() const { return !File.empty() && !LacksWriter; }
};

// The program with this command in this folder. Without a folder it is looked for where the system
// has its programs, and without either it is LibreOffice.
InstalledProgram FindWordProcessor(const Files& disk, const Path& folder = {},
                                   const Path& command = {});

}  // namespace zintra
