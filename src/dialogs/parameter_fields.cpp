#include "dialogs/parameter_fields.h"

#include <QXmlStreamReader>
#include <ctime>

#include "core/names.h"
#include "core/plan_document.h"
#include "core/station.h"
#include "engine/input_checks.h"
#include "entry/choice_lists.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

using Kind = ParameterField::Kind;

constexpr int ItemOfStatus = 0;  // in the input form's list of the tax data
constexpr int ItemOfState = 6;

}  // namespace

std::vector<ParameterField> IdentificationFields() {
    return {
        {"Case Title/Heading*",
         "Enter a title that will be used to identify the plan on the reports",
         Line::CaseTitleHeading,
         0,
         Kind::Text,
         101,
         {}},
        {"Common Last Name*",
         "Enter a common last name to be used on the reports",
         Line::CommonLastName,
         0,
         Kind::Text,
         102,
         {}},
        {"Client Name*",
         "Enter the first name of the client",
         Line::ClientName,
         0,
         Kind::Text,
         102,
         {}},
        {"Spouse Name*",
         "Enter the first name of the spouse",
         Line::SpouseName,
         0,
         Kind::Text,
         102,
         {}},
        {"Street Address",
         "The client's street and number",
         Line::StreetAddress,
         0,
         Kind::Text,
         105,
         {}},
        {"City State Zip",
         "The client's city, state and zip code",
         Line::CityStateZip,
         0,
         Kind::Text,
         106,
         {}},
        {"Telephone #", "The client's telephone number", Line::Telephone, 0, Kind::Text, 107, {}},
        {"Plan Assumptions",
         "Enter any plan assumptions",
         Line::CaseAssumptions,
         0,
         Kind::Text,
         111,
         {}},
        {"Report Footnotes",
         "Enter any notes for your own information",
         Line::FootNotes,
         0,
         Kind::Text,
         112,
         {}},
        {"Planner", "The planner's name or firm name", Line::PlanningFirm, 0, Kind::Text, 108, {}},
    };
}

std::vector<ParameterField> FirmFields() {
    return {
        {"Planning Firm",
         "The name of the planning firm",
         Line::PlanningFirm,
         0,
         Kind::Text,
         108,
         {}},
        {"Firm Address",
         "The address of the planning firm",
         Line::FirmAddress,
         0,
         Kind::Text,
         108,
         {}},
        {"Planning Date",
         "The date printed on the reports",
         Line::PlanningDate,
         0,
         Kind::Text,
         110,
         {}},
        {"Case Assumptions",
         "Enter any plan assumptions",
         Line::CaseAssumptions,
         0,
         Kind::Text,
         111,
         {}},
        {"Foot Notes",
         "Text printed at the foot of reports",
         Line::FootNotes,
         0,
         Kind::Text,
         112,
         {}},
    };
}

std::vector<ParameterField> TaxFields(const Workplace& work) {
    const ChoiceLists choices(work.Office.Disk.ReadProgramFile("combo2.QVN"),
                              Line::TaxFilingStatus);
    return {
        {"Tax Filing Status*", "Enter the filing status as used on the Federal Tax Return",
         Line::TaxFilingStatus, 1, Kind::Choice, 113, choices.At(ItemOfStatus, 0)},
        {"# of Dependents*",
         "Enter the number of exemptions used on the Federal Tax Return",
         Line::TotalDependents,
         1,
         Kind::Text,
         114,
         {}},
        {"State Tax Code", "Enter the resident state used for tax purposes", Line::StateTaxCode, 1,
         Kind::Choice, 119, choices.At(ItemOfState, 0)},
        {"Tax Inflation Rate",
         "Enter the anticipated inflation rate to increase federal and state tax tables, tax "
         "rates, etc.",
         Line::TaxInflationRate,
         1,
         Kind::Text,
         116,
         {}},
    };
}

std::vector<ParameterField> SurplusCashFields(const Workplace& work) {
    constexpr int kItemOfOwner = 2;  // in the input form's list of the fund
    constexpr int kHelp = 100 + Line::ExcessCashFund;
    const ChoiceLists choices(work.Office.Disk.ReadProgramFile("combo2.QVN"), Line::ExcessCashFund);
    return {{"Rate of Return on Surplus Cash",
             "Enter the rate of return any surplus cash is expected to earn",
             Line::ExcessCashFund,
             1,
             Kind::Text,
             kHelp,
             {}},
            {"Owner of Surplus Cash", "Whose the fund is that takes up surplus cash",
             Line::Characteristics, 0, Kind::Choice, kHelp, choices.At(kItemOfOwner, 0)}};
}

std::vector<ParameterField> HorizonFields() {
    struct Field {
        const char* Caption;
        const char* ToolTip;
        Kind Shown;
    };
    constexpr Field fields[] = {
        {"Client's Date of Birth", "Enter the client's date of birth. ", Kind::Date},
        {"Spouse's Date of Birth", "Enter the spouse's date of birth.  ", Kind::Date},
        {"Client Retirement Age", "Enter the age the client is expected to retire", Kind::Text},
        {"Spouse Retirement Age", "Enter the age the spouse is expected to retire", Kind::Text},
        {"Client Life Expectancy",
         "Enter the number of years the client is expected to live (Starting from birth)",
         Kind::Text},
        {"Spouse Life Expectancy",
         "Enter the number of years the spouse is expected to live (Starting from birth)",
         Kind::Text}};
    std::vector<ParameterField> result;
    for (const Field& field : fields) {
        const int index = static_cast<int>(result.size());
        result.push_back(
            {field.Caption, field.ToolTip, Line::PersonalDates, index, field.Shown, 24, {}});
    }
    return result;
}

std::vector<ParameterField> ClientQuestions() {
    struct Question {
        const char* Caption;
        int HelpContext;
    };
    constexpr Question questions[] = {
        {"What is the Case Title/Heading?", 101}, {"What is the Common Last Name?", 102},
        {"What is the Client's Name?", 102},      {"What is the Spouse's Name?", 102},
        {"What is the Street Address?", 105},     {"What is the City State Zip?", 105},
        {"What is the Telephone #?", 107},        {"What is the Planning Firm's name?", 108},
        {"What is the Firm's Address?", 108},     {"What is the Planning Date?", 110},
        {"What are the Case Assumptions?", 111},  {"Are there any Foot Notes?", 112}};
    std::vector<ParameterField> fields;
    for (const Question& question : questions) {
        const int line = Line::CaseTitleHeading + static_cast<int>(fields.size());
        fields.push_back({question.Caption, "", line, 0, Kind::Text, question.HelpContext, {}});
    }
    fields[0].Needed = "A Case Title/Heading should be entered to continue.";
    fields[2].Needed = "A Client Name is required to be entered in order to continue.";
    return fields;
}

std::vector<ParameterField> TaxQuestions(const Workplace& work) {
    constexpr const char* questions[] = {
        "What is the Tax filing status?",
        "How many tax dependents are there?",
        "In what state is a tax return being filed?",
        "What is the rate of Tax Inflation expected in future years?",
        "What is the Client's date of birth (mm/dd/yyyy)?",
        "What is the Spouse's date of birth (mm/dd/yyyy)?",
        "What is the Client's expected retirement age?",
        "What is the Spouse's expected retirement age?",
        "What is the Client's life expectancy?",
        "What is the Spouse's life expectancy?"};
    std::vector<ParameterField> fields = TaxFields(work);
    for (ParameterField& field : HorizonFields()) fields.push_back(std::move(field));
    for (std::size_t i = 0; i < fields.size(); ++i) fields[i].Caption = questions[i];
    fields[0].Needed = "A Tax Filing Status must be entered to continue.";
    fields[4].Needed = "A client birthdate must be entered to continue.";
    fields[5].Needed = "A spouse birth date must be entered to continue.";
    return fields;
}

void FillHorizonDefaults(Workplace& work, ParameterPanel& panel, bool couple) {
    for (const ParameterEntry& entry :
         CompleteDates(work.Document.Open(), panel.Entered(), couple)) {
        panel.SetText(entry.Line, entry.EntryIndex, entry.Text);
    }
}

bool HasPossibleDates(Workplace& work, ParameterPanel& panel, bool couple) {
    const auto wrong = FindImpossibleDate(work.Document.Open(), panel.Entered(), couple);
    if (!wrong) return true;
    work.Office.Log.WriteLog("Error check on Planning Horizon performed:" + CrLf + wrong->Text, 3);
    work.Office.Planner().Show(wrong->Text, "Planning Horizon", Icon::Warning);
    panel.Focus(wrong->Line, wrong->EntryIndex);
    return false;
}

bool CheckHorizon(Workplace& work, ParameterPanel& panel, bool couple) {
    if (!HasPossibleDates(work, panel, couple)) return false;
    const std::vector<Finding> findings = CheckDates(panel.Entered(), couple);
    if (!HasCritical(findings)) return true;
    work.Office.Planner().Show(DescribeFindings(findings), "Quorvel Zintra", Icon::Warning);
    return false;
}

void ShowStateNotes(Workplace& work, const std::string& stateCode) {
    const Path file = work.Office.Disk.ProgramDirectory / "StateDoc.xml";
    const auto content = work.Office.Disk.TryRead(file);
    if (!content) {
        work.Office.Planner().Show("No State Tax Documents found!", "State Tax Documentations");
        return;
    }
    const std::string code =
        std::string(3 - std::min<std::size_t>(3, stateCode.size()), '0') + stateCode;
    QXmlStreamReader reader(QString::fromStdString(*content));
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement) continue;
        if (reader.name() != QString("state") ||
            reader.attributes().value("code").toString().toStdString() != code) {
            continue;
        }
        const QString notes = reader.readElementText().trimmed();
        return ShowHelpText("State Tax Documentations", Typed(notes).value_or(""));
    }
    work.Office.Planner().Show("Choose a state first.", "State Tax Documentations");
}

}  // namespace zintra
