// What the planner chooses in the report options for as long as the program runs, whatever plan is
// open. Plan files don't hold it.
#pragma once

#include <optional>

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

struct SessionChoices {
    ReportDetailLevel Detail = ReportDetailLevel::Detailed;
    std::optional<ProjectedDeath> Death;
};

}  // namespace zintra
