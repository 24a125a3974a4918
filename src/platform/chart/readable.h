// Texts that stand on what they label, or on a ground of their own colour, have to stay readable.
#pragma once

#include "platform/chart/canvas.h"

namespace zintra {

// Turns texts light on dark ground and dark on light ground where their own colour would be lost,
// and puts a light box behind those that stand on a pattern, a picture or on both kinds.
void MakeReadable(ChartCanvas& canvas);

}  // namespace zintra
