// Whether the household's money lasts: the answers of the capital needs reports, for letters that
// tell the same in sentences.
#pragma once

#include "analysis/needs/capital_needs.h"
#include "analysis/needs/figures.h"
#include "engine/computation_results.h"

namespace zintra {

// Of the profile that was computed. Years are calendar years, 0 where there is none.
struct MoneyOutlook {
    int LastYear = 0;        // that the analysis covers; 0 before a computation
    int FirstShortYear = 0;  // for a while or for good
    int UsedUpIn = 0;        // for good
    double LackingInTheEnd = 0;
    double SavingAMonth = 0;  // that closes a gap
    int LastSavingYear = 0;
    int ShortInSpiteIn = 0;  // the worst year before the savings are enough
};
MoneyOutlook OutlookOf(const CapitalAdvice& advice);
// With the amounts of the analysis itself: enough for who only asks about years.
MoneyOutlook OutlookOf(const ComputationResults& results, int planCase);

// One of the yearly figures.
double NeedIn(const ComputationResults& results, int planCase, int figure, int yearIndex);
// Wages and business income, also what goes into a retirement plan.
double PayIn(const ComputationResults& results, int planCase, Person person, int yearIndex);

}  // namespace zintra
