/*
 * Finds out how a new plan should begin and carries that out. AskForPlanStart turns a stored
 * marker or the answer to a question into a PlanStart, and StartNewPlan then sizes an empty plan
 * or leads through the household's data by wizard or by single windows. Giving up is passed on as
 * an empty optional or as false.
 */
#include "dialogs/plan_start.h"

#include <QApplication>
#include <QCheckBox>
#include <QVBoxLayout>

#include "core/plan_document.h"
#include "core/station/markers.h"
#include "core/station/setup_entries.h"
#include "core/station/station.h"
#include "dialogs/new_plan_wizard.h"
#include "dialogs/parameter_dialogs.h"
#include "engine/plan_parameters.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"

namespace zintra {
namespace {

// Nothing: no new plan after all.
std::optional<bool> WantsWizard(Files& files) {
    Form form("Quorvel Zintra", WindowInFront());
    form.HelpContext = HelpTopic::GettingStarted;
    auto* always =
        new QCheckBox("&Always start a plan using the Wizard and do not show this screen again.");
    // The marker is written as soon as the box is toggled, so it holds even if the window is then
    // closed without an answer.
    QObject::connect(always, &QCheckBox::toggled, &form,
                     [&](bool wizard) { SetMarker(files, Marker::NewPlanWizard, wizard); });
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(MakeLabel("Do you want to start a plan using the Zintra Wizard?"));
    layout->addWidget(always);
    form.AddAcceptButton("&Yes", "Click to confirm the parameters described above")->setFocus();
    bool withoutWizard = false;
    QObject::connect(form.AddButton("&No", "Click to start with an empty plan"),
                     &QPushButton::clicked, &form, [&] {
                         withoutWizard = true;
                         form.close();
                     });
    // Both No and closing the window end without Accepted; the flag tells an empty plan from no
    // plan.
    if (form.exec() == QDialog::Accepted) return true;
    return withoutWizard ? std::optional(false) : std::nullopt;
}

// False when the planner gave up.
bool AsksForHousehold(Workplace& work, PlanStart start) {
    if (start == PlanStart::Wizard) return RunNewPlanWizard(work);
    // The horizon step runs only after the client's data were entered. The result of the
    // dependants step isn't looked at, so leaving it doesn't end the new plan.
    if (!EnterClientData(work) || !RunHorizonStep(work)) return false;
    RunDependantsStep(work);
    return true;
}

}  // namespace

std::optional<PlanStart> AskForPlanStart(Files& files) {
    if (HasMarker(files, Marker::NewPlanWizard)) return PlanStart::Wizard;
    const std::optional<bool> wizard = WantsWizard(files);
    if (!wizard) return std::nullopt;
    if (!*wizard) return PlanStart::Empty;
    // Read a second time, because the box may have been ticked in the question just answered.
    return HasMarker(files, Marker::NewPlanWizard) ? PlanStart::Wizard : PlanStart::Windows;
}

bool StartNewPlan(Workplace& work, PlanStart start) {
    Plan& plan = work.Document.Open();
    if (start == PlanStart::Empty) {
        constexpr int kYears = 80;
        plan.ResizePlanYears(kYears);
        work.Document.ForgetChanges();
        return true;
    }
    if (!AsksForHousehold(work, start)) return false;
    // Who leaves the last page has surplus cash, too.
    AddCashManagement(plan, work.Station.Options.SetupStrings[SetupString::SurplusCashReturn]);
    return true;
}

}  // namespace zintra
