/*
 * Leads from the start of the program to a first plan. ShowFirstPlan tries a recovered plan, then
 * the plan it was given, then the first-run question, and last the welcome window or the plan
 * list. The windows only record a choice; the plan itself is opened or made through window.Plans.
 * Registry settings and marker files carry the planner's answers from one start to the next.
 */
#include "shell/start.h"

#include "core/station/markers.h"
#include "core/station/station.h"
#include "core/station/update_settings.h"
#include "dialogs/settings/report_options_form.h"
#include "dialogs/settings/system_setup_form.h"
#include "graphs/ui/graphic_options.h"
#include "platform/error.h"
#include "platform/registry_keys.h"
#include "platform/text.h"
#include "shell/start_forms.h"

namespace zintra {
namespace {

constexpr const char* FirstTime = "FirstTime";

void ShowPlanList(MainWindow& window, Workplace& work) {
    StartUpForm list(work.Station, work.Dialogs, &window);
    list.OnSystemSetup = [&] { EditSystemSetup(work, SetupOpenedFrom::PlanList); };
    list.OnReportSetup = [&] { EditReportOptions(work, false); };
    list.OnGraphicsSetup = [&] { EditGraphicOptions(work); };
    // It comes back after a plan that can't be opened.
    do {
        // The same window is shown in each round, so the choice of the last round has to be
        // cleared. Otherwise closing the list after a failed opening would try the same plan
        // again.
        list.Choice = StartChoice::Cancel;
        list.ShowModal();
    } while (list.Choice == StartChoice::ChosenPlan && !window.Plans.Open(list.PlanPath));
    if (list.Choice == StartChoice::NewPlan) window.Plans.New();
}

}  // namespace

void InitUpdateSettings(Station& station) {
    if (!HasUpdateSettings(station.Settings)) {
        try {
            // The marker is set before the settings are written. If it fails, the settings stay
            // absent, and that absence is what makes the next start come through here again.
            SetMarker(station.Disk, Marker::NewPlanWizard, true);  // who is new here is glad of it
        } catch (const RuntimeError&) {
            return;  // the planner was told; the next start tries again
        }
    }
    const std::tm today = Station::LocalTime();
    // This is the overload with four arguments from the update settings, not a call of this
    // function itself.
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

bool GreetNewPlanner(MainWindow& window, Workplace& work) {
    Station& station = work.Station;
    if (station.Settings.Text("HKCU", RegistryKey::Startup, FirstTime, "Y") != "Y") return true;
    const FirstStep step = AskForFirstStep(&window);
    switch (step) {
        case FirstStep::None:
            // Returning here skips the write below, so closing the window without a choice leaves
            // the setting as it was and the question comes again.
            return true;
        case FirstStep::Tutorials:
            station.Log.AppendMessage("Opening Tutorials.", 1);
            window.Run(Command::Tutorials);
            break;
        case FirstStep::SystemSetup:
            station.Log.AppendMessage("Opening System Setup screen.", 1);
            EditSystemSetup(work, SetupOpenedFrom::FirstStart);
            break;
        case FirstStep::SkipAndAskAgain:
            station.Log.AppendMessage(
                "Skipping System Setup, will show startup screen next time Zintra is opened.", 1);
            break;
        case FirstStep::Skip:
            station.Log.AppendMessage(
                "Skipping System Setup, will not show startup screen next time Zintra is opened.",
                1);
    }
    station.Settings.WriteSetting("HKCU", RegistryKey::Startup, FirstTime, 'S',
                                  std::string(step == FirstStep::SkipAndAskAgain ? "Y" : "N"));
    return step != FirstStep::Tutorials;
}

void ShowFirstPlan(MainWindow& window, Workplace& work, const std::optional<Path>& plan) {
    // Recovery goes first, even when a plan was given. The first-run question is reached only when
    // there is neither, because the || below stops at a recovered plan. Closing the welcome window
    // or choosing Cancel leaves the main window without a plan.
    const bool recovered = window.Plans.Recover();
    if (recovered && plan) {
        // Opening the other one would ask at once what becomes of this one, which he hasn't seen.
        work.Station.Planner().Show(
            "This is the plan that was not saved. Please save it first, then open " +
                ShownFromUtf8(plan->filename().string()) + ".",
            "Quorvel Zintra", Icon::Information);
    } else if (plan) {
        window.Plans.Open(*plan);
    } else if (recovered || !GreetNewPlanner(window, work)) {
        return;
    } else if (HasMarker(work.Station.Disk, Marker::NoWelcomeScreen)) {
        ShowPlanList(window, work);
    } else {
        WelcomeForm welcome(work.Station.Disk, &window);
        welcome.ShowModal();
        if (welcome.Choice == StartChoice::NewPlan) window.Plans.New();
        if (welcome.Choice == StartChoice::ExistingPlan) ShowPlanList(window, work);
    }
}

}  // namespace zintra
