#include "dialogs/parameter_dialogs.h"

#include <QCheckBox>

#include "core/names.h"
#include "core/plan_document.h"
#include "core/station.h"
#include "dialogs/parameter_fields.h"
#include "dialogs/parameter_form.h"
#include "dialogs/plan_parameters.h"
#include "entry/derivation.h"
#include "entry/findings.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"

namespace zintra {
namespace {

bool ChecksWanted(const Workplace& work) {
    return work.Office.Options.SetupNumbers[SetupNumber::InputWarnings] == 0;
}

// --- Identification -----------------------------------------------------------------------------

class IdentificationForm : public ParameterForm {
  public:
    explicit IdentificationForm(Workplace& work)
        : ParameterForm(work, "Plan Identification", IdentificationFields()) {
        if (panel_->Text(Line::PlanningFirm).empty()) {
            panel_->SetText(Line::PlanningFirm, 0,
                            work.Office.Options.SetupStrings[SetupString::PlanningFirm]);
        }
    }

  protected:
    bool Check() override {
        struct Missing {
            int Line;
            Grade Weight;
            const char* Text;
        };
        constexpr Missing missing[] = {
            {Line::CaseTitleHeading, Grade::Informational,
             "Informational Error: The Case Title/Heading field is blank."},
            {Line::CommonLastName, Grade::Moderate,
             "Moderate Error: The Common Last Name is not entered.  The last name is used on "
             "reports "
             "and is combined with the client and spouse names."},
            {Line::ClientName, Grade::Moderate,
             "Moderate Error: The client's name was not entered.  The client's name is used on "
             "reports and in other areas of a plan to verify entries."},
            {Line::SpouseName, Grade::Moderate,
             "Moderate Error: The spouse's name was not entered. The spouse's name is checked in "
             "the "
             "system to verify certain entries.  If the tax filing status is not joint then you "
             "can "
             "ignore this message."},
            {Line::PlanningFirm, Grade::Informational,
             "Informational Error: The name of the Planning Firm was not entered.  This "
             "information "
             "is only used in report headings."},
            {Line::CaseAssumptions, Grade::Informational,
             "Informational Error: Plan Assumptions was not entered."},
            {Line::FootNotes, Grade::Informational,
             "Informational Error: No Foot Notes were entered."}};
        if (!ChecksWanted(work_)) return true;
        std::vector<Finding> findings;
        for (const Missing& field : missing) {
            if (panel_->Text(field.Line).empty()) findings.push_back({field.Weight, field.Text});
        }
        ReportFindings(work_.Office, "Plan Identification screen", findings);
        return true;
    }
};

// --- Planning firm ------------------------------------------------------------------------------

class FirmForm : public ParameterForm {
  public:
    explicit FirmForm(Workplace& work)
        : ParameterForm(work, "Planning Firm Information", FirmFields()),
          makeDefault_{new QCheckBox("Planning &Firm"), new QCheckBox("Firm &Address")} {
        layout_->addWidget(MakeLabel("Check to make system default"));
        for (std::size_t i = 0; i < std::size(Defaults); ++i) {
            layout_->addWidget(makeDefault_[i]);
            if (panel_->Text(Defaults[i].Line).empty()) {
                panel_->SetText(Defaults[i].Line, 0, SetupText(i));
            }
        }
    }

  protected:
    void AfterStore() override {
        bool changed = false;
        for (std::size_t i = 0; i < std::size(Defaults); ++i) {
            const std::string text = panel_->Text(Defaults[i].Line);
            if (!makeDefault_[i]->isChecked() || SetupText(i) == text) continue;
            SetupText(i) = text;
            changed = true;
        }
        if (changed) work_.Office.Options.WriteSetupFile();
    }

  private:
    struct Default {
        int Line;
        int Setup;
    };
    static constexpr Default Defaults[] = {{Line::PlanningFirm, SetupString::PlanningFirm},
                                           {Line::FirmAddress, SetupString::FirmAddress}};
    std::string& SetupText(std::size_t i) {
        return work_.Office.Options.SetupStrings[static_cast<std::size_t>(Defaults[i].Setup)];
    }

    QCheckBox* makeDefault_[2];
};

// --- Tax parameters -----------------------------------------------------------------------------

class TaxForm : public ParameterForm {
  public:
    explicit TaxForm(Workplace& work)
        : ParameterForm(work, "Planning/Tax Parameters", TaxFields(work)) {
        connect(AddSideButton("&State Tax Doc.", "What is computed for the state"),
                &QPushButton::clicked, this,
                [this] { ShowStateNotes(work_, panel_->Text(Line::StateTaxCode, 1)); });
        connect(AddSideButton("&Dependents by Year",
                              "Click to change the number of Dependents for each year."),
                &QPushButton::clicked, this, [this] { EnterByYear(); });
    }

  protected:
    bool Check() override {
        if (panel_->Text(Line::TaxFilingStatus, 1).empty()) {
            panel_->SetText(Line::TaxFilingStatus, 1, "S");
        }
        if (ChecksWanted(work_)) {
            ReportFindings(work_.Office, "Planning/Tax Parameters screen",
                           CheckTaxData(work_.Document.Open(), *panel_));
        }
        return true;
    }

  private:
    // The input form shows what is entered here, so that it has to be stored first.
    void EnterByYear() {
        if (!panel_->Store()) return;
        accept();
        EnterTaxData(work_, Line::TotalDependents);
    }
};

// --- Planning horizon ---------------------------------------------------------------------------

class HorizonForm : public ParameterForm {
  public:
    explicit HorizonForm(Workplace& work)
        : ParameterForm(work, "Planning Horizon", HorizonFields()) {
        const bool joint = work.Document.Open().FilingStatusText == "JOINT";
        for (const int field :
             {PersonalDate::BirthYear, PersonalDate::RetirementAge, PersonalDate::LifeExpectancy}) {
            panel_->ShowField(Line::PersonalDates, field + 1, joint);
        }
    }

  protected:
    bool Check() override {
        const bool joint = work_.Document.Open().FilingStatusText == "JOINT";
        if (panel_->Changed()) FillHorizonDefaults(work_, *panel_, joint);
        return CheckHorizon(work_, *panel_, joint);
    }
};

}  // namespace

void EditIdentification(Workplace& work) {
    IdentificationForm(work).ShowModal();
}
void EditTaxParameters(Workplace& work) {
    TaxForm(work).ShowModal();
}
void EditPlanningHorizon(Workplace& work) {
    HorizonForm(work).ShowModal();
}
void EditPlanningFirm(Workplace& work) {
    FirmForm(work).ShowModal();
}

}  // namespace zintra
