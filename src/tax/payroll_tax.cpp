/*
 * Works out the payroll tax on wages, the self-employment tax and the deduction for it.
 * PayrollTaxTable supplies the rates of a year, values entered in the plan replace them, and
 * ComputePayrollTaxes does the arithmetic for one person's earnings. PayPayrollTaxes runs this for
 * both spouses, stores the sums in the year and lowers the adjusted gross income; PayrollTaxesOf
 * does it for one person from the plan's lines and changes nothing.
 */
#include "tax/payroll_tax.h"

#include <array>
#include <cmath>

#include "core/tables/social_security_table.h"
#include "platform/number.h"
#include "platform/text_items.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

constexpr int FirstTableYear = 1984;

// From 1990 on the employer's half is left out of the income taxed, and deducted afterwards.
constexpr int FirstYearOfDeduction = 1990;
constexpr double LeastNetEarnings = 400;

// In 2011 and 2012 employees and the self-employed paid 2 percent less; the deduction went on to
// count the employer's half in full. Schedule SE of the year has the amounts.
struct RateCut {
    double Points = 0;
    double DeductionShare = 0.5;
    double MostAdded = 0;  // to half of the tax
};
RateCut RateCutOf(int year) {
    if (year == 2011) return {2, 0.5751, 1067};
    if (year == 2012) return {2, 0.5751, 1100};
    // The defaults deduct plain half of the tax.
    return {};
}

double DeductionFor(double tax, int year) {
    if (year < FirstYearOfDeduction) return 0;
    const RateCut cut = RateCutOf(year);
    // In 2011 a tax of 10,000 gives 5,751, below the cap of 6,067; for 20,000 the cap of 11,067
    // applies instead of 11,502.
    return SmallerOf(tax * cut.DeductionShare, tax / 2 + cut.MostAdded);
}

double NetEarnings(double selfEmployment, const PayrollTaxRates& rates, int year) {
    // A loss counts as 0 and lowers no tax.
    double net = NotNegative(selfEmployment);
    if (year >= FirstYearOfDeduction) {
        // The points of the cut are added back so that the employer's half is left out in full: a
        // rate of 13.3 with 2 points leaves 92.35% of the earnings.
        net *= 1 - (rates.SelfEmployedRate + RateCutOf(year).Points) / 2 / 100;
    }
    // The minimum is tested after the reduction: at 92.35%, earnings of 430 come to 397 and are
    // free of tax.
    return net < LeastNetEarnings ? 0 : net;
}

// Contributions to cafeteria plans, which no payroll tax is paid on.
std::array<double, PersonCount> CafeteriaContributions(Plan& plan, int yearIndex) {
    constexpr double CafeteriaPlan = 3;
    std::array<double, PersonCount> contributions{};
    for (const int setLine : plan.SetLinesOf(Line::OtherRetirementPlan)) {
        const int dsi = plan.SetLine(setLine).Dsi;
        if (Characteristic(plan, dsi, CharacteristicsField::Kind) != CafeteriaPlan) continue;
        // Index 1 is the spouse; plans of any other owner count for the client.
        const std::size_t person = OwnerOf(plan, dsi) == Person::Spouse;
        contributions[person] +=
            plan.GetSetLineValue(plan.FindSetLine(Line::PreTaxContributions, dsi), yearIndex);
    }
    return contributions;
}

// `valueOn` reads a line of the year.
template <typename ValueOn>
PayrollTaxRates RatesOfYear(int year, const PayrollTaxTable& table, double projectedWageBase,
                            ValueOn valueOn) {
    PayrollTaxRates rates = table.RatesOf(year);
    // Past its end the table repeats its last year, so a projected base takes over there. Within
    // the table the projection is ignored.
    if (year > table.LastYear() && projectedWageBase > 0) rates.WageBase = projectedWageBase;
    // An entered value wins over the table and the projection, so this comes last. 0 means that
    // nothing was entered.
    const auto replace = [&](double& rate, int line) {
        if (valueOn(line) != 0) rate = valueOn(line);
    };
    replace(rates.WageBase, Line::OasdiWageBase);
    replace(rates.MedicareBase, Line::MedicareWageBase);
    replace(rates.MedicareRate, Line::MedicareTaxRate);
    replace(rates.EmployeeRate, Line::EmployeePayrollTaxRate);
    replace(rates.SelfEmployedRate, Line::SelfEmploymentTaxRate);
    return rates;
}

template <typename ValueOn>
PersonalEarnings EarningsOf(Person person, ValueOn valueOn) {
    if (person == Person::Spouse) {
        return {valueOn(Line::SpouseWages) + valueOn(Line::SpouseNoncashPay),
                valueOn(Line::SpouseExemptWages),
                valueOn(Line::SpouseBusinessIncome) + valueOn(Line::SpouseNoncashBusinessIncome)};
    }
    return {valueOn(Line::ClientWages) + valueOn(Line::ClientNoncashPay),
            valueOn(Line::ClientExemptWages),
            valueOn(Line::ClientBusinessIncome) + valueOn(Line::ClientNoncashBusinessIncome)};
}

PersonalEarnings Together(const PersonalEarnings& a, const PersonalEarnings& b) {
    return {a.Wages + b.Wages, a.MedicareOnlyWages + b.MedicareOnlyWages,
            a.SelfEmployment + b.SelfEmployment};
}

}  // namespace

PayrollTaxTable::PayrollTaxTable(std::string_view content) {
    ItemReader items(content);
    // The body runs at least once, so empty content fails at the first year and a finished table
    // always has a year. LastYear and RatesOf rely on that.
    do {
        PayrollTaxRates rates;
        // Each year is five numbers in this order, without the year itself: the position alone
        // tells it, counted from FirstTableYear.
        for (double* value : {&rates.WageBase, &rates.EmployeeRate, &rates.MedicareBase,
                              &rates.MedicareRate, &rates.SelfEmployedRate}) {
            *value = items.AtEnd() ? 0 : items.Number();
            // A number missing at the end was read as 0, so a year cut short is rejected here too.
            if (*value <= 0) {
                const auto year = FirstTableYear + years_.size();
                throw RuntimeError(
                    ErrorNumber::BadFileContent,
                    "The payroll tax table is damaged at year " + std::to_string(year));
            }
        }
        years_.push_back(rates);
    } while (!items.AtEnd());
}

int PayrollTaxTable::LastYear() const {
    return FirstTableYear + static_cast<int>(years_.size()) - 1;
}

const PayrollTaxRates& PayrollTaxTable::RatesOf(int year) const {
    // Years outside the table get its nearest year.
    const int known = MinInt(MaxInt(year, FirstTableYear), LastYear());
    return years_[static_cast<std::size_t>(known - FirstTableYear)];
}

PayrollTaxes ComputePayrollTaxes(const PersonalEarnings& earnings, const PayrollTaxRates& rates,
                                 int year) {
    const double allWages = NotNegative(earnings.Wages + earnings.MedicareOnlyWages);
    // With a wage base of 110,000 and a higher Medicare base, wages of 130,000 pay the employee's
    // rate on 110,000 and the Medicare rate on the other 20,000.
    const double wages = SmallerOf(rates.WageBase, NotNegative(earnings.Wages));
    // Below 0 where the Medicare base ends first: the employee's rate counts both taxes.
    const double medicareOnly = SmallerOf(rates.MedicareBase, allWages) - wages;

    const double net = NetEarnings(earnings.SelfEmployment, rates, year);
    // Wages use up the base first. After wages of 80,000 with a base of 110,000, net earnings of
    // 50,000 pay the full rate on 30,000 and, if the Medicare base has room, twice the employee's
    // Medicare rate on 20,000.
    const double taxedForBoth = SmallerOf(rates.WageBase - wages, net);
    // Below 0 where wages have used up more of the Medicare base than of the other one.
    const double furtherForMedicare =
        SmallerOf(rates.MedicareBase - wages - medicareOnly, net) - taxedForBoth;

    PayrollTaxes taxes;
    taxes.OnWages =
        RoundHalfUp((wages * rates.EmployeeRate + medicareOnly * rates.MedicareRate) / 100);
    taxes.OnSelfEmployment = RoundHalfUp(
        (taxedForBoth * rates.SelfEmployedRate + furtherForMedicare * 2 * rates.MedicareRate) /
        100);
    taxes.NetSelfEmployment = net;
    taxes.Deduction = DeductionFor(taxes.OnSelfEmployment, year);
    // Not capped by the Medicare base, unlike the amounts taxed above.
    taxes.MedicareEarnings = allWages + net;
    return taxes;
}

PayrollTaxes PayrollTaxesOf(const Plan& plan, Person person, int yearIndex,
                            const PayrollTaxTable& table) {
    const auto valueOn = [&](int line) { return plan.GetLineValue(line, yearIndex); };
    const int year = plan.CalendarYear(yearIndex);
    // The exponent is 0 up to the last table year; three years later the base has grown by the
    // factor to the third power.
    const double wageBase =
        table.RatesOf(year).WageBase *
        std::pow(SocialSecurityTable::UsualWageGrowth, NotNegative(year - table.LastYear()));
    const PayrollTaxRates rates = RatesOfYear(year, table, wageBase, valueOn);
    return ComputePayrollTaxes(EarningsOf(person, valueOn), rates, year);
}

double PayPayrollTaxes(YearValues& year, Plan& plan, const PayrollTaxTable& table,
                       double projectedWageBase) {
    // The loop below adds to the first two lines, so they must start at 0. Without a filing status
    // all three stay there.
    year[Line::PayrollTax] = 0;
    year[Line::SelfEmploymentTax] = 0;
    year[Line::SelfEmploymentTaxDeduction] = 0;
    if (year.Status == FilingStatus::None) return 0;

    const auto valueOn = [&year](int line) { return year[line]; };
    const auto cafeteria = CafeteriaContributions(plan, year.YearIndex);
    PersonalEarnings client = EarningsOf(Person::Client, valueOn);
    PersonalEarnings spouse = EarningsOf(Person::Spouse, valueOn);
    // Can go below 0 when contributions exceed wages; ComputePayrollTaxes cuts that off.
    client.Wages -= cafeteria[0];
    spouse.Wages -= cafeteria[1];
    // Only joint filers have a wage base each. Otherwise the earnings of both columns are one
    // taxpayer's and share a single base, and the emptied spouse adds no tax in the loop.
    if (year.Status != FilingStatus::Joint) {
        client = Together(client, spouse);
        spouse = {};
    }

    const PayrollTaxRates rates = RatesOfYear(year.Year, table, projectedWageBase, valueOn);
    double deduction = 0;
    double medicareEarnings = 0;
    for (const PersonalEarnings& earnings : {client, spouse}) {
        const PayrollTaxes taxes = ComputePayrollTaxes(earnings, rates, year.Year);
        year[Line::PayrollTax] += taxes.OnWages;
        year[Line::SelfEmploymentTax] += taxes.OnSelfEmployment;
        deduction += taxes.Deduction;
        medicareEarnings += taxes.MedicareEarnings;
    }
    year[Line::SelfEmploymentTaxDeduction] = RoundHalfUp(deduction);
    // Expects an income from which the deduction hasn't been taken yet; the earlier value of the
    // line isn't given back.
    year[Line::AdjustedGrossIncome] -= year[Line::SelfEmploymentTaxDeduction];
    return medicareEarnings;
}

}  // namespace zintra
