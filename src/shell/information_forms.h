// Windows of the Help and Options menus that only show something.
#pragma once

namespace zintra {

class Station;

void ShowAbout();
// The log of the open plan, to read, copy or open with the desktop's editor.
void ShowPlanLog(Station& station);

}  // namespace zintra
