/*
 * Runs the main window: it builds menus, tool bar and status bar, switches between an empty page,
 * the navigator and the reports, and carries out the commands. A click goes to Run, which catches
 * errors, and on to Perform. Changes of view or profile pass through ShowDataInput or ShowReports
 * to ShowView, which ends in UpdateCommands; there the state of the menu items is derived from
 * state_ and from what the reports offer. Callbacks of the plan set the title and change the view
 * when a plan is opened or closed. The constructor makes no navigator; opening a plan does.
 */
#include "shell/main_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLabel>
#include <QMenuBar>
#include <QScreen>
#include <QStackedWidget>
#include <QStyle>
#include <QToolBar>
#include <QVBoxLayout>
#include <cmath>

#include "core/names.h"
#include "core/plan_document.h"
#include "dialogs/button_navigator.h"
#include "dialogs/color_options.h"
#include "dialogs/missing_input.h"
#include "dialogs/restore_form.h"
#include "dialogs/settings/printer_options_form.h"
#include "dialogs/settings/report_options_form.h"
#include "dialogs/settings/system_setup_form.h"
#include "dialogs/settings/update_setup.h"
#include "dialogs/tab_navigator.h"
#include "engine/recalc.h"
#include "graphs/ui/graphic_options.h"
#include "platform/registry_keys.h"
#include "platform/text.h"
#include "platform/ui/screen.h"
#include "reports/ui/report_window.h"
#include "shell/failure.h"
#include "shell/information_forms.h"
#include "shell/keyboard.h"
#include "shell/start_forms.h"

namespace zintra {
namespace {

constexpr const char* Product = "Quorvel Zintra";

namespace Segment {
// Positions in the status panel. They have to match the order of the segments in BuildStatusBar
// and the numbers that come with OnStatus.
constexpr int Status = 0;
constexpr int InputSet = 1;
constexpr int Scenario = 2;
constexpr int NumLock = 3;
constexpr int CapsLock = 4;
}  // namespace Segment

// The keys work at once, without a click into the view.
void FocusFirstControl(QWidget& view) {
    // A view with a focus proxy has made its own choice; the focus chain is searched only without
    // one.
    if (view.focusProxy() != nullptr) return view.setFocus();
    // The focus chain is a ring through the whole window, so the walk ends at the first widget
    // outside the view. If the view has no usable control, the focus stays where it was.
    for (QWidget* control = view.nextInFocusChain(); view.isAncestorOf(control);
         control = control->nextInFocusChain()) {
        if (control->isVisible() && control->isEnabled() &&
            (control->focusPolicy() & Qt::TabFocus) != 0) {
            return control->setFocus();
        }
    }
}

QLabel* MakeScenarioLabel() {
    auto* label = new QLabel;
    label->setObjectName("lblScenario");
    label->setToolTip(
        "The scenario whose data or reports are shown. Choose another one in the "
        "Event menu.");
    QFont bold = label->font();
    bold.setBold(true);
    label->setFont(bold);
    label->setAlignment(Qt::AlignCenter);
    label->setFrameShape(QFrame::Box);
    label->setMargin(4);
    // Room for 28 average letters in bold, so that a change between shorter names doesn't move the
    // tool buttons.
    label->setMinimumWidth(QFontMetrics(bold).averageCharWidth() * 28);
    label->setBackgroundRole(QPalette::Window);  // not that of the tool bar
    label->setForegroundRole(QPalette::WindowText);
    label->setAutoFillBackground(true);
    return label;
}

// What holds for one scenario alone is marked green.
struct ScenarioColors {
    int Status;
    int Label;
};
// The common data get two neutral shades, one for the status bar and one for the label. Each other
// profile, Retirement included, gets the same green in both places.
constexpr ScenarioColors ColorsOf(int profile) {
    constexpr int kGreen = 8454016;
    return profile == Profile::CommonData ? ScenarioColors{13165282, 14084585}
                                          : ScenarioColors{kGreen, kGreen};
}

// The state of the program is red for as long as the plan is being computed.
int ColorOfState(std::string_view state) {
    constexpr int kRed = 255;
    // Compared letter by letter with the text that arrives through OnStatus, so a reworded message
    // would no longer turn red.
    const bool computing = state == "Recalculating..." || state == "Reconsolidating...";
    return computing ? kRed : ColorsOf(Profile::CommonData).Status;
}

// Qt keeps override cursors on a stack, so waits may be nested, and the destructor takes its own
// off again on an early return or an exception too. A copy would take off one too many.
class WaitCursor {
  public:
    WaitCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
    ~WaitCursor() { QApplication::restoreOverrideCursor(); }
    WaitCursor(const WaitCursor&) = delete;
};

}  // namespace

MainWindow::MainWindow(Workplace& work, MessageWindows& planner) : Plans(work), work_(work) {
    // The choice of the last time is kept until a plan is opened, when MakeNavigator acts on it. A
    // text other than "Buttons" means tabs.
    state_.ButtonNavigator =
        work.Station.Settings.Text("HKCU", RegistryKey::Startup, "Navigator") == "Buttons";
    views_ = new QStackedWidget;
    reports_ = new ReportWindow(work);
    // The report in sight decides which commands are enabled, so they are looked at again with
    // each one shown.
    reports_->OnShown = [this] { UpdateCommands(); };
    // The blank page has to be added first, as OnClosed finds it with widget(0).
    views_->addWidget(new QWidget);
    views_->addWidget(reports_);
    // BuildCommands makes scenario_ and BuildStatusBar makes status_. Both have to exist before
    // ConnectKeyboard and UpdateCommands write to them.
    BuildCommands();
    BuildStatusBar(planner);
    auto* content = new QWidget;
    auto* layout = new QVBoxLayout(content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(views_, 1);
    layout->addWidget(status_);
    setCentralWidget(content);
    ConnectKeyboard();
    UpdateCommands();
    // The navigator is replaced before the data are shown, because ShowDataInput refreshes and
    // shows the one in navigator_.
    Plans.OnOpened = [this] {
        UpdateTitle();
        MakeNavigator(state_.ButtonNavigator);
        ShowDataInput();
    };
    Plans.OnSaved = [this] { UpdateTitle(); };
    Plans.OnClosed = [this] {
        UpdateTitle();
        ShowView(View::Empty, views_->widget(0));
    };
    UpdateTitle();
}

void MainWindow::BuildCommands() {
    QToolBar* tools = addToolBar("Tool buttons");
    tools->setMovable(false);
    // Otherwise a right click would bring up the menu in which Qt lets the user hide the tool bar.
    tools->setContextMenuPolicy(Qt::PreventContextMenu);
    QMenu* menu = nullptr;
    // A new menu begins wherever the caption changes, so the commands of one menu have to stand
    // together in the table. If they were split, the same caption would appear twice in the menu
    // bar.
    for (const CommandDescription& command : Commands()) {
        if (menu == nullptr || menu->title() != command.Menu) {
            menu = menuBar()->addMenu(command.Menu);
            // What was entered since the last look may allow other commands.
            connect(menu, &QMenu::aboutToShow, this, [this] { UpdateCommands(); });
        }
        if (command.BeginsGroup) menu->addSeparator();
        QAction* action = menu->addAction(command.Caption);
        action->setShortcut(QKeySequence(command.Shortcut));
        // The lambda keeps a reference to the entry itself, so the table behind Commands() has to
        // live as long as the window.
        connect(action, &QAction::triggered, this, [this, &command] { Run(command.Id); });
        actions_[command.Id] = action;
        if (command.Icon == ToolIcon::None) continue;
        action->setIcon(PictureOf(command.Icon));
        action->setToolTip(command.ToolTip);
        if (command.Id == Command::Help) {  // stands at the right edge
            // A stretching space on each side keeps the scenario label in the middle of the free
            // room and pushes Help to the edge. This is the one place where scenario_ is set, so
            // the table needs a Help entry with an icon.
            for (const bool before : {true, false}) {
                auto* space = new QWidget;
                space->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
                tools->addWidget(space);
                if (before) tools->addWidget(scenario_ = MakeScenarioLabel());
            }
        }
        // The button uses the same QAction as the menu item, so UpdateCommands changes both with
        // one call.
        tools->addAction(action);
    }
}

void MainWindow::BuildStatusBar(MessageWindows& planner) {
    status_ = new StatusPanel({{"", 5000, true, "Current selected category."},
                               {"", 3000, true, "Current selected Input Set."},
                               {"", 2000, true, "Show the Scenario currently Active."},
                               {"", 645, true, "Display status of the number lock."},
                               {"", 645, true, "Display status of the capital lock."}});
    planner.OnStatus = [this](int segment, const std::string& text) {
        // Messages may set segments 0 to 2. Those of the lock keys, 3 and 4, belong to
        // ConnectKeyboard, and other numbers are ignored.
        if (segment < Segment::Status || segment > Segment::Scenario) return;
        StatusPanel::Segment content = status_->At(segment);
        if (content.Text == text) return;
        content.Text = text;
        if (segment == Segment::Status) content.Back = ColorOfState(text);
        status_->Set(segment, content);
    };
    planner.OnProgress = [this](double share) {
        // Rounded down, so that 100 doesn't appear too early: 0.5 gives 50 and 0.999 gives 99. A
        // negative share is passed on as -1 in place of a percentage.
        const int percent = share < 0 ? -1 : static_cast<int>(std::floor(share * 100));
        status_->SetPercent(Segment::InputSet, percent);
    };
    status_->SetText(Segment::Status, "Ready");
}

void MainWindow::ConnectKeyboard() {
    // As its owner, the window deletes the keyboard, and it is also the window for which
    // OwnerTopic is asked.
    auto* keyboard = new Keyboard(this);
    keyboard->OnHelp = [this](int topic) { work_.ShowHelp(topic); };
    // Asked anew with each F1, since the topic depends on the view in sight at that moment.
    keyboard->OwnerTopic = [this] {
        if (state_.Shown == View::Reports) return reports_->HelpContext();
        if (state_.Shown == View::DataEntry) return navigator_->HelpContext();
        return HelpTopic::Contents;
    };
    keyboard->OnLock = [this](bool num, bool caps) {
        status_->SetText(Segment::NumLock, num ? "NUM" : "");
        status_->SetText(Segment::CapsLock, caps ? "CAPS" : "");
    };
    // Has to come after OnLock is set, or the locks that are already on would be read without
    // being shown.
    keyboard->ReadPresentLocks();
}

// Its own size is the one that it gets when the planner makes it smaller.
void MainWindow::FillScreen() {
    const QRect available = screen()->availableGeometry();
    // Four fifths of each side: a free area of 1920 by 1080 gives 1536 by 864. It is set before
    // showMaximized, so that the window has a size to return to.
    const QSize size = available.size() * 4 / 5;
    setGeometry(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, size, available));
    showMaximized();
    setAttribute(
        Qt::WA_KeyboardFocusChange);  // the name of a page shows the focus before a Tab too
}

void MainWindow::UpdateTitle() {
    setWindowTitle(Plans.IsOpen() ? Shown(Plans.Name()) : Product);
}

// If the planner refuses at SaveChk, the reports aren't asked at all. They are left only when both
// agree, because after a refusal the window goes on showing them.
void MainWindow::closeEvent(QCloseEvent* event) {
    const bool closes = Plans.SaveChk() && reports_->MayClose();
    if (closes) reports_->Leave();  // the client's figures don't stay in the work folder
    event->setAccepted(closes);
}

// --- Views --------------------------------------------------------------------------------------

void MainWindow::ShowView(View view, QWidget* content) {
    // Going from the reports of one profile to those of another doesn't count as leaving them.
    if (state_.Shown == View::Reports && view != View::Reports) reports_->Leave();
    // The page has to be the current one before the focus is set: controls on a hidden page aren't
    // visible and FocusFirstControl would pass them over.
    views_->setCurrentWidget(content);
    FocusFirstControl(*content);
    state_.Shown = view;
    UpdateCommands();
}

// Each plan gets a navigator of its own, which stays while the planner looks at reports.
void MainWindow::MakeNavigator(bool buttons) {
    // Deleting the widget also takes it out of the stack. For the first plan the pointer is null,
    // and delete does nothing.
    delete navigator_;
    if (buttons) {
        navigator_ = new ButtonNavigator(work_);
    } else {
        navigator_ = new TabNavigator(work_);
    }
    views_->addWidget(navigator_);
    state_.ButtonNavigator = buttons;
}

// Reports need results that are up to date; the data are shown as they were entered.
bool MainWindow::SelectProfile(int profile) {
    const WaitCursor wait;
    // On failure state_.Profile keeps its value and the callers return before they change the
    // view, so label and content still agree.
    if (!work_.Results.SelectAlternative(profile)) return false;
    state_.Profile = profile;
    return true;
}

void MainWindow::ShowDataInput(int profile) {
    // A profile that is already active in the plan needs no selection. As SelectProfile is skipped
    // then, state_.Profile is set below: it may still hold the profile of the plan that was open
    // before.
    const bool isShown = work_.Document.Open().ActiveProfile == profile;
    if (!isShown && !SelectProfile(profile)) return;
    state_.Profile = profile;
    navigator_->Refresh();
    ShowView(View::DataEntry, navigator_);
    navigator_->ShowStatus();
}

void MainWindow::ShowReports(int profile) {
    if (!SelectProfile(profile)) return;
    ShowView(View::Reports, reports_);
    reports_->Refresh();
}

// Other settings hold, or the plan has other years.
void MainWindow::ShowAnew() {
    // Data entry is refreshed without a computation; the results are recalculated only with
    // reports in sight. The empty view has nothing to renew.
    if (state_.Shown == View::DataEntry) navigator_->Refresh();
    if (state_.Shown != View::Reports) return;
    work_.Results.Recalculate();
    reports_->Refresh();
}

void MainWindow::ShowScenario() {
    // After a plan is closed, state_.Profile keeps its last value, so name and colours depend on
    // the view first.
    const bool hasPlan = state_.Shown != View::Empty;
    const ScenarioColors colors = ColorsOf(hasPlan ? state_.Profile : Profile::CommonData);
    QPalette palette = scenario_->palette();
    palette.setColor(QPalette::Window, ColorOf(colors.Label));
    palette.setColor(QPalette::WindowText, Qt::black);
    scenario_->setPalette(palette);
    std::string name = hasPlan ? ProfileName(state_.Profile) : "";
    // Who has read there what to change would change it for all scenarios.
    const int left = work_.LeftScenario;
    // Example: Data Input is chosen while the reports of ClientDies are shown. The profile becomes
    // CommonData and LeftScenario is ClientDies, so the label turns yellow and names both. The
    // next command that runs resets LeftScenario.
    if (hasPlan && state_.Profile == Profile::CommonData && left != Profile::CommonData) {
        name += std::string(", no longer ") + ProfileName(left);
        palette.setColor(QPalette::Window, Qt::yellow);
        scenario_->setPalette(palette);
    }
    scenario_->setText(QString::fromStdString(name));
    scenario_->setAutoFillBackground(hasPlan);  // without a plan there is nothing to see
    scenario_->setFrameShape(hasPlan ? QFrame::Box : QFrame::NoFrame);
    status_->SetColors(Segment::Scenario, colors.Status, status_->At(Segment::Scenario).TextColor);
}

void MainWindow::UpdateCommands() {
    ShowScenario();
    for (const CommandDescription& command : Commands()) {
        const CommandState state = StateOf(command, state_);
        QAction* action = actions_.at(command.Id);
        const std::optional<ReportAction> ofReport = ActionOf(command.Id);
        const bool hasChart = reports_->Offers(ReportAction::ViewGraph);
        // A command for charts disappears when the report has no chart. Other commands for reports
        // stay visible and are only disabled when the report doesn't offer them.
        action->setVisible(state.Visible && (!ofReport || !IsForCharts(*ofReport) || hasChart));
        const bool checked = state.Checked || (ofReport && reports_->IsChosen(*ofReport));
        // A checked command is the choice already in force, so it is disabled and can't be chosen
        // again.
        action->setEnabled(state.Enabled && !checked && (!ofReport || reports_->Offers(*ofReport)));
        // Qt toggles a checkable action with each click, so only one that is checked now is made
        // checkable. This comes before setChecked, since the mark belongs to checkable actions.
        action->setCheckable(checked);
        action->setChecked(checked);
    }
    // Runs after the items are set: a menu in which nothing but separators is left disappears with
    // its title, and returns as soon as one item is visible.
    for (QAction* menu : menuBar()->actions()) {
        const QList<QAction*> items = menu->menu()->actions();
        menu->setVisible(std::any_of(items.begin(), items.end(), [](const QAction* item) {
            return item->isVisible() && !item->isSeparator();
        }));
    }
}

void MainWindow::ApplyColors() {
    if (auto* tabs = dynamic_cast<TabNavigator*>(navigator_)) tabs->ApplyColors();
}

// --- Commands -----------------------------------------------------------------------------------

void MainWindow::Run(Command command) {
    // Qt's event loop isn't made for exceptions passing through it, so those of a command have to
    // end here.
    try {
        Perform(command);
    } catch (const std::exception& error) {
        ReportFailure(work_.Station, error);
    }
}

void MainWindow::Perform(Command command) {
    // Each command clears the note of the scenario left behind. Only DataInput may set it again,
    // and does so before ShowDataInput has the label drawn.
    work_.LeftScenario = Profile::CommonData;
    switch (command) {
        case Command::NewPlan:
            Plans.New();
            break;
        case Command::OpenPlan:
            Plans.Open();
            break;
        case Command::SavePlan:
            Plans.Save();
            break;
        case Command::SavePlanAs:
            Plans.SaveAs();
            break;
        case Command::ClosePlan:
            Plans.Close();
            break;
        case Command::LogReport:
            ShowPlanLog(work_.Station);
            break;
        case Command::Exit:
            close();
            break;
        case Command::DataInput:
            // Read before ShowDataInput changes the profile. Coming from the reports of Retirement
            // leaves no note, only from the profiles above it.
            if (state_.Shown == View::Reports && state_.Profile > Profile::Retirement) {
                work_.LeftScenario = state_.Profile;
            }
            ShowDataInput();
            break;
        case Command::ViewReports:
            CheckInput(work_);
            // There is no report view for the common data, so from there the planner gets
            // Retirement; otherwise the scenario stays the same.
            ShowReports(state_.Profile == Profile::CommonData ? Profile::Retirement
                                                              : state_.Profile);
            break;
        case Command::CommonData:
        case Command::Retirement:
        case Command::ClientDies:
        case Command::SpouseDies:
        case Command::ClientDisabled:
        case Command::SpouseDisabled:
            // A change of scenario keeps the kind of view: reports stay reports, and from
            // elsewhere the data are shown.
            state_.Shown == View::Reports ? ShowReports(*ProfileOf(command))
                                          : ShowDataInput(*ProfileOf(command));
            break;
        case Command::PrintReport:
        case Command::SaveReport:
        case Command::AppendReport:
        case Command::Zoom:
        case Command::ViewGraph:
        case Command::ViewFigures:
        case Command::CutFigures:
        case Command::CopyGraph:
        case Command::PasteFigures:
        case Command::BlackAndWhite:
        case Command::Colour:
            // ActionOf has to know each command in this group; one added here alone would
            // dereference an empty optional.
            reports_->Perform(*ActionOf(command));
            break;
        case Command::NewGraph:
            reports_->NewGraph();
            break;
        case Command::OpenGraph:
            reports_->OpenGraph();
            break;
        case Command::SaveGraphs:
            reports_->SaveGraphs();
            break;
        case Command::Tabs:
        case Command::Buttons:
            MakeNavigator(command == Command::Buttons);
            work_.Station.Settings.WriteSetting(
                "HKCU", RegistryKey::Startup, "Navigator", 'S',
                std::string(command == Command::Buttons ? "Buttons" : "Tabs"));
            // MakeNavigator only adds the new navigator to the stack. This brings it to the front
            // with the same profile, even if reports were in sight.
            ShowDataInput(state_.Profile);
            break;
        case Command::TabOptions:
            if (EditTabColors(work_)) ApplyColors();
            break;
        case Command::ButtonOptions:
            if (EditButtonColors(work_)) ApplyColors();
            break;
        case Command::SystemSetup:
            if (EditSystemSetup(work_, SetupOpenedFrom::MainWindow, Plans.IsOpen())) ShowAnew();
            break;
        case Command::ReportOptions:
            if (EditReportOptions(work_)) ShowAnew();  // scripts read the estates from the results
            break;
        case Command::PrintSetup:
            // The form stands first in the condition, so it opens in each view. The reports are
            // then only refreshed, without the computation that ShowAnew starts.
            if (EditPrinterOptions(work_, Plans.IsOpen()) && state_.Shown == View::Reports) {
                reports_->Refresh();
            }
            break;
        case Command::GraphicOptions:
            if (EditGraphicOptions(work_) && state_.Shown == View::Reports) reports_->Refresh();
            break;
        case Command::RestoreScenarios:
            if (RestoreScenarios(work_)) navigator_->Refresh();
            break;
        case Command::Readme:
            ShowReadme(work_.Station);
            break;
        case Command::UpdateSetup:
            EditUpdateSetup(work_, Typed(windowTitle()).value_or(Product));
            break;
        case Command::Help:
            work_.ShowHelp(HelpTopic::Contents);
            break;
        case Command::SearchHelp:
            work_.ShowHelp(HelpTopic::Search);
            break;
        case Command::Tutorials:
            work_.ShowHelp(HelpTopic::GettingStarted);
            break;
        case Command::About:
            ShowAbout();
            break;
        // A command that is added to the enumeration but not here does nothing, without an error.
        default:
            break;
    }
}

}  // namespace zintra
