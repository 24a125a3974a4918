#include "engine/cash_flow.h"

namespace zintra {

// Cash isn't managed until its steps are built: every year is settled as it is.
CashFlow::CashFlow(ProjectionRun& run, RetirementAccounts& accounts)
    : run_(run), accounts_(accounts) {}
CashFlow::~CashFlow() = default;

void CashFlow::StartYear() {}
int CashFlow::BalanceCashFlow() {
    SumCashFlow();
    return 0;
}
double CashFlow::OpenAmount() const {
    return 0;
}
void CashFlow::SumCashFlow() {
    run_.Year[Line::EndingCashBalance] = run_.Year[Line::BeginningCash];
    accounts_.TotalLines();
}

}  // namespace zintra
