// Readings of a set's items that the class routines share.
#pragma once

#include "consolidation/consolidation.h"

namespace zintra {

// 0 the client's, 1 the spouse's, 2 joint, 3 a trust's; code 0 takes the plan's default owner.
int GetOwnerClass(SetWork& work, int item);
bool GetSpouseOwnerFlag(SetWork& work, int item);
// An entry below 0 is a total, another one an amount for each unit.
float AmountFromUnits(double units, double amountPerUnit);
double GetItemFraction(SetWork& work, int yearIndex);  // item 0 as a share
// The gain on the sale of a home above what the law leaves untaxed.
void ComputeSaleGainExclusion(SetWork& work);
// The main set line of the retirement plan or annuity with this DSI, flagged for
// reconsolidation; 0 for the set's own DSI or when there is none.
int MarkLinkedRetirementSet(SetWork& work, int dsi);

}  // namespace zintra
