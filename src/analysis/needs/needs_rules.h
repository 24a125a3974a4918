// What ships with the analysis beside its pages: cells that are filled from others, and which
// figures are summed up. data/capital-needs/ has the sources.
#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "analysis/needs/figures.h"

namespace zintra {

enum class FigureSummary { None = 0, Total = 1, LastYear = 3 };

class NeedsRules {
  public:
    // KT41.QVN and KT43.QVN. Raises BadFileContent.
    NeedsRules(std::string_view cellPairs, std::string_view summaries);

    void FillCells(int computedYears, NeedsTable& table) const;
    FigureSummary SummaryOf(int figure) const {
        return summaries_[static_cast<std::size_t>(figure)];
    }

  private:
    struct CellPair {
        int ToRow, ToPlace, FromRow, FromPlace;
    };
    std::vector<CellPair> pairs_;
    std::array<FigureSummary, Need::Yearly + NeedsTable::YearlyRows> summaries_{};
};

}  // namespace zintra
