// The seal of a plan file: its length and a checksum, in bytes of the header that earlier versions
// skip. Without it a file that lost a part of its content can look whole: zeros, for one, read as
// the end of the data sets.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace zintra {

struct Seal {
    std::uint64_t Length = 0;
    std::uint64_t Checksum = 0;
    bool operator==(const Seal&) const = default;
};

// Tells one content of a file from another, whatever it holds.
Seal ContentSeal(std::string_view content);

void SealPlanFile(std::string& content);

// Whether the file still holds all that was saved. Bytes behind the end harm nothing, and earlier
// versions wrote no seal: of their files nothing can be told.
bool IsPlanFileWhole(std::string_view content);

// Behind its end a recovery copy names the content that the plan's own file had when the copy was
// made. As long as the file still has it, the changes in the copy were never saved. Times can't
// tell: clocks are set back, and copied files get new ones.
void NameOrigin(std::string& copy, std::string_view planFile);
bool GoesOnFrom(std::string_view copy, std::string_view planFile);  // also where it names none

}  // namespace zintra
