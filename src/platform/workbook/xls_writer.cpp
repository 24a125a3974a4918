// Writes a workbook as records. The sheets come last in the file but are written first: only then
// are all texts, formats and colours known.
#include <algorithm>
#include <limits>
#include <unordered_map>

#include "platform/error.h"
#include "platform/text.h"
#include "platform/workbook/compound_file.h"
#include "platform/workbook/xls_file.h"
#include "platform/workbook/xls_format.h"

namespace zintra {

namespace {

// Longer texts and further formats stop the writing with an error, whereas sheet names and page
// headers are simply cut to their limits.
constexpr std::size_t kMaxCellText = 32767;
constexpr std::size_t kMaxFormats = 4000;
constexpr std::size_t kMaxSheetName = 31;
constexpr std::size_t kMaxHeader = 255;
constexpr int kStyleFormats = 15;  // every book begins with them; the next one is a plain cell's
constexpr int kReservedFonts = 4;  // the plain one

// Decides the width for a whole text: a single character from 0x100 up makes all of its characters
// two bytes wide. An empty text counts as Latin.
bool IsLatin(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](char c) { return UnicodeOf(c) < 0x100; });
}

// Builds records in memory: a 16-bit type, a 16-bit length, then the data. Begin leaves the length
// at zero and End fills it in, so the two come in pairs and can't be nested: there is just one
// start_. Finished records may be appended to Bytes directly between two pairs.
class RecordWriter {
  public:
    std::string Bytes;

    void Begin(int record) {
        U16(record);
        U16(0);
        start_ = Bytes.size();
    }
    void End() {
        // The low byte goes first: 300 bytes of data, 0x012C, are stored as 2C 01. Only 16 bits
        // are kept, so whoever writes data that can outgrow them has to split it over several
        // records.
        const std::size_t length = Length();
        Bytes[start_ - 2] = static_cast<char>(length);
        Bytes[start_ - 1] = static_cast<char>(length >> 8);
    }
    // Counts the data since the last Begin, without the four bytes of type and length.
    std::size_t Length() const { return Bytes.size() - start_; }
    // Records of 16-bit numbers only.
    void Write(int record, std::initializer_list<int> numbers) {
        Begin(record);
        for (const int number : numbers) U16(number);
        End();
    }

    void U8(int number) { Bytes += static_cast<char>(number); }
    void U16(int number) {
        // Keeps the low 16 bits, so 0xFFF5 passes unchanged although it is too large for a signed
        // 16-bit number. The bytes are copied as they lie in memory, which matches the order used
        // in End on machines that store the low byte first.
        const std::uint16_t low = static_cast<std::uint16_t>(number);
        Append(&low, sizeof low);
    }
    void U32(std::uint32_t number) { Append(&number, sizeof number); }
    void Double(double number) { Append(&number, sizeof number); }

    // Each char of the text is one character, which is why text.size() can serve as the character
    // count in front of it. With latin set, U8 keeps just the low byte, so the caller must have
    // checked the text with IsLatin.
    void Characters(std::string_view text, bool latin) {
        for (const char c : text) {
            const int character = static_cast<int>(UnicodeOf(c));
            latin ? U8(character) : U16(character);
        }
    }
    // Behind the length, which has one byte in some records and two in others.
    void TextBody(std::string_view text) {
        const bool latin = IsLatin(text);
        U8(latin ? 0 : 1);
        Characters(text, latin);
    }
    // The length has a single byte, so the text may have at most 255 characters. WriteFont cuts
    // font names to that, and sheet names are shorter already.
    void ShortText(std::string_view text) {
        U8(static_cast<int>(text.size()));
        TextBody(text);
    }
    void LongText(std::string_view text) {
        U16(static_cast<int>(text.size()));
        TextBody(text);
    }

  private:
    void Append(const void* data, std::size_t size) {
        Bytes.append(static_cast<const char*>(data), size);
    }

    std::size_t start_ = 0;
};

// Colours of the book by their number in its palette. A colour that isn't standard takes the place
// of one that nobody uses; when all places are taken, the nearest colour must do.
class ColorTable {
  public:
    int NumberOf(CellColor color) {
        // Only the 24 colour bits count. AutomaticColor has to be sorted out before, by the other
        // NumberOf.
        color &= 0xFFFFFF;
        std::size_t best = kPaletteSize;
        long distance = std::numeric_limits<long>::max();
        // Looks for the nearest colour and stops early at an exact match, which leaves distance at
        // 0.
        for (std::size_t i = 0; i < kPaletteSize && distance > 0; ++i) {
            const long away = Distance(colors_[i], color);
            if (away < distance) {
                best = i;
                distance = away;
            }
        }
        if (distance > 0) {
            // Searches from the back, so that the standard colours at the front are replaced last.
            // The distance to rend() counts the places up to and including the one found, hence
            // the minus one: for the very first place it is 1 - 1 = 0.
            const auto free = std::find(used_.rbegin(), used_.rend(), false);
            if (free != used_.rend()) {
                best = static_cast<std::size_t>(used_.rend() - free) - 1;
                colors_[best] = color;
            }
        }
        // Marked after an exact or a nearest match too. Otherwise a later colour could overwrite a
        // place whose number is already in a font or cell format.
        used_[best] = true;
        return static_cast<int>(best) + kFirstPaletteColor;
    }
    // What "automatic" means depends on the use, as text, line or background, so the caller
    // supplies the number. It takes no place in the palette.
    int NumberOf(CellColor color, int automatic) {
        return color == AutomaticColor ? automatic : NumberOf(color);
    }

    void Write(RecordWriter& out) const {
        out.Begin(Record::Palette);
        out.U16(kPaletteSize);
        for (const CellColor color : colors_) out.U32(static_cast<std::uint32_t>(color));
        out.End();
    }

  private:
    // Sum of the squared differences of the three colour bytes: 0x000000 and 0x0A0005 are 10 * 10
    // + 5 * 5 = 125 apart.
    static long Distance(CellColor a, CellColor b) {
        long sum = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            const long part = (a >> shift & 0xFF) - (b >> shift & 0xFF);
            sum += part * part;
        }
        return sum;
    }

    std::array<CellColor, kPaletteSize> colors_ = kStandardPalette;
    std::array<bool, kPaletteSize> used_{};
};

// Formats, fonts and number pictures of all sheets, each written once.
class FormatTable {
  public:
    explicit FormatTable(const Sheet& first) {
        // The empty format goes in first and so gets the number kStyleFormats, which WriteColumns
        // and WriteRow use for columns and rows.
        Add({}, first);
        // Fills the reserved places with copies of the plain font. The first different font then
        // lands on place 4 and is called 5 in the file.
        fonts_.resize(kReservedFonts, fonts_.front());
    }

    // The number by which cells of the file refer to a format.
    int Add(CellFormat format, const Sheet& sheet) {
        // Gaps are filled from the sheet before the search. A format without a font name thus
        // equals one that names the sheet's default, while sheets with different default fonts get
        // separate entries.
        if (format.Font.Name.empty()) format.Font.Name = sheet.DefaultFont().Name;
        if (format.Font.Size <= 0) format.Font.Size = sheet.DefaultFont().Size;
        const auto found = std::find(formats_.begin(), formats_.end(), format);
        const std::size_t position = static_cast<std::size_t>(found - formats_.begin());
        if (found == formats_.end()) {
            // The limit matters just for a format that isn't there yet; known ones are still found
            // when the table is full.
            if (position == kMaxFormats) {
                throw RuntimeError(
                    ErrorNumber::Overflow,
                    "The workbook has more different cell formats than a file holds");
            }
            // formats_ and the records in cellFormats_ grow together, in the same order. A
            // position in one is therefore valid for the other, and the file number is that
            // position plus the 15 style formats.
            formats_.push_back(format);
            Convert(format);
        }
        return static_cast<int>(position) + kStyleFormats;
    }

    void Write(RecordWriter& out) const {
        // Fonts and cell formats carry no number of their own here; cells refer to them by their
        // order. Nothing may be sorted or left out.
        for (const CellFont& font : fonts_) WriteFont(out, font);
        for (std::size_t i = 0; i < pictures_.size(); ++i) {
            out.Begin(Record::NumberFormat);
            out.U16(kFirstOwnFormat + static_cast<int>(i));
            out.LongText(pictures_[i]);
            out.End();
        }
        // These take the numbers 0 to 14, so that the first format from Add is 15. Ten 16-bit
        // numbers make 20 bytes, as many as Convert writes for a cell format.
        for (int i = 0; i < kStyleFormats; ++i) {
            out.Write(Record::CellFormat, {0, 0, 0xFFF5, 0x20, 0, 0, 0, 0, 0, 0x20C0});
        }
        out.Bytes += cellFormats_.Bytes;
        out.Write(Record::Style, {0x8000, 0xFF00});  // "Normal"
        // The palette can be written this late because fonts and formats hold just numbers of
        // places. All Add calls must be over by then, or colours would be missing.
        colors_.Write(out);
    }

  private:
    void WriteFont(RecordWriter& out, const CellFont& font) const {
        out.Begin(Record::Font);
        // Adding 0.5 before the cut rounds to the nearest unit.
        out.U16(static_cast<int>(font.Size * kTwips + 0.5));
        out.U16((font.Italic ? 2 : 0) | (font.Strikeout ? 8 : 0));
        out.U16(font.Color);  // its number in the palette by now
        out.U16(font.Bold ? 700 : 400);
        out.U16(0);
        out.U8(font.Underline ? 1 : 0);
        out.U8(0);
        out.U16(0);
        out.ShortText(std::string_view(font.Name).substr(0, 255));
        out.End();
    }

    // Gives the position of an equal item, or appends the item and gives its new position.
    // Positions never change afterwards, since nothing is removed.
    template <typename Item>
    static int Place(std::vector<Item>& items, const Item& item) {
        const auto found = std::find(items.begin(), items.end(), item);
        const int place = static_cast<int>(found - items.begin());
        if (found == items.end()) items.push_back(item);
        return place;
    }

    int FontNumber(CellFont font) {
        // The colour is replaced by its palette number before the search. Fonts whose colours
        // ended up on the same place therefore share one record.
        font.Color = colors_.NumberOf(font.Color, kAutomaticText);
        const int place = Place(fonts_, font);
        return place < kReservedFonts ? place : place + 1;  // there is no font 4 in files
    }

    int PictureNumber(const std::string& picture) {
        // Number 0 needs no record. Other pictures are numbered from kFirstOwnFormat by their
        // position, and Write must give out the same numbers.
        if (picture.empty() || picture == "General") return 0;
        return kFirstOwnFormat + Place(pictures_, picture);
    }

    void Convert(const CellFormat& format) {
        // A border without a line gets colour 0 and doesn't use up a place in the palette.
        const auto line = [&](const CellBorder& border) {
            return border.Style == LineStyle::None
                       ? 0U
                       : static_cast<unsigned>(colors_.NumberOf(border.Color, kAutomaticLine));
        };
        const auto style = [](const CellBorder& border) {
            return static_cast<unsigned>(border.Style);
        };
        RecordWriter& out = cellFormats_;
        out.Begin(Record::CellFormat);
        out.U16(FontNumber(format.Font));
        out.U16(PictureNumber(format.NumberFormat));
        out.U16(1);  // locked, as cells are unless somebody says otherwise
        // The file counts both alignments from one lower than the enumerations do. The horizontal
        // one starts at bit 0, wrapping is bit 3 and the vertical one starts at bit 4.
        out.U8((static_cast<int>(format.Align) - 1) | (format.WordWrap ? 8 : 0) |
               (static_cast<int>(format.VerticalAlign) - 1) << 4);
        out.U8(0);
        out.U8(0);
        out.U8(0xFC);  // all attributes are the cell's own
        // Four line styles of 4 bits each fill bits 0 to 15; the left colour follows from bit 16
        // and the right one from bit 23, with 7 bits each. A larger value would spill into its
        // neighbour.
        out.U32(style(format.Left) | style(format.Right) << 4 | style(format.Top) << 8 |
                style(format.Bottom) << 12 | line(format.Left) << 16 | line(format.Right) << 23);
        // The top colour starts at bit 0, the bottom one at bit 7 and the fill pattern at bit 26.
        out.U32(line(format.Top) | line(format.Bottom) << 7 |
                static_cast<unsigned>(format.Fill.Pattern) << 26);
        out.U16(colors_.NumberOf(format.Fill.Foreground, kAutomaticLine) |
                colors_.NumberOf(format.Fill.Background, kAutomaticGround) << 7);
        out.End();
    }

    std::vector<CellFormat> formats_;
    std::vector<CellFont> fonts_;
    std::vector<std::string> pictures_;
    ColorTable colors_;
    RecordWriter cellFormats_;
};

// Every text is written once, however many cells show it.
class TextTable {
  public:
    // Numbers count from 0 in the order of first use. Cells with A, B, A get 0, 1, 0, which makes
    // three uses of two texts; Write puts both counts at the start.
    std::uint32_t NumberOf(std::string text) {
        ++uses_;
        // The size is read before the new text is appended, so it is the index the text will have.
        // For a text that is already known nothing is inserted and its old number comes back.
        const auto [place, added] =
            numbers_.try_emplace(std::move(text), static_cast<std::uint32_t>(texts_.size()));
        if (added) texts_.push_back(place->first);
        return place->second;
    }

    // A record is full after 8224 bytes; the text goes on in the next one, which begins by saying
    // again how wide its characters are.
    void Write(RecordWriter& out) const {
        out.Begin(Record::SharedTexts);
        out.U32(uses_);
        out.U32(static_cast<std::uint32_t>(texts_.size()));
        for (std::string_view text : texts_) {
            const bool latin = IsLatin(text);
            // Two bytes of length, one for the width and up to two for a first character must fit
            // together. A text's head is thus never torn apart, and room below is at least 1.
            if (out.Length() + 5 > kMaxRecordData) Continue(out);
            out.U16(static_cast<int>(text.size()));
            out.U8(latin ? 0 : 1);
            while (true) {
                // Room is counted in characters, so a wide one is never split between records. A
                // Latin text of 10000 characters at the very start finds 8 + 3 bytes taken: 8213
                // go into this record and 1787 into the next, behind its width byte.
                const std::size_t room = (kMaxRecordData - out.Length()) / (latin ? 1 : 2);
                out.Characters(text.substr(0, room), latin);
                if (text.size() <= room) break;
                text.remove_prefix(room);
                Continue(out);
                out.U8(latin ? 0 : 1);
            }
        }
        out.End();
    }

  private:
    static void Continue(RecordWriter& out) {
        out.End();
        out.Begin(Record::Continue);
    }

    std::unordered_map<std::string, std::uint32_t> numbers_;
    std::vector<std::string_view> texts_;  // the map's own keys, which stay where they are
    std::uint32_t uses_ = 0;
};

// Turns one sheet into its own run of records, all within the constructor. On the way it enters
// the sheet's formats and texts in the tables shared by the whole book, so those must not be
// written before the last sheet is done.
class SheetWriter {
  public:
    SheetWriter(const Sheet& sheet, bool active, FormatTable& formats, TextTable& texts)
        : sheet_(sheet),
          formats_(formats),
          texts_(texts),
          fileFormats_(sheet.Formats().size(), -1) {
        out_.Write(Record::Begin, {kVersion, kSheetPart, 0x0DBB, 0x07CC, 0, 0, 6, 0});
        WritePrintSetup();
        WriteColumns();
        WriteRows();
        WriteView(active);
        WriteMergedRanges();
        out_.Write(Record::End, {});
    }
    // Moves the bytes out, so it can be called once only.
    std::string Result() { return std::move(out_.Bytes); }

  private:
    void WritePrintSetup() {
        const PrintSetup& print = sheet_.Print;
        // One limit is enough to turn fitting on; a direction without a limit is written with its
        // value as it stands.
        const bool fit = print.FitPagesWide > 0 || print.FitPagesTall > 0;
        out_.Write(Record::PrintHeadings, {0});
        out_.Write(Record::PrintGridLines, {print.GridLines});
        out_.Write(Record::GridSet, {1});
        out_.Write(Record::SheetOptions, {0x04C1 | (fit ? 0x100 : 0)});
        WritePageBreaks();
        WriteHeader(Record::Header, print.Header);
        WriteHeader(Record::Footer, print.Footer);
        WriteMargin(Record::LeftMargin, print.LeftMargin);
        WriteMargin(Record::RightMargin, print.RightMargin);
        WriteMargin(Record::TopMargin, print.TopMargin);
        WriteMargin(Record::BottomMargin, print.BottomMargin);
        out_.Begin(Record::PageSetup);
        constexpr int kAcrossFirst = 1;  // all years of some rows, then the next rows
        constexpr int kNumbersFrom = 0x80;
        // Portrait is the bit that gets set, not landscape. A first page of 1 leaves kNumbersFrom
        // off.
        const int flags =
            kAcrossFirst | (print.Landscape ? 0 : 2) | (print.FirstPage == 1 ? 0 : kNumbersFrom);
        for (const int number : {1 /* letter */, print.Scale, print.FirstPage, print.FitPagesWide,
                                 print.FitPagesTall, flags, 600, 600}) {
            out_.U16(number);
        }
        // Headers and footers lie within the margins.
        out_.Double(std::min(0.5, print.TopMargin / 2));
        // A margin of 0.6 inches gives 0.3, one of 1.5 gives 0.5.
        out_.Double(std::min(0.5, print.BottomMargin / 2));
        out_.U16(1);
        out_.End();
    }
    void WritePageBreaks() {
        if (sheet_.RowPageBreaks().empty()) return;
        constexpr std::size_t kMost = 1026;  // that spreadsheet programs take
        // Breaks beyond the limit are dropped without an error.
        const std::size_t count = std::min(sheet_.RowPageBreaks().size(), kMost);
        out_.Begin(Record::RowPageBreaks);
        out_.U16(static_cast<int>(count));
        for (std::size_t i = 0; i < count; ++i) {
            out_.U16(sheet_.RowPageBreaks()[i] - 1);
            out_.U16(0);
            out_.U16(Sheet::MaxColumn - 1);
        }
        out_.End();
    }
    void WriteHeader(int record, std::string_view text) {
        out_.Begin(record);
        // Without a text the record stays empty; not even a length of 0 is written.
        if (!text.empty()) out_.LongText(text.substr(0, kMaxHeader));
        out_.End();
    }
    void WriteMargin(int record, double inches) {
        out_.Begin(record);
        out_.Double(inches);
        out_.End();
    }

    void WriteColumns() {
        out_.Write(Record::DefaultColumnWidth, {8});
        for (int column = 1; column <= Sheet::MaxColumn; ++column) {
            const int width = sheet_.ColumnWidth(column);
            // Columns of the default width need no record, as the one above covers them.
            if (width == Sheet::DefaultColumnWidth) continue;
            // Width 0 means hidden. Such a column is written with the default width and the hidden
            // flag, so it has a usable width when somebody shows it again.
            out_.Write(Record::ColumnInfo,
                       {column - 1, column - 1, width == 0 ? Sheet::DefaultColumnWidth : width,
                        kStyleFormats, width == 0, 0});
        }
    }

    // Readers expect the rows of a block before the block's cells.
    void WriteRows() {
        constexpr int kBlock = 32;
        int columns = 0;
        std::size_t cells = 0;
        // The extent comes before the cells, so the widest row has to be found first. The cell
        // count serves only to reserve memory.
        for (int row = 1; row <= sheet_.RowCount(); ++row) {
            columns = std::max(columns, sheet_.CellCount(row));
            cells += static_cast<std::size_t>(sheet_.CellCount(row));
        }
        // Four bytes of type and length, six for row, column and format, and eight for the number
        // itself.
        constexpr std::size_t kNumberSize = 18;
        out_.Bytes.reserve(out_.Bytes.size() + cells * kNumberSize + 4096);
        out_.Begin(Record::Extent);
        out_.U32(0);
        out_.U32(static_cast<std::uint32_t>(sheet_.RowCount()));
        for (const int number : {0, columns, 0}) out_.U16(number);
        out_.End();
        // With 70 rows the blocks are 1 to 32, 33 to 64 and 65 to 70.
        for (int first = 1; first <= sheet_.RowCount(); first += kBlock) {
            const int last = std::min(first + kBlock - 1, sheet_.RowCount());
            for (int row = first; row <= last; ++row) WriteRow(row);
            for (int row = first; row <= last; ++row) {
                for (int column = 1; column <= sheet_.CellCount(row); ++column) {
                    WriteCell(row, column);
                }
            }
        }
    }
    void WriteRow(int row) {
        const bool hidden = sheet_.IsRowHidden(row);
        const bool own = sheet_.HasOwnHeight(row) && !hidden;
        // A row without cells matters only if it is hidden or has a height of its own.
        if (sheet_.CellCount(row) == 0 && !own && !hidden) return;
        // A hidden row gets a fixed height and the flag 0x20 in place of its RowHeight.
        const double points = hidden ? 12.75 : sheet_.RowHeight(row);
        out_.Write(Record::Row,
                   {row - 1, 0, sheet_.CellCount(row), static_cast<int>(points * kTwips + 0.5), 0,
                    0, 0x100 | (hidden ? 0x20 : 0) | (own ? 0x40 : 0), kStyleFormats});
    }

    void WriteCell(int row, int column) {
        const CellKind kind = sheet_.KindOf(row, column);
        const int format = sheet_.FormatNumberOf(row, column);
        // An empty cell still needs a record if it has a format, for instance a border or a fill.
        if (kind == CellKind::Empty && format == 0) return;
        out_.Begin(kind == CellKind::Empty    ? Record::Blank
                   : kind == CellKind::Number ? Record::Number
                                              : Record::SharedText);
        out_.U16(row - 1);
        out_.U16(column - 1);
        out_.U16(FileFormat(format));
        if (kind == CellKind::Number) out_.Double(sheet_.Number(row, column));
        if (kind == CellKind::Text) {
            std::string text = sheet_.Text(row, column);
            // A text that is too long stops the whole file rather than being cut silently; the
            // message names the cell.
            if (text.size() > kMaxCellText) {
                throw RuntimeError(ErrorNumber::Overflow,
                                   "Row " + std::to_string(row) + ", column " +
                                       std::to_string(column) +
                                       " holds more text than a cell of a workbook file can");
            }
            out_.U32(texts_.NumberOf(std::move(text)));
        }
        out_.End();
    }
    int FileFormat(int format) {
        // -1 marks a format of the sheet that has no file number yet. Remembering the number
        // spares the search through all formats for each further cell.
        int& known = fileFormats_[static_cast<std::size_t>(format)];
        if (known < 0) {
            known = formats_.Add(sheet_.Formats()[static_cast<std::size_t>(format)], sheet_);
        }
        return known;
    }

    void WriteView(bool active) {
        const SheetView& view = sheet_.View;
        const bool frozen = view.FrozenRows > 0 || view.FrozenColumns > 0;
        const int flags = 0xB0 | (view.GridLines ? 2 : 0) | (view.Headings ? 4 : 0) |
                          (frozen ? 0x108 : 0) | (active ? 0x600 : 0);
        out_.Write(Record::SheetWindow, {flags, 0, 0, kAutomaticLine, 0, 0, 0, 0, 0});
        // The pane that scrolls: 3 the only one, 2 below, 1 to the right, 0 both.
        const int pane = !frozen ? 3 : view.FrozenColumns == 0 ? 2 : view.FrozenRows == 0 ? 1 : 0;
        if (frozen) {
            // The first pair says how much is frozen, the second where the scrolling pane starts,
            // counted from 0. Two frozen rows and one frozen column give 1, 2, 2, 1 and pane 0.
            out_.Write(Record::Panes, {view.FrozenColumns, view.FrozenRows, view.FrozenRows,
                                       view.FrozenColumns, pane});
        }
        const CellRange& selected = sheet_.Selection;
        out_.Begin(Record::Selection);
        // The selection belongs to the same pane that the record above makes the active one. Its
        // first cell is the active cell.
        out_.U8(pane);
        for (const int number : {selected.Row1 - 1, selected.Column1 - 1, 0, 1, selected.Row1 - 1,
                                 selected.Row2 - 1}) {
            out_.U16(number);
        }
        // Unlike the rows, the columns of the range have one byte each.
        out_.U8(selected.Column1 - 1);
        out_.U8(selected.Column2 - 1);
        out_.End();
    }

    void WriteMergedRanges() {
        constexpr std::size_t kMost = 1024;  // in a record
        const std::vector<CellRange>& merged = sheet_.MergedRanges();
        // 1500 ranges become records of 1024 and 476. A full one has 2 + 1024 * 8 = 8194 bytes and
        // stays below the 8224 a record holds. Without merged ranges there is no record at all.
        for (std::size_t start = 0; start < merged.size(); start += kMost) {
            const std::size_t count = std::min(merged.size() - start, kMost);
            out_.Begin(Record::MergedCells);
            out_.U16(static_cast<int>(count));
            for (std::size_t i = start; i < start + count; ++i) {
                const CellRange& range = merged[i];
                for (const int number : {range.Row1, range.Row2, range.Column1, range.Column2}) {
                    out_.U16(number - 1);
                }
            }
            out_.End();
        }
    }

    const Sheet& sheet_;
    FormatTable& formats_;
    TextTable& texts_;
    std::vector<int> fileFormats_;
    RecordWriter out_;
};

// What spreadsheet programs accept: no signs that formulas use, not too long, each name once.
std::vector<std::string> SheetNames(const Workbook& book) {
    std::vector<std::string> names;
    for (const Sheet& sheet : book.Sheets) {
        std::string name = sheet.Name.substr(0, kMaxSheetName);
        for (char& c : name) {
            if (static_cast<unsigned char>(c) < ' ' ||
                std::string_view("[]:*?/\\'").find(c) != std::string_view::npos) {
                c = '-';
            }
        }
        if (Trim(name).empty()) name = "Sheet";
        const std::string wanted = name;
        const auto taken = [&](const std::string& other) { return SameText(other, name); };
        // The lambda refers to name itself, so each round tests the newest attempt. Two sheets
        // called Plan become Plan and Plan (2).
        for (int i = 2; std::any_of(names.begin(), names.end(), taken); ++i) {
            const std::string number = " (" + std::to_string(i) + ")";
            // Starts from the wanted name each time, so that numbers don't pile up, and shortens
            // it to make room: of 31 characters 27 stay in front of " (2)".
            name = wanted.substr(0, kMaxSheetName - number.size()) + number;
        }
        names.push_back(name);
    }
    return names;
}

// Rows and columns that are printed on every page are a name that the sheet gives to a range.
void WritePrintTitles(RecordWriter& out, const Workbook& book) {
    const int count = static_cast<int>(book.Sheets.size());
    out.Write(Record::Book, {count, 0x0401});  // this book
    out.Begin(Record::BookSheets);
    out.U16(count);
    for (int i = 0; i < count; ++i) {
        // One entry for each sheet, in sheet order. The ranges below can therefore name a sheet by
        // its index i.
        for (const int number : {0, i, i}) out.U16(number);
    }
    out.End();
    for (int i = 0; i < count; ++i) {
        const PrintSetup& print = book.Sheets[static_cast<std::size_t>(i)].Print;
        const bool rows = print.HeadingRows > 0;
        const bool columns = print.HeadingColumns > 0;
        if (!rows && !columns) continue;
        constexpr int kArea = 11;  // bytes of a range in a formula
        // One byte and five 16-bit numbers, the 11 bytes of kArea. The range always starts in the
        // first row and column.
        const auto area = [&](int lastRow, int lastColumn) {
            out.U8(0x3B);
            for (const int number : {i, 0, lastRow, 0, lastColumn}) out.U16(number);
        };
        out.Begin(Record::Name);
        out.U16(0x20);  // a name that programs know
        out.U8(0);
        out.U8(1);
        // The length must match what follows. With both parts it is 3 + 22 + 1 = 26 bytes: the
        // opening byte with its 16-bit length, two ranges and the closing byte. The inner length,
        // 23, leaves out the first three.
        out.U16(rows && columns ? 3 + 2 * kArea + 1 : kArea);
        out.U16(0);
        out.U16(i + 1);
        out.U32(0);
        out.U16(0x0700);  // print titles
        if (rows && columns) {
            out.U8(0x29);
            out.U16(2 * kArea + 1);
        }
        // Heading columns run through all rows, heading rows through all columns. Two heading rows
        // give rows 0 to 1.
        if (columns) area(Sheet::MaxRow - 1, print.HeadingColumns - 1);
        if (rows) area(print.HeadingRows - 1, Sheet::MaxColumn - 1);
        if (rows && columns) out.U8(0x10);  // both together
        out.End();
    }
}

}  // namespace

std::string WriteXls(const Workbook& book) {
    book.Active();  // refuses a book without sheets
    FormatTable formats(book.Sheets.front());
    TextTable texts;
    std::vector<std::string> sheets;
    for (const Sheet& sheet : book.Sheets) {
        // The number of sheets finished so far is the index of the current one.
        const bool active = std::ssize(sheets) == book.ActiveSheet;
        sheets.push_back(SheetWriter(sheet, active, formats, texts).Result());
    }

    RecordWriter out;
    out.Write(Record::Begin, {kVersion, kBookPart, 0x0DBB, 0x07CC, 0, 0, 6, 0});
    out.Write(Record::CodePage, {1200});
    out.Write(Record::BookWindow, {0, 0, 20000, 12000, 0x38, book.ActiveSheet, 0, 1, 600});
    out.Write(Record::DateMode, {0});
    formats.Write(out);
    std::vector<std::size_t> places;  // of the sheets' positions, which aren't known yet
    for (const std::string& name : SheetNames(book)) {
        // places has one entry for each name handled so far, so its size is the index of the
        // sheet. This relies on SheetNames giving one name per sheet in the book's order.
        const bool hidden = book.Sheets[places.size()].View.Hidden;
        out.Begin(Record::SheetEntry);
        places.push_back(out.Bytes.size());
        out.U32(0);
        out.U16(hidden);
        out.ShortText(name);
        out.End();
    }
    WritePrintTitles(out, book);
    texts.Write(out);
    out.Write(Record::End, {});
    for (std::size_t i = 0; i < sheets.size(); ++i) {
        // The sheet begins where the bytes end now, counted from the start of the book part. The
        // placeholder is overwritten with the same four bytes of length, so the other places stay
        // valid; nothing may be inserted further up after this.
        const std::uint32_t position = static_cast<std::uint32_t>(out.Bytes.size());
        out.Bytes.replace(places[i], sizeof position, reinterpret_cast<const char*>(&position),
                          sizeof position);
        out.Bytes += sheets[i];
    }
    return WriteCompoundFile("Workbook", out.Bytes);
}

}  // namespace zintra
