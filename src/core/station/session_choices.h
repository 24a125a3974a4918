// What holds for as long as the program runs, whatever plan is open: mainly choices of the planner.
// Neither plan files nor settings hold it.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "platform/file_names.h"

namespace zintra {

// Each data set, or the totals of lines, or those of categories alone.
enum class ReportDetailLevel { Detailed, MidSized, Summary };

enum class WillType { Optimum, Entered, Simple, CreditShelter };

// What the estate analysis assumes in place of the plan's own death year and will.
struct ProjectedDeath {
    int Year = 0;
    bool AtYearEnd = true;  // else with the values of the year before
    WillType Will = WillType::Entered;

    bool operator==(const ProjectedDeath&) const = default;
};

// Where the planner has opened or saved a file, and the folder of the setup at that time: another
// one there counts from then on.
struct FolderInUse {
    Path Folder;
    Path Beside;
};

// The last report script that added to a file: shown again, it replaces what it has added.
struct AddedOutput {
    Path Plan;
    Path Script;
    std::string Before;  // what the file held
};

struct SessionChoices {
    ReportDetailLevel Detail = ReportDetailLevel::Detailed;
    std::optional<ProjectedDeath> Death;
    FolderInUse Plans;
    FolderInUse Reports;
    std::map<Path, AddedOutput> Added;
};

}  // namespace zintra
