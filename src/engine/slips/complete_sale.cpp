#include <algorithm>

#include "consolidation/depreciation.h"
#include "core/entry_amount.h"
#include "core/names.h"
#include "engine/slips/property_lines.h"
#include "engine/slips/rules.h"

namespace zintra {

namespace {

constexpr int kAsset = Line::DepreciableAsset;

// Of a building it has its year beside it. Among the amounts that a firm pays it is known by the
// gain.
double PriceIn(const Plan& plan, const EnteredSet& property, const PropertyLines& kind, int year) {
    if (kind.Price == kAsset) {
        const int sold = RoundToInt(property(kAsset, AssetField::SaleYear));
        return sold == plan.CalendarYear(year) ? property(kAsset, AssetField::SalePrice) : 0;
    }
    const bool isSale = property(kind.Value, year - 1) > 0 &&
                        property.IsEnteredAnew(kind.Gain, year) && property(kind.Gain, year) > 0 &&
                        property.IsEnteredAnew(kind.Price, year);
    return isSale ? property(kind.Price, year) : 0;
}

// 0 when it is kept, or sold in part.
int YearOfSale(const Plan& plan, const EnteredSet& property, const PropertyLines& kind) {
    constexpr double kWhole = 0.8;  // of its value, after costs
    for (int year = 1; year <= plan.PlanYears(); ++year) {
        const double price = PriceIn(plan, property, kind, year);
        const bool isWhole = price > 0 && price >= kWhole * property(kind.Value, year - 1);
        if (isWhole || IsGoneFrom(property, kind.Value, year)) return year;
    }
    return 0;
}

// What was entered around the sale, also 0, here or in a set of its own. What comes every year
// isn't meant, nor what is far from the value that is looked for.
std::optional<double> EnteredFor(const Plan& plan, const EnteredSet& property, int line, int sold,
                                 double value = 0) {
    constexpr double kLeast = 0.1;
    constexpr double kMost = 1.5;
    std::vector<EnteredSet> sets = SetsOf(plan, line);
    sets.push_back(property);
    std::optional<double> largest;
    for (const EnteredSet& set : sets) {
        const bool isApart = set.Type() == line;
        for (int year = MaxInt(sold - 1, 1); year <= MinInt(sold + 1, plan.PlanYears()); ++year) {
            if (!set.IsEnteredAnew(line, year)) continue;
            const std::string entry = set.Entry(line, year);
            const double amount = set(line, year);
            const double before = year == 1 && !isApart ? value / 2 : set(line, year - 1);
            const bool isOnce =
                entry.starts_with('$') ||
                (!entry.starts_with('%') && (isApart || year >= sold) && amount >= before);
            const bool fits = amount == 0 || value == 0 ||
                              (amount >= kLeast * value && (!isApart || amount <= kMost * value));
            if (isOnce && fits) largest = LargerOf(largest.value_or(amount), amount);
        }
    }
    return largest;
}

std::optional<double> PriceOf(const Plan& plan, const EnteredSet& property,
                              const PropertyLines& kind, int sold) {
    if (kind.Price == kAsset && property.IsEntered(kAsset, AssetField::SalePrice) &&
        (property(kAsset, AssetField::SaleYear) > 0 ||
         property(kAsset, AssetField::SalePrice) == 0)) {
        return property(kAsset, AssetField::SalePrice);
    }
    for (const int line : {Line::TaxFreeIncome, Line::SaleOfAssets, Line::CashReceived}) {
        const auto price = EnteredFor(plan, property, line, sold, property(kind.Value, sold - 1));
        if (price) return price;
    }
    // Who gives a firm away ends what it pays in the row that would have the price.
    const bool isGiven = property.IsEnteredAnew(Line::CashReceived, sold) &&
                         property.Entry(Line::CashReceived, sold) == "0" &&
                         !EnteredFor(plan, property, kind.Gain, sold);
    return isGiven ? std::optional(0.0) : std::nullopt;
}

// In the property, or in a set of the item's own.
Slip MissingIn(const EnteredSet& property, bool isApart, int line, int row) {
    return {isApart ? line : property.Type(),
            isApart ? Slip::NewSet : property.Dsi(),
            line,
            row,
            property.Title(),
            {}};
}

void AskForPrice(const Plan& plan, const EnteredSet& property, const PropertyLines& kind, int sold,
                 Slips& slips) {
    const double value = property(kind.Value, sold - 1);
    const std::string price = DecimalText(RoundHalfUp(value));
    const bool isApart = kind.Type == Line::Residence;
    AdvisedEntries entries(plan, isApart ? kind.Price : kind.Type);
    int row = sold;
    if (kind.Price == kAsset) {
        const double entered = property(kAsset, AssetField::SalePrice);
        row = AssetField::SalePrice;
        entries.Add(kAsset, row, entered > 0 ? DecimalText(entered) : price);
        entries.Add(kAsset, AssetField::SaleYear, std::to_string(plan.CalendarYear(sold)));
    } else {
        entries.Add(kind.Price, row, "$" + price);
    }
    slips.Add(MissingIn(property, isApart, kind.Price, row),
              "This item of # is gone from # on, and nobody receives money for it. Under # enter "
              "the price, such as #, or # when it brought nothing.",
              value, plan.CalendarYear(sold), GetLineName(plan, kind.Price), entries,
              std::string(kind.Price == kAsset ? "0" : "$0"));
}

// A building's gain is computed from what it has cost.
void CheckCost(const Plan& plan, const EnteredSet& property, Slips& slips) {
    const int sold = RoundToInt(property(kAsset, AssetField::SaleYear)) - plan.FirstPlanYear() + 1;
    const double price = property(kAsset, AssetField::SalePrice);
    if (price <= 0 || sold < 1 || sold > plan.PlanYears() || property.Type() == Line::Business ||
        property.HasEntries(Line::BasisAtSale)) {
        return;
    }
    if (!property.IsEntered(kAsset, AssetField::Cost)) {
        slips.Add(property, kAsset, AssetField::Cost,
                  "The whole price of # is taxed as a gain. Enter what the building cost, the year "
                  "in which it was first let, and under Basis at Sale what building and land cost "
                  "together, with a dollar sign.",
                  price);
    } else if (property(kAsset, AssetField::Cost) > 0) {
        slips.Add(property, Line::BasisAtSale, sold,
                  "The gain is counted from the # that the building cost. Enter what building and "
                  "land cost together, with a dollar sign, or 0 when there is no land.",
                  property(kAsset, AssetField::Cost));
    }
}

void CheckGain(const Plan& plan, const EnteredSet& property, const PropertyLines& kind, int sold,
               Slips& slips) {
    if (kind.Gain != Line::LongTermGain || EnteredFor(plan, property, kind.Gain, sold)) return;
    const bool isApart = kind.Type == Line::SoleProprietorship;
    slips.Add(MissingIn(property, isApart, kind.Gain, sold),
              "It is sold in #, and no gain is taxed. Enter it here with a dollar sign, or 0.",
              plan.CalendarYear(sold));
}

// The year of the sale has the price in place of what a firm pays else. What a rental home brings
// ends with its sale by itself, once that is entered.
void CheckWhatGoesOn(const Plan& plan, const EnteredSet& property, int sold, Slips& slips) {
    const bool isAsked = slips.TellOf(property) || property(kAsset, AssetField::SaleYear) > 0;
    if (property.Type() == Line::RentalHome && isAsked) return;
    AdvisedEntries entries(plan, property.Type());
    for (const int line : kYearlyOfProperty) {
        // Else it can be computed from others.
        if (!property.HasEntries(line) || !property.GoesOn(line, sold + 1)) continue;
        const bool hasEnded = line != Line::CashReceived &&
                              property.HasEntries(Line::CashReceived) &&
                              !property.IsEnteredAnew(line, sold);
        entries.Add(line, hasEnded ? sold : sold + 1, "0");
    }
    if (entries.All().empty()) return;
    const auto& [line, row, entry] = entries.All().front();
    slips.Add(property, line, row,
              "It is gone from # on, but what it brings or costs goes on. Enter #.",
              plan.CalendarYear(sold), entries);
}

void CheckSale(const Plan& plan, const EnteredSet& property, const PropertyLines& kind,
               Slips& slips) {
    constexpr double kMuch = 0.25;    // of a home's value, beside what others are worth
    constexpr double kSmall = 50000;  // a firm that is worth less is given up rather than sold
    if (kind.Price == kAsset) CheckCost(plan, property, slips);
    const int sold = YearOfSale(plan, property, kind);
    if (sold == 0) return;
    if (property(kind.Value, sold) > 0) {
        slips.Add(property, kind.Value, sold,
                  "It is sold in #, but still has a value at the end of that year. Enter #.",
                  plan.CalendarYear(sold), property.Advise(kind.Value, sold, "0"));
    }
    const double value = property(kind.Value, sold - 1);
    const bool isHome = std::ranges::find(kHomes, kind.Type, &PropertyLines::Type) != kHomes.end();
    const std::optional<double> price = PriceOf(plan, property, kind, sold);
    if (price && *price > 0) {
        CheckGain(plan, property, kind, sold, slips);
    } else if (!price && (isHome ? HomesTradedIn(plan, sold).Lost() > kMuch * value
                                 : value >= kSmall || kind.Price == kAsset)) {
        AskForPrice(plan, property, kind, sold, slips);
    }
    CheckWhatGoesOn(plan, property, sold, slips);
}

}  // namespace

// Typed: a part of what a sale takes. The value ends, the price is received, the gain is taxed, and
// what came every year ends.
void CheckSales(const Plan& plan, Slips& slips) {
    for (const PropertyLines& kind : kProperties) {
        for (const EnteredSet& property : SetsOf(plan, kind.Type)) {
            CheckSale(plan, property, kind, slips);
        }
    }
}

}  // namespace zintra
