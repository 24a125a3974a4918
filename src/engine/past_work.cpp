#include "engine/past_work.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <tuple>

#include "core/tables/social_security_table.h"
#include "engine/social_security_record.h"
#include "engine/social_security_rules.h"
#include "platform/number.h"

namespace zintra {

// What a working life entitles to, in average wages.
struct PastWork::Entitlement {
    double Counted = 0;       // towards the benefits of retirement
    double CountedEarly = 0;  // towards those of a death or disability right after the past
    int Quarters = 0;         // of coverage at the end of the past
    int InsuredFrom = WorkingLife::Never;
};

PastWork::PastWork(const Plan& plan, const SocialSecurityResults& benefits, Person person,
                   int birthYear, int lastYear)
    : record_(benefits.Record),
      earnings_(PiaColumn::Earnings + static_cast<int>(person)),
      reference_(SocialSecurityEntry(plan, SocialSecurityField::PastEarningsLevel, person) < 0
                     ? PiaColumn::AverageWage
                     : PiaColumn::WageBase),
      birthYear_(birthYear),
      lastYear_(lastYear),
      lastOfPlan_(plan.CalendarYear(plan.PlanYears())) {}

// --- Earnings -----------------------------------------------------------------------------------

double PastWork::Amount(int column, int year) const {
    return record_(column, year - SocialSecurityTable::FirstYear + 1);
}

double PastWork::Earned(int year) const {
    return SmallerOf(NotNegative(Amount(earnings_, year)), Amount(PiaColumn::WageBase, year));
}

int PastWork::FirstYear() const {
    int year = MaxInt(birthYear_, SocialSecurityTable::FirstYear);
    while (year <= lastYear_ && Earned(year) == 0) ++year;
    return year;
}

double PastWork::Indexed(double dollars, int year) const {
    constexpr int kAgeOfLastIndexing = static_cast<int>(EarliestRetirementAge) - 2;
    const int indexedBy =
        MaxInt(MinInt(year, birthYear_ + kAgeOfLastIndexing), SocialSecurityTable::FirstYear);
    return dollars / Amount(PiaColumn::AverageWage, indexedBy);
}

int PastWork::QuartersOf(double earned, int year) const {
    const int wageYear = MaxInt(year - 2, SocialSecurityTable::FirstYear);
    return QuartersOfCoverage(
        year, earned,
        Amount(PiaColumn::AverageWage, wageYear) / Amount(PiaColumn::AverageWage, 1976));
}

// --- What they entitle to -----------------------------------------------------------------------

double PastWork::SumOfBest(std::vector<double> earnings, int fromYear) const {
    const int years = ComputationYears(YearsSince22(birthYear_, fromYear));
    const std::size_t count = std::min(earnings.size(), static_cast<std::size_t>(years));
    const auto end = earnings.begin() + static_cast<std::ptrdiff_t>(count);
    std::ranges::partial_sort(earnings, end, std::greater());
    return std::accumulate(earnings.begin(), end, 0.0);
}

template <typename Past>
PastWork::Entitlement PastWork::EntitlementOf(Past past) const {
    Entitlement entitlement;
    std::vector<double> indexed;
    int quarters = 0;
    for (int year = MaxInt(birthYear_, SocialSecurityTable::FirstYear); year <= lastOfPlan_;
         ++year) {
        const double earned = year <= lastYear_ ? past(year) : Earned(year);
        indexed.push_back(Indexed(earned, year));
        quarters += QuartersOf(earned, year);
        if (year == lastYear_) {
            entitlement.Quarters = MinInt(quarters, MostQuarters);
            entitlement.CountedEarly = SumOfBest(indexed, year + 1);
        }
        if (quarters >= MostQuarters && year >= lastYear_) {
            entitlement.InsuredFrom = MinInt(entitlement.InsuredFrom, year + 1);
        }
    }
    entitlement.Counted =
        SumOfBest(std::move(indexed), birthYear_ + static_cast<int>(EarliestRetirementAge));
    return entitlement;
}

PastWork::Entitlement PastWork::OfLevel(const SteadyWork& steady, int last) const {
    return EntitlementOf([&](int year) {
        const bool works = year >= steady.FirstYear && year <= last;
        return works ? SmallerOf(steady.Level * Amount(reference_, year),
                                 Amount(PiaColumn::WageBase, year))
                     : 0;
    });
}

// --- One level ----------------------------------------------------------------------------------

// The one that adds up to what was earned.
double PastWork::AverageLevel(int first, int last) const {
    double earned = 0;
    double references = 0;
    for (int year = FirstYear(); year <= lastYear_; ++year) earned += Indexed(Earned(year), year);
    for (int year = first; year <= last; ++year) {
        references += Indexed(Amount(reference_, year), year);
    }
    return earned / references;
}

// The nearest one to it with which the benefits of retirement stay as they are.
SteadyWork PastWork::LevelFrom(int first, int last, double counted) const {
    constexpr double kExact = 1e-7;
    const double highest = Amount(PiaColumn::WageBase, last) / Amount(reference_, last);
    const double average = SmallerOf(AverageLevel(first, last), highest);
    const auto excess = [&](double level) {
        return OfLevel({first, level}, last).Counted / counted - 1;
    };
    const double usual = excess(average);
    if (std::abs(usual) < kExact) return {first, average};
    double low = usual > 0 ? 0 : average;
    double high = usual > 0 ? average : highest;
    while (high - low > kExact) {
        const double middle = (low + high) / 2;
        (excess(middle) > 0 ? high : low) = middle;
    }
    return {first, high};
}

// Many first years have such a level. The one counts that also entitles to benefits from the same
// year on, and comes nearest to what a death or disability would pay now.
SteadyWork PastWork::AsSteadyWork(int first, int last) const {
    constexpr double kWorthAYear = 0.001;  // or the first year stays
    // The years that the work has gone on after `last` stand before the others.
    first = MaxInt(first - (lastYear_ - last), SocialSecurityTable::FirstYear);
    const Entitlement actual = EntitlementOf([&](int year) { return Earned(year); });
    const auto differenceOf = [&](const SteadyWork& steady) {
        const Entitlement then = OfLevel(steady, last);
        const bool isTooLow = then.Counted < 0.9999 * actual.Counted;
        return std::tuple(std::abs(then.InsuredFrom - actual.InsuredFrom), isTooLow,
                          std::abs(then.Quarters - actual.Quarters),
                          std::abs(then.CountedEarly / actual.CountedEarly - 1) +
                              kWorthAYear * (steady.FirstYear - first));
    };
    SteadyWork best = LevelFrom(first, last, actual.Counted);
    auto least = differenceOf(best);
    for (int year = first + 1; year <= last; ++year) {
        const SteadyWork next = LevelFrom(year, last, actual.Counted);
        const auto difference = differenceOf(next);
        if (difference >= least) continue;
        best = next;
        least = difference;
    }
    return best;
}

}  // namespace zintra
