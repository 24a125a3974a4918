#include "reports/ui/sheet_report_view.h"

#include <QVBoxLayout>
#include <utility>

#include "core/station.h"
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

void SheetReportView::Show(Workbook report, int entry) {
    report_ = std::move(report);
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
    }
}

void SheetReportView::Print() {
    QPrinter printer(QPrinter::HighResolution);
    ChoosePrinter(work_, printer);
    SetUpPrinter(report_.Active(), printer);
    PrintReportSheet(work_, report_.Active(), printer, this);
}

void SheetReportView::OpenEditor() {
    if (!editor_) {
        editor_ = new ReportEditor(work_, report_, window());
        editor_->OnClose = [this](const Workbook& changed) {
            editor_ = nullptr;
            KeepLook(changed);
        };
    }
    editor_->show();
    editor_->raise();
    editor_->activateWindow();
}

void SheetReportView::KeepLook(const Workbook& changed) {
    Show(changed, entry_);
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
