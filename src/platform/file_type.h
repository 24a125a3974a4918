// The type that the name of a file ends with.
#pragma once

#include <string>

#include "platform/file_names.h"

namespace zintra {

// In small letters, ".xls" of "Smith.XLS". Empty where the last point belongs to the name itself,
// as in "Smith 1.1", "No. 5" and "J.Ross": a type has three letters, or is one of the usual longer
// ones.
std::string FileType(const Path& file);

}  // namespace zintra
