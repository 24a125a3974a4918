// Accounts for retirement in states that tax what is paid into them, though the federal return
// deducts it. What has been taxed once comes out free.
//
// Plans with rules of their own for the state (state_return.h) go by those.
#pragma once

#include "tax/state_return.h"

namespace zintra {

struct AccountLaw {
    bool (*DeductsContributions)(int setType, int kind);
    // Withdrawals return what was taxed before anything else, or else in proportion to the account.
    bool ReturnsContributionsFirst;
};

// A person's accounts in one year.
struct TaxedAccounts {
    double PaidIn = 0;           // and taxed
    double FreeWithdrawals = 0;  // of those that the federal return taxes
    double FreeConversions = 0;  // the same of what has become a Roth account
    double Left = 0;             // taxed money that stays, for the next year's `taxedBefore`
};
TaxedAccounts TaxedAccountsOf(const StateReturn& state, Person person, const AccountLaw& law,
                              double taxedBefore);

}  // namespace zintra
