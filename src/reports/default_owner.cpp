/*
 * Adds a footnote naming the person to whom assets without an entered owner are attributed,
 * provided that the plan has a spouse and at least one such asset is listed for the year.
 */
#include "reports/default_owner.h"

#include <algorithm>

#include "analysis/ownership/asset_listing.h"
#include "core/characteristics.h"
#include "core/household.h"
#include "core/names.h"

namespace zintra {

void TellDefaultOwner(ReportRun& run, int yearIndex) {
    const Plan& plan = run.Household;
    // Code 0 is an owner left open, so this is the ownership that such items get. If it is shared
    // or a trust, there is no single person to name.
    const Ownership owner = OwnershipOfCode(plan, 0);
    if (!HasSpouse(plan) || owner.IsShared() || owner.IsTrust()) return;
    const OwnerGroup group =
        owner.Earner == Person::Spouse ? OwnerGroup::Spouse : OwnerGroup::Client;
    const auto isOpen = [&](const Holding& holding) {
        return holding.SetLine != 0 && holding.Owner == group &&
               Characteristic(plan, plan.SetLine(holding.SetLine).Dsi,
                              CharacteristicsField::Owner) == 0;
    };
    const AssetListing assets = ListAssets(plan, yearIndex, false);
    if (std::ranges::none_of(assets.Categories, [&](const ListedCategory& category) {
            return std::ranges::any_of(category.Holdings, isOpen);
        })) {
        return;
    }
    const std::string name = FirstNameOf(plan, owner.Earner);
    // Goes in front of the footnotes already there.
    run.Page.Footnotes.insert(run.Page.Footnotes.begin(),
                              "What has no owner in the plan counts as " + name + "'s.");
}

}  // namespace zintra
