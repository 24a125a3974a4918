// Texts that stand on what they label, or on a ground of their own colour, have to stay readable.
#pragma once

#include "platform/chart/canvas.h"

namespace zintra {

// Turns texts light on dark ground and dark on light ground where their own colour would be lost,
// and puts a light box behind those that stand on a pattern, a picture or on both kinds.
void MakeReadable(ChartCanvas& canvas);

// The colour of a line, darker where the ground would swallow it.
ChartColor LineColorOn(ChartColor ground, ChartColor line);

}  // namespace zintra
