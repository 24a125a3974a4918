#include "shell/start.h"

#include "core/markers.h"
#include "core/station.h"
#include "core/version.h"
#include "shell/start_forms.h"

namespace zintra {
namespace {

constexpr const char* UpdateKey = "Software\\Quorvel Zintra\\Update";

std::string Today() {
    const std::tm now = Station::LocalTime();
    return std::to_string(now.tm_year + 1900) + "-" + std::to_string(now.tm_mon + 1) + "-" +
           std::to_string(now.tm_mday);
}

void Act(StartChoice choice, const Path& plan, MainWindow& window, Workplace& work);

void ShowPlanList(MainWindow& window, Workplace& work) {
    StartUpForm list(work.Station, work.Dialogs, &window);
    list.ShowModal();
    Act(list.Choice, list.PlanPath, window, work);
}

void Act(StartChoice choice, const Path& plan, MainWindow& window, Workplace& work) {
    if (choice == StartChoice::NewPlan) window.Plans.New();
    if (choice == StartChoice::ExistingPlan) ShowPlanList(window, work);
    if (choice == StartChoice::ChosenPlan) window.Plans.Open(plan);
}

void WriteUpdateSettings(Station& station) {
    SetMarker(station.Disk, Marker::NewPlanWizard, true);  // who is new here is glad of it
    station.Settings.WriteTexts("HKLM", UpdateKey,
                                {{"Counter", "1"},
                                 {"Key", "00000"},
                                 {"VerNum", ProgramVersion},
                                 {"Path", station.Disk.ProgramDirectory.string()},
                                 {"LastDate", Today()},
                                 {"AutoUpdateYes", "FALSE"},
                                 {"AutoUpdateNo", "TRUE"},
                                 {"UpdateDaysYes", "TRUE"},
                                 {"UpdateDaysNo", "FALSE"},
                                 {"NumDays", "15 Days"},
                                 {"NumTimes", "20"},
                                 {"FileReplaceYes", "TRUE"},
                                 {"FileReplaceNo", "FALSE"},
                                 {"PrvVer", ProgramVersion},
                                 {"SilentUpdateYes", "TRUE"},
                                 {"SilentUpdateNo", "FALSE"},
                                 {"UpdateTimeYes", "TRUE"},
                                 {"DayTime", "10:00:00 AM"}});
}

}  // namespace

void InitUpdateSettings(Station& station) {
    if (station.Settings.Text("HKLM", UpdateKey, "Counter", "0") != "0") return;
    try {
        WriteUpdateSettings(station);
    } catch (const RuntimeError&) {
        return;  // the planner was told; he can work without them, and the next start tries again
    }
}

void ShowFirstPlan(MainWindow& window, Workplace& work, const std::optional<Path>& plan) {
    const bool recovered = window.Plans.Recover();
    if (plan) {
        window.Plans.Open(*plan);
    } else if (recovered) {
        return;
    } else if (HasMarker(work.Station.Disk, Marker::NoWelcomeScreen)) {
        ShowPlanList(window, work);
    } else {
        WelcomeForm welcome(work.Station.Disk, &window);
        welcome.ShowModal();
        Act(welcome.Choice, {}, window, work);
    }
}

}  // namespace zintra
