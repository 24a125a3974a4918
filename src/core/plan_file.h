// The plan file (.zin): a plan as bytes, and back.
//
// Reading checks every number against its range and raises BadFileContent before anything of
// the open plan is touched; writing raises an error rather than leave a set line out. Of a what-if
// profile the file holds what it owns: the copies that it shares with the base plan are made anew
// when the profile is chosen. A plan therefore opens in its base profile.
//
// A file that isn't as it was saved is refused even where it can be read: it may have lost data
// sets, and the next save would make the loss permanent.
#pragma once

#include <string>
#include <string_view>

#include "core/plan.h"

namespace zintra {

std::string WritePlan(const Plan& plan);
Plan ReadPlan(Station& station, std::string_view bytes);

// Of a damaged file what can still be read, for callers that tell the planner. Raises
// BadFileContent where that is no data set at all.
struct RestOfPlan {
    zintra::Plan Plan;
    std::string Missing;  // in sentences for the planner; empty where the file doesn't tell
};
RestOfPlan ReadRestOfPlan(Station& station, std::string_view bytes);

// What a list of plans shows, read without opening the plan.
struct PlanSummary {
    int FirstPlanYear = 0;
    int PlanYears = 0;
    std::array<std::string, 13> Identification;  // first entry texts of lines 1 to 12
};
PlanSummary ReadPlanSummary(std::string_view bytes);

}  // namespace zintra
