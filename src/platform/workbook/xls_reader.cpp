// Reads a workbook from its records. Files come from anywhere: every number is checked, and the
// memory and time that a file takes are bounded, whatever it claims to hold.
#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>

#include "platform/error.h"
#include "platform/text.h"
#include "platform/workbook/compound_file.h"
#include "platform/workbook/xls_file.h"
#include "platform/workbook/xls_format.h"

namespace zintra {

namespace {

constexpr std::size_t kMostFormats = 4400;  // a little above what spreadsheet programs write
// Day 0 of such a book is 1 January 1904, which is day 1462 in the count from 1900.
constexpr int kDaysTo1904 = 1462;           // some books count their days from 1904

// Ends the reading from any depth. Since it doesn't return, callers need no value or break after
// it, and ReadXls hands the text on unchanged.
[[noreturn]] void Refuse(const char* text = "The workbook file is damaged") {
    throw RuntimeError(ErrorNumber::BadFileContent, text);
}

// What a file may cost: about 16 bytes of memory or a record for each unit.
class Budget {
  public:
    // Compares before it subtracts, as left_ has no sign and would wrap around to a huge rest.
    // Call it before the memory is taken, not after.
    void Spend(std::size_t units) {
        if (units > left_) Refuse("The workbook holds more than can be shown here");
        left_ -= units;
    }

  private:
    // For the whole book, not for each sheet: about 256 MB at 16 bytes a unit.
    std::size_t left_ = 16'000'000;
};

// Walks through the records of a stream and takes numbers and texts out of the current one.
// Callers see one run of data even where it is spread over Continue records. Call Next before
// anything is read; what a caller leaves unread is passed over by the next call.
class RecordReader {
  public:
    RecordReader(std::string_view stream, std::size_t position, Budget& budget)
        : stream_(stream), next_(position), budget_(budget) {}

    int Id = 0;

    // To the next record; false at the end of the stream.
    bool Next() {
        // Continue records that are still ahead belong to data that nobody asked for, so they are
        // stepped over here.
        do {
            // A start position beyond the stream, as a damaged sheet entry may give, also ends
            // here and is refused by the caller.
            if (next_ + 4 > stream_.size()) return false;
            Id = Enter();
        } while (Id == Record::Continue);
        budget_.Spend(1);
        return true;
    }
    // Counts the current piece only, not the Continue records behind it. Loops that run until
    // nothing remains therefore stop at the end of that piece.
    std::size_t Remaining() const { return end_ - at_; }  // within the record

    int U8() { return Number<std::uint8_t>(); }
    int U16() { return Number<std::uint16_t>(); }
    std::uint32_t U32() { return Number<std::uint32_t>(); }
    double Double() { return Number<double>(); }

    // May run across several Continue records. A count larger than all of them together is refused
    // when the next record is of another kind.
    void Skip(std::size_t count) {
        while (count > Remaining()) {
            count -= Remaining();
            EnterContinuation();
        }
        at_ += count;
    }

    // Behind the length. What may follow the characters is passed over.
    std::string Text(std::size_t length) {
        std::string text;
        // An empty text may lack even the byte of flags.
        if (length == 0 && Remaining() == 0) return text;
        const int flags = U8();
        // Flag 8 announces runs of other fonts, four bytes each behind the characters; flag 4
        // announces further data with its size in bytes. Both counts stand before the characters
        // and must be read in this order.
        const std::size_t runs = (flags & 8) != 0 ? static_cast<std::size_t>(U16()) : 0;
        const std::size_t extra = (flags & 4) != 0 ? U32() : 0;
        bool wide = (flags & 1) != 0;
        // The length counts characters, of one or two bytes each. Memory grows only with
        // characters really read, so a false length ends in a refusal at the end of the data.
        for (; length > 0; --length) {
            if (Remaining() == 0) {  // each continuation says again how wide its characters are
                EnterContinuation();
                wide = (U8() & 1) != 0;
            }
            const char32_t character = static_cast<char32_t>(wide ? U16() : U8());
            const std::optional<char> byte = ByteOf(character);
            // A character without a byte of its own becomes a question mark, and the flag stays
            // set so that the planner is told later.
            UnknownCharacters = UnknownCharacters || !byte;
            text += byte.value_or('?');
        }
        // The data must be passed over and not left: in the table of shared texts the next text
        // begins right behind it.
        Skip(4 * runs + extra);
        MixedFonts = MixedFonts || runs > 0;
        return text;
    }
    bool UnknownCharacters = false;
    bool MixedFonts = false;

  private:
    // Makes the record at next_ the current one and gives its number. The caller must have checked
    // that four bytes are there for number and length. Data that would reach beyond the stream is
    // refused, which keeps at_ and end_ within it from then on.
    int Enter() {
        const auto number = [&](std::size_t at) {
            // Without the casts a byte above 0x7F would count as negative where char has a sign,
            // and would spoil the upper bits.
            return static_cast<unsigned char>(stream_[at]) |
                   static_cast<unsigned char>(stream_[at + 1]) << 8;
        };
        const int id = number(next_);
        at_ = next_ + 4;
        end_ = at_ + static_cast<std::size_t>(number(next_ + 2));
        if (end_ > stream_.size()) Refuse();
        next_ = end_;
        return id;
    }
    // Drops what is unread in the current piece, so callers use it when that is used up or already
    // counted. Id keeps the number of the record that the data belongs to.
    void EnterContinuation() {
        if (next_ + 4 > stream_.size() || Enter() != Record::Continue) Refuse();
    }
    // A number may begin in a new piece but not be cut by its edge: one byte left for a U16 is
    // refused. The bytes are copied as they lie, lowest first, which fits little-endian machines,
    // and the copy allows for odd positions.
    template <typename T>
    T Number() {
        if (Remaining() == 0) EnterContinuation();
        if (Remaining() < sizeof(T)) Refuse();
        T value;
        std::memcpy(&value, stream_.data() + at_, sizeof value);
        at_ += sizeof value;
        return value;
    }

    std::string_view stream_;
    std::size_t at_ = 0;
    std::size_t end_ = 0;
    // Where the header of the following record begins; equal to end_ once a record has been
    // entered.
    std::size_t next_;
    Budget& budget_;
};

struct FileFont {
    CellFont Font;
    // A number and not yet a colour, since the palette may stand behind the fonts in the file.
    // ColorOf translates it once all tables are read.
    int Color = kAutomaticText;
};

// The fields as the file packs them. FormatOf unpacks them when a cell first uses the format, so
// unused formats cost little.
struct FileFormat {
    int Font = 0;
    int Picture = 0;
    int Align = 0;
    // Four bits of line style each for left, right, top and bottom, from the lowest up; then seven
    // bits of colour for left from bit 16 and for right from bit 23.
    std::uint32_t Borders = 0;
    // Colour of the top line in bits 0 to 6, of the bottom line in bits 7 to 13, and the fill
    // pattern in the upper six bits.
    std::uint32_t MoreBorders = 0;
    // Two colours of seven bits: the foreground in the lower ones, the background above.
    int Fill = 0;
};

struct SheetEntry {
    // From the start of the stream, as the file states it. RecordReader checks it when the sheet
    // is read.
    std::size_t Position;
    bool Hidden;
    // 0 is a sheet of cells and 2 a chart; BookReader counts the others as macros.
    int Type;
    std::string Name;
};

std::string ErrorText(int code) {
    static const std::map<int, std::string> texts{
        {0x00, "#NULL!"}, {0x07, "#DIV/0!"}, {0x0F, "#VALUE!"}, {0x17, "#REF!"},
        {0x1D, "#NAME?"}, {0x24, "#NUM!"},   {0x2A, "#N/A"}};
    const auto found = texts.find(code);
    return found == texts.end() ? "#N/A" : found->second;
}

// Whole numbers and hundredths in four bytes, or the upper half of a Double.
double RkValue(std::uint32_t bits) {
    // Bit 0 asks for a division by 100, bit 1 says that the other 30 bits are a whole number.
    // 0x134B has both set: 4939 >> 2 is 1234, which gives 12.34.
    double value = 0;
    if ((bits & 2) != 0) {
        // The cast to a signed number comes before the shift so that negative numbers keep their
        // sign: 0xFFFFFFFE becomes -1.
        value = static_cast<std::int32_t>(bits) >> 2;
    } else {
        // The two flags are cleared, as they aren't part of the value, and the lower half of the
        // Double is zero: 0x3FF00000 gives 1.0.
        const std::uint64_t wide = static_cast<std::uint64_t>(bits & ~3U) << 32;
        std::memcpy(&value, &wide, sizeof value);
    }
    return (bits & 1) != 0 ? value / 100 : value;
}

// What all sheets share.
class BookTables {
  public:
    // Cells name their text by its place here, so the order of the file must be kept.
    std::vector<std::string> Texts;
    std::vector<SheetEntry> Sheets;
    bool DaysFrom1904 = false;

    void ReadFont(RecordReader& record) {
        FileFont font;
        font.Font.Size = static_cast<double>(record.U16()) / kTwips;
        const int flags = record.U16();
        font.Font.Italic = (flags & 2) != 0;
        font.Font.Strikeout = (flags & 8) != 0;
        font.Color = record.U16();
        // The weight of the strokes: 400 is normal and 700 bold.
        font.Font.Bold = record.U16() >= 600;
        record.Skip(2);
        font.Font.Underline = record.U8() != 0;
        record.Skip(3);
        font.Font.Name = record.Text(static_cast<std::size_t>(record.U8()));
        fonts_.push_back(font);
        // Numbers go 0, 1, 2, 3, 5, 6: the fifth font of a file is number 5. A copy of the fourth
        // fills the gap so that numbers can serve as places in fonts_.
        if (fonts_.size() == 4) fonts_.push_back(font);  // there is no font 4 in files
    }
    void ReadPicture(RecordReader& record) {
        const int number = record.U16();
        pictures_[number] = record.Text(static_cast<std::size_t>(record.U16()));
    }
    void ReadFormat(RecordReader& record) {
        // Cells that name a format beyond these get format 0 in SheetReader::UseFormat.
        if (formats_.size() == kMostFormats) return;  // the rest looks plain
        FileFormat format;
        format.Font = record.U16();
        format.Picture = record.U16();
        record.Skip(2);
        format.Align = record.U8();
        record.Skip(3);
        format.Borders = record.U32();
        format.MoreBorders = record.U32();
        format.Fill = record.U16();
        formats_.push_back(format);
    }
    void ReadPalette(RecordReader& record) {
        const std::size_t count = static_cast<std::size_t>(record.U16());
        // A palette that is too long is cut, and one that is too short leaves the standard colours
        // in the remaining places.
        for (std::size_t i = 0; i < std::min(count, kPaletteSize); ++i) {
            palette_[i] = static_cast<CellColor>(record.U32() & 0xFFFFFF);
        }
    }

    std::size_t FormatCount() const { return formats_.size(); }
    // The first font of the file. A book without fonts is refused here, when its first sheet is
    // begun.
    const CellFont& StandardFont() const {
        if (fonts_.empty()) Refuse();
        return fonts_.front().Font;
    }

    // Unpacks one format. The number must be below FormatCount, and all tables must have been
    // read, as font, picture and colours are looked up now.
    CellFormat FormatOf(std::size_t number) const {
        const FileFormat& file = formats_[number];
        CellFormat format;
        format.NumberFormat = PictureOf(file.Picture);
        // A font number that the file doesn't have leaves the font as a new CellFormat has it.
        if (file.Font < std::ssize(fonts_)) {
            const FileFont& font = fonts_[static_cast<std::size_t>(file.Font)];
            format.Font = font.Font;
            format.Font.Color = ColorOf(font.Color);
        }
        // Three bits for horizontal, one for wrapping, three for vertical. 0x28 means horizontal
        // 0, wrapping on, vertical 2. The file counts both directions from 0 and the enumerations
        // from 1, hence the + 1 below.
        const int vertical = file.Align >> 4 & 7;
        format.Align = static_cast<Horizontal>((file.Align & 7) + 1);
        if ((file.Align & 7) == 7) format.Align = Horizontal::General;  // spread: unknown here
        format.VerticalAlign =
            vertical < 3 ? static_cast<Vertical>(vertical + 1) : Vertical::Center;
        format.WordWrap = (file.Align & 8) != 0;
        // BorderOf masks its arguments, so the shifts may leave the neighbours' bits above the
        // wanted ones.
        format.Left = BorderOf(file.Borders, file.Borders >> 16);
        format.Right = BorderOf(file.Borders >> 4, file.Borders >> 23);
        format.Top = BorderOf(file.Borders >> 8, file.MoreBorders);
        format.Bottom = BorderOf(file.Borders >> 12, file.MoreBorders >> 7);
        format.Fill.Pattern = static_cast<std::uint8_t>(file.MoreBorders >> 26);
        // Six bits can hold patterns up to 63; those past the last known one are shown as a full
        // fill.
        if (format.Fill.Pattern > Pattern::Last) format.Fill.Pattern = Pattern::Solid;
        format.Fill.Foreground = ColorOf(file.Fill & 0x7F);
        format.Fill.Background = ColorOf(file.Fill >> 7 & 0x7F);
        return format;
    }

  private:
    // The file's own pictures go first, so a book may give a built-in number another meaning. A
    // number known to neither is shown as General.
    std::string PictureOf(int number) const {
        const auto own = pictures_.find(number);
        if (own != pictures_.end()) return own->second;
        for (const BuiltInFormat& known : kBuiltInFormats) {
            if (known.Number == number) return std::string(known.Picture);
        }
        return "General";
    }
    CellColor ColorOf(int number) const {
        if (number >= 0 && number < kFirstPaletteColor) {
            return kStandardPalette[static_cast<std::size_t>(number)];
        }
        // 10 gives place 2 of the palette. 64, 65 and 0x7FFF lie beyond its 56 places and become
        // the automatic colour, and so does a negative number, which turns into a huge one by the
        // cast.
        const std::size_t place = static_cast<std::size_t>(number - kFirstPaletteColor);
        return place < kPaletteSize ? palette_[place] : AutomaticColor;
    }
    CellBorder BorderOf(std::uint32_t style, std::uint32_t color) const {
        style &= 15;
        if (style == 0) return {};
        // Four bits allow more styles than there are; an unknown one still shows as a line, of
        // style 1.
        if (style > static_cast<std::uint32_t>(LineStyle::SlantedDashDot)) style = 1;
        return {static_cast<LineStyle>(style), ColorOf(static_cast<int>(color & 0x7F))};
    }

    std::vector<FileFont> fonts_;
    std::map<int, std::string> pictures_;
    std::vector<FileFormat> formats_;
    std::array<CellColor, kPaletteSize> palette_ = kStandardPalette;
};

// Gathers what the book will lack, each text once however often it occurs. It writes straight into
// the list it was given, which must outlive it.
class LeftOutList {
  public:
    explicit LeftOutList(std::vector<std::string>& list) : list_(list) {}
    void Add(const char* what) {
        if (std::find(list_.begin(), list_.end(), what) == list_.end()) list_.emplace_back(what);
    }
    void AddRecord(int record) {
        switch (record) {
            case Record::Formula:
                return Add("formulas (their results are kept)");
            case Record::Object:
                return Add("charts, pictures and drawings");
            case Record::Comment:
                return Add("comments");
            case Record::Pivot:
                return Add("pivot tables");
            case Record::ConditionalFormat:
                return Add("formats that depend on a condition");
            case Record::Link:
                return Add("links");
            case Record::InputCheck:
                return Add("checks of what is entered");
            default:
                return;
        }
    }

  private:
    std::vector<std::string>& list_;
};

// Fills one sheet from its records. Cells are written as they come, each with its format before
// its value. The file's formats are added to the sheet on first use, so a new reader is needed for
// each sheet.
class SheetReader {
  public:
    SheetReader(RecordReader& record, const BookTables& tables, Budget& budget, Sheet& sheet,
                LeftOutList& leftOut)
        : record_(record),
          tables_(tables),
          budget_(budget),
          sheet_(sheet),
          leftOut_(leftOut),
          formats_(tables.FormatCount(), -1) {
        sheet_.SetDefaultFont(tables.StandardFont().Name, tables.StandardFont().Size);
        // What the records of window and panes don't switch on stays off.
        sheet_.View = {false, false, 0, 0};
    }

    // Charts within a sheet are parts of their own, with a beginning and an end.
    void Read() {
        if (!record_.Next() || record_.Id != Record::Begin) Refuse();
        int depth = 1;
        while (depth > 0) {
            if (!record_.Next()) Refuse();
            // The sheet's own Begin makes depth 1. A chart raises it to 2, where all records are
            // passed over, and its End brings it back to 1. The sheet's own End leaves 0 and ends
            // the loop; a stream that stops earlier is refused.
            if (record_.Id == Record::Begin) ++depth;
            if (record_.Id == Record::End) --depth;
            if (depth != 1) continue;
            leftOut_.AddRecord(record_.Id);
            // The first of the three that knows the record takes it. ReadLayout comes last, as it
            // ignores what it doesn't know and gives no answer.
            if (!ReadCells() && !ReadPrintSetup()) ReadLayout();
        }
        // Page counts are stored even when they aren't in use. This waits for the end because the
        // switch and the counts come in two records, in whatever order.
        if (!fit_) sheet_.Print.FitPagesWide = sheet_.Print.FitPagesTall = 0;
    }

  private:
    // Counted from 1, while files count from 0; each reading adds the 1.
    struct Place {
        int Row;
        int Column;
    };

    bool ReadCells() {
        switch (record_.Id) {
            case Record::Blank:
                ReadPlace();
                return true;
            case Record::Blanks: {
                const int row = record_.U16() + 1;
                const int first = record_.U16() + 1;
                // The last two bytes repeat the last column and aren't a format. With 8 bytes left
                // after row and column, the loop takes three formats and stops at 2.
                for (int column = first; record_.Remaining() > 2; ++column) {
                    UseFormat({row, column}, record_.U16());
                }
                return true;
            }
            case Record::Number: {
                const Place place = ReadPlace();
                SetNumber(place, record_.Double());
                return true;
            }
            case Record::RkNumber: {
                const Place place = ReadPlace();
                SetNumber(place, RkValue(record_.U32()));
                return true;
            }
            case Record::RkNumbers: {
                const int row = record_.U16() + 1;
                const int first = record_.U16() + 1;
                // Six bytes for each cell, a format and a number, again with the last column at
                // the end.
                for (int column = first; record_.Remaining() > 2; ++column) {
                    UseFormat({row, column}, record_.U16());
                    SetNumber({row, column}, RkValue(record_.U32()));
                }
                return true;
            }
            case Record::SharedText: {
                const Place place = ReadPlace();
                const std::size_t text = record_.U32();
                if (text >= tables_.Texts.size()) Refuse();
                SetText(place, tables_.Texts[text]);
                return true;
            }
            case Record::Label: {
                const Place place = ReadPlace();
                SetText(place, record_.Text(static_cast<std::size_t>(record_.U16())));
                return true;
            }
            case Record::Error: {
                const Place place = ReadPlace();
                // Read in a statement of its own, because the value stands before the byte that
                // tells an error from true or false.
                const int value = record_.U8();
                SetLogical(place, value, record_.U8() != 0);
                return true;
            }
            case Record::Formula:
                ReadFormula();
                return true;
            case Record::FormulaText:
                // This record names no cell: its text is the result of the last formula read.
                SetText(formula_, record_.Text(static_cast<std::size_t>(record_.U16())));
                return true;
            default:
                return false;
        }
    }

    // Only the result: a number, or a mark for something else.
    void ReadFormula() {
        // Kept for a FormulaText record that may follow. The formula itself stays unread, and Next
        // passes over it.
        formula_ = ReadPlace();
        const std::uint32_t low = record_.U32();
        const std::uint32_t high = record_.U32();
        // Ones in the upper 16 bits are no ordinary number but mark another kind of result. The
        // lowest byte then gives the kind and the third byte the value: 0x00010001 is TRUE,
        // 0x00070002 is #DIV/0!.
        if (high >> 16 == 0xFFFF) {
            const int kind = static_cast<int>(low & 0xFF);
            const int value = static_cast<int>(low >> 16 & 0xFF);
            if (kind == 1 || kind == 2) SetLogical(formula_, value, kind == 2);
            return;  // a text follows in a record of its own
        }
        const std::uint64_t bits = static_cast<std::uint64_t>(high) << 32 | low;
        double value = 0;
        std::memcpy(&value, &bits, sizeof value);
        SetNumber(formula_, value);
    }

    // The start of each record for a single cell: row, column, format. The format is applied at
    // once, since SetNumber asks the cell for it.
    Place ReadPlace() {
        const int row = record_.U16() + 1;
        const int column = record_.U16() + 1;
        UseFormat({row, column}, record_.U16());
        return {row, column};
    }

    void UseFormat(Place place, int number) {
        if (place.Column > Sheet::MaxColumn) Refuse();
        constexpr int kRowCost = 3;
        // Pays for the cells and rows that the sheet must grow by, before it grows. With 10 rows
        // so far, column 5 of an empty row 12 costs 5 + 3 * 2 = 11. Without this a few bytes could
        // ask for a whole sheet of memory. Places that exist already cost nothing.
        budget_.Spend(
            static_cast<std::size_t>(std::max(0, place.Column - sheet_.CellCount(place.Row)) +
                                     kRowCost * std::max(0, place.Row - sheet_.RowCount())));
        int format = 0;
        if (number < std::ssize(formats_)) {
            // Each format of the file is added to the sheet once, at the first cell that has it;
            // -1 means not yet.
            int& known = formats_[static_cast<std::size_t>(number)];
            if (known < 0) {
                known = sheet_.AddFormat(tables_.FormatOf(static_cast<std::size_t>(number)));
            }
            format = known;
        }
        sheet_.UseFormat(place.Row, place.Column, format);
    }

    void SetNumber(Place place, double value) {
        // Times and dates alone are shifted; plain numbers in the same book mean what they say.
        // The cell must have its format by now.
        if (tables_.DaysFrom1904 &&
            IsDatePicture(sheet_.FormatOf(place.Row, place.Column).NumberFormat)) {
            value += kDaysTo1904;
        }
        sheet_.SetNumber(place.Row, place.Column, value);
    }
    void SetText(Place place, const std::string& text) {
        // Paid for each cell that shows the text, so a long shared text used by many cells counts
        // many times. Texts under 16 bytes cost nothing beyond their cell.
        budget_.Spend(text.size() / 16);
        sheet_.SetText(place.Row, place.Column, text);
    }
    void SetLogical(Place place, int value, bool isError) {
        SetText(place, isError ? ErrorText(value) : value != 0 ? "TRUE" : "FALSE");
    }

    bool ReadPrintSetup() {
        PrintSetup& print = sheet_.Print;
        switch (record_.Id) {
            case Record::PrintGridLines:
                print.GridLines = record_.U16() != 0;
                return true;
            case Record::SheetOptions:
                fit_ = (record_.U16() & 0x100) != 0;
                return true;
            case Record::RowPageBreaks: {
                record_.Skip(2);
                // Goes by the bytes that are there and not by the count that was passed over. Each
                // break is a row and four bytes that aren't used.
                while (record_.Remaining() >= 6) {
                    sheet_.AddRowPageBreak(record_.U16() + 1);
                    record_.Skip(4);
                }
                return true;
            }
            case Record::Header:
                print.Header = ReadHeader();
                return true;
            case Record::Footer:
                print.Footer = ReadHeader();
                return true;
            case Record::LeftMargin:
                return ReadMargin(print.LeftMargin);
            case Record::RightMargin:
                return ReadMargin(print.RightMargin);
            case Record::TopMargin:
                return ReadMargin(print.TopMargin);
            case Record::BottomMargin:
                return ReadMargin(print.BottomMargin);
            case Record::PageSetup:
                ReadPageSetup(print);
                return true;
            default:
                return false;
        }
    }
    std::string ReadHeader() {
        // A record without data means no header.
        if (record_.Remaining() == 0) return {};
        return record_.Text(static_cast<std::size_t>(record_.U16()));
    }
    bool ReadMargin(double& margin) {
        const double inches = record_.Double();
        // Other values leave the margin as it was, and so does a NaN, for which both comparisons
        // fail.
        if (inches >= 0 && inches < 100) margin = inches;
        return true;
    }
    void ReadPageSetup(PrintSetup& print) {
        record_.Skip(2);
        const int scale = record_.U16();
        const int firstPage = record_.U16();
        print.FitPagesWide = record_.U16();
        print.FitPagesTall = record_.U16();
        const int flags = record_.U16();
        // Flag 4 says that scale and direction were not set and hold chance values; both then keep
        // to the defaults of the program.
        const bool unset = (flags & 4) != 0;
        if ((flags & 0x80) != 0) print.FirstPage = firstPage;
        if (!unset && scale >= 10 && scale <= 400) print.Scale = scale;
        // Flag 2 stands for upright paper and 0x40 for no direction given, so the page lies on its
        // side when both are clear.
        print.Landscape = !unset && (flags & 0x42) == 0;
    }

    void ReadLayout() {
        switch (record_.Id) {
            case Record::DefaultColumnWidth: {
                const int characters = record_.U16();
                // 8 characters are the standard, which a new sheet has already.
                if (characters == 8) return;
                // Widths are in 1/256 of a character, and the default includes some padding beside
                // its 8 characters. The same padding is added to other widths: 10 characters give
                // the default plus 512.
                constexpr int kPadding = Sheet::DefaultColumnWidth - 8 * 256;
                // Covers all columns, so it would undo widths set before; the ColumnInfo records
                // must come later.
                return sheet_.SetRangeColWidth({1, 1, 1, Sheet::MaxColumn},
                                               characters * 256 + kPadding);
            }
            case Record::ColumnInfo: {
                const int first = record_.U16() + 1;
                const int last = record_.U16() + 1;
                const int width = record_.U16();
                record_.Skip(2);
                const bool hidden = (record_.U16() & 1) != 0;
                return sheet_.SetRangeColWidth({1, first, 1, last}, hidden ? 0 : width);
            }
            case Record::Row:
                return ReadRow();
            case Record::MergedCells:
                return ReadMergedCells();
            case Record::SheetWindow: {
                const int flags = record_.U16();
                sheet_.View.GridLines = (flags & 2) != 0;
                sheet_.View.Headings = (flags & 4) != 0;
                // Kept for the Panes record, which must come after this one to have an effect.
                frozen_ = (flags & 8) != 0;
                return;
            }
            case Record::Panes:
                // Panes that are split but not frozen give their positions as lengths, not as
                // counts of rows and columns.
                if (!frozen_) return;
                sheet_.View.FrozenColumns = std::min(record_.U16(), Sheet::MaxColumn);
                sheet_.View.FrozenRows = record_.U16();
                return;
            case Record::Locked:
                if (record_.U16() != 0) leftOut_.Add("a lock against changes");
                return;
            case Record::Selection:
                return ReadSelection();
            default:
                return;
        }
    }

    void ReadRow() {
        const int row = record_.U16() + 1;
        record_.Skip(4);
        const int height = record_.U16();
        record_.Skip(4);
        const int flags = record_.U16();
        const bool hidden = (flags & 0x20) != 0;
        // A height counts when flag 0x40 says it was set by hand and the top bit of the height,
        // which marks a standard one, is clear.
        const bool own = (flags & 0x40) != 0 && (height & 0x8000) == 0;
        // Ordinary rows are left alone, so that they neither cost anything nor make the sheet
        // longer.
        if (!hidden && !own) return;
        budget_.Spend(3 * static_cast<std::size_t>(std::max(0, row - sheet_.RowCount())));
        if (own) sheet_.SetRowHeight(row, static_cast<double>(height) / kTwips);
        if (hidden) sheet_.HideRow(row);
    }

    void ReadMergedCells() {
        record_.Skip(2);
        while (record_.Remaining() >= 8) {
            CellRange range;
            // The file gives both rows before both columns.
            for (int* edge : {&range.Row1, &range.Row2, &range.Column1, &range.Column2}) {
                *edge = record_.U16() + 1;
            }
            // Each one is compared with all others, and its cells are emptied.
            constexpr long kCompare = 500;
            // Rows below the last one in use have no cells to empty. Rows 3 to 10 of a sheet with
            // 6 rows count as 4 and cost 500 + 4 * 16 = 564; a range that lies wholly below gives
            // a negative number, which is raised to 0.
            const long rows = std::min(range.Row2, sheet_.RowCount()) - range.Row1 + 1;
            budget_.Spend(static_cast<std::size_t>(kCompare + std::max(rows, 0L) * 256 / 16));
            sheet_.MergeRange(range);
        }
    }

    void ReadSelection() {
        record_.Skip(9);
        // Only the first selected range is taken, and none is needed.
        if (record_.Remaining() < 6) return;
        CellRange range;
        range.Row1 = record_.U16() + 1;
        range.Row2 = record_.U16() + 1;
        // Columns have one byte here, unlike in the other records. A range with its ends reversed
        // is ignored.
        range.Column1 = record_.U8() + 1;
        range.Column2 = record_.U8() + 1;
        if (range.Row1 <= range.Row2 && range.Column1 <= range.Column2) sheet_.Selection = range;
    }

    RecordReader& record_;
    const BookTables& tables_;
    Budget& budget_;
    Sheet& sheet_;
    LeftOutList& leftOut_;
    std::vector<int> formats_;  // the sheet's number of each of the file's formats
    // The first cell until a formula is read, so that it names a valid place from the start.
    Place formula_{1, 1};
    bool fit_ = false;
    bool frozen_ = false;
};

// Reads a book in two passes: first the tables at the start of the stream, then each sheet from
// the position that its entry names. Formats, texts and titles must be complete before the first
// cell is read. Good for one call of Read, which moves the book out.
class BookReader {
  public:
    explicit BookReader(std::string_view stream) : stream_(stream) {}

    Workbook Read() {
        ReadTables();
        // A new Workbook comes with one empty sheet.
        book_.Sheets.clear();
        // Counts all entries, also those left out, as active_ and titles_ do. With a chart first
        // and then two sheets, active_ 2 leads to ActiveSheet 1. If the active one is a chart, the
        // first sheet stays active.
        int position = 0;
        for (const SheetEntry& entry : tables_.Sheets) {
            if (entry.Type == 0) {
                if (position == active_) book_.ActiveSheet = static_cast<int>(book_.Sheets.size());
                ReadSheet(entry, position);
            } else {
                leftOut_.Add(entry.Type == 2 ? "charts, pictures and drawings" : "macros");
            }
            ++position;
        }
        if (book_.Sheets.empty()) Refuse("The workbook holds no sheet of cells");
        return std::move(book_);
    }

  private:
    void ReadTables() {
        RecordReader record(stream_, 0, budget_);
        // Next has to come first: it enters the record whose number and version are then compared.
        if (!record.Next() || record.Id != Record::Begin || record.U16() != kVersion) Refuse();
        while (record.Next() && record.Id != Record::End) ReadTable(record);
        // The loop also ends when the stream does; Id then isn't End.
        if (record.Id != Record::End) Refuse();
        NoteTexts(record);
    }
    void ReadTable(RecordReader& record) {
        switch (record.Id) {
            case Record::Protected:
                Refuse("The workbook is protected by a password");
            case Record::Font:
                return tables_.ReadFont(record);
            case Record::NumberFormat:
                return tables_.ReadPicture(record);
            case Record::CellFormat:
                return tables_.ReadFormat(record);
            case Record::Palette:
                return tables_.ReadPalette(record);
            case Record::DateMode:
                tables_.DaysFrom1904 = record.U16() != 0;
                return;
            case Record::BookWindow:
                record.Skip(10);
                active_ = record.U16();
                return;
            case Record::SheetEntry: {
                SheetEntry entry{record.U32(), false, 0, {}};
                // Two bits, as a sheet can be hidden in two degrees; both count as hidden here.
                entry.Hidden = (record.U8() & 3) != 0;
                entry.Type = record.U8();
                entry.Name = record.Text(static_cast<std::size_t>(record.U8()));
                tables_.Sheets.push_back(std::move(entry));
                return;
            }
            case Record::SharedTexts:
                return ReadTexts(record);
            case Record::Name:
                return ReadName(record);
            default:
                return;
        }
    }

    void ReadTexts(RecordReader& record) {
        // How often the texts are used in all; the number of different texts follows.
        record.Skip(4);
        for (std::uint32_t count = record.U32(); count > 0; --count) {
            const std::size_t length = static_cast<std::size_t>(record.U16());
            // Paid before the text is read, and at least 2 units, so that a crowd of empty texts
            // is bounded too. 100 characters cost 2 + 6 = 8.
            budget_.Spend(2 + length / 16);
            tables_.Texts.push_back(record.Text(length));
        }
    }

    // Of the names that programs make, only the rows and columns that are printed on every page are
    // kept.
    void ReadName(RecordReader& record) {
        // Built-in names are stored as a single character with one of these codes.
        constexpr char kPrintArea = 6;
        constexpr char kPrintTitles = 7;
        constexpr char kFilter = 13;
        const int flags = record.U16();
        record.Skip(1);
        const std::size_t length = static_cast<std::size_t>(record.U8());
        record.Skip(4);
        // Counted from 1; 0 is a name for the whole book. It becomes -1 in titles_, which no sheet
        // asks for.
        const int sheet = record.U16();
        record.Skip(4);
        const std::string name = record.Text(length);
        // 0x20 marks a built-in name and 1 a hidden one. Some files spell built-in names out with
        // the prefix instead; these aren't the planner's own either.
        const bool ownName = (flags & 0x21) == 0 && !name.starts_with("Excel_BuiltIn_");
        if (ownName) return leftOut_.Add("names of cells");
        if (name == std::string(1, kPrintArea)) leftOut_.Add("areas to print");
        if (name == std::string(1, kFilter)) leftOut_.Add("filters");
        if (name != std::string(1, kPrintTitles)) return;
        PrintSetup& titles = titles_[sheet - 1];
        // Titles are stored as a small formula: one range, or two ranges and then the sign that
        // joins them. That sign is no range and ends the loop.
        while (record.Remaining() > 0) {
            const int token = record.U8();
            if (token == 0x29) {  // rows and columns follow
                record.Skip(2);
                continue;
            }
            // The upper bits of a token vary with its use and are masked off: 0x3B and 0x5B both
            // give 0x1B.
            if ((token & 0x1F) != 0x1B) return;  // no range
            record.Skip(4);
            const int lastRow = record.U16() + 1;
            record.Skip(2);
            const int lastColumn = record.U16() + 1;
            // A range that reaches the last column consists of whole rows. Rows 1 and 2 over the
            // full width set HeadingRows to 2; the first row and column were passed over.
            if (lastColumn >= Sheet::MaxColumn) titles.HeadingRows = lastRow;
            if (lastRow >= Sheet::MaxRow) titles.HeadingColumns = lastColumn;
        }
    }

    void ReadSheet(const SheetEntry& entry, int position) {
        Sheet sheet;
        sheet.Name = entry.Name;
        if (const auto titles = titles_.find(position); titles != titles_.end()) {
            sheet.Print.HeadingRows = titles->second.HeadingRows;
            sheet.Print.HeadingColumns = titles->second.HeadingColumns;
        }
        // Each sheet has a reader of its own but pays from the common budget, so entries that all
        // point to one big sheet are bounded as well.
        RecordReader record(stream_, entry.Position, budget_);
        SheetReader(record, tables_, budget_, sheet, leftOut_).Read();
        NoteTexts(record);
        // Must follow the reading, because SheetReader sets View anew when it is made.
        sheet.View.Hidden = entry.Hidden;
        book_.Sheets.push_back(std::move(sheet));
    }

    void NoteTexts(const RecordReader& record) {
        if (record.UnknownCharacters) leftOut_.Add("letters of foreign scripts");
        if (record.MixedFonts) leftOut_.Add("several fonts within one text");
    }

    std::string_view stream_;
    Budget budget_;
    Workbook book_;
    // Refers to the list inside book_, so it must be declared after it, and nothing may be added
    // once Read has moved the book out.
    LeftOutList leftOut_{book_.LeftOut};
    BookTables tables_;
    std::map<int, PrintSetup> titles_;  // by the sheet's position in the file
    int active_ = 0;
};

}  // namespace

Workbook ReadXls(std::string_view content) {
    // The first letters of a zip archive, which .xlsx files are.
    if (content.starts_with("PK")) {
        Refuse("This workbook is of a newer kind (.xlsx). Save it as an .xls file first");
    }
    if (!CompoundFile::IsOne(content)) Refuse("This file is not an .xls workbook");
    try {
        const CompoundFile file(content);
        const std::optional<std::string> stream = file.Stream("Workbook");
        if (!stream) {
            // The stream had this other name in the older format, whose records differ.
            Refuse(file.Holds("Book") ? "This workbook is of a kind from before 1997. Save it as a "
                                        "newer .xls file first"
                                      : "This file is not an .xls workbook");
        }
        // The reader only looks into the stream, which lives until the end of this block.
        Workbook book = BookReader(*stream).Read();
        if (file.Holds("_VBA_PROJECT_CUR")) LeftOutList(book.LeftOut).Add("macros");
        return book;
    } catch (const RuntimeError& error) {
        // Refusals from above come through here too and keep their text. Errors of other kinds
        // that the sheet raises are turned into the one kind that callers expect.
        if (error.Number() == ErrorNumber::BadFileContent) throw;
        Refuse();  // a cell outside the sheet, say
    }
}

}  // namespace zintra
