// Sets of income: earned income, which ends with an event of the what-if profile, entered Social
// Security benefits, investment income that can turn into losses, and gains on small business
// stock.
#include <algorithm>

#include "consolidation/set_values.h"
#include "entry/evaluation.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kAmount = 0;  // item, by year; of investment income, year index 0 has the passive
                            // loss that a moved plan brings along, which no row of the form shows

enum Result {  // of investment income
    PassiveLossCarried = 14,
    PassiveLossCarriedAmt = 15
};

// Contributions of retirement plans are limited by the income that they are made from.
void FlagPlansPaidFrom(Plan& plan, int setType) {
    switch (setType) {
        case Line::ClientWages:
        case Line::ClientNoncashPay:
        case Line::SpouseWages:
        case Line::SpouseNoncashPay:
        case Line::ClientExemptWages:
        case Line::SpouseExemptWages:
            plan.FlagSetsForReconsolidation(Line::Ira);
            plan.FlagSetsForReconsolidation(Line::KeoghPlans);
            plan.FlagSetsForReconsolidation(Line::CompanyRetirementPlan);
            plan.FlagSetsForReconsolidation(Line::OtherRetirementPlan);
            break;
        case Line::ClientBusinessIncome:
        case Line::ClientNoncashBusinessIncome:
        case Line::SpouseBusinessIncome:
        case Line::SpouseNoncashBusinessIncome:
            plan.FlagSetsForReconsolidation(Line::KeoghPlans);
            plan.FlagSetsForReconsolidation(Line::CompanyRetirementPlan);
            break;
        default:
            break;
    }
}

}  // namespace

void ConsolidateEarnedIncome(SetWork& work) {
    FlagPlansPaidFrom(work.Household, work.Set.SetType());
    const bool spouse = work.Set.ConsolidationClass() == ConsolidationClass::EarnedBySpouse;
    EndWithEarnings(work, kAmount, spouse ? Person::Spouse : Person::Client);
}

// The benefits end with their owner's death, however long ago the owner has retired. What the
// profile pays after it has an entry of its own, not one that only goes on from before.
void ConsolidateSocialSecurityIncome(SetWork& work) {
    if (!work.WhatIf()) return;
    const Person owner = OwnerOf(work);
    RestoreEnteredValues(work.Set, kAmount);  // the last run may have left them out
    const int death = work.Death(owner);
    ClearYearsWithoutEntry(work, kAmount, death);
    if (death <= 1) return;
    EntryTexts entered;
    UnpackEntryTexts(work.Set.ItemTexts[kAmount], entered);
    for (int year = death; year <= work.PlanYears(); ++year) {
        if (entered[year] != entered[death - 1]) break;
        work.Item(kAmount, year) = 0;
    }
}

void ConsolidateSmallBusinessGain(SetWork& work) {
    constexpr int kTaxed = 0;  // results
    constexpr int kTaxPreference = 1;
    AddSmallBusinessGain(work, work.Set.ItemValues.Row(kAmount), kTaxed, kTaxPreference);
}

void MarkNegativeAmountLines(SetWork& work) {
    const double activity = work.Characteristic(CharacteristicsField::ActivityKind);
    const bool passive = activity != ActivityKind::Active && activity != ActivityKind::Investment;
    if (!passive) return;
    const bool activeByDefault = work.Set.ConsolidationClass() == ConsolidationClass::OtherIncome;
    if (activity == 0 && activeByDefault) return;
    const auto amounts = work.Set.ItemValues.Row(kAmount);
    const double broughtIn = amounts.front();
    const auto last = amounts.begin() + work.PlanYears() + 1;
    if (broughtIn != 0 ||
        std::any_of(amounts.begin() + 1, last, [](double amount) { return amount < 0; })) {
        work.Result(PassiveLossCarried, 0) = work.Result(PassiveLossCarriedAmt, 0) = broughtIn;
        work.KeepLine(PassiveLossCarried);
        work.KeepLine(PassiveLossCarriedAmt);
    }
}

}  // namespace zintra
