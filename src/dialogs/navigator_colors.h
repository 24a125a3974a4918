// The colours of the tab navigator, page by page, as the station keeps them.
#pragma once

#include "platform/settings.h"

namespace zintra {

struct PageColors {
    int Tab = 12648447;
    int Button = 16777152;
    int ButtonUnderPointer = 8438015;
    int CountBox = 16777152;
    bool DefaultTab = true;
    bool DefaultButtons = true;
};

PageColors ReadPageColors(SettingsStore& settings, int page);
// False when they can't be stored.
bool WritePageColors(SettingsStore& settings, int page, const PageColors& colors);

}  // namespace zintra
