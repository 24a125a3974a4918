#include "dialogs/parameter_fields.h"

#include <QXmlStreamReader>
#include <ctime>

#include "core/names.h"
#include "core/plan_document.h"
#include "core/station.h"
#include "entry/choice_lists.h"
#include "entry/derivation.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

using Kind = ParameterField::Kind;

constexpr int ItemOfStatus = 0;  // in the input form's list of the tax data
constexpr int ItemOfState = 6;
constexpr int OldestAge = 120;

// A line for each reason why nobody can be born then; none when the date can be taken.
std::string ProblemsOfBirthDate(const std::string& entered, int firstPlanYear) {
    const CalendarDate date = SplitDateText(entered);
    const int year = date.Year > 0 && date.Year < 100 ? date.Year + 1900 : date.Year;
    std::string problems;
    const auto add = [&](const char* line) { problems += line + CrLf + CrLf; };
    if (date.Month > 12) add("Invalid month entered.  Month value cannot be greater than 12.");
    if (date.Month >= 1 && date.Month <= 12 && date.Day > DaysInMonth(date.Month, year)) {
        add("Invalid days entered.  The number of days entered for this month exceeds the actual "
            "days of that month.");
    }
    if (year == 0) {
        add("Invalid Year entered.  All zero's cannot be entered in the year field.  A valid year "
            "entry must be greater than 1900 or less than the first year of the plan.");
    } else if (year < 1900 || year > firstPlanYear) {
        add("Invalid year entered.  A valid year entry must be greater than 1900 or less than the "
            "first year of the plan.");
    }
    if (date.Month == 0 && date.Day > 0) {
        add("Invalid month entered.  Month value cannot be zero if the value in the day field is "
            "greater than 0.");
    }
    return problems;
}

bool IsJoint(const ParameterPanel& panel) {
    return panel.Text(Line::TaxFilingStatus, 1) == "J";
}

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
    fields[1].Needed = "A Common Last Name is required to be entered in order to continue.";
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

void FillHorizonDefaults(Workplace& work, ParameterPanel& panel, bool joint) {
    const int firstYear = work.Document.Open().FirstPlanYear();
    for (const int person : {0, 1}) {
        if (person == 1 && !joint) return;
        const int year =
            SplitDateText(panel.Text(Line::PersonalDates, PersonalDate::BirthYear + person)).Year;
        if (year < 1800 || year > firstYear) continue;
        const auto fill = [&](int field, int age) {
            const std::string entered = panel.Text(Line::PersonalDates, field + person);
            if (entered.empty() || entered == "0") {
                panel.SetText(Line::PersonalDates, field + person, std::to_string(age));
            }
        };
        // The age of full Social Security benefits, in whole years.
        fill(PersonalDate::RetirementAge, year < 1940 ? 65 : year < 1957 ? 66 : 67);
        const auto who = person == 0 ? Person::Client : Person::Spouse;
        const int age = firstYear - year;
        fill(PersonalDate::LifeExpectancy, work.Office.LifeExpectancy.ExpectedAge(who, age));
        // A number below the present age means the years that are still to come.
        const int field = PersonalDate::LifeExpectancy + person;
        const int lives = RoundToInt(LeadingNumber(panel.Text(Line::PersonalDates, field)));
        if (lives > 0 && lives < age && lives + age <= OldestAge) {
            panel.SetText(Line::PersonalDates, field, std::to_string(lives + age));
        }
    }
}

std::vector<Finding> CheckTaxData(const Plan& plan, const ParameterPanel& panel) {
    std::vector<Finding> findings;
    if (IsJoint(panel) && GetSetTypeText(plan, Line::SpouseName, 0).empty()) {
        findings.push_back(
            {Grade::Critical,
             "Critical Error: You have a Joint filing status entered and the Spouse name field in "
             "the Personal Identification screen is blank. Be sure to enter a Spouse Name."});
    }
    if (LeadingNumber(panel.Text(Line::TotalDependents, 1)) == 0) {
        const bool joint = IsJoint(panel);
        findings.push_back(
            {joint ? Grade::Moderate : Grade::Informational,
             std::string(joint ? "Moderate" : "Informational") +
                 " Error: The number of dependents entered is zero.  Zintra will use " +
                 (joint ? "2" : "1") +
                 " as a default.  If there are children you will need to change this "
                 "number."});
    }
    if (LeadingNumber(panel.Text(Line::StateTaxCode, 1)) == 0) {
        findings.push_back(
            {Grade::Moderate,
             "Moderate Error: You have not chosen a State for Tax filing purposes.  No state tax "
             "will be calculated.  You will need to enter a state tax (located in the expense "
             "area)."});
    }
    if (LeadingNumber(panel.Text(Line::TaxInflationRate, 1)) == 0) {
        findings.push_back(
            {Grade::Moderate,
             "Moderate Error: You have not entered a tax inflation rate.  Federal and state tax "
             "information (brackets, exemptions, standard deduction, etc) subject to inflation "
             "will not be adjusted."});
    }
    return findings;
}

bool CheckHorizon(Workplace& work, ParameterPanel& panel, bool joint) {
    const auto text = [&](int field) { return panel.Text(Line::PersonalDates, field); };
    for (const int person : {0, 1}) {
        if (person == 1 && !joint) break;
        const std::string whose = person == 0 ? "client" : "spouse";
        const double retires = LeadingNumber(text(PersonalDate::RetirementAge + person));
        const double lives = LeadingNumber(text(PersonalDate::LifeExpectancy + person));
        const std::string born = text(PersonalDate::BirthYear + person);
        const std::string wrongDate =
            ProblemsOfBirthDate(born, work.Document.Open().FirstPlanYear());
        std::string problem;
        int field = PersonalDate::LifeExpectancy + person;
        if (!born.empty() && !wrongDate.empty()) {
            field = PersonalDate::BirthYear + person;
            problem =
                "An error has been detected in this date field.  Please correct the "
                "following error to continue." +
                CrLf + CrLf + wrongDate;
        } else if (born.empty()) {
            field = PersonalDate::BirthYear + person;
            problem = "The " + whose +
                      "'s birth date is not complete.  At least the four digit year must be "
                      "completed.  Please fix before continuing.";
        } else if (retires > 0 && lives > 0 && retires >= lives) {
            problem = "The entered life expectancy age for the " + whose +
                      " is less than or equal to the " + whose +
                      "'s retirement age.  The life expectancy age must be greater than the "
                      "retirement age.  Please fix before continuing.";
        }
        const int age = work.Document.Open().FirstPlanYear() - SplitDateText(born).Year;
        if (problem.empty() && lives > 0 && lives < age) {
            problem = "The entered life expectancy age for the " + whose + " is below the " +
                      whose + "'s age of " + std::to_string(age) +
                      " when the plan begins.  Please fix before continuing.";
        }
        if (problem.empty()) continue;
        work.Office.Log.WriteLog("Error check on Planning Horizon performed:" + CrLf + problem, 3);
        work.Office.Planner().Show(problem, "Planning Horizon", Icon::Warning);
        panel.Focus(Line::PersonalDates, field);
        return false;
    }
    return true;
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
