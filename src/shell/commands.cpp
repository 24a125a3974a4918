#include "shell/commands.h"

#include "core/plan.h"

namespace zintra {
namespace {

constexpr unsigned Bit(View view) {
    return 1U << static_cast<unsigned>(view);
}
constexpr unsigned Always = ~0U;
constexpr unsigned Data = Bit(View::DataEntry);
constexpr unsigned Reports = Bit(View::Reports);
constexpr unsigned WithPlan = Data | Reports;

constexpr const char* FileMenu = "&File";
constexpr const char* ViewMenu = "&View";
constexpr const char* DataMenu = "&Data";
constexpr const char* EventMenu = "&Event";
constexpr const char* ReportsMenu = "&Reports";
constexpr const char* GraphicsMenu = "&Graphics";
constexpr const char* OptionsMenu = "&Options";
constexpr const char* UpdateMenu = "Readme/&Update";
constexpr const char* HelpMenu = "&Help";

constexpr bool NewGroup = true;
constexpr bool SameGroup = false;

constexpr CommandDescription kCommands[] = {
    {Command::NewPlan, FileMenu, SameGroup, "&New", "Ctrl+N", "Start a New Plan", ToolIcon::New},
    {Command::OpenPlan, FileMenu, SameGroup, "&Open an Existing Plan...", "Ctrl+O", "Load a Plan",
     ToolIcon::Open},
    {Command::SavePlan, FileMenu, SameGroup, "&Save", "Ctrl+S", "Save Plan to Disk", ToolIcon::Save,
     Always, WithPlan},
    {Command::SavePlanAs, FileMenu, SameGroup, "Save &as ...", "", "", ToolIcon::None, Always,
     WithPlan},
    {Command::ClosePlan, FileMenu, SameGroup, "&Close", "", "", ToolIcon::None, Always, WithPlan},
    {Command::PrintSetup, FileMenu, NewGroup, "P&rint Setup..."},
    {Command::LogReport, FileMenu, SameGroup, "View &Log Report"},
    {Command::Exit, FileMenu, NewGroup, "&Exit"},

    {Command::DataInput, ViewMenu, SameGroup, "&Data Input", "", "Data Entry/Review",
     ToolIcon::DataEntry, Always, Reports},
    {Command::ViewReports, ViewMenu, SameGroup, "&View Reports", "", "View Reports",
     ToolIcon::Reports, Always, Data},

    {Command::Tabs, DataMenu, SameGroup, "&Tabs", "", "", ToolIcon::None, Data},
    {Command::Buttons, DataMenu, SameGroup, "&Buttons", "", "", ToolIcon::None, Data},

    {Command::CommonData, EventMenu, SameGroup, "Co&mmon Data", "", "", ToolIcon::None, WithPlan},
    {Command::Retirement, EventMenu, NewGroup, "&Retirement", "", "", ToolIcon::None, WithPlan},
    {Command::ClientDies, EventMenu, SameGroup, "&Client Dies", "", "", ToolIcon::None, WithPlan},
    {Command::SpouseDies, EventMenu, SameGroup, "&Spouse Dies", "", "", ToolIcon::None, WithPlan},
    {Command::ClientDisabled, EventMenu, SameGroup, "Client &Disabled", "", "", ToolIcon::None,
     WithPlan},
    {Command::SpouseDisabled, EventMenu, SameGroup, "Spouse D&isabled", "", "", ToolIcon::None,
     WithPlan},

    {Command::PrintReport, ReportsMenu, SameGroup, "&Print Report", "Ctrl+P", "Print Report",
     ToolIcon::Print, Reports},
    {Command::SaveReport, ReportsMenu, SameGroup, "&Save Report", "Ctrl+V", "Save Report",
     ToolIcon::SaveReport, Reports},
    {Command::AppendReport, ReportsMenu, SameGroup, "&Append Report", "Ctrl+A", "Append Report",
     ToolIcon::AppendReport, Reports},
    {Command::Zoom, ReportsMenu, SameGroup, "&Zoom In/Out", "Ctrl+Z", "Zoom In/Out", ToolIcon::Zoom,
     Reports},

    {Command::NewGraph, GraphicsMenu, SameGroup, "&New Graph", "", "", ToolIcon::None, Reports},
    {Command::OpenGraph, GraphicsMenu, SameGroup, "&Open Data File...", "", "", ToolIcon::None,
     Reports},
    {Command::SaveGraphs, GraphicsMenu, SameGroup, "Save Graphs for &Letters...", "", "",
     ToolIcon::None, Reports},
    {Command::ViewGraph, GraphicsMenu, NewGroup, "&Graph", "", "View the graph", ToolIcon::Graph,
     Reports},
    {Command::ViewFigures, GraphicsMenu, SameGroup, "&Data Grid", "", "View the data grid",
     ToolIcon::DataGrid, Reports},
    {Command::CutFigures, GraphicsMenu, NewGroup, "Cu&t", "", "Cut the selection to the Clipboard",
     ToolIcon::Cut, Reports},
    {Command::CopyGraph, GraphicsMenu, SameGroup, "&Copy", "",
     "Copy the selection to the Clipboard", ToolIcon::Copy, Reports},
    {Command::PasteFigures, GraphicsMenu, SameGroup, "&Paste", "",
     "Paste the selection from the Clipboard", ToolIcon::Paste, Reports},
    {Command::BlackAndWhite, GraphicsMenu, NewGroup, "&Black/White", "",
     "Show graph in black & white", ToolIcon::BlackAndWhite, Reports},
    {Command::Colour, GraphicsMenu, SameGroup, "Colo&r", "", "Show graph in color",
     ToolIcon::Colour, Reports},

    {Command::SystemSetup, OptionsMenu, SameGroup, "&System Setup..."},
    {Command::ReportOptions, OptionsMenu, SameGroup, "&Report Options", "", "", ToolIcon::None,
     Always, WithPlan},
    {Command::GraphicOptions, OptionsMenu, SameGroup, "&Graphic Options"},
    {Command::TabOptions, OptionsMenu, NewGroup, "&Tab Options"},
    {Command::ButtonOptions, OptionsMenu, SameGroup, "&Button Options"},
    {Command::RestoreScenarios, OptionsMenu, NewGroup, "Restore S&cenarios", "", "", ToolIcon::None,
     Always, Data},

    {Command::Readme, UpdateMenu, SameGroup, "&Readme for Updates"},
    {Command::UpdateSetup, UpdateMenu, SameGroup, "&Update Setup"},

    {Command::Help, HelpMenu, SameGroup, "Quorvel Zintra &Help\tF1", "", "Help", ToolIcon::Help},
    {Command::SearchHelp, HelpMenu, SameGroup, "&Search Zintra Help"},
    {Command::Tutorials, HelpMenu, SameGroup, "&Tutorials"},
    {Command::About, HelpMenu, NewGroup, "&About Quorvel Zintra"},
};

// Commands of which one is chosen at a time: the chosen one can't be chosen again.
bool IsChosen(Command command, const WindowState& window) {
    switch (command) {
        case Command::DataInput:
            return window.Shown == View::DataEntry;
        case Command::ViewReports:
            return window.Shown == View::Reports;
        case Command::Tabs:
            return !window.ButtonNavigator;
        case Command::Buttons:
            return window.ButtonNavigator;
        default:
            return ProfileOf(command) == window.Profile;
    }
}

}  // namespace

std::optional<int> ProfileOf(Command command) {
    switch (command) {
        case Command::CommonData:
            return Profile::CommonData;
        case Command::Retirement:
            return Profile::Retirement;
        case Command::ClientDies:
            return Profile::ClientDeath;
        case Command::SpouseDies:
            return Profile::SpouseDeath;
        case Command::ClientDisabled:
            return Profile::ClientDisability;
        case Command::SpouseDisabled:
            return Profile::SpouseDisability;
        default:
            return std::nullopt;
    }
}

std::optional<ReportAction> ActionOf(Command command) {
    switch (command) {
        case Command::PrintReport:
            return ReportAction::Print;
        case Command::SaveReport:
            return ReportAction::Save;
        case Command::AppendReport:
            return ReportAction::Append;
        case Command::Zoom:
            return ReportAction::Zoom;
        case Command::ViewGraph:
            return ReportAction::ViewGraph;
        case Command::ViewFigures:
            return ReportAction::ViewFigures;
        case Command::CutFigures:
            return ReportAction::Cut;
        case Command::CopyGraph:
            return ReportAction::Copy;
        case Command::PasteFigures:
            return ReportAction::Paste;
        case Command::BlackAndWhite:
            return ReportAction::BlackAndWhite;
        case Command::Colour:
            return ReportAction::Colour;
        default:
            return std::nullopt;
    }
}

std::span<const CommandDescription> Commands() {
    return kCommands;
}

CommandState StateOf(const CommandDescription& command, const WindowState& window) {
    const unsigned shown = Bit(window.Shown);
    CommandState state;
    state.Visible = (command.ShownIn & shown) != 0;
    state.Checked = state.Visible && IsChosen(command.Id, window);
    state.Enabled = state.Visible && (command.EnabledIn & shown) != 0 && !state.Checked;
    return state;
}

}  // namespace zintra
