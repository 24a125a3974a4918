// Retirement plans with terms drawn from a seed, followed from the first contribution to the last
// withdrawal: no money appears or vanishes, whatever the planner enters.
#include <gtest/gtest.h>

#include <random>

#include "entry/evaluation.h"
#include "tests/consolidation/consolidated_plan.h"
#include "tests/consolidation/plan_ledger.h"

namespace zintra {
namespace {

// The length of each plan in years, and also the limit for the drawn event years, so that an event
// can fall in the last year.
constexpr int kYears = 40;
// Also the spacing of the payouts: EnterPayout gives each plan its own remainder of the year
// divided by this number.
constexpr int kPlansOfHousehold = 4;

// The rows at which a set type takes what all plans have, and what else the planner may enter.
struct PlanForm {
    // Rows are counted within the main item. For the IRA the first contribution is row 4, so the
    // last one is row 5, the first withdrawal row 6, its code row 7 and its amount row 8.
    int SetType;
    int PayoutItem;
    int FirstContribution;  // the last one, the first withdrawal, its code and amount follow
    std::vector<std::pair<int, double>> Percentages;  // row of the main item, largest entry
    std::vector<int> Kinds;
    std::vector<int> LeavesUnpaid;  // codes by which the balance goes to nobody
};
// EnterPlan draws from this table by its size and the balance check walks through it, so a form
// added here takes part in both. The plans keep pointers to its entries.
const PlanForm kForms[] = {
    {Line::Ira,
     2,
     4,
     {{2, 100}},
     {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 26, 36},
     {6}},
};

// Draws a household from a seed, enters it through the same routines as typed entries, and checks
// the books of its plans. The draws come from one generator, so adding, removing or moving one
// changes what later draws give for the same seed.
class Household {
  public:
    Household(Station& station, unsigned seed, int withdrawalCode)
        : Data(station), random_(seed), code_(withdrawalCode) {
        const int firstYear = Pick({1997, 2008, 2017, 2020});
        EnterHousehold(Data, Replace("plan|" + std::to_string(firstYear) + "|" +
                                         std::to_string(kYears) + "\n" + Persons(firstYear),
                                     "|", "\t"));
        // Plans come first and payouts second, because a payout names its receiver by DSI and may
        // pick a plan that was entered later. Consolidation waits until both are stored.
        for (int i = 0; i < kPlansOfHousehold; ++i) EnterPlan();
        for (const auto& [form, dsi] : plans_) EnterPayout(*form, dsi);
        ConsolidationRun(Data).ReconsolidateAllSets();
    }

    void SwitchTo(int profile) {
        // The test switches one household through profile after profile, so the previous profile
        // is still current here. The common data is made current before it is copied, so that the
        // copy doesn't start from that earlier profile.
        Data.CurrentProfile = Profile::CommonData;
        Data.CopyCommonData(profile);
        Data.CurrentProfile = Data.ActiveProfile = profile;
        const int event = Between(1, kYears);
        const bool client = profile != Profile::SpouseDeath && profile != Profile::SpouseDisability;
        const bool dies = profile == Profile::ClientDeath || profile == Profile::SpouseDeath;
        // Year 41 lies after the plan and stands for an event that doesn't happen. A spouse's
        // death in year 12 gives 41, 41, 12, 12, and a disability in that year 41, 41, 12, 41, as
        // it ends only the earnings.
        Data.EventYears.fill(kYears + 1);
        Data.EventYears[client ? 0 : 2] = event;
        if (dies) Data.EventYears[client ? 1 : 3] = event;
        // Must follow the event years and precede the run, which reads what is derived from them.
        DerivePlanInputs(Data);
        ConsolidationRun(Data).ReconsolidateAllSets();
    }

    // Each plan is checked by itself, then the household as a whole: one plan's books can balance
    // even if its rollover never arrives, but then the sum over the plans isn't 0.
    void ExpectBalancedBooks() const {
        double onTheWay = 0;
        for (const PlanForm& form : kForms) {
            int s = Data.SetDirectory(form.SetType).First;
            for (; s != 0; s = Data.SetLine(s).Next) onTheWay += ExpectBalancedBooks(form, s);
        }
        EXPECT_EQ(onTheWay, 0) << "rolled out of one plan and into no other";
    }

    Plan Data;

  private:
    // Both ends are included: Between(-9, 40) has 50 possible results. The high end must not be
    // below the low one. The remainder is used instead of a standard distribution, whose results
    // the standard leaves to each library.
    int Between(int low, int high) {
        return low + static_cast<int>(random_() % static_cast<unsigned>(high - low + 1));
    }
    int Pick(const std::vector<int>& choices) { return choices[random_() % choices.size()]; }

    std::string Persons(int firstYear) {
        const auto year = [&](int low, int high) {
            return std::to_string(firstYear + Between(low, high));
        };
        // At least one year after the first, so the 0 that ends the client's wages can't fall on
        // the same year as the entry that starts them. The spouse's wages get no such end.
        const std::string wagesEnd = year(1, 30);
        return "13|Tax\n|13|Filing Status for " + std::to_string(firstYear) + "|" +
               (Between(0, 2) == 0 ? "S" : "J") + "\n|24|Client's Date of Birth|" + year(-69, -25) +
               "\n|24|Spouse's Date of Birth|" + year(-69, -25) + "\n76|Salary\n|76|Wages in " +
               std::to_string(firstYear) + "|" + std::to_string(Between(0, 90000)) +
               "\n|76|Wages in " + wagesEnd + "|0\n83|Salary\n|83|Wages in " +
               std::to_string(firstYear) + "|" + std::to_string(Between(0, 90000)) + "\n";
    }

    void EnterPlan() {
        const PlanForm& form = kForms[Between(0, std::size(kForms) - 1)];
        const int firstYear = Data.FirstPlanYear();
        const int withdrawals = firstYear + Between(0, kYears);
        EntryTexts terms;
        const auto enter = [&](int row, int value) { terms[row] = std::to_string(value); };
        terms[EntryTexts::First] = "Plan " + std::to_string(plans_.size() + 1);
        // The balances include nothing at all, a single dollar and a very large sum, where
        // rounding and limits are most likely to show.
        enter(0, Pick({0, 1, 999, 250000, 3000000}));
        // Tenths of a percent, from -3 to 12, so some plans lose value each year.
        terms[1] = std::to_string(Between(-30, 120) / 10.0);
        for (const auto& [row, largest] : form.Percentages) {
            enter(row, Between(0, static_cast<int>(largest)));
        }
        if (Between(0, 4) != 0) enter(form.FirstContribution, firstYear + Between(-9, kYears));
        // Drawn independently of the first contribution, so the last one may come before it or
        // stand without it.
        if (Between(0, 1) != 0) enter(form.FirstContribution + 1, firstYear + Between(0, kYears));
        enter(form.FirstContribution + 2, withdrawals);
        enter(form.FirstContribution + 3, code_);
        enter(form.FirstContribution + 4, Pick({1, 7, 20, 15000}));
        if (LinesOfPlan(form.SetType).HasAddition && Between(0, 2) == 0) {
            terms[9] = "3/" + std::to_string(Between(1, 31)) + "/" +
                       std::to_string(firstYear + Between(-3, kYears));
            enter(10, Between(1, 50000));
        }

        EntryTexts characteristics;
        characteristics[0] = Between(0, 1) == 0 ? "8" : "1";
        characteristics[7] = std::to_string(Pick(form.Kinds));
        LoadedSet set(Data);
        set.Open(form.SetType, Data.NextDsi);
        Enter(set, 0, terms);
        Enter(set, 13, characteristics);
        EntryTexts expenses;
        expenses[5] = "4000";
        if (form.SetType == Line::Ira) Enter(set, 4, expenses);
        EntryTexts basis;
        // Drawn without regard to the balance, so a plan that holds 1 can have a basis of up to
        // 100000.
        basis[0] = std::to_string(Between(0, 100000));
        Enter(set, 1, basis);
        set.StoreItems(true);
        // The DSI is taken from the set once it is stored; EnterPayout and the choice of a
        // receiver both go by it.
        plans_.emplace_back(&form, set.Dsi);
    }

    // Every plan pays out in a year of its own, so that the books can tell what came first.
    void EnterPayout(const PlanForm& form, int dsi) {
        if (Between(0, 3) == 0) return;
        const int order = dsi % kPlansOfHousehold;
        // Years from 0 to 39, counted from the first year of the plan. With DSI 7 the order is 3,
        // and a draw of 5 gives 5 * 4 + 3 = 23. Two plans can share a year only if their DSIs
        // leave the same remainder, so this needs the four DSIs to be consecutive.
        const int year = Between(0, kYears / kPlansOfHousehold - 1) * kPlansOfHousehold + order;
        EntryTexts payout;
        payout[0] =
            std::to_string(Between(1, 12)) + "/1/" + std::to_string(Data.FirstPlanYear() + year);
        payout[1] = std::to_string(Pick({0, 0, 25, 100, -5000}));
        const int receiver = plans_[random_() % plans_.size()].second;
        // A plan that draws itself gets no receiver. Two plans may well draw each other, which
        // makes them depend on each other's results.
        if (receiver != dsi) payout[7] = std::to_string(receiver);
        payout[8] = std::to_string(Pick({0, 10, 60, 100, -20000}));
        LoadedSet set(Data);
        set.Open(form.SetType, dsi);
        Enter(set, form.PayoutItem, payout);
        set.StoreItems(true);
    }

    static void Enter(LoadedSet& set, int item, const EntryTexts& texts) {
        const EntryResult result = EnterItemTexts(set, item, texts);
        // A failed assertion leaves only this function and the caller goes on; the test itself
        // stops at its HasFailure check.
        ASSERT_TRUE(result.Accepted) << result.Problem;
    }

    // Returns what the plan rolled over into others, less what it received from them.
    double ExpectBalancedBooks(const PlanForm& form, int setLine) const {
        constexpr double kRoundings = 2;  // of the balance, the payout and the withdrawal
        const int dsi = Data.SetLine(setLine).Dsi;
        const PlanLedger ledger(Data, form.SetType, dsi);
        // Takes the distance from the first contribution's row: 2 is the year of the first
        // withdrawal, 3 its code.
        const auto term = [&](int afterFirstContribution) {
            return Data.GetSetLineValue(setLine, form.FirstContribution + afterFirstContribution);
        };
        const bool leaves =
            term(2) > 0 && std::ranges::find(form.LeavesUnpaid, term(3)) != form.LeavesUnpaid.end();
        double onTheWay = 0;
        for (int year = 1; year <= kYears; ++year) {
            const PlanLedgerYear books = ledger.Year(year);
            onTheWay += books.RolledOut - books.RolledIn;
            // From the year of the first withdrawal on, such a plan has to stay empty.
            const bool left = leaves && Data.CalendarYear(year) >= term(2);
            // Runs only when a check fails, since GoogleTest evaluates what is streamed into an
            // expectation only then. The text isn't built for years that pass.
            const auto trace = [&] {
                return "DSI " + std::to_string(dsi) + " in " +
                       std::to_string(Data.CalendarYear(year)) + ": opening " +
                       std::to_string(books.Opening) + ", paid in " + std::to_string(books.PaidIn) +
                       ", rolled in " + std::to_string(books.RolledIn) + ", growth " +
                       std::to_string(books.Growth) + ", received " +
                       std::to_string(books.Received) + ", rolled out " +
                       std::to_string(books.RolledOut) + ", closing " +
                       std::to_string(books.Closing);
            };
            if (left) {
                EXPECT_EQ(books.Closing, 0) << trace();
                // Here the balance went to nobody, so a positive amount may be missing, but money
                // that appears from nowhere still fails. In other years both directions count.
                EXPECT_GE(books.Missing(), -kRoundings) << trace();
            } else {
                EXPECT_NEAR(books.Missing(), 0, kRoundings) << trace();
            }
            EXPECT_GE(books.Closing, 0) << trace();
            EXPECT_GE(books.Received, 0) << trace();
        }
        return onTheWay;
    }

    std::mt19937 random_;
    // One code for the whole household, so a failing test parameter points to the withdrawal code
    // concerned.
    const int code_;
    std::vector<std::pair<const PlanForm*, int>> plans_;  // with their DSIs
};

class GeneratedPlans : public testing::TestWithParam<int> {};

// Each code gets eight seeds of its own: code 21 uses 2100 to 2107, and since eight is less than
// 100, no two codes share a seed.
TEST_P(GeneratedPlans, NoMoneyAppearsOrVanishes) {
    constexpr unsigned kHouseholds = 8;
    TestStation station;
    const auto firstSeed = static_cast<unsigned>(100 * GetParam());
    for (unsigned seed = firstSeed; seed < firstSeed + kHouseholds; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Household household(station.Home, seed, GetParam());
        for (int profile = 0; profile < Profile::Count; ++profile) {
            SCOPED_TRACE("profile " + std::to_string(profile));
            // The common data was already consolidated by the constructor, so it is checked as it
            // stands.
            if (profile != Profile::CommonData) household.SwitchTo(profile);
            household.ExpectBalancedBooks();
            // Stops at the first profile that fails, because the same fault would probably repeat
            // in the later profiles and seeds and bury the first message.
            if (HasFailure()) return;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(WithdrawalCode, GeneratedPlans,
                         testing::Values(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 21, 22, 23));

}  // namespace
}  // namespace zintra
