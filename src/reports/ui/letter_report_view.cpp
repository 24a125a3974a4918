/*
 * Shows a letter as text that can be read and copied but not edited, and prints it, saves it or
 * hands it to a word processor. Fill turns the Letter into a Qt document, once for the screen and
 * anew for each print, where the size of the print and the page breaks are then fitted to the
 * paper. Files are made from letter_ itself and not from the document on the screen. Show
 * therefore has to set letter_ and name_ before any command is of use.
 */
#include "reports/ui/letter_report_view.h"

#include <QAbstractTextDocumentLayout>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QProcess>
#include <QScreen>
#include <QScrollBar>
#include <QStandardPaths>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextEdit>
#include <QVBoxLayout>
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/print_preview.h"
#include "platform/ui/screen.h"
#include "platform/ui/usual_folders.h"
#include "reports/scripts/letter_report.h"
#include "reports/scripts/word_processors.h"
#include "reports/ui/graph_pictures.h"
#include "reports/ui/report_files.h"
#include "reports/ui/report_printer.h"

namespace zintra {
namespace {

constexpr const char* LetterFilter =
    "Documents (*.rtf)|*.rtf|Text Files (*.txt)|*.txt|All Files (*.*)|*.*";

// Writes a row as one paragraph with tabs between its cells. The stops are right tabs, so the
// figures of a column line up at their last digit.
void WriteTable(QTextCursor& cursor, const LetterTable& table, QTextBlockFormat form) {
    QList<QTextOption::Tab> tabs;
    for (const int end : table.ColumnEnds()) tabs.emplaceBack(Twips(end), QTextOption::RightTab);
    form.setTabPositions(tabs);
    QTextCharFormat font;
    // Sizes are counted in half points: 21 gives 10.5.
    font.setFontPointSize(table.HalfPoints() / 2.0);
    for (const LetterTable::Row& row : table.Rows) {
        font.setFontWeight(row.Bold ? QFont::Bold : QFont::Normal);
        cursor.setBlockFormat(form);
        cursor.setBlockCharFormat(font);
        QStringList cells;
        for (const std::string& cell : row.Cells) cells += Shown(cell);
        cursor.insertText(cells.join(QChar::Tabulation), font);
        // The next paragraph begins with plain formats, or it would inherit the tabs and the font
        // of the row.
        cursor.insertBlock(QTextBlockFormat(), QTextCharFormat());
        // The break and the space above belong to the first row. Left in the form, they would put
        // each row on a page of its own.
        form.setPageBreakPolicy(QTextFormat::PageBreak_Auto);
        form.setTopMargin(0);
    }
}

// PageEnd and TableHere are marks among the paragraphs and aren't printed. A page end is
// remembered until something follows it, so two in a row make one break and one at the end makes
// none.
void Write(QTextCursor& cursor, const LetterParagraphs& paragraphs,
           const std::vector<LetterTable>& tables = {}) {
    QTextBlockFormat page;
    page.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
    page.setTopMargin(Twips(300));  // shows on the screen where a page begins
    bool breaks = false;
    auto table = tables.begin();
    for (const std::string& paragraph : paragraphs) {
        if (paragraph == PageEnd) {
            breaks = true;
            continue;
        }
        if (paragraph == TableHere) {
            // Takes the tables in their order. There must be as many as there are TableHere marks,
            // and a letterhead, which is written without tables, must have no such mark.
            WriteTable(cursor, *table++, std::exchange(breaks, false) ? page : QTextBlockFormat());
            continue;
        }
        cursor.setBlockFormat(std::exchange(breaks, false) ? page : QTextBlockFormat());
        cursor.insertText(Shown(paragraph));
        cursor.insertBlock(QTextBlockFormat());  // one that doesn't begin a page too
    }
}

void Fill(QTextDocument& document, const Letter& letter) {
    document.clear();
    QTextCursor cursor(&document);
    Write(cursor, letter.Letterhead);
    if (!letter.Letterhead.empty()) cursor.insertBlock();
    Write(cursor, letter.Paragraphs, letter.Tables);
    // An empty paragraph could begin a page of its own.
    while (document.blockCount() > 1 && document.lastBlock().length() == 1) {
        // A block of length 1 holds nothing but its paragraph separator. Deleting that joins it to
        // the one before. A document keeps at least one block, so without the test for the count
        // an empty letter would loop forever.
        cursor.deletePreviousChar();
    }
}

constexpr double kFontSize = 12;  // points

QFont LetterFont(double size = kFontSize) {
    QFont font("Times New Roman");
    font.setStyleHint(QFont::Serif);
    font.setPointSizeF(size);
    return font;
}

// --- On paper ------------------------------------------------------------------------------------

// Lays the document out as it will be printed, to see what comes on which page.
class LaidOutLetter {
  public:
    // Changes the document for as long as the object lives; the destructor takes the device, the
    // page size and the margin back. Page numbers are right while it exists. It can't be copied,
    // as the copy's end would undo the layout too early.
    LaidOutLetter(QTextDocument& document, QPrinter& printer) : document_(document) {
        const double dots = QGuiApplication::primaryScreen()->logicalDotsPerInch();
        document.documentLayout()->setPaintDevice(&printer);
        // Two centimetres in dots: at 96 to the inch 75.6, cut to 75.
        SetMargin(std::floor(2 / 2.54 * dots));  // as printing does
        document.setPageSize(QSizeF(printer.width(), printer.height()));
    }
    ~LaidOutLetter() {
        document_.setPageSize(QSizeF());
        SetMargin(0);
        document_.documentLayout()->setPaintDevice(nullptr);
    }
    LaidOutLetter(const LaidOutLetter&) = delete;

    int PageCount() const { return document_.pageCount(); }

    // Counts from the end backwards and stops at the first line that lies on an earlier page.
    // Pages count from 0 here, so the last is PageCount() - 1. Lines of empty paragraphs don't
    // count.
    int LinesOnLastPage() const {
        int lines = 0;
        for (QTextBlock block = document_.lastBlock(); block.isValid(); block = block.previous()) {
            for (int line = block.layout()->lineCount() - 1; line >= 0; --line) {
                if (PageOf(block, line) < PageCount() - 1) return lines;
                lines += block.length() > 1;
            }
        }
        return lines;
    }

    // One whose text would begin on the next page goes there too.
    void KeepHeadingsWithTheirText() {
        // Goes from front to back, because a break moves all that comes after it and can part a
        // later heading from its text.
        for (QTextBlock block = document_.begin(); block.next().isValid(); block = block.next()) {
            document_.pageCount();  // lays out what the last break has moved
            // A heading is known by its shape: a single line of text with nothing or an empty
            // paragraph before it and text directly behind it.
            const bool isHeading = block.length() > 1 && block.layout()->lineCount() == 1 &&
                                   block.previous().length() <= 1 && block.next().length() > 1;
            if (!isHeading || PageOf(block, 0) == PageOf(block.next(), 0)) continue;
            // Starts from the format that the block has, so its tabs and margins stay.
            QTextBlockFormat format = block.blockFormat();
            format.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
            QTextCursor(block).setBlockFormat(format);
        }
    }

  private:
    void SetMargin(double dots) {
        QTextFrameFormat format = document_.rootFrame()->frameFormat();
        format.setMargin(dots);
        document_.rootFrame()->setFrameFormat(format);
    }
    int PageOf(const QTextBlock& block, int line) const {
        const double top = document_.documentLayout()->blockBoundingRect(block).top();
        return static_cast<int>((top + block.layout()->lineAt(line).y()) /
                                document_.pageSize().height());
    }

    QTextDocument& document_;
};

// A last page with little more than "Sincerely" is saved by slightly smaller print, where that is
// enough.
double FittingSize(QTextDocument& document, QPrinter& printer) {
    constexpr int kFewLines = 4;
    const LaidOutLetter letter(document, printer);
    const int pages = letter.PageCount();
    // A single page can't be saved, and a last page with more than four lines is worth its paper.
    if (pages == 1 || letter.LinesOnLastPage() > kFewLines) return kFontSize;
    // Three pages that become two at 11.5 points are printed at 11.5. If 11 doesn't save the page
    // either, the letter keeps its 12 points. The document is left in the last size tried, so the
    // caller has to set the font again.
    for (const double size : {11.5, 11.0}) {
        document.setDefaultFont(LetterFont(size));
        if (letter.PageCount() < pages) return size;
    }
    return kFontSize;
}

// Works on a document of its own, so the one on the screen keeps its layout.
void PrintLetter(const Letter& letter, QPrinter& printer) {
    QTextDocument document;
    document.setDefaultFont(LetterFont());
    document.setDocumentMargin(0);
    Fill(document, letter);
    // The size comes before the headings, since it decides which lines fall on which page.
    document.setDefaultFont(LetterFont(FittingSize(document, printer)));
    // The temporary ends with this statement and takes the page size back, but the breaks stay in
    // the paragraphs. print() then divides the pages itself and adds its own margin.
    LaidOutLetter(document, printer).KeepHeadingsWithTheirText();
    document.print(&printer);
}

// In inches. A letter has wider ones than a report, and leaves free what the planner's paper needs.
QMarginsF LetterMargins(const PrinterDefinition& printer) {
    const auto margin = [](double wanted) {
        // Two centimetres are 0.79 inches. A planner's margin of 0.5 is raised to 1, and 0.21 is
        // left for the printer to set; together with the document's own that makes the inch again.
        constexpr double kLeast = 1;
        constexpr double kOfDocument = 2 / 2.54;  // it adds them by itself
        return std::max(wanted, kLeast) - kOfDocument;
    };
    return {margin(printer.LeftMargin), margin(printer.TopMargin), margin(printer.RightMargin),
            margin(printer.BottomMargin)};
}

// Where nothing is marked the whole letter is copied, as other reports are.
class LetterPaper : public QTextEdit {
  protected:
    void keyPressEvent(QKeyEvent* event) override {
        if (!event->matches(QKeySequence::Copy) || textCursor().hasSelection()) {
            return QTextEdit::keyPressEvent(event);
        }
        // Selecting everything moves the cursor, and setting it back can scroll. Both are kept and
        // restored, so the planner sees no change.
        const QTextCursor cursor = textCursor();
        const int scrolled = verticalScrollBar()->value();
        selectAll();
        copy();
        setTextCursor(cursor);
        verticalScrollBar()->setValue(scrolled);
    }
};

}  // namespace

LetterReportView::LetterReportView(Workplace& work) : work_(work), paper_(new LetterPaper) {
    paper_->setReadOnly(true);
    paper_->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    paper_->setFont(LetterFont());
    // Black on white, as it will be printed, whatever colours the desktop has.
    QPalette paper = paper_->palette();
    paper.setColor(QPalette::Base, Qt::white);
    paper.setColor(QPalette::Text, Qt::black);
    paper_->setPalette(paper);
    paper_->document()->setDocumentMargin(Twips(600));
    // Lines as long as on paper.
    paper_->setLineWrapMode(QTextEdit::FixedPixelWidth);
    constexpr int kLineLength = 9360;  // twips between margins of an inch
    // 9360 twips are 6.5 inches of text. The document's margin of 600 lies inside the width on
    // both sides and has to be added, or the lines would break earlier than on paper.
    paper_->setLineWrapColumnOrWidth(Twips(kLineLength) + 2 * Twips(600));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(paper_);
    // Hands the keyboard to the paper, so that keys for scrolling and copying work when the view
    // gets the focus.
    setFocusProxy(paper_);
}

void LetterReportView::Show(Letter letter, std::string name) {
    letter_ = std::move(letter);
    name_ = std::move(name);
    Fill(*paper_->document(), letter_);
    paper_->moveCursor(QTextCursor::Start);
}

// A letter isn't added to another one; a word processor enlarges it.
bool LetterReportView::Offers(ReportAction action) const {
    switch (action) {
        case ReportAction::Append:
            return false;
        case ReportAction::Zoom:
            // Asks with an empty path, just to learn whether there is a command at all.
            return !CommandsToOpen(work_.Station, {}).empty();
        default:
            return ReportView::Offers(action);
    }
}

void LetterReportView::Perform(ReportAction action) {
    if (action == ReportAction::Print) Print();
    if (action == ReportAction::Save) Save();
    if (action == ReportAction::Zoom) OpenWithChoice();
}

void LetterReportView::Print() {
    QPrinter printer(QPrinter::HighResolution);
    ChoosePrinter(work_, printer);
    // Set after ChoosePrinter, so that the letter's margins are the ones that hold.
    printer.setPageMargins(LetterMargins(work_.Station.CurrentPrinter), QPageLayout::Inch);
    const auto print = [this](QPrinter& target) {
        PrintLetter(letter_, target);
        // QTextDocument::print reports no result, so there is no failure to pass on from here.
        return true;
    };
    if (!ShowPrintPreview(NameForFile(work_, name_), printer, this, print)) TellNotPrinted(work_);
}

void LetterReportView::Save() {
    const std::optional<Path> file = AskNameOfFile(
        work_, "Save Report to File...", OfferedFile(work_, name_, ".rtf"), LetterFilter,
        "A letter can be saved as a document (.rtf) or as text (.txt).");
    if (!file || !MayReplaceFile(work_, *file, "Save Report...")) return;
    // An ending in capitals counts too. A file with any other ending gets plain text.
    const bool isDocument = LowerCase(file->extension().string()) == ".rtf";
    try {
        work_.Station.Disk.ReplaceQuietly(*file, isDocument
                                                     ? LetterDocument(letter_)
                                                     : SavedAsText(work_.Document.Open(), letter_));
        RememberFolder(work_.Station, FilesOf::Reports, *file);
        work_.Station.Planner().SetStatusText(0, "Report Saved");
    } catch (const RuntimeError& error) {
        work_.Station.Planner().ShowErrorMessage("The report is not saved." + CrLf + error.what());
    }
}

// The word processor gets a copy: what the planner changes there isn't lost with the next letter.
void LetterReportView::OpenWithChoice() {
    Station& station = work_.Station;
    // The message at the end names the first command, so there has to be one.
    if (CommandsToOpen(station, {}).empty()) return;
    const std::tm now = station.Now();
    std::array<char, 32> time{};
    // Dots stand in the time because Windows allows no colons in file names. With a year of four
    // digits this takes 24 characters and the closing zero, which fits the 32. The seconds keep
    // letters opened one after the other apart.
    std::strftime(time.data(), time.size(), " %Y-%m-%d %H.%M.%S.rtf", &now);
    const Path document = station.Disk.LinkDirectory / ("Letter" + std::string(time.data()));
    try {
        station.Disk.ReplaceQuietly(document, LetterDocument(letter_));
    } catch (const RuntimeError& error) {
        return station.Planner().ShowErrorMessage("The report is not saved." + CrLf + error.what());
    }
    // Done before the word processor starts, so the pictures are in place when it opens the
    // letter. Old ones are replaced without a question, and one that can't be written brings a
    // message but doesn't hold up the letter.
    SaveGraphPictures(work_, document.parent_path() / "Graphs");
    const auto commands = CommandsToOpen(station, document);
    bool lacksWriter = false;
    const bool started =
        std::ranges::any_of(commands, [&](const std::vector<std::string>& command) {
            const QString program =
                QStandardPaths::findExecutable(QString::fromStdString(command.front()));
            // Passed over without being started, so the next command gets its turn. The flag is
            // remembered for the message in case none of them starts.
            if (IsOfficeWithoutWriter(station.Disk, program.toStdString())) {
                lacksWriter = true;
                return false;
            }
            QStringList arguments;
            for (std::size_t i = 1; i < command.size(); ++i) {
                arguments += QString::fromStdString(command[i]);
            }
            // Detached, so the word processor goes on when this program ends. False means that it
            // couldn't be started.
            return QProcess::startDetached(QString::fromStdString(command.front()), arguments);
        });
    if (started) return;
    const std::string problem =
        lacksWriter
            ? "LibreOffice is installed on this computer without Writer." + CrLf + CrLf +
                  "Please install Writer too, or choose \"None\" as word processing system "
                  "in the system setup."
            : "Attempting to execute " + ShownFromUtf8(commands.front().front()) + CrLf + CrLf +
                  "Please check the system setup options and verify program and path.";
    // The letter has been written by now, so the planner learns where to find it and can open it
    // himself.
    station.Planner().Show(problem + CrLf + "The letter is in " + ShownFromUtf8(document.string()),
                           "Report Error", Icon::Critical);
}

}  // namespace zintra
