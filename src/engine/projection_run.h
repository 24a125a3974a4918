// What the steps of one projection share: the household, the year in work, and what lasts from
// year to year.
//
// A projection makes one run and drops it at its end. What outlives it lies in the plan and in the
// ComputationResults.
//
// Amounts that a step changes belong to set lines. The sum of their line has to follow: store with
// SetSetLineValue for the year, then call SumLine once for each line that was touched. A step that
// changes later years too has to leave the sum to the plan (GetLineValue).
#pragma once

#include <array>
#include <limits>
#include <string>

#include "core/plan.h"
#include "engine/computation_results.h"
#include "tax/ira_deduction.h"
#include "tax/tax_run.h"
#include "tax/year_values.h"

namespace zintra {

// Year indexes of what the active profile assumes.
struct ProfileEvents {
    static constexpr int Never = std::numeric_limits<int>::max();

    explicit ProfileEvents(Plan& plan);

    std::array<int, PersonCount> Deaths{Never, Never};
    int First = Never;                 // the first death
    Person Disabled = Person::Nobody;  // in the profiles of a disability
    int Disability = Never;

    bool IsDead(Person person, int yearIndex) const {
        return yearIndex >= Deaths[static_cast<std::size_t>(person)];
    }
};

struct ProjectionRun {
    ProjectionRun(Plan& plan, ComputationResults& results);
    ProjectionRun(const ProjectionRun&) = delete;

    Plan& Household;
    ComputationResults& Results;
    TaxRun Taxes;
    ProfileEvents Events;

    // The year in work with its calendar year, filing status and lines. A rerun of the year goes
    // on with what the run before left.
    YearValues Year;
    IraContributionLimit IraLimit;  // of the year, for each person

    bool Warned = false;  // the planner, by an earlier projection of the same computation

    int Index() const { return Year.YearIndex; }

    // For the plan log: what the planner should know of a year.
    void Note(const std::string& text);
    const std::string& Notes() const { return notes_; }

    // Brings a line, and the balance or input line that shares its sum, up to date with its set
    // lines: in the year's values and in the plan.
    void SumLine(int line);
    // The year's lines, each rounded to whole amounts.
    double SumRoundedLines(int first, int last) const;

  private:
    std::string notes_;
};

}  // namespace zintra
