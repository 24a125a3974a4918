#include "reports/ui/graph_report_view.h"

#include <QBuffer>
#include <QPdfWriter>
#include <QPrintPreviewDialog>
#include <QShortcut>
#include <QVBoxLayout>

#include "core/station.h"
#include "platform/chart/chart_looks.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include "reports/ui/report_printer.h"

namespace zintra {
namespace {

constexpr const char* PictureFilter =
    "Metafile (*.WMF)|*.WMF|PDF File (*.PDF)|*.PDF|PNG Picture (*.PNG)|*.PNG|"
    "Bitmap (*.BMP)|*.BMP|JPEG (*.JPEG)|*.JPEG|All Files (*.*)|*.*";

// Of a saved picture, in points: the shape of a landscape page between its margins.
constexpr double kWidth = 720;
constexpr double kHeight = 480;
constexpr int kDotsPerInch = 192;
constexpr double kMargin = 0.5;  // of a printed page, in inches

}  // namespace

GraphReportView::GraphReportView(Workplace& work) : work_(work), layout_(new QVBoxLayout(this)) {
    layout_->setContentsMargins(0, 0, 0, 0);
}

void GraphReportView::Show(const Chart& chart) {
    if (!painter_) {
        const Files& disk = work_.Station.Disk;
        painter_ = std::make_unique<ChartPainter>(
            ReadChartLooks(work_.Station.Disk.ReadProgramFile("Graphs/looks.tsv")),
            disk.ProgramDirectory);
        chart_ = new ChartView(*painter_);
        layout_->addWidget(chart_);
    }
    chart_->Show(chart);
}

void GraphReportView::Perform(ReportAction action) {
    if (chart_ == nullptr) return;
    if (action == ReportAction::Print) Print();
    if (action == ReportAction::Save) Save();
    if (action == ReportAction::Zoom) Enlarge();
}

void GraphReportView::Print() {
    QPrinter printer(QPrinter::HighResolution);
    ChoosePrinter(work_, printer);
    printer.setPageOrientation(QPageLayout::Landscape);
    printer.setPageMargins({kMargin, kMargin, kMargin, kMargin}, QPageLayout::Inch);
    const QString title = Shown(chart_->Shown().Title.Text);
    printer.setDocName(title);
    QPrintPreviewDialog preview(&printer, this);
    preview.setWindowTitle("Print " + title);
    bool printed = true;
    connect(&preview, &QPrintPreviewDialog::paintRequested, [&](QPrinter* target) {
        QPainter painter;
        printed = painter.begin(target);
        if (printed) painter_->Paint(painter, chart_->Shown(), painter.viewport());
    });
    preview.resize(window()->size() * 0.9);
    preview.exec();
    if (printed) return;
    work_.Station.Planner().Show(
        "The report couldn't be printed. Check the printer, or the folder of the PDF file.",
        "Print Report", Icon::Warning);
}

std::string GraphReportView::FileContent(const std::string& kind) const {
    const Chart& chart = chart_->Shown();
    if (kind == "WMF") return painter_->Metafile(chart, kWidth, kHeight);
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    if (kind == "PDF") {
        QPdfWriter writer(&file);
        writer.setPageSize(QPageSize(QPageSize::Letter));
        writer.setPageOrientation(QPageLayout::Landscape);
        writer.setPageMargins({kMargin, kMargin, kMargin, kMargin}, QPageLayout::Inch);
        writer.setTitle(Shown(chart.Title.Text));
        QPainter painter(&writer);
        painter_->Paint(painter, chart, painter.viewport());
    } else if (kind == "PNG" || kind == "BMP" || kind == "JPEG" || kind == "JPG") {
        constexpr int kFinest = 99;
        painter_->Picture(chart, kWidth, kHeight, kDotsPerInch)
            .save(&file, kind.c_str(), kind == "JPEG" || kind == "JPG" ? kFinest : -1);
    }
    return file.data().toStdString();
}

void GraphReportView::Save() {
    std::optional<Path> file = work_.Dialogs.AskSaveFile(
        "Save Initial Case Graph As...", work_.Station.Disk.LinkDirectory, PictureFilter);
    if (!file) return;
    if (!NamesItsKind(*file)) *file += ".wmf";
    Messages& planner = work_.Station.Planner();
    const std::string content = FileContent(UpperCase(file->extension().string().substr(1)));
    if (content.empty()) {
        planner.Show("Unrecognized Picture Format (Extension).  Cannot Save.",
                     "Quorvel Warning System", Icon::None);
        return;
    }
    try {
        work_.Station.Disk.ReplaceQuietly(*file, content);
        planner.SetStatusText(0, "Report Saved");
    } catch (const RuntimeError& error) {
        planner.ShowErrorMessage("The report is not saved." + CrLf + error.what());
    }
}

void GraphReportView::Enlarge() {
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
    if (large_) large_->close();
}

}  // namespace zintra
