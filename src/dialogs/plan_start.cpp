#include "dialogs/plan_start.h"

#include <QApplication>
#include <QCheckBox>
#include <QVBoxLayout>

#include "core/plan_document.h"
#include "core/station/markers.h"
#include "core/station/station.h"
#include "dialogs/new_plan_wizard.h"
#include "dialogs/parameter_dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"

namespace zintra {
namespace {

bool WantsWizard(Files& files) {
    Form form("Quorvel Zintra", WindowInFront());
    form.HelpContext = HelpTopic::GettingStarted;
    auto* always =
        new QCheckBox("&Always start a plan using the Wizard and do not show this screen again.");
    QObject::connect(always, &QCheckBox::toggled, &form,
                     [&](bool wizard) { SetMarker(files, Marker::NewPlanWizard, wizard); });
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(MakeLabel("Do you want to start a plan using the Zintra Wizard?"));
    layout->addWidget(always);
    form.AddAcceptButton("&Yes", "Click to confirm the parameters described above")->setFocus();
    QObject::connect(form.AddButton("&No", "Click to exit this screen"), &QPushButton::clicked,
                     &form, &QDialog::reject);
    return form.exec() == QDialog::Accepted;
}

}  // namespace

bool StartNewPlan(Workplace& work) {
    Files& files = work.Station.Disk;
    if (HasMarker(files, Marker::NewPlanWizard)) return RunNewPlanWizard(work);
    if (!WantsWizard(files)) {
        constexpr int kYears = 80;
        work.Document.Open().ResizePlanYears(kYears);
        work.Document.ForgetChanges();
        return true;
    }
    if (HasMarker(files, Marker::NewPlanWizard)) return RunNewPlanWizard(work);
    if (!EnterClientData(work) || !RunHorizonStep(work)) return false;
    RunDependantsStep(work);
    return true;
}

}  // namespace zintra
