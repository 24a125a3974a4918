#include "core/tables/wage_base.h"

#include "platform/number.h"

namespace zintra {

double NextWageBase(double before, double wageGrowth) {
    return LargerOf(before, RoundHalfUp(before * wageGrowth / 300) * 300);
}

double UsualWageBase(const SocialSecurityTable& table, int year) {
    constexpr double kUsual = SocialSecurityTable::UsualWageGrowth;
    const int last = table.LastYearOfWages();
    const auto growthOf = [&](int of) {
        const double wage = table.WagesOf(of).AverageWage;
        return wage > 0 ? wage / table.WagesOf(of - 1).AverageWage : kUsual;
    };
    double base = table.WagesOf(MinInt(year, last)).WageBase;
    for (int later = last + 1; later <= year; ++later) {
        base = NextWageBase(base, growthOf(later - 2));
    }
    return base;
}

}  // namespace zintra
