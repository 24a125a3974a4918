#include "core/asset_format.h"

#include "platform/text_items.h"

namespace zintra {

AssetFormat ReadAssetFormat(std::string_view content) {
    ItemReader items(content);
    AssetFormat strings;
    for (std::size_t category = 0; category < 7; ++category) {
        for (int unused = 0; unused < 3; ++unused) items.Item();
        strings[category] = items.Item();
    }
    for (std::size_t own = 0; own < 13; ++own) {
        items.Item();  // the label, here and below
        strings[20 + own] = items.Item();
        strings[33 + own] = items.Item();
        strings[7 + own] = items.Item();
    }
    for (std::size_t setting = 46; setting < strings.size(); ++setting) {
        items.Item();
        strings[setting] = items.Item();
    }
    return strings;
}

}  // namespace zintra
