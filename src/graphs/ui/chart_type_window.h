// The window that sets how the charts of one type look.
#pragma once

#include "graphs/ui/chart_forms.h"
#include "platform/ui/workplace.h"

namespace zintra {

void ConfigureChartType(Workplace& work, const ChartForm& form);

}  // namespace zintra
