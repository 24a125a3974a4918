#include "tax/states/new_york_city.h"

#include "platform/number.h"

namespace zintra {

namespace {

double Exclusion(double earnings) {
    if (earnings > 30000) return 0;
    if (earnings > 20000) return 1000;
    return earnings > 10000 ? 2000 : 3000;
}

}  // namespace

CityEarningsTax EarningsTaxOfNonresident(const CityEarnings& earnings, const LawTable& rates) {
    const double total = earnings.Wages + earnings.SelfEmployment;
    if (total <= 0) return {};
    const double taxed = total - Exclusion(total);
    const auto tax = [&](double onWages, double onSelfEmployment) {
        const double onAll = earnings.Wages * onWages + earnings.SelfEmployment * onSelfEmployment;
        return NotNegative(RoundHalfUp(onAll * taxed / total));
    };
    return {tax(rates.Amount("wages"), rates.Amount("self_employment")),
            tax(rates.Amount("itemized_wages"), rates.Amount("itemized_self_employment"))};
}

double SchoolTaxCredit(int year, FilingStatus status, bool anyoneIs65, double income) {
    constexpr int kFirstYearOfIncomeLimit = 2009;
    constexpr double kIncomeLimit = 250000;
    if (year < 1998 || (year >= kFirstYearOfIncomeLimit && income > kIncomeLimit)) return 0;
    const bool joint = FilesJointly(status);
    if (year >= 2001 || anyoneIs65) return joint ? 125 : 63;
    if (year == 1998) return 12;
    if (year == 1999) return joint ? 35 : 30;
    return joint ? 85 : 45;
}

}  // namespace zintra
