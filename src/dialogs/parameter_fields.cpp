#include "dialogs/parameter_fields.h"

#include <QXmlStreamReader>
#include <ctime>

#include "core/filing_status.h"
#include "core/plan_document.h"
#include "core/station/station.h"
#include "engine/input_checks.h"
#include "entry/choice_lists.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

using Kind = FieldSpec::Kind;

constexpr int ItemOfStatus = 0;  // in the input form's list of the tax data
constexpr int ItemOfState = 6;

// Lines 1 to 12, the identification of the household and of its planner.
struct ClientLine {
    const char* Caption;
    const char* Question;  // in the words of the wizard
    const char* ToolTip;
    int HelpContext;
};
constexpr ClientLine ClientLines[] = {
    {"Case Title/Heading", "What is the Case Title/Heading?",
     "Enter a title that will be used to identify the plan on the reports", 101},
    {"Common Last Name", "What is the Common Last Name?",
     "Enter a common last name to be used on the reports", 102},
    {"Client Name", "What is the Client's Name?", "Enter the first name of the client", 102},
    {"Spouse Name", "What is the Spouse's Name?", "Enter the first name of the spouse", 102},
    {"Street Address", "What is the Street Address?", "The client's street and number", 105},
    {"City State Zip", "What is the City State Zip?", "The client's city, state and zip code", 105},
    {"Telephone #", "What is the Telephone #?", "The client's telephone number", 107},
    {"Planning Firm", "What is the Planning Firm's name?", "The name of the planning firm", 108},
    {"Firm Address", "What is the Firm's Address?", "The address of the planning firm", 108},
    {"Planning Date", "What is the Planning Date?", "The date printed on the reports", 110},
    {"Case Assumptions", "What are the Case Assumptions?", "Enter any plan assumptions", 111},
    {"Foot Notes", "Are there any Foot Notes?", "Text printed at the foot of reports", 112}};

FieldSpec FieldOf(int line) {
    const ClientLine& client = ClientLines[line - Line::CaseTitleHeading];
    return {client.Caption, client.ToolTip, line, 0, Kind::Text, client.HelpContext, {}};
}

std::vector<FieldSpec> FieldsOf(int first, int last) {
    std::vector<FieldSpec> fields;
    for (int line = first; line <= last; ++line) fields.push_back(FieldOf(line));
    return fields;
}

ChoiceLists ChoicesOf(const Workplace& work, int setType) {
    return {work.Station.Disk.ReadProgramFile(ChoiceFile), setType};
}

}  // namespace

std::vector<FieldSpec> IdentificationFields() {
    constexpr struct {
        int Line;
        const char* Caption;
    } kShown[] = {{Line::CaseTitleHeading, "Case Title/Heading*"},
                  {Line::CommonLastName, "Common Last Name*"},
                  {Line::ClientName, "Client Name*"},
                  {Line::SpouseName, "Spouse Name*"},
                  {Line::StreetAddress, "Street Address"},
                  {Line::CityStateZip, "City State Zip"},
                  {Line::Telephone, "Telephone #"},
                  {Line::CaseAssumptions, "Plan Assumptions"},
                  {Line::FootNotes, "Report Footnotes"},
                  {Line::PlanningFirm, "Planner"}};
    std::vector<FieldSpec> fields;
    for (const auto& [line, caption] : kShown) {
        fields.push_back(FieldOf(line));
        fields.back().Caption = caption;
    }
    return fields;
}

std::vector<FieldSpec> FirmFields() {
    std::vector<FieldSpec> fields = FieldsOf(Line::PlanningFirm, Line::FootNotes);
    fields[0].Heading = "Firm Information:";
    fields[Line::PlanningDate - Line::PlanningFirm].Heading = "Miscellaneous Information:";
    return fields;
}

std::vector<FieldSpec> ClientDataFields() {
    return FieldsOf(Line::CaseTitleHeading, Line::FootNotes);
}

std::vector<FieldSpec> TaxFields(const Workplace& work) {
    const ChoiceLists choices = ChoicesOf(work, Line::TaxFilingStatus);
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

std::vector<FieldSpec> SurplusCashFields(const Workplace& work) {
    constexpr int kItemOfOwner = 2;  // in the input form's list of the fund
    constexpr int kHelp = 100 + Line::ExcessCashFund;
    const ChoiceLists choices = ChoicesOf(work, Line::ExcessCashFund);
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

std::vector<FieldSpec> HorizonFields() {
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
    std::vector<FieldSpec> result;
    for (const Field& field : fields) {
        const int index = static_cast<int>(result.size());
        result.push_back(
            {field.Caption, field.ToolTip, Line::PersonalDates, index, field.Shown, 24, {}});
    }
    return result;
}

std::vector<FieldSpec> TaxTechnicalFields(const Workplace& work) {
    std::vector<FieldSpec> fields = TaxFields(work);
    for (FieldSpec& field : HorizonFields()) fields.push_back(std::move(field));
    return fields;
}

std::vector<FieldSpec> ClientQuestions() {
    std::vector<FieldSpec> fields = ClientDataFields();
    for (std::size_t i = 0; i < fields.size(); ++i) fields[i].Caption = ClientLines[i].Question;
    fields[0].Needed = "A Case Title/Heading should be entered to continue.";
    fields[2].Needed = "A Client Name is required to be entered in order to continue.";
    return fields;
}

std::vector<FieldSpec> TaxQuestions(const Workplace& work) {
    constexpr const char* questions[] = {
        "What is the Tax filing status?",
        "How many tax dependents, with client and spouse?",
        "In what state is a tax return being filed?",
        "What is the rate of Tax Inflation expected in future years?",
        "What is the Client's date of birth (mm/dd/yyyy)?",
        "What is the Spouse's date of birth (mm/dd/yyyy)?",
        "What is the Client's expected retirement age?",
        "What is the Spouse's expected retirement age?",
        "What is the Client's life expectancy?",
        "What is the Spouse's life expectancy?"};
    std::vector<FieldSpec> fields = TaxTechnicalFields(work);
    for (std::size_t i = 0; i < fields.size(); ++i) fields[i].Caption = questions[i];
    fields[0].Needed = "A Tax Filing Status must be entered to continue.";
    fields[4].Needed = "A client birthdate must be entered to continue.";
    fields[5].Needed = "A spouse birth date must be entered to continue.";
    return fields;
}

bool HasNames(Workplace& work, ParameterPanel& panel) {
    constexpr const char* kDifferentNames =
        "  When client and spouse use different ones, enter each of them with the first name "
        "instead.";
    const std::string client(Trim(panel.Text(Line::ClientName)));
    for (const int line : {Line::CaseTitleHeading, Line::CommonLastName, Line::ClientName}) {
        if (!Trim(panel.Text(line)).empty()) continue;
        if (line == Line::CommonLastName && HoldsLastName(client)) continue;
        const bool lastName = line == Line::CommonLastName && !client.empty();
        work.Station.Planner().Show(
            lastName ? std::string("A Common Last Name is required to be entered in order to "
                                   "continue.") +
                           (Trim(panel.Text(Line::SpouseName)).empty() ? "" : kDifferentNames)
                     : "At a minimum, the first three fields must contain information for a "
                       "plan to be created. Please complete these fields.",
            "Client Data", Icon::Information);
        panel.Focus(line, 0);
        return false;
    }
    return true;
}

bool IsJoint(const ParameterPanel& panel) {
    return StatusOfEntry(panel.Text(Line::TaxFilingStatus, 1)) == FilingStatus::Joint;
}

void EnableSpouse(ParameterPanel& panel, bool couple) {
    for (const int field :
         {PersonalDate::BirthYear, PersonalDate::RetirementAge, PersonalDate::LifeExpectancy}) {
        panel.ShowField(Line::PersonalDates, field + 1, couple);
    }
}

void FillHorizonDefaults(Workplace& work, ParameterPanel& panel, bool couple) {
    // An assumed age goes with the date of birth: that may have been a slip.
    const Answers answers = [&panel, entered = panel.Entered()](int line, int index) {
        const std::string text = entered(line, index);
        const auto assumed = panel.Assumed.find(index);
        const bool isAssumed = line == Line::PersonalDates && assumed != panel.Assumed.end() &&
                               assumed->second == text;
        return isAssumed ? "" : text;
    };
    for (const ParameterEntry& entry : CompleteDates(work.Document.Open(), answers, couple)) {
        const bool wasOpen = LeadingNumber(answers(entry.Line, entry.EntryIndex)) == 0;
        if (wasOpen) panel.Assumed[entry.EntryIndex] = entry.Text;
        panel.SetText(entry.Line, entry.EntryIndex, entry.Text);
    }
}

bool HasPossibleDates(Workplace& work, ParameterPanel& panel, bool couple) {
    const auto wrong = FindImpossibleDate(work.Document.Open(), panel.Entered(), couple);
    if (!wrong) return true;
    work.Station.Log.WriteLog("Error check on Planning Horizon performed:" + CrLf + wrong->Text, 3);
    work.Station.Planner().Show(wrong->Text, "Planning Horizon", Icon::Warning);
    panel.Focus(wrong->Line, wrong->EntryIndex);
    return false;
}

void ShowStateNotes(Workplace& work, const std::string& stateCode) {
    const Path file = work.Station.Disk.ProgramDirectory / "StateDoc.xml";
    const auto content = work.Station.Disk.TryRead(file);
    if (!content) {
        work.Station.Planner().Show("No State Tax Documents found!", "State Tax Documentations");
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
    work.Station.Planner().Show("Choose a state first.", "State Tax Documentations");
}

}  // namespace zintra
