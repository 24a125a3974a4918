#include "platform/ui/sheet_print.h"

#include <QDate>
#include <QFile>
#include <QFileInfo>
#include <QPageLayout>
#include <QPaintEngine>
#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <numeric>

#include "platform/ui/print_preview.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr double SmallestScale = 0.1;
constexpr double LeastSqueeze = 0.8;
constexpr double PointsPerInch = 72;

// Parts of rows or columns, each with the repeated ones before its own. A page begins at each
// break, and wherever the next one doesn't fit any more.
std::vector<std::vector<int>> Divide(const std::vector<double>& sizes, int repeated, double room,
                                     const std::vector<int>& breaks) {
    const int last = static_cast<int>(sizes.size()) - 1;
    const auto size = [&](int number) { return sizes[static_cast<std::size_t>(number)]; };
    double repeatedSize = 0;
    for (int number = 1; number <= std::min(repeated, last); ++number) repeatedSize += size(number);
    // Headings that leave no room for the rest are printed once.
    if (repeated > last || repeatedSize > room / 2) repeated = 0;

    std::vector<std::vector<int>> parts;
    double used = 0;
    for (int number = 1; number <= last; ++number) {
        const bool full = used + size(number) > room + 0.01 && used > 0;
        if (parts.empty() || full || std::binary_search(breaks.begin(), breaks.end(), number)) {
            parts.emplace_back();
            used = 0;
            if (number > repeated) {
                for (int heading = 1; heading <= repeated; ++heading) {
                    parts.back().push_back(heading);
                }
                used = repeated == 0 ? 0 : repeatedSize;
            }
        }
        parts.back().push_back(number);
        used += size(number);
    }
    return parts;
}

// The empty rows at the end of a page may run over to a next one, which nobody wants to print.
bool IsBlank(const Sheet& sheet, const std::vector<int>& rows, int repeated, int lastColumn) {
    return std::ranges::all_of(rows, [&](int row) {
        if (row <= repeated && rows.back() > repeated) return true;
        for (int column = 1; column <= lastColumn; ++column) {
            if (sheet.KindOf(row, column) != CellKind::Empty) return false;
        }
        return true;
    });
}

// Beside captions that are repeated, a sheet of paper without any figures.
bool IsBlankBeside(const Sheet& sheet, const std::vector<int>& rows,
                   const std::vector<int>& columns) {
    return std::ranges::all_of(rows, [&](int row) {
        return std::ranges::all_of(columns, [&](int column) {
            return column <= sheet.Print.HeadingColumns ||
                   sheet.KindOf(row, column) == CellKind::Empty;
        });
    });
}

// From one page break to the next, without the empty rows at its end.
double TallestPage(const Sheet& sheet, const SheetSizes& sizes) {
    double tallest = 0;
    double height = 0;
    for (int row = 1; row <= sizes.Used.Row2; ++row) {
        if (std::ranges::binary_search(sheet.RowPageBreaks(), row)) height = 0;
        height += sizes.Rows[static_cast<std::size_t>(row)];
        if (!IsBlank(sheet, {row}, 0, sizes.Used.Column2)) tallest = std::max(tallest, height);
    }
    return tallest;
}

bool Fits(std::size_t pages, int most) {
    return most <= 0 || pages <= static_cast<std::size_t>(most);
}

// A header or footer: "&L", "&C" and "&R" begin its parts, and other codes stand for what they
// name.
struct PageLine {
    PageLine(const std::string& picture, int page, int pages, const std::string& sheet) {
        std::size_t part = 1;
        for (std::size_t i = 0; i < picture.size(); ++i) {
            if (picture[i] != '&' || i + 1 == picture.size()) {
                Parts[part] += picture[i];
                continue;
            }
            switch (picture[++i]) {
                case 'L':
                    part = 0;
                    break;
                case 'C':
                    part = 1;
                    break;
                case 'R':
                    part = 2;
                    break;
                case 'P':
                    Parts[part] += std::to_string(page);
                    break;
                case 'N':
                    Parts[part] += std::to_string(pages);
                    break;
                case 'A':
                    Parts[part] += sheet;
                    break;
                case 'D':
                    Parts[part] += QDate::currentDate().toString("MM/dd/yyyy").toStdString();
                    break;
                case '&':
                    Parts[part] += '&';
                    break;
                default:  // fonts and the like
                    break;
            }
        }
    }
    std::array<std::string, 3> Parts;
};

void PrintPageLine(QPainter& painter, const PageLine& line, const QRect& place) {
    constexpr std::array kSides{Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight};
    for (std::size_t part = 0; part < kSides.size(); ++part) {
        painter.drawText(place, kSides[part] | Qt::AlignVCenter | Qt::TextWordWrap,
                         Shown(line.Parts[part]));
    }
}

}  // namespace

SheetPages::SheetPages(const Sheet& sheet, const SheetSizes& sizes, const QSizeF& room) {
    const PrintSetup& setup = sheet.Print;
    const bool fits = setup.FitPagesWide > 0 || setup.FitPagesTall > 0;
    Scale = fits ? 1 : std::clamp(setup.Scale / 100.0, SmallestScale, 4.0);
    // The font that stands in for a missing one may be wider. Rather than a last year alone on a
    // page, the print then gets a little smaller.
    const double width = std::accumulate(sizes.Columns.begin(), sizes.Columns.end(), 0.0);
    const double needed = room.width() / width;
    if (needed < Scale && needed > Scale * LeastSqueeze) Scale = needed;
    // So does a page that was laid out for upright paper and is printed on its side: what runs over
    // would stand on a page without a heading.
    constexpr double kLeastTurned = 0.6;
    if (!sheet.RowPageBreaks().empty() && setup.HeadingRows == 0 && !fits) {
        const double upright = room.height() / TallestPage(sheet, sizes);
        if (upright < Scale && upright > Scale * kLeastTurned) Scale = upright;
    }
    std::vector<std::vector<int>> across;
    std::vector<std::vector<int>> down;
    for (;;) {
        across = Divide(sizes.Columns, setup.HeadingColumns, room.width() / Scale, {});
        down = Divide(sizes.Rows, setup.HeadingRows, room.height() / Scale, sheet.RowPageBreaks());
        std::erase_if(down, [&](const std::vector<int>& rows) {
            return IsBlank(sheet, rows, setup.HeadingRows, sizes.Used.Column2);
        });
        if (!fits || Scale <= SmallestScale ||
            (Fits(across.size(), setup.FitPagesWide) && Fits(down.size(), setup.FitPagesTall))) {
            break;
        }
        Scale -= 0.01;
    }
    for (const std::vector<int>& rows : down) {
        for (const std::vector<int>& columns : across) {
            const bool isFirst = &columns == &across.front();
            if (isFirst || !IsBlankBeside(sheet, rows, columns)) Pages.push_back({rows, columns});
        }
    }
}

void SetUpPrinter(const Sheet& sheet, QPrinter& printer) {
    const PrintSetup& setup = sheet.Print;
    printer.setFullPage(false);  // as the last print has left it
    printer.setPageOrientation(setup.Landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    const QMarginsF margins(setup.LeftMargin, setup.TopMargin, setup.RightMargin,
                            setup.BottomMargin);
    if (printer.setPageMargins(margins, QPageLayout::Inch)) return;
    // Narrower than the printer can: as narrow as it can.
    const QPageLayout layout = printer.pageLayout();
    const QMarginsF least = layout.minimumMargins();
    const QMarginsF wanted = margins * PointsPerInch;
    printer.setPageMargins(
        {std::max(least.left(), wanted.left()), std::max(least.top(), wanted.top()),
         std::max(least.right(), wanted.right()), std::max(least.bottom(), wanted.bottom())},
        QPageLayout::Point);
}

namespace {

// What no longer went on a full disk when the file was closed isn't reported.
bool IsWholePdf(const QString& name) {
    QFile file(name);
    constexpr qint64 kEnd = 16;
    return file.open(QFile::ReadOnly) && file.size() > kEnd && file.seek(file.size() - kEnd) &&
           file.readAll().contains("%%EOF");
}

// A PDF file takes the place of an older one only when it is whole.
class FileInTheMaking {
  public:
    explicit FileInTheMaking(QPrinter& printer) : printer_(printer) {
        const QPaintEngine* engine = printer.paintEngine();
        const bool isPdf = engine != nullptr && engine->type() == QPaintEngine::Pdf;
        if (!isPdf || printer.outputFileName().isEmpty()) return;  // a preview, or on paper
        file_ = made_ = printer.outputFileName();
        const QFileInfo older(file_);
        if (!older.isFile()) return;
        file_ = older.canonicalFilePath();
        made_ = file_ + ".new.pdf";
        printer.setOutputFileName(made_);
    }
    // Whether the file is there, given that the printer has written all pages.
    bool Finish(bool written) {
        if (file_.isEmpty()) return written;
        written = written && IsWholePdf(made_);
        if (made_ == file_) return written;
        printer_.setOutputFileName(file_);
        std::error_code refused;
        if (written && QFileInfo(file_).isWritable()) {
            std::filesystem::rename(made_.toStdString(), file_.toStdString(), refused);
            if (!refused) return true;
        }
        QFile::remove(made_);
        return false;
    }

  private:
    QPrinter& printer_;
    QString file_;  // empty: the printer doesn't write one
    QString made_;
};

// A sheet, divided for the paper.
struct PrintedSheet {
    PrintedSheet(const Sheet& sheet, const QSizeF& room)
        : Content(sheet), Sizes(sheet), Layout(sheet, Sizes, room) {}

    const Sheet& Content;
    const SheetSizes Sizes;
    const SheetPages Layout;
};

bool PrintPages(std::span<const Sheet> sheets, QPrinter& printer) {
    printer.setFullPage(true);  // headers and footers stand in the margins
    QPageLayout paperLayout = printer.pageLayout();
    paperLayout.setMode(QPageLayout::StandardMode);
    const QRectF room = paperLayout.paintRect(QPageLayout::Point);
    const QRectF paper = paperLayout.fullRect(QPageLayout::Point);
    std::vector<PrintedSheet> parts;
    int count = 0;
    for (const Sheet& sheet : sheets) {
        parts.emplace_back(sheet, room.size());
        count += static_cast<int>(parts.back().Layout.Pages.size());
    }
    // Pages that there aren't would come out as an empty one.
    const int first = std::clamp(printer.fromPage(), 1, std::max(count, 1));
    const int last = printer.toPage() > 0 ? std::min(printer.toPage(), count) : count;
    QPainter painter;
    if (!painter.begin(&printer)) return false;
    const double dots = printer.logicalDpiY() / PointsPerInch;
    const auto place = [&](double left, double top, double width, double height) {
        return QRectF(left * dots, top * dots, width * dots, height * dots).toRect();
    };
    const QRect header = place(room.left(), 0, room.width(), room.top());
    const QRect footer =
        place(room.left(), room.bottom(), room.width(), paper.height() - room.bottom());
    const QRect body = place(room.left(), room.top(), room.width(), room.height());
    int page = 0;
    bool taken = true;
    for (const PrintedSheet& part : parts) {
        const Sheet& sheet = part.Content;
        SheetPainter cells(sheet, part.Sizes, part.Layout.Scale, printer);
        QFont font(Shown(sheet.DefaultFont().Name));
        font.setPointSizeF(std::min(sheet.DefaultFont().Size, 10.0));
        for (const SheetPage& content : part.Layout.Pages) {
            if (++page < first || page > last || !taken) continue;
            if (page > first) taken = printer.newPage();
            cells.Paint(painter, content.Rows, content.Columns, body, sheet.Print.GridLines);
            painter.setPen(Qt::black);
            painter.setFont(font);
            const int number = page + sheet.Print.FirstPage - 1;
            PrintPageLine(painter, {sheet.Print.Header, number, count, sheet.Name}, header);
            PrintPageLine(painter, {sheet.Print.Footer, number, count, sheet.Name}, footer);
        }
    }
    return painter.end() && taken;
}

}  // namespace

bool PrintSheets(std::span<const Sheet> sheets, QPrinter& printer) {
    FileInTheMaking file(printer);
    return file.Finish(PrintPages(sheets, printer));
}

bool PreviewSheets(const SheetsForPaper& sheetsFor, std::string_view title, QPrinter& printer,
                   QWidget* owner) {
    return ShowPrintPreview(title, printer, owner, [&](QPrinter& target) {
        const bool landscape = target.pageLayout().orientation() == QPageLayout::Landscape;
        return PrintSheets(sheetsFor(landscape), target);
    });
}

}  // namespace zintra
