#include "reports/ui/report_window.h"

#include <QLabel>
#include <QScreen>
#include <QSplitter>
#include <QStackedWidget>
#include <QStyle>
#include <QVBoxLayout>
#include <algorithm>

#include "core/names.h"
#include "core/plan_document.h"
#include "engine/recalc.h"
#include "platform/text.h"
#include "platform/ui/lists.h"
#include "platform/ui/screen.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/sheet_view.h"
#include "reports/report_book.h"
#include "reports/ui/report_editor.h"
#include "reports/ui/report_printer.h"

namespace zintra {
namespace {

constexpr int kFirstReport = 1;  // place of the income statement in the catalogue

QIcon FolderPicture(const QStyle& style) {
    QIcon picture;
    const auto add = [&](QStyle::StandardPixmap icon, QIcon::State state) {
        picture.addPixmap(style.standardIcon(icon).pixmap(16), QIcon::Normal, state);
    };
    add(QStyle::SP_DirClosedIcon, QIcon::Off);
    add(QStyle::SP_DirOpenIcon, QIcon::On);
    return picture;
}

}  // namespace

ReportWindow::ReportWindow(Workplace& work)
    : work_(work),
      tree_(new Outline),
      views_(new QStackedWidget),
      sheet_(new SheetViewer),
      notice_(new QLabel) {
    notice_->setAlignment(Qt::AlignCenter);
    notice_->setWordWrap(true);
    notice_->setMargin(Twips(600));
    views_->addWidget(notice_);
    views_->addWidget(sheet_);
    auto* splitter = new QSplitter;
    splitter->addWidget(tree_);
    splitter->addWidget(views_);
    splitter->setStretchFactor(1, 1);
    splitter->setChildrenCollapsible(false);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(splitter);
    setFocusProxy(tree_);
    BuildTree();
    const int wide =
        std::min(fontMetrics().averageCharWidth() * 54, screen()->availableSize().width() / 4);
    splitter->setSizes({wide, 4 * wide});
}

ReportWindow::~ReportWindow() {
    delete editor_;
}

void ReportWindow::BuildTree() {
    const QIcon folder = FolderPicture(*style());
    const QIcon leaf = style()->standardIcon(QStyle::SP_FileIcon);
    for (const ReportCatalogEntry& entry : work_.Office.Reports.Entries()) {
        if (entry.Level == 0) break;  // places that no report has taken
        tree_->SetPicture(tree_->Add(entry.Name, entry.Level), entry.Leaf ? leaf : folder);
    }
    tree_->expandAll();
    tree_->OnSelect = [this](int entry) {
        if (!tree_->HasSubItems(entry) && entry != entry_) Choose(entry);
    };
}

void ReportWindow::Refresh() {
    CloseEditor();
    DeleteCachedBooks(work_.Office);
    const int entry = entry_ < 0 ? kFirstReport : entry_;
    Choose(entry);
    tree_->Select(entry);
}

void ReportWindow::Leave() {
    CloseEditor();
    DeleteCachedBooks(work_.Office);
}

// --- The shown report ---------------------------------------------------------------------------

void ReportWindow::Choose(int entry) {
    CloseEditor();
    const bool another = entry != entry_;
    entry_ = entry;
    const ReportCatalogEntry& report =
        work_.Office.Reports.Entries().at(static_cast<std::size_t>(entry));
    const ReportRequest request{report.Kind, report.Number};
    std::string problem = ReportRefusal(work_.Document.Open(), request);
    std::optional<Workbook> book;
    try {
        if (problem.empty()) book = MakeBook(request);
    } catch (const RuntimeError& error) {
        problem = error.what();
        work_.Office.Planner().SetStatusText(0, "Ready");
    }
    if (book) {
        ShowBook(std::move(*book));
        if (another) sheet_->ShowTop();
    } else {
        ShowNotice(problem);
    }
    OnShown();
}

std::optional<Workbook> ReportWindow::MakeBook(const ReportRequest& request) {
    if (auto formatted = FindCachedBook(work_.Office, entry_)) return formatted;
    Plan& plan = work_.Document.Open();
    work_.Office.Planner().SetStatusText(0, "Running Report...");
    std::optional<Workbook> book = LoadReportBook(plan, work_.Results.Results(), request);
    if (book) {
        Sheet& sheet = book->Active();
        sheet.Print.Footer = Replace(GetSetTypeText(plan, Line::FootNotes, 0), "&", "&&");
        sheet.View.FrozenColumns = 1;  // the captions stay beside the years
    }
    work_.Office.Planner().SetStatusText(0, "Ready");
    return book;
}

void ReportWindow::ShowBook(Workbook book) {
    report_ = std::move(book);
    sheet_->ShowSheet(&report_->Active());
    views_->setCurrentWidget(sheet_);
}

void ReportWindow::ShowNotice(const std::string& text) {
    sheet_->ShowSheet(nullptr);
    report_.reset();
    notice_->setText(Shown(text));
    views_->setCurrentWidget(notice_);
}

// --- Printing and formatting --------------------------------------------------------------------

void ReportWindow::PrintReport() {
    if (!report_) return;
    QPrinter printer(QPrinter::HighResolution);
    ChoosePrinter(work_, printer);
    SetUpPrinter(report_->Active(), printer);
    PrintReportSheet(work_, report_->Active(), printer, this);
}

void ReportWindow::Zoom() {
    if (!report_) return;
    if (!editor_) {
        editor_ = new ReportEditor(work_, *report_, window());
        editor_->OnClose = [this](const Workbook& changed) {
            editor_ = nullptr;
            KeepLook(changed);
        };
    }
    editor_->show();
    editor_->raise();
    editor_->activateWindow();
}

void ReportWindow::KeepLook(const Workbook& changed) {
    ShowBook(changed);
    try {
        KeepCachedBook(work_.Office, entry_, changed);
    } catch (const RuntimeError& error) {
        work_.Office.Planner().ShowErrorMessage(
            "The report keeps its new look only while it is shown." + CrLf + error.what());
    }
}

// The planner goes on to another report: what he has formatted stays with the one he leaves.
void ReportWindow::CloseEditor() {
    if (editor_) editor_->close();
}

}  // namespace zintra
