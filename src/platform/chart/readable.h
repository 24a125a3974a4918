// Texts that stand on what they label, or on a ground of their own colour, have to stay readable.
#pragma once

#include "platform/chart/canvas.h"

namespace zintra {

// Turns texts light on dark ground and dark on light ground where their own colour would be lost,
// and puts a light box behind those that stand on a pattern, a picture or on both kinds.
void MakeReadable(ChartCanvas& canvas);

// How well two colours can be told apart: 1 not at all, black on white has 21.
double Contrast(ChartColor a, ChartColor b);

// The colour of a line, darker where the ground would swallow it.
ChartColor LineColorOn(ChartColor ground, ChartColor line);

}  // namespace zintra
