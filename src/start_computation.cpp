/*
 * Hooks consolidation and taxed earnings into the station by plain assignment, which replaces what
 * stood there, and has derivation, estate analysis and capital needs install themselves.
 */
#include "start_computation.h"

#include "analysis/estate/estate_analysis.h"
#include "analysis/needs/capital_needs.h"
#include "consolidation/consolidation.h"
#include "consolidation/self_employed_earnings.h"
#include "entry/derivation.h"

namespace zintra {

void StartComputation(Station& station) {
    InstallDerivation(station);
    station.Steps.ConsolidateEditedSet = ConsolidateEditedSet;
    station.Steps.TaxedEarnings = TaxedEarnings;
    InstallEstateAnalysis(station);
    InstallCapitalNeeds(station);
}

}  // namespace zintra
