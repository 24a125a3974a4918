#include "core/own_categories.h"

#include "core/asset_format.h"
#include "core/characteristics.h"
#include "core/names.h"
#include "core/tables/asset_class.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

int GroupOf(const Plan& plan, int category) {
    const std::string_view text = plan.PlanStrings.at(
        static_cast<std::size_t>(PlanString::OwnGroups + category - AssetCategoryNumber::FirstOwn));
    const int group = LeadingWhole(text.substr(0, 1));
    return group >= 2 && group <= 5 ? group : 0;
}

}  // namespace

int AssetCategoryOf(const Plan& plan, int setType, int dsi) {
    const int chosen = RoundToInt(Characteristic(plan, dsi, CharacteristicsField::Category));
    const bool isGone =
        IsOwnCategory(chosen) && chosen != AssetCategoryNumber::Last && GroupOf(plan, chosen) == 0;
    return chosen == 0 || isGone ? UsualClassOf(plan, setType, dsi).Category : chosen;
}

OwnAssetCategory OwnCategory(const Plan& plan, int category) {
    const int place = category - AssetCategoryNumber::FirstOwn;
    OwnAssetCategory own;
    own.Name = Trim(plan.PlanStrings.at(static_cast<std::size_t>(PlanString::OwnNames + place)));
    own.IsNamed = !own.Name.empty();
    if (!own.IsNamed) {
        own.Name = Trim(StripLeadingDots(GetLineName(plan, Line::AssetCategory8 + place)));
    }
    own.Group = GroupOf(plan, category);
    return own;
}

std::string ShownLineName(const Plan& plan, int line) {
    const int category = AssetCategoryNumber::FirstOwn + line - Line::AssetCategory8;
    if (IsOwnCategory(category)) return OwnCategory(plan, category).Name;
    return std::string(Trim(StripLeadingDots(GetLineName(plan, line))));
}

double TargetOf(const Plan& plan, int category) {
    return LeadingNumber(plan.PlanStrings.at(static_cast<std::size_t>(category - 1)));
}

}  // namespace zintra
