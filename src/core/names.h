// Names of persons, lines and sets as forms and reports show them.
#pragma once

#include <optional>
#include <string>

#include "core/person.h"
#include "core/plan.h"

namespace zintra {

// The first set's text on a line; identification texts are read so.
std::string GetSetTypeText(const Plan& plan, int line, int entryIndex);
// The firm or its address: the plan's own, or else the station's, which belong together.
std::string FirmText(const Plan& plan, int line);

// As the planner wrote it: empty where he wants no date ("None"), nothing where he named none and
// that of the day counts.
std::optional<std::string> PlanningDateOf(const Plan& plan);

// 1 upper case, 2 capitalised words, 3 the same with all other letters small, else unchanged.
void ApplyNameCase(std::string& text, int nameCaseOption);

struct ClientNames {
    std::string Client;
    std::string Spouse;
};
ClientNames GetClientNames(const Plan& plan, int nameCaseOption);
// The same, with "Client" and "Spouse" for who has no name.
ClientNames GetNamesOrRoles(const Plan& plan, int nameCaseOption);

// As everybody calls him or her: of "Baker, Ann Marie" that is "Ann".
std::string FirstNameOf(const Plan& plan, Person person);

const char* ProfileName(int profile);

std::string GetLineName(const Plan& plan, int line);
// What the navigator shows of set types that serve two kinds of sets.
struct ShownKinds {
    bool Roth = false;
    bool StudentLoans = false;
};
std::string GetSetTypeShortName(const Plan& plan, int setType, ShownKinds shown = {});
// The title of a set, up to so many characters, or else the name of its type.
std::string GetSetCaption(const Plan& plan, int setLine, std::size_t longest = ShortTextLength);
// The notes on a set. In a what-if profile they are the base plan's until it gets its own.
const std::string& GetSetNotes(const Plan& plan, int setLine);
bool AllowsSeveralSets(int setType);

}  // namespace zintra
