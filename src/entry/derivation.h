// The derivation pass: inputs that follow from other inputs, brought up to date before every
// computation: the filing status, index series and inflation, ages, life expectancies, event
// years, the defaults of the planning information.
#pragma once

#include "core/plan.h"
#include "core/station.h"

namespace zintra {

// Fields of the personal dates (line 24), one for client and spouse each.
namespace PersonalDate {
inline constexpr int BirthYear = 0;
inline constexpr int RetirementAge = 2;
inline constexpr int LifeExpectancy = 4;  // as an age
inline constexpr int DeathYear = 6;       // in the profile of that death
inline constexpr int DisabilityYear = 8;
}  // namespace PersonalDate

// Fields of the planning information (line 239).
namespace PlanningField {
inline constexpr int DiscountRate = 1;
inline constexpr int FirstReportYear = 2;
inline constexpr int DefaultOwner = 5;
inline constexpr int WillType = 6;
inline constexpr int WithdrawalOrder = 7;  // of assets without one
inline constexpr int IncomeAssetShare = 8;
}  // namespace PlanningField

void DerivePlanInputs(Plan& plan);

// Carries every index series from its last known year to the end of the plan with the inflation
// that the planner entered, and gives the plan years before that their real inflation.
void ExtendIndexSeries(Plan& plan);

// Makes the pass a step of the station's plans (after a reset, a load, a change of length).
void InstallDerivation(Station& station);

}  // namespace zintra
