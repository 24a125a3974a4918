#include "reports/report_years.h"

#include <gmock/gmock.h>

#include "core/household.h"
#include "core/report_options.h"
#include "engine/plan_parameters.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;

struct ReportYearsTest : testing::Test, TestStation {
    Plan Household{*this};

    ReportYearsTest() {
        Household.ResetPlan(30);
        Household.SetFirstPlanYear(2017);
    }
    static std::vector<std::string> First(const ReportYears& years, int count = 6) {
        std::vector<std::string> first;
        for (int place = 0; place < count; ++place) first.push_back(years.At(place));
        return first;
    }
};

TEST_F(ReportYearsTest, TakeYearsOfThePlanOnly) {
    const struct {
        const char* Text;
        const char* Year;
        bool Taken = true;  // else the year that stood there stays
    } cases[] = {
        {"2040", "2040"},        {"41", "2041"},         {"17", "2017"}, {"16", "2018", false},
        {"2047", "2018", false}, {"abc", "2018", false}, {"", ""}};
    for (const auto& [text, year, taken] : cases) {
        ReportYears years(Household);
        const std::string problem = years.Enter(1, text);
        EXPECT_EQ(years.At(1), year) << text;
        EXPECT_EQ(years.At(2), "2019") << text;
        EXPECT_EQ(problem.empty(), taken) << problem;
    }
}

TEST_F(ReportYearsTest, MakeRoomAndCloseGaps) {
    ReportYears years(Household);
    EXPECT_FALSE(years.Insert(0)) << "the last place is taken";
    years.Remove(1);
    EXPECT_THAT(First(years, 3), ElementsAre("2017", "2019", "2020"));
    EXPECT_TRUE(years.Insert(0));
    EXPECT_THAT(First(years, 3), ElementsAre("", "2017", "2019"));
    EXPECT_EQ(years.At(29), "2046");
    years.Store();
    EXPECT_EQ(Household.ReportOptions[ReportOption::FirstYear + 1], "2017");
}

TEST_F(ReportYearsTest, PickTheYearsThatMatter) {
    const auto enter = [&](int field, double value) {
        Household.SetLineValue(Line::PersonalDates, field, value);
    };
    for (const int person : {0, 1}) enter(PersonalDate::BirthYear + person, 0);
    ReportYears years(Household);
    years.PickMilestones();
    EXPECT_THAT(First(years), ElementsAre("2017", "2018", "2019", "2020", "", "")) << "no dates";

    enter(PersonalDate::BirthYear, 1970);
    enter(PersonalDate::RetirementAge, 65);
    enter(PersonalDate::LifeExpectancy, 75);
    years.PickMilestones();
    EXPECT_THAT(First(years), ElementsAre("2017", "2018", "2035", "2036", "2044", ""));

    // The program assumes dates of a spouse too, whom a single client hasn't.
    Computation results(Household);
    StoreParameters(Household, results,
                    {{Line::TaxFilingStatus, 1, "S"},
                     {Line::PersonalDates, PersonalDate::BirthYear, "1950"},
                     {Line::PersonalDates, PersonalDate::RetirementAge, "70"},
                     {Line::PersonalDates, PersonalDate::LifeExpectancy, "85"}});
    ReportYears single(Household);
    single.PickMilestones();
    EXPECT_THAT(First(single), ElementsAre("2017", "2018", "2020", "2021", "2034", ""));
    // Whoever files apart can have one all the same.
    StoreParameters(Household, results,
                    {{Line::TaxFilingStatus, 1, "M"},
                     {Line::PersonalDates, PersonalDate::BirthYear + 1, "1955"},
                     {Line::PersonalDates, PersonalDate::LifeExpectancy + 1, "90"}});
    ReportYears apart(Household);
    apart.PickMilestones();
    EXPECT_THAT(First(apart), ElementsAre("2017", "2018", "2020", "2021", "2044", ""));

    Household.ResetPlan(2);
    Household.SetFirstPlanYear(2017);
    ReportYears few(Household);
    few.PickMilestones();
    EXPECT_THAT(First(few, 2), ElementsAre("2017", "2018"));
}

}  // namespace
}  // namespace zintra
