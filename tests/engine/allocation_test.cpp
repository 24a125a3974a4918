// A projection that has room for everything takes no memory while it goes through the years.
#include <gmock/gmock.h>

#include "engine/recalc.h"
#include "start_computation.h"
#include "tests/support/allocations.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// Counts what was allocated since the year before, whenever the status bar shows another one.
class AllocationsByYear : public QuietMessages {
  public:
    std::vector<long> Counts;

    void SetStatusText(int segment, const std::string& text) override {
        if (segment != 1 || text.find("Year:") == std::string::npos) return;
        Counts.push_back(AllocationCount() - before_);
        before_ = AllocationCount();
    }

  private:
    long before_ = 0;
};

TEST(Projection, AllocatesNothingFromYearToYear) {
    TestFolder folder;
    AllocationsByYear planner;
    Files disk(ZINQV_PROGRAM_FOLDER, folder.Name(), planner);
    Station station(disk, TestDate);
    StartComputation(station);
    Plan plan(station);
    MakeSampleHousehold(plan);
    Computation results(plan);
    results.Recalculate();

    planner.Counts.clear();
    planner.Counts.reserve(1000);
    results.Forget();
    results.Recalculate();
    ASSERT_GE(planner.Counts.size(), 50U);
    planner.Counts.erase(planner.Counts.begin(), planner.Counts.begin() + 2);  // tables are read
    EXPECT_THAT(planner.Counts, testing::Each(0));
}

}  // namespace
}  // namespace zintra
