// What an asset counts as while the planner enters no category and no risk class for it.
#pragma once

#include <array>
#include <string_view>

#include "core/line.h"

namespace zintra {

class Plan;

struct AssetClass {
    int Category = 0;  // 1 to 7, see Line::CashAndEquivalents and the lines behind it
    int Risk = 0;      // 1 safe to 5 extremely high
};

// Set types that have a balance among the assets, cash included.
constexpr bool IsAssetType(int setType) {
    return setType >= Line::BeginningCash && setType <= Line::Annuities;
}

class UsualAssetClasses {
  public:
    // From the dictionary SCRIPT.QVN. Raises BadFileContent.
    explicit UsualAssetClasses(std::string_view dictionary);

    AssetClass Of(int setType) const {
        if (!IsAssetType(setType)) return {};
        return classes_[static_cast<std::size_t>(setType - Line::BeginningCash)];
    }

    static constexpr int DictionarySection = 138;

  private:
    std::array<AssetClass, Line::Annuities - Line::BeginningCash + 1> classes_;
};

// Of one data set: single bonds count as the kind of bond that they are.
AssetClass UsualClassOf(const Plan& plan, int setType, int dsi);

}  // namespace zintra
