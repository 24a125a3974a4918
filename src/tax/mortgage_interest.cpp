/*
 * Splits the interest of home loans into a part that stays deductible as home interest and a rest
 * that counts as personal interest. All limited loans are first summed into two debts, and the
 * average of each against its limit gives one share for its kind; that share is then applied to
 * the interest of each loan. LimitMortgageInterest writes the split to the plan and to the year by
 * the same amounts, while MortgageInterestAmt only reads and works out the smaller deduction of
 * the minimum tax from the same shares.
 */
#include "tax/mortgage_interest.h"

#include <array>
#include <cmath>

#include "core/dates.h"
#include "platform/number.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

constexpr int FirstYearOfMortgageLimits = 1988;

// Acquisition and Equity serve as indexes into arrays of LimitedLoanKinds entries, so they have to
// stay first and in this order. Unlimited has no entry and must be sorted out before indexing.
enum class HomeLoan { Acquisition, Equity, Unlimited };
constexpr std::size_t LimitedLoanKinds = 2;

HomeLoan HomeLoanKind(const Plan& plan, int dsi) {
    const double code = Characteristic(plan, dsi, CharacteristicsField::Kind);
    // Any code but 1 and 2, also 0, counts as a loan for buying the home.
    return code == 1 ? HomeLoan::Equity : code == 2 ? HomeLoan::Unlimited : HomeLoan::Acquisition;
}

// Interest of a loan, whether it counts as home or as personal interest so far.
struct LoanInterest {
    // The set lines are declared before the amounts because members are initialized in this order,
    // and the amounts are read through them. 0 means that the loan has no such line.
    int HomeSetLine = 0;
    int PersonalSetLine = 0;
    double Home = 0;
    double Personal = 0;

    LoanInterest(const Plan& plan, int dsi, int yearIndex)
        : HomeSetLine(plan.FindSetLine(Line::HomeMortgageInterest, dsi)),
          PersonalSetLine(plan.FindSetLine(Line::PersonalInterestExpense, dsi)),
          Home(plan.GetSetLineValue(HomeSetLine, yearIndex)),
          Personal(plan.GetSetLineValue(PersonalSetLine, yearIndex)) {}
    // Moving interest between the two lines leaves this sum as it is, which is why limiting twice
    // gives the same split.
    double Total() const { return Home + Personal; }
};

struct Debt {
    double Now = 0;
    double YearBefore = 0;
    double Average() const { return (Now + YearBefore) / 2; }
};

// The balance of a loan at both ends of the year. One that began in the year has no balance
// before it: its interest tells what was owed on average.
Debt LoanDebt(const Plan& plan, int balanceLine, const YearValues& year) {
    constexpr int Rate = 3;  // fields of the loan
    constexpr int StartYear = 5;
    const Debt debt{plan.GetSetLineValue(balanceLine, year.YearIndex),
                    plan.GetSetLineValue(balanceLine, year.YearIndex - 1)};
    const int dsi = plan.SetLine(balanceLine).Dsi;
    const int loan = plan.FindSetLine(Line::HomeMortgage, dsi);
    const double rate = std::abs(plan.GetSetLineValue(loan, Rate)) / 100;
    const double start = ExpandTwoDigitYear(plan.GetSetLineValue(loan, StartYear));
    if (debt.YearBefore != 0 || start != year.Year || rate == 0) return debt;
    // A loan of 200,000 at 6% that ran for half the year cost 6,000, which gives 100,000 as the
    // average. It is returned for both ends, so that Average() yields it again after loans are
    // summed. A rate of 0 has returned above and can't divide here.
    const double average = LoanInterest(plan, dsi, year.YearIndex).Total() / rate;
    return {average, average};
}

// Of the interest of a kind of loan.
struct DeductibleShare {
    double Regular = 1;
    double MinimumTax = 1;  // which leaves out debt that wasn't taken up for the home
};

// What is owed on the home above its limit counts as home equity debt (Revenue Ruling 2010-25).
std::array<DeductibleShare, LimitedLoanKinds> DeductibleShares(const YearValues& year,
                                                               const Plan& plan) {
    std::array<Debt, LimitedLoanKinds> debts;
    for (const int setLine : plan.SetLinesOf(Line::HomeMortgageBalance)) {
        const HomeLoan kind = HomeLoanKind(plan, plan.SetLine(setLine).Dsi);
        if (kind == HomeLoan::Unlimited) continue;
        const Debt loan = LoanDebt(plan, setLine, year);
        Debt& sum = debts[static_cast<std::size_t>(kind)];
        sum.Now += loan.Now;
        sum.YearBefore += loan.YearBefore;
    }
    const double share = ShareForSeparateFilers(year.Status);
    const double forHome = DeductibleInterestShare(debts[0].Average(), 1000000 * share);
    // With 1,250,000 owed on the home, no equity loan and full limits, forHome is 0.8 and 250,000
    // is above. Equity is then 100,000 / 250,000 = 0.4, so the regular share is 0.8 + 0.2 * 0.4 =
    // 0.88 and that of the minimum tax 0.8.
    const double above = (1 - forHome) * debts[0].Average();
    const double equity = DeductibleInterestShare(debts[1].Average() + above, 100000 * share);
    return {{{forHome + (1 - forHome) * equity, forHome}, {equity, 0}}};
}

DeductibleShare ShareOf(const std::array<DeductibleShare, LimitedLoanKinds>& shares,
                        HomeLoan kind) {
    return kind == HomeLoan::Unlimited ? DeductibleShare{} : shares[static_cast<std::size_t>(kind)];
}

// Moves interest of a loan between the lines for home and for personal interest.
void CountAsPersonal(YearValues& year, Plan& plan, int dsi, LoanInterest interest,
                     double personal) {
    // Negative when less is personal than before; the interest then goes back to the home line.
    const double moved = personal - interest.Personal;
    // Returns before a set line is created, so a loan within its limit gets no empty one.
    if (moved == 0) return;
    if (interest.PersonalSetLine == 0) {
        const SetLineRecord home = plan.SetLine(interest.HomeSetLine);
        int owner = home.Owner;
        interest.PersonalSetLine = plan.CreateSetLine(Line::PersonalInterestExpense, dsi,
                                                      home.SetType, owner, home.ProfileMark, "");
    }
    plan.SetSetLineValue(interest.HomeSetLine, year.YearIndex, interest.Home - moved);
    plan.SetSetLineValue(interest.PersonalSetLine, year.YearIndex, personal);
    year[Line::HomeMortgageInterest] -= moved;
    year[Line::PersonalInterestExpense] += moved;
}

}  // namespace

double DeductibleInterestShare(double averageDebt, double limit) {
    // A debt of 0 takes the first branch, so nothing is divided by it.
    return averageDebt <= limit ? 1 : limit / averageDebt;
}

void LimitMortgageInterest(YearValues& year, Plan& plan) {
    if (year.Year < FirstYearOfMortgageLimits) return;
    const auto shares = DeductibleShares(year, plan);
    for (const int setLine : plan.SetLinesOf(Line::HomeMortgageBalance)) {
        const int dsi = plan.SetLine(setLine).Dsi;
        const LoanInterest interest(plan, dsi, year.YearIndex);
        if (interest.HomeSetLine == 0) continue;
        const double share = ShareOf(shares, HomeLoanKind(plan, dsi)).Regular;
        // Only the personal part is rounded and the home line keeps the remainder, so the total
        // stays exact. Of 100,000 at a share of 0.88, 12,000 is personal.
        const double personal = RoundHalfUp((1 - share) * interest.Total());
        CountAsPersonal(year, plan, dsi, interest, personal);
    }
}

double MortgageInterestAmt(const YearValues& year, const Plan& plan) {
    double deducted = year[Line::HomeMortgageInterest];
    const auto shares = DeductibleShares(year, plan);
    for (const int setLine : plan.SetLinesOf(Line::HomeMortgageBalance)) {
        const int dsi = plan.SetLine(setLine).Dsi;
        const LoanInterest interest(plan, dsi, year.YearIndex);
        const double share = ShareOf(shares, HomeLoanKind(plan, dsi)).MinimumTax;
        // Takes off only what the home line still holds above the share of the minimum tax: with
        // 88,000 left of 100,000 and a share of 0.8, that is 8,000. Where the line holds less than
        // the share allows, nothing is added back.
        deducted -= NotNegative(RoundHalfUp(interest.Home - share * interest.Total()));
    }
    return deducted;
}

}  // namespace zintra
