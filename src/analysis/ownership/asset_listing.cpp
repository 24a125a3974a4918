/*
 * Builds the asset listing in two passes. CategoriesOf first lays out the categories with totals
 * and targets from the plan's own lines; then ListAssets hangs the single holdings under them by
 * number. Because totals and holdings come from different lines and are rounded at different
 * times, the holdings of a category needn't add up to its total.
 */
#include "analysis/ownership/asset_listing.h"

#include "core/own_categories.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kBuiltInCategories = 7;

// The pointer is good only until the vector grows. ListAssets adds holdings through it, but no
// more categories.
ListedCategory* Find(std::vector<ListedCategory>& categories, int number) {
    for (ListedCategory& category : categories) {
        if (category.Number == number) return &category;
    }
    return nullptr;
}

// What the balance sheet counts: it rounds after adding up, and ends with the last death.
double TotalOf(const Plan& plan, int category, int yearIndex) {
    return plan.GetLineValue(Line::CashAndEquivalents + category - 1, yearIndex);
}

std::vector<ListedCategory> CategoriesOf(const Plan& plan, int yearIndex, bool folded) {
    std::vector<ListedCategory> categories;
    for (int number = 1; number <= kBuiltInCategories; ++number) {
        categories.push_back({.Number = number,
                              .Total = TotalOf(plan, number, yearIndex),
                              .Target = TargetOf(plan, number)});
        // An index, unlike a reference, stays valid when push_back moves the elements.
        const std::size_t builtIn = categories.size() - 1;
        for (int own = AssetCategoryNumber::FirstOwn; own <= AssetCategoryNumber::Last; ++own) {
            const OwnAssetCategory category = OwnCategory(plan, own);
            if (category.Group != number) continue;
            const double total = TotalOf(plan, own, yearIndex);
            const double target = TargetOf(plan, own);
            if (folded) {
                categories[builtIn].Total += total;
                categories[builtIn].Target += target;
            } else {
                categories.push_back(
                    {.Number = own, .Name = category.Name, .Total = total, .Target = target});
            }
        }
    }
    return categories;
}

}  // namespace

AssetListing ListAssets(const Plan& plan, int yearIndex, bool folded) {
    AssetListing listing{plan.GetLineValue(Line::TotalAssets, yearIndex),
                         CategoriesOf(plan, yearIndex, folded)};
    for (int own = AssetCategoryNumber::FirstOwn; own <= AssetCategoryNumber::Last; ++own) {
        const bool isListed = OwnCategory(plan, own).Group != 0;
        // Takes off what no category shows.
        if (!isListed) listing.TotalAssets -= TotalOf(plan, own, yearIndex);
    }
    const auto add = [&](int line) {
        for (const Holding& holding : HoldingsOn(plan, line, yearIndex)) {
            int number = holding.Category;
            // An own category without a group becomes 0 here, finds no match and is dropped;
            // unfolded, its own number finds none either.
            if (folded && IsOwnCategory(number)) number = OwnCategory(plan, number).Group;
            ListedCategory* category = Find(listing.Categories, number);
            // The value is already rounded, so a holding of 40 cents is left out too.
            if (category != nullptr && holding.Value != 0) category->Holdings.push_back(holding);
        }
    };
    add(Line::EndingCashBalance);
    for (int line = Line::BankAccountBalance; line <= Line::AnnuityValue; ++line) add(line);
    return listing;
}

}  // namespace zintra
