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
    // The contributions of one person have their limits in common, unless each account is alone.
    void PayIn(double income, bool eachAlone = false) {
        const YearValues& year = Run.Year;
        const IraLimits limits =
            IraLimitsOf(Run.Household, year.Year, year.Status, Run.IraLimit, income, income);
        const std::span<IraContribution> all = Accounts.Contributions();
        if (!eachAlone) LimitIraContributions(all, limits);
        for (IraContribution& account : all) {
            if (eachAlone) LimitIraContributions({&account, 1}, limits);
        }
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
