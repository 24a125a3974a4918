/*
 * Keeps a grid of cells that grows only as far as something is written, and answers for the rest
 * as if it were empty. Reads go through Find, which gives nullptr for a cell that was never made;
 * writes that may need a new cell go through At, which checks the place first. A cell holds
 * neither string nor format itself: its text is a stretch of the shared texts_, its format a
 * position in the shared formats_. So Empty has to run before a cell takes new contents, and range
 * formatting goes through ChangeFormats and FormatIndex, which reuse equal formats.
 */
#include "platform/workbook/sheet.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

// Cell::Format has 16 bits. With 65535 formats the last position is 65534, so each position fits.
constexpr std::size_t kMaxFormats = std::numeric_limits<std::uint16_t>::max();
// A Double keeps fifteen digits; an account number with more must stay a text.
constexpr int kExactDigits = 15;

// A range wholly outside comes back with its ends crossed: rows 70000 to 70010 become 70000 to
// 65536. Loops over it then run zero times, but code that uses an end directly must test for this.
CellRange Cut(const CellRange& range) {
    return {std::max(range.Row1, 1), std::max(range.Column1, 1),
            std::min(range.Row2, Sheet::MaxRow), std::min(range.Column2, Sheet::MaxColumn)};
}

// Both ends belong to a range, so two ranges that share a single cell meet.
bool Meet(const CellRange& a, const CellRange& b) {
    return a.Row1 <= b.Row2 && b.Row1 <= a.Row2 && a.Column1 <= b.Column2 && b.Column1 <= a.Column2;
}

// "1,234.5", "-.25" and "1E+20" are amounts; "007", "1,23", "2016-17" and "-" are not.
std::optional<double> AmountOf(std::string_view entry) {
    std::string_view text = Trim(entry);
    // Each character is copied at most once, so this limit also keeps `plain` from overflowing.
    if (text.empty() || text.size() > 40) return {};
    char plain[41];
    char* end = plain;
    if (text.front() == '-' || text.front() == '+') {
        // from_chars takes a leading minus but no plus, so a plus is dropped here.
        if (text.front() == '-') *end++ = '-';
        text.remove_prefix(1);
    }
    std::size_t at = 0;
    int digits = 0;
    // For "1,234.5" this is 1, then 5 once the comma is passed, which is just where the whole part
    // ends. "1,23" ends at 4 instead of 5 and stays a text.
    std::size_t group = text.find(',');  // where the next comma must stand
    if (group != std::string_view::npos && (group == 0 || group > 3)) return {};
    for (; at < text.size() && (IsDigit(text[at]) || text[at] == ','); ++at) {
        if (text[at] != ',') {
            // A digit where a comma is due, as the last one in "1,2345".
            if (at == group) return {};
            *end++ = text[at];
            ++digits;
        } else {
            if (at != group) return {};
            group += 4;
        }
    }
    // Also turns down a comma behind the point: in "1.5,3" the comma is at 3, but the whole part
    // ends at 1.
    if (group != std::string_view::npos && group != at) return {};
    // Only digits before the point are counted so far, so "0.5" passes and "007" doesn't.
    if (digits > 1 && text.front() == '0') return {};
    if (at < text.size() && text[at] == '.') {
        *end++ = '.';
        for (++at; at < text.size() && IsDigit(text[at]); ++at) {
            *end++ = text[at];
            ++digits;
        }
    }
    if (digits == 0 || digits > kExactDigits + 5) return {};
    // The exponent needs a sign and something after it: "1E5" and "1E+" fall through to the test
    // for leftovers and stay texts.
    if (at + 2 < text.size() && text[at] == 'E' && (text[at + 1] == '+' || text[at + 1] == '-')) {
        *end++ = 'E';
        *end++ = text[at + 1];
        for (at += 2; at < text.size() && IsDigit(text[at]); ++at) *end++ = text[at];
    }
    if (at < text.size()) return {};
    double value = 0;
    const auto [stop, error] = std::from_chars(plain, end, value);
    // An amount too large for a double, such as "1E+999", is an error here and so remains a text.
    if (stop != end || error != std::errc{}) return {};
    return value;
}

void CheckCell(int row, int column) {
    if (row < 1 || row > Sheet::MaxRow) ThrowOutOfRange("sheet row", row, 1, Sheet::MaxRow);
    if (column < 1 || column > Sheet::MaxColumn) {
        ThrowOutOfRange("sheet column", column, 1, Sheet::MaxColumn);
    }
}

bool IsVisible(const CellFormat& format) {
    return format.Fill.Pattern != Pattern::None || format.Left.Style != LineStyle::None ||
           format.Right.Style != LineStyle::None || format.Top.Style != LineStyle::None ||
           format.Bottom.Style != LineStyle::None;
}

}  // namespace

// Cells

const Sheet::Cell* Sheet::Find(int row, int column) const {
    // The lower bounds are tested before the casts, which would turn 0 or less into a huge index.
    if (row < 1 || column < 1 || row > std::ssize(rows_)) return nullptr;
    const std::vector<Cell>& cells = rows_[static_cast<std::size_t>(row - 1)].Cells;
    return column > std::ssize(cells) ? nullptr : &cells[static_cast<std::size_t>(column - 1)];
}

// Growing rows_ may move all rows, so a reference got earlier doesn't outlive a call with a
// greater row.
Sheet::Row& Sheet::RowAt(int row) {
    CheckCell(row, 1);
    if (row > std::ssize(rows_)) rows_.resize(static_cast<std::size_t>(row));
    return rows_[static_cast<std::size_t>(row - 1)];
}

// Cells made on the way to `column` are empty and have format 0. As with RowAt, a later call that
// grows the grid may end the reference.
Sheet::Cell& Sheet::At(int row, int column) {
    CheckCell(row, column);
    std::vector<Cell>& cells = RowAt(row).Cells;
    const std::size_t count = static_cast<std::size_t>(column);
    // A row filled from left to right below one of twelve cells thus allocates once. Row 1 has
    // none above it.
    if (count > cells.capacity() && row > 1) {
        // Most rows get as long as the one above.
        const std::size_t above = rows_[static_cast<std::size_t>(row - 2)].Cells.size();
        if (count <= above) cells.reserve(above);
    }
    if (count > cells.size()) cells.resize(count);
    return cells[count - 1];
}

// Only for cells of kind Text, since Number lies in the same bytes. The view ends with the next
// change of texts_.
std::string_view Sheet::TextOf(const Cell& cell) const {
    return std::string_view(texts_).substr(cell.Text.Start, cell.Text.Length);
}

CellKind Sheet::KindOf(int row, int column) const {
    const Cell* cell = Find(row, column);
    return cell == nullptr ? CellKind::Empty : cell->Kind;
}

double Sheet::Number(int row, int column) const {
    const Cell* cell = Find(row, column);
    return cell != nullptr && cell->Kind == CellKind::Number ? cell->Number : 0;
}

std::string Sheet::Text(int row, int column) const {
    const Cell* cell = Find(row, column);
    if (cell == nullptr || cell->Kind == CellKind::Empty) return {};
    return cell->Kind == CellKind::Number ? DecimalText(cell->Number) : std::string(TextOf(*cell));
}

FormattedText Sheet::Shown(int row, int column) const {
    const Cell* cell = Find(row, column);
    if (cell == nullptr || cell->Kind == CellKind::Empty) return {};
    const std::string& picture = formats_[cell->Format].NumberFormat;
    return cell->Kind == CellKind::Number ? FormatNumber(cell->Number, picture)
                                          : FormatText(TextOf(*cell), picture);
}

// Takes the contents only; the format stays. The characters remain in texts_ until no cell holds a
// text: with "ab" and "cde", emptying one leaves all five there, emptying the other clears them.
void Sheet::Empty(Cell& cell) {
    if (cell.Kind == CellKind::Text) {
        liveTexts_ -= cell.Text.Length;
        // A grid that is emptied and filled again and again must not grow.
        if (liveTexts_ == 0) texts_.clear();
    }
    cell.Kind = CellKind::Empty;
}

void Sheet::SetNumber(int row, int column, double value) {
    if (!std::isfinite(value)) return SetText(row, column, "#NUM!");
    Cell& cell = At(row, column);
    // Must come before Number is written, which would overwrite the text length that Empty
    // subtracts.
    Empty(cell);
    cell.Number = value;
    cell.Kind = CellKind::Number;
}

void Sheet::SetText(int row, int column, std::string_view text) {
    // Start and Length have 32 bits. The test counts abandoned texts too and comes first, so a
    // failure leaves the cell as it was.
    if (texts_.size() + text.size() > std::numeric_limits<std::uint32_t>::max()) {
        throw RuntimeError(ErrorNumber::Overflow, "The sheet holds too much text");
    }
    Cell& cell = At(row, column);
    Empty(cell);
    if (text.empty()) return;
    // The start is read after Empty, which may have cleared texts_ and so moved its end back to 0.
    cell.Text = {static_cast<std::uint32_t>(texts_.size()),
                 static_cast<std::uint32_t>(text.size())};
    cell.Kind = CellKind::Text;
    texts_ += text;
    liveTexts_ += text.size();
}

void Sheet::SetEntry(int row, int column, std::string_view entry) {
    if (const std::optional<double> amount = AmountOf(entry)) {
        SetNumber(row, column, *amount);
    } else {
        // Stored as it came, with its outer spaces; only the attempt to read an amount trims them.
        SetText(row, column, entry);
    }
}

void Sheet::ClearContents(const CellRange& range) {
    const CellRange cut = Cut(range);
    // Stops at the rows and cells that exist, so clearing a huge range makes none.
    for (int row = cut.Row1; row <= std::min<int>(cut.Row2, std::ssize(rows_)); ++row) {
        std::vector<Cell>& cells = rows_[static_cast<std::size_t>(row - 1)].Cells;
        for (int column = cut.Column1; column <= std::min<int>(cut.Column2, std::ssize(cells));
             ++column) {
            Empty(cells[static_cast<std::size_t>(column - 1)]);
        }
    }
}

void Sheet::LoadTabbedText(std::string_view text, int row, int column) {
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        // The last line may lack its line end. If it has one, nothing is left after it and no
        // further row begins.
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        for (int c = column;; ++c) {
            const std::size_t tab = line.find(TabChar);
            const std::string_view entry = line.substr(0, tab);
            // An empty entry empties a cell that holds something but doesn't make a new one. Cells
            // to the right of the line's last entry are left alone.
            if (!entry.empty() || KindOf(row, c) != CellKind::Empty) SetEntry(row, c, entry);
            if (tab == std::string_view::npos) break;
            line.remove_prefix(tab + 1);
        }
        ++row;
    }
}

// The range isn't cut: cells outside the sheet come out as empty texts, so the result has as many
// rows and columns as were asked for.
std::string Sheet::TabbedText(const CellRange& range) const {
    std::string text;
    for (int row = range.Row1; row <= range.Row2; ++row) {
        for (int column = range.Column1; column <= range.Column2; ++column) {
            if (column > range.Column1) text += TabChar;
            std::string cell = Shown(row, column).Text;
            // A line end within a cell would begin a new row.
            std::replace_if(
                cell.begin(), cell.end(),
                [](char c) { return c == TabChar || c == '\r' || c == '\n'; }, ' ');
            text += cell;
        }
        text += CrLf;
    }
    return text;
}

// rows_ may end in rows that were emptied or only formatted, so its size is no answer.
int Sheet::LastRow() const {
    for (std::size_t row = rows_.size(); row > 0; --row) {
        for (const Cell& cell : rows_[row - 1].Cells) {
            if (cell.Kind != CellKind::Empty) return static_cast<int>(row);
        }
    }
    return 0;
}

int Sheet::LastColumn() const {
    std::size_t last = 0;
    for (const Row& row : rows_) {
        // Looks only at columns beyond the best so far: with `last` at 5, a row of eight cells is
        // searched from 8 down to 6.
        for (std::size_t column = row.Cells.size(); column > last; --column) {
            if (row.Cells[column - 1].Kind != CellKind::Empty) last = column;
        }
    }
    return static_cast<int>(last);
}

CellRange Sheet::UsedRange() const {
    // Asked once per format, as many cells share one.
    std::vector<char> visible(formats_.size());
    std::transform(formats_.begin(), formats_.end(), visible.begin(), IsVisible);
    // Begins at the first cell even if that is empty. A sheet with nothing to show keeps Row2 and
    // Column2 at 0, which AppendRows relies on.
    CellRange used{1, 1, 0, 0};
    for (std::size_t row = 0; row < rows_.size(); ++row) {
        const std::vector<Cell>& cells = rows_[row].Cells;
        const auto last = std::find_if(cells.rbegin(), cells.rend(), [&](const Cell& cell) {
            return cell.Kind != CellKind::Empty || visible[cell.Format] != 0;
        });
        if (last == cells.rend()) continue;
        used.Row2 = static_cast<int>(row) + 1;
        // The distance from a reverse iterator to rend is the column counted from 1: the first
        // cell gives 1.
        used.Column2 = std::max(used.Column2, static_cast<int>(cells.rend() - last));
    }
    return used;
}

// Formats

std::uint16_t Sheet::FormatIndex(const CellFormat& format) {
    // New formats are made of the latest ones, so look there first.
    const auto found = std::find(formats_.rbegin(), formats_.rend(), format);
    if (found != formats_.rend()) {
        // Turns the reverse place into an index: of four formats, a match on the latest gives 4 -
        // 0 - 1 = 3.
        return static_cast<std::uint16_t>(formats_.rend() - found - 1);
    }
    if (formats_.size() >= kMaxFormats) {
        throw RuntimeError(ErrorNumber::Overflow, "The sheet has too many different formats");
    }
    // Formats are added but not removed, so positions held by cells stay good. References into
    // formats_ may not.
    formats_.push_back(format);
    return static_cast<std::uint16_t>(formats_.size() - 1);
}

// Asks for each format that occurs once, not for each cell.
template <typename Change>
void Sheet::ChangeFormats(const CellRange& range, Change change) {
    const CellRange cut = Cut(range);
    // From a format's old position to its new one, -1 while not asked. Each cell is visited once
    // and so still has an old position, which is why the list needn't grow with formats_.
    std::vector<int> changed(formats_.size(), -1);
    // At would otherwise be called with a last column that may lie before the sheet, and throw.
    if (cut.Column1 > cut.Column2) return;
    for (int row = cut.Row1; row <= cut.Row2; ++row) {
        At(row, cut.Column2);  // makes the row long enough
        for (int column = cut.Column1; column <= cut.Column2; ++column) {
            Cell& cell = At(row, column);
            int& index = changed[cell.Format];
            if (index < 0) {
                // A copy, because cells outside the range may share this format and FormatIndex
                // may move formats_.
                CellFormat format = formats_[cell.Format];
                change(format);
                index = FormatIndex(format);
            }
            cell.Format = static_cast<std::uint16_t>(index);
        }
    }
}

// A cell that was never made has format 0, the default one. The reference holds until a format is
// added.
const CellFormat& Sheet::FormatOf(int row, int column) const {
    const Cell* cell = Find(row, column);
    return formats_[cell == nullptr ? 0 : cell->Format];
}

// Name and size are filled in separately, so a cell may have its own size and still follow the
// default name.
CellFont Sheet::FontOf(int row, int column) const {
    CellFont font = FormatOf(row, column).Font;
    if (font.Name.empty()) font.Name = defaultFont_.Name;
    if (font.Size <= 0) font.Size = defaultFont_.Size;
    return font;
}

void Sheet::SetFormat(const CellRange& range, const CellFormat& format) {
    ChangeFormats(range, [&](CellFormat& old) { old = format; });
}

void Sheet::ChangeFormat(const CellRange& range, const std::function<void(CellFormat&)>& change) {
    ChangeFormats(range, change);
}

// Cells aren't touched: those without a name or size of their own follow at once through FontOf
// and RowHeight.
void Sheet::SetDefaultFont(std::string_view name, double size) {
    defaultFont_.Name = name;
    defaultFont_.Size = size;
}

void Sheet::SetRangeNumberFormat(const CellRange& range, std::string_view picture) {
    ChangeFormats(range, [&](CellFormat& format) { format.NumberFormat = picture; });
}

void Sheet::SetRangeFont(const CellRange& range, const CellFont& font) {
    ChangeFormats(range, [&](CellFormat& format) { format.Font = font; });
}

// Sets all three together. AlignRangeLeft and the like pass only the first, so they also turn
// wrapping off and align to the bottom.
void Sheet::AlignRange(const CellRange& range, Horizontal align, bool wordWrap, Vertical vertical) {
    ChangeFormats(range, [&](CellFormat& format) {
        format.Align = align;
        format.WordWrap = wordWrap;
        format.VerticalAlign = vertical;
    });
}

// Corner cells are changed by two of the calls. An edge outside the sheet gets no line: for a last
// column of 300, Cut leaves columns 300 to 256, which is nothing.
void Sheet::SetRangeOutline(const CellRange& range, const CellBorder& border) {
    SetRangeLeftBorder(range, border);
    SetRangeRightBorder(range, border);
    SetRangeTopBorder(range, border);
    SetRangeBottomBorder(range, border);
}

void Sheet::SetRangeLeftBorder(const CellRange& range, const CellBorder& border) {
    ChangeFormats({range.Row1, range.Column1, range.Row2, range.Column1},
                  [&](CellFormat& format) { format.Left = border; });
}

void Sheet::SetRangeRightBorder(const CellRange& range, const CellBorder& border) {
    ChangeFormats({range.Row1, range.Column2, range.Row2, range.Column2},
                  [&](CellFormat& format) { format.Right = border; });
}

void Sheet::SetRangeTopBorder(const CellRange& range, const CellBorder& border) {
    ChangeFormats({range.Row1, range.Column1, range.Row1, range.Column2},
                  [&](CellFormat& format) { format.Top = border; });
}

void Sheet::SetRangeBottomBorder(const CellRange& range, const CellBorder& border) {
    ChangeFormats({range.Row2, range.Column1, range.Row2, range.Column2},
                  [&](CellFormat& format) { format.Bottom = border; });
}

void Sheet::SetRangePattern(const CellRange& range, const CellFill& fill) {
    ChangeFormats(range, [&](CellFormat& format) { format.Fill = fill; });
}

void Sheet::MergeRange(const CellRange& range) {
    const CellRange cut = Cut(range);
    // Keeps the merged ranges from overlapping each other.
    std::erase_if(merged_, [&](const CellRange& merged) { return Meet(merged, cut); });
    if (cut.Row1 > cut.Row2 || cut.Column1 > cut.Column2) return;
    // The rest of the first row, then all rows below: for B2:D4 that is C2:D2 and B3:D4, so only
    // B2 keeps its contents.
    ClearContents({cut.Row1, cut.Column1 + 1, cut.Row1, cut.Column2});
    ClearContents({cut.Row1 + 1, cut.Column1, cut.Row2, cut.Column2});
    // A single cell isn't recorded, so merging one cell just undoes the merge it was in.
    if (cut.Row1 < cut.Row2 || cut.Column1 < cut.Column2) merged_.push_back(cut);
}

// Columns and rows

void Sheet::SetRangeColWidth(const CellRange& range, int width) {
    // The rows of the range play no part, since a width belongs to the whole column.
    const CellRange cut = Cut(range);
    if (cut.Column2 > std::ssize(columnWidths_)) {
        columnWidths_.resize(static_cast<std::size_t>(cut.Column2), DefaultColumnWidth);
    }
    for (int column = cut.Column1; column <= cut.Column2; ++column) {
        // As wide as files can say.
        columnWidths_[static_cast<std::size_t>(column - 1)] = std::clamp(width, 0, 255 * 256);
    }
}

int Sheet::ColumnWidth(int column) const {
    return column >= 1 && column <= std::ssize(columnWidths_)
               ? columnWidths_[static_cast<std::size_t>(column - 1)]
               : DefaultColumnWidth;
}

void Sheet::SetRowHeight(int row, double points) {
    // 0 stands for a height that follows the fonts, so setting 0 doesn't hide a row; HideRow does.
    RowAt(row).Height = static_cast<float>(std::clamp(points, 0.0, 409.0));
}

void Sheet::SetRowHeightAuto(const CellRange& range) {
    for (int row = std::max(range.Row1, 1); row <= std::min<int>(range.Row2, std::ssize(rows_));
         ++row) {
        rows_[static_cast<std::size_t>(row - 1)].Height = 0;
    }
}

bool Sheet::HasOwnHeight(int row) const {
    return row >= 1 && row <= std::ssize(rows_) &&
           rows_[static_cast<std::size_t>(row - 1)].Height > 0;
}

// A line of text needs a fifth more than its font's size, in steps of a pixel.
double Sheet::RowHeight(int row) const {
    if (IsRowHidden(row)) return 0;
    if (HasOwnHeight(row)) return rows_[static_cast<std::size_t>(row - 1)].Height;
    // The least height, so a row without contents is still one line high.
    double points = defaultFont_.Size;
    // Ends at the first column past the row's cells, where Find gives nullptr.
    for (int column = 1; const Cell* cell = Find(row, column); ++column) {
        if (cell->Kind == CellKind::Empty) continue;
        const CellFormat& format = formats_[cell->Format];
        const double size = format.Font.Size > 0 ? format.Font.Size : defaultFont_.Size;
        points = std::max(points, size * (format.WordWrap ? WrappedLines(row, column) : 1));
    }
    constexpr double kPixel = 0.75;
    // Size 10 gives 12.6 points or 16.8 pixels, rounded up to 17, which is 12.75 points. The tiny
    // subtraction keeps a whole number of pixels, as the 20 of size 12, from gaining one through
    // rounding errors.
    return std::ceil((points * 1.2 + 0.6) / kPixel - 1e-9) * kPixel;
}

// How many lines a text takes within its column, by the number of its characters.
int Sheet::WrappedLines(int row, int column) const {
    const double size = FontOf(row, column).Size;
    // Widths count characters of the default font, so a larger font fits fewer: 2340 / 256 is
    // 9.14, and at size 20 against a default of 10 it is 4.57, so ten characters take three lines.
    // The lower limit of 1 avoids dividing by 0 in a hidden column.
    const double perLine =
        std::max(1.0, ColumnWidth(column) / 256.0 * defaultFont_.Size / std::max(size, 1.0));
    int lines = 0;
    for (const std::string& part : Split(Shown(row, column).Text, '\n')) {
        lines +=
            std::max(1, static_cast<int>(std::ceil(static_cast<double>(part.size()) / perLine)));
    }
    return lines;
}

void Sheet::HideRow(int row, bool hidden) {
    RowAt(row).Hidden = hidden;
}

bool Sheet::IsRowHidden(int row) const {
    return row >= 1 && row <= std::ssize(rows_) && rows_[static_cast<std::size_t>(row - 1)].Hidden;
}

void Sheet::AddRowPageBreak(int row) {
    // Row 1 begins a page anyway; rows outside the sheet are ignored, not raised as errors.
    if (row <= 1 || row > MaxRow) return;
    // The search needs the list in order, and inserting at its result keeps it so: 20 goes between
    // 10 and 30, a second 30 is dropped.
    const auto place = std::lower_bound(pageBreaks_.begin(), pageBreaks_.end(), row);
    if (place == pageBreaks_.end() || *place != row) pageBreaks_.insert(place, row);
}

int Sheet::CellCount(int row) const {
    return row >= 1 && row <= RowCount()
               ? static_cast<int>(rows_[static_cast<std::size_t>(row - 1)].Cells.size())
               : 0;
}

// A position in formats_, not a number picture. It means something only together with this sheet's
// Formats.
int Sheet::FormatNumberOf(int row, int column) const {
    const Cell* cell = Find(row, column);
    return cell == nullptr ? 0 : cell->Format;
}

void Sheet::UseFormat(int row, int column, int format) {
    // Tested before At, so a bad position makes no cell, and the cast below loses nothing.
    if (format < 0 || format >= std::ssize(formats_)) {
        ThrowOutOfRange("cell format", format, 0, std::ssize(formats_) - 1);
    }
    At(row, column).Format = static_cast<std::uint16_t>(format);
}

}  // namespace zintra
