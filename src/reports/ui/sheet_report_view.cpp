#include "reports/ui/sheet_report_view.h"

#include <QVBoxLayout>
#include <utility>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "engine/recalc.h"
#include "platform/text.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/sheet_view.h"
#include "reports/report_book.h"
#include "reports/ui/report_editor.h"
#include "reports/ui/report_files.h"
#include "reports/ui/report_printer.h"

namespace zintra {

SheetReportView::SheetReportView(Workplace& work) : work_(work), sheet_(new SheetViewer) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(sheet_);
    setFocusProxy(sheet_);
}

SheetReportView::~SheetReportView() {
    delete editor_;
}

void SheetReportView::Show(const ReportRequest& request, int entry, Workbook report,
                           bool formatted) {
    request_ = request;
    report_ = std::move(report);
    formatted_ = formatted;
    std::vector<ColumnHeading>& headings = report_.Active().View.ColumnHeadings;
    if (!headings.empty()) headings_[entry] = headings;
    headings = headings_[entry];
    sheet_->ShowSheet(&report_.Active());
    if (std::exchange(entry_, entry) != entry) sheet_->ShowTop();
}

void SheetReportView::Perform(ReportAction action) {
    switch (action) {
        case ReportAction::Print:
            return Print();
        case ReportAction::Save:
            SaveReport(work_, report_);
            return;
        case ReportAction::Append:
            AppendReport(work_, report_);
            return;
        case ReportAction::Zoom:
            return OpenEditor();
        default:
            return;
    }
}

template <typename Make>
auto SheetReportView::MakeFor(bool landscape, Make make) {
    int& orientation = work_.Station.CurrentPrinter.Orientation;
    const int before = std::exchange(orientation, landscape ? 0 : -1);
    decltype(make(work_.Document.Open(), work_.Results.Results(), request_)) made;
    try {
        made = make(work_.Document.Open(), work_.Results.Results(), request_);
    } catch (const RuntimeError&) {
        // What is in sight stays.
    }
    orientation = before;
    return made;
}

std::optional<Workbook> SheetReportView::Remake(bool landscape) {
    return MakeFor(landscape, LoadReportBook);
}

std::span<const Sheet> SheetReportView::PagesFor(bool landscape) {
    pages_ = MakeFor(landscape, LoadReportPages);
    return pages_.empty() ? std::span<const Sheet>(&report_.Active(), 1) : pages_;
}

// Paper that the planner turns in the preview gets a layout of its own; what he has formatted only
// gets smaller.
void SheetReportView::Print() {
    QPrinter printer(QPrinter::HighResolution);
    ChoosePrinter(work_, printer);
    SetUpPrinter(report_.Active(), printer);
    PrintReportSheet(
        work_, NameForFile(work_, report_.Active().Name),
        [this](bool landscape) {
            return formatted_ ? std::span<const Sheet>(&report_.Active(), 1) : PagesFor(landscape);
        },
        printer, this);
}

void SheetReportView::OpenEditor() {
    if (!editor_) {
        editor_ = new ReportEditor(work_, report_, formatted_, window());
        editor_->Remake = [this](bool landscape) { return Remake(landscape); };
        editor_->PagesFor = [this](bool landscape) { return PagesFor(landscape); };
        editor_->OnClose = [this](const Workbook& changed, bool formatted) {
            editor_ = nullptr;
            KeepLook(changed, formatted);
        };
    }
    editor_->show();
    editor_->raise();
    editor_->activateWindow();
}

void SheetReportView::KeepLook(const Workbook& changed, bool formatted) {
    Show(request_, entry_, changed, formatted);
    if (!formatted) return ForgetCachedBook(work_.Station, entry_);
    try {
        KeepCachedBook(work_.Station, entry_, changed);
    } catch (const RuntimeError& error) {
        work_.Station.Planner().ShowErrorMessage(
            "The report keeps its new look only while it is shown." + CrLf + error.what());
    }
}

// What he has formatted stays with the report that he leaves.
void SheetReportView::Leave() {
    if (editor_) editor_->close();
}

}  // namespace zintra
