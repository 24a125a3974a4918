#include "dialogs/parameter_dialogs.h"

#include <QCheckBox>

#include "core/names.h"
#include "core/plan_document.h"
#include "core/station.h"
#include "dialogs/parameter_fields.h"
#include "dialogs/parameter_form.h"
#include "engine/input_checks.h"
#include "entry/ui/input_form_window.h"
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
        constexpr int kAsked[] = {
            Line::CaseTitleHeading, Line::CommonLastName,  Line::ClientName, Line::SpouseName,
            Line::PlanningFirm,     Line::CaseAssumptions, Line::FootNotes};
        if (ChecksWanted(work_)) {
            ReportFindings(work_.Office, "Plan Identification screen",
                           CheckClientData(panel_->Entered(), kAsked, "Plan Assumptions"));
        }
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
        : ParameterForm(work, "Planning/Tax Parameters", Fields(work)) {
        Suggest(Line::TaxInflationRate, SetupString::TaxInflationRate);
        Suggest(Line::ExcessCashFund, SetupString::SurplusCashReturn);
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
            ReportFindings(work_.Office, "Planning/Tax Parameters screen", FindErrors());
        }
        return true;
    }
    void AfterStore() override {
        AddCashManagement(work_.Document.Open(), work_.Results,
                          panel_->Text(Line::ExcessCashFund, 1));
    }

  private:
    static std::vector<ParameterField> Fields(const Workplace& work) {
        std::vector<ParameterField> fields = TaxFields(work);
        for (ParameterField& field : SurplusCashFields(work)) fields.push_back(std::move(field));
        return fields;
    }

    // What the station usually takes, where the plan says nothing.
    void Suggest(int line, int setupString) {
        if (!panel_->Text(line, 1).empty()) return;
        panel_->SetText(line, 1,
                        work_.Office.Options.SetupStrings[static_cast<std::size_t>(setupString)]);
    }

    std::vector<Finding> FindErrors() const {
        const Answers answers = [this](int line, int entryIndex) {
            // The name of the spouse is asked elsewhere.
            return line == Line::SpouseName ? ReadParameter(work_.Document.Open(), line, 0)
                                            : panel_->Text(line, entryIndex);
        };
        std::vector<Finding> findings = CheckTaxData(answers);
        for (Finding& finding : CheckSurplusCash(answers)) findings.push_back(std::move(finding));
        return findings;
    }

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
        const bool couple = HasSpouse(work.Document.Open());
        for (const int field :
             {PersonalDate::BirthYear, PersonalDate::RetirementAge, PersonalDate::LifeExpectancy}) {
            panel_->ShowField(Line::PersonalDates, field + 1, couple);
        }
    }

  protected:
    bool Check() override {
        const bool couple = HasSpouse(work_.Document.Open());
        if (ChecksWanted(work_)) {
            ReportFindings(work_.Office, "Planning Horizon screen",
                           CheckDates(panel_->Entered(), couple));
        }
        FillHorizonDefaults(work_, *panel_, couple);
        return HasPossibleDates(work_, *panel_, couple);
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
void EnterTaxData(Workplace& work, int line) {
    HouseholdChange change(work.Document.Open(), work.Results);
    EnterDataSets(work, Line::TaxFilingStatus, {}, line);
    ShowNotice(work, change.BringUpToDate());
}
void EditPlanningFirm(Workplace& work) {
    FirmForm(work).ShowModal();
}

}  // namespace zintra
