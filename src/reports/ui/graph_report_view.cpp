/*
 * Shows one graph as a chart with a grid of its figures beside it, and lets the planner try other
 * figures. graph_ keeps what was handed over, figures_ is the sheet that the grid edits, and
 * changed_ tells which of the two the chart is drawn from. A change in the grid runs through
 * TakeFigures and Redraw to the chart, and TellOrigin then updates the notice above it. Copying,
 * printing and saving take the chart that is on the screen. Show has to come first, as it makes
 * the painter and the chart view that the rest works with.
 */
#include "reports/ui/graph_report_view.h"

#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QLabel>
#include <QPdfWriter>
#include <QPushButton>
#include <QShortcut>
#include <QSplitter>
#include <QVBoxLayout>
#include <algorithm>

#include "core/station/station.h"
#include "graphs/chart_settings_file.h"
#include "graphs/graph_figures.h"
#include "graphs/report_chart.h"
#include "platform/file_type.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/print_preview.h"
#include "platform/ui/screen.h"
#include "platform/ui/sheet_grid.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/usual_folders.h"
#include "platform/workbook/xls_file.h"
#include "reports/graphic_report.h"
#include "reports/ui/graph_pictures.h"
#include "reports/ui/report_files.h"
#include "reports/ui/report_printer.h"

namespace zintra {
namespace {

// Kinds are told apart by the ending alone. One that is added here needs its case in FileContent
// too, which gives back nothing for endings it doesn't know.
constexpr const char* PictureFilter =
    "Metafile (*.WMF)|*.WMF|PDF File (*.PDF)|*.PDF|PNG Picture (*.PNG)|*.PNG|"
    "Bitmap (*.BMP)|*.BMP|JPEG (*.JPEG)|*.JPEG|Excel (*.XLS)|*.XLS|All Files (*.*)|*.*";

// Of a saved picture, in points: the shape of a landscape page between its margins.
constexpr double kWidth = 720;
constexpr double kHeight = 480;
// 720 by 480 points are 10 by 6 2/3 inches, which makes 1920 by 1280 pixels at this density.
constexpr int kDotsPerInch = 192;
constexpr double kMargin = 0.5;  // of a printed page, in inches

}  // namespace

// Builds all but the chart, which waits for the first Show. The label, the button and the grid are
// made without a parent; the layouts and the splitter that take them in become their owners' way
// to delete them.
GraphReportView::GraphReportView(Workplace& work)
    : work_(work),
      notice_(new QFrame(this)),
      noticeText_(new QLabel),
      restore_(new QPushButton("Or&iginal Figures")),
      parts_(new QSplitter),
      grid_(new SheetGrid) {
    noticeText_->setWordWrap(true);
    noticeText_->setTextFormat(Qt::PlainText);  // names of files, and what a planner typed
    auto* notice = new QHBoxLayout(notice_);
    notice->setContentsMargins(Twips(120), Twips(60), Twips(120), Twips(60));
    notice->addWidget(noticeText_, 1);
    notice->addWidget(restore_);
    const QColor ground(0xFF, 0xF4, 0xCE);
    notice_->setPalette(OnGround(notice_->palette(), ground));
    notice_->setAutoFillBackground(true);
    notice_->hide();
    connect(restore_, &QPushButton::clicked, this, [this] { RestoreFigures(); });

    parts_->setChildrenCollapsible(false);
    parts_->addWidget(grid_);
    grid_->hide();
    // Runs after each change that the grid reports, and is the way by which typed figures reach
    // the chart.
    grid_->OnChange = [this] { TakeFigures(); };

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(parts_);
}

GraphReportView::~GraphReportView() = default;

// The painter comes first because the chart view draws with it. If making it raises an error,
// painter_ stays empty and the next Show tries again.
void GraphReportView::MakeViews() {
    painter_ = std::make_unique<ChartPainter>(work_.Station.Disk);
    chart_ = new ChartView(*painter_);
    // The notice comes and goes with the figures. It must not move their grid under the mouse.
    auto* drawn = new QWidget;
    auto* layout = new QVBoxLayout(drawn);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(notice_);
    layout->addWidget(chart_, 1);
    // Place 0 puts the chart to the left of the grid, which the constructor has added already. The
    // stretch factor lets the chart take the room that a larger window brings.
    parts_->insertWidget(0, drawn);
    parts_->setStretchFactor(0, 1);
}

// Decides whether what the planner tries survives. It does when the same graph of the plan comes
// again with the same data, for instance after a change of looks, and he has changed figures or
// chosen a colour. When the data differ, as after a change of the plan, his figures and his choice
// of colour are dropped.
void GraphReportView::Show(const ReportGraph& graph, const std::string& file) {
    if (!painter_) MakeViews();
    // Both comparisons need the old graph_ and file_, so they stand before the assignments.
    const bool another = graph.Id != graph_.Id || file != file_;
    // Other looks alone don't take away what the planner tries.
    const bool stays = !another && !graph.Id.empty() && file.empty() && (changed_ || inColour_) &&
                       WriteGraphData(graph.Data) == WriteGraphData(graph_.Data);
    graph_ = graph;
    file_ = file;
    if (stays) return Redraw();
    // Has to come before RestoreFigures, which would otherwise redraw in the colour chosen for the
    // last graph.
    inColour_.reset();
    RestoreFigures();
    if (another) FitParts();
}

// --- Figures ------------------------------------------------------------------------------------

void GraphReportView::ShowFigures(bool shown) {
    // isVisibleTo asks whether the grid would be seen if the splitter were. isVisible would say no
    // while the whole view is hidden, and the grid would be taken for closed.
    if (shown != grid_->isVisibleTo(parts_)) {
        grid_->setVisible(shown);
        if (shown) FitParts();
    }
    // Copy goes by the focus, so the figures are what is copied right after they are opened.
    if (shown) grid_->setFocus();
}

// All figures in sight, as long as the chart keeps most of the room.
void GraphReportView::FitParts() {
    const int room = parts_->width();
    // The grid gets two fifths at most. Of 1000 pixels that is 400: a grid that needs 250 gets 250
    // and leaves 750 to the chart, one that needs 600 gets 400 and scrolls. A graph without rows
    // gets the full 400, as there is no width to go by yet.
    const int most = room * 2 / 5;
    const bool isNew = graph_.Data.Values.Rows.empty();
    const int wide = isNew ? most : std::min(grid_->FullWidth(), most);
    parts_->setSizes({room - wide, wide});
}

// Goes back to the figures of graph_. The grid works on figures_ itself through the pointer, so
// the member has to outlive its use there. Without a choice of colour the chart that came with the
// graph is shown as it is; with one it has to be drawn again.
void GraphReportView::RestoreFigures() {
    figures_ = FiguresOf(graph_.Data);
    changed_ = false;
    grid_->EditSheet(&figures_);
    if (inColour_) return Redraw();
    chart_->Show(graph_.Drawn);
    TellOrigin();
}

void GraphReportView::TakeFigures() {
    // Asks the grid instead of setting true, so the flag follows what the grid says of its sheet.
    // A workbook saved earlier no longer holds these figures, hence saved_ falls back.
    changed_ = grid_->HasChanges();
    saved_ = false;
    Redraw();
}

// Graphs of a plan or a file don't count, since their figures can be had again from there. An
// empty sheet has nothing to lose.
bool GraphReportView::HoldsUnsavedFigures() const {
    return IsNew() && changed_ && !saved_ && figures_.LastRow() > 0;
}

bool GraphReportView::GivesUpFigures() {
    if (!HoldsUnsavedFigures()) return true;
    const Answer answer = work_.Station.Planner().Show(
        "The figures of the new graph aren't saved.  They would be lost.  Do you want to go on?",
        "QVGraph", Icon::Question, Buttons::NoYes);
    // Putting the figures back clears changed_, so the same question isn't asked a second time for
    // figures already given up.
    if (answer == Answer::Yes) RestoreFigures();
    return answer == Answer::Yes;
}

// Starts from the data of graph_ each time and lays the planner's figures over them, so changes
// don't pile up on an earlier result. Needs an earlier Show, which makes chart_.
void GraphReportView::Redraw() {
    GraphData data = graph_.Data;
    if (changed_) {
        data = WithFigures(data, figures_);
        // The corner cell of the sheet stands for the title below the chart; writing it back keeps
        // the two alike.
        figures_.SetText(1, 1, data.BottomTitle);
    }
    chart_->Show(DrawGraph(work_.Station, graph_.Id, data, inColour_));
    TellOrigin();
}

// A chart that isn't the plan's says so, or a client would be shown the wrong one.
void GraphReportView::TellOrigin() {
    std::string text;
    if (!file_.empty()) text = "This chart comes from the file " + file_ + ", not from the plan.";
    if (IsNew() && !changed_) {
        text =
            "Type or paste the figures of the new graph: years or names in the first column, "
            "captions in the first row.";
    }
    if (changed_) {
        text += text.empty() ? "" : " ";
        text += IsNew() ? "This chart shows figures of your own, not those of the plan."
                        : "You have changed the figures of this chart. The plan stays as it is.";
        const std::string wrong = TextAmongFigures(figures_);
        if (!wrong.empty()) {
            text += " \"" + wrong + "\" is no amount: the chart has a gap there.";
        }
        // The first row holds the captions, so the rows that are drawn end at MostGraphRows + 1.
        // The columns are counted likewise, with the names or years in the first.
        if (figures_.LastRow() > MostGraphRows + 1) {
            text += " Rows behind the first " + std::to_string(MostGraphRows) + " aren't drawn.";
        }
        if (figures_.LastColumn() > MostGraphColumns + 1) {
            text +=
                " Columns behind the first " + std::to_string(MostGraphColumns) + " aren't drawn.";
        }
    }
    // The same figures that the chart was drawn from, so that amounts missing in the chart are
    // measured against the right data.
    const GraphData data = changed_ ? WithFigures(graph_.Data, figures_) : graph_.Data;
    Files& disk = work_.Station.Disk;
    for (const std::string& problem : {AmountsLeftOut(chart_->Shown(), data),
                                       ProblemOfChartSettings(disk, ReadChartSettings(disk))}) {
        if (!problem.empty()) text += (text.empty() ? "" : CrLf) + problem;
    }
    noticeText_->setText(Shown(text));
    // A new graph has no original figures to go back to.
    restore_->setVisible(changed_ && !IsNew());
    notice_->setVisible(!text.empty());
}

// --- Commands -----------------------------------------------------------------------------------

bool GraphReportView::Offers(ReportAction action) const {
    switch (action) {
        case ReportAction::Append:
            return false;
        case ReportAction::Cut:
        // Both work on the grid, so they make sense while it is in sight.
        case ReportAction::Paste:
            return grid_->isVisibleTo(parts_);
        default:
            return true;
    }
}

// The colour is read from the chart on the screen, so the mark is right whether it comes from the
// settings or from the planner's choice.
bool GraphReportView::IsChosen(ReportAction action) const {
    const bool figures = grid_->isVisibleTo(parts_);
    return (action == ReportAction::ViewGraph && !figures) ||
           (action == ReportAction::ViewFigures && figures) ||
           (action == ReportAction::BlackAndWhite && chart_->Shown().BlackAndWhite) ||
           (action == ReportAction::Colour && !chart_->Shown().BlackAndWhite);
}

int GraphReportView::HelpContext() const {
    constexpr int kCharts = 97;
    constexpr int kFigures = 100;
    return grid_->isVisibleTo(parts_) ? kFigures : kCharts;
}

void GraphReportView::Perform(ReportAction action) {
    // Before the first Show there is no chart that a command could work on.
    if (chart_ == nullptr) return;
    switch (action) {
        case ReportAction::Print:
            return Print();
        case ReportAction::Save:
            return Save();
        case ReportAction::Append:
            return;
        case ReportAction::Zoom:
            return Enlarge();
        case ReportAction::Cut:
            return grid_->Cut();
        case ReportAction::Copy:
            return Copy();
        case ReportAction::Paste:
            return grid_->Paste();
        case ReportAction::ViewGraph:
        case ReportAction::ViewFigures:
            return ShowFigures(action == ReportAction::ViewFigures);
        case ReportAction::BlackAndWhite:
        case ReportAction::Colour:
            // Setting the optional overrides the settings until Show resets it.
            inColour_ = action == ReportAction::Colour;
            return Redraw();
    }
}

// What the planner works in: the marked figures, or else the chart.
void GraphReportView::Copy() {
    if (grid_->hasFocus()) return grid_->Copy();
    // The size of a letter's picture: 468 by 312 points make 1248 by 832 pixels at 192 dots per
    // inch.
    QApplication::clipboard()->setImage(
        painter_->Picture(chart_->Shown(), LetterPictureWidth, LetterPictureHeight, kDotsPerInch));
}

// The chart with who made it above, for whom and when, unless the figures are somebody else's.
void GraphReportView::PaintPage(QPainter& painter) const {
    // An empty heading leaves out the firm, the clients and the date, so that invented figures
    // don't go out under their names.
    const GraphHeading heading = changed_ ? GraphHeading() : graph_.Heading;
    QRectF room = painter.viewport();
    constexpr int kHeadingSize = 10;  // points
    painter.setFont(QFont("Arial", kHeadingSize));
    // Takes `room` by reference: a later call writes lower once the top has moved down.
    const auto write = [&](int side, const std::string& text) {
        painter.drawText(room, side | Qt::AlignTop, Shown(text));
    };
    const double line = painter.fontMetrics().lineSpacing();
    write(Qt::AlignRight, heading.Date);
    // Lines that are empty take no room, and the chart moves up. The date stands on the first line
    // at the right and moves nothing.
    for (const std::string& text : {heading.Firm, heading.Clients}) {
        if (text.empty()) continue;
        write(Qt::AlignLeft, text);
        room.setTop(room.top() + line);
    }
    const Chart& chart = chart_->Shown();
    // A chart that has rows but no amount in them would be a bare frame. Its title and a short
    // remark are printed instead.
    if (chart.Data.Rows.empty() || HasAmounts(chart.Data)) {
        return painter_->Paint(painter, chart, room);
    }
    room.setTop(room.top() + line);
    write(Qt::AlignHCenter, chart.Title.Text + "\n\n" + NothingToShow);
}

// The chart, and behind it the figures when they are in sight.
bool GraphReportView::PrintPages(QPrinter& printer) {
    const SheetSizes sizes(figures_);
    const SheetPages figures(figures_, sizes,
                             printer.pageLayout().paintRect(QPageLayout::Point).size());
    SheetPainter cells(figures_, sizes, figures.Scale, printer);
    // Page 1 is the chart and the pages of the sheet follow. With three of those in sight there
    // are 4 pages, and page 2 prints Pages[0].
    const int count = 1 + (grid_->isVisibleTo(parts_) ? static_cast<int>(figures.Pages.size()) : 0);
    // Qt gives 0 for both ends when no range is chosen, which means all pages here. A range beyond
    // the end is cut: 2 to 9 of 4 pages prints 2 to 4.
    const int first = std::clamp(printer.fromPage(), 1, count);
    const int last = printer.toPage() > 0 ? std::clamp(printer.toPage(), first, count) : count;
    QPainter painter;
    if (!painter.begin(&printer)) return false;
    for (int page = first; page <= last; ++page) {
        // The painter begins on a fresh page, so a new one is asked for just between two pages;
        // doing it before the first would print an empty sheet.
        if (page > first && !printer.newPage()) return false;
        if (page == 1) {
            PaintPage(painter);
        } else {
            const SheetPage& shown = figures.Pages[static_cast<std::size_t>(page - 2)];
            cells.Paint(painter, shown.Rows, shown.Columns, painter.viewport(), false);
        }
    }
    return painter.end();
}

void GraphReportView::Print() {
    QPrinter printer(QPrinter::HighResolution);
    ChoosePrinter(work_, printer);
    // Follows ChoosePrinter, so that the landscape page and these margins hold whatever that has
    // set.
    printer.setPageOrientation(QPageLayout::Landscape);
    printer.setPageMargins({kMargin, kMargin, kMargin, kMargin}, QPageLayout::Inch);
    const auto print = [this](QPrinter& target) { return PrintPages(target); };
    const std::string& title = chart_->Shown().Title.Text;
    if (!ShowPrintPreview(IsOfPlan() ? NameForFile(work_, title) : title, printer, this, print))
        TellNotPrinted(work_);
}

// Makes the whole file in memory, so nothing on the disk is touched before the content is there.
// `kind` has to be in capitals.
std::string GraphReportView::FileContent(const std::string& kind) const {
    const Chart& chart = chart_->Shown();
    if (kind == "WMF") return painter_->Metafile(chart, LetterPictureWidth, LetterPictureHeight);
    if (kind == "XLS") {
        Workbook figures;
        // A workbook holds the figures as the grid has them, without the chart.
        figures.Active() = figures_;
        return WriteXls(figures);
    }
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    if (kind == "PDF") {
        QPdfWriter writer(&file);
        writer.setPageSize(QPageSize(QPageSize::Letter));
        writer.setPageOrientation(QPageLayout::Landscape);
        writer.setPageMargins({kMargin, kMargin, kMargin, kMargin}, QPageLayout::Inch);
        writer.setTitle(Shown(chart.Title.Text));
        // The painter and then the writer end with this block, which completes the PDF before the
        // buffer is read below.
        QPainter painter(&writer);
        PaintPage(painter);
    } else if (kind == "PNG" || kind == "BMP" || kind == "JPEG" || kind == "JPG") {
        constexpr int kFinest = 99;
        // Quality counts for JPEG; -1 leaves the others at Qt's default.
        painter_->Picture(chart, kWidth, kHeight, kDotsPerInch)
            .save(&file, kind.c_str(), kind == "JPEG" || kind == "JPG" ? kFinest : -1);
    }
    return file.data().toStdString();
}

void GraphReportView::Save() {
    const std::string& title = chart_->Shown().Title.Text;
    std::optional<Path> file = work_.Dialogs.AskSaveFile(
        "Save Initial Case Graph As...",
        IsOfPlan() ? OfferedFile(work_, title, ".wmf")
                   : FileNamed(UsualFolder(work_.Station, FilesOf::Reports), title, ".wmf"),
        PictureFilter);
    if (!file) return;
    if (FileType(*file).empty()) *file += ".wmf";
    if (!MayReplaceFile(work_, *file, "Save Initial Case Graph As...")) return;
    Messages& planner = work_.Station.Planner();
    // Drops the dot. substr(1) throws on an empty ending, so a name without one has to get its
    // .wmf before this.
    const std::string kind = UpperCase(file->extension().string().substr(1));
    // Made before anything is written: an unknown ending leaves a file of that name as it was.
    const std::string content = FileContent(kind);
    if (content.empty()) {
        planner.Show("Unrecognized Picture Format (Extension).  Cannot Save.",
                     "Quorvel Warning System", Icon::None);
        return;
    }
    try {
        work_.Station.Disk.ReplaceQuietly(*file, content);
        // A picture or a PDF file doesn't give the figures back for editing, so those leave
        // HoldsUnsavedFigures as it is.
        if (kind == "XLS") saved_ = true;
        RememberFolder(work_.Station, FilesOf::Reports, *file);
        planner.SetStatusText(0, "Report Saved");
    } catch (const RuntimeError& error) {
        planner.ShowErrorMessage("The report is not saved." + CrLf + error.what());
    }
}

void GraphReportView::Enlarge() {
    // The window deletes itself when it is closed, and the QPointer then turns null, so the next
    // call makes a new one. While it is open it is merely brought to the front; it gets its chart
    // once, when it is made.
    if (!large_) {
        large_ = new QWidget(window(), Qt::Window);
        large_->setAttribute(Qt::WA_DeleteOnClose);
        large_->setWindowTitle(Shown(chart_->Shown().Title.Text));
        auto* layout = new QVBoxLayout(large_);
        layout->setContentsMargins(0, 0, 0, 0);
        auto* chart = new ChartView(*painter_);
        chart->Show(chart_->Shown());
        layout->addWidget(chart);
        auto* escape = new QShortcut(QKeySequence(Qt::Key_Escape), large_);
        connect(escape, &QShortcut::activated, large_.data(), &QWidget::close);
        large_->showMaximized();
    }
    large_->raise();
    large_->activateWindow();
}

void GraphReportView::Leave() {
    // The large window belongs to the main window and not to this view, so it would stay open when
    // the planner goes on to another report.
    if (large_) large_->close();
}

}  // namespace zintra
