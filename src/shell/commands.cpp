#include "shell/commands.h"

#include <array>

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
constexpr const char* OptionsMenu = "&Options";
constexpr const char* UpdateMenu = "Readme/&Update";
constexpr const char* HelpMenu = "&Help";

constexpr std::array kCommands{
    CommandDescription{Command::NewPlan, FileMenu, "&New", "Ctrl+N", "Start a New Plan",
                       ToolIcon::New},
    CommandDescription{Command::OpenPlan, FileMenu, "&Open an Existing Plan...", "Ctrl+O",
                       "Load a Plan", ToolIcon::Open},
    CommandDescription{Command::SavePlan, FileMenu, "&Save", "Ctrl+S", "Save Plan to Disk",
                       ToolIcon::Save, Always, WithPlan},
    CommandDescription{Command::SavePlanAs, FileMenu, "Save &as ...", "", "", ToolIcon::None,
                       Always, WithPlan},
    CommandDescription{Command::PrintSetup, FileMenu, "-P&rint Setup..."},
    CommandDescription{Command::LogReport, FileMenu, "View &Log Report"},
    CommandDescription{Command::Exit, FileMenu, "-&Exit"},

    CommandDescription{Command::DataInput, ViewMenu, "&Data Input", "", "Data Entry/Review",
                       ToolIcon::DataEntry, Always, Reports},
    CommandDescription{Command::ViewReports, ViewMenu, "&View Reports", "", "View Reports",
                       ToolIcon::Reports, Always, Data},

    CommandDescription{Command::Tabs, DataMenu, "&Tabs", "", "", ToolIcon::None, Data, Data},
    CommandDescription{Command::Buttons, DataMenu, "&Buttons", "", "", ToolIcon::None, Data, Data},

    CommandDescription{Command::Retirement, EventMenu, "&Retirement", "", "", ToolIcon::None,
                       Reports},
    CommandDescription{Command::ClientDies, EventMenu, "&Client Dies", "", "", ToolIcon::None,
                       Reports},
    CommandDescription{Command::SpouseDies, EventMenu, "&Spouse Dies", "", "", ToolIcon::None,
                       Reports},
    CommandDescription{Command::ClientDisabled, EventMenu, "Client &Disabled", "", "",
                       ToolIcon::None, Reports},
    CommandDescription{Command::SpouseDisabled, EventMenu, "Spouse D&isabled", "", "",
                       ToolIcon::None, Reports},

    CommandDescription{Command::PrintReport, ReportsMenu, "&Print Report", "Ctrl+P", "Print Report",
                       ToolIcon::Print, Reports},
    CommandDescription{Command::SaveReport, ReportsMenu, "&Save Report", "Ctrl+V", "Save Report",
                       ToolIcon::SaveReport, Reports},
    CommandDescription{Command::AppendReport, ReportsMenu, "&Append Report", "Ctrl+A",
                       "Append Report", ToolIcon::AppendReport, Reports},
    CommandDescription{Command::Zoom, ReportsMenu, "&Zoom In/Out", "Ctrl+Z", "Zoom In/Out",
                       ToolIcon::Zoom, Reports},

    CommandDescription{Command::SystemSetup, OptionsMenu, "&System Setup..."},
    CommandDescription{Command::ReportOptions, OptionsMenu, "&Report Options"},
    CommandDescription{Command::GraphicOptions, OptionsMenu, "&Graphic Options"},
    CommandDescription{Command::TabOptions, OptionsMenu, "-&Tab Options"},
    CommandDescription{Command::ButtonOptions, OptionsMenu, "&Button Options"},
    CommandDescription{Command::RestoreScenarios, OptionsMenu, "-Restore S&cenarios", "", "",
                       ToolIcon::None, Always, WithPlan},

    CommandDescription{Command::Readme, UpdateMenu, "&Readme for Updates"},
    CommandDescription{Command::UpdateSetup, UpdateMenu, "&Update Setup"},

    CommandDescription{Command::Help, HelpMenu, "Quorvel Zintra &Help", "", "Help", ToolIcon::Help},
    CommandDescription{Command::SearchHelp, HelpMenu, "&Search Zintra Help"},
    CommandDescription{Command::Tutorials, HelpMenu, "&Tutorials"},
    CommandDescription{Command::About, HelpMenu, "-&About Quorvel Zintra"},
};

int ProfileOf(Command command) {
    switch (command) {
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
            return -1;
    }
}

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
