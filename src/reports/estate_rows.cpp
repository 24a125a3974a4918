#include "reports/estate_rows.h"

#include <cstdlib>
#include <string>

#include "core/tables/shipped_file.h"
#include "platform/text_items.h"

namespace zintra {

std::vector<int> ReadEstateRows(std::string_view content) {
    std::vector<int> rows;
    ItemReader items(content);
    for (int place = 0; place < EstateRowCode::Count; ++place) {
        const int code = items.WholeNumber();
        if (code == EstateRowCode::End) break;
        CheckContent(
            code == EstateRowCode::EmptyLine || std::abs(code) <= EstateRowCode::LastFigure,
            "there is no row " + std::to_string(code));
        rows.push_back(code);
    }
    return rows;
}

}  // namespace zintra
