/*
 * Words a failed bounds check and throws it as error 9: index 12 with bounds 1 and 10 ends in "12
 * is outside 1 to 10".
 */
#include "platform/error.h"

namespace zintra {

void ThrowOutOfRange(const char* what, long index, long lower, long upper) {
    throw RuntimeError(ErrorNumber::SubscriptOutOfRange,
                       "Subscript out of range: " + std::string(what) + " " +
                           std::to_string(index) + " is outside " + std::to_string(lower) + " to " +
                           std::to_string(upper));
}

}  // namespace zintra
