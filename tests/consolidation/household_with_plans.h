// A household with retirement plans whose terms are drawn from a seed, and the books of these plans
// from the first contribution to the last withdrawal: no money appears or vanishes, whatever the
// planner enters.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "consolidation/annuity.h"
#include "core/characteristics.h"
#include "entry/evaluation.h"
#include "platform/number.h"
#include "tests/consolidation/consolidated_plan.h"
#include "tests/consolidation/plan_ledger.h"

namespace zintra {

// Draws a household with four retirement plans and some annuities from a seed, enters it as a
// planner would, and checks that money is neither lost nor made up. The constructor enters
// persons, plans, annuities and payouts in that order, then consolidates; SwitchTo moves the
// household into a scenario with a drawn event. ExpectBalancedBooks can follow either of them and
// goes through each plan year by year. The table of forms drives both sides: it says which cells
// to fill and, in UnpaidIn, which money may rightly leave without a receiver.
constexpr int kEducationPaidOutside = 1;  // kinds of other retirement plans
// For this kind UnpaidIn sets no limit: whatever is left at the end of a year may go to nobody.
constexpr int kCafeteria = 3;

// What a planner can enter in sets of one type.
struct PlanForm {
    // A cell, by item and row, that gets a whole number from Lowest to Highest, both included.
    struct Percentage {
        int Item, Row, Lowest, Highest;
    };

    int SetType = 0;
    // With 4, the rows 4 to 8 are taken, the withdrawal code being in row 7; with 6, the rows 6 to
    // 10. 0 also tells EnterPlan not to write any terms.
    int FirstContribution =
        0;  // row; the last one, the first withdrawal, its code and amount follow
    // Each of these items gets an amount in one or two drawn years; its rows are the plan years.
    std::vector<int> YearlyAmounts{};  // items, where there are no such rows
    std::vector<Percentage> Percentages{};
    std::vector<int> Kinds{};
    // Compared with the code row in UnpaidIn. Where the list is empty, no code lets money leave
    // unseen.
    std::vector<int> UnpaidCodes{};  // by which the balance goes to nobody
    // Written only when PayoutItem isn't 0, so forms without a payout can leave the default.
    int BasisItem = 1;
    int PayoutItem = 2;  // 0: the plan has none of both
};
// The individual accounts must stay first, as the constructor takes element 0 for them. The
// household keeps pointers to these elements, which works because the table lives as long as the
// program.
inline const PlanForm kForms[] = {
    {.SetType = Line::Ira,
     .FirstContribution = 4,
     .Percentages = {{0, 2, 0, 100}},
     .Kinds = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 26, 36},
     .UnpaidCodes = {6}},
    {.SetType = Line::KeoghPlans,
     .FirstContribution = 4,
     .Percentages = {{0, 2, 0, 100}},
     .Kinds = {0, 5, 10},
     .UnpaidCodes = {4, 5}},
    {.SetType = Line::CompanyRetirementPlan,
     .FirstContribution = 6,
     .Percentages = {{0, 2, -100, 50},
                     {0, 3, 0, 100},
                     {0, 4, 0, 100},
                     {0, 5, 0, 100},
                     {13, 8, -100, 100},
                     {13, 10, 0, 100}},
     .Kinds = {0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10,  11,   12,
               13, 14, 15, 16, 17, 18, 19, 23, 24, 25, 150, 12000},
     .UnpaidCodes = {4, 5}},
    {.SetType = Line::OtherRetirementPlan,
     .YearlyAmounts = {1, 2, 3, 4, 5, 12},
     .Kinds = {0, kEducationPaidOutside, 2, kCafeteria, 4, 11, 91, 161, 162, 281},
     .BasisItem = 8,
     .PayoutItem = 9},
    {.SetType = Line::FundedDeferredCompensation,
     .YearlyAmounts = {1, 2, 3, 4, 5, 6},
     .PayoutItem = 0},
    {.SetType = Line::DeferredCompensation, .YearlyAmounts = {1, 2, 3}, .PayoutItem = 0},
};

// The seed decides the terms, so a failure can be repeated with the same arguments. Any draw that
// is added, dropped or moved changes all that follow it, and with them the household that a seed
// stands for.
class HouseholdWithPlans {
  public:
    // Also the length of the plan as entered; kYears + 1 therefore stands for an event that
    // doesn't happen.
    static constexpr int kYears = 40;

    // The first plans can be individual accounts; the others are of any type. Annuities receive
    // about half of the rollovers.
    HouseholdWithPlans(Station& station, unsigned seed, int withdrawalCode, int accounts = 0,
                       int annuities = 0)
        : Data(station), random_(seed), code_(withdrawalCode) {
        // The first year is drawn before the persons, whose birth years are counted from it.
        const int firstYear = Pick({1997, 2008, 2017, 2020});
        // The text is written with bars for legibility, and they become the tabs that separate the
        // entered fields.
        EnterHousehold(Data, Replace("plan|" + std::to_string(firstYear) + "|" +
                                         std::to_string(kYears) + "\n" + Persons(firstYear),
                                     "|", "\t"));
        for (int i = 0; i < kPlansOfHousehold; ++i) {
            // The first plans use form 0 without a draw; the others pick from the whole table,
            // which includes form 0.
            EnterPlan(kForms[i < accounts ? 0 : Between(0, std::size(kForms) - 1)]);
        }
        // Annuities come before the payouts, because a payout can name one as its receiver.
        for (int i = 0; i < annuities; ++i) EnterAnnuity();
        // The payouts are a second pass over the plans: any plan can receive from any other, so
        // all DSIs must be known first.
        for (const auto& [form, dsi] : plans_) EnterPayout(*form, dsi);
        ConsolidationRun(Data).ReconsolidateAllSets();
    }

    void SwitchTo(int profile) {
        // The copy is made while the common data is current; only then does the profile become
        // both the current and the active one.
        Data.CurrentProfile = Profile::CommonData;
        Data.CopyCommonData(profile);
        Data.CurrentProfile = Data.ActiveProfile = profile;
        // The event can fall into any plan year, the first and the last included.
        const int event = Between(1, kYears);
        const Person person = IsAboutSpouse(profile) ? Person::Spouse : Person::Client;
        const bool dies = profile == DeathProfile(person);
        // Puts all events past the plan first, so that those of the other person, or of an earlier
        // switch, don't remain.
        Data.EventYears.fill(kYears + 1);
        // In a death profile work and life end in the same year; in the others the death is put in
        // year 41, outside the plan.
        SetEvents(Data, person, {event, dies ? event : kYears + 1});
        // The inputs derived from the event years must be up to date before all sets are
        // consolidated with them.
        DerivePlanInputs(Data);
        ConsolidationRun(Data).ReconsolidateAllSets();
    }

    void ExpectBalancedBooks() const {
        // Adds up what each plan sent away less what it received. A rollover of 5,000 counts
        // +5,000 at one plan and -5,000 at the other, so between plans it cancels out.
        double onTheWay = 0;
        for (const PlanForm& form : kForms) {
            for (const int s : Data.SetLinesOf(form.SetType)) {
                onTheWay += ExpectBalancedBooks(form, s);
            }
        }
        // Annuities aren't in the table of forms, so what they received is taken off here;
        // otherwise each rollover into one would seem lost.
        for (const int annuity : annuities_) onTheWay -= ExpectKeptMoney(annuity);
        // No rounding is allowed here, unlike in the checks of the single plans.
        EXPECT_EQ(onTheWay, 0) << "rolled out of one plan and into no other";
    }

    // Declared before the generator and the code, so it is constructed first; the constructor body
    // then fills it.
    Plan Data;

  private:
    // Also the distance between the possible payout years of one plan, so that four plans can
    // share the years without meeting.
    static constexpr int kPlansOfHousehold = 4;

    // Both ends are included: Between(-3, 40) takes the remainder by 44 and subtracts 3. High must
    // not be less than low, as a range of 0 would divide by zero.
    int Between(int low, int high) {
        return low + static_cast<int>(random_() % static_cast<unsigned>(high - low + 1));
    }
    // The list must not be empty, for the same reason. A value listed twice is drawn twice as
    // often.
    int Pick(const std::vector<int>& choices) { return choices[random_() % choices.size()]; }

    std::string Persons(int firstYear) {
        const auto year = [&](int low, int high) {
            return std::to_string(firstYear + Between(low, high));
        };
        // Only the client's wages end, 1 to 30 years after the start; those of the spouse in set
        // 83 have no last year.
        const std::string wagesEnd = year(1, 30);
        // One household in three is single. Both persons are 25 to 69 years old in the first year,
        // so some are long retired and others work for decades.
        return "13|Tax\n|13|Filing Status for " + std::to_string(firstYear) + "|" +
               (Between(0, 2) == 0 ? "S" : "J") + "\n|24|Client's Date of Birth|" + year(-69, -25) +
               "\n|24|Spouse's Date of Birth|" + year(-69, -25) + "\n76|Salary\n|76|Wages in " +
               std::to_string(firstYear) + "|" + std::to_string(Between(0, 90000)) +
               "\n|76|Wages in " + wagesEnd + "|0\n83|Salary\n|83|Wages in " +
               std::to_string(firstYear) + "|" + std::to_string(Between(0, 90000)) + "\n";
    }

    void EnterPlan(const PlanForm& form) {
        LoadedSet set(Data);
        // The next free DSI makes this a new set; EnterPayout opens it again by the same number.
        set.Open(form.SetType, Data.NextDsi);
        // Collects the cells first, so that each item is entered once with all its rows, in
        // ascending order of items.
        std::map<int, EntryTexts> texts;  // by item
        texts[0][EntryTexts::First] = "Plan " + std::to_string(plans_.size() + 1);
        texts[0][0] = std::to_string(Pick({0, 1, 999, 250000, 3000000}));
        // Drawn in tenths, from -3.0 to 12.0, so a plan can also shrink.
        texts[0][1] = std::to_string(Between(-30, 120) / 10.0);
        // Code 8 is the client and 1 the spouse.
        texts[13][0] = Between(0, 1) == 0 ? "8" : "1";
        // Pick can't take an empty list, and the forms without kinds leave this row blank.
        if (!form.Kinds.empty()) texts[13][7] = std::to_string(Pick(form.Kinds));
        for (const auto& [item, row, lowest, highest] : form.Percentages) {
            texts[item][row] = std::to_string(Between(lowest, highest));
        }
        // The terms go into item 0 next to the cells written above, so they must be there before
        // the items are entered.
        if (form.FirstContribution != 0) WriteTerms(form, texts[0]);
        if (form.SetType == Line::Ira) texts[4][5] = "4000";  // a child's expenses
        // The basis is drawn independently of the balance and can be above it.
        if (form.PayoutItem != 0) texts[form.BasisItem][0] = std::to_string(Between(0, 100000));
        for (const int item : form.YearlyAmounts) {
            // If both draws hit the same year, the second amount replaces the first.
            texts[item][Between(1, kYears)] = std::to_string(Between(0, 9000));
            texts[item][Between(1, kYears)] = std::to_string(Between(0, 9000));
        }
        for (const auto& [item, entries] : texts) Enter(set, item, entries);
        set.StoreItems(true);
        // The DSI is kept with the form, as the payouts need both to find the set and its items
        // again.
        plans_.emplace_back(&form, set.Dsi);
    }

    // Fills the rows from FirstContribution on. The years are drawn independently, so the last
    // contribution can precede the first and a withdrawal can start while contributions still go
    // on.
    void WriteTerms(const PlanForm& form, EntryTexts& terms) {
        const int firstYear = Data.FirstPlanYear();
        const auto write = [&](int row, int value) { terms[row] = std::to_string(value); };
        // One plan in five has no first contribution. Others began up to 9 years before the plan
        // or would begin just after its last year.
        if (Between(0, 4) != 0) write(form.FirstContribution, firstYear + Between(-9, kYears));
        if (Between(0, 1) != 0) write(form.FirstContribution + 1, firstYear + Between(0, kYears));
        write(form.FirstContribution + 2, firstYear + Between(0, kYears));
        // The code is the same for all plans of the household, as the caller chose it and not the
        // seed.
        write(form.FirstContribution + 3, code_);
        write(form.FirstContribution + 4, Pick({1, 7, 20, 15000}));
        // Rows 9 and 10 are free only when the terms start at row 4 and end at row 8. With a start
        // at row 6 they hold the code and the amount, which would be overwritten here.
        if (LinesOfPlan(form.SetType).HasAddition && Between(0, 2) == 0) {
            // March has 31 days, so each drawn day is a valid date.
            terms[9] = "3/" + std::to_string(Between(1, 31)) + "/" +
                       std::to_string(firstYear + Between(-3, kYears));
            write(10, Between(1, 50000));
        }
    }

    // It grows, or pays for some years from one within the plan or shortly before it on.
    void EnterAnnuity() {
        LoadedSet set(Data);
        set.Open(Line::Annuities, Data.NextDsi);
        EntryTexts premiums;
        premiums[EntryTexts::First] = "Annuity";
        premiums[0] = std::to_string(Between(1000, 90000));
        Enter(set, AnnuityItem::Premiums, premiums);
        // One annuity in three gets no payments and only grows.
        if (Between(0, 2) != 0) {
            EntryTexts payments;
            payments[AnnuityPaymentField::FirstDate] =
                "7/1/" + std::to_string(Data.FirstPlanYear() + Between(-3, kYears));
            payments[AnnuityPaymentField::Rate] = std::to_string(Between(1, 6));
            payments[AnnuityPaymentField::Count] = std::to_string(Between(1, 20));
            Enter(set, AnnuityItem::Payments, payments);
        }
        EntryTexts owner;
        owner[CharacteristicsField::Owner] = Between(0, 1) == 0 ? "8" : "1";
        Enter(set, set.CharacteristicsItem(), owner);
        set.StoreItems(true);
        // Makes the annuity available as a receiver to EnterPayout, and to the check at the end.
        annuities_.push_back(set.Dsi);
    }

    // All that came into an annuity has been paid out by the end, or is still there; returns what
    // other plans have rolled over into it.
    double ExpectKeptMoney(int dsi) const {
        constexpr double kRoundings = 1;
        // Finds the line that belongs to this annuity by its DSI, as the household can have
        // several of the same type.
        const auto value = [&](int line, int yearIndex) {
            return Data.GetSetLineValue(Data.FindSetLine(line, dsi), yearIndex);
        };
        const double rolledIn = RolledInto(Data, dsi);
        // Starts with the value at the end and adds the payments of all years, so money counts
        // whether it was paid out or is still inside.
        double left = value(Line::AnnuityValue, kYears);
        for (int year = 1; year <= kYears; ++year) {
            left += value(Line::UntaxedRetirementWithdrawals, year);
        }
        // What an annuity has paid before the plan isn't counted.
        const bool began =
            value(Line::AnnuityPayments, AnnuityPaymentField::FirstDate) != 0 &&
            value(Line::AnnuityPayments, AnnuityPaymentField::FirstDate) < Data.FirstPlanYear();
        const double before = began ? 0 : value(Line::Annuities, 0);
        // Only a lower limit, as growth comes on top: with a premium of 50,000 and 10,000 rolled
        // in, at least 59,999 must be found.
        EXPECT_GE(left, before + rolledIn - kRoundings) << "annuity with DSI " << dsi;
        return rolledIn;
    }

    // Every plan pays out in a year of its own, so that the books can tell what came first.
    void EnterPayout(const PlanForm& form, int dsi) {
        // Deferred compensation has no payout item, and one in four of the other plans gets no
        // payout.
        if (form.PayoutItem == 0 || Between(0, 3) == 0) return;
        // Consecutive DSIs give four different remainders, and so different payout years.
        const int order = dsi % kPlansOfHousehold;
        // A plan with DSI 7 has the remainder 3 and pays in one of the years 3, 7, 11 and so on up
        // to 39, counted from 0, which is the last year of the plan.
        const int year = Between(0, kYears / kPlansOfHousehold - 1) * kPlansOfHousehold + order;
        EntryTexts payout;
        payout[0] =
            std::to_string(Between(1, 12)) + "/1/" + std::to_string(Data.FirstPlanYear() + year);
        payout[1] = std::to_string(Pick({0, 0, 25, 100, -5000}));
        // Drawing the plan itself, or one that has no payout item, leaves the receiver blank, so
        // such a payout isn't rolled over.
        const auto& [receivingForm, receiver] = plans_[random_() % plans_.size()];
        if (receiver != dsi && receivingForm->PayoutItem != 0) payout[7] = std::to_string(receiver);
        // Replaces a plan chosen above. Without annuities nothing is drawn here.
        if (!annuities_.empty() && Between(0, 1) == 0) {
            payout[7] = std::to_string(annuities_[random_() % annuities_.size()]);
        }
        payout[8] = std::to_string(Pick({0, 10, 60, 100, -20000}));
        LoadedSet set(Data);
        // Opens the stored plan again and changes only its payout item.
        set.Open(form.SetType, dsi);
        Enter(set, form.PayoutItem, payout);
        set.StoreItems(true);
    }

    static void Enter(LoadedSet& set, int item, const EntryTexts& texts) {
        // A refused entry is reported with its problem. ASSERT_TRUE leaves only this function, so
        // the caller still goes on to store the set.
        const EntryResult result = EnterItemTexts(set, item, texts);
        ASSERT_TRUE(result.Accepted) << result.Problem;
    }

    // What leaves the plan in a year without being received by anybody, as long as it lasts.
    double UnpaidIn(const PlanForm& form, int dsi, int year) const {
        // Larger than any balance here, so the smaller of it and the money left is always the
        // money left.
        constexpr double kEverything = 1e15;
        const auto value = [&](int line, int yearIndex) {
            return Data.GetSetLineValue(Data.FindSetLine(line, dsi), yearIndex);
        };
        // These plans have no withdrawal code, so their kind decides.
        if (form.SetType == Line::OtherRetirementPlan) {
            const double kind = value(Line::Characteristics, 7);
            if (kind == kCafeteria) return kEverything;
            if (kind != kEducationPaidOutside) return 0;
            // Education paid outside the plan isn't received as income, so the withdrawals of the
            // year are what may be missing, and no more.
            return value(Line::SalesAndWithdrawals, year) + value(Line::AddedDistributions, year);
        }
        // Forms without these rows read other cells here, but their list of unpaid codes is empty,
        // so the result is 0 whatever the cells hold.
        const double firstYear = value(form.SetType, form.FirstContribution + 2);
        const double code = value(form.SetType, form.FirstContribution + 3);
        // From the first withdrawal on, and only with a code from the list, the whole balance may
        // go. A year of 0 means that no withdrawal was entered.
        const bool leaves = firstYear > 0 && Data.CalendarYear(year) >= firstYear &&
                            std::ranges::find(form.UnpaidCodes, code) != form.UnpaidCodes.end();
        return leaves ? kEverything : 0;
    }

    // Returns what the plan rolled over into others, less what it received from them.
    double ExpectBalancedBooks(const PlanForm& form, int setLine) const {
        constexpr double kRoundings = 2;  // of the balance, the payout and the withdrawal
        const int dsi = Data.SetLine(setLine).Dsi;
        const PlanLedger ledger(Data, form.SetType, dsi);
        // Deferred compensation can be a list of payouts that the employer owes, without an
        // account.
        bool owed = form.SetType == Line::FundedDeferredCompensation ||
                    form.SetType == Line::DeferredCompensation;
        double onTheWay = 0;
        for (int year = 1; year <= kYears; ++year) {
            const PlanLedgerYear books = ledger.Year(year);
            // Ends for good in the first year with an opening balance or a payment into the plan;
            // from then on the plan has an account and must cover what it pays.
            owed = owed && books.Opening + books.PaidIn <= 0;
            onTheWay += books.RolledOut - books.RolledIn;
            // The closing balance is added back, which gives what the plan could at most have lost
            // in this year.
            const double left = books.Missing() + books.Closing;
            // Expecting all of it to be missing is the same as expecting a closing balance of 0. A
            // plan that is only owed and pays 5,000 has -5,000 left, which is accepted; with an
            // account the floor of 0 makes it fail.
            const double unpaid =
                SmallerOf(UnpaidIn(form, dsi, year), owed ? left : NotNegative(left));
            // Called only when a check fails, so the long text isn't built for each year of each
            // plan.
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
            EXPECT_NEAR(books.Missing(), unpaid, kRoundings) << trace();
            // A balanced sum isn't enough: a closing balance of -5,000 would cancel out against
            // 5,000 too much received.
            EXPECT_GE(books.Closing, 0) << trace();
            EXPECT_GE(books.Received, 0) << trace();
        }
        // Positive for a plan that sent more than it received, negative for a receiver; only the
        // sum over the household has to be 0.
        return onTheWay;
    }

    // Shared by all the drawing methods, which is why their order in the constructor is part of
    // what a seed means.
    std::mt19937 random_;
    const int code_;
    // In the order of entry. EnterPayout draws receivers from this list, so it must be complete
    // before the first payout.
    std::vector<std::pair<const PlanForm*, int>> plans_;  // with their DSIs
    std::vector<int> annuities_;
};

}  // namespace zintra
