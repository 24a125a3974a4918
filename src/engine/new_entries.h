// Amounts that a moved plan gets as if the planner had entered them.
#pragma once

#include <string>

#include "engine/plan_move.h"

namespace zintra {

// In dollars, of a plan without an entry for Beginning Cash. The office's own amount is entered in
// new plans: it can change, and theirs mustn't.
inline constexpr int UsualBeginningCash = 1000;

int SetTypeOf(int line);  // the tax data are one set

void EnterIntoSet(Plan& plan, const NewEntry& entry, const std::string& text);
void EnterIntoNewSet(Plan& plan, int setType, int entryIndex, const std::string& text);
// The household has one amount of a kind, in all profiles: the first set takes it over. Without
// a set there is a new one.
void BringAlong(const PlanMove& move, const NewEntry& kind);

}  // namespace zintra
