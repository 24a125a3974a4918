#include "core/tables/asset_class.h"

#include <algorithm>

#include "core/plan.h"
#include "core/station/station.h"
#include "core/tables/shipped_file.h"
#include "platform/bytes.h"
#include "platform/number.h"

namespace zintra {

UsualAssetClasses::UsualAssetClasses(std::string_view dictionary) {
    ReadShippedFile("state and script dictionary (SCRIPT.QVN)", [&] {
        ByteReader file(dictionary);
        file.Seek(4 * (DictionarySection - 1));
        const int position = -file.Int32();
        CheckContent(position > 0, "it has no asset classes");
        file.Seek(static_cast<std::size_t>(position - 1));
        // Two lists that nothing uses any more stand before the classes.
        for (int count = file.Int16(); count > 0; --count) file.Int32();
        for (int count = 2 * file.Int16(); count > 0; --count) file.CountedString();
        file.Int16();
        for (AssetClass& asset : classes_) {
            asset = {file.Int16(), file.Int16()};
            CheckContent(asset.Category >= 1 && asset.Risk >= 0, "it has an unknown asset class");
        }
    });
}

AssetClass UsualClassOf(const Plan& plan, int setType, int dsi) {
    if (setType == Line::SpecificBonds) {
        constexpr int kKind = 6;
        constexpr std::array kKinds{Line::CorporateBonds, Line::GovernmentBonds,
                                    Line::MunicipalBonds, Line::MunicipalBonds};
        const int kind = RoundToInt(plan.GetSetLineValue(plan.FindSetLine(setType, dsi), kKind));
        setType = kKinds[static_cast<std::size_t>(std::clamp(kind, 0, 3))];
    }
    return plan.Station().AssetClasses.Of(setType);
}

}  // namespace zintra
