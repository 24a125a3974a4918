// What a business earns its owner for a retirement plan and for Social Security.
#pragma once

#include <vector>

#include "core/plan.h"
#include "tax/payroll_tax.h"

namespace zintra {

class SelfEmployedEarnings {
  public:
    explicit SelfEmployedEarnings(const Plan& household);  // has to outlive this

    // The income, less half of the tax that is paid on it.
    double Of(Person person, int yearIndex) const;
    // What the tax itself counts, as SIMPLE plans and Social Security do (Internal Revenue Code,
    // sections 408(p)(6)(A) and 1402(a)(12)).
    double Taxed(Person person, int yearIndex) const;

  private:
    const Plan& household_;
    const PayrollTaxTable taxes_;
};

// After what isn't paid in cash, such as depreciation. A loss is below 0.
double BusinessResult(const Plan& plan, Person person, int yearIndex);

// What Social Security counts of somebody's pay, by year index: wages, and of a profit what the tax
// on it counts.
std::vector<double> TaxedEarnings(const Plan& plan, Person person);

}  // namespace zintra
