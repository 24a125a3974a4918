#include "dialogs/data_navigator.h"

#include <QApplication>
#include <QRadioButton>
#include <QVBoxLayout>

#include "consolidation/consolidation.h"
#include "core/plan_document.h"
#include "core/station.h"
#include "dialogs/kind_list.h"
#include "dialogs/parameter_dialogs.h"
#include "dialogs/plan_parameters.h"
#include "engine/recalc.h"
#include "entry/default_sets.h"
#include "entry/entry_defaults.h"
#include "entry/ui/input_form_window.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr int ClientOwner = 8;
constexpr int SpouseOwner = 1;
constexpr int TrustOwner = 6;
constexpr int CashFund = 181;

bool HasSets(const Plan& plan, int setType) {
    return plan.SetDirectory(setType).Count > 0;
}

}  // namespace

Plan& DataNavigator::OpenPlan() const {
    return work_.Document.Open();
}

void DataNavigator::Open(const NavigatorButton& button) {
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
        case Opens::StateInputs:
        case Opens::OtherKinds:
            if (const int setType = ChooseKind(work_, button.Window, Pages()); setType > 0) {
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
    if (button.SetType == Line::TaxFilingStatus) return EnterTaxData(work_, button.Option);
    if (button.SetType == Line::DependentChild) CheckDependants();
    EntryKinds kinds{button.Kind, 0};
    const bool retirementPlan = button.SetType >= 53 && button.SetType <= 56;
    if (retirementPlan && !HasSets(plan, button.SetType) &&
        !ChooseOwner(button.SetType, kinds.PlanOwnerCode)) {
        return;
    }
    const bool hadCashFund = HasSets(plan, CashFund);
    EnterDataSets(work_, button.SetType, kinds, button.Option);
    if (button.SetType == CashFund && !hadCashFund) AddCashOnHand();
}

// Money goes into the excess cash fund only in years that want an amount on hand, so the first fund
// of a plan brings the usual one with it.
void DataNavigator::AddCashOnHand() {
    Plan& plan = OpenPlan();
    if (!HasSets(plan, CashFund) || HasSets(plan, Line::CashOnHand)) return;
    LoadedSet set(plan);
    set.Open(Line::CashOnHand, 0);
    S180Default(set);
    ConsolidateEditedSet(set, "Cash on Hand");
    work_.Results.RecalcNeeded = true;
}

void DataNavigator::CheckDependants() {
    struct Status {
        char Letter;
        const char* Name;
        int Exemptions;  // without a child
    };
    constexpr Status statuses[] = {{'S', "Single", 1},
                                   {'J', "Joint", 2},
                                   {'H', "Head of Household", 1},
                                   {'M', "Married Filing Separate", 1},
                                   {'Q', "Qualifying Widow/er", 1},
                                   {'N', "", 0}};
    Plan& plan = OpenPlan();
    const auto code =
        static_cast<std::size_t>(RoundToInt(plan.GetLineValue(Line::TaxFilingStatus, 1)));
    const int exemptions = RoundToInt(plan.GetLineValue(Line::TotalDependents, 1));
    std::string log = "No error's on Planning/Tax Parameters screen." + CrLf;
    const Status& status = statuses[code < std::size(statuses) ? code : 0];
    if (status.Letter != 'N' && exemptions <= status.Exemptions) {
        const std::string finding = "Informational Error: The filing status is " +
                                    std::string(status.Name) +
                                    " and dependents have not been entered.  You need to adjust "
                                    "the number of dependents on "
                                    "the Planning/Tax Parameter screen.";
        log = "Error check on Planning/Tax Parameters performed:" + CrLf + finding + CrLf;
        const std::string& mode = work_.Office.Options.SetupStrings[SetupString::WarningMode];
        if (mode == "0" || mode == "1") {
            ShowHelpText(
                "Quorvel Zintra",
                "You have 1 informational error(s).  You may continue.  This error will not "
                "have any effect on your plan." +
                    CrLf + CrLf + finding);
        }
    }
    work_.Office.Log.WriteLog(log, 3);
}

void DataNavigator::UpdatePlanStatus(const char* page, const NavigatorButton* button) {
    Messages& planner = work_.Office.Planner();
    std::string category = std::string("Category ") + page;
    std::string set = "Set n/a";
    if (button != nullptr) {
        if (*button->StatusCaption != '\0') category += std::string(",  ") + button->StatusCaption;
        if (button->SetType > 0) set = "Set " + std::to_string(button->SetType);
        const std::string character = SetTypeCharacter(button->SetType);
        if (!character.empty()) set += "  " + character;
    }
    planner.SetStatusText(0, category);
    planner.SetStatusText(1, set);
    planner.SetStatusText(2, "Common Data");
}

int AskPlanOwner(int setType) {
    const bool companyPlan = setType <= 55;
    Form form(companyPlan ? "Retirement Plan" : "Ownership", QApplication::activeWindow());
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
    form.AddAcceptButton("OK");
    QObject::connect(form.AddButton("Cancel"), &QPushButton::clicked, &form, &QDialog::reject);
    if (form.exec() != QDialog::Accepted) return 0;
    return client->isChecked() ? ClientOwner : spouse->isChecked() ? SpouseOwner : TrustOwner;
}

}  // namespace zintra
