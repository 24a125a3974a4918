// Windows of the Help and Options menus that only show something.
#pragma once

#include <QWidget>

namespace zintra {

class Station;

// Stands on the screen while the program starts. Questions that come up then lie above it.
class SplashForm : public QWidget {
  public:
    SplashForm();
};

void ShowAbout();
// The log of the open plan, to read, copy or open with the desktop's editor.
void ShowPlanLog(Station& station);

}  // namespace zintra
