// Fields of the chart forms that hold several settings. Their texts are the values of the settings
// file with tabs between them.
#pragma once

#include <string>

#include "graphs/chart_settings.h"
#include "platform/ui/chart_painter.h"
#include "platform/ui/field_form.h"

namespace zintra {

struct ChartWorkplace {
    Workplace& Work;
    ChartPainter& Painter;
};

// A font with its size and colour.
FieldEditor MakeFontEditor(Workplace& work, const std::string& caption,
                           std::function<void()> onEdit);
// How a ground is filled: the second list offers what the first allows.
FieldEditor MakeFillEditor(const std::string& caption, std::function<void()> onEdit);
// So many pictures; where there are several, a number says which is shown.
FieldEditor MakePictureEditor(const ChartWorkplace& place, const std::string& caption, int count,
                              std::function<void()> onEdit);

// "&H" and red, green, blue in the file; the dialogs take red in the lowest byte.
int DialogColorOf(ChartColor color);
ChartColor ChartColorOf(int dialogColor);

}  // namespace zintra
