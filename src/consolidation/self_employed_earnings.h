// What a business earns its owner for a retirement plan: the income, less half of the tax that is
// paid on it.
#pragma once

#include "core/plan.h"
#include "tax/payroll_tax.h"

namespace zintra {

class SelfEmployedEarnings {
  public:
    explicit SelfEmployedEarnings(const Plan& household);  // has to outlive this

    double Of(Person person, int yearIndex) const;
    // SIMPLE plans count what the tax itself counts (Internal Revenue Code, section 408(p)(6)(A)).
    double ForSimplePlan(Person person, int yearIndex) const;

  private:
    const Plan& household_;
    const PayrollTaxTable taxes_;
};

}  // namespace zintra
