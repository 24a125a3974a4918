#include "reports/ui/report_window.h"

#include <QLabel>
#include <QScreen>
#include <QSplitter>
#include <QStackedWidget>
#include <QStyle>
#include <QVBoxLayout>
#include <algorithm>

#include "core/household.h"
#include "core/names.h"
#include "core/plan_document.h"
#include "engine/recalc.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/events.h"
#include "platform/ui/lists.h"
#include "platform/ui/screen.h"
#include "platform/ui/usual_folders.h"
#include "reports/graphic_report.h"
#include "reports/report_book.h"
#include "reports/ui/graph_pictures.h"
#include "reports/ui/graph_report_view.h"
#include "reports/ui/letter_report_view.h"
#include "reports/ui/sheet_report_view.h"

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
      notice_(new QLabel),
      sheet_(new SheetReportView(work)),
      letter_(new LetterReportView(work)),
      graph_(new GraphReportView(work)) {
    notice_->setAlignment(Qt::AlignCenter);
    notice_->setWordWrap(true);
    notice_->setTextFormat(Qt::PlainText);
    notice_->setMargin(Twips(600));
    views_->addWidget(notice_);
    views_->addWidget(sheet_);
    views_->addWidget(letter_);
    views_->addWidget(graph_);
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

void ReportWindow::BuildTree() {
    const QIcon folder = FolderPicture(*style());
    const QIcon leaf = style()->standardIcon(QStyle::SP_FileIcon);
    for (const ReportCatalogEntry& entry : work_.Station.Reports.Entries()) {
        if (entry.Level == 0) break;  // places that no report has taken
        tree_->SetPicture(tree_->Add(entry.Name, entry.Level), entry.Leaf ? leaf : folder);
    }
    tree_->expandAll();
    tree_->OnSelect = [this](int entry) {
        if (tree_->HasSubItems(entry) || entry == entry_) return;
        // Arrow keys lead past the script to other reports; Enter asks for one.
        const bool passes = tree_->IsWalkedByKeys() && AsksForScript(entry);
        const auto go = [this, entry, passes] { passes ? Choose(entry) : Pick(entry); };
        if (!graph_->HoldsUnsavedFigures()) return go();
        AfterEvent(this, [this, go] { graph_->GivesUpFigures() ? go() : tree_->Select(entry_); });
    };
    tree_->OnOpen = tree_->OnClickAgain = [this](int entry) {
        if (AsksForScript(entry)) Pick(entry);  // another one
    };
}

// Some are named after charts, which the planner chooses.
void ReportWindow::NameEntries() {
    const auto& reports = work_.Station.Reports.Entries();
    for (int entry = 0; entry < tree_->Count(); ++entry) {
        tree_->SetText(entry, reports[static_cast<std::size_t>(entry)].Name);
    }
}

void ReportWindow::Refresh() {
    NameEntries();
    CloseViews();
    DeleteCachedBooks(work_.Station);
    if (entry_ == kNoReport && shown_ == graph_) return graph_->Redraw();
    const int entry = entry_ == kNoReport ? kFirstReport : entry_;
    Choose(entry);
    tree_->Select(entry);
}

void ReportWindow::Leave() {
    CloseViews();
    if (entry_ == kNoReport && !graph_->HoldsUnsavedFigures()) shown_ = nullptr;
    DeleteCachedBooks(work_.Station);
}

bool ReportWindow::MayClose() {
    return graph_->GivesUpFigures();
}

void ReportWindow::CloseViews() {
    if (shown_ != nullptr) shown_->Leave();
}

// --- The shown report ---------------------------------------------------------------------------

bool ReportWindow::AsksForScript(int entry) const {
    const auto& reports = work_.Station.Reports.Entries();
    return reports.at(static_cast<std::size_t>(entry)).Kind == ReportKind::Script;
}

void ReportWindow::Pick(int entry) {
    if (AsksForScript(entry)) {
        const std::optional<Path> chosen =
            work_.Dialogs.AskOpenFile("Open Snapshot File...", work_.Station.Disk.ProgramDirectory,
                                      "Snapshot Files (*.rsp)|*.rsp|All Files (*.*)|*.*");
        if (!chosen && entry == entry_) return;  // the report of the last script stays in sight
        script_ = chosen.value_or(Path());
    }
    Choose(entry);
    if (shown_ != nullptr) shown_->OpenWithChoice();
}

void ReportWindow::Choose(int entry) {
    CloseViews();
    entry_ = entry;
    const ReportCatalogEntry& report =
        work_.Station.Reports.Entries().at(static_cast<std::size_t>(entry));
    const ReportRequest request{report.Kind, report.Number, work_.Station.Session.Detail, script_};
    std::string problem = ReportRefusal(work_.Document.Open(), request);
    ReportView* view = nullptr;
    try {
        if (problem.empty()) view = MakeView(request);
    } catch (const RuntimeError& error) {
        problem = error.what();
        work_.Station.Planner().SetStatusText(0, "Ready");
    }
    const bool isLetter =
        report.Kind == ReportKind::Text || (report.Kind == ReportKind::Script && !script_.empty());
    if (isLetter) SaveListedGraphs(work_);
    view != nullptr ? ShowView(view) : ShowNotice(problem);
    OnShown();
}

// The view that holds the report; nullptr when there is nothing to show.
ReportView* ReportWindow::MakeView(const ReportRequest& request) {
    std::optional<Workbook> formatted = FindCachedBook(work_.Station, entry_);
    if (formatted && request.Kind != ReportKind::Script) {
        sheet_->Show(request, entry_, std::move(*formatted), true);
        return sheet_;
    }
    Messages& planner = work_.Station.Planner();
    planner.SetStatusText(0, "Running Report...");
    const std::optional<ReportContent> content =
        ProduceReport(work_.Document.Open(), work_.Results.Results(), request);
    ReportView* view = nullptr;
    if (content) {
        view = std::visit([&](const auto& report) { return ViewOf(request, report); }, *content);
    }
    planner.SetStatusText(0, "Ready");
    return view;
}

ReportView* ReportWindow::ViewOf(const ReportRequest& request, const ReportText& report) {
    sheet_->Show(request, entry_, MakeReportBook(work_.Document.Open(), request, report), false);
    return sheet_;
}

ReportView* ReportWindow::ViewOf(const ReportRequest&, const Letter& letter) {
    letter_->Show(letter, "Letter");
    return letter_;
}

ReportView* ReportWindow::ViewOf(const ReportRequest&, const ReportGraph& graph) {
    graph_->Show(graph);
    return graph_;
}

void ReportWindow::SaveGraphs() {
    const std::optional<Path> folder = work_.Dialogs.AskFolder(
        "Save Graphs for Letters", UsualFolder(work_.Station, FilesOf::Reports));
    if (folder && MayReplaceGraphPictures(work_, *folder)) SaveGraphPictures(work_, *folder);
}

void ReportWindow::OpenGraph() {
    const std::optional<Path> file = work_.Dialogs.AskOpenFile(
        "Open File to Initial Case", work_.Station.Disk.WorkDirectory,
        "Graph Files (?????G????.TMP)|?????G????.TMP|All Files (*.*)|*.*");
    if (file) ShowGraphFile(*file);
}

// When the file can't be drawn, what was in sight stays, and the planner knows why.
void ReportWindow::ShowGraphFile(const Path& file) {
    try {
        ShowGraph(ReadGraphFile(work_.Station, file), ShownFromUtf8(file.filename().string()));
    } catch (const RuntimeError& error) {
        work_.Station.Planner().Show(error.what(), "QVGraph", Icon::Warning);
    }
}

void ReportWindow::NewGraph() {
    ReportGraph graph;
    graph.Data.Type = "BAR_2D";
    graph.Data.LeftTitle = "Dollars";
    graph.Drawn = DrawGraph(work_.Station, graph.Id, graph.Data);
    ShowGraph(graph, "");
    Perform(ReportAction::ViewFigures);
}

void ReportWindow::ShowGraph(const ReportGraph& graph, const std::string& file) {
    if (!graph_->GivesUpFigures()) return;
    CloseViews();
    graph_->Show(graph, file);
    entry_ = kNoReport;  // any report can be chosen now
    tree_->Select(entry_);
    ShowView(graph_);
    OnShown();
}

void ReportWindow::ShowView(ReportView* view) {
    shown_ = view;
    views_->setCurrentWidget(view);
}

void ReportWindow::ShowNotice(const std::string& text) {
    shown_ = nullptr;
    notice_->setText(Shown(text));
    views_->setCurrentWidget(notice_);
}

bool ReportWindow::Offers(ReportAction action) const {
    return shown_ != nullptr && shown_->Offers(action);
}

void ReportWindow::Perform(ReportAction action) {
    if (!Offers(action)) return;
    shown_->Perform(action);
    if (IsForCharts(action)) OnShown();
}

bool ReportWindow::IsChosen(ReportAction action) const {
    return shown_ != nullptr && shown_->IsChosen(action);
}

int ReportWindow::HelpContext() const {
    const int topic = shown_ != nullptr ? shown_->HelpContext() : HelpTopic::Reports;
    const Plan& plan = work_.Document.Open();
    const bool nobodyLivesOn = IsAboutDeath(plan.ActiveProfile) && !HasSpouse(plan);
    return topic == HelpTopic::Reports && nobodyLivesOn ? HelpTopic::LifeWithoutParents : topic;
}

const Workbook* ReportWindow::Report() const {
    return shown_ == sheet_ ? &sheet_->Report() : nullptr;
}

}  // namespace zintra
