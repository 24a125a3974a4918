/*
 * Generates households from numbered seeds and lets each one check that its books balance in one
 * profile after another. The test parameter is handed to the household and also picks its seeds.
 * Both tests therefore see the same codes and seeds and differ in the number of annuities.
 */
#include "tests/consolidation/household_with_plans.h"

namespace zintra {
namespace {

class GeneratedPlans : public testing::TestWithParam<int> {
  protected:
    static void ExpectBalancedBooks(int annuities) {
        constexpr unsigned kHouseholds = 20;
        TestStation station;
        // Code 3 takes the seeds 300 to 319 and code 21 takes 2100 to 2119, so no two codes share
        // a seed.
        const auto firstSeed = static_cast<unsigned>(100 * GetParam());
        for (unsigned seed = firstSeed; seed < firstSeed + kHouseholds; ++seed) {
            SCOPED_TRACE("seed " + std::to_string(seed));
            HouseholdWithPlans household(station, seed, GetParam(), 0, annuities);
            for (int profile = 0; profile < Profile::Count; ++profile) {
                SCOPED_TRACE("profile " + std::to_string(profile));
                if (profile != Profile::CommonData) household.SwitchTo(profile);
                household.ExpectBalancedBooks();
                // Ends the test at the first profile that fails, so that later ones don't bury its
                // trace.
                if (HasFailure()) return;
            }
        }
    }
};

TEST_P(GeneratedPlans, NoMoneyAppearsOrVanishes) {
    ExpectBalancedBooks(0);
}

// An annuity may pay already, or end with a death, when money is to come in.
TEST_P(GeneratedPlans, NoMoneyVanishesOnItsWayIntoAnnuities) {
    ExpectBalancedBooks(2);
}

INSTANTIATE_TEST_SUITE_P(WithdrawalCode, GeneratedPlans,
                         testing::Values(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 21, 22, 23),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace zintra
