// How New York uses the lines of the state tax, and what its state tax codes mean.
#pragma once

#include "core/line.h"
#include "core/tables/jurisdictions.h"
#include "tax/set_lines.h"

namespace zintra {

// The lines of the state tax and the inputs of the state, as New York uses them.
namespace NewYork {
constexpr int SourceEarnings = Line::StateTax1;  // of nonresidents
constexpr int SourceGains = Line::StateTax2;
constexpr int SourceOther = Line::StateTax5;
constexpr int SourceIncome = Line::StateTax6;
constexpr int EarnedIncome = Line::StateTax8;
constexpr int CapitalGains = Line::StateTax9;
constexpr int OtherIncome = Line::StateTax10;
constexpr int IncomeShownApart = Line::StateTax12;
constexpr int AdjustedGrossIncome = Line::StateTax13;
constexpr int Deduction = Line::StateTax14;
constexpr int Exemptions = Line::StateTax15;
constexpr int TaxableIncome = Line::StateTax16;
constexpr int TaxPreferences = Line::StateTax17;
constexpr int ScheduleTax = Line::StateTax18;
constexpr int SupplementalTax = Line::StateTax19;
constexpr int NonrefundableCredits = Line::StateTax20;
constexpr int TaxBeforeProration = Line::StateTax21;
constexpr int TaxAfterProration = Line::StateTax22;
constexpr int Credits = Line::StateTax23;
constexpr int LumpSumTax = Line::StateTax24;
constexpr int MinimumTax = Line::StateTax25;
constexpr int CityTax = Line::StateTax26;
constexpr int CityMinimumTax = Line::StateTax28;
constexpr int CityLumpSumTax = Line::StateTax29;
constexpr int CitySurcharge = Line::StateTax30;

constexpr int EnteredPercentEarnedInState = Line::StateAdjustment1;
constexpr int EnteredIncomeAdjustment = Line::StateAdjustment2;
constexpr int EnteredAdditions = Line::StateAdjustment3;
constexpr int EnteredPreferences = Line::StateAdjustment4;
constexpr int EnteredCityWages = Line::StateAdjustment5;
constexpr int EnteredCityBusinessIncome = Line::StateAdjustment6;
constexpr int EnteredCredits = Line::StateAdjustment7;
constexpr int EnteredSupplementalAdjustment = Line::StateAdjustment8;
constexpr int EnteredIncomeShownApart = Line::StateAdjustment9;
constexpr int EnteredNonrefundableCredits = Line::StateAdjustment10;
}  // namespace NewYork

// Codes 11 to 15, and 16 to 20 for plans whose percentages tell the part earned elsewhere.
struct Residence {
    bool InState = true;
    bool InCity = false;
    bool PaysCityEarningsTax = false;
    CountedShare Counted = CountedShare::Whole;

    explicit Residence(double code) {
        const int kind = (static_cast<int>(code) - 11) % 5;
        InState = !IsNonresident(code);
        InCity = kind == 2;
        PaysCityEarningsTax = kind >= 3;
        if (!InState) Counted = code < 16 ? CountedShare::Percentage : CountedShare::Remainder;
    }
};

}  // namespace zintra
