// A plan whose sets were entered as a planner types them, and consolidated.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "consolidation/consolidation.h"
#include "entry/derivation.h"
#include "entry/household_text.h"
#include "platform/text.h"
#include "tests/support/test_station.h"

namespace zintra {

struct ConsolidatedPlan : TestStation {
    Plan Household{*this};

    // The sets in the form that EnterHousehold reads, "|" for the tabs. Ten years from 2020.
    explicit ConsolidatedPlan(const std::string& sets, int firstYear = 2020) {
        Enter(sets, firstYear);
    }

    void Enter(const std::string& sets, int firstYear = 2020) {  // in place of what was there
        EnterHousehold(Household,
                       Replace("plan|" + std::to_string(firstYear) + "|10\n" + sets, "|", "\t"));
        ConsolidationRun(Household).ReconsolidateSets();
    }

    // Event years as a set's routine reads them: the end of the earnings and the death, first
    // the client's, then the spouse's.
    void SwitchTo(int profile, std::array<int, 4> eventYears) {
        Household.CopyCommonData(profile);
        Household.CurrentProfile = Household.ActiveProfile = profile;
        std::ranges::copy(eventYears, Household.EventYears.begin());
        DerivePlanInputs(Household);
        ConsolidationRun(Household).ReconsolidateAllSets();
    }

    int SetLine(int setType, int set = 1) const {  // the main set line, counted by DSI
        int s = Household.SetDirectory(setType).First;
        for (; set > 1; --set) s = Household.SetLine(s).Next;
        return s;
    }
    LoadedSet Opened(int setType, int set = 1) {
        LoadedSet loaded(Household);
        loaded.Open(setType, Household.SetLine(SetLine(setType, set)).Dsi);
        return loaded;
    }
    std::vector<double> Years(int line, int first, int last) {
        std::vector<double> values;
        for (int year = first; year <= last; ++year) {
            values.push_back(Household.GetLineValue(line, year));
        }
        return values;
    }
};

}  // namespace zintra
