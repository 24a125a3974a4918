#pragma once

#include <string>

namespace zintra {

// Major, minor and revision; a short minor or revision gets one 0 in front.
inline const std::string ProgramVersion = "2017.01.01";

}  // namespace zintra
