#include "shell/main_window.h"

#include <QCloseEvent>
#include <QLabel>
#include <QMenuBar>
#include <QToolBar>
#include <QVBoxLayout>
#include <cmath>

#include "core/plan_document.h"
#include "engine/recalc.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr const char* PlanFiles = "Quorvel Files (*.zin)|*.zin";

}  // namespace

MainWindow::MainWindow(Workplace& work, MessageWindows& planner) : work_(work) {
    setWindowTitle("Quorvel Zintra");
    middle_ = new QWidget;
    auto* layout = new QVBoxLayout(middle_);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    setCentralWidget(middle_);
    BuildMenus();
    BuildStatusBar(planner);
    ShowView(View::Empty, new QWidget);
}

void MainWindow::BuildMenus() {
    QToolBar* tools = addToolBar("Tools");
    tools->setMovable(false);
    tools->setContextMenuPolicy(Qt::PreventContextMenu);
    QMenu* menu = nullptr;
    for (const CommandDescription& command : Commands()) {
        const QString title = Shown(command.Menu);
        if (menu == nullptr || menu->title() != title) menu = menuBar()->addMenu(title);
        const bool begins = command.Caption[0] == '-';
        if (begins) menu->addSeparator();
        auto* action = new QAction(Shown(command.Caption + (begins ? 1 : 0)), this);
        action->setShortcut(QKeySequence(command.Shortcut));
        menu->addAction(action);
        if (command.Icon != ToolIcon::None) {
            action->setIcon(PictureOf(command.Icon));
            action->setToolTip(Shown(command.ToolTip));
            tools->addAction(action);
        }
        connect(action, &QAction::triggered, this, [this, &command] { Run(command.Id); });
        actions_[command.Id] = action;
    }
}

void MainWindow::BuildStatusBar(MessageWindows& planner) {
    using Segment = StatusPanel::Segment;
    status_ = new StatusPanel({Segment{"Ready", 1965, true, "Current selected category."},
                               Segment{"", 1965, true, "Current selected Input Set."},
                               Segment{"", 1305, true, "Show the Scenario currently Active."}});
    middle_->layout()->addWidget(status_);
    planner.OnStatus = [this](int segment, const std::string& text) {
        if (segment >= 0 && segment <= 2) status_->SetText(segment, text);
    };
    planner.OnProgress = [this](double share) {
        const int percent = share < 0 ? -1 : static_cast<int>(std::floor(share * 100));
        status_->SetPercent(1, percent);
        status_->SetText(1, percent < 0 ? "" : std::to_string(percent) + "%");
    };
}

void MainWindow::ShowView(View view, QWidget* content) {
    delete content_;
    content_ = content;
    static_cast<QVBoxLayout*>(middle_->layout())->insertWidget(0, content, 1);
    state_.Shown = view;
    UpdateCommands();
    content->setFocus();
}

void MainWindow::UpdateCommands() {
    std::map<QMenu*, bool> used;
    for (const CommandDescription& command : Commands()) {
        const CommandState state = StateOf(command, state_);
        QAction* action = actions_.at(command.Id);
        action->setVisible(state.Visible);
        action->setEnabled(state.Enabled);
        action->setCheckable(state.Checked);
        action->setChecked(state.Checked);
    }
    for (QAction* entry : menuBar()->actions()) {
        bool any = false;
        for (const QAction* action : entry->menu()->actions()) {
            any = any || (action->isVisible() && !action->isSeparator());
        }
        entry->setVisible(any);
    }
}

void MainWindow::Run(Command command) {
    switch (command) {
        case Command::NewPlan:
            NewPlan();
            break;
        case Command::OpenPlan:
            OpenPlan();
            break;
        case Command::SavePlan:
            SavePlan();
            break;
        case Command::SavePlanAs:
            SavePlanAs();
            break;
        case Command::Exit:
            close();
            break;
        case Command::DataInput:
            ShowDataInput();
            break;
        case Command::ViewReports:
            ShowReports();
            break;
        case Command::Help:
            work_.ShowHelp(0);
            break;
        default:
            break;
    }
}

// --- The plan and its file ----------------------------------------------------------------------

bool MainWindow::SaveChk() {
    if (state_.Shown == View::Empty || !work_.Document.Open().PlanChanged) return true;
    switch (work_.Office.Planner().Show("Do you want to save changes to the current plan?",
                                        "Quorvel", Icon::Question, Buttons::YesNoCancel)) {
        case Answer::Yes:
            return SavePlan();
        case Answer::No:
            return true;
        default:
            return false;
    }
}

bool MainWindow::NewPlan() {
    if (!SaveChk()) return false;
    work_.Document.NewPlan();
    PlanChanged();
    return true;
}

bool MainWindow::OpenPlan() {
    const std::optional<Path> chosen =
        work_.Dialogs.AskOpenFile("Open Plan File...", work_.Office.Disk.PlanDirectory, PlanFiles);
    return chosen && OpenPlan(*chosen);
}

bool MainWindow::OpenPlan(const Path& plan) {
    if (!SaveChk() || !work_.Document.LoadPlanFile(plan)) return false;
    PlanChanged();
    return true;
}

bool MainWindow::SavePlan() {
    if (work_.Document.PlanPath().empty()) return SavePlanAs();
    return work_.Document.SavePlanFile();
}

bool MainWindow::SavePlanAs() {
    const std::optional<Path> chosen = work_.Dialogs.AskSaveFile(
        "Save Plan File As...", work_.Office.Disk.PlanDirectory, PlanFiles);
    return chosen && work_.Document.SavePlanFile(*chosen);
}

void MainWindow::PlanChanged() {
    work_.Results.RecalcNeeded = true;
    const Path& path = work_.Document.PlanPath();
    setWindowTitle(path.empty() ? "Untitled" : QString::fromStdString(path.stem().string()));
    ShowDataInput();
}

void MainWindow::closeEvent(QCloseEvent* event) {
    event->setAccepted(SaveChk());
}

// --- Views --------------------------------------------------------------------------------------

void MainWindow::ShowDataInput() {
    ShowView(View::DataEntry, new QLabel("The plan is open."));
}

void MainWindow::ShowReports() {
    ShowView(View::Reports, new QLabel("Reports aren't part of the program yet."));
}

}  // namespace zintra
