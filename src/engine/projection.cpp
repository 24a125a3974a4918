#include "engine/projection.h"

#include <algorithm>

#include "core/station.h"
#include "engine/cash_flow.h"
#include "engine/gift_tax.h"
#include "engine/passive_activities.h"
#include "engine/retirement_accounts.h"
#include "tax/federal_return.h"
#include "tax/itemized_deductions.h"

namespace zintra {

struct Projection::Steps {
    Steps(Plan& plan, const SocialSecurityResults& benefits, ComputationResults& results)
        : Run(plan, results),
          Benefits(benefits),
          PayrollTaxes(plan.Home().Disk.ReadProgramFile("KTTXTB91.QVN")),
          Accounts(Run),
          Cash(Run, Accounts),
          Passive(Run) {}

    void ComputeYear(int yearIndex);

    ProjectionRun Run;
    const SocialSecurityResults& Benefits;
    const PayrollTaxTable PayrollTaxes;
    RetirementAccounts Accounts;
    CashFlow Cash;
    PassiveActivities Passive;

  private:
    void StartYear(int yearIndex);
    void ComputeTaxes();
    void StoreYear();
};

void Projection::Steps::StartYear(int yearIndex) {
    Plan& plan = Run.Household;
    YearValues& year = Run.Year;
    year.YearIndex = yearIndex;
    year.Year = plan.CalendarYear(yearIndex);
    std::ranges::copy(plan.YearRow(yearIndex), year.Lines.begin());
    std::fill(year.Lines.begin() + InputLineCount, year.Lines.end(), 0.0);
    year.Before = yearIndex > 0 ? plan.YearRow(yearIndex - 1) : std::span<double>();
    year.Status = static_cast<FilingStatus>(
        std::clamp(static_cast<int>(year[Line::TaxFilingStatus]), 0, FilingStatusCount - 1));
    Run.IraLimit = IraContributionLimitOf(plan, year.Year);
}

void Projection::Steps::ComputeTaxes() {
    Accounts.SplitDistributions();
    const auto yearIndex = static_cast<std::size_t>(Run.Index());
    const FederalReturnInputs inputs{.Income = {.PayrollTaxes = PayrollTaxes,
                                                .ProjectedWageBase = Benefits.WageBase[yearIndex],
                                                .Passive = Passive.Totals(),
                                                .IraLimit = Run.IraLimit.Limit,
                                                .IraCatchUp = Run.IraLimit.CatchUp,
                                                .IraContributions = Accounts.Contributions()}};
    FederalYear federal = StartFederalReturn(Run.Year, Run.Taxes, inputs);
    Accounts.BookContributions();
    Passive.AllocatePassiveLossAllowance();
    DeductExpenses(Run.Year, Run.Taxes);
    FinishFederalReturn(Run.Year, federal, Run.Taxes);
    Run.Taxes.Carryover = federal.Next;
}

void Projection::Steps::StoreYear() {
    for (int line = InputLineCount; line < LineCount; ++line) {
        Run.Household.SetLineValue(line, Run.Index(), Run.Year[line]);
    }
}

void Projection::Steps::ComputeYear(int yearIndex) {
    StartYear(yearIndex);
    if (yearIndex > 0) Accounts.StartYear();
    Cash.StartYear();
    if (yearIndex > 0) {
        StartFederalYear(Run.Taxes, Run.Year);
        Passive.GatherPassiveActivityChanges();
        do {
            ComputeTaxes();
            ComputeGiftTaxForYear(Run);
        } while (Cash.BalanceCashFlow() != 0);
        Accounts.CloseYear();
    }
    StoreYear();
}

Projection::Projection(Plan& plan, const SocialSecurityResults& benefits,
                       ComputationResults& results)
    : steps_(std::make_unique<Steps>(plan, benefits, results)) {}
Projection::~Projection() = default;

void Projection::RunProjection(int horizon) {
    for (int yearIndex = 0; yearIndex <= std::max(horizon, 0); ++yearIndex) {
        steps_->ComputeYear(yearIndex);
    }
}

int Projection::ComputingYear() const {
    return steps_->Run.Year.Year;
}

}  // namespace zintra
