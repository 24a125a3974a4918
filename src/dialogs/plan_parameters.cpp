/*
 * Stores answers about the household and its tax data, then refits what in the plan rests on them.
 * StoreParameters hands the entries to the set that keeps them and consolidates a set only when
 * something in it differed. A HouseholdChange brackets the edit: its constructor notes the old
 * state, and BringUpToDate derives the state again and compares. What differs decides whether
 * state sets, first withdrawal years, the will or the plan's length are touched. The two cash
 * functions stand apart and only add sets that the plan lacks.
 */
#include "dialogs/plan_parameters.h"

#include <algorithm>
#include <array>

#include "consolidation/consolidation.h"
#include "core/names.h"
#include "core/plan_document.h"
#include "core/station.h"
#include "engine/plan_reformat.h"
#include "engine/recalc.h"
#include "entry/default_sets.h"
#include "entry/derivation.h"
#include "entry/distribution_start.h"
#include "entry/evaluation.h"
#include "entry/ui/input_form_window.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

// The set that keeps the line.
int SetTypeOf(int line) {
    return line <= Line::FootNotes ? Line::CaseTitleHeading : Line::TaxFilingStatus;
}

// Entries name lines, not items, so the item is searched in the set's layout. A line that this set
// doesn't keep is a caller's error and throws.
int ItemOf(const LoadedSet& set, int line) {
    for (int item = 0; item < ItemCount; ++item) {
        if (set.ItemLayout[item].Line == line) return item;
    }
    throw RuntimeError(ErrorNumber::InvalidCall, "no item keeps line " + std::to_string(line));
}

std::string TitleOf(const LoadedSet& set) {
    return set.Owner().GetSetLineText(set.MainSetLine(), set.SetType(), EntryTexts::First);
}

// Retirement plans whose withdrawals begin in the year that follows from a birth year.
std::vector<PlanStart> PlansThatFollowAge(Plan& plan) {
    std::vector<PlanStart> plans;
    for (const int setType : {Line::Ira, Line::KeoghPlans, Line::CompanyRetirementPlan}) {
        for (int s = plan.SetDirectory(setType).First; s != 0; s = plan.SetLine(s).Next) {
            const int dsi = plan.SetLine(s).Dsi;
            const double owner = plan.GetSetLineValue(plan.FindCharacteristicsSetLine(dsi), 0);
            // A plan counts as following when its stored first year equals the one computed from
            // the owner's birth year. A year that was set otherwise is left out and so survives a
            // change of dates. The old dates must still be in the plan here.
            if (plan.GetSetLineValue(s, FirstWithdrawalRow(setType)) == YearOfAge70(plan, owner)) {
                plans.push_back({setType, dsi});
            }
        }
    }
    return plans;
}

void RenewStart(Plan& plan, const PlanStart& start) {
    LoadedSet set(plan);
    set.Open(start.SetType, start.Dsi);
    const double owner = plan.GetSetLineValue(plan.FindCharacteristicsSetLine(start.Dsi), 0);
    const std::string year = std::to_string(YearOfAge70(plan, owner));
    if (!EnterItemText(set, 0, FirstWithdrawalRow(start.SetType), year).Changed) return;
    ConsolidateEditedSet(set, TitleOf(set));
}

void FitLength(Workplace& work) {
    Plan& plan = work.Document.Open();
    const int expected = ExpectedPlanYears(plan);
    // The unclamped number decides whether there is a message, the clamped one becomes the length:
    // an expected -3 gives a message and one year.
    const int years = std::clamp(expected, 1, Plan::LongestPlan);
    if (expected != years) {
        work.Office.Planner().Show(
            expected < 1 ? "With these dates the plan would end before it begins. It has one year "
                           "now; please check the dates of birth and the life expectancies."
                         : "A plan can have at most 100 years. It ends before the last expected "
                           "death.",
            "Planning Horizon", Icon::Information);
    }
    ReformatPlan(plan, work.Results, plan.FirstPlanYear(), years);
}

// Joint households have another kind of will by default than a single client; a choice of the
// planner stays.
void FitWill(Workplace& work, const std::string& oldStatus) {
    Plan& plan = work.Document.Open();
    const auto usualWill = [](std::string_view status) { return status == "JOINT" ? "2" : "1"; };
    // Compared as text, since the lambda returns character pointers and their addresses would say
    // nothing. A change between two statuses other than JOINT ends here.
    if (std::string_view(usualWill(oldStatus)) == usualWill(plan.FilingStatusText)) return;
    const int dsi = plan.SetDirectory(Line::MiscPlanningInfo).FirstDsi;
    if (dsi == 0) return;
    LoadedSet set(plan);
    set.Open(Line::MiscPlanningInfo, dsi);
    EntryTexts texts;
    set.ReadItemTexts(0, texts);
    // Only the default of the old status is replaced: on a change to JOINT a stored "1" becomes
    // "2", while another value stays.
    if (texts[PlanningField::WillType] != usualWill(oldStatus)) return;
    EnterItemText(set, 0, PlanningField::WillType, usualWill(plan.FilingStatusText));
    ConsolidateEditedSet(set, "Misc Planning Info");
}

// Opens the set, takes its entries and consolidates it. Nothing reaches the plan when one is
// refused.
StoredParameters StoreSet(Plan& plan, int setType, const std::vector<ParameterEntry>& entries) {
    StoredParameters result;
    LoadedSet set(plan);
    set.Open(setType, plan.SetDirectory(setType).FirstDsi);
    for (const ParameterEntry& entry : entries) {
        if (SetTypeOf(entry.Line) != setType) continue;
        // A form can hand over all its fields: those equal to the plan are skipped, and if none
        // differs, the set isn't consolidated.
        if (entry.Text == ReadParameter(plan, entry.Line, entry.EntryIndex)) continue;
        const EntryResult entered =
            EnterItemText(set, ItemOf(set, entry.Line), entry.EntryIndex, entry.Text);
        if (!entered.Accepted) return {false, entry.Line, entry.EntryIndex, entered.Problem};
        result.Changed = true;
    }
    if (!result.Changed) return result;
    std::string title = set.MainSetLine() == 0 ? "Tax & Technical" : TitleOf(set);
    if (setType == Line::CaseTitleHeading) {  // a plan file shows this set's title as the plan's
        EntryTexts texts;
        set.ReadItemTexts(0, texts);
        title = texts[0].empty() ? "Identification" : texts[0];
    }
    ConsolidateEditedSet(set, title);
    return result;
}

}  // namespace

std::string ReadParameter(const Plan& plan, int line, int entryIndex) {
    return plan.GetSetLineText(plan.SetDirectory(line).First, line, entryIndex);
}

int ExpectedPlanYears(Plan& plan) {
    const auto lastYear = [&](int person) {
        const auto value = [&](int field) {
            return plan.GetLineValue(Line::PersonalDates, field + person);
        };
        return RoundToInt(value(PersonalDate::BirthYear) + value(PersonalDate::LifeExpectancy));
    };
    int last = lastYear(0);
    if (plan.FilingStatusText == "JOINT") last = std::max(last, lastYear(1));
    // The first and the last year both count. A client born in 1950 with a life expectancy of 85
    // gives 2035, and a plan that begins in 2025 then has 2035 - 2025 + 1 = 11 years.
    return last - plan.FirstPlanYear() + 1;
}

StoredParameters StoreParameters(Workplace& work, const std::vector<ParameterEntry>& entries) {
    Plan& plan = work.Document.Open();
    // Has to stand before the loop: its constructor records the old dates, status and state, and
    // made later it would compare the new state with itself.
    HouseholdChange change(work);
    StoredParameters stored;
    for (const int setType : {Line::TaxFilingStatus, Line::CaseTitleHeading}) {
        const StoredParameters part = StoreSet(plan, setType, entries);
        if (!part.Problem.empty()) return part;
        stored.Changed |= part.Changed;
    }
    if (!stored.Changed) return stored;
    plan.PlanChanged = true;
    work.Results.RecalcNeeded = true;
    plan.PlanIdCaption = GetSetTypeText(plan, Line::CaseTitleHeading, 0);
    plan.FirmCaption = GetSetTypeText(plan, Line::PlanningFirm, 0);
    change.BringUpToDate();
    return stored;
}

// Members are initialized in the order of their declaration: Take needs work_, and it derives the
// plan's inputs before the search for retirement plans reads them.
HouseholdChange::HouseholdChange(Workplace& work)
    : work_(work), before_(Take()), following_(PlansThatFollowAge(work.Document.Open())) {}

HouseholdChange::State HouseholdChange::Take() const {
    Plan& plan = work_.Document.Open();
    DerivePlanInputs(plan);
    State state{plan.FilingStatusText, ReadParameter(plan, Line::StateTaxCode, 1), "",
                ExpectedPlanYears(plan)};
    // Covers both persons, the spouse's entries standing one behind the client's. The line break
    // keeps neighbours apart: without it "4" and "12" would look the same as "41" and "2".
    for (int field = PersonalDate::BirthYear; field <= PersonalDate::LifeExpectancy + 1; ++field) {
        state.Dates += ReadParameter(plan, Line::PersonalDates, field) + '\n';
    }
    return state;
}

void HouseholdChange::BringUpToDate() {
    const State now = Take();
    Plan& plan = work_.Document.Open();
    const bool datesChanged = now.Dates != before_.Dates;
    const bool statusChanged = now.FilingStatus != before_.FilingStatus;
    if (now.StateCode != before_.StateCode) work_.Office.States.BuildStateSets(plan, -1);
    // The list dates from before the change. By now the stored years no longer match the new
    // dates, so these plans couldn't be found any more.
    if (datesChanged) {
        for (const PlanStart& start : following_) RenewStart(plan, start);
    }
    if (statusChanged) FitWill(work_, before_.FilingStatus);
    // Other tax data don't touch a length that somebody chose.
    if (!datesChanged && !statusChanged) return;
    // A length of LongestPlan - 1 is taken as one that nobody chose, and is fitted after a change
    // of dates or status. Other lengths are fitted only when the expected number of years moved as
    // well.
    const bool untouched = plan.PlanYears() == Plan::LongestPlan - 1;
    if (untouched || now.ExpectedYears != before_.ExpectedYears) FitLength(work_);
}

void EnterTaxData(Workplace& work, int line) {
    HouseholdChange change(work);
    EnterDataSets(work, Line::TaxFilingStatus, {}, line);
    change.BringUpToDate();
}

void AddCashManagement(Workplace& work, const std::string& growthRate) {
    Plan& plan = work.Document.Open();
    constexpr int Owner = 13;  // item
    constexpr int Share = 2;   // item: percent of the excess that is invested
    constexpr const char* Investment = "33";
    constexpr const char* IncomeKind = "98";
    if (plan.SetDirectory(Line::ExcessCashFund).Count == 0) {
        LoadedSet set(plan);
        set.Open(Line::ExcessCashFund, 0);
        EnterItemText(set, 0, 0, Investment);
        EnterItemText(set, 0, 1, growthRate);
        EnterItemText(set, 0, 2, IncomeKind);
        EnterItemText(set, 0, 3, "0");
        EnterItemText(set, Share, 1, "100");
        EnterItemText(set, Owner, 0, plan.FilingStatusText == "JOINT" ? "2" : "8");
        ConsolidateEditedSet(set, GetLineName(plan, Line::ExcessCashFund));
    }
    AddCashOnHand(work);
}

void AddCashOnHand(Workplace& work) {
    Plan& plan = work.Document.Open();
    // Set ahead of the early return, because AddCashManagement may just have added a fund to a
    // plan that already had its amount on hand.
    work.Results.RecalcNeeded = true;
    if (plan.SetDirectory(Line::CashOnHand).Count > 0) return;
    LoadedSet set(plan);
    set.Open(Line::CashOnHand, 0);
    S180Default(set);
    ConsolidateEditedSet(set, GetLineName(plan, Line::CashOnHand));
}

}  // namespace zintra
