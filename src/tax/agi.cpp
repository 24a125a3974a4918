/*
 * Works out a year's adjusted gross income in steps that build on each other. ComputeAGI first
 * moves fund distributions from interest to dividends, then sums the income, has the payroll taxes
 * paid, holds back losses and applies the limits that depend on income. The steps pass results on
 * through the lines of YearValues, where AdjustedGrossIncome is a running total: SumGrossIncome
 * sets it, and later steps add to it. Their order therefore matters. The dividends stay moved at
 * the end, and CountAsInterest can take them back with the amounts returned.
 */
#include "tax/agi.h"

#include <array>

#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "tax/capital_gains.h"
#include "tax/education_deductions.h"
#include "tax/federal_lines.h"
#include "tax/itemized_deductions.h"
#include "tax/mortgage_interest.h"
#include "tax/passive_losses.h"
#include "tax/set_lines.h"
#include "tax/tax_law.h"
#include "tax/taxable_social_security.h"

namespace zintra {

namespace {

// Takes the lines between which distributions of funds are moved afresh from the data sets, since
// an earlier run of the year has moved them already.
void ReloadInterestAndDividends(YearValues& year, Plan& plan) {
    // These are the six lines that Move changes. Had an earlier run moved 200 out of 1000 of
    // interest, the line would hold 800, and moving again without the reload would leave 600.
    for (const int line : {Line::StateTaxFreeInterestCash, Line::QualifiedDividendsCash,
                           Line::NonqualifiedDividendsCash, Line::StateTaxFreeInterestNoncash,
                           Line::QualifiedDividendsNoncash, Line::NonqualifiedDividendsNoncash}) {
        year[line] = plan.GetLineValue(line, year.YearIndex);
    }
}

// A fund's distributions from U.S. obligations stand among the interest; the code of its further
// dividends tells what kind of dividends they are.
FundDividends DividendsFromObligations(YearValues& year, Plan& plan) {
    // Codes up to 5 make the amount qualified, and codes from 10 to 15 make it nonqualified. With
    // another code, such as 7 or 16, it stays among the interest.
    constexpr double LastQualifiedCode = 5;
    constexpr double FirstOtherCode = 10;
    constexpr double LastOtherCode = 15;
    FundDividends dividends;
    bool anyFund = false;
    const auto gather = [&](int line, double& qualified, double& other) {
        for (const int setLine : plan.SetLinesOf(line)) {
            const SetLineRecord& record = plan.SetLine(setLine);
            if (record.SetType != Line::StocksMutualFunds) continue;
            anyFund = true;
            // The code is found through the Dsi that both set lines share and is read at index 0
            // whatever the year, while the amount is that of the year.
            const int codeLine = plan.FindSetLine(Line::FundOtherDividends, record.Dsi);
            const double code = plan.GetSetLineValue(codeLine, 0);
            const double amount = plan.GetSetLineValue(setLine, year.YearIndex);
            if (code <= LastQualifiedCode) qualified += amount;
            if (code >= FirstOtherCode && code <= LastOtherCode) other += amount;
        }
    };
    gather(Line::StateTaxFreeInterestCash, dividends.QualifiedCash, dividends.OtherCash);
    gather(Line::StateTaxFreeInterestNoncash, dividends.QualifiedNoncash, dividends.OtherNoncash);
    // Without a fund nothing is moved, and the lines keep what they hold. The amounts gathered
    // come from the plan, so the reload doesn't disturb them, but it has to precede the move in
    // ComputeAGI.
    if (anyFund) ReloadInterestAndDividends(year, plan);
    return dividends;
}

// Gives one line what it takes from the other, so their sum stays the same. Sign 1 moves from
// interest to dividends; sign -1 with the same amounts brings them back.
void Move(YearValues& year, const FundDividends& dividends, double sign) {
    const auto move = [&](int from, int to, double amount) {
        year[from] -= sign * amount;
        year[to] += sign * amount;
    };
    move(Line::StateTaxFreeInterestCash, Line::QualifiedDividendsCash, dividends.QualifiedCash);
    move(Line::StateTaxFreeInterestCash, Line::NonqualifiedDividendsCash, dividends.OtherCash);
    move(Line::StateTaxFreeInterestNoncash, Line::QualifiedDividendsNoncash,
         dividends.QualifiedNoncash);
    move(Line::StateTaxFreeInterestNoncash, Line::NonqualifiedDividendsNoncash,
         dividends.OtherNoncash);
}

double EarnedBy(const YearValues& year, const std::array<int, 5>& incomeLines, int expenseLine) {
    double earned = 0;
    for (const int line : incomeLines) earned += year[line];
    // Until 1986 an employee's business expenses came off the income.
    return year.Year < 1987 ? earned - year[expenseLine] : earned;
}

// WorkIncome and SumEarnedIncome both start from this sum. Deferred pay and pensions aren't in it;
// SumEarnedIncome adds them.
double EarnedByBoth(const YearValues& year) {
    return EarnedBy(year,
                    {Line::ClientWages, Line::ClientBusinessIncome, Line::ClientNoncashPay,
                     Line::ClientNoncashBusinessIncome, Line::ClientExemptWages},
                    Line::ClientBusinessExpense) +
           EarnedBy(year,
                    {Line::SpouseWages, Line::SpouseBusinessIncome, Line::SpouseNoncashPay,
                     Line::SpouseNoncashBusinessIncome, Line::SpouseExemptWages},
                    Line::SpouseBusinessExpense);
}

// Wages and net earnings from self-employment. Since 2002 pay that goes into retirement plans
// before tax doesn't count.
double WorkIncome(const YearValues& year, double retirementContributions) {
    return EarnedByBoth(year) - year[Line::SelfEmploymentTaxDeduction] -
           (year.Year >= 2002 ? retirementContributions : 0);
}

void SumEarnedIncome(YearValues& year, double retirementContributions) {
    const double earned = EarnedByBoth(year);
    const double deferredPay = year[Line::ClientDeferredPay] + year[Line::SpouseDeferredPay];
    // Moving expense comes off except for the part that ItemizedMovingExpense returns: with 3000
    // of expense and 3000 returned, the two cancel out here.
    year[Line::EarnedIncome] = earned + deferredPay + year[Line::ClientPensionIncome] +
                               year[Line::SpousePensionIncome] + ItemizedMovingExpense(year) -
                               year[Line::MovingExpense] - retirementContributions;
    year[Line::CashEarnedIncome] = earned + deferredPay - year[Line::ClientNoncashBusinessIncome] -
                                   year[Line::SpouseNoncashBusinessIncome];
}

// Up to 1986 the first 100 of dividends, 200 for a couple, weren't taxed.
double DividendExclusion(const YearValues& year) {
    if (year.Year >= 1987 || year.Status == FilingStatus::None) return 0;
    // The exclusion can't exceed the qualified dividends: a couple with 150 excludes 150, one with
    // 500 excludes 200.
    return SmallerOf(year.Status == FilingStatus::Joint ? 200 : 100,
                     year[Line::QualifiedDividendsCash] + year[Line::QualifiedDividendsNoncash]);
}

// Whether qualified dividends are taxed like capital gains: since 2003, unless the setup leaves
// that act out.
bool TaxesDividendsAsGains(const YearValues& year, const Plan& plan) {
    return year.Year >= 2003 && !LeavesOutActOf2003(plan);
}

void SumInterestAndDividends(YearValues& year, const Plan& plan) {
    const double qualified =
        year[Line::QualifiedDividendsCash] + year[Line::QualifiedDividendsNoncash];
    const double other =
        year[Line::NonqualifiedDividendsCash] + year[Line::NonqualifiedDividendsNoncash];
    const double taxableInterest =
        year[Line::TaxableInterestCash] + year[Line::StateTaxFreeInterestCash] +
        year[Line::TaxableInterestNoncash] + year[Line::StateTaxFreeInterestNoncash];
    // Interest free of federal tax counts as received but stays out of the taxable sum below.
    year[Line::InterestIncome] = taxableInterest + year[Line::FederalTaxFreeInterestCash] +
                                 year[Line::FederalTaxFreeInterestNoncash];
    year[Line::DividendsReceived] = qualified + other;
    year[Line::DividendExclusion] = DividendExclusion(year);
    year[Line::TaxableInterestAndDividends] =
        taxableInterest + qualified + other - year[Line::DividendExclusion];

    // Cleared first, so that a year without this treatment doesn't keep amounts from an earlier
    // run.
    year[Line::QualifiedDividends] = 0;
    year[Line::NonqualifiedDividends] = 0;
    if (!TaxesDividendsAsGains(year, plan)) return;
    const double notQualified = DividendsNotQualified(year, plan);
    // This changes just the split. Of 500 qualified and 100 other dividends with 200 not
    // qualified, 300 and 300 result, and the taxable sum above still holds.
    year[Line::QualifiedDividends] = qualified - notQualified;
    year[Line::NonqualifiedDividends] = other + notQualified;
}

// Rental and partnership income, with the investment interest that its limit moves between years.
double InvestmentPropertyIncome(const YearValues& year) {
    // The carryover is deducted and the disallowed part added back: 1000 of income with 300
    // carried over and 100 disallowed gives 800.
    return year[Line::LimitedPartnershipIncomeNoncash] + year[Line::NetInvestmentIncomeNoncash] -
           year[Line::InvestmentInterestCarryoverE] + year[Line::InvestmentInterestDisallowedE];
}

// Needs EarnedIncome and TaxableInterestAndDividends from the two steps before it. It sets the
// adjusted gross income anew instead of adding to it, so a capital gain added earlier would be
// lost.
void SumGrossIncome(YearValues& year) {
    year[Line::NetInvestmentIncome] = InvestmentPropertyIncome(year);
    year[Line::StateTaxRefund] = StateTaxRefund(year);
    year[Line::TaxableStateTaxRefund] = TaxableStateTaxRefund(year);
    const double otherIncome = year[Line::EnteredStateTaxRefund] +
                               year[Line::TaxableStateTaxRefund] + year[Line::Royalties] +
                               year[Line::OtherIncomeCash] + year[Line::OtherIncomeNoncash] +
                               year[Line::LumpSumInIncome];
    const double adjustments =
        year[Line::OtherAgiDeduction] + year[Line::AlimonyPaid] + year[Line::InterestPenalty];
    year[Line::AdjustedGrossIncome] = year[Line::EarnedIncome] +
                                      year[Line::TaxableInterestAndDividends] +
                                      year[Line::NetInvestmentIncome] + otherIncome - adjustments;
}

// Schedule D: the net gain or the loss allowed (line 374), and the losses that the next year starts
// with. Without a filing status there is no return, and losses wait.
void AddCapitalGain(YearValues& year) {
    const bool oldLaw = year.Year < 1987;  // 60 % of a long-term gain, half of a loss left out
    const CapitalGains gains = GainsOfYear(year);
    GainInIncome net{0, gains.Carried};
    if (year.Status != FilingStatus::None) {
        net = NetGainOrLoss(gains, year.Status, oldLaw ? 0.5 : 1);
    }
    // The long-term gain counts up to the net gain: with 10000 long-term and a net of 6000, 6000
    // count. Up to 1986 the deduction is then 3600, and 2400 enter the income. With a net loss the
    // long-term gain is 0, so there is no deduction, and the loss is taken over without rounding.
    const double longTermGain = NotNegative(SmallerOf(gains.LongTermNet(), net.Amount));
    year[Line::CapitalGainDeduction] = oldLaw ? RoundHalfUp(0.6 * longTermGain) : 0;
    year[Line::NetCapitalGain] =
        net.Amount > 0 ? RoundHalfUp(net.Amount - year[Line::CapitalGainDeduction]) : net.Amount;
    year[Line::AdjustedGrossIncome] += year[Line::NetCapitalGain];
    StoreLossCarryovers(year, net.Carryover);
}

// The taxable part is worked out before it is added to the income. A second call in the same run
// would count the benefits twice.
void AddSocialSecurity(YearValues& year) {
    year[Line::TaxableSocialSecurity] = TaxableSocialSecurity(year);
    year[Line::AdjustedGrossIncome] += year[Line::TaxableSocialSecurity];
}

// --- The steps of the form, each of which changes the adjusted gross income ---------------------

void SumIncome(YearValues& year, const Plan& plan, double retirementContributions) {
    SumEarnedIncome(year, retirementContributions);
    SumInterestAndDividends(year, plan);
    SumGrossIncome(year);
    AddCapitalGain(year);
}

// Passive losses are limited first, so the investment interest is limited on the year as that step
// leaves it.
PassiveAllowance HoldBackLosses(YearValues& year, Plan& plan,
                                const PassiveActivityTotals& activities) {
    const PassiveAllowance allowance = LimitPassiveLosses(year, activities);
    LimitInvestmentInterestAgain(year, plan, activities);
    return allowance;
}

// The limits of IRAs count Social Security as it would be taxed without their deduction. What
// follows depends on the income that this deduction leaves.
void ApplyIncomeLimits(YearValues& year, Plan& plan, const AgiInputs& inputs) {
    // The taxable Social Security passed here is a trial figure that isn't stored.
    // AddSocialSecurity works it out afresh once the deduction is taken.
    DeductIraContributions(year, plan, TaxableSocialSecurity(year), inputs.IraLimit,
                           inputs.IraCatchUp, inputs.IraContributions);
    AddSocialSecurity(year);
    LimitMortgageInterest(year, plan);
    ComputeStudentLoanInterest(year, plan);
}

// An amount with some digits too many is found sooner when its income is pointed out.
void WarnOfImplausibleIncome(const YearValues& year, TaxRun& run) {
    if (run.AgiWarningMuted || year[Line::AdjustedGrossIncome] <= 1e9) return;
    // The year is noted before the planner is asked, so computing the same year again right away
    // doesn't ask twice. Yes leaves the warning on for other years; No mutes it for this TaxRun.
    if (run.AgiWarnedIn == year.Year) return;
    run.AgiWarnedIn = year.Year;
    Station& home = run.Household.Station();
    const std::string text = "AGI exceeds 1 Billion dollars in year  " + std::to_string(year.Year) +
                             CrLf + "A potential input error has occurred." + CrLf +
                             "Press Yes to see this in future years, No to suppress this message.";
    home.Log.WriteLog("Error in 18AGI: " + text, 2);
    Messages& planner = home.Planner();
    if (planner.Show(text, "Input Error", Icon::Critical, Buttons::YesNo) == Answer::Yes) return;
    run.AgiWarningMuted = true;
    planner.SetStatusText(0, "Ready");
    planner.SetStatusText(1, "");
}

}  // namespace

bool PaysNonqualifiedDividends(const Plan& plan, int dsi) {
    constexpr double kNotQualified = 2;
    return Characteristic(plan, dsi, CharacteristicsField::DividendClass) == kNotQualified;
}

// Adds up the amounts of data sets that stand on the qualified lines but pay nonqualified
// dividends. What CountAsDividends moved there raises the line's total but comes from set lines of
// interest, so it isn't examined here.
double DividendsNotQualified(const YearValues& year, const Plan& plan) {
    double dividends = 0;
    for (const int line : {Line::QualifiedDividendsCash, Line::QualifiedDividendsNoncash}) {
        if (year[line] <= 0) continue;
        for (const int setLine : plan.SetLinesOf(line)) {
            if (PaysNonqualifiedDividends(plan, plan.SetLine(setLine).Dsi)) {
                dividends += plan.GetSetLineValue(setLine, year.YearIndex);
            }
        }
    }
    return dividends;
}

void CountAsDividends(YearValues& year, const FundDividends& dividends) {
    Move(year, dividends, 1);
}

// Undoes CountAsDividends and must get the same amounts. Sums built from the lines in between
// aren't redone.
void CountAsInterest(YearValues& year, const FundDividends& dividends) {
    Move(year, dividends, -1);
}

// Changes the year in place and returns the figures that have to outlive the steps. Running a year
// again doesn't move the fund distributions twice, as their lines are reloaded first.
AgiResults ComputeAGI(YearValues& year, TaxRun& run, const AgiInputs& inputs) {
    Plan& plan = run.Household;
    AgiResults results;
    results.FromObligations = DividendsFromObligations(year, plan);
    CountAsDividends(year, results.FromObligations);

    SumIncome(year, plan, inputs.OtherRetirementContributions);
    // The payroll taxes come before WorkIncome, which takes the self-employment tax deduction off
    // the earnings.
    results.MedicareEarnings =
        PayPayrollTaxes(year, plan, inputs.PayrollTaxes, inputs.ProjectedWageBase);
    results.WorkIncome = WorkIncome(year, inputs.OtherRetirementContributions);
    results.Allowance = HoldBackLosses(year, plan, inputs.Passive);
    ApplyIncomeLimits(year, plan, inputs);
    WarnOfImplausibleIncome(year, run);
    return results;
}

}  // namespace zintra
