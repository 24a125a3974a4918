/*
 * Turns the computed lines of a plan into a table of named household figures, one row per year,
 * with row 0 for what was there before the first year. The data sets go into the table first and
 * the opening balances are added to row 0. Then each year is worked out from its plan lines, from
 * what its row already holds and from the finished row before it, so the years must run upwards.
 * Figures that the plan doesn't give directly are mostly remainders: a total less the parts
 * already known. At the very end the untaxed basis is taken out of the retirement balances in
 * every row, since the growth of a year needs them whole.
 */
#include <algorithm>
#include <cmath>

#include "analysis/needs/data_sets.h"
#include "analysis/needs/household.h"
#include "platform/number.h"
#include "tax/set_lines.h"
#include "tax/state_return.h"

namespace zintra {

namespace {

// Works on a row of plan lines as well as on a row of the table, as both are read with an index.
// At least one place must be given, because a fold over + has no value for an empty list.
template <typename Figures, typename... Places>
double Sum(const Figures& figures, Places... places) {
    return (figures[places] + ...);
}

// The lines of one computed year.
class PlanYear {
  public:
    // Keeps only a view of the row, so the plan must outlive this object.
    PlanYear(const Plan& plan, int yearIndex) : lines_(plan.YearRow(yearIndex)) {}
    double operator[](int line) const { return lines_[static_cast<std::size_t>(line)]; }

  private:
    std::span<const double> lines_;
};

// A whole below 1, and so also 0 or a negative one, gives 0 instead of a division. Thus 50 of 1000
// gives 5, while 50 of 0.4 gives 0.
double Percentage(double part, double whole) {
    return whole >= 1 ? part * 100 / whole : 0;
}

// A remainder that is only left by rounding.
double WithoutRounding(double remainder) {
    // The limit itself is kept: 0.49 becomes 0, but 0.5 and -0.5 stay. Larger negative remainders
    // stay visible too.
    return std::abs(remainder) < 0.5 ? 0 : remainder;
}

// One year of the household. The steps run in the order in which they stand in `Fill`.
class YearOfHousehold {
  public:
    // The year must be 1 or more, as the row before it is read here. In year 1 the earlier cash is
    // the beginning cash of that year; later it is the ending balance of the year before. The cash
    // fund is read from the index before in either case, which is 0 for the first year.
    YearOfHousehold(const Plan& plan, int yearIndex, NeedsTable& table)
        : line_(plan, yearIndex),
          year_(table[yearIndex]),
          before_(table[yearIndex - 1]),
          cashBefore_(yearIndex == 1 ? plan.GetLineValue(Line::BeginningCash, 1)
                                     : plan.GetLineValue(Line::EndingCashBalance, yearIndex - 1)),
          cashFundBefore_(plan.GetLineValue(Line::CashFund, yearIndex - 1)),
          fundIncome_(UntaxedFundIncome(plan, yearIndex)),
          ofOwnCompanies_(DividendsOfOwnCompanies(plan, yearIndex)),
          isScenario_(plan.ActiveProfile > Profile::Retirement) {}

    // Later steps read what earlier ones have written: `AddAssets` needs the change of cash,
    // `AddGrowthOfPlans` the savings set by `AddPay`, `AddTotals` the taxes, loans, living
    // expenses and income. Several steps also add to figures already in the row, so a second run
    // for the same year would count them twice.
    void Fill() {
        AddCash();
        AddEvent();
        AddAssets();
        AddLoans();
        for (const Person person : EachPerson) {
            AddPay(person);
            AddGrowthOfPlans(person);
        }
        AddTaxes();
        AddLivingExpenses();
        AddIncome();
        AddTotals();
        AddTaxReturn();
        AddRetirementTotals();
    }

  private:
    void AddCash();
    void AddEvent();
    void AddAssets();
    void AddLoans();
    void AddPay(Person person);
    void AddGrowthOfPlans(Person person);
    void AddGrowth(Person person, int balance, int growth, double in, double out);
    void AddTaxes();
    void AddLivingExpenses();
    void AddIncome();
    void AddTotals();
    void AddTaxReturn();
    void AddRetirementTotals();

    // Takes the figure of the client and finds the matching one of the spouse through `FigureOf`,
    // so callers name the client's figure only.
    double OfBoth(int clientFigure) const {
        return year_[clientFigure] + year_[FigureOf(Person::Spouse, clientFigure)];
    }
    template <typename... Figures>
    double SumOfBoth(Figures... clientFigures) const {
        return (OfBoth(clientFigures) + ...);
    }
    // Income that stays where it was earned: it counts as received and saved.
    double KeptIncome() const {
        // `AddTotals` adds this to income and to expenses alike, so it cancels out in the
        // difference between them, and only the part kept in investments is taken off the expenses
        // again.
        return Sum(line_, Line::TaxableInterestNoncash, Line::FederalTaxFreeInterestNoncash,
                   Line::StateTaxFreeInterestNoncash, Line::QualifiedDividendsNoncash,
                   Line::NonqualifiedDividendsNoncash, Line::TaxFreeInterestNoncash) -
               ofOwnCompanies_;
    }
    double CashIncome() const {
        // The income of the funds is added here and also, in `AddAssets`, to the cash income from
        // investments. It therefore drops out when income from other assets is taken as the
        // difference of the two.
        return Sum(line_, Line::TaxableInterestCash, Line::FederalTaxFreeInterestCash,
                   Line::StateTaxFreeInterestCash, Line::QualifiedDividendsCash,
                   Line::NonqualifiedDividendsCash, Line::TaxFreeInterestCash) +
               fundIncome_;
    }

    const PlanYear line_;
    const NeedsYear year_;
    const NeedsYear before_;
    const double cashBefore_;
    const double cashFundBefore_;
    const double fundIncome_;
    const double ofOwnCompanies_;
    // Rests on the order of the profiles: those after `Retirement` count as scenarios.
    const bool isScenario_;
};

// Cash below 0 is a shortfall, like the loans that cover one.
void YearOfHousehold::AddCash() {
    // Splits one signed balance into two figures that are never both above 0 from cash alone. If
    // cash falls from 200 to -300, the change of cash is -200 and the new borrowing grows by 300,
    // which together make up the fall of 500.
    const double cash = line_[Line::EndingCashBalance];
    year_[Need::SavingsAndInvestments] += NotNegative(cash);
    year_[Need::Shortfall] += NotNegative(-cash);
    year_[Need::ChangeOfCash] = NotNegative(cash) - NotNegative(cashBefore_);
    // Compares the shortfalls at both ends of the year. A rise counts as borrowing and a drop as
    // repayment: going from -500 to -200 gives -300 here, so 300 is repaid and nothing is
    // borrowed.
    const double lacking = NotNegative(-cash) - NotNegative(-cashBefore_);
    year_[Need::NewBorrowingForShortfall] =
        line_[Line::BorrowedForShortfall] + NotNegative(lacking);
    year_[Need::RepaidShortfall] = line_[Line::ShortfallLoanRepaid] + NotNegative(-lacking);
    year_[Need::ChangeOfSeparateCashFund] = line_[Line::CashFund] - cashFundBefore_;
    // The rate is taken on the mean of the shortfalls at the end of this year and of the one
    // before, so this year's shortfall must be complete by now. Interest of 40 on 1000 and 600
    // gives 40 * 100 / 800 = 5.
    year_[Need::InterestRateOfShortfall] = Percentage(
        year_[Need::InterestOnShortfall], (year_[Need::Shortfall] + before_[Need::Shortfall]) / 2);
}

void YearOfHousehold::AddEvent() {
    year_[Need::FilingStatus] = line_[Line::TaxFilingStatus];
    year_[Need::Exemptions] = line_[Line::TotalDependents];
    year_[Need::InflationOfYear] = line_[Line::TaxInflationRate];
    year_[Need::SocialSecurity] = Sum(line_, Line::SocialSecurityBenefits,
                                      Line::SocialSecurityIncome, Line::SocialSecurityOther);
    // In the other profiles the figure is left as the table has it.
    if (isScenario_) {
        year_[Need::SocialSecurityInScenario] = line_[Line::SocialSecurityBenefits];
    }
    // Estates are settled in all profiles in which somebody dies within the plan.
    year_[Need::CostsOfEstate] = line_[Line::EstateExpensesPaid];
    year_[Need::GiftsToCharityAtDeath] = line_[Line::EstateGiftsToCharity];
    year_[Need::EstateTax] = line_[Line::EstateTaxPaid];
    year_[Need::CostsAndTaxesOfDeath] =
        Sum(year_, Need::CostsOfEstate, Need::GiftsToCharityAtDeath, Need::EstateTax);
}

// The lines hold all assets; the data sets have told what belongs to the investments.
void YearOfHousehold::AddAssets() {
    // What is left of all purchases and deposits once investments and other assets have had their
    // part goes to property. With 1000 bought, 200 deposited, 700 for investments and 300 for
    // other assets, 200 is added.
    year_[Need::MoneyPutIntoProperty] +=
        line_[Line::PurchaseOfAssets] + line_[Line::AccountDeposits] -
        year_[Need::MoneyPutIntoInvestments] - year_[Need::MoneyPutIntoOtherAssets];
    year_[Need::SaleOfProperty] += line_[Line::SaleOfAssets] + line_[Line::AccountWithdrawals] -
                                   year_[Need::MoneyTakenFromInvestments] -
                                   year_[Need::MoneyTakenFromOtherAssets];
    // Must come after the sale of property, which is the remainder beside the money taken from
    // investments. Were this cash added sooner, the sales would come out too low by the same
    // amount. The same holds for the cash from bonds that is added to other assets below.
    year_[Need::MoneyTakenFromInvestments] += year_[Need::CashFromBondsAndFunds];
    // Follows the line above so that fund income is shown with the cash from bonds and funds but
    // doesn't count as money taken out of the investments. It is income, and would otherwise be
    // taken off `TotalIncome`.
    year_[Need::CashFromBondsAndFunds] += fundIncome_;
    year_[Need::CashIncomeFromInvestments] += fundIncome_;
    year_[Need::MoneyTakenFromOtherAssets] += year_[Need::CashFromBondsKeptOutOfAnalysis];
    year_[Need::IncomeKeptInOtherAssets] = KeptIncome() - year_[Need::IncomeKeptInInvestments];
    year_[Need::IncomeFromOtherAssets] = CashIncome() - year_[Need::CashIncomeFromInvestments];
    year_[Need::SavingsInOtherAssets] =
        year_[Need::IncomeKeptInOtherAssets] + year_[Need::MoneyPutIntoOtherAssets];

    // The part of the change in savings that is explained by known movements. From 1000 to 1100
    // with 20 kept, 30 more cash, 50 put in and 40 taken out, 60 is booked and the other 40 is
    // growth.
    const double booked = year_[Need::IncomeKeptInInvestments] + year_[Need::ChangeOfCash] +
                          year_[Need::MoneyPutIntoInvestments] -
                          year_[Need::MoneyTakenFromInvestments];
    year_[Need::GrowthOfSavingsAndInvestments] =
        year_[Need::SavingsAndInvestments] - before_[Need::SavingsAndInvestments] - booked;
    year_[Need::CapitalGainsCountedInFund] = year_[Need::CapitalGainsOfInvestments];
    // Carried on from year to year, starting with the opening row. It moves with booked amounts
    // and capital gains but not with other growth, so it can drift away from the actual savings.
    year_[Need::BookedBalanceOfInvestments] =
        before_[Need::BookedBalanceOfInvestments] + booked + year_[Need::CapitalGainsCountedInFund];
    // Rolled forward from the row before, starting with the opening annuities, instead of being
    // read from the plan.
    year_[Need::AnnuityBalance] =
        before_[Need::AnnuityBalance] + year_[Need::PaymentsIntoAnnuities] -
        year_[Need::PaymentsFromAnnuities] + year_[Need::GrowthOfAnnuities];
}

void YearOfHousehold::AddLoans() {
    const struct {
        int Other, Interest, All, Deductible;
    } loans[] = {
        {Need::HomeLoanPaymentsWithoutDeductiblePart, Need::DeductibleHomeLoanInterest,
         Need::HomeLoanPayments, Need::DeductiblePartOfHomeLoanPayments},
        {Need::PersonalLoanPaymentsWithoutDeductiblePart, Need::DeductiblePersonalLoanInterest,
         Need::PersonalLoanPayments, Need::DeductiblePartOfPersonalLoanPayments},
        {Need::BusinessLoanPaymentsWithoutDeductiblePart, Need::DeductibleBusinessLoanInterest,
         Need::BusinessLoanPayments, Need::DeductiblePartOfBusinessLoanPayments},
    };
    // Interest on the shortfall belongs to no kind of loan in the table above, so the sum starts
    // with it.
    year_[Need::LoanPayments] = year_[Need::InterestOnShortfall];
    for (const auto& loan : loans) {
        year_[loan.All] = year_[loan.Other] + year_[loan.Interest];
        // The deductible part is stored with a minus sign. Payments of 900 without interest and
        // interest of 300 give payments of 1200 and a deductible part of -300.
        year_[loan.Deductible] = -year_[loan.Interest];
        year_[Need::LoanPayments] += year_[loan.All];
    }
}

// What goes into a retirement plan from the pay, or comes out of one with the pensions, stands
// there and not here a second time.
void YearOfHousehold::AddPay(Person person) {
    const PersonLines& lines = LinesOf(person);
    // Returns a reference, so the assignments below write straight into the row of the given
    // person.
    const auto of = [&](int clientFigure) -> double& {
        return year_[FigureOf(person, clientFigure)];
    };
    of(Need::ClientWages) = line_[lines.Wages] + line_[lines.ExemptWages];
    // Contributions from pay are taken out here and added again as their own part of `ClientPay`.
    // Noncash pay of 5000 with contributions of 4000 leaves 1000, and the two together bring the
    // 5000 back.
    of(Need::ClientOtherPay) = line_[lines.NoncashPay] - of(Need::ClientPlanContributionsFromPay);
    of(Need::ClientDeferredPay) = line_[lines.DeferredPay];
    of(Need::ClientOtherPensions) =
        line_[lines.PensionIncome] - of(Need::ClientPaymentsFromOtherIras) -
        of(Need::ClientPaymentsFromIras) - of(Need::ClientPaymentsFromCompanyPlans);
    // Has to be read before the next statement adds the cash income to the same figure. With 200
    // in the row, 500 noncash and 1000 in cash, the other income is 300 and the business income
    // becomes 1200, which add up to 1500.
    of(Need::ClientOtherBusinessIncome) =
        line_[lines.NoncashBusinessIncome] - of(Need::ClientBusinessIncome);
    of(Need::ClientBusinessIncome) += line_[lines.BusinessIncome];
    of(Need::ClientPay) = of(Need::ClientWages) + of(Need::ClientOtherPay) +
                          of(Need::ClientBusinessIncome) + of(Need::ClientOtherBusinessIncome) +
                          of(Need::ClientPlanContributionsFromPay);
    // Set here because `AddGrowthOfPlans` uses it both as money paid in and as part of the base of
    // the rate.
    of(Need::ClientSavingsInIras) =
        of(Need::ClientContributionsToIras) + of(Need::ClientUntaxedContributionsToIras);
}

// Growth is what the balance has changed by beyond all that came in and went out.
void YearOfHousehold::AddGrowth(Person person, int balance, int growth, double in, double out) {
    // With 10000 before, 11500 now, 2000 paid in and 1000 taken out, the growth is 11500 + 1000 -
    // 2000 - 10000 = 500. A loss comes out negative. Both balances must still include their basis.
    const int own = FigureOf(person, balance);
    year_[FigureOf(person, growth)] = year_[own] + out - in - before_[own];
}

void YearOfHousehold::AddGrowthOfPlans(Person person) {
    const auto of = [&](int clientFigure) { return year_[FigureOf(person, clientFigure)]; };
    const auto before = [&](int clientFigure) { return before_[FigureOf(person, clientFigure)]; };
    // A base of 1 or less gives a rate of 0, so an empty or new plan causes no division by 0.
    const auto rate = [](double growth, double base) { return base > 1 ? growth * 100 / base : 0; };

    AddGrowth(person, Need::ClientIras, Need::GrowthOfClientIras,
              of(Need::ClientSavingsInIras) + of(Need::ClientTransfersToIras),
              of(Need::ClientPaymentsFromIras) + of(Need::ClientUntaxedPaymentsFromIras));
    // Savings count in full, as if paid in at the start of the year; transfers and withdrawals
    // don't change the base. Growth of 600 on 10000 before and 2000 saved gives a rate of 5.
    year_[FigureOf(person, Need::GrowthRateOfClientIras)] = rate(
        of(Need::GrowthOfClientIras), before(Need::ClientIras) + of(Need::ClientSavingsInIras));

    AddGrowth(person, Need::ClientOtherIras, Need::GrowthOfClientOtherIras,
              of(Need::ClientContributionsToOtherIras) +
                  of(Need::ClientUntaxedContributionsToOtherIras) +
                  of(Need::ClientTransfersToOtherIras),
              of(Need::ClientPaymentsFromOtherIras) + of(Need::ClientUntaxedPaymentsFromOtherIras));

    const double in = of(Need::EmployerContributionsForClient) +
                      of(Need::ClientPlanContributionsFromPay) +
                      of(Need::ClientContributionsToCompanyPlans) +
                      of(Need::ClientUntaxedContributionsToCompanyPlans);
    // Both amounts leave the company plan, so they count as paid out in the growth.
    const double transferred =
        of(Need::ClientTransfersFirstAmount) + of(Need::ClientTransfersSecondAmount);
    AddGrowth(person, Need::ClientCompanyPlans, Need::GrowthOfClientCompanyPlans, in,
              of(Need::ClientPaymentsFromCompanyPlans) +
                  of(Need::ClientUntaxedPaymentsFromCompanyPlans) +
                  of(Need::ClientLumpSumsFromCompanyPlans) + transferred);
    // Lump sums lower the base in full and transfers by half. With 5000 paid in, 100000 before, a
    // lump sum of 10000 and 10000 transferred, the base is 90000, and growth of 4500 gives a rate
    // of 5.
    year_[FigureOf(person, Need::GrowthRateOfClientCompanyPlans)] =
        rate(of(Need::GrowthOfClientCompanyPlans), in + before(Need::ClientCompanyPlans) -
                                                       of(Need::ClientLumpSumsFromCompanyPlans) -
                                                       transferred / 2);
}

void YearOfHousehold::AddTaxes() {
    year_[Need::StateAndLocalTaxes] = Sum(line_, Line::StateTaxPaid, Line::LocalTaxPaid);
    year_[Need::FederalTaxes] = Sum(line_, Line::FederalIncomeTax, Line::PayrollTax);
    // These are the taxes used for expenses and remainders in `AddTotals`; the taxes paid below
    // also hold those of past years, gift tax and other taxes.
    year_[Need::Taxes] = year_[Need::StateAndLocalTaxes] + year_[Need::FederalTaxes];
    // Of the year's taxes a part is due in the next one.
    year_[Need::TaxesPaid] =
        Sum(line_, Line::FederalTaxPaid, Line::StateTaxPaid, Line::LocalTaxPaid,
            Line::PastFederalTaxPaid, Line::PastStateTaxPaid, Line::PayrollTax, Line::OtherTaxes,
            Line::TotalGiftTax);
    year_[Need::SpecialFederalTaxesLessAllFederalTaxes] =
        Sum(line_, Line::SelfEmploymentTax, Line::LumpSumTax) - line_[Line::FederalIncomeTax];

    // State taxes lower the income that the federal rate is applied to.
    const double taxable = line_[Line::TaxableIncome];
    const double ofState = line_[Line::StateAndLocalIncomeTax];
    // State tax as a share of income before that tax: 10000 beside a taxable income of 90000 gives
    // 0.1. Without positive taxable income the share is 0.
    const double stateShare =
        taxable > 0 && taxable + ofState > 0 ? ofState / (taxable + ofState) : 0;
    const double federalShare = line_[Line::FederalTaxBracket] / 100;
    constexpr double kHighest = 80;
    // The federal rate applies to what the state leaves. A bracket of 25 and a state share of 0.1
    // give 1 - 0.75 * 0.9 = 0.325, so 32.5. Adding the two rates would give 35.
    year_[Need::CombinedTaxRate] = (1 - (1 - federalShare) * (1 - stateShare)) * 100;
    // Only this figure is capped; the combined rate keeps its full value.
    year_[Need::TaxRateOnSaving] = std::min(year_[Need::CombinedTaxRate], kHighest);
}

void YearOfHousehold::AddLivingExpenses() {
    year_[Need::MedicalExpenses] =
        Sum(line_, Line::MedicalPremium, Line::Medicine, Line::OtherMedical);
    year_[Need::Housing] =
        Sum(line_, Line::RealEstateTax, Line::Rent, Line::RepairMaintenance,
            Line::PropertyLiabilityInsurance, Line::Household, Line::HomeownersInsurancePremium);
    year_[Need::FoodAndClothing] =
        Sum(line_, Line::Food, Line::Clothing, Line::Entertainment, Line::Transportation);
    year_[Need::OtherLivingExpenses] =
        Sum(line_, Line::SalesTax, Line::Personal, Line::Vacations, Line::LifeInsurancePremium,
            Line::InsurancePremium, Line::EventExpense);
    year_[Need::Education] = line_[Line::ChildEducation];
    // Education is left out, because `AddTotals` counts it with savings and property. In both
    // groups it would be taken off the expenses twice.
    year_[Need::LivingExpenses] = Sum(year_, Need::MedicalExpenses, Need::Housing,
                                      Need::FoodAndClothing, Need::OtherLivingExpenses);
}

void YearOfHousehold::AddIncome() {
    // Includes noncash pay and contributions from pay, unlike the next figure, which `AddTotals`
    // compares with cash income.
    year_[Need::PayAndBusinessIncome] = OfBoth(Need::ClientPay);
    year_[Need::WagesAndBusinessIncome] = SumOfBoth(Need::ClientWages, Need::ClientBusinessIncome);
    year_[Need::Pensions] = SumOfBoth(Need::ClientDeferredPay, Need::ClientOtherPensions);
    year_[Need::PaymentsFromIras] =
        SumOfBoth(Need::ClientPaymentsFromIras, Need::ClientUntaxedPaymentsFromIras);
    year_[Need::ContributionsToIras] = OfBoth(Need::ClientSavingsInIras);
    // Payments from the other IRAs belong here and not to `PaymentsFromIras`. The difference
    // matters: `AddTotals` treats the latter as moved capital and takes them out of income, while
    // these remain income.
    year_[Need::PaymentsFromRetirementPlans] =
        SumOfBoth(Need::ClientPaymentsFromCompanyPlans, Need::ClientUntaxedPaymentsFromCompanyPlans,
                  Need::ClientLumpSumsFromCompanyPlans, Need::ClientPaymentsFromOtherIras,
                  Need::ClientUntaxedPaymentsFromOtherIras);
    year_[Need::ContributionsToRetirementPlans] = SumOfBoth(
        Need::ClientContributionsToCompanyPlans, Need::ClientUntaxedContributionsToCompanyPlans,
        Need::ClientContributionsToOtherIras, Need::ClientUntaxedContributionsToOtherIras);
    year_[Need::BenefitsAndPensions] =
        Sum(year_, Need::SocialSecurity, Need::LifeInsurance, Need::DisabilityBenefits,
            Need::Pensions, Need::PaymentsFromRetirementPlans, Need::PaymentsFromAnnuities);
    // The taxable part of note payments has its own place among the named incomes in `AddTotals`
    // and would be counted twice if left in here.
    year_[Need::InterestAndOtherInvestmentIncome] =
        CashIncome() + KeptIncome() - year_[Need::TaxablePartOfNotePayments];
    year_[Need::TaxRefunds] =
        Sum(line_, Line::EnteredStateTaxRefund, Line::StateTaxRefund, Line::FederalTaxRefund);
    year_[Need::NotePrincipalReceived] = line_[Line::NotePrincipalReceived];
    // Borrowing for the shortfall is shown in its own figure and is also taken out of
    // `TotalIncome`.
    year_[Need::NewLoans] = line_[Line::NewBorrowing] - line_[Line::BorrowedForShortfall];
}

// Moving money within the capital is neither income nor expense.
void YearOfHousehold::AddTotals() {
    year_[Need::TotalIncome] = line_[Line::TotalCashInflow] + KeptIncome() -
                               year_[Need::MoneyTakenFromInvestments] -
                               year_[Need::PaymentsFromIras] - line_[Line::BorrowedForShortfall];
    year_[Need::TotalExpenses] =
        line_[Line::TotalCashOutflow] + KeptIncome() - year_[Need::MoneyPutIntoInvestments] -
        year_[Need::IncomeKeptInInvestments] - year_[Need::ContributionsToIras] -
        line_[Line::ShortfallLoanRepaid];
    year_[Need::ExpensesBeyondIncome] = year_[Need::TotalExpenses] - year_[Need::TotalIncome];

    // Net amount that went into the capital, negative when more came out. With income of 80000,
    // expenses of 90000 and -4000 moved, 84000 is left as cash flow and 10000 - 4000 = 6000 of
    // capital is needed.
    const double moved = year_[Need::ContributionsToIras] - year_[Need::PaymentsFromIras] +
                         year_[Need::IncomeKeptInInvestments] + year_[Need::ChangeOfCash] +
                         year_[Need::MoneyPutIntoInvestments] -
                         year_[Need::MoneyTakenFromInvestments];
    year_[Need::CashFlowAfterSaving] = year_[Need::TotalIncome] - moved;
    year_[Need::CapitalNeeded] = NotNegative(year_[Need::ExpensesBeyondIncome] + moved);

    year_[Need::IncomeBesidePayAndBenefits] =
        year_[Need::TotalIncome] - year_[Need::WagesAndBusinessIncome] -
        year_[Need::BenefitsAndPensions] - year_[Need::InterestAndOtherInvestmentIncome];
    // What no named income explains. It can be negative if the named ones exceed the total.
    year_[Need::IncomeNotNamedElsewhere] =
        WithoutRounding(year_[Need::IncomeBesidePayAndBenefits] -
                        Sum(year_, Need::MoneyTakenFromOtherAssets, Need::TaxRefunds,
                            Need::SaleOfProperty, Need::IncomeFromProperty, Need::NewLoans,
                            Need::NotePrincipalReceived, Need::TaxablePartOfNotePayments));
    // Must be set before the remainder of the expenses below, which takes it off as one block.
    year_[Need::SavingsEducationAndProperty] =
        Sum(year_, Need::MoneyPutIntoProperty, Need::CostsAndTaxesOfDeath,
            Need::ContributionsToRetirementPlans, Need::Education, Need::SavingsInOtherAssets);
    year_[Need::ExpensesNotNamedElsewhere] =
        WithoutRounding(year_[Need::TotalExpenses] -
                        Sum(year_, Need::LivingExpenses, Need::LoanPayments, Need::Taxes,
                            Need::SavingsEducationAndProperty, Need::PaymentsIntoAnnuities));
}

void YearOfHousehold::AddTaxReturn() {
    const struct {
        int Figure, Line;
    } copies[] = {{Need::AdjustedGrossIncome, Line::AdjustedGrossIncome},
                  {Need::ItemizedDeductions, Line::GrossDeductions},
                  {Need::StandardDeduction, Line::StandardDeduction},
                  {Need::DeductionsTaken, Line::AllowedDeductions},
                  {Need::PersonalExemptions, Line::PersonalExemptions},
                  {Need::TaxableIncome, Line::TaxableIncome},
                  {Need::PayrollTax, Line::PayrollTax},
                  {Need::SelfEmploymentTax, Line::SelfEmploymentTax},
                  {Need::TaxOnLumpSums, Line::LumpSumTax},
                  {Need::SelfEmploymentTaxDeduction, Line::SelfEmploymentTaxDeduction},
                  {Need::TaxableSocialSecurity, Line::TaxableSocialSecurity},
                  {Need::MedicalDeduction, Line::Medical},
                  {Need::InvestmentInterestCarriedIn, Line::InvestmentInterestCarryoverA}};
    // Comes first in this step, since the figures below are worked out from the copies.
    for (const auto& copy : copies) year_[copy.Figure] = line_[copy.Line];
    year_[Need::FederalTaxWithoutSelfEmploymentTax] =
        line_[Line::FederalIncomeTax] - line_[Line::SelfEmploymentTax];
    // Interest carried in and interest of the year, less what is disallowed.
    year_[Need::InvestmentInterest] =
        Sum(line_, Line::InvestmentInterestCarryoverA, Line::InvestmentInterestCash,
            Line::InvestmentInterestNoncash) -
        line_[Line::InvestmentInterestDisallowedA];
    year_[Need::DeductionsNotNamedElsewhere] =
        year_[Need::ItemizedDeductions] - Sum(year_, Need::StateAndLocalTaxes,
                                              Need::DeductibleHomeLoanInterest,
                                              Need::MedicalDeduction, Need::InvestmentInterest);

    year_[Need::TaxablePaymentsFromIrasAndCompanyPlans] =
        SumOfBoth(Need::ClientPaymentsFromIras, Need::ClientPaymentsFromCompanyPlans);
    year_[Need::TaxablePensionsAndBenefits] =
        Sum(year_, Need::Pensions, Need::TaxableSocialSecurity, Need::DisabilityBenefits);
    year_[Need::DeductibleSavingsForRetirement] =
        SumOfBoth(Need::ClientContributionsToIras, Need::ClientContributionsToCompanyPlans) +
        year_[Need::SelfEmploymentTaxDeduction];
    // Puts the deducted savings back on top: 70000 of adjusted income with 6000 contributed and
    // 1000 of self-employment tax deduction gives 77000.
    year_[Need::AdjustedIncomeBeforeRetirementSavings] =
        Sum(year_, Need::AdjustedGrossIncome, Need::DeductibleSavingsForRetirement);
    // Uses the pay, pensions and investment income from `AddIncome`, so that step must have run.
    // The result isn't rounded and may be negative.
    year_[Need::AdjustedIncomeNotNamedElsewhere] =
        year_[Need::AdjustedIncomeBeforeRetirementSavings] -
        Sum(year_, Need::PayAndBusinessIncome, Need::TaxablePaymentsFromIrasAndCompanyPlans,
            Need::TaxablePensionsAndBenefits, Need::InterestAndOtherInvestmentIncome,
            Need::GrowthOfAnnuities);
    year_[Need::TaxableIncomeNotNamedElsewhere] =
        year_[Need::AdjustedIncomeNotNamedElsewhere] -
        Sum(year_, Need::IncomeFromProperty, Need::TaxRefunds, Need::TaxablePartOfNotePayments);

    const double otherDeductions =
        NotNegative(year_[Need::DeductionsTaken] - year_[Need::DeductionsNotNamedElsewhere]);
    // With 3000 of state and local taxes, 80000 of adjusted income, 12000 of deductions and 8000
    // of exemptions, the rate is 3000 * 100 / 60000 = 5. If less than 1 remains as the base, it is
    // 0.
    year_[Need::StateTaxRate] = Percentage(
        year_[Need::StateAndLocalTaxes],
        year_[Need::AdjustedGrossIncome] - otherDeductions - year_[Need::PersonalExemptions]);
}

void YearOfHousehold::AddRetirementTotals() {
    // Of the two amounts of a transfer, the first is counted with the untaxed money and the second
    // with the taxed money, both on the way in and on the way out.
    year_[Need::UntaxedMoneyIntoRetirementPlans] = SumOfBoth(
        Need::ClientUntaxedContributionsToIras, Need::ClientUntaxedContributionsToOtherIras,
        Need::ClientPlanContributionsFromPay, Need::ClientUntaxedContributionsToCompanyPlans,
        Need::ClientTransfersToCompanyPlansFirstAmount);
    year_[Need::UntaxedMoneyFromRetirementPlans] =
        SumOfBoth(Need::ClientUntaxedPaymentsFromIras, Need::ClientUntaxedPaymentsFromOtherIras,
                  Need::ClientUntaxedPaymentsFromCompanyPlans, Need::ClientTransfersFirstAmount);
    year_[Need::TaxedMoneyIntoRetirementPlans] =
        SumOfBoth(Need::ClientContributionsToIras, Need::ClientTransfersToIras,
                  Need::ClientContributionsToOtherIras, Need::ClientTransfersToOtherIras,
                  Need::EmployerContributionsForClient, Need::ClientContributionsToCompanyPlans,
                  Need::ClientTransfersToCompanyPlansSecondAmount);
    year_[Need::TaxedMoneyFromRetirementPlans] =
        SumOfBoth(Need::ClientPaymentsFromIras, Need::ClientPaymentsFromOtherIras,
                  Need::ClientPaymentsFromCompanyPlans, Need::ClientLumpSumsFromCompanyPlans,
                  Need::ClientTransfersSecondAmount);
    // Needs the growth of both persons, which `AddGrowthOfPlans` has set by now.
    year_[Need::GrowthOfAllRetirementPlans] = SumOfBoth(
        Need::GrowthOfClientIras, Need::GrowthOfClientOtherIras, Need::GrowthOfClientCompanyPlans);
}

// Balances and their basis, which a withdrawal pays out untaxed, are shown apart.
void SplitBasis(const NeedsYear& year) {
    // Taken before the loop, so the IRAs still count here with their basis.
    year[Need::CapitalBeforeShortfall] =
        Sum(year, Need::SavingsAndInvestments, Need::ClientIras, Need::SpouseIras);
    constexpr int kBalances[][2] = {{Need::ClientIras, Need::ClientBasisOfIras},
                                    {Need::ClientOtherIras, Need::ClientBasisOfOtherIras},
                                    {Need::ClientCompanyPlans, Need::ClientBasisOfCompanyPlans}};
    for (const Person person : EachPerson) {
        for (const auto& [balance, basis] : kBalances) {
            const double untaxed = year[FigureOf(person, basis)];
            // Changes the balance in place: 10000 with a basis of 3000 becomes 7000, and the two
            // totals grow by 3000 and 7000. It may run only once per row, or the basis would be
            // taken off again.
            year[FigureOf(person, balance)] -= untaxed;
            year[Need::BasisOfAllRetirementPlans] += untaxed;
            year[Need::RetirementPlansWithoutTheirBasis] += year[FigureOf(person, balance)];
        }
    }
}

// What was there before the first year.
void AddOpeningBalances(const Plan& plan, NeedsTable& table) {
    const NeedsYear opening = table[0];
    // The same amount serves as the earlier cash of year 1, so the first change of cash starts
    // from this row's balance.
    const double cash = plan.GetLineValue(Line::BeginningCash, 1);
    opening[Need::SavingsAndInvestments] += NotNegative(cash);
    opening[Need::Shortfall] += NotNegative(-cash);
    // Follows the cash, so the booked balance starts with cash and investments together.
    opening[Need::BookedBalanceOfInvestments] += opening[Need::SavingsAndInvestments];
    opening[Need::AnnuityBalance] = opening[Need::Annuities];
}

}  // namespace

// The table must have rows from 0 to `computedYears`. With 0 years only the opening row is
// completed.
void AddYearlyFigures(const Plan& plan, int computedYears, NeedsTable& table) {
    AddDataSets(plan, computedYears, table);
    AddOpeningBalances(plan, table);
    for (int year = 1; year <= computedYears; ++year) YearOfHousehold(plan, year, table).Fill();
    // Needs a loop of its own after all years are filled. If a balance of 10000 were cut to 7000
    // at once, an unchanged 10000 in the next year would look like growth of 3000.
    for (int year = 0; year <= computedYears; ++year) SplitBasis(table[year]);
}

}  // namespace zintra
