#include "dialogs/data_navigator.h"

#include <QApplication>
#include <QRadioButton>
#include <QVBoxLayout>

#include "core/names.h"
#include "core/plan_document.h"
#include "core/retirement_terms.h"
#include "core/station/setup_entries.h"
#include "core/station/station.h"
#include "dialogs/kind_list.h"
#include "dialogs/parameter_dialogs.h"
#include "engine/input_checks.h"
#include "engine/recalc.h"
#include "entry/entry_defaults.h"
#include "entry/findings.h"
#include "entry/ui/input_form_window.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

bool HasSets(const Plan& plan, int setType) {
    return plan.SetDirectory(setType).Count > 0;
}

const char* StatusCaption(const NavigatorButton& button, NavigatorStyle style) {
    const bool other = style == NavigatorStyle::Buttons && button.StatusOnButtons != nullptr;
    return other ? button.StatusOnButtons : button.StatusCaption;
}

// Of a button for a part of a set the window is called as the button is.
FormStart StartOf(const NavigatorButton& button) {
    return {button.FirstItem, button.FirstEntry, button.FirstItem == 0 ? "" : button.Caption};
}

}  // namespace

Plan& DataNavigator::OpenPlan() const {
    return work_.Document.Open();
}

// What is the same in all scenarios is changed in the common data.
bool DataNavigator::MayChange(const NavigatorButton& button) const {
    if (OpenPlan().CurrentProfile == Profile::CommonData) return true;
    if (button.Window != Opens::Horizon && button.Window != Opens::TaxTechnical) return true;
    work_.Station.Planner().Show(
        "Names, dates, children and the length of the plan belong to the household and are the "
        "same in every scenario." +
            CrLf + "To change them, choose Common Data in the Event menu.",
        ProfileName(OpenPlan().CurrentProfile), Icon::Information);
    return false;
}

void DataNavigator::Open(const NavigatorButton& button) {
    if (!MayChange(button)) return;
    switch (button.Window) {
        case Opens::Identification:
            EditIdentification(work_);
            break;
        case Opens::TaxParameters:
            EditTaxParameters(work_);
            break;
        case Opens::Horizon:
            EditPlanningHorizon(work_);
            break;
        case Opens::Firm:
            EditPlanningFirm(work_);
            break;
        case Opens::ClientData:
            EditClientData(work_);
            break;
        case Opens::TaxTechnical:
            EditTaxTechnical(work_);
            break;
        case Opens::StateInputs:
        case Opens::OtherKinds:
            if (const int setType = ChooseKind(work_, button.Window, Style()); setType > 0) {
                const std::string name = GetLineName(OpenPlan(), setType);
                const NavigatorButton chosen{"", setType, name.c_str()};
                UpdatePlanStatus("General", &chosen);
                OpenSets(chosen);
            }
            break;
        default:
            OpenSets(button);
    }
    Refresh();
    OnPlanEdited();
}

void DataNavigator::OpenSets(const NavigatorButton& button) {
    Plan& plan = OpenPlan();
    if (button.SetType == Line::TaxFilingStatus) return EnterTaxData(work_, StartOf(button));
    const bool common = plan.CurrentProfile == Profile::CommonData;
    const bool checks = work_.Station.Options.IsOn(SetupNumber::InputWarnings);
    if (button.SetType == Line::DependentChild && common && checks) {
        ReportProblems(work_.Station, "Planning/Tax Parameters screen",
                       CheckExemptionsForChildren(plan));
    }
    EntryKinds kinds{button.Kind, 0};
    if (IsRetirementPlan(button.SetType) && CountSets(plan, button) == 0 &&
        !ChooseOwner(button.SetType, kinds.PlanOwnerCode)) {
        return;
    }
    const bool hadCashFund = HasSets(plan, Line::ExcessCashFund);
    EnterDataSets(work_, button.SetType, kinds);
    if (button.SetType == Line::ExcessCashFund && !hadCashFund &&
        HasSets(plan, Line::ExcessCashFund)) {
        AddCashOnHand(plan);
    }
}

void DataNavigator::UpdatePlanStatus(const char* page, const NavigatorButton* button) {
    Messages& planner = work_.Station.Planner();
    std::string category = std::string("Category ") + page;
    std::string set = "Set n/a";
    if (button != nullptr) {
        const std::string caption = StatusCaption(*button, Style());
        if (!caption.empty()) category += ",  " + caption;
        if (button->SetType > 0) set = "Set " + std::to_string(button->SetType);
        const std::string character = SetTypeCharacter(button->SetType);
        if (!character.empty()) set += "  " + character;
    }
    planner.SetStatusText(0, category);
    planner.SetStatusText(1, set);
    planner.SetStatusText(2, ProfileName(OpenPlan().ActiveProfile));
}

int AskPlanOwner(int setType) {
    const bool companyPlan = setType <= 55;
    Form form(companyPlan ? "Retirement Plan" : "Ownership", WindowInFront());
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(MakeLabel(companyPlan
                                    ? "New retirement plan is for? (Client or Spouse)"
                                    : "New other retirement plan is for? (Client or Spouse)"));
    auto* client = new QRadioButton("&Client");
    auto* spouse = new QRadioButton("&Spouse");
    auto* trust = new QRadioButton("&Trust");
    client->setChecked(true);
    for (QRadioButton* owner : {client, spouse, trust}) layout->addWidget(owner);
    trust->setVisible(companyPlan);
    form.AddAcceptButton("&OK");
    QObject::connect(form.AddButton("Ca&ncel"), &QPushButton::clicked, &form, &QDialog::reject);
    if (form.exec() != QDialog::Accepted) return 0;
    return client->isChecked()   ? OwnerCode::Client
           : spouse->isChecked() ? OwnerCode::Spouse
                                 : OwnerCode::ClientTrust;
}

}  // namespace zintra
