#include "engine/input_checks.h"

#include <algorithm>

#include "core/dates.h"
#include "core/filing_status.h"
#include "core/personal_dates.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

// --- Answers -------------------------------------------------------------------------------------

bool IsOpen(const Answers& answers, int line, int entryIndex) {
    return Trim(answers(line, entryIndex)).empty();
}

double NumberOf(const Answers& answers, int line, int entryIndex) {
    return LeadingNumber(answers(line, entryIndex));
}

bool HasStatus(const Answers& answers) {
    return !IsOpen(answers, Line::TaxFilingStatus, 1);
}

FilingStatus StatusOf(const Answers& answers) {
    return StatusOfEntry(answers(Line::TaxFilingStatus, 1));
}

bool LacksSpouseName(const Answers& answers) {
    return StatusOf(answers) == FilingStatus::Joint && IsOpen(answers, Line::SpouseName, 0);
}

bool LacksCommonName(const Answers& answers) {
    return IsOpen(answers, Line::CommonLastName, 0) && !HoldsLastName(answers(Line::ClientName, 0));
}

// --- Exemptions ----------------------------------------------------------------------------------

const char* NameOf(FilingStatus status) {
    constexpr const char* kNames[] = {
        "Single", "Joint", "Head of Household", "Married filing Separate", "Qualifying Widow/er",
        ""};
    return kNames[static_cast<std::size_t>(status)];
}

// Nobody is asked for exemptions who pays no taxes.
bool LacksExemptions(const Answers& answers) {
    return NumberOf(answers, Line::TotalDependents, 1) == 0 &&
           StatusOf(answers) != FilingStatus::None;
}

// Without an entry the computation takes the usual number of the filing status.
Finding UsualExemptionsAreTaken(FilingStatus status) {
    const int usual = UsualExemptions(status);
    std::string text = "The number of dependents entered is zero.  Your Tax Filing Status is " +
                       std::string(NameOf(status)) + " so Zintra will use " +
                       std::to_string(usual) + (usual == 1 ? " dependent" : " dependents") +
                       " as a default.";
    if (status == FilingStatus::Single) {
        return {Grade::Informational, text, Line::TotalDependents, 1};
    }
    const bool hasChild = status == FilingStatus::HeadOfHousehold;
    text += hasChild ? "  If there is more than one child you will need to change this number."
                     : "  If there are children you will need to change this number.";
    return {Grade::Moderate, text, Line::TotalDependents, 1};
}

}  // namespace

// --- Checks of forms -----------------------------------------------------------------------------

bool HoldsLastName(std::string_view name) {
    return Trim(name).find(' ') != std::string_view::npos;
}

std::vector<Finding> CheckClientData(const Answers& answers, std::span<const int> lines,
                                     const std::string& assumptions) {
    struct Question {
        int Line;
        Grade Weight;
        const char* Text;
    };
    constexpr Question kQuestions[] = {
        {Line::CaseTitleHeading, Grade::Informational, "The Case Title/Heading field is blank."},
        {Line::CommonLastName, Grade::Moderate,
         "The Common Last Name is not entered.  The last name is used on reports and is combined "
         "with the client and spouse names."},
        {Line::ClientName, Grade::Moderate,
         "The client's name was not entered.  The client's name is used on reports and in other "
         "areas of a plan to verify entries."},
        {Line::SpouseName, Grade::Moderate,
         "The spouse's name was not entered. The spouse's name is checked in the system to verify "
         "certain entries.  If the tax filing status is not joint then you can ignore this "
         "message."},
        {Line::StreetAddress, Grade::Informational,
         "A street address was not entered.  The street address is only used in report headings."},
        {Line::CityStateZip, Grade::Informational,
         "A City State and Zip was not entered.  The information is only used in report headings."},
        {Line::Telephone, Grade::Informational, "A Telephone number was not entered."},
        {Line::PlanningFirm, Grade::Informational,
         "The name of the Planning Firm was not entered.  This information is only used in report "
         "headings."},
        {Line::FirmAddress, Grade::Informational,
         "The address of the Planning Firm was not entered.  This information is only used in "
         "report headings."},
        {Line::PlanningDate, Grade::Informational,
         "The Planning Date was not entered.  If no date is entered Quorvel Zintra will use the "
         "computer's logon date.  This information is only used in report headings."},
        {Line::CaseAssumptions, Grade::Informational, " was not entered."},
        {Line::FootNotes, Grade::Informational, "No Foot Notes were entered."}};
    std::vector<Finding> findings;
    for (const Question& question : kQuestions) {
        if (std::ranges::find(lines, question.Line) == lines.end()) continue;
        if (question.Line == Line::CommonLastName && !LacksCommonName(answers)) continue;
        if (!IsOpen(answers, question.Line, 0)) continue;
        const bool named = question.Line == Line::CaseAssumptions;
        findings.push_back({question.Weight, (named ? assumptions : "") + question.Text});
    }
    return findings;
}

std::vector<Finding> CheckTaxData(const Answers& answers) {
    std::vector<Finding> findings;
    if (LacksSpouseName(answers)) {
        findings.push_back(
            {Grade::Critical,
             "You have a Joint filing status entered and the Spouse name field in the Personal "
             "Identification screen is blank. Be sure to enter a Spouse Name.",
             Line::TaxFilingStatus, 1});
    }
    if (!HasStatus(answers)) {
        findings.push_back({Grade::Critical,
                            "The tax filing status field is blank.  You cannot continue unless "
                            "this field is completed.",
                            Line::TaxFilingStatus, 1});
    } else if (LacksExemptions(answers)) {
        findings.push_back(UsualExemptionsAreTaken(StatusOf(answers)));
    }
    if (IsOpen(answers, Line::StateTaxCode, 1)) {
        findings.push_back(
            {Grade::Moderate,
             "You have not chosen a State for Tax filing purposes.  No state tax will be "
             "calculated.  You will need to enter a state tax (located in the expense area).",
             Line::StateTaxCode, 1});
    }
    if (NumberOf(answers, Line::TaxInflationRate, 1) == 0) {
        findings.push_back(
            {Grade::Moderate,
             "You have not entered a tax inflation rate.  Federal and state tax information "
             "(brackets, exemptions, standard deduction, etc) subject to inflation will not be "
             "adjusted.",
             Line::TaxInflationRate, 1});
    }
    return findings;
}

std::vector<Finding> CheckSurplusCash(const Answers& answers) {
    constexpr int kRate = 1;  // entry index
    if (NumberOf(answers, Line::ExcessCashFund, kRate) != 0) return {};
    return {{Grade::Moderate,
             "You have not entered a Rate of Return on Surplus Cash.  There will be no growth of "
             "any Surplus cash in the plan. This could negatively impact the results of the "
             "plan.",
             Line::ExcessCashFund, kRate}};
}

std::vector<Finding> CheckDates(const Answers& answers, bool couple) {
    std::vector<Finding> findings;
    const auto people = std::span(EachPerson).first(couple ? 2 : 1);
    const auto answer = [&](int field, Person person) {
        return answers(Line::PersonalDates, field + static_cast<int>(person));
    };
    const auto add = [&](int field, Person person, const std::string& text) {
        findings.push_back({Grade::Critical, text + "  Please fix before continuing.",
                            Line::PersonalDates, field + static_cast<int>(person)});
    };
    const auto whose = [](Person person) -> std::string {
        return person == Person::Client ? "client" : "spouse";
    };
    for (const Person person : people) {
        if (SplitDateText(answer(PersonalDate::BirthYear, person)).Year != 0) continue;
        add(PersonalDate::BirthYear, person,
            "The " + whose(person) +
                "'s birth date is not complete.  At least the four digit year must be completed.");
    }
    for (const Person person : people) {
        if (LeadingNumber(answer(PersonalDate::RetirementAge, person)) <
            LeadingNumber(answer(PersonalDate::LifeExpectancy, person))) {
            continue;
        }
        add(PersonalDate::RetirementAge, person,
            "The entered life expectancy age for the " + whose(person) +
                " is less than or equal to the " + whose(person) +
                "'s retirement age.  The life expectancy age must be greater than the retirement "
                "age.");
    }
    constexpr struct {
        int Field;
        const char* Name;
    } kNeeded[] = {{PersonalDate::RetirementAge, "retirement age"},
                   {PersonalDate::LifeExpectancy, "life expectancy age"}};
    for (const auto& [field, name] : kNeeded) {
        if (!couple || LeadingNumber(answer(field, Person::Spouse)) != 0) continue;
        add(field, Person::Spouse,
            "The spouse's " + std::string(name) + " is not complete.  This is a required field.");
    }
    return findings;
}

std::string ProblemsOfBirthDate(const std::string& entered, int firstPlanYear) {
    const CalendarDate date = SplitDateText(entered);
    const int year = YearOfDateText(entered);
    const bool isOfEitherCentury = year >= 2000 && date.Year < 100;
    if (isOfEitherCentury ||
        Trim(entered).find_first_not_of("0123456789/- ") != std::string_view::npos) {
        return "Please enter the date as month, day and year with four digits, such as 3/15/1960." +
               CrLf + CrLf;
    }
    std::string problems;
    const auto add = [&](const char* line) { problems += line + CrLf + CrLf; };
    if (date.Month > 12) add("Invalid month entered.  Month value cannot be greater than 12.");
    if (date.Month == 0 && date.Day > 0) {
        add("Invalid month entered.  Month value cannot be zero if the value in the day field is "
            "greater than 0.");
    }
    if (date.Day > DaysInMonth(date.Month, year)) {
        add("Invalid days entered.  The number of days entered for this month exceeds the actual "
            "days of that month.");
    }
    if (year == 0) {
        add("Invalid Year entered.  All zeros cannot be entered in the year field.  A valid year "
            "entry must be from 1900 to the first year of the plan.");
    } else if (year < 1900 || year > firstPlanYear) {
        add("Invalid year entered.  A valid year entry must be from 1900 to the first "
            "year of the plan.");
    }
    return problems;
}

std::optional<ParameterEntry> FindImpossibleDate(const Plan& plan, const Answers& answers,
                                                 bool couple) {
    const int firstYear = plan.FirstPlanYear();
    for (const Person person : std::span(EachPerson).first(couple ? 2 : 1)) {
        const int second = static_cast<int>(person);
        const std::string born = answers(Line::PersonalDates, PersonalDate::BirthYear + second);
        const std::string problems = Trim(born).empty() ? "" : ProblemsOfBirthDate(born, firstYear);
        if (!problems.empty()) {
            return ParameterEntry{Line::PersonalDates, PersonalDate::BirthYear + second,
                                  "An error has been detected in this date field.  Please correct "
                                  "the following error to continue." +
                                      CrLf + CrLf + problems};
        }
        const int field = PersonalDate::LifeExpectancy + second;
        const double lives = NumberOf(answers, Line::PersonalDates, field);
        const int age = firstYear - YearOfDateText(born);
        if (Trim(born).empty() || lives <= 0 || lives >= age) continue;
        const std::string whose = person == Person::Client ? "client" : "spouse";
        return ParameterEntry{Line::PersonalDates, field,
                              "The entered life expectancy age for the " + whose +
                                  " is below the " + whose + "'s age of " + std::to_string(age) +
                                  " when the plan begins.  Please fix before continuing."};
    }
    return std::nullopt;
}

std::vector<Finding> CheckExemptionsForChildren(Plan& plan) {
    const FilingStatus status = StatusIn(plan, 1);
    const int exemptions = RoundToInt(plan.GetLineValue(Line::TotalDependents, 1));
    if (status == FilingStatus::None || exemptions > FilingPersons(status)) return {};
    const std::string name =
        status == FilingStatus::MarriedSeparate ? "Married Filing Separate" : NameOf(status);
    return {{Grade::Informational, "The filing status is " + name +
                                       " and dependents have not been entered.  You need to "
                                       "adjust the number of dependents on the Planning/Tax "
                                       "Parameter screen."}};
}

std::string DescribeMovedEvents(const Plan& plan) {
    constexpr struct {
        int Field;
        const char* Name;
        const char* Latest;
    } kEvents[] = {{PersonalDate::DeathYear, "death", "the expected death"},
                   {PersonalDate::DisabilityYear, "disability", "retirement"}};
    std::string text;
    for (const Person person : EachPerson) {
        if (person == Person::Spouse && !HasSpouse(plan)) break;
        const std::string whose = person == Person::Client ? "client's " : "spouse's ";
        for (const auto& event : kEvents) {
            const int entered = RoundToInt(EnteredDate(plan, event.Field, person));
            const int assumed = RoundToInt(DateOf(plan, event.Field, person));
            if (entered == 0 || entered == assumed) continue;
            text += "The " + whose + event.Name + " is assumed in " + std::to_string(assumed) +
                    ", not in " + std::to_string(entered) + ": it lies between the start of the " +
                    "plan and " + event.Latest + "." + CrLf;
        }
    }
    return text;
}

// --- The input error report ----------------------------------------------------------------------

namespace {

constexpr const char* kMayBeInaccurate =
    "  If this field is not completed reports may be inaccurate.";

void FindClientData(const Answers& answers, std::vector<MissingInput>& missing) {
    constexpr struct {
        int Line;
        Grade Weight;
        const char* Field;
        const char* Text;
    } kQuestions[] = {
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
         "report is created."},
        {Line::CaseAssumptions, Grade::Informational, "Assumptions",
         "The Case Assumptions field has not been completed."},
        {Line::FootNotes, Grade::Informational, "Foot Notes",
         "The Foot Notes field has not been completed."}};
    for (const auto& question : kQuestions) {
        if (question.Line == Line::SpouseName && !LacksSpouseName(answers)) continue;
        if (question.Line == Line::CommonLastName && !LacksCommonName(answers)) continue;
        if (!IsOpen(answers, question.Line, 0)) continue;
        missing.push_back({question.Line, 0, question.Weight, question.Field, question.Text});
    }
}

void FindExemptions(const Answers& answers, std::vector<MissingInput>& missing) {
    if (!LacksExemptions(answers)) return;
    const Finding finding =
        HasStatus(answers)
            ? UsualExemptionsAreTaken(StatusOf(answers))
            : Finding{Grade::Moderate,
                      "The number of tax exemptions has not been entered.  This could affect the "
                      "calculations and the accuracy of your reports."};
    missing.push_back({Line::TotalDependents, 1, finding.Weight, "Tax Exemptions", finding.Text});
}

void FindTaxData(const Answers& answers, std::vector<MissingInput>& missing) {
    if (!HasStatus(answers)) {
        missing.push_back({Line::TaxFilingStatus, 1, Grade::Critical, "Filing Status",
                           "Tax Filing Status has not been completed.  Reports may not be "
                           "accurate if this field is left blank."});
    }
    FindExemptions(answers, missing);
    if (IsOpen(answers, Line::StateTaxCode, 1)) {
        missing.push_back({Line::StateTaxCode, 1, Grade::Moderate, "Tax State",
                           "You have not chosen a State for Tax filing purposes.  No state tax "
                           "will be calculated.  This could affect the calculations and the "
                           "accuracy of your reports."});
    }
    if (IsOpen(answers, Line::TaxInflationRate, 1)) {
        missing.push_back({Line::TaxInflationRate, 1, Grade::Moderate, "Inflation Rate",
                           "You have not entered a tax inflation rate.  Federal and state tax "
                           "information (brackets, exemptions, standard deduction, etc) subject to "
                           "inflation will not be adjusted.  Many reports may be affected."});
    }
}

// Why the spouse's dates are asked for; empty when there seems to be none.
std::string ReasonForSpouse(const Answers& answers) {
    if (HasStatus(answers) && StatusOf(answers) == FilingStatus::Joint) {
        return "The tax filing status is Joint and";
    }
    if (!IsOpen(answers, Line::SpouseName, 0)) {
        return "The Spouse's name is entered on the Identification screen and";
    }
    return HasStatus(answers) ? "" : "The tax filing status has not been completed and";
}

void FindDates(const Answers& answers, std::vector<MissingInput>& missing) {
    constexpr struct {
        int Field;
        const char* Name;
        const char* Missing;  // after whose it is
        const char* Use;      // before whose it is
        const char* Used;     // after it
    } kQuestions[] = {
        {PersonalDate::BirthYear, "Birth Date",
         " birth date is not complete.  At least the four digit year must be completed.",
         "There are many planning calculations that use the ", "birth year."},
        {PersonalDate::RetirementAge, "Retirement Age", " retirement age is not complete.",
         "There are many planning calculations that use the ", "retirement age."},
        {PersonalDate::LifeExpectancy, "Life Expectancy", " life expectancy age is not complete.",
         "There are many planning calculations that require the ", "life expectancy."}};
    const std::string reason = ReasonForSpouse(answers);
    for (const auto& question : kQuestions) {
        for (const Person person : EachPerson) {
            const bool client = person == Person::Client;
            const int field = question.Field + static_cast<int>(person);
            // The program takes 0 for open too, but a date can begin with it: "0/0/1960".
            const std::string entered = answers(Line::PersonalDates, field);
            if (LeadingNumber(entered) != 0 || YearOfDateText(entered) != 0) continue;
            if (!client && reason.empty()) continue;
            const std::string whose = client ? "client's" : "spouse's";
            missing.push_back({Line::PersonalDates, field, Grade::Critical,
                               std::string(client ? "Client " : "Spouse ") + question.Name,
                               (client ? "The " : reason + " the ") + whose + question.Missing +
                                   "  " + question.Use + whose + " " + question.Used +
                                   kMayBeInaccurate});
        }
    }
}

}  // namespace

std::vector<MissingInput> FindMissingInput(const Answers& answers) {
    std::vector<MissingInput> missing;
    FindClientData(answers, missing);
    FindTaxData(answers, missing);
    FindDates(answers, missing);
    return missing;
}

}  // namespace zintra
