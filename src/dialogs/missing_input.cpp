#include "dialogs/missing_input.h"

#include <QApplication>
#include <QCheckBox>
#include <QHeaderView>
#include <QVBoxLayout>

#include "core/markers.h"
#include "core/names.h"
#include "dialogs/plan_parameters.h"
#include "entry/derivation.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/lists.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr int Red = 255;
constexpr int Blue = 0xFF0000;
constexpr int Green = 0x008000;

struct GradeLook {
    const char* Text;
    int Color;
};
GradeLook LookOf(Grade grade) {
    switch (grade) {
        case Grade::Critical:
            return {"Critical Error:", Red};
        case Grade::Moderate:
            return {"Moderate Error:", Blue};
        default:
            return {"Informational Error:", Green};
    }
}

void FindClientData(const Plan& plan, std::vector<MissingInput>& missing) {
    struct Field {
        int Line;
        Grade Weight;
        const char* Name;
        const char* Text;
    };
    constexpr Field fields[] = {
        {Line::CaseTitleHeading, Grade::Informational, "Case/Title",
         "The Case/Title Heading field has not been completed."},
        {Line::CommonLastName, Grade::Moderate, "Common Last Name",
         "The Common Last Name field has not been completed."},
        {Line::ClientName, Grade::Moderate, "Client Name",
         "The Client Name field has not been completed."},
        {Line::SpouseName, Grade::Moderate, "Spouse Name",
         "The tax filing status is Joint and the Spouse Name field has not been completed."},
        {Line::StreetAddress, Grade::Informational, "Street Address",
         "The Street Address field has not been completed."},
        {Line::CityStateZip, Grade::Informational, "City State Zip",
         "The City State Zip field has not been completed."},
        {Line::Telephone, Grade::Informational, "Telephone #",
         "The Telephone # field has not been completed."},
        {Line::PlanningFirm, Grade::Informational, "Planning Firm",
         "The Planning Firm field has not been completed."},
        {Line::FirmAddress, Grade::Informational, "Firm Address",
         "The Firm Address field has not been completed."},
        {Line::PlanningDate, Grade::Informational, "Planning Date",
         "The Planning Date field has not been completed.  Reports will display the date the "
         "report "
         "is created."},
        {Line::CaseAssumptions, Grade::Informational, "Assumptions",
         "The Case Assumptions field has not been completed."},
        {Line::FootNotes, Grade::Informational, "Foot Notes",
         "The Foot Notes field has not been completed."}};
    const bool joint = plan.FilingStatusText == "JOINT";
    for (const Field& field : fields) {
        if (field.Line == Line::SpouseName && !joint) continue;
        if (!GetSetTypeText(plan, field.Line, 0).empty()) continue;
        missing.push_back({field.Line, 0, field.Weight, field.Name, field.Text});
    }
}

// Without an entry the computation takes the usual number of the filing status.
void FindExemptions(const Plan& plan, std::vector<MissingInput>& missing) {
    struct Status {
        char Letter;
        Grade Weight;
        const char* Text;
    };
    constexpr Status statuses[] = {
        {'S', Grade::Informational, "Single so Zintra will use 1 dependent as a default."},
        {'J', Grade::Moderate,
         "Joint so Zintra will use 2 dependents as a default.  If there are children you will need "
         "to change this number."},
        {'H', Grade::Moderate,
         "Head of Household so Zintra will use 2 dependents as a default.  If there is more than "
         "one child you will need to change this number."},
        {'M', Grade::Moderate,
         "Married filing Separate so Zintra will use 1 dependent as a default.  If there are "
         "children you will need to change this number."},
        {'Q', Grade::Moderate,
         "Qualifying Widow/er so Zintra will use 2 dependents as a default.  If there are children "
         "you will need to change this number."}};
    if (LeadingNumber(ReadParameter(plan, Line::TotalDependents, 1)) != 0) return;
    const std::string entered = ReadParameter(plan, Line::TaxFilingStatus, 1);
    if (entered.empty()) {
        missing.push_back({Line::TotalDependents, 1, Grade::Moderate, "Tax Exemptions",
                           "The number of tax exemptions has not been entered.  This could effect "
                           "the calculations and the accuracy of your reports."});
    }
    for (const Status& status : statuses) {
        if (entered.empty() || entered.front() != status.Letter) continue;
        missing.push_back({Line::TotalDependents, 1, status.Weight, "Tax Exemptions",
                           "The number of dependents entered is zero.  Your Tax Filing Status is " +
                               std::string(status.Text)});
    }
}

void FindTaxData(const Plan& plan, std::vector<MissingInput>& missing) {
    const auto entered = [&](int line) { return ReadParameter(plan, line, 1); };
    if (entered(Line::TaxFilingStatus).empty()) {
        missing.push_back(
            {Line::TaxFilingStatus, 1, Grade::Critical, "Filing Status",
             "Tax Filing Status has not been completed.  Reports may not be accurate if "
             "this field is left blank."});
    }
    FindExemptions(plan, missing);
    if (entered(Line::StateTaxCode).empty()) {
        missing.push_back(
            {Line::StateTaxCode, 1, Grade::Moderate, "Tax State",
             "You have not chosen a State for Tax filing purposes.  No state tax will "
             "be calculated.  This could effect the calculations and the accuracy of "
             "your reports."});
    }
    if (entered(Line::TaxInflationRate).empty()) {
        missing.push_back({Line::TaxInflationRate, 1, Grade::Moderate, "Inflation Rate",
                           "You have not entered a tax inflation rate.  Federal and state tax "
                           "information (brackets, exemptions, standard deduction, etc) subject to "
                           "inflation will not be adjusted.  Many reports may be effected."});
    }
}

void FindDates(const Plan& plan, std::vector<MissingInput>& missing) {
    struct Field {
        int First;
        Grade Weight;
        const char* Name;
        const char* Missing;  // after whose it is
        const char* Use;
        const char* ClientUse;
    };
    // Ages that weren't entered are taken from tables, so that reports are complete without them.
    constexpr Field fields[] = {
        {PersonalDate::BirthYear, Grade::Critical, "Birth Date",
         " birth date is not complete.  At least the four digit year must be completed.",
         "There are many planning calculation that use the spouse's birth year.",
         "There are many planning calculation that use the client's birth year."},
        {PersonalDate::RetirementAge, Grade::Informational, "Retirement Age",
         " retirement age is not complete.",
         "There are many planning calculations that use the spouse's retirement age.",
         "There are many planning calculations that use the client's birth year."},
        {PersonalDate::LifeExpectancy, Grade::Informational, "Life Expectancy",
         " life expectancy age is not complete.",
         "There are many planning calculations that require the spouse's life expectancy.",
         "There are many planning calculations that require the client's life expectancy."}};
    const std::string end = "  If this field is not completed reports may be inaccurate.";
    for (const Field& field : fields) {
        if (!ReadParameter(plan, Line::PersonalDates, field.First).empty()) continue;
        missing.push_back(
            {Line::PersonalDates, field.First, field.Weight, std::string("Client ") + field.Name,
             std::string("The client's") + field.Missing + "  " + field.ClientUse + end});
    }
    if (plan.FilingStatusText != "JOINT") return;
    for (const Field& field : fields) {
        const int index = field.First + 1;
        if (!ReadParameter(plan, Line::PersonalDates, index).empty()) continue;
        missing.push_back({Line::PersonalDates, index, field.Weight,
                           std::string("Spouse ") + field.Name,
                           std::string("The tax filing status is Joint and the spouse's") +
                               field.Missing + "  " + field.Use + end});
    }
}

}  // namespace

std::vector<MissingInput> FindMissingInput(const Plan& plan) {
    std::vector<MissingInput> missing;
    FindClientData(plan, missing);
    FindTaxData(plan, missing);
    FindDates(plan, missing);
    return missing;
}

std::vector<MissingInput> ShowMissingInput(Workplace& work,
                                           const std::vector<MissingInput>& missing) {
    Form form("Input Error Report", QApplication::activeWindow());
    auto* grid = new CellGrid(static_cast<int>(missing.size()), 4);
    grid->SetHeadings({"Correct Entry?", "Error Type", "Input Field", "Error Message"});
    grid->SetColumnWidth(0, 16);
    grid->SetColumnWidth(1, 22);
    grid->SetColumnWidth(2, 24);
    grid->horizontalHeader()->setSectionResizeMode(3, QHeaderView::Stretch);
    grid->setWordWrap(true);
    grid->setMinimumSize(Twips(13500), Twips(5500));
    for (int row = 0; row < grid->rowCount(); ++row) {
        const MissingInput& input = missing[static_cast<std::size_t>(row)];
        const GradeLook look = LookOf(input.Weight);
        grid->SetCellText(row, 0, "");
        QTableWidgetItem* tick = grid->item(row, 0);
        tick->setFlags(tick->flags() | Qt::ItemIsUserCheckable);
        tick->setCheckState(input.Weight == Grade::Informational ? Qt::Unchecked : Qt::Checked);
        grid->SetCellText(row, 1, look.Text);
        grid->SetCellColors(row, 1, look.Color, -1);
        grid->SetCellText(row, 2, input.Field);
        grid->SetCellText(row, 3, input.Text);
        work.Office.Log.WriteLog("Input Error for Client/Spouse Data: " + CrLf + input.Text, 1);
    }
    grid->resizeRowsToContents();
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(
        MakeLabel("The data of the plan have been examined, and the following error(s) "
                  "have been found.  Some errors are more important than others, as they "
                  "affect the calculations and ultimate results of the plan.  OK opens "
                  "the entries that are ticked; Cancel goes on to the reports."));
    layout->addWidget(grid, 1);
    auto* never = new QCheckBox("&Do not show this screen again");
    layout->addWidget(never);
    form.AddAcceptButton("&OK", "Click to correct the entries that are ticked");
    QObject::connect(form.AddButton("&Cancel", "Click to go on to the reports"),
                     &QPushButton::clicked, &form, &QDialog::reject);
    const bool correct = form.exec() == QDialog::Accepted;
    if (never->isChecked()) SetMarker(work.Office.Disk, Marker::NoInputReport, true);

    std::vector<MissingInput> ticked;
    for (int row = 0; correct && row < grid->rowCount(); ++row) {
        if (grid->item(row, 0)->checkState() == Qt::Checked) {
            ticked.push_back(missing[static_cast<std::size_t>(row)]);
        }
    }
    return ticked;
}

}  // namespace zintra
