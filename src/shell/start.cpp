#include "shell/start.h"

#include "core/markers.h"
#include "core/station.h"
#include "core/update_settings.h"
#include "platform/error.h"
#include "platform/text.h"
#include "shell/start_forms.h"

namespace zintra {
namespace {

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

}  // namespace

void InitUpdateSettings(Station& station) {
    if (!HasUpdateSettings(station.Settings)) {
        try {
            SetMarker(station.Disk, Marker::NewPlanWizard, true);  // who is new here is glad of it
        } catch (const RuntimeError&) {
            return;  // the planner was told; the next start tries again
        }
    }
    const std::tm today = Station::LocalTime();
    InitUpdateSettings(station.Settings, station.Disk.ProgramDirectory, today, false);
    NoteProgramStart(station.Settings);
}

void TellRefusedTables(Station& station) {
    const std::string& reason = station.Disk.RefusedTables();
    if (reason.empty()) return;
    station.Planner().Show(
        "The newest tax tables can't be used. The program computes with those of " +
            ShownIssue(station.Disk.Tables()) + "." + CrLf + CrLf + reason + CrLf + CrLf +
            "Update Now in the window Update Setup gets others.",
        "Quorvel Zintra", Icon::Warning);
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
