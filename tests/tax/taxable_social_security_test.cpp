#include "tax/taxable_social_security.h"

#include <gtest/gtest.h>

#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;

// Worked along worksheet 1 of Publication 915; 1984 to 1993 had the first tier only.
TEST(TaxableSocialSecurity, FollowsTheBenefitsWorksheet) {
    const struct {
        int Year;
        FilingStatus Status;
        double Benefits, OtherIncome, Taxable;
    } cases[] = {
        {2016, Single, 5980, 28990, 2990},            // half of the benefits
        {2016, Joint, 5600, 29750, 275},              // half of what exceeds 32,000
        {2016, Joint, 10000, 40500, 6275},            // both tiers
        {2016, Joint, 20000, 40000, 11100},           // the first tier in full
        {2016, Single, 20000, 100000, 17000},         // at most 85 %
        {2016, QualifyingWidow, 10000, 22000, 1000},  // a widow files a return of her own
        {2016, MarriedSeparate, 8000, 10000, 6800},
        {1993, Single, 20000, 30000, 7500},
        {1993, Single, 20000, 100000, 10000},
        {2016, Joint, 20000, 22000, 0},
        {2016, None, 20000, 100000, 0},
        {2016, Single, 20000, -50000, 0},
    };
    for (const auto& c : cases) {
        EXPECT_DOUBLE_EQ(TaxableSocialSecurity(c.Benefits, c.OtherIncome, c.Year, c.Status),
                         c.Taxable)
            << c.Year << ' ' << FilingStatusLetter(c.Status) << ' ' << c.OtherIncome;
    }
}

// A parent draws 10,000, and the children 15,000.
TEST(TaxableSocialSecurity, BenefitsOfChildrenAreTheirs) {
    YearValues year;
    year[Line::SocialSecurityBenefits] = 25000;
    year[Line::SocialSecurityBenefitSpouse] = 10000;
    EXPECT_EQ(SocialSecurityBenefits(year), 10000);
    year[Line::SocialSecurityIncome] = 12000;  // entered by the planner in place of it
    EXPECT_EQ(SocialSecurityBenefits(year), 12000);
}

}  // namespace
}  // namespace zintra
