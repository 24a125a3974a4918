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

// Offers what an earlier run left unsaved; opens the plan, or asks which.
void ShowFirstPlan(MainWindow& window, Workplace& work, const std::optional<Path>& plan);

}  // namespace zintra
