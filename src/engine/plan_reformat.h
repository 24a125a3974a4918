// A plan gets another first year or length while its entries stay with their calendar years.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/recalc.h"

namespace zintra {

// What happens to the entries of an input line; the treatments and their codes come with the file.
struct Alteration {
    int Line = 0;
    int Treatment = 0;
    int EntryIndex = 0;  // that the treatment works on, where it needs one
};
std::vector<Alteration> ReadAlterations(std::string_view content);  // raises BadFileContent

// The entries that this change would drop although no year that stays goes on with them: set and
// item, each with the year.
std::vector<std::string> EntriesLeftOut(const Plan& plan, int firstYear, int years);

// The profile whose amounts a plan begins with when it is moved to a later year, whichever is
// active: the retirement. Nobody lives in the years behind the last expected death: only the base
// plan has them.
int StartingProfile(const Plan& plan, int firstYear);

// Opening amounts become the computed ones of the new start, and so do cash, losses and credits
// carried forward and taxes due, which get sets where there are none; a plan that begins earlier
// keeps its amounts. They are those of the starting profile: a death or a disability that a profile
// assumes hasn't happened by then, and the base plan has pay and care of years without them.
// Added years go on with the last entry, unless it was made for one year. Of a plan that begins
// later or ends earlier, the entries of the years left out are gone. Raises InvalidCall for a
// length that no plan can have; whatever fails, the plan then is as it was.
void ReformatPlan(Plan& plan, Computation& results, int firstYear, int years);

}  // namespace zintra
