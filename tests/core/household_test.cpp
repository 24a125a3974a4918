#include "core/household.h"

#include <gtest/gtest.h>

#include <tuple>

#include "core/filing_status.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

struct HouseholdTest : testing::Test {
    TestStation Station;
    Plan Household{Station};

    void File(int yearIndex, FilingStatus status) {
        Household.SetLineValue(Line::TaxFilingStatus, yearIndex, static_cast<int>(status));
    }
};

TEST_F(HouseholdTest, EveryOwnerCodeHasItsHolderAndEarner) {
    const struct {
        int Code;
        Holder Whose;
        Person Earner;
        double ClientsShare;
    } owners[] = {
        {1, Holder::Spouse, Person::Spouse, 0},      {2, Holder::Joint, Person::Client, 0.5},
        {3, Holder::Community, Person::Client, 0.5}, {4, Holder::Client, Person::Client, 1},
        {5, Holder::Spouse, Person::Spouse, 0},      {6, Holder::ClientTrust, Person::Client, 1},
        {7, Holder::SpouseTrust, Person::Spouse, 0}, {8, Holder::Client, Person::Client, 1},
        {9, Holder::Joint, Person::Spouse, 0.5},     {10, Holder::Community, Person::Spouse, 0.5},
    };
    for (const auto& owner : owners) {
        SCOPED_TRACE(owner.Code);
        const Ownership found = OwnershipOfCode(Household, owner.Code);
        EXPECT_EQ(found, (Ownership{owner.Whose, owner.Earner}));
        EXPECT_EQ(found.ShareOf(Person::Client), owner.ClientsShare);
        EXPECT_EQ(found.ShareOf(Person::Spouse), 1 - owner.ClientsShare);
    }
}

// What belongs to nobody would be missing from every sum.
TEST_F(HouseholdTest, WhatHasNoOwnerIsThePlansDefaultOwners) {
    for (const int code : {0, 11, -3}) {
        Household.SetLineValue(Line::MiscPlanningInfo, PlanningField::DefaultOwner, 0);
        EXPECT_EQ(OwnershipOfCode(Household, code).Holder, Holder::Client) << code;
        Household.SetLineValue(Line::MiscPlanningInfo, PlanningField::DefaultOwner, 9);
        EXPECT_EQ(OwnershipOfCode(Household, code), (Ownership{Holder::Joint, Person::Spouse}));
    }
    EXPECT_EQ(OwnerOf(Household, 12345), Person::Spouse) << "a set without characteristics";
}

TEST_F(HouseholdTest, NobodyDiesInTheBasePlan) {
    SetEvents(Household, Person::Client, {3, 5});
    SetEvents(Household, Person::Spouse, {4, 9});
    EXPECT_FALSE(IsDead(Household, Person::Client, Household.PlanYears()));

    const ProfileScope profile(Household, Profile::ClientDeath);
    EXPECT_EQ(EventsOf(Household, Person::Client).EarningsEnd, 3);
    EXPECT_EQ(DeathOf(Household, Person::Spouse), 9);
    EXPECT_FALSE(IsDead(Household, Person::Client, 4));
    EXPECT_TRUE(IsDead(Household, Person::Client, 5));
    EXPECT_GT(DeathOf(Household, Person::Nobody), Household.PlanYears());
}

TEST_F(HouseholdTest, ACoupleThatMarriesLaterHasASpouse) {
    EXPECT_FALSE(HasSpouse(Household));
    File(3, FilingStatus::Joint);
    File(4, FilingStatus::MarriedSeparate);
    EXPECT_TRUE(HasSpouse(Household));
    EXPECT_FALSE(IsMarried(Household, 2));
    EXPECT_TRUE(IsMarried(Household, 3));
    EXPECT_TRUE(IsMarried(Household, 4));

    const ProfileScope profile(Household, Profile::SpouseDeath);  // whose return is the survivor's
    EXPECT_TRUE(IsMarried(Household, 3));
}

// It only switches the income taxes off.
TEST_F(HouseholdTest, AYearWithoutAStatusChangesNoMarriage) {
    using enum FilingStatus;
    constexpr std::array kStatuses{None, None, Single, None, MarriedSeparate, None, Joint,
                                   None, None, Single, None};
    constexpr std::array kMarried{false, false, false, false, true, true,
                                  true,  true,  true,  false, false};
    Household.ResetPlan(static_cast<int>(kStatuses.size()));
    int year = 0;
    for (const FilingStatus status : kStatuses) File(++year, status);
    for (year = 1; year <= Household.PlanYears(); ++year) {
        EXPECT_EQ(IsMarried(Household, year), kMarried[static_cast<std::size_t>(year - 1)]) << year;
    }
    EXPECT_EQ(FirstYearMarried(Household), 5);
    File(3, Joint);
    EXPECT_EQ(FirstYearMarried(Household), 1) << "as in the first year that tells";
}

TEST_F(HouseholdTest, WhoDiesBeforeTheWeddingLeavesNobodyWidowed) {
    File(4, FilingStatus::Joint);
    const ProfileScope profile(Household, Profile::ClientDeath);
    for (const auto& [client, spouse, isForTwo] :
         {std::tuple{3, 9, false}, {9, 3, false}, {4, 9, true}, {9, 8, true}}) {
        SetEvents(Household, Person::Client, {client, client});
        SetEvents(Household, Person::Spouse, {spouse, spouse});
        EXPECT_EQ(IsForTwo(Household), isForTwo) << client << ", " << spouse;
    }
}

}  // namespace
}  // namespace zintra
