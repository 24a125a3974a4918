// Filing status, insurance, income and cash management. Ten plan years from 2020; year index 1 is
// 2020. Expected amounts follow from the entries by hand.
#include <gmock/gmock.h>

#include "entry/evaluation.h"
#include "tests/consolidation/consolidated_plan.h"

namespace zintra {
namespace {

using testing::Each;
using testing::ElementsAre;

// Enters small plans as text, switches them to a scenario and compares the consolidated lines year
// by year with amounts that can be worked out by hand. Constructing a plan already gives the
// results of the common data; SwitchTo then applies a profile with four event years, and later
// entries go into that profile. Edits run through Opened, EnterItemText and ConsolidateEditedSet,
// in this order, before the lines are read again. The four years are the end of the client's work,
// the client's death, and the same two for the spouse; 11 lies past the ten plan years and so
// means that the event doesn't happen.
constexpr std::array<int, 4> kClientDiesIn2022{3, 3, 11, 11};
// The mirror image: the client's two events stay outside the plan, so whatever ends in year 3 must
// belong to the spouse.
constexpr std::array<int, 4> kSpouseDiesIn2022{11, 11, 3, 3};
// Only the client's work ends in year 3; the client lives on. The disability tests use this as the
// year in which the disability begins.
constexpr std::array<int, 4> kClientRetiresIn2022{3, 11, 11, 11};

// --- Filing status ----------------------------------------------------------------------------

TEST(FilingStatus, IsReadByItsFirstLetter) {
    // An entry without a dollar sign holds until the next one, and one with it holds for its own
    // year alone. So the head of household in 2021 gives way to joint again in 2022, and the 5 of
    // 2024 to the single status entered for 2023.
    ConsolidatedPlan plan(
        "13|Tax\n|13|Filing Status for 2020|joint\n|13|Filing Status for 2021|$h\n"
        "|13|Filing Status for 2023|s\n|13|Filing Status for 2024|$n\n");
    // The codes are 1 for joint, 2 for head of household, 0 for single and 5 for the entry "$n".
    // Both "joint" and "J" lead to 1, in either case of the letter.
    EXPECT_THAT(plan.Years(Line::TaxFilingStatus, 1, 6), ElementsAre(1, 2, 1, 0, 5, 0));
    // The text was entered in small letters and is kept whole, in capitals, although the first
    // letter alone decides the code.
    EXPECT_EQ(plan.Household.FilingStatusText, "JOINT");
}

// The survivor files as a widow or widower in the year of the death and the next one, then as head
// of the household, while there are children.
TEST(FilingStatus, FollowsTheDeathsOfACouple) {
    // Three persons are a couple with one child; the two of 2026, year 7, are the couple without
    // it. The child's leaving is what turns the surviving head of household into a single person
    // in that year.
    ConsolidatedPlan plan(
        "13|Tax\n|13|Filing Status for 2020|J\n|14|Exemptions for 2020|3\n"
        "|14|Exemptions for 2026|2\n");
    // The client dies in year 3 and the spouse in year 9, which leaves six years for the
    // survivor's status to change.
    plan.SwitchTo(Profile::ClientDeath, {3, 3, 9, 9});
    // Kept as a function so that the same expectations can be checked before and after a second
    // consolidation.
    const auto hasFollowed = [&] {
        // The widowed status 4 covers years 3 and 4, status 2 the years 5 and 6 with the child,
        // status 0 the years 7 and 8 without it, and 5 the time after both deaths.
        EXPECT_THAT(plan.Years(Line::TaxFilingStatus, 1, 10),
                    ElementsAre(1, 1, 4, 4, 2, 2, 0, 0, 5, 5));
        // Each death takes one person from the entered number: 3 becomes 2 in year 3, the 2
        // entered for year 7 becomes 1, and from year 9 on nobody is left.
        EXPECT_THAT(plan.Years(Line::TotalDependents, 1, 10),
                    ElementsAre(3, 3, 2, 2, 2, 2, 1, 1, 0, 0));
    };
    hasFollowed();
    // Consolidation starts from values it has itself written before. Running it again must not
    // take the deceased off a second time or move the status on.
    ConsolidationRun(plan.Household).ReconsolidateAllSets();
    hasFollowed();

    // The scenario must leave the common data as entered: joint in all ten years, with no trace of
    // the deaths.
    const ProfileScope base(plan.Household, Profile::CommonData);
    EXPECT_THAT(plan.Years(Line::TaxFilingStatus, 1, 10), Each(1));
}

// One person goes, once, whatever the survivor files; nobody does from a return that was the
// client's alone. Only a new marriage makes up for the loss.
TEST(FilingStatus, CountsTheDeceasedOutOnce) {
    // All cases start with four persons and lose the client in year 3. They differ only in the
    // status from 2024, year 5, on, so the first four expected values are the same and Persons
    // gives the last two.
    const struct {
        const char* What;
        const char* CommonData;  // from 2024 on
        const char* Entered;     // in the scenario, from 2024 on
        double Persons;
    } cases[] = {
        {"nothing entered", "J", "", 3}, {"head of household", "J", "H", 3},
        {"single", "J", "S", 3},         {"married again", "J", "J", 4},
        {"divorced", "S", "", 4},        {"divorced, head of household", "S", "H", 4},
    };
    // Each case builds a plan of its own, so that no entry or count is carried over from the case
    // before.
    for (const auto& c : cases) {
        ConsolidatedPlan plan(
            std::string("13|Tax\n|13|Filing Status for 2020|J\n|14|Exemptions for 2020|4\n"
                        "|13|Filing Status for 2024|") +
            c.CommonData + "\n");
        // The switch comes before the entry, so that the status is entered in the scenario and the
        // common data keeps its own.
        plan.SwitchTo(Profile::ClientDeath, kClientDiesIn2022);
        // An empty text means that the scenario has no entry of its own and goes by the status of
        // the common data.
        if (*c.Entered != 0) {
            LoadedSet tax = plan.Opened(Line::TaxFilingStatus);
            // Column 5 is the year 2024. The entry is checked with ASSERT, as the numbers below
            // would mean nothing if it were refused.
            ASSERT_TRUE(EnterItemText(tax, 0, 5, c.Entered).Accepted);
            ConsolidateEditedSet(tax, "Tax");
        }
        // The first pass checks the result of the switch or the edit, the second the result of a
        // full consolidation on top of it. A loss counted twice would show as 2 instead of 3 in
        // years 3 and 4.
        for (int time = 1; time <= 2; ++time) {
            EXPECT_THAT(plan.Years(Line::TotalDependents, 1, 6),
                        ElementsAre(4, 4, 3, 3, c.Persons, c.Persons))
                << c.What << ", consolidated " << time;
            ConsolidationRun(plan.Household).ReconsolidateAllSets();
        }
    }
}

// --- Small business stock ---------------------------------------------------------------------

TEST(SmallBusinessGain, IsTaxedByHalf) {
    // An odd amount is used so that the halves need rounding, and the dollar sign keeps the gain
    // to 2020, which is why year 2 is 0 everywhere.
    ConsolidatedPlan plan("116|Founder's Shares\n|116|Gain in 2020|$10001\n");
    // Half of 10,001 is 5,000.50, which is rounded up to 5,001.
    EXPECT_THAT(plan.Years(Line::LongTermGain, 1, 2), ElementsAre(5001, 0));
    // 7 % of 5,000.50 is 350.04, so 350 is stored.
    EXPECT_THAT(plan.Years(Line::ExclusionTaxPreference, 1, 2), ElementsAre(350, 0))
        << "7 % of the free half";
    // The full gain stays on its own line, before any exclusion.
    EXPECT_THAT(plan.Years(Line::SmallBusinessGain, 1, 2), ElementsAre(10001, 0));
}

// --- Insurance --------------------------------------------------------------------------------

TEST(LifeInsurance, PaysAtTheDeathOfTheInsured) {
    // The 10,000 received in 2021 is a loan on the policy, and insured person 0 is the client.
    ConsolidatedPlan plan(
        "71|Whole Life\n|71|Death Benefit in 2020|250000\n|167|Premium in 2020|1200\n"
        "|50|Value at Start of Plan|4000\n|50|Value at End of 2020|5000\n"
        "|155|Received in 2021|$10000\n|351|Insured Person (Code)|0\n");
    // The loan is taken once but stays owed, so the balance holds in the years after 2021.
    EXPECT_THAT(plan.Years(Line::PolicyLoanBalance, 1, 4), ElementsAre(0, 10000, 10000, 10000));
    // In the common data nobody dies, so there is no benefit in any year.
    EXPECT_THAT(plan.Years(Line::CashReceived, 1, 10), Each(0));

    plan.SwitchTo(Profile::ClientDeath, kClientDiesIn2022);
    // The loan is settled from the benefit: 250,000 less 10,000 leaves 240,000, paid in the year
    // of the death alone.
    EXPECT_THAT(plan.Years(Line::CashReceived, 1, 5), ElementsAre(0, 0, 240000, 0, 0));
    // The cash value goes with the policy: it is 0 from the year of the death on, or it would be
    // counted in addition to the benefit.
    EXPECT_THAT(plan.Years(Line::InsuranceCashValueBalance, 1, 4), ElementsAre(5000, 5000, 0, 0));
    // No premium is due in the year of the death itself; the last one is that of year 2.
    EXPECT_THAT(plan.Years(Line::LifeInsurancePremium, 1, 4), ElementsAre(1200, 1200, 0, 0));

    // A benefit in year 10 must not be lost at the edge of the plan.
    plan.SwitchTo(Profile::ClientDeath, {10, 10, 11, 11});  // in the last year of the plan
    EXPECT_EQ(plan.Household.GetLineValue(Line::CashReceived, 10), 240000);

    // The client is insured, so the death of the spouse pays nothing and the premiums go on to the
    // end.
    plan.SwitchTo(Profile::SpouseDeath, kSpouseDiesIn2022);
    EXPECT_THAT(plan.Years(Line::CashReceived, 1, 10), Each(0));
    EXPECT_THAT(plan.Years(Line::LifeInsurancePremium, 1, 10), Each(1200));
}

// The two policies insure different persons, codes 0 and 1. Deaths in the same year must add up,
// 250,000 + 90,000, and deaths a year apart must each fall into their own year.
TEST(LifeInsurance, OfEachPersonPaysWhenBothDieInTheSameYear) {
    ConsolidatedPlan plan(
        "71|Client's\n|71|Death Benefit in 2020|250000\n|351|Insured Person (Code)|0\n"
        "71|Spouse's\n|71|Death Benefit in 2020|90000\n|351|Insured Person (Code)|1\n");
    // The active profile is that of the client's death, yet the spouse's year counts as well.
    plan.SwitchTo(Profile::ClientDeath, {3, 3, 3, 3});
    EXPECT_THAT(plan.Years(Line::CashReceived, 1, 4), ElementsAre(0, 0, 250000 + 90000, 0));
    plan.SwitchTo(Profile::ClientDeath, {3, 3, 4, 4});
    EXPECT_THAT(plan.Years(Line::CashReceived, 1, 4), ElementsAre(0, 0, 250000, 90000));
}

// The client dies in each case, and what varies is who gets the money. The household receives it
// when the spouse is the beneficiary, or when the client owns the policy and no beneficiary is
// entered. A policy with owner code 4 stays outside, even with the spouse as beneficiary.
TEST(LifeInsurance, OfAnotherPersonNeverReachesTheHousehold) {
    // The second beneficiary matters only if the first can't receive: a child named first keeps
    // the spouse out, while the client named first has died, so the money goes on to the child.
    const struct {
        const char* What;
        const char* Codes;
        double Received;
    } cases[] = {
        {"to the spouse", "|351|Beneficiary (Code)|1\n", 250000},
        {"a trust's, to the spouse",
         "|351|Owner of the Policy (Code)|4\n|351|Beneficiary (Code)|1\n", 0},
        {"to a child", "|351|Beneficiary (Code)|2\n|351|Beneficiary 2 (Code)|1\n", 0},
        {"to a child after the client", "|351|Beneficiary (Code)|0\n|351|Beneficiary 2 (Code)|2\n",
         0},
        {"to nobody else", "|351|Owner of the Policy (Code)|0\n", 250000},
        {"to the trust that owns it", "|351|Owner of the Policy (Code)|4\n", 0},
    };
    for (const auto& [what, codes, received] : cases) {
        ConsolidatedPlan plan(std::string("71|Policy\n|71|Death Benefit in 2020|250000\n") + codes);
        plan.SwitchTo(Profile::ClientDeath, kClientDiesIn2022);
        EXPECT_THAT(plan.Years(Line::CashReceived, 1, 4), ElementsAre(0, 0, received, 0)) << what;
    }
}

// Born 1963, retiring at 62 in 2025: the policy pays until the year before age 65, 2027.
struct DisabledClient : ConsolidatedPlan {
    // The settings follow the salary in the text, so they can add whole sets but can't change the
    // policy. Owner code 8 makes the client the insured person.
    explicit DisabledClient(const std::string& settings)
        : ConsolidatedPlan(
              "13|Tax\n|24|Client's Date of Birth|5/1/1963\n"
              "|24|Client Retirement Age|62\n"
              "72|Policy\n|72|Yearly Benefit in 2020|50000\n"
              "|169|Premium in 2020|900\n|300|Owner (Code)|8\n"
              "76|Salary\n|76|Wages in 2020|60000\n" +
              settings) {}
};

TEST(DisabilityInsurance, PaysAShareOfTheIncomeUntilTheUsualRetirement) {
    // A limit of 60 is a percentage: 60 % of the wages of 60,000 is 36,000, less than the yearly
    // benefit of 50,000, so the limit decides.
    DisabledClient plan("240|Needs\n|240|Limit of Disability Benefits|60\n");
    plan.SwitchTo(Profile::ClientDisability, kClientRetiresIn2022);
    // Payment starts in year 3 and ends with year 8, which is 2027. The entered retirement age of
    // 62, reached in 2025, doesn't cut it short.
    EXPECT_THAT(plan.Years(Line::CashReceived, 1, 10),
                ElementsAre(0, 0, 36000, 36000, 36000, 36000, 36000, 36000, 0, 0));
    // The disability ends the premiums and the wages from the same year on.
    EXPECT_THAT(plan.Years(Line::InsurancePremium, 1, 4), ElementsAre(900, 900, 0, 0));
    EXPECT_THAT(plan.Years(Line::ClientWages, 1, 4), ElementsAre(60000, 60000, 0, 0));

    // In the first year of the plan there is no income of the year before it to go by.
    plan.SwitchTo(Profile::ClientDisability, {1, 11, 11, 11});
    // The limit still comes to 60 % of 60,000; an income taken as 0 would have left no benefit at
    // all.
    EXPECT_EQ(plan.Household.GetLineValue(Line::CashReceived, 1), 36000);

    // Otherwise the policy lasts until the client retires.
    plan.SwitchTo(Profile::SpouseDisability, {6, 11, 3, 11});
    EXPECT_THAT(plan.Years(Line::CashReceived, 1, 10), Each(0));
    EXPECT_THAT(plan.Years(Line::InsurancePremium, 1, 10),
                ElementsAre(900, 900, 900, 900, 900, 0, 0, 0, 0, 0));
}

// Each pays its part, and takes note of a change of the other.
TEST(DisabilityInsurance, PaysNoMoreFromTwoPoliciesThanFromOne) {
    // The two policies would pay 80,000 together, but income was 60,000. Each pays in proportion
    // to its benefit: 50/80 of 60,000 is 37,500 and 30/80 is 22,500.
    DisabledClient plan("72|Group\n|72|Yearly Benefit in 2020|30000\n|300|Owner (Code)|8\n");
    plan.SwitchTo(Profile::ClientDisability, kClientRetiresIn2022);
    // The first figure is the share of the policy of 50,000, the second that of the other.
    const auto paid = [&] {
        return std::pair(plan.Household.GetLineValue(Line::CashReceived, 3),
                         plan.Household.GetLineValue(Line::OtherIncomeCash, 3));
    };
    EXPECT_EQ(paid(), std::pair(37500.0, 22500.0));  // of 60,000

    // The second set of this type is the one added by the settings.
    LoadedSet group = plan.Opened(Line::DisabilityInsurance, 2);
    ASSERT_TRUE(EnterItemText(group, 0, 1, "10000").Accepted);
    // Only the second policy is edited and consolidated, but the first must follow: 50,000 +
    // 10,000 just fits into 60,000, so both now pay in full.
    ConsolidateEditedSet(group, "Group");
    EXPECT_EQ(paid(), std::pair(50000.0, 10000.0));
}

TEST(DisabilityInsurance, TakesAnAmountAsItsLimit) {
    // A negative limit is an amount rather than a percentage, so the benefit is capped at 20,000
    // instead of 50,000.
    DisabledClient plan("240|Needs\n|240|Limit of Disability Benefits|-20000\n");
    plan.SwitchTo(Profile::ClientDisability, kClientRetiresIn2022);
    EXPECT_EQ(plan.Household.GetLineValue(Line::CashReceived, 3), 20000);
}

// Born in 1950, the client is 72 when disabled in 2022, already past 65. The planned retirement at
// 80 doesn't prolong the policy.
TEST(DisabilityInsurance, HasEndedForAnOldPerson) {
    ConsolidatedPlan plan(
        "13|Tax\n|24|Client's Date of Birth|5/1/1950\n|24|Client Retirement Age|80\n"
        "72|Policy\n|72|Yearly Benefit in 2020|50000\n76|Salary\n|76|Wages in 2020|60000\n");
    plan.SwitchTo(Profile::ClientDisability, kClientRetiresIn2022);
    EXPECT_THAT(plan.Years(Line::OtherIncomeCash, 1, 10), Each(0));
}

// Born 1950: care begins at 75, in 2025, and ends the premiums.
TEST(LongTermCare, BeginsAtAnAge) {
    // No age is entered for the beginning of care, so 75 applies.
    ConsolidatedPlan plan(
        "13|Tax\n|24|Client's Date of Birth|5/1/1950\n"
        "73|Care\n|73|Long-Term Care Code|1\n|73|Yearly Benefit in 2020|40000\n"
        "|126|Premium in 2020|2500\n|128|Expenses in 2020|65000\n|300|Owner (Code)|8\n");
    // In the common data the benefits run from the year entered, whatever the owner's age. The
    // range starts at column 0, ahead of the first plan year, where nothing is received.
    EXPECT_THAT(plan.Years(Line::CashReceived, 0, 2), ElementsAre(0, 40000, 40000));

    plan.SwitchTo(Profile::Retirement, {1, 11, 11, 11});
    // Year 6 is 2025. Benefits and expenses start together there, and the premiums, paid through
    // year 5, stop.
    EXPECT_THAT(plan.Years(Line::CashReceived, 4, 7), ElementsAre(0, 0, 40000, 40000));
    EXPECT_THAT(plan.Years(Line::OtherMedical, 4, 7), ElementsAre(0, 0, 65000, 65000));
    EXPECT_THAT(plan.Years(Line::MedicalPremium, 4, 7), ElementsAre(2500, 2500, 0, 0));

    // A death in year 7 leaves a single year of care, year 6.
    plan.SwitchTo(Profile::ClientDeath, {7, 7, 11, 11});
    EXPECT_THAT(plan.Years(Line::CashReceived, 5, 8), ElementsAre(0, 40000, 0, 0));

    // Here the benefits are entered from 2027 only, two years after the client turns 75. The
    // premiums go on through 2026, year 7, as they end with the first benefit and not with the
    // age.
    ConsolidatedPlan later(
        "13|Tax\n|24|Client's Date of Birth|5/1/1950\n"
        "73|Care\n|73|Long-Term Care Code|1\n|73|Yearly Benefit in 2027|40000\n"
        "|126|Premium in 2020|2500\n|300|Owner (Code)|8\n");
    later.SwitchTo(Profile::Retirement, {1, 11, 11, 11});
    EXPECT_THAT(later.Years(Line::MedicalPremium, 5, 9), ElementsAre(2500, 2500, 2500, 0, 0));
}

// Nobody needs care or insurance after death, in whatever scenario that is.
TEST(LongTermCare, EndsWithItsOwner) {
    // At 70 care is under way from the first plan year; at 100, in 2050, it would begin after the
    // plan. So one round has expenses to end at the death and the other has premiums.
    for (const char* age : {"70", "100"}) {
        ConsolidatedPlan plan(
            std::string("13|Tax\n|24|Client's Date of Birth|5/1/1950\n"
                        "73|Care\n|73|Long-Term Care Code|1\n|73|Yearly Benefit in 2020|40000\n"
                        "|126|Premium in 2020|2500\n|128|Expenses in 2020|65000\n"
                        "|300|Owner (Code)|8\n|300|Age When Care Begins|") +
            age + "\n");
        // The client dies in year 6 in all four profiles, even in those named after another event.
        for (const int profile : {Profile::Retirement, Profile::SpouseDeath,
                                  Profile::ClientDisability, Profile::ClientDeath}) {
            plan.SwitchTo(profile, {1, 6, 11, 11});
            for (const int line : {Line::CashReceived, Line::OtherMedical, Line::MedicalPremium}) {
                EXPECT_THAT(plan.Years(line, 6, 10), Each(0)) << age << ", line " << line;
            }
            // In the year before the death there must be either expenses or premiums; otherwise
            // the zeros above would also pass for a policy that had no effect at all.
            EXPECT_NE(plan.Household.GetLineValue(Line::OtherMedical, 5) +
                          plan.Household.GetLineValue(Line::MedicalPremium, 5),
                      0);
        }
    }
}

// The client is 75 in 2025, the spouse in 2027.
TEST(LongTermCare, BeginsAtTheAgeOfItsOwner) {
    // Five owner codes go by the client's age and five by the spouse's. The first pair spells out
    // its type because the bare braces of the second are converted to it.
    for (const auto& [owners, year] :
         {std::pair{std::vector{2, 3, 4, 6, 8}, 6}, {{1, 5, 7, 9, 10}, 8}}) {
        for (const int owner : owners) {
            ConsolidatedPlan plan(
                "13|Tax\n|24|Client's Date of Birth|1950\n|24|Spouse's Date of Birth|1952\n"
                "73|Care\n|73|Long-Term Care Code|1\n|73|Yearly Benefit in 2020|40000\n"
                "|300|Owner (Code)|" +
                std::to_string(owner) + "\n");
            plan.SwitchTo(Profile::Retirement, {1, 11, 11, 11});
            const std::vector<double> benefits = plan.Years(Line::CashReceived, 1, 10);
            // Counting the years without benefits gives the start: 5 of them for a beginning in
            // year 6, and 7 for year 8.
            EXPECT_EQ(std::ranges::count(benefits, 0), year - 1) << owner;
        }
    }
}

// --- Income -----------------------------------------------------------------------------------

TEST(Income, BenefitsOfTheRetiredLastUntilTheirDeath) {
    // The client has retired before dying, so the two events differ. Benefits must run through
    // retirement and stop at the death, under either profile.
    constexpr std::array<int, 4> kRetiredClientDiesIn2022{1, 3, 11, 11};
    ConsolidatedPlan plan("106|Benefits\n|106|Benefits in 2020|20000\n|300|Owner (Code)|8\n");
    for (const int profile : {Profile::Retirement, Profile::ClientDeath}) {
        plan.SwitchTo(profile, kRetiredClientDiesIn2022);
        EXPECT_THAT(plan.Years(Line::SocialSecurityIncome, 1, 4), ElementsAre(20000, 20000, 0, 0));
    }
}

// Sets 76 and 83 are the wages of the client and of the spouse. The client's death ends the first
// and the client's benefits, while the spouse's wages go on.
TEST(Income, EndsWithTheEventUnlessEntered) {
    ConsolidatedPlan plan(
        "76|Salary\n|76|Wages in 2020|50000\n83|Her Salary\n|83|Wages in 2020|70000\n"
        "106|Benefits\n|106|Benefits in 2020|20000\n|300|Owner (Code)|8\n");
    plan.SwitchTo(Profile::ClientDeath, kClientDiesIn2022);
    EXPECT_THAT(plan.Years(Line::ClientWages, 1, 4), ElementsAre(50000, 50000, 0, 0));
    EXPECT_THAT(plan.Years(Line::SpouseWages, 1, 10), Each(70000));
    EXPECT_THAT(plan.Years(Line::SocialSecurityIncome, 1, 4), ElementsAre(20000, 20000, 0, 0));

    LoadedSet wages = plan.Opened(Line::ClientWages);
    // An amount entered for a year after the event wins over the zero. The dollar sign keeps it to
    // 2023, so year 5 is 0 again.
    ASSERT_TRUE(EnterItemText(wages, 0, 4, "$15000").Accepted);  // paid after the death
    ConsolidateEditedSet(wages, "Salary");
    EXPECT_THAT(plan.Years(Line::ClientWages, 1, 5), ElementsAre(50000, 50000, 0, 15000, 0));

    // Each profile has its own values of the set.
    plan.SwitchTo(Profile::SpouseDeath, kSpouseDiesIn2022);
    EXPECT_THAT(plan.Years(Line::ClientWages, 1, 10), Each(50000));
    EXPECT_THAT(plan.Years(Line::SocialSecurityIncome, 1, 10), Each(20000));
    EXPECT_THAT(plan.Years(Line::SpouseWages, 1, 4), ElementsAre(70000, 70000, 0, 0));
    const ProfileScope base(plan.Household, Profile::CommonData);
    EXPECT_THAT(plan.Years(Line::ClientWages, 1, 10), Each(50000));
    EXPECT_THAT(plan.Years(Line::SpouseWages, 1, 10), Each(70000));
}

// One year with a loss is enough for the carryover line, even when the first year has income. With
// activity code 1 the same loss gives no line.
TEST(Income, KeepsALineForPassiveLosses) {
    const auto carries = [](const std::string& entries) {
        ConsolidatedPlan plan("101|Rents\n|101|Income in 2020|500\n" + entries);
        return plan.Household.SetDirectory(Line::PassiveLossCarryover).Count == 1;
    };
    EXPECT_FALSE(carries(""));
    EXPECT_TRUE(carries("|101|Income in 2024|$-800\n"));
    EXPECT_FALSE(carries("|101|Income in 2024|$-800\n|300|Kind of Activity (Code)|1\n"));
}

// --- Cash management --------------------------------------------------------------------------

struct LinkCase {
    const char* Investment;  // kind of investment and of income, as entered
    const char* Income;
    double StoredInvestment;  // and as they are stored
    double StoredIncome;
};

// The entered codes are adjusted when they are stored: 312 is replaced by 36, and investment 157
// loses its income code.
TEST(CashManagement, TakesLinesThatFitTheInvestment) {
    const LinkCase cases[] = {{"36", "98", 36, 98},
                              {"312", "98", 36, 98},   // the balance of mutual funds
                              {"36", "0", 36, 0},      // which only grows
                              {"157", "98", 157, 0}};  // spent
    for (const LinkCase& link : cases) {
        // Names the investment in a failure message; two cases share the code 36, so the expected
        // income tells them apart.
        SCOPED_TRACE(link.Investment);
        ConsolidatedPlan plan(std::string("181|Excess Cash\n|181|Kind of Investment (Code)|") +
                              link.Investment + "\n|181|Kind of Income (Code)|" + link.Income +
                              "\n|287|% of Excess Cash in 2020|100\n");
        // The fund line holds the kind of investment in column 0 and the kind of income in column
        // 2.
        const int fund = plan.SetLine(Line::ExcessCashFund);
        EXPECT_EQ(plan.Household.GetSetLineValue(fund, 0), link.StoredInvestment);
        EXPECT_EQ(plan.Household.GetSetLineValue(fund, 2), link.StoredIncome);
    }
}

// Income that stays in the fund is part of its growth; what is above it is a gain.
TEST(CashManagement, KeepsLinesForTheFund) {
    // Returns how many gain lines the fund has. The sale and purchase lines are checked on the
    // way, as they are needed whatever the growth rate is.
    const auto gains = [](const std::string& growth) {
        ConsolidatedPlan plan(
            "181|Excess Cash\n|181|Kind of Investment (Code)|36\n|181|Growth Rate|" + growth +
            "\n|181|Kind of Income (Code)|98\n|181|Income Rate|2\n"
            "|287|% of Excess Cash in 2020|100\n");
        EXPECT_EQ(plan.Household.SetDirectory(Line::SaleOfAssets).Count, 1);
        EXPECT_EQ(plan.Household.SetDirectory(Line::PurchaseOfAssets).Count, 1);
        return plan.Household.SetDirectory(Line::LongTermGain).Count;
    };
    // Growth of 5 % with 2 % paid as income leaves 3 % as a gain, which needs a line. At 2 % the
    // income is all of the growth, so there is none.
    EXPECT_EQ(gains("5"), 1);
    EXPECT_EQ(gains("2"), 0);
}

}  // namespace
}  // namespace zintra
