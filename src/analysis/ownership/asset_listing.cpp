#include "analysis/ownership/asset_listing.h"

#include "core/own_categories.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kBuiltInCategories = 7;

ListedCategory* Find(std::vector<ListedCategory>& categories, int number) {
    for (ListedCategory& category : categories) {
        if (category.Number == number) return &category;
    }
    return nullptr;
}

std::vector<ListedCategory> EmptyCategories(const Plan& plan, bool folded) {
    std::vector<ListedCategory> categories;
    for (int number = 1; number <= kBuiltInCategories; ++number) {
        categories.push_back({.Number = number, .Target = TargetOf(plan, number)});
        const std::size_t builtIn = categories.size() - 1;
        for (int own = AssetCategoryNumber::FirstOwn; own <= AssetCategoryNumber::Last; ++own) {
            const OwnAssetCategory category = OwnCategory(plan, own);
            if (category.Group != number) continue;
            if (folded) {
                categories[builtIn].Target += TargetOf(plan, own);
            } else {
                categories.push_back(
                    {.Number = own, .Name = category.Name, .Target = TargetOf(plan, own)});
            }
        }
    }
    return categories;
}

}  // namespace

AssetListing ListAssets(const Plan& plan, int yearIndex, bool folded) {
    AssetListing listing{plan.GetLineValue(Line::TotalAssets, yearIndex),
                         EmptyCategories(plan, folded)};
    const auto add = [&](int line) {
        for (const Holding& holding : HoldingsOn(plan, line, yearIndex)) {
            if (holding.Value == 0) continue;
            int number = holding.Category;
            if (folded && IsOwnCategory(number)) number = OwnCategory(plan, number).Group;
            ListedCategory* category = Find(listing.Categories, number);
            if (category == nullptr) {
                listing.TotalAssets -= holding.Value;
                continue;
            }
            category->Total += holding.Value;
            category->Holdings.push_back(holding);
        }
    };
    add(Line::EndingCashBalance);
    for (int line = Line::BankAccountBalance; line <= Line::AnnuityValue; ++line) add(line);
    return listing;
}

}  // namespace zintra
