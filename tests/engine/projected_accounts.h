// The retirement accounts of a plan, taken through its years with an income that the test chooses.
#pragma once

#include "engine/retirement_accounts.h"
#include "engine/year_start.h"

namespace zintra {

struct ProjectedAccounts {
    explicit ProjectedAccounts(Plan& plan) : Run(plan, Results), Accounts(Run) {}

    void StartYear(int yearIndex) {
        LoadYear(Run, yearIndex);
        Accounts.StartYear();
    }
    void PayIn(double income) {
        const YearValues& year = Run.Year;
        const IraLimits limits =
            IraLimitsOf(Run.Household, year.Year, year.Status, Run.IraLimit, income, income);
        LimitIraContributions(Accounts.Contributions(), limits);
        Accounts.BookContributions();
    }
    void TakeCash(int account, double amount) {
        Accounts.SetCashWithdrawal(account, amount);
        Accounts.TotalLines();
    }

    ComputationResults Results;
    ProjectionRun Run;
    RetirementAccounts Accounts;
};

}  // namespace zintra
