#include "engine/gift_tax.h"

namespace zintra {

void ComputeGiftTaxForYear(ProjectionRun&) {}

}  // namespace zintra
