#include "tax/itemized_deductions.h"

#include "platform/number.h"
#include "tax/indexing.h"
#include "tax/medical_deduction.h"

namespace zintra {

namespace {

double Income(const YearValues& year) {
    return NotNegative(year[Line::AdjustedGrossIncome]);
}

double InvestmentInterest(const YearValues& year) {
    return year[Line::InvestmentInterestCash] + year[Line::InvestmentInterestNoncash] -
           year[Line::InvestmentInterestDisallowedA] + year[Line::InvestmentInterestCarryoverA];
}

void DeductCharity(YearValues& year) {
    const CharityGroups gifts{year[Line::Charity50Cash] + year[Line::Charity50Property] +
                                  year.Prior(Line::Charity50Carryover),
                              year[Line::Charity30Cash] + year[Line::Charity30Property] +
                                  year.Prior(Line::Charity30Carryover),
                              year[Line::Charity20Property] + year.Prior(Line::Charity20Carryover)};
    const CharityDeduction charity = LimitCharity(gifts, Income(year));
    year[Line::Charity50Deducted] = charity.Deducted[0];
    year[Line::Charity30Deducted] = charity.Deducted[1];
    year[Line::Charity20Deducted] = charity.Deducted[2];
    year[Line::Charity50Carryover] = charity.CarriedForward[0];
    year[Line::Charity30Carryover] = charity.CarriedForward[1];
    year[Line::Charity20Carryover] = charity.CarriedForward[2];
    year[Line::CharityDeducted] = RoundHalfUp(charity.Total());
    year[Line::CharityDisallowed] = gifts[0] + gifts[1] + gifts[2] - year[Line::CharityDeducted];
}

void DeductCasualtyLoss(YearValues& year) {
    const double loss = year[Line::EnteredCasualtyLoss];
    year[Line::CasualtyLoss] = NotNegative(loss - 0.1 * Income(year));
    year[Line::CasualtyDisallowed] = loss - year[Line::CasualtyLoss];
}

void DeductInterest(YearValues& year) {
    year[Line::InterestDeduction] = year[Line::HomeMortgageInterest] + InvestmentInterest(year) +
                                    year[Line::PersonalInterest] +
                                    year[Line::InvestmentInterestDeducted];
}

void DeductMiscellaneousExpenses(YearValues& year) {
    const double fees = year[Line::MiscDeductionsCash] + year[Line::MiscDeductionsNoncash];
    if (year.Year < 1987) {
        year[Line::DisallowedMiscDeduction] = 0;
        year[Line::MiscExpenseDeduction] = fees;
        return;
    }
    const double expenses =
        fees + year[Line::ClientBusinessExpense] + year[Line::SpouseBusinessExpense];
    const double disallowed = SmallerOf(expenses, RoundHalfUp(0.02 * Income(year)));
    year[Line::DisallowedMiscDeduction] = disallowed;
    year[Line::MiscExpenseDeduction] = expenses - disallowed;
}

double MovingExpenses(const YearValues& year) {
    return year.Year >= 1987 && year.Year <= 1993 ? year[Line::MovingExpense] : 0;
}

double HighIncomeThreshold(const Plan& plan, int year, FilingStatus status) {
    const double share = status == FilingStatus::MarriedSeparate ? 0.5 : 1;
    const auto indexed = [&](IndexSeries series, double amount, int baseYear) {
        return share * InflateAmount(plan, series, amount, baseYear, year - 1, 50, Rounding::Down);
    };
    if (year < 2013) return indexed(IndexSeries::From1990, 100000, 1990);
    switch (status) {
        case FilingStatus::Joint:
        case FilingStatus::QualifyingWidow:
        case FilingStatus::MarriedSeparate:
            return indexed(IndexSeries::From2012, 300000, 2012);
        case FilingStatus::HeadOfHousehold:
            return indexed(IndexSeries::From2012, 275000, 2012);
        default:
            return indexed(IndexSeries::From2012, 250000, 2012);
    }
}

// The reduction was phased out from 2006 to 2010 and came back in 2013.
double HighIncomeShare(int year) {
    if (year < 1991 || (year >= 2010 && year <= 2012)) return 0;
    if (year == 2006 || year == 2007) return 2.0 / 3;
    if (year == 2008 || year == 2009) return 1.0 / 3;
    return 1;
}

}  // namespace

CharityDeduction LimitCharity(const CharityGroups& gifts, double income) {
    constexpr CharityGroups Shares{0.5, 0.3, 0.2};
    CharityDeduction charity;
    double room = RoundHalfUp(Shares[0] * income);
    for (std::size_t group = 0; group < gifts.size(); ++group) {
        const double limit = SmallerOf(room, RoundHalfUp(Shares[group] * income));
        charity.Deducted[group] = SmallerOf(NotNegative(gifts[group]), limit);
        charity.CarriedForward[group] = gifts[group] - charity.Deducted[group];
        room -= charity.Deducted[group];
    }
    return charity;
}

double HighIncomeReduction(double reducible, double income, const Plan& plan, int year,
                           FilingStatus status) {
    const double share = HighIncomeShare(year);
    if (share == 0) return 0;
    const double excess = NotNegative(income - HighIncomeThreshold(plan, year, status));
    return share * SmallerOf(0.03 * excess, 0.8 * NotNegative(reducible));
}

double TaxableStateTaxRefund(const YearValues& year) {
    const double state = year.Prior(Line::StateTaxOverpaid);
    const double refund = (state > 1 ? state : 0) + year.Prior(Line::LocalTaxOverpaid);
    return refund < 1 ? 0 : refund;
}

void DeductExpenses(YearValues& year, Plan& plan) {
    DeductMedicalExpenses(year, plan);
    DeductCharity(year);
    DeductCasualtyLoss(year);
    DeductInterest(year);
    DeductMiscellaneousExpenses(year);
    year[Line::GrossDeductions] = year[Line::Medical] + year[Line::CharityDeducted] +
                                  year[Line::InterestDeduction] + year[Line::MiscExpenseDeduction] +
                                  year[Line::CasualtyLoss] + year[Line::OtherDeductionsCash] +
                                  year[Line::OtherDeductionsNoncash] + MovingExpenses(year);
}

void DeductTaxes(YearValues& year) {
    const double past = year.Prior(Line::StateTaxDue) + year.Prior(Line::LocalTaxDue);
    year[Line::PastStateTaxPaid] = past < 0.5 ? 0 : past;
    year[Line::TaxableStateTaxRefund] = TaxableStateTaxRefund(year);
    const double sales = year.Year < 1987 ? year[Line::SalesTax] : year[Line::SalesTaxDeducted];
    year[Line::TaxDeductions] = sales + year[Line::RealEstateTax] + year[Line::OtherTaxes] +
                                year[Line::StateTaxDeducted] + year[Line::LocalTaxDeducted] +
                                year[Line::PastStateTaxPaid];
    year[Line::GrossDeductions] += year[Line::TaxDeductions];
}

void ChooseDeduction(YearValues& year, const Plan& plan) {
    const double reducible = year[Line::GrossDeductions] - year[Line::Medical] -
                             InvestmentInterest(year) - year[Line::CasualtyLoss];
    year[Line::HighIncomeReduction] =
        HighIncomeReduction(reducible, Income(year), plan, year.Year, year.Status);
    year[Line::GrossDeductions] -= year[Line::HighIncomeReduction];
    const double standard = year[Line::StandardDeduction];
    year[Line::AllowedDeductions] = year.Year < 1987
                                        ? NotNegative(year[Line::GrossDeductions] - standard)
                                        : LargerOf(year[Line::GrossDeductions], standard);
}

}  // namespace zintra
