// What has to hold in every year of every household and profile, whatever was entered.
#include <gtest/gtest.h>

#include <cmath>

#include "core/names.h"
#include "platform/number.h"
#include "tests/engine/computed_plan.h"
#include "tests/engine/generated_household.h"
#include "tests/support/sample_household.h"

namespace zintra {
namespace {

// Checks one year of the current profile; each complaint names the rule and the figures.
class YearCheck {
  public:
    YearCheck(Plan& plan, int yearIndex) : plan_(plan), year_(yearIndex) {}

    std::string Complaints() {
        CheckNumbers();
        CheckSums();
        CheckCash();
        CheckNetWorth();
        CheckBalances();
        CheckAccounts();
        return complaints_;
    }

  private:
    double At(int line) { return plan_.GetLineValue(line, year_); }
    double Before(int line) { return plan_.GetLineValue(line, year_ - 1); }
    double Sum(int first, int last) {
        double sum = 0;
        for (int line = first; line <= last; ++line) sum += At(line);
        return sum;
    }

    void Expect(bool holds, const std::string& what) {
        if (!holds) complaints_ += std::to_string(plan_.CalendarYear(year_)) + ": " + what + "\n";
    }
    void ExpectNear(double a, double b, double tolerance, const std::string& what) {
        Expect(std::abs(a - b) <= tolerance * std::max(1.0, std::abs(a) * 1e-9),
               what + ": " + std::to_string(a) + " and " + std::to_string(b));
    }

    void CheckNumbers() {
        for (int line = 0; line < LineCount; ++line) {
            Expect(std::isfinite(At(line)), "line " + std::to_string(line) + " is no number");
        }
    }

    // Each line is the sum of its data sets, but for those that the projection itself keeps.
    void CheckSums() {
        for (int line = Line::BankAccounts; line < InputLineCount; ++line) {
            switch (line) {
                case Line::ClientLumpSum:  // sets with one dated amount
                case Line::SpouseLumpSum:
                case Line::LumpSumOrdinaryIncome:
                case Line::InvestmentInterestCarryoverE:
                case Line::InvestmentInterestCarryoverA:
                case Line::MiscPlanningInfo:  // with defaults
                case Line::CashBalance:
                    continue;
                default:
                    break;
            }
            const int summed = GetPartnerSetType(line).Second;
            double sum = 0;
            for (const int setLine : plan_.SetLinesOf(summed)) {
                sum += plan_.GetSetLineValue(setLine, year_);
            }
            ExpectNear(At(line), sum, 0.01, "line " + std::to_string(line) + " and its sets");
        }
    }

    void CheckCash() {
        const double cash = At(Line::EndingCashBalance);
        ExpectNear(At(Line::CashBalance), cash, 0.51, "cash at the end of the year");
        if (year_ == 0) return;
        ExpectNear(At(Line::BeginningCash), Before(Line::EndingCashBalance), 0.001,
                   "cash at the start and that of the year before");
        ExpectNear(At(Line::TotalCashInflow) - At(Line::TotalCashOutflow),
                   cash - At(Line::BeginningCash), 0.01, "inflow less outflow and change of cash");
        // Whole amounts of a state's balance below 1 or 2 don't count.
        ExpectNear(At(Line::StateTaxRefund) + At(Line::FederalTaxRefund),
                   Before(Line::FederalRefundDue) + Before(Line::StateTaxOverpaid) +
                       Before(Line::LocalTaxOverpaid) + Before(Line::CreditCarryback),
                   1.01, "refunds received and those due the year before");
    }

    void CheckNetWorth() {
        ExpectNear(At(Line::TotalAssets), At(Line::LiquidAssets) + At(Line::OtherAssets), 0,
                   "total assets");
        ExpectNear(At(Line::NetWorth), At(Line::TotalAssets) - At(Line::TotalLiabilities), 0,
                   "net worth");
        ExpectNear(
            At(Line::TotalIncomeTax),
            At(Line::FederalIncomeTax) + At(Line::StateAndLocalIncomeTax) + At(Line::PayrollTax),
            0.01, "total income tax");
        const double assets = Sum(Line::BankAccountBalance, Line::AnnuityValue);
        ExpectNear(Sum(Line::CashAndEquivalents, Line::NonSalableAssets),
                   assets + At(Line::EndingCashBalance), 11, "asset categories and assets");
    }

    void CheckBalances() {
        for (int line = Line::BankAccountBalance; line <= Line::PolicyLoanBalance; ++line) {
            for (const int setLine : plan_.SetLinesOf(line)) {
                const double balance = plan_.GetSetLineValue(setLine, year_);
                Expect(balance >= -0.5, "a balance on line " + std::to_string(line) + " is " +
                                            std::to_string(balance));
            }
        }
    }

    // Accounts whose earnings all show on a line of their own.
    void CheckAccounts() {
        if (year_ == 0) return;
        for (int setType = Line::MoneyMarketFunds; setType <= Line::MunicipalBonds; ++setType) {
            for (const int account : plan_.SetLinesOf(setType)) {
                if (plan_.SetLine(account).SetType != setType) continue;
                const int dsi = plan_.SetLine(account).Dsi;
                const auto on = [&](int line, int year) {
                    return plan_.GetSetLineValue(plan_.FindSetLine(line, dsi), year);
                };
                double closing = on(setType + BalanceOffset, year_ - 1);
                for (const int line :
                     {Line::AccountDeposits, Line::PurchaseOfAssets, Line::TaxableInterestNoncash,
                      Line::StateTaxFreeInterestNoncash, Line::FederalTaxFreeInterestNoncash,
                      Line::TaxFreeInterestNoncash}) {
                    closing += on(line, year_);
                }
                closing -= on(Line::AccountWithdrawals, year_) + on(Line::SaleOfAssets, year_);
                ExpectNear(on(setType + BalanceOffset, year_), closing, 1.01,
                           "closing balance of an account of type " + std::to_string(setType));
            }
        }
    }

    Plan& plan_;
    int year_;
    std::string complaints_;
};

std::string Complaints(Computation& results, Plan& plan) {
    if (!results.Results().Complete) return "not complete";
    const auto profile = static_cast<std::size_t>(plan.CurrentProfile);
    std::string complaints;
    for (int year = 0; year <= plan.ProfileState[profile][1] && complaints.empty(); ++year) {
        complaints = YearCheck(plan, year).Complaints();
    }
    return complaints;
}

TEST(EveryYear, AddsUpForTheSampleHousehold) {
    TestStation station;
    Plan plan(station);
    MakeSampleHousehold(plan);
    plan.ResizePlanYears(99);
    Computation results(plan);
    for (int profile = 0; profile < Profile::Count; ++profile) {
        results.SelectAlternative(profile);
        EXPECT_EQ(Complaints(results, plan), "") << ProfileName(profile);
    }
}

TEST(EveryYear, AddsUpForAnyHousehold) {
    constexpr int kHouseholds = 300;
    TestStation station;
    for (int seed = 1; seed <= kHouseholds; ++seed) {
        const GeneratedHousehold household =
            HouseholdGenerator(static_cast<std::uint64_t>(seed)).Make();
        Plan plan(station);
        EnterHousehold(plan, household.Text());
        Computation results(plan);
        const auto description = [&] {
            return "seed " + std::to_string(seed) + ", " + ProfileName(plan.ActiveProfile) +
                   ", from " + std::to_string(household.FirstYear) + "\n" + household.Sets;
        };
        results.Recalculate();
        ASSERT_EQ(Complaints(results, plan), "") << description();
        const Figures base = FiguresOf(plan);
        if (!results.SelectAlternative(1 + seed % 5)) continue;  // no spouse
        ASSERT_EQ(Complaints(results, plan), "") << description();
        results.SelectAlternative(Profile::CommonData);
        ASSERT_EQ(Difference(base, FiguresOf(plan)), "") << description();
    }
}

}  // namespace
}  // namespace zintra
