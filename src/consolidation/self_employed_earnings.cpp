/*
 * Adds up what a person's business brings in for a year, cash and noncash lines together, and
 * derives from it the earnings that count elsewhere. The class holds the payroll tax table from
 * its construction on, so one object can answer for many years and both persons. TaxedEarnings
 * puts these figures beside wages, year by year.
 */
#include "consolidation/self_employed_earnings.h"

#include <optional>

#include "core/household.h"
#include "core/station/station.h"
#include "platform/number.h"

namespace zintra {

SelfEmployedEarnings::SelfEmployedEarnings(const Plan& household)
    : household_(household), taxes_(household.Station().Disk.ReadProgramFile(PayrollTaxFile)) {}

double SelfEmployedEarnings::Of(Person person, int yearIndex) const {
    const double income = BusinessResult(household_, person, yearIndex);
    if (income <= 0) return 0;
    return NotNegative(income - PayrollTaxesOf(household_, person, yearIndex, taxes_).Deduction);
}

double SelfEmployedEarnings::Taxed(Person person, int yearIndex) const {
    return PayrollTaxesOf(household_, person, yearIndex, taxes_).NetSelfEmployment;
}

double BusinessResult(const Plan& plan, Person person, int yearIndex) {
    const int noncash = person == Person::Spouse ? Line::SpouseNoncashBusinessIncome
                                                 : Line::ClientNoncashBusinessIncome;
    return plan.GetLineValue(BusinessLine(person), yearIndex) +
           plan.GetLineValue(noncash, yearIndex);
}

std::vector<double> TaxedEarnings(const Plan& plan, Person person) {
    const int noncash = person == Person::Spouse ? Line::SpouseNoncashPay : Line::ClientNoncashPay;
    // Year index 0 stays 0, since the loop begins at 1.
    std::vector<double> earned(static_cast<std::size_t>(plan.LastYearIndex() + 1));
    std::optional<SelfEmployedEarnings> business;  // few have one
    for (int year = 1; year <= plan.PlanYears(); ++year) {
        double& amount = earned[static_cast<std::size_t>(year)];
        amount = plan.GetLineValue(WagesLine(person), year) + plan.GetLineValue(noncash, year);
        // A loss takes nothing off the pay: wages of 50000 beside a result of -20000 still count
        // as 50000.
        if (BusinessResult(plan, person, year) <= 0) continue;
        // Construction reads the tax file, so it waits for the first profit, and later years use
        // the same object.
        if (!business) business.emplace(plan);
        amount += business->Taxed(person, year);
    }
    return earned;
}

}  // namespace zintra
