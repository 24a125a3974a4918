/*
 * Computes the yearly tax depreciation of an asset for the regular and the minimum tax, and splits
 * the gain of its sale. ComputeAssetDepreciation looks up the method, lets the routine of its
 * asset class turn the elections into one rule for each tax, and derives the time in service from
 * the convention that both share. Each rule then becomes a schedule, from percentages of the
 * tables or, failing those, from built ones. The sale comes last because it needs both schedules:
 * what was deducted lowers the basis and decides how the gain is divided.
 */
#include "consolidation/depreciation.h"

#include <algorithm>

#include "platform/error.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum class AssetClass { EarlyEquipment, EarlyBuilding, Equipment, Building };  // early: before 1987
enum class Convention { WholeYears, HalfYear, MidQuarter, FullMonth, MidMonth };

struct Method {
    AssetClass Class;
    Convention Timing;
    RecoveryRule Rule;
    int FullMonthTable = 0;  // for buildings under the special convention
};
// The code of a method is its place here, counted from 1, so rows can't be moved or inserted. Each
// rule holds the period in years, the rate as a multiple of the straight line, and the number of a
// table.
constexpr Method kMethods[] = {
    {AssetClass::EarlyEquipment, Convention::WholeYears, {3, 3, 1}},      // 1
    {AssetClass::EarlyEquipment, Convention::WholeYears, {5, 3, 2}},      // 2
    {AssetClass::EarlyEquipment, Convention::WholeYears, {10, 3, 3}},     // 3
    {AssetClass::EarlyEquipment, Convention::WholeYears, {15, 3, 4}},     // 4
    {AssetClass::EarlyBuilding, Convention::FullMonth, {15, 1.75, 5}},    // 5
    {AssetClass::EarlyBuilding, Convention::FullMonth, {15, 1.75, 5}},    // 6
    {AssetClass::EarlyBuilding, Convention::FullMonth, {15, 2, 9}, 10},   // 7 low-income housing
    {AssetClass::EarlyBuilding, Convention::MidMonth, {18, 1.75, 7}, 6},  // 8
    {AssetClass::EarlyBuilding, Convention::MidMonth, {18, 1.75, 7}, 6},  // 9
    {AssetClass::EarlyBuilding, Convention::MidMonth, {19, 1.75, 8}},     // 10
    {AssetClass::EarlyBuilding, Convention::MidMonth, {19, 1.75, 8}},     // 11
    {AssetClass::Equipment, Convention::HalfYear, {3, 2, 31}},            // 12
    {AssetClass::Equipment, Convention::HalfYear, {5, 2, 31}},            // 13
    {AssetClass::Equipment, Convention::HalfYear, {7, 2, 31}},            // 14
    {AssetClass::Equipment, Convention::HalfYear, {10, 2, 31}},           // 15
    {AssetClass::Equipment, Convention::HalfYear, {15, 1.5, 31}},         // 16
    {AssetClass::Equipment, Convention::HalfYear, {20, 1.5, 31}},         // 17
    {AssetClass::Building, Convention::MidMonth, {27.5, 1, 36}},          // 18 residential rental
    {AssetClass::Building, Convention::MidMonth, {31.5, 1, 37}},          // 19 to May 1993
    {AssetClass::Building, Convention::MidMonth, {39, 1, 49}},            // 20
    {AssetClass::Building, Convention::MidMonth, {40, 1, 43}},            // 21
};
constexpr RecoveryRule kAlternativeBuilding{40, 1, 43};

const Method& MethodOf(int code) {
    constexpr int Highest = static_cast<int>(std::size(kMethods));
    constexpr int Usual = 8;
    // Codes outside the list fall back to method 8. So does 0, but an asset with that code gets no
    // schedule, and its sale therefore has no recapture.
    return kMethods[(code >= 1 && code <= Highest ? code : Usual) - 1];
}

// The same asset as the regular and as the minimum tax see it.
struct Recovery {
    Convention Timing;
    RecoveryRule Regular;
    RecoveryRule MinimumTax;
};

// A period of 0 or less takes the method's own; from 1 to 100 years the entry counts, fractions
// included, and anything else ends the computation with an error.
double ElectedPeriod(const DepreciableAsset& asset, const RecoveryRule& rule) {
    constexpr double LongestPeriod = 100;
    if (asset.RecoveryPeriod <= 0) return rule.Period;
    if (asset.RecoveryPeriod < 1 || asset.RecoveryPeriod > LongestPeriod) {
        throw RuntimeError(ErrorNumber::InvalidCall, "The recovery period of an asset can't be " +
                                                         DecimalText(asset.RecoveryPeriod) +
                                                         " years");
    }
    return asset.RecoveryPeriod;
}

Recovery RecoverEarlyEquipment(const DepreciableAsset& asset, const Method& method) {
    constexpr int StraightLine = 16;
    constexpr int Leased = 29;
    constexpr double kLeasedPeriods[] = {5, 8, 15, 22};
    Recovery recovery{method.Timing, method.Rule, {}};
    if (asset.Election != DepreciationElection::None) {
        recovery.Regular = {ElectedPeriod(asset, method.Rule), 1, StraightLine};
    }
    recovery.MinimumTax = recovery.Regular;
    if (asset.SpecialConvention) {
        // The index stays within the four periods because only methods 1 to 4 are early equipment,
        // and unknown codes become method 8.
        recovery.MinimumTax = {kLeasedPeriods[asset.Method - 1], 1, Leased};
    }
    return recovery;
}

RecoveryRule StraightLineBuilding(double period, Convention timing) {
    struct PublishedTable {
        double Period;
        Convention Timing;
        int Table;
    };
    constexpr PublishedTable kTables[] = {
        {15, Convention::FullMonth, 17}, {18, Convention::FullMonth, 18},
        {35, Convention::FullMonth, 22}, {45, Convention::FullMonth, 26},
        {18, Convention::MidMonth, 19},  {19, Convention::MidMonth, 20},
        {35, Convention::MidMonth, 23},  {45, Convention::MidMonth, 27},
    };
    const auto table = std::ranges::find_if(kTables, [&](const PublishedTable& candidate) {
        return candidate.Period == period && candidate.Timing == timing;
    });
    // Table 0 stands for a pair that the list lacks: 35 years at mid-month finds table 23, 15
    // years at mid-month finds none.
    return {period, 1, table == std::end(kTables) ? 0 : table->Table};
}

Recovery RecoverEarlyBuilding(const DepreciableAsset& asset, const Method& method) {
    Recovery recovery{method.Timing, method.Rule, {}};
    // Only methods 7 to 9 have such a table. The timing must change before the straight line is
    // looked up: method 8 then takes table 18 for the minimum tax instead of 19.
    if (asset.SpecialConvention && method.FullMonthTable != 0) {
        recovery.Timing = Convention::FullMonth;
        recovery.Regular.Table = method.FullMonthTable;
    }
    if (asset.Election == DepreciationElection::None) {
        recovery.MinimumTax = StraightLineBuilding(method.Rule.Period, recovery.Timing);
    } else {
        const double period = ElectedPeriod(asset, method.Rule);
        recovery.MinimumTax = StraightLineBuilding(period, recovery.Timing);
        // With an election both taxes deduct the same, so a sale finds no excess over the straight
        // line to recapture.
        recovery.Regular = recovery.MinimumTax;
    }
    return recovery;
}

// The mid-quarter tables follow those of the half-year convention, one for each quarter.
Recovery RecoverEquipment(const DepreciableAsset& asset, const Method& method) {
    constexpr int StraightLine = 38;
    constexpr int SlowerBalance = 44;
    Recovery recovery{
        method.Timing, method.Rule, {ElectedPeriod(asset, method.Rule), 1.5, SlowerBalance}};
    // Under the plain straight-line election the regular tax keeps the method's period, while the
    // minimum tax uses the entered one. The alternative system uses the entered period for both.
    if (asset.Election != DepreciationElection::None) {
        recovery.MinimumTax = {recovery.MinimumTax.Period, 1, StraightLine};
        recovery.Regular = asset.Election == DepreciationElection::AlternativeSystem
                               ? recovery.MinimumTax
                               : RecoveryRule{method.Rule.Period, 1, StraightLine};
    }
    // This comes after the election because it counts on from whichever table was chosen. Service
    // from August is in quarter (8 - 1) / 3 + 1 = 3, which turns table 31 into 34 and 44 into 47.
    if (asset.SpecialConvention) {
        const int quarter = (asset.ServiceMonth - 1) / 3 + 1;
        recovery.Timing = Convention::MidQuarter;
        recovery.Regular.Table += quarter;
        recovery.MinimumTax.Table += quarter;
    }
    return recovery;
}

// Both taxes deduct buildings alike that were placed in service since 1999.
Recovery RecoverBuilding(const DepreciableAsset& asset, const Method& method) {
    constexpr int FirstYearOfOneSchedule = 1999;
    if (asset.Election != DepreciationElection::None) {
        // The elected system is fixed at 40 years here; an entered recovery period has no effect
        // on these buildings.
        return {method.Timing, kAlternativeBuilding, kAlternativeBuilding};
    }
    const bool same = asset.ServiceYear >= FirstYearOfOneSchedule;
    return {method.Timing, method.Rule, same ? method.Rule : kAlternativeBuilding};
}

Recovery RecoveryOf(const DepreciableAsset& asset, const Method& method) {
    switch (method.Class) {
        case AssetClass::EarlyEquipment:
            return RecoverEarlyEquipment(asset, method);
        case AssetClass::EarlyBuilding:
            return RecoverEarlyBuilding(asset, method);
        case AssetClass::Equipment:
            return RecoverEquipment(asset, method);
        default:
            return RecoverBuilding(asset, method);
    }
}

// The part of a year that lies before the moment at which the convention starts or ends service.
double PartOfYearBefore(int month, Convention convention) {
    // August gives (2 + 0.5) / 4 = 0.625 at mid-quarter, 7 / 12 by full months and 7.5 / 12 =
    // 0.625 at mid-month. The division by 3 must stay one of integers, as it finds the quarter.
    switch (convention) {
        case Convention::MidQuarter:
            return ((month - 1) / 3 + 0.5) / 4;
        case Convention::FullMonth:
            return (month - 1) / 12.0;
        case Convention::MidMonth:
            return (month - 0.5) / 12;
        default:
            return 0.5;
    }
}

ServiceTime ServiceOf(const DepreciableAsset& asset, Convention convention) {
    ServiceTime service{PartOfYearBefore(asset.ServiceMonth, convention)};
    if (!asset.IsSold()) return service;
    // Early equipment gets nothing in the year of its sale.
    const double partOfLastYear =
        convention == Convention::WholeYears ? 0 : PartOfYearBefore(asset.SaleMonth, convention);
    // In service from 2001 and sold in August 2005 at mid-month, the asset ends at 4 + 0.625.
    // Early equipment ends at 4, so its schedule stops before the year of the sale.
    service.End = asset.SaleYear - asset.ServiceYear + partOfLastYear;
    return service;
}

// How much of what a year deducts belongs to the time in service.
double ShareInService(int year, const ServiceTime& service, double period) {
    // The first year is measured from the start of service and the last one to the end of the
    // period, since their amounts cover just that time. Service from 0.625 and a sale at 0.875
    // leave 0.25 / 0.375, two thirds of the first amount.
    const double start = year == 0 ? service.Start : year;
    const double end = SmallerOf(year + 1, service.Start + period);
    if (service.End >= end) return 1;
    return CappedRatio(service.End - start, end - start);
}

// What the owners at the sale have deducted themselves.
double DeductedByOwners(const std::vector<double>& schedule, const DepreciableAsset& asset) {
    double deducted = 0;
    int year = asset.ServiceYear;
    for (const double amount : schedule) {
        double part = 1;
        for (const InheritedPart& inherited : asset.Inherited) {
            // Heirs start without deductions. If half was inherited in 2010, 1,000 deducted in
            // 2009 counts as 500, and amounts from 2010 on count in full. Several deaths multiply.
            if (year < inherited.Year) part *= 1 - inherited.Part;
        }
        deducted += part * amount;
        ++year;
    }
    return deducted;
}

// Equipment gives back all depreciation as income, as far as there is a gain. Buildings give back
// what they had beyond the straight line, which is all that today's methods allow.
double RecapturedDepreciation(AssetClass assetClass, double depreciation, double straightLine,
                              double gain) {
    if (assetClass == AssetClass::Building) return 0;
    // For early buildings the minimum tax schedule serves as the straight line: 600 deducted
    // against 450 leaves 150 to give back. A loss gives back nothing.
    const double excess =
        assetClass == AssetClass::EarlyBuilding ? depreciation - straightLine : depreciation;
    return NotNegative(SmallerOf(excess, gain));
}

// Until then all long-term gains were taxed alike.
constexpr int kFirstYearOfRateForDepreciation = 1997;

void ComputeSale(const DepreciableAsset& asset, AssetClass assetClass, AssetDepreciation& result) {
    const double depreciation = DeductedByOwners(result.Regular, asset);
    const double depreciationAmt = DeductedByOwners(result.MinimumTax, asset);
    // A building that cost 300, with 80 deducted, sells for 350: the gain is 350 - (300 - 80) =
    // 130, of which 80 comes from depreciation.
    const double gain =
        asset.SalePrice - (CostToHeirs(asset.BasisSold, asset.Inherited) - depreciation);
    result.Recapture = RecapturedDepreciation(assetClass, depreciation, depreciationAmt, gain);
    result.Gain = gain - result.Recapture;
    if (asset.SaleYear >= kFirstYearOfRateForDepreciation) {
        result.GainFromDepreciation =
            NotNegative(SmallerOf(result.Gain, depreciation - result.Recapture));
    }
    // Of assets from before 1987 the minimum tax adds the yearly excess, and leaves their basis.
    const bool ownBasis = assetClass == AssetClass::Equipment || assetClass == AssetClass::Building;
    // Fewer deductions leave a higher basis and a smaller gain: with 70 deducted for the minimum
    // tax, the 130 above become 120.
    result.GainAmt = result.Gain + (ownBasis ? depreciationAmt - depreciation : 0);
    // Testing the regular amount carries the limit of 1997 over to the minimum tax.
    result.GainFromDepreciationAmt =
        result.GainFromDepreciation > 0 && assetClass == AssetClass::Building
            ? NotNegative(SmallerOf(result.GainAmt, depreciationAmt))
            : result.GainFromDepreciation;
}

}  // namespace

double CostToHeirs(double cost, const std::vector<InheritedPart>& parts) {
    for (const InheritedPart& inherited : parts) {
        // Each death moves the cost towards the value of its day, so the order counts. From 100,
        // half at 300 gives 200, and another half at 400 then gives 300.
        cost += inherited.Part * (inherited.Value - cost);
    }
    return cost;
}

double CostOfSale(std::span<const double> entered, int saleYearIndex) {
    double first = 0;
    double cost = 0;
    // The search goes on past the sale while no cost was found, for a sale brought forward whose
    // cost still stands in a later year.
    for (int year = 1; year < std::ssize(entered) && (year <= saleYearIndex || cost == 0); ++year) {
        const auto index = static_cast<std::size_t>(year);
        const double amount = entered[index];
        if (first == 0) first = cost = amount;
        // It goes on, or was typed again for another year of the sale.
        if (amount == entered[index - 1] || amount == first || amount == cost) continue;
        // An improvement adds less; else it is the whole cost as it is by then.
        const bool isWhole = year == saleYearIndex && amount > cost / 2;
        // After 200 and an improvement of 30, an entry of 250 in the year of the sale exceeds 115
        // and replaces the 230; one of 50 is added.
        cost = isWhole ? amount : cost + amount;
    }
    return cost;
}

std::vector<double> BuildDecliningBalanceTable(const RecoveryRule& rule, double firstYearShare) {
    std::vector<double> percentages;
    double remaining = 100;
    double left = rule.Period;
    double share = firstYearShare;
    constexpr double Nothing = 1e-9;
    while (left > Nothing) {
        const double part = SmallerOf(share, left);
        // The straight line over the time left takes over once it is higher. Five years at rate 2
        // with half a first year give 20, 32, 19.2, 11.52, 11.52 and 5.76; the last step takes all
        // that remains.
        const double rate = LargerOf(rule.Rate / rule.Period, 1 / left);
        percentages.push_back(SmallerOf(remaining, remaining * rate * part));
        remaining -= percentages.back();
        left -= part;
        share = 1;
    }
    return percentages;
}

std::vector<double> DepreciationSchedule(double cost, const RecoveryRule& rule,
                                         const ServiceTime& service,
                                         const DepreciationTables& tables) {
    // Declared out here because the span below may point into it and must stay valid through the
    // loop.
    std::vector<double> built;
    std::span<const double> percentages = tables.Percentages(rule, 1 - service.Start);
    if (percentages.empty()) {
        built = BuildDecliningBalanceTable(rule, 1 - service.Start);
        percentages = built;
    }
    const int years = static_cast<int>(percentages.size());
    std::vector<double> schedule;
    schedule.reserve(percentages.size());
    double remaining = cost;
    for (int year = 0; year < years && year < service.End; ++year) {
        // The last year of the table takes the remainder, which absorbs the rounding of the years
        // before.
        double amount = remaining;
        if (year + 1 < years) {
            const double percentage = percentages[static_cast<std::size_t>(year)];
            amount = SmallerOf(remaining, RoundHalfUp(percentage * cost / 100));
        }
        const double share = ShareInService(year, service, rule.Period);
        // A share below 1 occurs only in the year of the sale, after which the loop ends; what was
        // not deducted stays in the basis.
        if (share < 1) amount = RoundHalfUp(share * amount);
        schedule.push_back(amount);
        remaining -= amount;
    }
    return schedule;
}

AssetDepreciation ComputeAssetDepreciation(const DepreciableAsset& asset,
                                           const DepreciationTables& tables) {
    AssetDepreciation result;
    const Method& method = MethodOf(asset.Method);
    if (asset.Cost != 0 && asset.Method != 0) {
        const Recovery recovery = RecoveryOf(asset, method);
        const ServiceTime service = ServiceOf(asset, recovery.Timing);
        result.Regular = DepreciationSchedule(asset.Cost, recovery.Regular, service, tables);
        result.MinimumTax = DepreciationSchedule(asset.Cost, recovery.MinimumTax, service, tables);
    }
    // Land has no schedule but can still be sold, so this doesn't depend on the block above.
    if (asset.IsSold()) ComputeSale(asset, method.Class, result);
    // The two taxes may use different periods; zeros fill up the shorter schedule so that one
    // index fits both.
    const std::size_t years = std::max(result.Regular.size(), result.MinimumTax.size());
    result.Regular.resize(years);
    result.MinimumTax.resize(years);
    return result;
}

}  // namespace zintra
