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

// A widowed parent of 50 draws 10,000 for herself and the children 15,000, until she retires.
TEST(TaxableSocialSecurity, BenefitsOfChildrenAreTheirs) {
    ReturnFixture home;
    home.Data.CurrentProfile = Profile::ClientDeath;
    home.Born(1965, 1967);
    home.Data.SetLineValue(Line::SocialSecurityData, 6, 66);  // the spouse's start age
    YearValues year = home.Year(
        2017, HeadOfHousehold,
        {{Line::SocialSecurityBenefits, 25000}, {Line::SocialSecurityBenefitSpouse, 10000}});
    EXPECT_EQ(SocialSecurityBenefits(year, home.Data), 10000);
    year[Line::SocialSecurityIncome] = 12000;  // entered by the planner in place of it
    EXPECT_EQ(SocialSecurityBenefits(year, home.Data), 12000);
    home.Data.SetLineValue(Line::SocialSecurityData, 6, 0);  // at full retirement age
    EXPECT_EQ(SocialSecurityBenefits(year, home.Data), 12000);

    year = home.Year(
        2034, Single,
        {{Line::SocialSecurityBenefits, 25000}, {Line::SocialSecurityBenefitSpouse, 24000}});
    EXPECT_EQ(SocialSecurityBenefits(year, home.Data), 25000);
}

}  // namespace
}  // namespace zintra
