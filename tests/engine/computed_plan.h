// A household entered as a planner types it, with its results.
#pragma once

#include <string>
#include <vector>

#include "engine/recalc.h"
#include "entry/household_text.h"
#include "platform/text.h"
#include "tests/support/test_station.h"

namespace zintra {

// Every figure of the current profile, by year index and line.
using Figures = std::vector<std::vector<double>>;

inline Figures FiguresOf(Plan& plan) {
    Figures figures;
    for (int year = 0; year <= plan.PlanYears(); ++year) {
        const std::span<const double> row = plan.YearRow(year);
        figures.emplace_back(row.begin(), row.end());
    }
    return figures;
}

// The first figure that differs; nothing when all are the same to the last digit.
inline std::string Difference(const Figures& before, const Figures& after) {
    for (std::size_t year = 0; year < before.size(); ++year) {
        for (std::size_t line = 0; line < before[year].size(); ++line) {
            if (before[year][line] == after[year][line]) continue;
            return "line " + std::to_string(line) + " of year index " + std::to_string(year) +
                   ": " + std::to_string(before[year][line]) + " became " +
                   std::to_string(after[year][line]);
        }
    }
    return "";
}

struct ComputedPlan : TestStation {
    Plan Household{*this};
    Computation Results{Household};

    // The sets in the form that EnterHousehold reads, "|" for the tabs.
    explicit ComputedPlan(const std::string& sets, int firstYear = 2017, int years = 10) {
        EnterHousehold(Household, Replace("plan|" + std::to_string(firstYear) + "|" +
                                              std::to_string(years) + "\n" + sets,
                                          "|", "\t"));
        Results.Recalculate();
    }

    double At(int line, int yearIndex) { return Household.GetLineValue(line, yearIndex); }
    std::vector<double> Years(int line, int first, int last) {
        std::vector<double> values;
        for (int year = first; year <= last; ++year) values.push_back(At(line, year));
        return values;
    }
};

inline const std::string Couple =
    "13|Tax Filing Status\n|13|Filing Status for 2017|J\n|14|Exemptions for 2017|2\n"
    "|24|Client's Date of Birth|6/14/1960\n|24|Spouse's Date of Birth|3/2/1962\n"
    "|24|Client Retirement Age|66\n|24|Spouse Retirement Age|66\n";

}  // namespace zintra
