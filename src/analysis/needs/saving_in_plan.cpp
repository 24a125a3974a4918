#include "analysis/needs/saving_in_plan.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "analysis/needs/household.h"
#include "analysis/needs/shortage.h"
#include "consolidation/cash_fund.h"
#include "consolidation/consolidation.h"
#include "core/loaded_set.h"
#include "core/station/silence.h"
#include "entry/evaluation.h"
#include "platform/number.h"

namespace zintra {

namespace {

struct TypedEntry {
    int Item;
    int Row;
    double Value;
};

// A new set of the copy. Returns its DSI.
int AddSet(Plan& plan, int setType, std::initializer_list<TypedEntry> entries) {
    LoadedSet set(plan);
    set.Open(setType, 0);
    for (const TypedEntry& entry : entries) {
        EnterItemText(set, entry.Item, entry.Row, std::to_string(entry.Value));
    }
    ConsolidationRun(plan).ConsolidateSet(set, "New savings");
    return set.Dsi;
}

// The smallest amount that is enough, from one attempt to the next. What is left changes with the
// amount along a line, but for the years and taxes that it moves.
class Search {
  public:
    // Nothing at all leaves this margin, which is below 0.
    Search(double margin, double step) : step_(step), low_{0, margin}, last_(low_) {}

    void Add(double amount, double margin) {
        const double slope = (margin - last_.Margin) / (amount - last_.Amount);
        last_ = {amount, margin};
        (margin < 0 ? low_ : high_) = last_;
        const double precision = std::max(step_, kPrecision * amount);
        const bool isTight = slope > 0 && margin >= 0 && margin / slope <= precision;
        isDone_ = high_.Amount > 0 && (isTight || high_.Amount - low_.Amount <= precision);
        // What just isn't enough is no answer: aim a little beyond it.
        next_ = slope > 0 ? amount - margin / slope + precision / 2 : amount * kFurther;
        if (high_.Amount == 0) {
            next_ = std::clamp(next_, amount + step_, amount * kFurther + step_);
        } else if (next_ <= low_.Amount || next_ > high_.Amount - step_) {
            next_ = (low_.Amount + high_.Amount - step_) / 2;
        }
    }
    bool IsDone() const { return isDone_; }
    double Next() const { return next_; }
    double Enough() const { return high_.Amount; }

  private:
    static constexpr double kPrecision = 0.0005;
    static constexpr double kFurther = 4;
    struct Attempt {
        double Amount = 0, Margin = 0;
    };
    const double step_;
    Attempt low_;
    Attempt high_;  // unknown while its amount is 0
    Attempt last_;
    double next_ = 0;
    bool isDone_ = false;
};

}  // namespace

bool SavingInPlan::CanProve(const Plan& plan, int years) {
    for (int year = 1; year <= years; ++year) {
        if (plan.GetLineValue(Line::CashOnHand, year) == 0) return false;
    }
    return true;
}

SavingInPlan::SavingInPlan(const Plan& plan, NeedsTable& table, int years, TimeLimit* limit)
    : table_(table),
      years_(years),
      fund_(table, years, false),
      plan_(plan),
      computation_(plan_, limit) {
    const Silence silence(plan.Station());
    plan_.CurrentProfile = plan_.ActiveProfile;
    const int received = AddSet(plan_, Line::TaxFreeIncome, {{0, 1, 1}});
    received_ = plan_.FindSetLine(Line::TaxFreeIncome, received);
    if (plan.SetDirectory(Line::ExcessCashFund).Count == 0) InvestNewMoney();
}

// An investment that the plan doesn't have mustn't take what the household leaves in cash: each
// year it buys as much as is new. What it earns stays in it, free of tax.
void SavingInPlan::InvestNewMoney() {
    constexpr int kMostOfYear = 2;  // item
    constexpr CashFundFields kFields = CashFundFieldsOf(Line::SpecificInvestments);
    const double earned = table_.Plan(PlanCell::ReturnOnSaving);
    const int fund = AddSet(plan_, Line::SpecificInvestments,
                            {{0, CashFundFields::Investment, Line::BankAccounts},
                             {0, kFields.Growth, earned},
                             {0, kFields.IncomeLine, Line::TaxFreeInterestNoncash},
                             {0, kFields.IncomeRate, earned},
                             {kMostOfYear, 1, 1}});
    invested_ = plan_.FindSetLine(GetPartnerSetType(Line::SpecificInvestments).Second, fund);
}

// --- One run -------------------------------------------------------------------------------------

std::vector<SavingInPlan::YearEnd> SavingInPlan::YearEndsOf(const Plan& plan,
                                                            NeedsTable& table) const {
    std::vector<YearEnd> ends(static_cast<std::size_t>(years_ + 1));
    for (int year = 0; year <= years_; ++year) {
        ends[static_cast<std::size_t>(year)] = {
            table[year][Need::CapitalBeforeShortfall] - table[year][Need::Shortfall],
            AccountsOutOfReach(plan, year, table)};
    }
    return ends;
}

// Without any money the plan is what it was.
const std::vector<SavingInPlan::YearEnd>& SavingInPlan::With(const Amounts& received) {
    std::vector<YearEnd>& ends = runs_[received];
    if (!ends.empty()) return ends;
    if (std::ranges::all_of(received, [](double amount) { return amount == 0; })) {
        return ends = YearEndsOf(plan_, table_);
    }
    plan_.SetSetLineValues(received_, received);
    if (invested_ != 0) plan_.SetSetLineValues(invested_, received);
    if (!computation_.RunSilently()) {
        throw RuntimeError(ErrorNumber::InvalidCall, "The plan can't be computed with savings");
    }
    NeedsTable with;
    AddYearlyFigures(plan_, years_, with);
    return ends = YearEndsOf(plan_, with);
}

double SavingInPlan::TaxOn(const Saving& saving, int yearIndex, double added) const {
    return saving.BeforeTax ? added * table_[yearIndex][Need::TaxRateOnSaving] / 100 : 0;
}

// What has become of the savings is what the plan has more than without them.
void SavingInPlan::Show(const Saving& saving, const Amounts& added,
                        const std::vector<YearEnd>& with) {
    const double reserve = table_.Plan(PlanCell::EmergencyReserve);
    for (int i = 1; i <= years_; ++i) {
        const NeedsYear year = table_[i];
        const YearEnd& end = with[static_cast<std::size_t>(i)];
        const auto at = [&](int place) -> double& { return year[saving.Block + place]; };
        at(SavingBlock::Added) = added[static_cast<std::size_t>(i)];
        at(SavingBlock::Tax) = TaxOn(saving, i, at(SavingBlock::Added));
        at(SavingBlock::Balance) =
            end.Capital - year[Need::CapitalBeforeShortfall] + year[Need::Shortfall];
        at(SavingBlock::ReturnBelow) = 0;
        at(SavingBlock::ReturnAbove) = at(SavingBlock::Balance) -
                                       table_[i - 1][SavingBlock::BalanceOf(saving.Block)] -
                                       at(SavingBlock::Added) + at(SavingBlock::Tax);
        at(SavingBlock::Below) = 0;
        at(SavingBlock::Above) = at(SavingBlock::Balance);
        // Accounts that can't pay yet can be the reserve, and nothing else.
        at(SavingBlock::Margin) = end.Capital - NotNegative(end.OutOfReach - reserve);
    }
}

SavingResult SavingInPlan::Simulate(const Saving& saving, int firstTested) {
    DepositYears asked(saving.Asked);
    DepositYears settled(saving.Settled);
    Amounts added(static_cast<std::size_t>(plan_.LastYearIndex() + 1));
    Amounts received = added;
    for (int year = 1; year <= years_; ++year) {
        const auto at = static_cast<std::size_t>(year);
        added[at] = asked.In(year) + settled.In(year);
        received[at] = RoundHalfUp(added[at] - TaxOn(saving, year, added[at]));
    }
    Show(saving, added, With(received));
    return ResultOf(saving, asked.Last(), firstTested, years_, table_);
}

// --- The search ----------------------------------------------------------------------------------

SavingResult SavingInPlan::Solve(Saving saving, int firstTested) {
    constexpr int kMostRuns = 25;
    constexpr int kMonths = 12;
    const double step = saving.Asked.IsMonthly ? kMonths : 1;
    const auto attempt = [&](double amount) {
        saving.Asked.Amount = RoundedUp(saving.Asked, amount);
        return Simulate(saving, firstTested);
    };
    const SavingResult without = attempt(0);
    if (without.Enough()) return without;
    const double guess = fund_.Solve(saving, firstTested).Amount;
    Search search(without.Margin, step);
    SavingResult result = attempt(guess > 0 ? guess : -without.Margin);
    search.Add(result.Amount, result.Margin);
    for (int run = 1; run < kMostRuns && !search.IsDone(); ++run) {
        result = attempt(search.Next());
        search.Add(result.Amount, result.Margin);
    }
    return attempt(search.IsDone() ? search.Enough() : 0);
}

}  // namespace zintra
