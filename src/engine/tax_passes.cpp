#include "engine/tax_passes.h"

#include <cmath>

#include "core/station/station.h"
#include "engine/year_start.h"
#include "platform/number.h"
#include "tax/federal_lines.h"

namespace zintra {

namespace {

constexpr int kYearOfRateIncrease = 1993;

// Whether the planner chose to pay the increase of that year in parts.
bool PaysIncreaseInParts(Plan& plan) {
    return plan.GetLineValue(Line::FederalTaxPaidInYearPercent, 0) == 1;
}

void LeaveOutIncrease(std::vector<BracketRecord>& brackets) {
    constexpr double kHighestRateBefore = 31;
    while (brackets.size() > 1 && brackets.back().Rate > kHighestRateBefore) brackets.pop_back();
}

// In whole dollars. Where it is held as an amount, 0 and -1 mean something else.
double PaidWithinYear(const YearValues& year) {
    const double paid = RoundHalfUp(year[Line::StateTaxPaid] + year[Line::LocalTaxPaid]);
    if (paid <= 0) return 0.0001;
    return paid == 1 ? 1.0001 : paid;
}

}  // namespace

void TaxPasses::PrepareSchedules(int horizon) {
    Plan& plan = run_.Household;
    for (int year = 1; year <= horizon; ++year) {
        const FilingStatus status = StatusIn(plan, year);
        for (const int taxType :
             {TaxType::IncomeTax, TaxType::MinimumTaxRates, TaxType::MinimumTaxExemption}) {
            run_.Taxes.Rates.Brackets(taxType, status, plan.CalendarYear(year));
        }
    }
}

void TaxPasses::StartYear() {
    StartFederalYear(run_.Taxes, run_.Year);
    state_ = PrepareStateYear(run_.Year, run_.Taxes);
    increase_ = RateIncrease::PaidAtOnce;
    if (run_.Year.Year == kYearOfRateIncrease && PaysIncreaseInParts(run_.Household)) {
        increase_ = RateIncrease::LeftOut;
        LeaveOutIncrease(run_.Taxes.Federal.Brackets);
    }
}

void TaxPasses::ComputeIncome(const FederalReturnInputs& inputs) {
    federal_ = StartFederalReturn(run_.Year, run_.Taxes, inputs);
    federal_.Increase = increase_;
    federal_.TaxWithoutIncrease = taxWithoutIncrease_;
}

void TaxPasses::ComputePass(int pass) {
    ComputeStateTax(run_.Year, state_, federal_, run_.Taxes, pass);
    FinishFederalReturn(run_.Year, federal_, run_.Taxes);
}

void TaxPasses::ComputeTaxes() {
    if (state_.DeductsAsFederal) {
        SettleWithBestDeduction();
    } else {
        Settle(DeductionKind::Larger);
    }
    NoteOpenAmount();
}

// Where the state's return has to take the same kind of deduction as the federal one, what saves
// most on one return isn't always the best for both: the household takes the kind that costs less
// in all, and the standard deduction where both cost the same.
void TaxPasses::SettleWithBestDeduction() {
    using enum DeductionKind;
    const YearValues& year = run_.Year;
    const bool itemizedBefore =
        year.Prior(Line::AllowedDeductions) != year.Prior(Line::StandardDeduction);
    const DeductionKind usual = itemizedBefore ? Itemized : Standard;
    Settle(usual);
    if (IsClearlyBest(usual)) return;

    const YearValues usualYear = year;
    const FederalYear usualFederal = federal_;
    const StateCarryover usualCarryover = run_.Taxes.NextState;
    const double usualOpen = open_;
    Settle(itemizedBefore ? Standard : Itemized);
    const double saved = usualYear[Line::TotalIncomeTax] - year[Line::TotalIncomeTax];
    if (itemizedBefore ? saved >= 0 : saved > 0) return;
    run_.Year = usualYear;
    federal_ = usualFederal;
    run_.Taxes.NextState = usualCarryover;
    open_ = usualOpen;
}

// Far below the federal standard deduction itemized ones aren't worth losing it, as states have the
// lower rates.
bool TaxPasses::IsClearlyBest(DeductionKind deduction) const {
    if (deduction == DeductionKind::Itemized) return ItemizesWithout(0);
    return run_.Year[Line::GrossDeductions] <= run_.Year[Line::StandardDeduction] / 2;
}

// Without income taxes, which no state deducts but its own, itemized deductions above the federal
// standard one are the higher ones everywhere.
bool TaxPasses::ItemizesWithout(double deduction) const {
    const YearValues& year = run_.Year;
    return year[Line::GrossDeductions] - year[Line::StateTaxDeducted] -
               year[Line::LocalTaxDeducted] - year[Line::PastStateTaxPaid] - deduction >=
           year[Line::StandardDeduction];
}

bool TaxPasses::SavesByTaxingGainsInFull(double gains) const {
    return ItemizesWithout(gains) && run_.Year[Line::NetRegularTax] > 0 &&
           FederalIncomeLessDeductions(run_.Year) > federal_.Schedule.LowGainRateEnd;
}

// How much the household pays within the year is a share of the tax in percent, or an amount with a
// minus sign. Only a share changes with the tax: once its total has settled it is held as an
// amount, and one more pass computes everything else with it.
void TaxPasses::Settle(DeductionKind deduction) {
    constexpr int kLastFreePass = 7;
    constexpr double kTolerance = 0.0001;
    run_.Taxes.Deduction = deduction;
    double& payment = run_.Year[Line::StateTaxPaidInYearPercent];
    payment = run_.Household.GetLineValue(Line::StateTaxPaidInYearPercent, run_.Index());
    open_ = 0;
    if (!state_.NeedsPasses) return ComputePass(0);

    ComputePass(1);
    double paidBefore = PaidWithinYear(run_.Year);
    for (int pass = 2;; ++pass) {
        ComputePass(pass);
        const bool isAmount = payment < 0;
        if (isAmount) return;
        const double paid = PaidWithinYear(run_.Year);
        open_ = std::abs(paidBefore - paid);
        if (open_ < kTolerance * paidBefore) open_ = 0;
        if (open_ == 0 || pass == kLastFreePass) payment = -paid;
        paidBefore = paid;
    }
}

// Totals are whole dollars: one that goes back and forth between two neighbours is as right as it
// can be.
void TaxPasses::NoteOpenAmount() const {
    if (open_ <= 1.001) return;
    run_.Note("The state and local tax of " + std::to_string(run_.Year.Year) +
              " doesn't settle: it still changed by " + DecimalText(RoundHalfUp(open_)) + ".");
}

bool TaxPasses::NeedsSecondRun() {
    if (increase_ != RateIncrease::LeftOut) return false;
    increase_ = RateIncrease::PaidInParts;
    taxWithoutIncrease_ = federal_.TaxWithoutIncrease;
    SetFederalAmounts(run_.Taxes, run_.Year.Year, run_.Year.Status, run_.Taxes.Federal.AgedCount,
                      run_.Year[Line::TotalDependents]);
    return true;
}

void TaxPasses::FinishYear() {
    run_.Taxes.Carryover = federal_.Next;
    run_.Results.FederalCarryovers.at(static_cast<std::size_t>(run_.Index())) = federal_.Next;
    run_.Taxes.State = run_.Taxes.NextState;
    run_.Taxes.Gifts = run_.Taxes.NextGifts;
}

}  // namespace zintra
