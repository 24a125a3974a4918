#include "engine/retirement_accounts.h"

namespace zintra {

// The accounts stay as their consolidation left them until their steps are built.
RetirementAccounts::RetirementAccounts(ProjectionRun& run) : run_(run) {}
RetirementAccounts::~RetirementAccounts() = default;

void RetirementAccounts::StartYear() {}
void RetirementAccounts::SplitDistributions() {}
std::span<IraContribution> RetirementAccounts::Contributions() {
    return {};
}
void RetirementAccounts::BookContributions() {}
void RetirementAccounts::TotalLines() {}
void RetirementAccounts::CloseYear() {}

int RetirementAccounts::Count() const {
    return run_.Household.SetDirectory(Line::Ira).Count;
}
int RetirementAccounts::FindAccount(int) const {
    return -1;
}
Person RetirementAccounts::Owner(int) const {
    return Person::Client;
}
double RetirementAccounts::TaxFreeShare(int) const {
    return 0;
}
double RetirementAccounts::MostToWithdraw(int) const {
    return 0;
}
double RetirementAccounts::CashWithdrawal(int) const {
    return 0;
}
void RetirementAccounts::SetCashWithdrawal(int, double) {}

}  // namespace zintra
