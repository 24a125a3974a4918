// Entries that a what-if profile has of its own, for every kind of data of the sample plan.
#include <gmock/gmock.h>

#include "consolidation/consolidation.h"
#include "core/names.h"
#include "core/plan_document.h"
#include "engine/restore_scenarios.h"
#include "entry/evaluation.h"
#include "tests/engine/computed_plan.h"

namespace zintra {
namespace {

struct SampleProfile : TestStation {
    PlanDocument Document{*this};
    Plan& Household = Document.Open();
    Computation Results{Household};

    Figures Compute() {
        Results.SelectAlternative(Profile::CommonData);
        Results.SelectAlternative(Profile::Retirement);
        return FiguresOf(Household);
    }
    // Enters once more what the base plan says, now as the profile's own.
    void Repeat(int setType, int dsi) {
        LoadedSet set(Household);
        set.Open(setType, dsi);
        for (int item = 0; item < ItemCount; ++item) {
            if (set.ItemLayout[item].Line == 0 || set.ItemLayout[item].Editable == 0) continue;
            EntryTexts texts;
            UnpackEntryTexts(set.CommonItemTexts[item], texts);
            texts[EntryTexts::First].clear();
            EnterItemTexts(set, item, texts);
        }
        ConsolidateEditedSet(set, GetSetCaption(Household, set.MainSetLine()));
    }
};

TEST(OwnEntriesTest, RepeatingTheCommonDataChangesNothing) {
    SampleProfile plan;
    ASSERT_TRUE(plan.Document.LoadPlanFile(plan.Disk.ProgramDirectory / "Plans" / "Sample.zin"));
    const Figures before = plan.Compute();
    int sets = 0;
    for (int setType = Line::BankAccounts; setType < InputLineCount; ++setType) {
        const int main = plan.Household.SetDirectory(setType).First;
        if (plan.Household.SetLine(main).SetType != setType ||
            BelongsToHousehold(setType, setType)) {
            continue;
        }
        ++sets;
        plan.Repeat(setType, plan.Household.SetLine(main).Dsi);
        EXPECT_EQ(Difference(before, plan.Compute()), "") << GetLineName(plan.Household, setType);
        EXPECT_GT(RestoreScenario(plan.Household, Profile::Retirement, Restoration::Clear, 25, 360),
                  0)
            << GetLineName(plan.Household, setType);
        EXPECT_EQ(Difference(before, plan.Compute()), "") << GetLineName(plan.Household, setType);
    }
    EXPECT_GT(sets, 25);
}

}  // namespace
}  // namespace zintra
