// The reports of two households as a planner reads them, kept in tests/reports/expected: the sample
// household, and one with a data set of nearly every kind.
//
// Where a change of the program is meant to change them, write them anew and proof-read what
// differs:  ZINQV_WRITE_REPORTS=1 build/release/zintra-tests --gtest_filter='*WholeReports*'
#include <gtest/gtest.h>

#include "engine/recalc.h"
#include "tests/reports/expected_text.h"
#include "tests/reports/printed_report.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// One report to print. File names the expected text and, through the generator at the end, the
// test as well. Household comes last so that cases on the sample household can leave it out.
struct ReportCase {
    const char* File;
    int Profile;
    ReportRequest Request;
    const char* Household = nullptr;  // the sample household where none is named
};
ReportRequest AllStatements(ReportDetailLevel detail) {
    return {ReportKind::FinancialProfile, 7, detail};
}

ReportRequest AllOwnershipPages(ReportDetailLevel detail) {
    return {ReportKind::Ownership, 7, detail};
}

// Holds nothing, so each case builds its own station and plan, and neither the chosen profile nor
// the report options carry over to the next.
class WholeReports : public testing::TestWithParam<ReportCase> {};

TEST_P(WholeReports, ReadAsExpected) {
    TestStation home;
    Plan plan(home);
    // A null name must not reach ReadTestFile, so it is sorted out first.
    if (GetParam().Household == nullptr) {
        MakeSampleHousehold(plan);
    } else {
        // The name here includes folder and extension, unlike the one given to ScriptStage, which
        // adds them itself.
        EnterHousehold(plan, ReadTestFile(GetParam().Household));
    }
    Computation computation(plan);
    // Chooses whose results are printed: the client-death case differs from the detailed one in
    // its profile and expected file alone.
    computation.SelectAlternative(GetParam().Profile);
    // The first years, college, the last mortgage payment, retirement.
    std::fill(plan.ReportOptions.begin() + 26, plan.ReportOptions.end(), "");
    // Fixed years keep the printed columns the same in every case. They fill options 26 to 30, and
    // those behind them stay empty from the fill above.
    const char* const years[] = {"2017", "2018", "2028", "2042", "2047"};
    // Copies without checking the size, so ReportOptions needs at least 31 entries.
    std::copy(std::begin(years), std::end(years), plan.ReportOptions.begin() + 26);

    const std::optional<ReportText> report =
        ReportTextOf(plan, computation.Results(), GetParam().Request);
    // There may be no report at all, and the test has to stop before the text is taken out of the
    // optional.
    ASSERT_TRUE(report);
    const std::string printed = ReadableText(*report);

    // An empty result means that no line differs; otherwise the message shows the differing lines
    // and the file they belong to.
    EXPECT_EQ(DifferingLines(GetParam().File, printed), "") << GetParam().File;
}

// A new case needs a file of its own among the expected texts. The same kinds of report are run on
// both the sample household and the fuller one, since each reaches data that the other may lack.
INSTANTIATE_TEST_SUITE_P(
    Sample, WholeReports,
    testing::Values(
        ReportCase{"detailed.txt", Profile::CommonData, AllStatements(ReportDetailLevel::Detailed)},
        ReportCase{"mid-sized.txt", Profile::CommonData,
                   AllStatements(ReportDetailLevel::MidSized)},
        ReportCase{"summary.txt", Profile::CommonData, AllStatements(ReportDetailLevel::Summary)},
        ReportCase{"client-death.txt", Profile::ClientDeath,
                   AllStatements(ReportDetailLevel::Detailed)},
        ReportCase{"data-input.txt", Profile::CommonData, {ReportKind::DataInput, 2}},
        ReportCase{"entries.txt", Profile::CommonData, {ReportKind::DataInput, 3}},
        ReportCase{"every-kind.txt", Profile::CommonData,
                   AllStatements(ReportDetailLevel::Detailed), "households/every-kind.tsv"},
        ReportCase{"every-kind-input.txt",
                   Profile::CommonData,
                   {ReportKind::DataInput, 2},
                   "households/every-kind.tsv"},
        ReportCase{"every-kind-entries.txt",
                   Profile::CommonData,
                   {ReportKind::DataInput, 3},
                   "households/every-kind.tsv"},
        ReportCase{"property-analysis.txt",
                   Profile::CommonData,
                   {ReportKind::DataSetAnalysis, 1},
                   "households/business-owner.tsv"},
        ReportCase{
            "securities-analysis.txt", Profile::CommonData, {ReportKind::DataSetAnalysis, 3}},
        ReportCase{"ownership.txt", Profile::CommonData,
                   AllOwnershipPages(ReportDetailLevel::Detailed)},
        ReportCase{"ownership-mid-sized.txt", Profile::CommonData,
                   AllOwnershipPages(ReportDetailLevel::MidSized)},
        ReportCase{"ownership-summary.txt", Profile::CommonData,
                   AllOwnershipPages(ReportDetailLevel::Summary)},
        ReportCase{"ownership-every-kind.txt", Profile::CommonData,
                   AllOwnershipPages(ReportDetailLevel::Detailed), "households/every-kind.tsv"},
        ReportCase{"ownership-every-kind-mid-sized.txt", Profile::CommonData,
                   AllOwnershipPages(ReportDetailLevel::MidSized), "households/every-kind.tsv"},
        ReportCase{"ownership-every-kind-summary.txt", Profile::CommonData,
                   AllOwnershipPages(ReportDetailLevel::Summary), "households/every-kind.tsv"}),
    [](const auto& info) {
        // GoogleTest allows letters, digits and underscores in these names, so hyphens and the
        // extension go: "mid-sized.txt" becomes "midsized". Names must also be unique, so two
        // files may not differ in hyphens alone.
        return std::string(Split(Replace(info.param.File, "-", ""), '.').front());
    });

}  // namespace
}  // namespace zintra
