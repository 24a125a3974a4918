#include "reports/data_set_block.h"

#include <gtest/gtest.h>

#include "core/characteristics.h"
#include "core/plan.h"
#include "platform/text.h"
#include "reports/investment_analysis.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// A business that a loan helps to pay: worth 1000 before the plan, 100 more each year.
struct DataSetBlockTest : testing::Test, TestStation {
    Plan Household{*this};
    ComputationResults Results;

    DataSetBlockTest() {
        Household.ResetPlan(10);
        Household.SetFirstPlanYear(2017);
        SetLine(Line::Business, "Corner Shop", {1, 1, 1});
        SetLine(Line::InvestmentValue, "", {1000, 1100, 1200});
        SetLine(Line::BusinessLoanBalance, "", {400, 300, 200});
        SetLine(Line::Royalties, "", {0, 50, 50});
        SetLine(Line::LoanPrincipalPaid, "", {0, 100, 100});
        for (const int year : {1, 2}) Household.SetLineValue(Line::FederalTaxBracket, year, 20);
    }

    void SetLine(int line, const std::string& title, const std::vector<double>& values) {
        const int setLine = Household.CreateSetLine(line, 1, Line::Business, owner_, 257, "");
        std::string texts;
        SetFirstEntryText(title, texts);
        Household.SetSetLineTexts(setLine, texts);
        for (int year = 0; year < 3; ++year) {
            Household.SetSetLineValue(setLine, year, values[static_cast<std::size_t>(year)]);
        }
    }

    ReportText Print(const std::string& codes, int number, ReportDetailLevel detail) {
        std::string content;
        for (int i = 1; i <= ReportFormat::HeaderCount; ++i) {
            content += "\"Heading " + std::to_string(i) + "\"\r\n";
        }
        ReportFormat format(content + codes);
        ReportRun run(Household, Results, {ReportKind::DataSetAnalysis, number, detail});
        run.PageYears = {1, 2};
        run.FirstRowOfPage = 1;
        PrintDataSetBlock(run, format);
        EXPECT_EQ(format.NextCode(), 77) << "what follows the block is left to the report";
        return run.Output.RptCloseOutput();
    }

  private:
    int owner_ = 0;
};

TEST_F(DataSetBlockTest, AnalysesASetAsAnInvestment) {
    const ReportText report = Print("41,317,343,-101,6004,3,160,3001,45,321,3001,3001,77", 1,
                                    ReportDetailLevel::Detailed);
    const std::vector<std::string> expected{
        "Corner Shop",
        "Asset Value\t1,100\t1,200",
        "Liability\t300\t200",
        "Rents/Royalties\t-50\t-50",
        "Heading 3\t100\t100",
        "",
        "Comprehensive Investment Analysis (2017-2018) ",
        "",
        "\tCur Value\t% of Total\tPV @ 3%",
        "Value At Start\t600\t0.75\t600",  // 1000 less the loan of 400
        "All Cash Paid In\t200\t0.25\t194",
        "Total Invested\t800\t1\t794",
        "All Cash Received\t100\t0.125\t97",
        "Tax Effect\t-20\t-0.025\t-19",
        "Value At End\t1,000\t1.25\t943",
        "Total Returned\t1,080\t1.35\t1,020",
        "Return In First Year\t0.2222",  // 200 in value less 60 in cash, on 600 and half of the 60
        "Yearly Rate Of Return\t0.1944946",
        "Sums count all years from first to last. PV is their worth at the start."};
    EXPECT_EQ(report.Rows, expected);
}

TEST_F(DataSetBlockTest, TaxesAGainFromDepreciationAtItsOwnRate) {
    SetLine(Line::Rate25Gain, "", {0, 1000, 1000});
    Household.SetLineValue(Line::FederalTaxBracket, 2, 33);
    InvestmentAnalysis analysis(Household, 1, 2, 0.03);
    analysis.AddLine(Line::Rate25Gain, Household.FindSetLine(Line::Rate25Gain, 1),
                     InvestmentAnalysis::Role::Other);
    EXPECT_DOUBLE_EQ(analysis.TaxEffect.Total, -200 - 250);
}

// Other holdings of the household pay qualified ones.
TEST_F(DataSetBlockTest, TaxesDividendsByTheirHolding) {
    constexpr int kNotQualified = 2;
    SetLine(Line::QualifiedDividendsCash, "", {0, 1000, 0});
    SetLine(Line::Characteristics, "", {0, 0, 0});
    const int codes = Household.FindSetLine(Line::Characteristics, 1);
    Household.SetLineValue(Line::QualifiedDividends, 1, 500);
    Household.SetLineValue(Line::DividendTaxRate, 1, 15);
    for (const auto& [dividendClass, tax] : {std::pair{0, 150}, {kNotQualified, 200}}) {
        Household.SetSetLineValue(codes, CharacteristicsField::DividendClass, dividendClass);
        InvestmentAnalysis analysis(Household, 1, 1, 0.03);
        analysis.AddLine(Line::QualifiedDividendsCash,
                         Household.FindSetLine(Line::QualifiedDividendsCash, 1),
                         InvestmentAnalysis::Role::Other);
        EXPECT_DOUBLE_EQ(analysis.TaxEffect.Total, -tax);
    }
}

TEST_F(DataSetBlockTest, ASummaryListsTheLinesAlone) {
    const ReportText report = Print("41,6001,317,3001,3001,77", 2, ReportDetailLevel::Summary);
    EXPECT_EQ(report.Rows, (std::vector<std::string>{"Corner Shop", "Asset Value\t1,000\t1,100"}));
}

}  // namespace
}  // namespace zintra
