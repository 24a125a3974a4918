// The gallery of sample charts: every kind of chart in every format, beside the numbers that it is
// drawn from. Looking changes nothing.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

void ShowSampleGallery(Workplace& work);

}  // namespace zintra
