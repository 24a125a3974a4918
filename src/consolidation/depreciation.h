// Tax depreciation of one asset, year by year, and what its sale brings.
#pragma once

#include <span>
#include <vector>

#include "core/tables/depreciation_tables.h"

namespace zintra {

// From when to when an asset is in service, counted in years from the start of its first one. The
// convention of its method decides which part of a month, quarter or year counts.
struct ServiceTime {
    double Start = 0;
    double End = 1e9;  // beyond any plan while the asset is kept
};

// Depreciation of each year of service in whole amounts. The year of a sale gets the part that the
// asset was in service; without a sale the last year takes what is left of the cost.
std::vector<double> DepreciationSchedule(double cost, const RecoveryRule& rule,
                                         const ServiceTime& service,
                                         const DepreciationTables& tables);

// Percent of the cost by year of service where nothing is published: declining balance, then
// straight line as soon as that gives more.
std::vector<double> BuildDecliningBalanceTable(const RecoveryRule& rule, double firstYearShare);

// Methods for assets from before 1987 have the lowest codes.
inline constexpr int LastMethodBeforeReform = 11;

enum class DepreciationElection { None, StraightLine, AlternativeSystem };

// Year indexes of the item that describes an asset.
namespace AssetField {
inline constexpr int Cost = 0;
inline constexpr int Method = 1;
inline constexpr int Election = 2;
inline constexpr int SpecialConvention = 3;
inline constexpr int RecoveryPeriod = 4;
inline constexpr int ServiceYear = 5;
inline constexpr int ServiceMonth = 6;
inline constexpr int SaleYear = 7;
inline constexpr int SaleMonth = 8;
inline constexpr int SalePrice = 9;
}  // namespace AssetField

// Who inherits a part of an asset has it at its value of that day, and nothing was deducted yet.
struct InheritedPart {
    int Year = 0;  // calendar year, from its start on
    double Part = 0;
    double Value = 0;  // of the whole asset
};
double CostToHeirs(double cost, const std::vector<InheritedPart>& parts);

// Of all that is sold, land included: the yearly amounts from index 1 on are added up to the year
// of the sale. A sale that is put off or brought forward has the same cost, typed again or not.
double CostOfSale(std::span<const double> entered, int saleYearIndex);

struct DepreciableAsset {
    double Cost = 0;
    int Method = 0;  // 1 to 21, the codes of the input form; 0 for land and other assets that last
    DepreciationElection Election = DepreciationElection::None;
    bool SpecialConvention = false;  // mid-quarter, or the other convention of an older method
    double RecoveryPeriod = 0;       // of the elected system, in years; 0 takes the method's
    int ServiceYear = 0;
    int ServiceMonth = 1;
    int SaleYear = 0;  // 0 while the asset is kept
    int SaleMonth = 1;
    double SalePrice = 0;
    double BasisSold = 0;  // cost of all that is sold, land included
    std::vector<InheritedPart> Inherited;

    // A sale before the asset was in service is an entry to be mended, not a sale.
    bool IsSold() const {
        return SaleYear > ServiceYear || (SaleYear == ServiceYear && SaleMonth >= ServiceMonth);
    }
};

struct AssetDepreciation {
    std::vector<double> Regular;      // by year of service
    std::vector<double> MinimumTax;   // as the alternative minimum tax counts it
    double Recapture = 0;             // part of the gain that is taxed as income
    double Gain = 0;                  // the rest of it, or the loss
    double GainFromDepreciation = 0;  // part of that rest, taxed at a rate of its own
    // The same two for the alternative minimum tax.
    double GainAmt = 0;
    double GainFromDepreciationAmt = 0;
};

// Raises InvalidCall for a recovery period that no law knows.
AssetDepreciation ComputeAssetDepreciation(const DepreciableAsset& asset,
                                           const DepreciationTables& tables);

}  // namespace zintra
