#include "platform/workbook/workbook.h"

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

namespace {

std::string CellAddress(int row, int column) {
    std::string letters;
    for (int rest = column; rest > 0; rest = (rest - 1) / 26) {
        letters.insert(letters.begin(), static_cast<char>('A' + (rest - 1) % 26));
    }
    return letters + std::to_string(row);
}

[[noreturn]] void RefuseAddress(std::string_view address) {
    throw RuntimeError(ErrorNumber::InvalidCall,
                       "\"" + std::string(address) + "\" isn't a range of cells");
}

// One cell such as "B12" or "$B$12"; nothing may follow.
CellRange ReadCell(std::string_view text) {
    int column = 0;
    int row = 0;
    std::size_t at = 0;
    const auto skipDollar = [&] { at += at < text.size() && text[at] == '$'; };
    skipDollar();
    for (; at < text.size() && UpperCase(text[at]) >= 'A' && UpperCase(text[at]) <= 'Z'; ++at) {
        column = column * 26 + UpperCase(text[at]) - 'A' + 1;
        if (column > Sheet::MaxColumn) RefuseAddress(text);
    }
    skipDollar();
    for (; at < text.size() && text[at] >= '0' && text[at] <= '9'; ++at) {
        row = row * 10 + text[at] - '0';
        if (row > Sheet::MaxRow) RefuseAddress(text);
    }
    if (at < text.size() || row == 0 || column == 0) RefuseAddress(text);
    return {row, column, row, column};
}

}  // namespace

const Sheet& Workbook::Active() const {
    if (ActiveSheet < 0 || ActiveSheet >= std::ssize(Sheets)) {
        ThrowOutOfRange("sheet", ActiveSheet, 0, std::ssize(Sheets) - 1);
    }
    return Sheets[static_cast<std::size_t>(ActiveSheet)];
}

std::string AddressOf(const CellRange& range) {
    return CellAddress(range.Row1, range.Column1) + ":" + CellAddress(range.Row2, range.Column2);
}

CellRange RangeOf(std::string_view address) {
    const std::size_t colon = address.find(':');
    const CellRange first = ReadCell(address.substr(0, colon));
    if (colon == std::string_view::npos) return first;
    const CellRange last = ReadCell(address.substr(colon + 1));
    return {std::min(first.Row1, last.Row1), std::min(first.Column1, last.Column1),
            std::max(first.Row1, last.Row1), std::max(first.Column1, last.Column1)};
}

}  // namespace zintra
