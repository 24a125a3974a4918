// What every letter can say of the household beside its amounts: who is married, who earns, how
// long the money lasts, what the estate comes to. The answers are those of the analyses, so that no
// letter tells anything else than the reports.
#pragma once

#include <vector>

#include "reports/report_run.h"
#include "reports/scripts/letter_value.h"
#include "reports/scripts/letter_years.h"

namespace zintra {

// data/letters/README.md lists them by name.
std::vector<LetterValue> LetterAnswers(ReportRun& run, const LetterPeriod& period);

// Cash below zero is money that the household owes.
double OverdrawnCash(const Plan& plan, int yearIndex);

// Whether the common data pay anybody beyond the year of his retirement: money lasts too long then.
bool CountsOnPayInRetirement(const ReportRun& run);

}  // namespace zintra
