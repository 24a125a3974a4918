#include "analysis/needs/figures.h"

#include <algorithm>

namespace zintra {

NeedsTable::NeedsTable(const Grid<double>& figures, const Grid<double>& years) {
    for (int place = 0; place < Places; ++place) {
        const auto row = figures_.Row(place);
        std::ranges::copy(figures.Row(place), row.begin());
        std::ranges::copy(years.Row(place), row.begin() + Need::Yearly);
    }
}

Grid<double> NeedsTable::Rows(int firstFigure, int count) const {
    Grid<double> rows(Places, count);
    for (int place = 0; place < Places; ++place) {
        const auto figures = figures_.Row(place).subspan(static_cast<std::size_t>(firstFigure),
                                                         static_cast<std::size_t>(count));
        std::ranges::copy(figures, rows.Row(place).begin());
    }
    return rows;
}

}  // namespace zintra
