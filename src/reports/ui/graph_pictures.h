// Pictures of many graphs at once, as metafiles: letters take them in, and they stay sharp at any
// size.
#pragma once

#include "platform/ui/workplace.h"
#include "reports/report_run.h"

namespace zintra {

// In points: as wide as the text of a letter, so that the chart's own texts stay as large as they
// are drawn.
inline constexpr double LetterPictureWidth = 468;
inline constexpr double LetterPictureHeight = 312;

// The pictures of the last letter, if that has graphs.
void SaveListedGraphs(Workplace& work);
// Saves a picture beside each data file that the list names, under the same name with the ending
// .wmf. Of a graph that can't be drawn there is no picture, and the planner hears why. Raises
// RuntimeError when the list can't be used.
void ProcessGraphList(Workplace& work, const Path& list);

// Asks once when the folder has pictures that SaveGraphPictures would replace. False: they stay.
bool MayReplaceGraphPictures(Workplace& work, const Path& folder);
// Saves a picture of every graph of the plan under its name in the report tree: "Net Worth.wmf".
// The planner hears of those that can't be written.
void SaveGraphPictures(Workplace& work, const Path& folder);

}  // namespace zintra
