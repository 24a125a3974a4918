#include "tax/itemized_deductions.h"

#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/medical_deduction.h"

namespace zintra {

namespace {

double Income(const YearValues& year) {
    return NotNegative(year[Line::AdjustedGrossIncome]);
}

double SumOf(const GiftCarryover& gifts, std::size_t group) {
    double sum = 0;
    for (const CharityGroups& ofYear : gifts) sum += ofYear[group];
    return sum;
}

// Without a return nothing is deducted, and gifts wait.
void DeductCharity(YearValues& year, TaxRun& run) {
    const CharityGroups ofYear{year[Line::Charity50Cash] + year[Line::Charity50Property],
                               year[Line::Charity30Cash] + year[Line::Charity30Property],
                               year[Line::Charity20Property]};
    CharityGroups gifts = ofYear;
    for (std::size_t group = 0; group < gifts.size(); ++group) {
        gifts[group] += SumOf(run.Gifts, group);
    }
    const CharityDeduction charity =
        LimitCharity(gifts, year.Status == FilingStatus::None ? 0 : Income(year));
    run.NextGifts = GiftsLeft(ofYear, run.Gifts, charity.Deducted);
    year[Line::Charity50Deducted] = charity.Deducted[0];
    year[Line::Charity30Deducted] = charity.Deducted[1];
    year[Line::Charity20Deducted] = charity.Deducted[2];
    year[Line::Charity50Carryover] = SumOf(run.NextGifts, 0);
    year[Line::Charity30Carryover] = SumOf(run.NextGifts, 1);
    year[Line::Charity20Carryover] = SumOf(run.NextGifts, 2);
    year[Line::CharityDeducted] = RoundHalfUp(charity.Total());
    year[Line::CharityDisallowed] = gifts[0] + gifts[1] + gifts[2] - year[Line::CharityDeducted];
}

void DeductCasualtyLoss(YearValues& year) {
    const double loss = year[Line::EnteredCasualtyLoss];
    year[Line::CasualtyLoss] = NotNegative(loss - 0.1 * Income(year));
    year[Line::CasualtyDisallowed] = loss - year[Line::CasualtyLoss];
}

void DeductInterest(YearValues& year) {
    year[Line::InterestDeduction] =
        year[Line::HomeMortgageInterest] + ItemizedInvestmentInterest(year) +
        year[Line::PersonalInterest] + year[Line::InvestmentInterestDeducted];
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

}  // namespace

CharityDeduction LimitCharity(const CharityGroups& gifts, double income) {
    constexpr CharityGroups Shares{0.5, 0.3, 0.2};
    CharityDeduction charity;
    double room = RoundHalfUp(Shares[0] * income);
    for (std::size_t group = 0; group < gifts.size(); ++group) {
        const double limit = SmallerOf(room, RoundHalfUp(Shares[group] * income));
        charity.Deducted[group] = SmallerOf(NotNegative(gifts[group]), limit);
        room -= charity.Deducted[group];
    }
    return charity;
}

GiftCarryover GiftsLeft(const CharityGroups& ofYear, GiftCarryover earlier,
                        CharityGroups deducted) {
    GiftCarryover left{};
    for (std::size_t group = 0; group < ofYear.size(); ++group) {
        const auto takeFrom = [&used = deducted[group]](double& gifts) {
            const double taken = SmallerOf(gifts, used);
            gifts -= taken;
            used -= taken;
        };
        left[0][group] = NotNegative(ofYear[group]);
        takeFrom(left[0][group]);
        for (std::size_t age = earlier.size(); age-- > 0;) takeFrom(earlier[age][group]);
        for (std::size_t age = 1; age < left.size(); ++age)
            left[age][group] = earlier[age - 1][group];
    }
    return left;
}

double HighIncomeReduction(double reducible, double income, double threshold, double shareInForce) {
    const double reduction =
        SmallerOf(0.03 * NotNegative(income - threshold), 0.8 * NotNegative(reducible));
    return shareInForce * reduction;
}

double StateTaxRefund(const YearValues& year) {
    const double state = year.Prior(Line::StateTaxOverpaid);
    return (state > 1 ? state : 0) + year.Prior(Line::LocalTaxOverpaid);
}

double TaxableStateTaxRefund(const YearValues& year) {
    const double deducted = year.Prior(Line::StateTaxDeducted) + year.Prior(Line::LocalTaxDeducted);
    // Until 1986 only what exceeds the standard deduction stands on the line.
    const double standard = year.Year <= 1987 ? 0 : year.Prior(Line::StandardDeduction);
    const double aboveStandard = NotNegative(year.Prior(Line::AllowedDeductions) - standard);
    const double taxable = SmallerOf(StateTaxRefund(year), SmallerOf(deducted, aboveStandard));
    return taxable < 1 ? 0 : taxable;
}

void DeductExpenses(YearValues& year, TaxRun& run) {
    DeductMedicalExpenses(year, run.Household, AnyoneIs65(year, run));
    DeductCharity(year, run);
    DeductCasualtyLoss(year);
    DeductInterest(year);
    DeductMiscellaneousExpenses(year);
    year[Line::GrossDeductions] = year[Line::Medical] + year[Line::CharityDeducted] +
                                  year[Line::InterestDeduction] + year[Line::MiscExpenseDeduction] +
                                  year[Line::CasualtyLoss] + year[Line::OtherDeductionsCash] +
                                  year[Line::OtherDeductionsNoncash] + ItemizedMovingExpense(year);
}

void DeductTaxes(YearValues& year) {
    const double past = year.Prior(Line::StateTaxDue) + year.Prior(Line::LocalTaxDue);
    year[Line::PastStateTaxPaid] = past < 0.5 ? 0 : past;
    const double sales = year.Year < 1987 ? year[Line::SalesTax] : year[Line::SalesTaxDeducted];
    year[Line::TaxDeductions] = sales + year[Line::RealEstateTax] + year[Line::OtherTaxes] +
                                year[Line::StateTaxDeducted] + year[Line::LocalTaxDeducted] +
                                year[Line::PastStateTaxPaid];
    year[Line::GrossDeductions] += year[Line::TaxDeductions];
}

void ChooseDeduction(YearValues& year, const TaxRun& run) {
    const double reducible = year[Line::GrossDeductions] - year[Line::Medical] -
                             ItemizedInvestmentInterest(year) - year[Line::CasualtyLoss];
    year[Line::HighIncomeReduction] = HighIncomeReduction(
        reducible, Income(year), run.Federal.ItemizedPhaseOutFrom, run.Federal.HighIncomeShare);
    year[Line::GrossDeductions] -= year[Line::HighIncomeReduction];
    const double itemized = year[Line::GrossDeductions];
    const double standard = year[Line::StandardDeduction];
    year[Line::AllowedDeductions] = year.Year < 1987 ? NotNegative(itemized - standard)
                                    : run.Deduction == DeductionKind::Standard ? standard
                                    : run.Deduction == DeductionKind::Itemized
                                        ? itemized
                                        : LargerOf(itemized, standard);
}

}  // namespace zintra
