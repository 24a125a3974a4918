// Classes whose routines are still to come: their sets keep what they held.
#include "consolidation/consolidation.h"

namespace zintra {

namespace {

[[noreturn]] void NotAvailable(const char* sets) {
    throw RuntimeError(ErrorNumber::InvalidCall,
                       std::string("The consolidation of ") + sets + " is not available yet");
}

}  // namespace

void ConsolidateAnnuity(SetWork&) {
    NotAvailable("annuities");
}

}  // namespace zintra
