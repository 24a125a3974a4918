#include "analysis/needs/needs_rules.h"

#include "core/tables/shipped_file.h"
#include "platform/bytes.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

constexpr int kEndOfPairs = 999;
constexpr int kPlacesInCode = 100;  // a code is 100 x row + place
constexpr int kLastCellRow = 2;     // rows of single cells; those behind have a value each year
constexpr int kStoredYearlyRows = 111;

}  // namespace

NeedsRules::NeedsRules(std::string_view cellPairs, std::string_view summaries) {
    ReadShippedFile("list of cells for the capital needs analysis", [&] {
        ItemReader items(cellPairs);
        const auto read = [&] {
            const int code = items.WholeNumber();
            CheckContent(code >= 0 && code < NeedsTable::PlanRows * kPlacesInCode,
                         "there is no cell " + std::to_string(code));
            return code;
        };
        for (int to = read(); to != kEndOfPairs; to = read()) {
            const int from = read();
            pairs_.push_back({to / kPlacesInCode, to % kPlacesInCode, from / kPlacesInCode,
                              from % kPlacesInCode});
        }
        return true;
    });
    ReadShippedFile("list of sums for the capital needs analysis", [&] {
        CheckContent(summaries.size() == 2 * (NeedsTable::PlanRows + kStoredYearlyRows),
                     "it has another length");
        ByteReader bytes(summaries);
        for (int row = 0; row < NeedsTable::PlanRows + NeedsTable::YearlyRows; ++row) {
            const int figure =
                row < NeedsTable::PlanRows ? row : row - NeedsTable::PlanRows + Need::Yearly;
            summaries_[static_cast<std::size_t>(figure)] =
                static_cast<FigureSummary>(bytes.Int16());
        }
        return true;
    });
}

void NeedsRules::FillCells(int computedYears, NeedsTable& table) const {
    for (const CellPair& pair : pairs_) {
        const int count = pair.ToRow <= kLastCellRow ? 1 : computedYears;
        for (int i = 0; i < count; ++i) {
            if (pair.ToPlace + i >= NeedsTable::Places ||
                pair.FromPlace + i >= NeedsTable::Places) {
                break;
            }
            table[pair.ToPlace + i][pair.ToRow] = table[pair.FromPlace + i][pair.FromRow];
        }
    }
}

}  // namespace zintra
