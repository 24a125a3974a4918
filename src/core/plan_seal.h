// The seal of a plan file: its length and a checksum, in bytes of the header that earlier versions
// skip. Without it a file that lost a part of its content can look whole: zeros, for one, read as
// the end of the data sets.
#pragma once

#include <string>
#include <string_view>

namespace zintra {

void SealPlanFile(std::string& content);

// Whether the file still holds all that was saved. Bytes behind the end harm nothing, and earlier
// versions wrote no seal: of their files nothing can be told.
bool IsPlanFileWhole(std::string_view content);

}  // namespace zintra
