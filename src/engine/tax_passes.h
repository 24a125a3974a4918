// The income taxes of a projection year. State and federal tax can depend on each other: the year
// then takes several passes, until what is paid of state and local tax has settled.
//
//     taxes.StartYear();                   // once a year
//     taxes.ComputeIncome(inputs);         // in every run of the year
//     taxes.ComputeTaxes();
//     if (taxes.NeedsSecondRun()) ...      // the whole year again
//     taxes.FinishYear();                  // hands carryovers on to the next year
#pragma once

#include "engine/projection_run.h"
#include "tax/federal_return.h"
#include "tax/state_tax.h"

namespace zintra {

class TaxPasses {
  public:
    explicit TaxPasses(ProjectionRun& run) : run_(run) {}

    // Before the first year, so that no year has to make room for the rates of its law.
    void PrepareSchedules(int horizon);

    void StartYear();
    // The adjusted gross income and what follows from it.
    void ComputeIncome(const FederalReturnInputs& inputs);
    void ComputeTaxes();
    // The rates that came in the middle of 1993 could be paid in parts: such a year runs without
    // them first. True once, when that run is settled.
    bool NeedsSecondRun();
    // Whether it surely saves tax to have so much of the gains taxed in full for the sake of an
    // itemized deduction: the household itemizes without it, gains aren't free of tax,
    // and credits leave some.
    bool SavesByTaxingGainsInFull(double gains) const;
    void FinishYear();

  private:
    void SettleWithBestDeduction();
    void Settle(DeductionKind deduction);
    bool IsClearlyBest(DeductionKind deduction) const;
    bool ItemizesWithout(double deduction) const;
    void ComputePass(int pass);
    void NoteOpenAmount() const;

    ProjectionRun& run_;
    StateYear state_;
    FederalYear federal_;
    RateIncrease increase_ = RateIncrease::PaidAtOnce;
    double taxWithoutIncrease_ = 0;
    double open_ = 0;  // by how much the state and local tax still changed in the last pass
};

}  // namespace zintra
