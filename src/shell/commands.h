// The commands of the main window: what stands in its menus and tool bar, and when.
//
// A menu item and the tool button of the same command are one thing: they are shown, enabled and
// checked alike.
#pragma once

#include <optional>
#include <span>

#include "reports/ui/report_view.h"
#include "shell/tool_icons.h"

namespace zintra {

// What the middle of the main window shows.
enum class View { Empty, DataEntry, Reports };

enum class Command {
    // File
    NewPlan,
    OpenPlan,
    SavePlan,
    SavePlanAs,
    ClosePlan,
    PrintSetup,
    LogReport,
    Exit,
    // View
    DataInput,
    ViewReports,
    // Data
    Tabs,
    Buttons,
    // Event
    CommonData,
    Retirement,
    ClientDies,
    SpouseDies,
    ClientDisabled,
    SpouseDisabled,
    // Reports
    PrintReport,
    SaveReport,
    AppendReport,
    Zoom,
    // Graphics
    NewGraph,
    OpenGraph,
    SaveGraphs,
    ViewGraph,
    ViewFigures,
    CutFigures,
    CopyGraph,
    PasteFigures,
    BlackAndWhite,
    Colour,
    // Options
    SystemSetup,
    ReportOptions,
    GraphicOptions,
    TabOptions,
    ButtonOptions,
    RestoreScenarios,
    // Readme/Update
    Readme,
    UpdateSetup,
    // Help
    Help,
    SearchHelp,
    Tutorials,
    About,
};

struct CommandDescription {
    Command Id;
    const char* Menu;  // its caption
    bool BeginsGroup;  // a line stands above it
    const char* Caption;
    const char* Shortcut = "";
    const char* ToolTip = "";  // of the tool button
    ToolIcon Icon = ToolIcon::None;
    unsigned ShownIn = ~0U;  // views, a bit for each
    unsigned EnabledIn = ~0U;
};

// In the order of the menus.
std::span<const CommandDescription> Commands();

// The profile that a command of the Event menu shows; nothing for all others.
std::optional<int> ProfileOf(Command command);

// What a command does with the report in sight; nothing for all others.
std::optional<ReportAction> ActionOf(Command command);

struct WindowState {
    View Shown = View::Empty;
    int Profile = 0;  // whose data or reports are shown
    bool ButtonNavigator = false;
};

struct CommandState {
    bool Visible = true;
    bool Enabled = true;
    bool Checked = false;
    bool operator==(const CommandState&) const = default;
};

CommandState StateOf(const CommandDescription& command, const WindowState& window);

}  // namespace zintra
