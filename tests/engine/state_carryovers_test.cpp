// What the returns of a state hand on from year to year, in whole plans.
#include <gmock/gmock.h>

#include "tests/engine/computed_plan.h"

namespace zintra {
namespace {

using testing::ElementsAre;

const std::string kSingle =
    "13|Tax\n|13|Filing Status for 2017|S\n|14|Exemptions for 2017|1\n"
    "|24|Client's Date of Birth|6/14/1975\n";

// Of a loss of 10,000 the first year deducts 3,000 beside its gain of 4,000, and the next one
// 3,000.
TEST(CaliforniaLosses, ComeIntoThePlanOnce) {
    const std::string household = kSingle +
                                  "|19|State Tax Code for 2017|021\n"
                                  "76|Wages\n|76|Wages in 2017|60000\n"
                                  "110|Gain\n|110|Gain or Loss(-) in 2017|4000\n"
                                  "246|Loss Before the Plan\n";
    for (const char* entry : {"Loss Carried Into Plan|10000\n", "Amount in 2017|10000\n",
                              "Loss Carried Into Plan|10000\n|246|Amount in 2017|10000\n"}) {
        ComputedPlan plan(household + "|246|" + entry);
        EXPECT_THAT(plan.Years(Line::StateTax1, 1, 4), ElementsAre(57000, 61000, 64000, 64000))
            << entry;
    }
    ComputedPlan later(household + "|246|Amount in 2019|5000\n");
    EXPECT_THAT(later.Years(Line::StateTax1, 2, 4), ElementsAre(64000, 59000, 64000));
}

}  // namespace
}  // namespace zintra
