#include "start_computation.h"

#include "entry/derivation.h"

namespace zintra {

void StartComputation(Station& station) {
    InstallDerivation(station);
}

}  // namespace zintra
