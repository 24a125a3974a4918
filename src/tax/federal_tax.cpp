/*
 * Works out a year's federal income tax from taxable income through surtaxes, minimum tax and
 * credits to what is paid, due or refunded. PrepareFederalYear gathers the law once, and
 * ComputeFederalTax then runs in each pass. The steps hand their results on through the lines of
 * `year` and through `federal`, so their order matters: a later step reads what an earlier one
 * wrote. Carryovers come in from the prior year's lines and run.Carryover, and go out through this
 * year's lines and federal.Next, so a repeated pass starts from the same balances.
 */
#include "tax/federal_tax.h"

#include <cmath>

#include "platform/number.h"
#include "tax/business_credits.h"
#include "tax/federal_lines.h"
#include "tax/itemized_deductions.h"
#include "tax/medical_deduction.h"
#include "tax/mortgage_interest.h"
#include "tax/set_lines.h"
#include "tax/surtaxes.h"

namespace zintra {

namespace {

// Carryovers of the federal tax that have a line: a year without a return hands them on.
constexpr int kCarryoverLines[] = {
    Line::ShortTermLossCarryoverAmt,
    Line::LongTermLossCarryoverAmt,
    Line::Rate28LossCarryoverAmt,
    Line::FiveYearLossCarryoverAmt,
    Line::InvestmentInterestCarryoverAmt,
    Line::MinimumTaxCreditCarryover,
    Line::RentalCreditCarryover,
    Line::PassiveCreditCarryover,
    Line::HousingCreditCarryoverBefore1990,
    Line::HousingCreditCarryoverFrom1990,
};
// Other results that some years, or years without a return, don't have.
constexpr int kResultLines[] = {
    Line::RegularTax,
    Line::CapitalGainTax,
    Line::QualifiedDividendTax,
    Line::LongTermGainAtMaximumRate,
    Line::CapitalGainRate,
    Line::DividendTaxRate,
    Line::FederalTaxBracket,
    Line::PreviousBracket,
    Line::NextBracket,
    Line::DollarsToPreviousBracket,
    Line::DollarsToNextBracket,
    Line::FederalTaxLessForeignCredit,
    Line::SurtaxIncomeBase,
    Line::Surtaxes,
    Line::GrossFederalTax,
    Line::AmericanOpportunityCredit,
    Line::LifetimeLearningCredit,
    Line::RetirementSavingsCredit,
    Line::ChildTaxCredit,
    Line::TotalTaxPreferences,
    Line::InvestmentInterestAllowedAmt,
    Line::AdjustedAmtIncome,
    Line::CapitalGainsAmt,
    Line::AmtExemption,
    Line::AmtTaxableIncome,
    Line::GrossMinimumTax,
    Line::ForeignTaxCreditAllowedAmt,
    Line::AlternativeMinimumTax,
    Line::MinimumTaxCredit,
    Line::InvestmentCreditDisallowed,
    Line::BusinessCreditDisallowed,
    Line::CreditCarryback,
    Line::NetRegularTax,
};

// Steps that return early leave their lines alone, as ComputeSurtaxes does before 2013. Without
// this reset they would keep amounts of the previous pass.
void ClearResults(YearValues& year) {
    for (const int line : kResultLines) year[line] = 0;
    // Starting from last year's balance also covers a year with a return that skips a step:
    // AllowedBusinessCredits writes no carryover before 1987.
    for (const int line : kCarryoverLines) year[line] = year.Prior(line);
}

// --- Regular tax -----------------------------------------------------------------------------

double RateOf(const IncomeTaxSchedule& schedule, int bracket) {
    // ComputeRegularTax also asks for the neighbours of the taxpayer's bracket, so -1 and one past
    // the end do occur. They read as a rate of 0.
    if (bracket < 0 || bracket >= static_cast<int>(schedule.Brackets.size())) return 0;
    return schedule.Brackets[static_cast<std::size_t>(bracket)].Rate;
}

// Gives percent, not a fraction: 1500 of 10000 is 15. A zero whole, such as a year without
// dividends, gives 0 instead of a division by zero.
double PercentOf(double part, double whole) {
    return whole == 0 ? 0 : 100 * part / whole;
}

// The income tax and the figures that reports show of it.
void ComputeRegularTax(YearValues& year, FederalYear& federal) {
    // The gain groups stay in `federal` because the minimum tax and the limit on passive credits
    // need them later in the pass.
    federal.Gains = NetCapitalGain(GainsOfYear(year));
    const double dividends = year[Line::QualifiedDividends];
    federal.Regular = CapitalGainTax(federal.Schedule, FederalIncomeLessDeductions(year),
                                     federal.Gains, dividends);

    const CapitalGainTaxResult& tax = federal.Regular;
    // This line takes the table tax alone. Gross tax, credits and minimum tax work from
    // federal.Regular.Tax.
    year[Line::RegularTax] = tax.TableTax;
    year[Line::LongTermGainAtMaximumRate] = tax.GainAtMaximumRate;
    year[Line::CapitalGainTax] = tax.GainPart;
    // An average over the gain rather than a rate of the law: 1800 of tax on 10000 of gain shows
    // as 18.
    year[Line::CapitalGainRate] = PercentOf(tax.GainPart, tax.GainAtMaximumRate);
    year[Line::QualifiedDividendTax] = tax.DividendPart;
    year[Line::DividendTaxRate] = PercentOf(tax.DividendPart, dividends);
    // For show only. TakePersonalCredits takes the foreign tax credit off the running tax itself,
    // so nothing should be computed from this line there.
    year[Line::FederalTaxLessForeignCredit] =
        RoundHalfUp(NotNegative(tax.Tax - year[Line::EnteredForeignTaxCredit]));

    year[Line::FederalTaxBracket] = RateOf(federal.Schedule, tax.Bracket);
    year[Line::PreviousBracket] = RateOf(federal.Schedule, tax.Bracket - 1);
    year[Line::NextBracket] = RateOf(federal.Schedule, tax.Bracket + 1);
    year[Line::DollarsToPreviousBracket] = tax.ToPreviousBracket;
    year[Line::DollarsToNextBracket] = tax.ToNextBracket;
}

// Has to run before anything calls OtherTaxes, which reads the Surtaxes line. Before 2013 the
// lines keep the 0 of ClearResults.
void ComputeSurtaxes(YearValues& year, const Plan& household, double medicareEarnings) {
    if (year.Year < 2013) return;
    const double income = year[Line::AdjustedGrossIncome];
    SurtaxOnInvestments investments;
    if (income > 125000) {
        investments =
            NetInvestmentIncomeTax(NetInvestmentIncome(year, household), income, year.Status);
    }
    year[Line::SurtaxIncomeBase] = investments.Base;
    // The Medicare part goes by earnings, so it is added even where the income test above has
    // skipped the investment part.
    year[Line::Surtaxes] = investments.Tax + AdditionalMedicareTax(medicareEarnings, year.Status);
}

// Taxes that credits don't lower.
double OtherTaxes(const YearValues& year) {
    // ComputeReturn adds this sum to the gross tax, and again to the net tax once the
    // nonrefundable credits are taken, so those credits can't reach it.
    return year[Line::AdditionalIncomeTax] + year[Line::InvestmentCreditRecapture] +
           year[Line::OtherFederalTaxes] + year[Line::RetirementPlanExciseTax] +
           year[Line::Surtaxes];
}

// --- Credits ---------------------------------------------------------------------------------

// The income tax, minimum tax included, while credits are taken off it, and what they pay out
// beyond it.
struct TaxAfterCredits {
    double Tax = 0;
    // Counts down with each personal credit, so credits taken earlier leave less for later ones.
    double PersonalRoom = 0;  // what the credits of persons may take off
    // Kept apart from Tax, which Use doesn't take below zero. ComputeReturn subtracts it at the
    // end, and the net tax may turn negative by it.
    double Refundable = 0;

    // Returns what was really taken, so that a caller can carry or pay out the rest. With 300 of
    // tax left, a credit of 500 returns 300 and leaves 0.
    double Use(double credit) {
        const double used = SmallerOf(credit, Tax);
        Tax -= used;
        return used;
    }
    // Both bounds apply, and the room falls only by what was used. With a room of 400 and a tax of
    // 1000, a credit of 600 takes 400; the tax is then 600 and the next personal credit gets
    // nothing.
    double UsePersonal(double credit) {
        const double used = Use(SmallerOf(credit, PersonalRoom));
        PersonalRoom -= used;
        return used;
    }
};

// Until 1997 the credits of persons left the tentative minimum tax alone; since 2000 they lower
// the minimum tax too.
double RoomForPersonalCredits(const YearValues& year, double regularTax) {
    // Needs the minimum tax lines of this pass. A regular tax of 5000 against a gross minimum tax
    // of 4200 leaves room for 800. Before 1987 no minimum tax is computed, and the whole regular
    // tax is room.
    if (year.Year <= 1997) return NotNegative(regularTax - year[Line::GrossMinimumTax]);
    const double afterForeignCredit = NotNegative(regularTax - year[Line::EnteredForeignTaxCredit]);
    // With a regular tax of 3000, a foreign credit of 500 and a minimum tax of 700, the room is
    // 2500 in 1999 and 3200 in 2000.
    return afterForeignCredit + (year.Year >= 2000 ? year[Line::AlternativeMinimumTax] : 0);
}

void TakePersonalCredits(YearValues& year, const FederalYear& federal, Plan& household,
                         TaxAfterCredits& left) {
    const EducationCredits education = EducationCreditsOf(year, household, federal.Credits);
    year[Line::AmericanOpportunityCredit] = education.College;
    year[Line::LifetimeLearningCredit] = education.Lifetime;
    year[Line::RetirementSavingsCredit] =
        RetirementSavingsCredit(year, household, federal.Credits.Savings);
    // Goes through Use, not UsePersonal, because from 1998 on the room has already been cut by
    // this credit. The regular tax caps it, so it can't be used against the minimum tax.
    left.Use(SmallerOf(year[Line::EnteredForeignTaxCredit], federal.Regular.Tax));
    // The refundable part of the college credit is left out here and added to Refundable below, or
    // it would count twice. Of a credit of 2500 with 1000 refundable, 1500 goes against the tax.
    left.UsePersonal(year[Line::ElderlyCredit] + year[Line::ChildCare] +
                     year[Line::ResidentialEnergy] + education.College -
                     education.CollegeRefundable + education.Lifetime +
                     year[Line::RetirementSavingsCredit] +
                     RateReductionCredit(year[Line::TaxableIncome], federal.Credits));
    left.Refundable += education.CollegeRefundable + year[Line::EarnedIncomeCredit] +
                       year[Line::RefundableCredits];
}

// Comes after the other personal credits and gets only the room they leave. What it can't use may
// still be paid out as the additional credit.
void TakeChildCredit(YearValues& year, const FederalYear& federal, const Plan& household,
                     TaxAfterCredits& left) {
    const ChildCreditLaw& law = federal.Credits.Child;
    if (law.PerChild == 0) return;
    const int children = ChildrenUnder(17, year, household);
    const double credit = ChildTaxCredit(children, year[Line::AdjustedGrossIncome], law);
    // The line shows the credit before it is limited by the tax, so it can be more than what was
    // taken.
    year[Line::ChildTaxCredit] = credit;
    const double payrollTaxes = year[Line::PayrollTax] + year[Line::SelfEmploymentTaxDeduction] -
                                year[Line::EarnedIncomeCredit];
    // UsePersonal lowers the tax here and returns the part used. If 1200 of a credit of 2000 fits,
    // the remaining 800 goes to AdditionalChildCredit, which settles how much of it is refundable.
    left.Refundable += AdditionalChildCredit(credit - left.UsePersonal(credit), children,
                                             federal.Income.WorkIncome, payrollTaxes, law);
}

// Credits of passive activities from 1987 on, with those that earlier years have left.
BusinessCredits AllowedBusinessCredits(YearValues& year, const FederalYear& federal,
                                       const Plan& household) {
    BusinessCredits credits = BusinessCreditsOf(year, household);
    if (year.Year < 1987) return credits;
    // The balances are read from the prior year, not from this year's lines, which are overwritten
    // below. Reading those would add the carryover again in every pass.
    credits.Rental += year.Prior(Line::RentalCreditCarryover);
    credits.Passive += year.Prior(Line::PassiveCreditCarryover);
    credits.EarlyHousing += year.Prior(Line::HousingCreditCarryoverBefore1990);
    credits.Housing += year.Prior(Line::HousingCreditCarryoverFrom1990);

    // Rental and other activities are netted before the floor of zero: a rental loss of 3000
    // against other income of 5000 leaves 2000.
    const PassiveCreditLimit limit{
        NotNegative(federal.Passive.Rental.Net() + federal.Passive.Other.Net()),
        federal.Income.Allowance, PassivePhaseInShare(year.Year)};
    credits = LimitPassiveCredits(credits, limit, federal.Schedule, year[Line::TaxableIncome],
                                  federal.Gains, year[Line::QualifiedDividends]);
    // After the limit these fields hold what goes on to later years. The early part shares the
    // line with the rest, so next year both come back in as one amount, under Rental or Passive.
    year[Line::RentalCreditCarryover] = credits.Rental + credits.EarlyRental;
    year[Line::PassiveCreditCarryover] = credits.Passive + credits.EarlyPassive;
    year[Line::HousingCreditCarryoverBefore1990] = credits.EarlyHousing;
    year[Line::HousingCreditCarryoverFrom1990] = credits.Housing;
    return credits;
}

void TakeBusinessCredits(YearValues& year, FederalYear& federal, const TaxRun& run,
                         double tentativeMinimumTax, TaxAfterCredits& left) {
    const BusinessCreditCarryover& carried = run.Carryover.BusinessCredits;
    const BusinessCredits credits = AllowedBusinessCredits(year, federal, run.Household);
    const double minimumTax = year[Line::AlternativeMinimumTax];
    // The running tax includes the minimum tax, which is taken out to get the regular tax left
    // after personal credits. That can be negative: 500 left with a minimum tax of 700 gives -200.
    const double limit = BusinessCreditLimit(left.Tax - minimumTax, minimumTax, tentativeMinimumTax,
                                             year.Status, year.Year);
    const BusinessCreditUse use =
        UseBusinessCredits(credits.Investment + carried.Investment,
                           credits.General + carried.General, limit, year.Year, carried);
    // The uses are already within the limit; Use holds them to the tax that is left as well.
    left.Use(use.Investment + use.General);
    year[Line::InvestmentCreditDisallowed] = use.InvestmentDisallowed;
    year[Line::BusinessCreditDisallowed] = use.GeneralDisallowed;
    year[Line::CreditCarryback] = use.CarriedBack;
    // Assigned, not added to, so each pass replaces the result of the one before.
    federal.Next.BusinessCredits = use.Next;
}

// Form 8801: minimum tax of earlier years comes back while the regular tax is above the minimum
// tax.
void TakeMinimumTaxCredit(YearValues& year, const FederalCarryover& carried,
                          double tentativeMinimumTax, TaxAfterCredits& left) {
    // Two sources make up the balance: the credit that last year's minimum tax generated, and the
    // older credit still unused. With 1000 and 400, 1400 is available.
    const double available =
        NotNegative(carried.MinimumTaxCredit + year.Prior(Line::MinimumTaxCreditCarryover));
    const double regularTax = left.Tax - year[Line::AlternativeMinimumTax];
    // With 1400 available, a regular tax of 9000 and a tentative minimum tax of 8200, 800 is
    // allowed and 600 stays in the carryover.
    const double allowed =
        left.Use(SmallerOf(available, NotNegative(regularTax - tentativeMinimumTax)));
    year[Line::MinimumTaxCredit] = allowed;
    // Credit generated this year isn't included. It travels in federal.Next, and next year adds
    // the two; putting it here as well would double it.
    year[Line::MinimumTaxCreditCarryover] = available - allowed;
}

// --- The year's return -----------------------------------------------------------------------

void ComputeReturn(YearValues& year, FederalYear& federal, const TaxRun& run) {
    ComputeRegularTax(year, federal);
    ComputeSurtaxes(year, run.Household, federal.Income.MedicareEarnings);
    // ComputeSurtaxes must have run, since OtherTaxes includes its line.
    year[Line::GrossFederalTax] = federal.Regular.Tax + year[Line::LumpSumTax] + OtherTaxes(year);
    year[Line::TotalTaxPreferences] =
        year[Line::CapitalGainDeduction] + year[Line::InvestmentTaxPreference] +
        year[Line::OtherTaxPreferences] + year[Line::ExclusionTaxPreference] +
        year[Line::DividendExclusion];

    MinimumTaxResult minimum;
    if (year.Year >= 1987) {
        minimum = ComputeMinimumTax(
            year,
            {federal.Minimum, federal.MedicalFloor, federal.MedicalFloorAmt,
             federal.InvestmentGains, federal.Passive, MortgageInterestAmt(year, run.Household)},
            federal.Schedule, federal.Gains, federal.Regular);
    }
    // Set before the credits are taken, from this year's minimum tax alone.
    federal.Next.MinimumTaxCredit = minimum.CreditGenerated;

    const double regularTax = federal.Regular.Tax;
    // Regular and minimum tax go in as one sum so that credits can reach both. Steps that need the
    // regular tax alone subtract the minimum tax again.
    TaxAfterCredits left{regularTax + year[Line::AlternativeMinimumTax],
                         RoomForPersonalCredits(year, regularTax), 0};
    // The order decides who gets the tax that is left: personal credits, then the child credit,
    // business credits, and last the minimum tax credit. Changing it changes the carryovers too.
    TakePersonalCredits(year, federal, run.Household, left);
    TakeChildCredit(year, federal, run.Household, left);
    TakeBusinessCredits(year, federal, run, minimum.TentativeTax, left);
    TakeMinimumTaxCredit(year, run.Carryover, minimum.TentativeTax, left);
    // With 5000 left including a minimum tax of 700, other taxes of 300 and refundable credits of
    // 1000, the net regular tax is 3600. The minimum tax is added back in the total below, which
    // gives 4300 before self-employment and lump sum tax.
    year[Line::NetRegularTax] =
        left.Tax - year[Line::AlternativeMinimumTax] + OtherTaxes(year) - left.Refundable;
    year[Line::FederalIncomeTax] = year[Line::NetRegularTax] + year[Line::SelfEmploymentTax] +
                                   year[Line::AlternativeMinimumTax] + year[Line::LumpSumTax];
}

// --- Payments and the lines that follow from the tax -------------------------------------------

// The income tax in percent of taxable income. Where the minimum tax lifts that above the highest
// bracket, its own income counts.
double EffectiveTaxRate(const YearValues& year, double highestRate) {
    // Self-employment tax is part of the total but not a tax on taxable income, so it is left out
    // of the rate.
    const double tax = year[Line::FederalIncomeTax] - year[Line::SelfEmploymentTax];
    const double income = year[Line::TaxableIncome];
    const double ofMinimumIncome = PercentOf(tax, year[Line::AmtTaxableIncome]);
    if (income == 0) return ofMinimumIncome;
    // The tax includes that on the lump sum, so the lump sum has to be in the base too.
    if (year[Line::OrdinaryLumpSum] > 0 && year[Line::LumpSumTax] > 0) {
        return PercentOf(tax, income + year[Line::OrdinaryLumpSum]);
    }
    const double rate = PercentOf(tax, income);
    // A tax of 4500 on a taxable income of 10000 would show 45 percent. If the highest rate is
    // 39.6 and the minimum tax income 15000, the result is 30 instead.
    const bool liftedByMinimumTax = year[Line::AlternativeMinimumTax] > 0 && rate > highestRate;
    return liftedByMinimumTax ? ofMinimumIncome : rate;
}

// The planner enters the share that is paid within the year in percent, an amount with a minus
// sign, or -1 for last year's tax. No entry means all of it. A refund of last year isn't paid
// again.
double TaxPaidWithinYear(const YearValues& year, const FederalYear& federal) {
    const double entry = year[Line::FederalTaxPaidInYearPercent];
    if (entry < 0) {
        const bool asLastYear = entry == -1 && year.YearIndex > 1;
        return asLastYear ? NotNegative(year.Prior(Line::FederalIncomeTax)) : -entry;
    }
    // The part added by the new rates isn't paid by the entered share; ComputePayments spreads it
    // in thirds.
    const double tax = federal.Increase == RateIncrease::PaidInParts
                           ? NotNegative(federal.TaxWithoutIncrease)
                           : year[Line::FederalIncomeTax];
    // An entry of 90 on a tax of 20000 pays 18000, and one of 110 pays 22000. With a negative tax
    // of -500, PaidShareOf holds 110 percent to 100, so the result is -500.
    return PaidShareOf(tax, entry == 0 ? 1 : entry / 100) * tax;
}

void ComputePayments(YearValues& year, FederalYear& federal) {
    const double tax = year[Line::FederalIncomeTax];
    // The run without the new rates leaves its tax here for the run that pays in parts. Both must
    // therefore use the same FederalYear, in that order.
    if (federal.Increase == RateIncrease::LeftOut) federal.TaxWithoutIncrease = tax;
    const double paid = TaxPaidWithinYear(year, federal);
    year[Line::FederalTaxPaid] = paid;
    // A refundable credit can leave less than the self-employment tax to be paid.
    year[Line::SelfEmploymentTaxPaid] =
        year[Line::SelfEmploymentTax] * (paid == tax ? 1 : CappedRatio(paid, tax));

    // If the tax is 13000 and was 10000 without the new rates, each part is 1000.
    const double laterPart = federal.Increase == RateIncrease::PaidInParts
                                 ? RoundHalfUp(NotNegative(tax - federal.TaxWithoutIncrease) / 3)
                                 : 0;
    // The two later parts aren't due yet. In that example, with 10000 paid in the year, 13000 -
    // 10000 - 2000 leaves 1000 due next year.
    const double due = tax - year[Line::FederalTaxPaid] - 2 * laterPart;
    // Each balance moves one year closer: what last year had due in two years is now due next
    // year. An overpayment is kept out here and becomes the refund below.
    year[Line::FederalTaxDueNextYear] = year.Prior(Line::FederalTaxDueIn2Years) + NotNegative(due);
    year[Line::FederalTaxDueIn2Years] = year.Prior(Line::FederalTaxDueIn3Years) + laterPart;
    year[Line::FederalTaxDueIn3Years] = laterPart;
    year[Line::FederalTaxDue] = year[Line::FederalTaxDueNextYear] +
                                year[Line::FederalTaxDueIn2Years] +
                                year[Line::FederalTaxDueIn3Years];
    year[Line::FederalRefundDue] = NotNegative(-due);

    // This year settles what the year before left due next year, and likewise receives its refund
    // and its credit carryback.
    year[Line::PastFederalTaxPaid] = year.Prior(Line::FederalTaxDueNextYear);
    year[Line::FederalTaxRefund] =
        year.Prior(Line::FederalRefundDue) + year.Prior(Line::CreditCarryback);
}

void ComputeRealIncome(YearValues& year, const Plan& plan) {
    year[Line::InterestIncome] =
        year[Line::TaxableInterestCash] + year[Line::FederalTaxFreeInterestCash] +
        year[Line::StateTaxFreeInterestCash] + year[Line::TaxableInterestNoncash] +
        year[Line::FederalTaxFreeInterestNoncash] + year[Line::StateTaxFreeInterestNoncash];
    year[Line::DividendsReceived] =
        year[Line::QualifiedDividendsCash] + year[Line::NonqualifiedDividendsCash] +
        year[Line::QualifiedDividendsNoncash] + year[Line::NonqualifiedDividendsNoncash];
    year[Line::GrossRealIncome] =
        year[Line::CashEarnedIncome] + year[Line::DividendsReceived] + year[Line::InterestIncome] +
        year[Line::ClientPensionIncome] + year[Line::SpousePensionIncome] +
        year[Line::SocialSecurityBenefits] + year[Line::SocialSecurityIncome] +
        year[Line::SocialSecurityOther] + year[Line::ClientLumpSum] + year[Line::SpouseLumpSum] +
        year[Line::UntaxedRetirementWithdrawals] +  // annuities pay all of their income there
        year[Line::Royalties] + year[Line::OtherIncomeCash] - year[Line::InterestPenalty] +
        year[Line::CashReceived] + year[Line::TaxFreeInterestCash] -
        DividendsOfOwnCompanies(plan, year.YearIndex);
    // Reads the TotalIncomeTax line, so ComputeFederalTax has to set that first.
    year[Line::NetRealIncome] = year[Line::GrossRealIncome] - year[Line::TotalIncomeTax];

    const double before = year.Prior(Line::IncomeKeepingPower);
    // The first year sets the base, which then grows with inflation. The absolute value makes a
    // negative base rise as well: -1000 at 3 percent becomes -970.
    year[Line::IncomeKeepingPower] =
        year.YearIndex == 1 ? year[Line::NetRealIncome]
                            : before + std::abs(before) * year[Line::InflationRate] / 100;
    year[Line::PurchasingPowerDrop] =
        NotNegative(year[Line::IncomeKeepingPower] - year[Line::NetRealIncome]);
}

}  // namespace

// Without a filing status the year keeps its defaults, and ComputeFederalTax doesn't go into
// ComputeReturn.
FederalYear PrepareFederalYear(const YearValues& year, TaxRun& run) {
    FederalYear federal;
    if (year.Status == FilingStatus::None) return federal;
    federal.Schedule = IncomeTaxSchedule(run.Federal.Brackets, year.Year);
    // The same year test guards ComputeMinimumTax in ComputeReturn; the two have to agree, or it
    // would work with an empty schedule.
    if (year.Year >= 1987) {
        federal.Minimum = MinimumTaxScheduleOf(run.Rates, year.Year, year.Status);
    }
    federal.Credits = PersonalCreditsOf(run.Household, year.Year, year.Status);
    federal.MedicalFloor = MedicalFloor(run.Household, year.Year, AnyoneIs65(year, run));
    federal.MedicalFloorAmt = MedicalFloorAmt(run.Household, year.Year);
    return federal;
}

void ComputeFederalTax(YearValues& year, FederalYear& federal, const TaxRun& run) {
    ClearResults(year);
    // These two lines show the balance at the start of the year. What is left at its end goes to
    // federal.Next.
    year[Line::InvestmentCreditCarryover] = run.Carryover.BusinessCredits.Investment;
    year[Line::BusinessCreditCarryover] = run.Carryover.BusinessCredits.General;
    if (year.Status == FilingStatus::None) {
        year[Line::LumpSumTax] = 0;
        // Taxes that don't depend on a return are still owed. The surtaxes among them are 0 after
        // ClearResults.
        year[Line::GrossFederalTax] = OtherTaxes(year);
        year[Line::NetRegularTax] = year[Line::GrossFederalTax];
        year[Line::FederalIncomeTax] = year[Line::GrossFederalTax];
        // No credit is used or generated, so the carryover passes through whole.
        federal.Next = run.Carryover;
    } else {
        ComputeReturn(year, federal, run);
    }
    year[Line::EffectiveTaxRate] = EffectiveTaxRate(year, federal.Schedule.HighestRate);
    ComputePayments(year, federal);
    // Has to stand between the federal tax and ComputeRealIncome, which takes this total off the
    // gross income.
    year[Line::TotalIncomeTax] =
        year[Line::FederalIncomeTax] + year[Line::StateAndLocalIncomeTax] + year[Line::PayrollTax];
    ComputeRealIncome(year, run.Household);
}

}  // namespace zintra
