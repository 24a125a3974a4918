#include "core/own_categories.h"

#include "core/asset_format.h"
#include "core/names.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

OwnAssetCategory OwnCategory(const Plan& plan, int category) {
    const int place = category - AssetCategoryNumber::FirstOwn;
    const auto text = [&](int first) -> const std::string& {
        return plan.PlanStrings.at(static_cast<std::size_t>(first + place));
    };
    OwnAssetCategory own;
    own.Name = Trim(text(PlanString::OwnNames));
    own.IsNamed = !own.Name.empty();
    if (!own.IsNamed) {
        own.Name = Trim(StripLeadingDots(GetLineName(plan, Line::AssetCategory8 + place)));
    }
    const int group = static_cast<int>(LeadingNumber(text(PlanString::OwnGroups).substr(0, 1)));
    if (group >= 2 && group <= 5) own.Group = group;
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
