// The entries of a data set under the captions "Current Value", "Growth" and "Dividends".
#pragma once

#include "core/entry_texts.h"
#include "reports/report_output.h"

namespace zintra {

// The value at the entry index `first` and how it goes on from there, as they were typed.
void WriteEntryTexts(ReportOutput& output, const EntryTexts& texts, int first);

// Shares: their value, and the entries for the growth of their price and for dividends.
void WriteShareTexts(ReportOutput& output, double value, const EntryTexts& growth,
                     const EntryTexts& dividends);

}  // namespace zintra
