// What happens when the program starts: settings of the first run, then the plan or the windows
// that lead to one.
#pragma once

#include <optional>

#include "shell/main_window.h"

namespace zintra {

// Writes the settings of the update service once in a station's life.
void InitUpdateSettings(Station& station);

// When newer tax tables have arrived than those in use, but this program can't read them.
void TellRefusedTables(Station& station);

// Asks who starts the program for the first time what he wants to do, until he has chosen. False
// when he reads the tutorials: windows that lead to a plan would cover them.
bool GreetNewPlanner(MainWindow& window, Workplace& work);

// Offers what an earlier run left unsaved; opens the plan, or greets the planner and asks which.
void ShowFirstPlan(MainWindow& window, Workplace& work, const std::optional<Path>& plan);

}  // namespace zintra
