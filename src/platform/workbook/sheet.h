// One sheet of a workbook: cells, their formats, and how the sheet is shown and printed. A sheet
// holds all that belongs to it, so a copy can be put into another book. Texts are Windows-1252.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/workbook/cell_format.h"
#include "platform/workbook/number_format.h"

namespace zintra {

struct PrintSetup {
    bool Landscape = false;
    double TopMargin = 1;  // inches
    double BottomMargin = 1;
    double LeftMargin = 0.75;
    double RightMargin = 0.75;
    // "&L", "&C" and "&R" begin the left, middle and right part, "&P" is the page, "&N" the number
    // of pages, "&D" the date, "&&" an ampersand.
    std::string Header;
    std::string Footer;
    bool GridLines = false;
    // Rows 1 to this one are printed again at the top of every page; 0 for none.
    int HeadingRows = 0;
    int HeadingColumns = 0;  // the same at the left
    // Shrinks the print to so many pages; 0 leaves the direction free. Both 0: Scale holds.
    int FitPagesWide = 0;
    int FitPagesTall = 0;
    int Scale = 100;    // per cent
    int FirstPage = 1;  // its number
    bool operator==(const PrintSetup&) const = default;
};

// Rows that name the columns of the rows below them, down to `End`.
struct ColumnHeading {
    int First = 0;
    int Last = 0;
    int End = 0;
    bool operator==(const ColumnHeading&) const = default;
};

struct SheetView {
    bool GridLines = true;
    bool Headings = true;  // column letters and row numbers
    int FrozenRows = 0;    // these stay in sight when the sheet is scrolled
    int FrozenColumns = 0;
    bool Hidden = false;  // the whole sheet
    // These stay in sight while the rows that they are about are scrolled. Files don't hold them.
    std::vector<ColumnHeading> ColumnHeadings = {};
    bool operator==(const SheetView&) const = default;
};

enum class CellKind : std::uint8_t { Empty, Number, Text };

class Sheet {
  public:
    static constexpr int MaxRow = 65536;
    static constexpr int MaxColumn = 256;
    static constexpr int DefaultColumnWidth = 2340;  // 1/256 of a character, as all widths

    std::string Name = "Sheet1";
    CellRange Selection;
    PrintSetup Print;
    SheetView View;

    // Cells. Any cell can be read; writing outside the sheet raises SubscriptOutOfRange.
    CellKind KindOf(int row, int column) const;
    double Number(int row, int column) const;                  // 0 for a text
    std::string Text(int row, int column) const;               // a number in its shortest form
    FormattedText Shown(int row, int column) const;            // by the cell's number format
    void SetNumber(int row, int column, double value);         // no number at all becomes "#NUM!"
    void SetText(int row, int column, std::string_view text);  // an empty one empties the cell
    // As a planner types it or a report writes it: what reads as an amount ("1,234.5", "-.25")
    // becomes a number, anything else a text.
    void SetEntry(int row, int column, std::string_view entry);
    void ClearContents(const CellRange& range);

    // Texts with a tab between cells and a line end after each row: report texts, the clipboard.
    void LoadTabbedText(std::string_view text, int row = 1, int column = 1);
    std::string TabbedText(const CellRange& range) const;  // numbers as they are shown

    // The last row and column that hold something; 0 when the sheet is empty.
    int LastRow() const;
    int LastColumn() const;
    // The same for cells that hold something or look like something: what a page must show.
    CellRange UsedRange() const;

    // Formats. Ranges that reach outside the sheet are cut to it.
    const CellFormat& FormatOf(int row, int column) const;
    CellFont FontOf(int row, int column) const;  // with the default font's name and size
    void SetFormat(const CellRange& range, const CellFormat& format);
    // Each cell keeps what `change` leaves alone.
    void ChangeFormat(const CellRange& range, const std::function<void(CellFormat&)>& change);
    void SetDefaultFont(std::string_view name, double size);
    const CellFont& DefaultFont() const { return defaultFont_; }
    void SetRangeNumberFormat(const CellRange& range, std::string_view picture);
    void SetRangeFont(const CellRange& range, const CellFont& font);
    void AlignRange(const CellRange& range, Horizontal align, bool wordWrap = false,
                    Vertical vertical = Vertical::Bottom);
    void AlignRangeLeft(const CellRange& range) { AlignRange(range, Horizontal::Left); }
    void AlignRangeCenter(const CellRange& range) { AlignRange(range, Horizontal::Center); }
    void AlignRangeRight(const CellRange& range) { AlignRange(range, Horizontal::Right); }
    void AlignRangeCenterAcross(const CellRange& range) {
        AlignRange(range, Horizontal::CenterAcross);
    }
    // Lines along the edges of the range as a whole; other lines stay.
    void SetRangeOutline(const CellRange& range, const CellBorder& border);
    void SetRangeLeftBorder(const CellRange& range, const CellBorder& border);
    void SetRangeRightBorder(const CellRange& range, const CellBorder& border);
    void SetRangeTopBorder(const CellRange& range, const CellBorder& border);
    void SetRangeBottomBorder(const CellRange& range, const CellBorder& border);
    void SetRangePattern(const CellRange& range, const CellFill& fill);

    // One text over several cells: the first one's. The others are emptied. A range that meets a
    // merged one replaces it.
    void MergeRange(const CellRange& range);
    const std::vector<CellRange>& MergedRanges() const { return merged_; }

    // Columns and rows.
    void SetRangeColWidth(const CellRange& range, int width);  // all columns of the range
    int ColumnWidth(int column) const;                         // 0 hides it
    void SetRowHeight(int row, double points);
    void SetRowHeightAuto(const CellRange& range);  // rows follow their fonts again, as at first
    double RowHeight(int row) const;                // points; 0 when hidden
    bool HasOwnHeight(int row) const;
    void HideRow(int row, bool hidden = true);
    bool IsRowHidden(int row) const;

    // Pages begin with these rows; in order, each once.
    void AddRowPageBreak(int row);
    void ClearRowPageBreaks() { pageBreaks_.clear(); }
    const std::vector<int>& RowPageBreaks() const { return pageBreaks_; }

    // For what walks over all cells, such as a file's writer. Rows and cells behind these numbers
    // were never touched; formats are known by their position in Formats.
    int RowCount() const { return static_cast<int>(rows_.size()); }
    int CellCount(int row) const;
    const std::vector<CellFormat>& Formats() const { return formats_; }
    int FormatNumberOf(int row, int column) const;
    int AddFormat(const CellFormat& format) { return FormatIndex(format); }
    void UseFormat(int row, int column, int format);

  private:
    struct Cell {
        union {
            double Number = 0;
            struct {
                std::uint32_t Start, Length;  // in texts_
            } Text;
        };
        std::uint16_t Format = 0;  // in formats_
        CellKind Kind = CellKind::Empty;
    };
    struct Row {
        std::vector<Cell> Cells;  // from column 1 to the last one that was ever set
        float Height = 0;         // points; 0 follows the fonts
        bool Hidden = false;
    };

    const Cell* Find(int row, int column) const;
    Cell& At(int row, int column);
    Row& RowAt(int row);
    void Empty(Cell& cell);
    int WrappedLines(int row, int column) const;
    std::string_view TextOf(const Cell& cell) const;
    std::uint16_t FormatIndex(const CellFormat& format);
    template <typename Change>
    void ChangeFormats(const CellRange& range, Change change);

    std::vector<Row> rows_;
    std::vector<int> columnWidths_;
    std::string texts_;          // of all cells, one after another
    std::size_t liveTexts_ = 0;  // characters of texts_ that a cell still holds
    std::vector<CellFormat> formats_{CellFormat{}};
    CellFont defaultFont_{"Arial", 10};
    std::vector<CellRange> merged_;
    std::vector<int> pageBreaks_;
};

}  // namespace zintra
