// Social Security and Medicare taxes on wages and on self-employment income.
#pragma once

#include <string_view>
#include <vector>

#include "core/person.h"
#include "core/plan.h"
#include "tax/year_values.h"

namespace zintra {

// Rates in percent.
struct PayrollTaxRates {
    double WageBase = 0;          // most wages taxed for Social Security
    double EmployeeRate = 0;      // both taxes, up to the wage base
    double MedicareBase = 0;      // most wages taxed for Medicare
    double MedicareRate = 0;      // above the wage base
    double SelfEmployedRate = 0;  // both taxes, up to the wage base
};

inline constexpr const char* PayrollTaxFile = "KTTXTB91.QVN";  // holds the table

class PayrollTaxTable {
  public:
    // Content of the shipped table, one line a year. Raises BadFileContent.
    explicit PayrollTaxTable(std::string_view content);

    int LastYear() const;
    const PayrollTaxRates& RatesOf(int year) const;  // years outside take the nearest one

  private:
    std::vector<PayrollTaxRates> years_;
};

struct PersonalEarnings {
    double Wages = 0;
    double MedicareOnlyWages = 0;  // exempt from Social Security tax
    double SelfEmployment = 0;
};

struct PayrollTaxes {
    double OnWages = 0;            // the employee's share
    double OnSelfEmployment = 0;   // Schedule SE
    double NetSelfEmployment = 0;  // the earnings that it taxes, without a limit
    double Deduction = 0;          // the employer's half of it, deducted from income from 1990 on
    double MedicareEarnings = 0;   // wages and net earnings from self-employment, without a limit
};

// Taxes of one person: Schedule SE, with the wages counted first.
PayrollTaxes ComputePayrollTaxes(const PersonalEarnings& earnings, const PayrollTaxRates& rates,
                                 int year);

// Those of a person in a year before the plan is projected: retirement plans of the self-employed
// go by the earnings that they leave.
PayrollTaxes PayrollTaxesOf(const Plan& plan, Person person, int yearIndex,
                            const PayrollTaxTable& table);

// Payroll and self-employment tax of the household (lines 443 and 425) and the deduction for half
// of the latter (line 479). Amounts that the planner entered replace those of the table. Returns
// the earnings that Medicare tax counts.
double PayPayrollTaxes(YearValues& year, Plan& plan, const PayrollTaxTable& table,
                       double projectedWageBase);

}  // namespace zintra
