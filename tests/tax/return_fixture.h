// A tax return in the making: a household, one year of it, and the data sets that a rule looks at.
#pragma once

#include <initializer_list>
#include <utility>

#include "tax/tax_run.h"
#include "tests/tax/household.h"

namespace zintra {

struct ReturnFixture : Household {
    TaxRun Run{Data};

    // The plan begins in the year, unless it has begun before.
    YearValues Year(int year, FilingStatus status,
                    std::initializer_list<std::pair<int, double>> lines = {}) {
        if (year < Data.FirstPlanYear()) Data.SetFirstPlanYear(year);
        YearValues values;
        values.Year = year;
        values.YearIndex = year - Data.FirstPlanYear() + 1;
        values.Status = status;
        for (const auto& [line, value] : lines) values[line] = value;
        return values;
    }

    // Sets a value of a data set on one of its lines. Fields of a record, such as the
    // characteristics, lie at fixed indexes; yearly values at the year's index.
    void Set(int dsi, int setType, int line, int index, double value) {
        int owner = 0;
        const int setLine =
            Data.CreateSetLine(line, dsi, setType, owner, ProfileMarks[Data.CurrentProfile], "");
        Data.SetSetLineValue(setLine, index, value);
    }
    double Value(int dsi, int line, int index) {
        return Data.GetSetLineValue(Data.FindSetLine(line, dsi), index);
    }
    void Born(int clientYear, int spouseYear) {
        Data.SetLineValue(Line::PersonalDates, 0, clientYear);
        Data.SetLineValue(Line::PersonalDates, 1, spouseYear);
    }
};

}  // namespace zintra
