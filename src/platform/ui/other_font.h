// Change Font: the window begins with the font in force, and only what the planner changes there is
// his choice.
#pragma once

#include <optional>

#include "platform/ui/dialogs.h"

namespace zintra {

// What he leaves alone comes back as it was, also the name of a font that this computer lacks.
std::optional<FontChoice> AskOtherFont(CommonDialogs& dialogs, const FontChoice& inForce);

}  // namespace zintra
