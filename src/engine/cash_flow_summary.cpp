#include "engine/cash_flow_summary.h"

namespace zintra {

namespace {

constexpr int kEarnings[] = {
    Line::ClientWages,          Line::ClientBusinessIncome, Line::ClientDeferredPay,
    Line::ClientPensionIncome,  Line::ClientLumpSum,        Line::SpouseWages,
    Line::SpouseBusinessIncome, Line::SpouseDeferredPay,    Line::SpousePensionIncome,
    Line::SpouseLumpSum,        Line::ClientExemptWages,    Line::SpouseExemptWages,
    Line::SocialSecurityIncome, Line::SocialSecurityOther,  Line::TaxFreeIncome};
constexpr int kInvestmentIncome[] = {Line::TaxableInterestCash, Line::FederalTaxFreeInterestCash,
                                     Line::StateTaxFreeInterestCash, Line::QualifiedDividendsCash,
                                     Line::NonqualifiedDividendsCash};
constexpr int kOtherInflow[] = {Line::EnteredStateTaxRefund,
                                Line::Royalties,
                                Line::OtherIncomeCash,
                                Line::SaleOfAssets,
                                Line::AccountWithdrawals,
                                Line::CashReceived,
                                Line::NotePrincipalReceived,
                                Line::TaxFreeInterestCash,
                                Line::UntaxedRetirementWithdrawals,
                                Line::NewBorrowing,
                                Line::SocialSecurityBenefits,
                                Line::StateTaxRefund,
                                Line::FederalTaxRefund};

constexpr int kLivingExpenses[] = {Line::PersonalInterestExpense,
                                   Line::EmployeeContributions,
                                   Line::GiftsPaidInCash,
                                   Line::ChildEducation,
                                   Line::Food,
                                   Line::Clothing,
                                   Line::Entertainment,
                                   Line::Vacations,
                                   Line::LifeInsurancePremium,
                                   Line::Transportation,
                                   Line::InsurancePremium,
                                   Line::Rent,
                                   Line::RepairMaintenance,
                                   Line::PropertyLiabilityInsurance,
                                   Line::Household,
                                   Line::HomeownersInsurancePremium,
                                   Line::Personal};
constexpr int kDeductiblePayments[] = {Line::ClientRetirementContributions,
                                       Line::SpouseRetirementContributions,
                                       Line::AlimonyPaid,
                                       Line::MovingExpense,
                                       Line::HomeMortgageInterest,
                                       Line::OtherDeductionsCash};
constexpr int kTaxes[] = {Line::FederalTaxPaid,     Line::StateTaxPaid,     Line::LocalTaxPaid,
                          Line::PastFederalTaxPaid, Line::PastStateTaxPaid, Line::PayrollTax,
                          Line::RealEstateTax,      Line::OtherTaxes,       Line::TotalGiftTax};
constexpr int kOtherOutflow[] = {Line::ClientBusinessExpense, Line::SpouseBusinessExpense,
                                 Line::MedicalPremium,        Line::Medicine,
                                 Line::OtherMedical,          Line::InvestmentInterestCash,
                                 Line::Charity50Cash,         Line::Charity30Cash,
                                 Line::MiscDeductionsCash,    Line::PurchaseOfAssets,
                                 Line::AccountDeposits,       Line::CashPutInProperty,
                                 Line::LoanPrincipalPaid,     Line::EstateExpensesPaid,
                                 Line::EventExpense,          Line::EstateGiftsToCharity,
                                 Line::EstateTaxPaid};

template <std::size_t Count>
double Sum(const YearValues& year, const int (&lines)[Count]) {
    double sum = 0;
    for (const int line : lines) sum += year[line];
    return sum;
}

}  // namespace

void SumCashFlow(YearValues& year) {
    constexpr int kFirstYearOfSalesTaxAmongTaxes = 1987;
    const bool salesTaxIsTax = year.Year >= kFirstYearOfSalesTaxAmongTaxes;

    year[Line::EarnedIncomeAndPensions] = Sum(year, kEarnings);
    year[Line::InvestmentIncomeCash] = Sum(year, kInvestmentIncome);
    year[Line::TotalCashInflow] = year[Line::EarnedIncomeAndPensions] +
                                  year[Line::InvestmentIncomeCash] + Sum(year, kOtherInflow);
    year[Line::TotalCashAvailable] = year[Line::TotalCashInflow] + year[Line::BeginningCash];

    year[Line::LivingExpenses] = Sum(year, kLivingExpenses);
    year[Line::DeductiblePayments] = Sum(year, kDeductiblePayments);
    year[Line::TotalTaxesPaid] = Sum(year, kTaxes);
    year[salesTaxIsTax ? Line::TotalTaxesPaid : Line::DeductiblePayments] += year[Line::SalesTax];
    year[Line::TotalCashOutflow] = year[Line::LivingExpenses] + year[Line::DeductiblePayments] +
                                   year[Line::TotalTaxesPaid] + Sum(year, kOtherOutflow);
    year[Line::EndingCashBalance] = year[Line::TotalCashAvailable] - year[Line::TotalCashOutflow];
    year[Line::CashBalance] = year[Line::EndingCashBalance];
}

}  // namespace zintra
