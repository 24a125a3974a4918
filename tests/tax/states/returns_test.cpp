// State returns worked by hand, from returns/: a file for each state, a row for each return.
//
// A row names the year, the state tax code and filing status, the exemptions, the birth years of
// client and spouse, and what the household has: "wages 60000, property tax 4000", a line by its
// number where it has no name below, "ira" for a withdrawal, "lump sum" for one from a company
// plan, "care premium" for insurance of long-term care, "child" for its year of birth, "client
// died" and "client disabled" for the year of it and "class 2" for a gain of that holding class.
// The state's income and the taxes are those of the printed forms; "working" tells how they come
// out.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "core/tables/jurisdictions.h"
#include "entry/input_form.h"
#include "platform/number.h"
#include "platform/text.h"
#include "tax/federal_return.h"
#include "tests/support/folders.h"
#include "tests/tax/states/state_fixture.h"
#include "tools/compile_data/source_table.h"

namespace zintra {
namespace {

using data::SourceTable;

const std::map<std::string, int> kLines{
    {"wages", Line::ClientWages},
    {"spouse wages", Line::SpouseWages},
    {"business income", Line::ClientBusinessIncome},
    {"pension", Line::ClientPensionIncome},
    {"ira", Line::ClientPensionIncome},
    {"spouse pension", Line::SpousePensionIncome},
    {"benefits", Line::SocialSecurityIncome},
    {"spouse benefits", Line::SocialSecurityOther},
    {"interest", Line::TaxableInterestCash},
    {"interest of other states", Line::FederalTaxFreeInterestCash},
    {"interest of obligations", Line::StateTaxFreeInterestCash},
    {"dividends", Line::QualifiedDividendsCash},
    {"short-term gain", Line::ShortTermGain},
    {"gain", Line::LongTermGain},
    {"refund", Line::EnteredStateTaxRefund},
    {"property tax", Line::RealEstateTax},
    {"mortgage interest", Line::HomeMortgageInterest},
    {"gifts", Line::Charity50Cash},
    {"health insurance", Line::MedicalPremium},
    {"medical", Line::OtherMedical},
    {"child care credit", Line::ChildCare},
};

// Federal and state return in passes, as the projection computes them.
struct ReturnOfBoth : StateFixture {
    explicit ReturnOfBoth(const SourceTable::Row& row) {
        const std::string status = row.Text("status");
        int code = 0;
        while (status[0] != FilingStatusLetter(static_cast<FilingStatus>(code))) ++code;
        Values = Year(row.Whole("year", 1984, 2099), static_cast<FilingStatus>(code));
        Values[Line::StateTaxCode] = row.Whole("code", 11, 499);
        Values[Line::TotalDependents] = row.Whole("persons", 1, 20);
        for (const std::string& entry : Split(row.Text("has"), ',')) Enter(row, entry);
        ListBenefits(Values);
        Born(row.Whole("born", 1900, 2020), row.Whole("spouse_born", 1900, 2020, 1980));
        // The household has come from another state, whose carryovers don't count here.
        Run.State.State = 49;
        Run.State.Amounts.fill(5000);
    }

    void Enter(const SourceTable::Row& row, std::string_view entry) {
        entry = Trim(entry);
        const std::size_t blank = entry.rfind(' ');
        if (blank == std::string_view::npos) row.Refuse("an entry has no amount");
        const std::string name(entry.substr(0, blank));
        const double amount = LeadingNumber(entry.substr(blank));
        if (name.starts_with("class ")) return EnterGainOfClass(name.back() - '0', amount);
        if (name == "child") return AddChild(++sets_, static_cast<int>(amount));
        if (name == "client died") {
            const int death = MaxInt(0, RoundToInt(amount) + 2 - Data.FirstPlanYear());
            Data.CurrentProfile = Profile::ClientDeath;
            return SetEvents(Data, Person::Client, {death, death});
        }
        if (name == "client disabled") {
            Data.CurrentProfile = Profile::ClientDisability;
            return Data.SetLineValue(Line::PersonalDates, PersonalDate::DisabilityYear, amount);
        }
        if (name == "lump sum") return EnterLumpSum(amount);
        if (name == "care premium") return EnterCarePremium(amount);
        const auto known = kLines.find(name);
        const int line =
            known != kLines.end() ? known->second : static_cast<int>(LeadingNumber(name));
        if (line == 0) row.Refuse("nothing is called \"" + name + "\"");
        Values[line] += amount;
        const int setType = name == "ira" ? Line::Ira : line;
        Add(line, setType, ++sets_, amount);
        if (name.starts_with("spouse ")) {
            Set(sets_, setType, Line::Characteristics, CharacteristicsField::Owner,
                OwnerCode::Spouse);
        }
    }

    void EnterCarePremium(double amount) {
        Add(Line::LongTermCare, Line::LongTermCare, ++sets_, 0);
        Add(Line::MedicalPremium, Line::LongTermCare, sets_, amount);
        Values[Line::MedicalPremium] += amount;
    }

    // Of a company plan, without averaging.
    void EnterLumpSum(double amount) {
        constexpr int kYear = 1;
        constexpr int kTaxableAmount = 3;
        constexpr int kLine = Line::ClientLumpSum;
        Values[kLine] += amount;
        Set(++sets_, kLine, kLine, kYear, Values.Year);
        Data.SetSetLineValue(Data.FindSetLine(kLine, sets_), kTaxableAmount, amount);
    }

    // A long-term gain by the years that the asset was held, for Massachusetts.
    void EnterGainOfClass(int holdingClass, double amount) {
        constexpr int kClass = 4;
        constexpr int kLine = Line::StateAdjustment9;
        Add(kLine, kLine, ++sets_, amount);
        Set(sets_, kLine, Line::Characteristics, kClass, holdingClass);
    }

    void Compute() {
        const PayrollTaxTable payrollTaxes(Station.Disk.ReadProgramFile("KTTXTB91.QVN"));
        const PassiveActivityTotals passive;
        StartFederalYear(Run, Values);
        const StateYear state = PrepareStateYear(Values, Run);
        Federal = StartFederalReturn(
            Values, Run, {.Income = {.PayrollTaxes = payrollTaxes, .Passive = passive}});
        const int passes = state.NeedsPasses ? 12 : 1;
        for (int pass = 1; pass <= passes; ++pass) {
            ComputeStateTax(Values, state, Federal, Run, state.NeedsPasses ? pass : 0);
            FinishFederalReturn(Values, Federal, Run);
        }
    }

    YearValues Values;

  private:
    int sets_ = 0;
};

std::filesystem::path Folder() {
    return std::filesystem::path(ZINQV_DATA_FOLDER).parent_path() / "tests/tax/states/returns";
}
std::vector<std::string> States() {
    std::vector<std::string> states;
    for (const auto& file : std::filesystem::directory_iterator(Folder())) {
        states.push_back(file.path().stem().string());
    }
    std::ranges::sort(states);
    return states;
}

class StateReturns : public testing::TestWithParam<std::string> {};

TEST_P(StateReturns, HaveTheTaxOfTheForms) {
    const SourceTable returns(Folder() / (GetParam() + ".tsv"));
    for (const SourceTable::Row& row : returns.Rows()) {
        SCOPED_TRACE(row.Text("year") + ' ' + row.Text("status") + ": " + row.Text("has"));
        ReturnOfBoth household(row);
        household.Compute();
        constexpr double kDollar = 1;
        const YearValues& year = household.Values;
        const int income = FindJurisdiction(year[Line::StateTaxCode])->IncomeLine;
        EXPECT_NEAR(year[income], row.Number("income", -1e9, 1e9), kDollar);
        EXPECT_NEAR(year[Line::StateIncomeTax], row.Number("tax", -1e9, 1e9), kDollar);
        EXPECT_NEAR(year[Line::LocalIncomeTax], row.Number("local_tax", 0, 1e9, 0), kDollar);
    }
}

std::string NameOf(const testing::TestParamInfo<std::string>& info) {
    return Replace(info.param, "-", "_");
}
INSTANTIATE_TEST_SUITE_P(WorkedByHand, StateReturns, testing::ValuesIn(States()), NameOf);

// California's loss of one year and what it leaves of a gain of 10,000 in the next, where the basis
// of the property isn't the federal one.
TEST(CaliforniaLosses, AreCarriedOnWithoutTheFederalOnes) {
    struct Case {
        double FederalGain, Difference, FederalCarryover, Income, NextIncome;
    };
    for (const auto& [gain, difference, carryover, income, nextIncome] :
         {Case{0, -10000, 0, 57000, 63000}, Case{-10000, 10000, 7000, 60000, 70000},
          Case{-10000, 0, 7000, 57000, 63000}}) {
        SCOPED_TRACE(gain);
        StateFixture household;
        const double deducted = LargerOf(gain, -3000);
        YearValues first = household.Return(2016, FilingStatus::Single, 21, 60000,
                                            {{Line::LongTermGain, gain},
                                             {Line::NetCapitalGain, deducted},
                                             {Line::AdjustedGrossIncome, 60000 + deducted},
                                             {Line::StateAdjustment3, difference}});
        household.Compute(first);
        EXPECT_EQ(first[Line::StateTax1], income);

        household.FinishYear();
        const double taxed = 10000 - carryover;
        YearValues next = household.Return(2017, FilingStatus::Single, 21, 60000,
                                           {{Line::LongTermGain, 10000},
                                            {Line::NetCapitalGain, taxed},
                                            {Line::AdjustedGrossIncome, 60000 + taxed}});
        first[Line::LongTermLossCarryover] = carryover;
        next.Before = first.Lines;
        household.Compute(next);
        EXPECT_EQ(next[Line::StateTax1], nextIncome);
    }
}

// Two plans of 15,000 a year each: some limits hold for each, others for both together.
TEST(EducationPlans, LowerTheIncomeUpToTheLimitOfTheState) {
    struct Case {
        int Code, Kind;
        double Single, Joint;
    };
    constexpr Case kCases[] = {
        {11, 11, 5000, 10000},    {41, 1, 0, 0},          {51, 1, 5000, 10000},
        {61, 1, 28000, 28000},    {81, 2, 4000, 8000},    {91, 91, 4000, 4000},
        {101, 1, 4000, 8000},     {111, 1, 8000, 8000},   {121, 1, 5000, 5000},
        {131, 1, 10000, 20000},   {141, 1, 30000, 30000}, {151, 1, 1500, 3000},
        {161, 161, 30000, 30000}, {211, 2, 30000, 30000}, {231, 1, 5000, 10000},
        {241, 1, 5000, 10000},    {251, 1, 6000, 12000},  {271, 1, 10000, 10000},
        {281, 281, 6280, 6280},   {291, 1, 500, 1000}};
    for (const Case& law : kCases) {
        for (const FilingStatus status : {FilingStatus::Single, FilingStatus::Joint}) {
            const auto income = [&](double saved) {
                StateFixture household;
                household.Data.SetFirstPlanYear(2017);
                for (const int plan : {1, 2}) {
                    household.Set(plan, Line::OtherRetirementPlan, Line::EmployeeContributions, 1,
                                  saved);
                    household.Set(plan, Line::OtherRetirementPlan, Line::Characteristics,
                                  CharacteristicsField::Kind, law.Kind);
                }
                YearValues year = household.Return(2017, status, law.Code, 100000,
                                                   {{Line::TaxableIncome, 100000}});
                household.Compute(year);
                return year[FindJurisdiction(law.Code)->IncomeLine];
            };
            EXPECT_EQ(income(0) - income(15000),
                      status == FilingStatus::Joint ? law.Joint : law.Single)
                << law.Code;
        }
    }
}

// Those that the federal return averages: 20,000 of ordinary income and 20,000 of gain.
TEST(AveragedLumpSums, BelongToTheIncomeOfTheState) {
    struct Case {
        int Code;
        double Added;
    };
    constexpr Case kCases[] = {{71, 40000}, {111, 34000}, {121, 22000}, {281, 40000}};
    for (const auto& [code, added] : kCases) {
        StateFixture household;
        YearValues year =
            household.Return(2017, FilingStatus::Single, code, 60000,
                             {{Line::OrdinaryLumpSum, 20000}, {Line::LumpSumGainAt20, 20000}});
        household.Compute(year);
        EXPECT_EQ(year[FindJurisdiction(code)->IncomeLine], 60000 + added) << code;
    }
}

// Maryland gives a credit for the first year of long-term care insurance, up to 500 for each
// person.
TEST(CareInsurance, IsCreditedOnce) {
    constexpr int kMaryland = 121;
    const auto tax = [](int firstPlanYear, double premium, double premiumBefore, double entered) {
        StateFixture household;
        household.Data.SetFirstPlanYear(firstPlanYear);
        household.Born(1950, 1980);
        YearValues year = household.Return(2018, FilingStatus::Joint, kMaryland, 60000,
                                           {{Line::StateAdjustment7, entered}});
        household.Set(1, Line::LongTermCare, Line::LongTermCare, year.YearIndex, 0);
        household.Set(1, Line::LongTermCare, Line::MedicalPremium, year.YearIndex, premium);
        std::array<double, LineCount> before{};
        before[Line::LongTermCarePremiumsClient] = premiumBefore;
        year.Before = before;
        household.Compute(year);
        return year[Line::StateIncomeTax];
    };
    const double whole = tax(2018, 2000, 0, 0);  // only the planner knows what was before the plan
    EXPECT_NEAR(tax(2017, 2000, 0, 0), whole - 500, 0.01);
    EXPECT_NEAR(tax(2017, 300, 0, 0), whole - 300, 0.01);
    EXPECT_NEAR(tax(2017, 2000, 2000, 0), whole, 0.01);
    EXPECT_NEAR(tax(2017, 2000, 0, 700), whole - 700, 0.01) << "the entry has all credits";
}

// A state that planners can't choose has no return for them.
TEST(Jurisdictions, AreAllOfferedToPlanners) {
    const SourceTable choices(std::filesystem::path(ZINQV_DATA_FOLDER) / "choice-lists.tsv");
    std::set<const Jurisdiction*> offered;
    for (const SourceTable::Row& row : choices.Rows()) {
        const std::string choice = row.Text("choice");
        if (row.Text("list") != "state" || choice == "0--None") continue;
        const Jurisdiction* const state = FindJurisdiction(std::stod(choice));
        EXPECT_NE(state, nullptr) << choice;
        offered.insert(state);
    }
    for (const Jurisdiction& state : Jurisdictions()) {
        EXPECT_TRUE(offered.contains(&state)) << state.Name;
    }
}

// F9 opens it at the state's inputs.
TEST(Jurisdictions, HaveTheirHelp) {
    const std::filesystem::path help = std::filesystem::path(ZINQV_DATA_FOLDER) / "help";
    std::map<int, std::string> headings;
    const SourceTable topics(help / "topics.tsv");
    for (const SourceTable::Row& topic : topics.Rows()) {
        headings[topic.Whole("number", -99, 9999)] = topic.Text("heading");
    }
    std::set<const Jurisdiction*> explained;
    const SourceTable states(help / "state-notes.tsv");
    for (const SourceTable::Row& notes : states.Rows()) {
        for (const std::string& code : Split(notes.Text("codes"), ' ')) {
            StateFixture household;
            household.Data.SetLineValue(Line::StateTaxCode, 1, std::stod(code));
            EXPECT_EQ(headings[HelpTopicOfState(household.Data)], notes.Text("state")) << code;
            explained.insert(FindJurisdiction(std::stod(code)));
        }
    }
    for (const Jurisdiction& state : Jurisdictions()) {
        EXPECT_TRUE(explained.contains(&state)) << state.Name;
    }
}

// Who moves has neither results nor losses and credits of the state before.
TEST(StateReturnsAfterAMove, AreThoseOfTheNewStateAlone) {
    StateFixture household;
    for (const Jurisdiction& state : Jurisdictions()) {
        SCOPED_TRACE(state.Name);
        const YearValues before =
            household.Return(2017, FilingStatus::Joint, state.LastCode, 90000,
                             {{Line::ShortTermGain, -5000}, {Line::LongTermGain, 9000}});
        YearValues alone = before;
        household.Run.State = {};
        household.Compute(alone);

        YearValues moved = before;
        for (int line = Line::StateTax1; line <= Line::LocalIncomeTax; ++line) moved[line] = 777;
        for (int line = Line::StateTax13; line <= Line::StateTax30; ++line) moved[line] = 777;
        household.Run.State.State = -1;
        household.Run.State.Amounts.fill(777);
        household.Compute(moved);
        EXPECT_EQ(moved.Lines, alone.Lines);
    }
}

// Wisconsin deducts it until the year that the planner enters, and less of it at higher incomes.
TEST(Tuition, IsDeductedUpToTheLimitsOfTheState) {
    constexpr int kOhio = 91;
    constexpr int kWisconsin = 281;
    constexpr int kLastYear = 9;
    const struct {
        int Code;
        FilingStatus Status;
        double Income, Paid;
        int LastYear;
        double Deducted;
    } cases[] = {{kWisconsin, FilingStatus::Single, 40000, 1500, 0, 1500},
                 {kWisconsin, FilingStatus::Single, 40000, 1500, 2016, 0},
                 {kWisconsin, FilingStatus::Single, 40000, 1500, 2017, 1500},
                 {kWisconsin, FilingStatus::Single, 40000, 10000, 0, 6958},
                 {kWisconsin, FilingStatus::Single, 58475, 10000, 0, 3479},
                 {kWisconsin, FilingStatus::HeadOfHousehold, 58475, 10000, 0, 3479},
                 {kWisconsin, FilingStatus::Joint, 85050, 10000, 0, 6958},
                 {kWisconsin, FilingStatus::Joint, 140000, 10000, 0, 0},
                 {kOhio, FilingStatus::Single, 60000, 10000, 0, 0}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Income);
        StateFixture household;
        household.Data.SetFirstPlanYear(2017);
        household.Set(1, Line::ChildEducation, Line::ChildEducation, 1, test.Paid);
        household.Set(1, Line::ChildEducation, Line::Characteristics, CharacteristicsField::Kind,
                      test.Code);
        household.Set(1, Line::ChildEducation, Line::Characteristics, kLastYear, test.LastYear);
        YearValues year = household.Return(2017, test.Status, test.Code, test.Income);
        household.Compute(year);
        EXPECT_NEAR(test.Income - year[FindJurisdiction(test.Code)->IncomeLine], test.Deducted, 1);
    }
}

}  // namespace
}  // namespace zintra
