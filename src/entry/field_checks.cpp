#include "entry/field_checks.h"

namespace zintra {

bool CheckFields(const LoadedSet& /*set*/, const std::string& /*title*/) {
    return false;
}

}  // namespace zintra
