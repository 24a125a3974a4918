#include "entry/distribution_start.h"

namespace zintra {

bool CheckMRDYear(LoadedSet& /*set*/) {
    return false;
}
bool MRDwdYear(LoadedSet& /*set*/) {
    return false;
}
void RecalcMRD(LoadedSet& /*set*/, EntryKinds& /*kinds*/) {}

}  // namespace zintra
