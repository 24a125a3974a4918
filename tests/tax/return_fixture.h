// A tax return in the making: an empty household, one year of it, and data sets where a rule
// looks at single ones.
#pragma once

#include <initializer_list>
#include <utility>

#include "tax/tax_run.h"
#include "tests/support/test_station.h"

namespace zintra {

struct ReturnFixture {
    TestStation Station;
    Plan Household{Station.Home};
    TaxRun Run{Household};

    // The plan begins in the year, unless it has begun before.
    YearValues Year(int year, FilingStatus status,
                    std::initializer_list<std::pair<int, double>> lines = {}) {
        if (year < Household.FirstPlanYear()) Household.SetFirstPlanYear(year);
        YearValues values;
        values.Year = year;
        values.YearIndex = year - Household.FirstPlanYear() + 1;
        values.Status = status;
        for (const auto& [line, value] : lines) values[line] = value;
        return values;
    }

    // Sets a value of a data set on one of its lines. Fields of a record, such as the
    // characteristics, lie at fixed indexes; yearly values at the year's index.
    void Set(int dsi, int setType, int line, int index, double value) {
        int owner = 0;
        const int setLine = Household.CreateSetLine(line, dsi, setType, owner,
                                                    ProfileMarks[Household.CurrentProfile], "");
        Household.SetSetLineValue(setLine, index, value);
    }
    double Value(int dsi, int line, int index) {
        return Household.GetSetLineValue(Household.FindSetLine(line, dsi), index);
    }
    void Born(int clientYear, int spouseYear) {
        Household.SetLineValue(Line::PersonalDates, 0, clientYear);
        Household.SetLineValue(Line::PersonalDates, 1, spouseYear);
    }
};

}  // namespace zintra
