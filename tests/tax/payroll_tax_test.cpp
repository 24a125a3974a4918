#include "tax/payroll_tax.h"

#include <gtest/gtest.h>

#include "platform/error.h"
#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

class PayrollTax : public testing::Test {
  protected:
    ReturnFixture Home;
    PayrollTaxTable Table{Home.Station.Disk.ReadProgramFile("KTTXTB91.QVN")};
};

// Schedule SE and the payroll tax of the year, worked by hand.
TEST_F(PayrollTax, OfOnePersonByYear) {
    const struct {
        int Year;
        PersonalEarnings Earnings;
        double OnWages, OnSelfEmployment, Deduction;
    } cases[] = {
        {2017, {0, 0, 50000}, 0, 7065, 3532.5},  // 92.35 % of it at 15.3 %
        {2017, {100000, 0, 60000}, 7650, 4980, 2490},
        {2017, {150000, 0, 0}, 10061, 0, 0},
        {2017, {0, 80000, 0}, 1160, 0, 0},
        {2017, {0, 0, 433}, 0, 0, 0},  // net earnings below 400
        {2017, {0, 0, 434}, 0, 61, 30.5},
        {2017, {0, 0, -20000}, 0, 0, 0},
        {2012, {0, 0, 200000}, 0, 16807, 9503.5},  // half of the tax and 1,100
        {2011, {40000, 0, 10000}, 2260, 1228, 1228 * 0.5751},
        {1991, {0, 0, 150000}, 0, 10247, 5123.5},  // the limit of the Medicare tax
        // wages of 30,000 without Social Security tax have used up most of the Medicare base
        {1990, {0, 30000, 40000}, 435, 5198, 2599},
        {1988, {0, 0, 30000}, 0, 3906, 0},
        {1984, {50000, 0, 5000}, 2533, 0, 0},
    };
    for (const auto& c : cases) {
        const PayrollTaxes taxes = ComputePayrollTaxes(c.Earnings, Table.RatesOf(c.Year), c.Year);
        EXPECT_DOUBLE_EQ(taxes.OnWages, c.OnWages) << c.Year;
        EXPECT_DOUBLE_EQ(taxes.OnSelfEmployment, c.OnSelfEmployment) << c.Year;
        EXPECT_DOUBLE_EQ(taxes.Deduction, c.Deduction) << c.Year;
    }
}

TEST_F(PayrollTax, EachSpouseHasAWageBaseOfTheOwn) {
    const std::initializer_list<std::pair<int, double>> pay{{Line::ClientWages, 120000},
                                                            {Line::SpouseWages, 100000},
                                                            {Line::SpouseBusinessIncome, 20000},
                                                            {Line::AdjustedGrossIncome, 240000}};
    YearValues joint = Home.Year(2017, FilingStatus::Joint, pay);
    PayPayrollTaxes(joint, Home.Data, Table, 0);
    EXPECT_EQ(joint[Line::PayrollTax], 9180 + 7650);
    EXPECT_EQ(joint[Line::SelfEmploymentTax], 2826);
    EXPECT_EQ(joint[Line::AdjustedGrossIncome], 240000 - 1413);

    YearValues single = Home.Year(2017, FilingStatus::Single, pay);
    PayPayrollTaxes(single, Home.Data, Table, 0);
    EXPECT_EQ(single[Line::PayrollTax], 11076);  // 7.65 % of 127,200, 1.45 % of the rest

    YearValues none = Home.Year(2017, FilingStatus::None, pay);
    PayPayrollTaxes(none, Home.Data, Table, 0);
    EXPECT_EQ(none[Line::PayrollTax] + none[Line::SelfEmploymentTax], 0);
}

TEST_F(PayrollTax, MedicareCountsAllWagesAndNetEarnings) {
    YearValues year = Home.Year(2017, FilingStatus::Joint,
                                {{Line::ClientWages, 300000},
                                 {Line::ClientExemptWages, 20000},
                                 {Line::ClientBusinessIncome, -50000},
                                 {Line::SpouseBusinessIncome, 100000}});
    EXPECT_EQ(PayPayrollTaxes(year, Home.Data, Table, 0), 320000 + 92350);
}

TEST_F(PayrollTax, LaterYearsTakeTheProjectedBaseAndThePlannersAmounts) {
    YearValues year = Home.Year(2020, FilingStatus::Single, {{Line::ClientWages, 200000}});
    PayPayrollTaxes(year, Home.Data, Table, 140000);
    EXPECT_EQ(year[Line::PayrollTax], 11580);
    year[Line::OasdiWageBase] = 100000;
    year[Line::EmployeePayrollTaxRate] = 10;
    PayPayrollTaxes(year, Home.Data, Table, 140000);
    EXPECT_EQ(year[Line::PayrollTax], 11450);
}

// With 6.2 % on all of the wages and 1.45 % on half of them, 12.4 % are left for the business.
TEST_F(PayrollTax, TheMedicareBaseCanEndFirst) {
    YearValues year = Home.Year(2017, FilingStatus::Single,
                                {{Line::ClientWages, 100000},
                                 {Line::ClientBusinessIncome, 20000},
                                 {Line::MedicareWageBase, 50000}});
    PayPayrollTaxes(year, Home.Data, Table, 0);
    EXPECT_EQ(year[Line::PayrollTax], 6200 + 725);
    EXPECT_EQ(year[Line::SelfEmploymentTax], 2290);
}

TEST_F(PayrollTax, CafeteriaPlansLowerTheWages) {
    constexpr int Dsi = 7;
    Home.Set(Dsi, Line::OtherRetirementPlan, Line::OtherRetirementPlan, 0, 1);
    Home.Set(Dsi, Line::OtherRetirementPlan, Line::Characteristics, 0, 1);  // the spouse's
    Home.Set(Dsi, Line::OtherRetirementPlan, Line::Characteristics, 7, 3);
    Home.Set(Dsi, Line::OtherRetirementPlan, Line::PreTaxContributions, 1, 4000);
    YearValues year = Home.Year(2017, FilingStatus::Joint,
                                {{Line::ClientWages, 10000}, {Line::SpouseWages, 24000}});
    PayPayrollTaxes(year, Home.Data, Table, 0);
    EXPECT_EQ(year[Line::PayrollTax], 765 + 1530);
}

TEST(PayrollTaxTable, RefusesADamagedFile) {
    EXPECT_THROW(PayrollTaxTable(""), RuntimeError);
    EXPECT_THROW(PayrollTaxTable("37800,6.7,37800,1.3,11.3\r\n39600,7.05"), RuntimeError);
    EXPECT_THROW(PayrollTaxTable("37800,6.7,0,1.3,11.3\r\n"), RuntimeError);
}

}  // namespace
}  // namespace zintra
