/*
 * Hands out the tables of a state's file, reading and parsing each file on first use and finding
 * it by name afterwards.
 */
#include "tax/state_memory.h"

#include "core/station.h"

namespace zintra {

const StateTables& StateMemory::Tables(const Plan& plan, const std::string& file, int year) {
    const auto known = tables_.find(file);
    if (known != tables_.end()) return known->second;
    // Failures of reading and of parsing both end here. The error keeps its number but names year
    // and file, and nothing is stored, so the next call tries again.
    try {
        const std::string content = plan.Home().Disk.ReadProgramFile(file);
        return tables_.emplace(file, StateTables(file, content)).first->second;
    } catch (const RuntimeError& error) {
        throw RuntimeError(error.Number(), "The state tax of " + std::to_string(year) +
                                               " can't be computed: the file " + file +
                                               " is missing or damaged (" + error.what() + ")");
    }
}

}  // namespace zintra
