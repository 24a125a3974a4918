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
// Texts to read, copy or open with the desktop's editor: the log of the open plan, and what is new
// in this version.
void ShowPlanLog(Station& station);
void ShowReadme(Station& station);

}  // namespace zintra
