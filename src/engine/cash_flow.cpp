#include "engine/cash_flow.h"

#include <cmath>

#include "engine/cash_flow_summary.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kMostPasses = 21;
constexpr double kTolerance = 0.05;  // of the cash wanted

std::vector<CashFund> OpenFunds(CashStep& step, std::initializer_list<int> setTypes) {
    std::vector<CashFund> funds;
    for (const int setType : setTypes) {
        for (const int setLine : step.Run.Household.SetLinesOf(setType)) {
            CashFund fund(step, setLine);
            if (fund.UsedFor() != CashFund::Use::None) funds.push_back(std::move(fund));
        }
    }
    return funds;
}

}  // namespace

CashFlow::CashFlow(ProjectionRun& run, RetirementAccounts& accounts)
    : run_(run),
      step_(run),
      funds_(OpenFunds(step_, {Line::ExcessCashFund, Line::SpecificInvestments})),
      loans_(OpenFunds(step_, {Line::ShortfallLoan})),
      assets_(step_, accounts, funds_) {}

void CashFlow::StartYear() {
    for (CashFund& fund : funds_) fund.StartYear();
    for (CashFund& loan : loans_) loan.StartYear();
    step_.SumChangedLines();
    pass_ = 0;
    lastOpen_ = lastAmount_ = 0;
    openAmount_ = 0;
}

// --- One pass -----------------------------------------------------------------------------------

int CashFlow::BalanceCashFlow() {
    SumCashFlow(run_.Year);
    const double open = AmountToMove();
    if (open == 0 || pass_ == kMostPasses) return Settle(open);

    const double amount = RoundHalfUp(open * ShareToMove(open));
    lastOpen_ = open;
    lastAmount_ = amount;
    step_.TaxShare = TaxShare(amount);
    amount < 0 ? CoverShortfall(-amount) : UseExcess(amount);
    step_.SumChangedLines();
    if (StoreMovedAmounts()) return ++pass_;
    SumCashFlow(run_.Year);
    return Settle(amount == open ? 0 : AmountToMove());  // nothing is left that could be moved
}

// Above 0 there is more cash than wanted. Small differences stay, and a year without an amount to
// keep on hand isn't managed.
double CashFlow::AmountToMove() const {
    const double wanted = run_.Year[Line::CashOnHand];
    const double amount = RoundHalfUp(run_.Year[Line::EndingCashBalance] - wanted);
    const double difference = std::abs(amount);
    return wanted != 0 && difference > kTolerance * wanted && difference > 1 ? amount : 0;
}

// Where little money makes a large difference in tax, moving all that is open goes past the mark
// again and again: what the last amount has changed tells how much is enough.
double CashFlow::ShareToMove(double open) const {
    constexpr int kUsualPasses = 5;
    const double changed = lastOpen_ - open;
    if (pass_ < kUsualPasses || std::abs(changed) <= std::abs(lastAmount_)) return 1;
    return std::abs(lastAmount_ / changed);
}

double CashFlow::TaxShare(double amount) const {
    const bool next = amount > run_.Year[Line::DollarsToNextBracket];
    return run_.Year[next ? Line::NextBracket : Line::FederalTaxBracket] / 100;
}

int CashFlow::Settle(double openAmount) {
    YearValues& year = run_.Year;
    year[Line::CashInflowBeforeManagement] = year[Line::TotalCashInflow] -
                                             year[Line::WithdrawnFromAssets] -
                                             year[Line::BorrowedForShortfall];
    year[Line::CashOutflowBeforeManagement] =
        year[Line::TotalCashOutflow] - year[Line::ExcessCashInvested] -
        year[Line::ShortfallLoanRepaid] - year[Line::ExcessCashSpent];
    openAmount_ = openAmount;
    pass_ = 0;
    return 0;
}

// Returns whether they differ from those of the pass before.
bool CashFlow::StoreMovedAmounts() {
    double invested = 0;
    double spent = 0;
    for (const CashFund& fund : funds_) {
        const bool expense = fund.UsedFor() == CashFund::Use::Expense;
        (expense ? spent : invested) += NotNegative(fund.Change());
    }
    double borrowed = 0;
    double repaid = 0;
    for (const CashFund& loan : loans_) {
        borrowed += NotNegative(loan.Change());
        repaid += NotNegative(-loan.Change());
    }
    const std::pair<int, double> amounts[] = {{Line::WithdrawnFromAssets, assets_.Withdrawn()},
                                              {Line::BorrowedForShortfall, borrowed},
                                              {Line::ExcessCashInvested, invested},
                                              {Line::ShortfallLoanRepaid, repaid},
                                              {Line::ExcessCashSpent, spent}};
    bool changed = false;
    for (const auto& [line, amount] : amounts) {
        changed |= std::abs(run_.Year[line] - amount) >= 0.3;
        run_.Year[line] = amount;
    }
    return changed;
}

// --- Too little cash ----------------------------------------------------------------------------

void CashFlow::CoverShortfall(double need) {
    need -= UndoInvestments();
    if (need < 0) return Invest(-need);
    Borrow(assets_.Raise(need));
}

// Those of the year; what is too much goes in again.
double CashFlow::UndoInvestments() {
    double cash = 0;
    for (CashFund& fund : funds_) {
        const double invested = fund.Change();
        if (invested <= 0) continue;
        fund.Add(-invested);
        cash += fund.CashOfAmount(invested);
    }
    return cash;
}

void CashFlow::Borrow(double need) {
    if (need < 1) return;
    for (CashFund& loan : loans_) {
        if (loan.Allowance() != 0) return loan.Add(loan.AmountForCash(need));
    }
}

// --- Too much cash ------------------------------------------------------------------------------

void CashFlow::UseExcess(double excess) {
    excess = assets_.TakeBack(Repay(excess));
    if (excess >= 1) Invest(excess);
}

double CashFlow::Repay(double excess) {
    for (CashFund& loan : loans_) {
        const double amount = SmallerOf(loan.AmountForCash(excess), loan.Balance());
        if (excess < 1 || amount <= 0) continue;
        loan.Add(-amount);
        excess = NotNegative(excess - loan.CashOfAmount(amount));
    }
    return excess;
}

void CashFlow::Invest(double excess) {
    excess = BuySpecificInvestments(excess);
    if (excess >= 1) BuyByPercentages(excess);
}

double CashFlow::BuySpecificInvestments(double excess) {
    for (CashFund& fund : funds_) {
        if (fund.SetType() != Line::SpecificInvestments || excess < 1) continue;
        const double room = NotNegative(RoundHalfUp(fund.Allowance() - fund.Change()));
        const double amount = SmallerOf(fund.AmountForCash(excess), room);
        if (amount > 0) fund.Add(amount);
        excess = NotNegative(excess - fund.CashOfAmount(amount));
    }
    return excess;
}

// The last fund with a percentage also gets what no percentage claims.
void CashFlow::BuyByPercentages(double excess) {
    double unclaimed = 100;
    double total = 0;
    shares_.clear();
    for (CashFund& fund : funds_) {
        const double share = SmallerOf(fund.Allowance(), unclaimed);
        if (fund.SetType() != Line::ExcessCashFund || share <= 0) continue;
        shares_.push_back({&fund, share});
        unclaimed -= share;
        total += share / 100 * fund.AmountForCash(excess);
    }
    if (shares_.empty()) return;
    FundShare& last = shares_.back();
    total = RoundHalfUp(total + unclaimed / 100 * last.Fund->AmountForCash(excess));
    last.Share += unclaimed;
    for (const FundShare& part : shares_) part.Fund->Add(RoundHalfUp(part.Share / 100 * total));
}

}  // namespace zintra
