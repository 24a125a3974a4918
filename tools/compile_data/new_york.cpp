// NEWYORK.QVN: the income taxes of New York State and New York City.
#include <map>
#include <utility>
#include <vector>

#include "tools/compile_data/source_table.h"
#include "tools/compile_data/state_tables.h"

namespace zintra::data {

namespace {

constexpr int kFirstYear = 1987;
constexpr int kLastYear = 2099;
constexpr double kHighestAmount = 1e8;

int FromYear(const SourceTable::Row& row) {
    return row.Whole("from_year", kFirstYear, kLastYear);
}

using Steps = std::vector<RateStep>;

// Appends one bracket to a schedule that is still being built. It relies on the order of the
// source's rows: the first amount of a schedule must be 0 and each later one must be higher than
// the one before, so a repeated amount is refused just like a falling one.
void AddStep(Steps& steps, const SourceTable::Row& row, const std::string& column) {
    if (row.Empty(column)) return;  // the status has no such bracket
    const double over = row.Number(column, 0, kHighestAmount);
    if (steps.empty() ? over != 0 : over <= steps.back().Over) {
        row.Refuse("the amounts must rise from 0");
    }
    // A bracket of one dollar can carry an amount that falls due at once.
    steps.push_back({over, row.Number("rate", 0, 1e6)});
}

// --- Income tax --------------------------------------------------------------------------------

void WriteSchedules(StateTableWriter& tables, const Folders& folders) {
    const SourceTable source(folders.Sources / "states" / "new-york.tsv");
    const std::pair<const char*, const char*> columns[] = {
        {" joint", "joint_over"},
        {" single", "single_over"},
        {" head of household", "head_of_household_over"}};
    std::map<std::string, std::map<int, Steps>> schedules;
    for (const auto& row : source.Rows()) {
        for (const auto& [status, column] : columns) {
            // Each row feeds three schedules, one per status, keyed by the tax's name with the
            // status behind it. Rows with the same from_year collect in one list in the order of
            // the source, which is the order that AddStep checks.
            AddStep(schedules[row.Text("tax") + status][FromYear(row)], row, column);
        }
    }
    for (auto& [table, years] : schedules) {
        // The map is sorted, so its first key is the earliest year. A tax that starts later than
        // kFirstYear gets a schedule with the single rate 0 from the first dollar, so that each
        // table begins in the same year.
        if (years.begin()->first != kFirstYear) years[kFirstYear] = {{0, 0}};  // not yet levied
        for (const auto& [year, steps] : years) tables.Schedule(table, year, steps);
    }
}

void WriteLumpSumSchedules(StateTableWriter& tables, const Folders& folders) {
    const SourceTable source(folders.Sources / "states" / "new-york-lump-sum.tsv");
    std::map<std::string, Steps> schedules;
    // These rows have no year: the brackets of a tax form one schedule, which is filed under
    // kFirstYear.
    for (const auto& row : source.Rows()) AddStep(schedules[row.Text("tax")], row, "over");
    for (const auto& [tax, steps] : schedules) {
        tables.Schedule(tax + " lump sums", kFirstYear, steps);
    }
}

// --- Amounts -----------------------------------------------------------------------------------

void WriteAmounts(StateTableWriter& tables, const char* table, const std::filesystem::path& file,
                  std::initializer_list<const char*> columns) {
    const SourceTable source(file);
    for (const auto& row : source.Rows()) {
        std::vector<double> amounts;
        // The numbers are stored without their names, so the order of the list that the caller
        // passes is the order in the table.
        for (const char* column : columns) amounts.push_back(row.Number(column, 0, 1e6));
        tables.Amounts(table, FromYear(row), amounts);
    }
}

// Pairs of the income up to which a share holds, and the share. Where it falls with the income, the
// form goes in steps, each with the share at its middle.
void WriteChildCareShares(StateTableWriter& tables, const Folders& folders) {
    const SourceTable source(folders.Sources / "states" / "new-york-child-care.tsv");
    std::map<int, std::vector<double>> years;
    for (const auto& row : source.Rows()) {
        const double from = row.Number("income_from", 0, kHighestAmount);
        // The lower bound keeps the range at least 1 wide, so the limits computed below rise with
        // each step.
        const double to = row.Number("income_to", from + 1, kHighestAmount, kHighestAmount);
        const double first = row.Number("share_from", 0, 2);
        const double last = row.Number("share_to", 0, 2);
        const int steps = row.Whole("steps", 1, 1000);
        std::vector<double>& pairs = years[FromYear(row)];
        // Cuts the range into equal steps. From 0 to 1000 with a share from 1 to 0.5 in 2 steps,
        // the pairs are 500 and 0.875, then 1000 and 0.625. With one step, the pair is the upper
        // end and the mean of both shares, which is also how a constant share is written.
        for (int step = 0; step < steps; ++step) {
            pairs.push_back(from + (to - from) * (step + 1) / steps);
            pairs.push_back(first + (last - first) * (step + 0.5) / steps);
        }
    }
    for (const auto& [year, pairs] : years) tables.Amounts("child care", year, pairs);
}

}  // namespace

void CompileNewYork(const Folders& folders) {
    const std::filesystem::path states = folders.Sources / "states";
    StateTableWriter tables;
    WriteSchedules(tables, folders);
    WriteLumpSumSchedules(tables, folders);
    WriteAmounts(tables, "deductions", states / "new-york-deductions.tsv",
                 {"joint", "single", "head_of_household", "separate", "dependent_exemption"});
    WriteAmounts(tables, "city earnings", states / "new-york-city-earnings-tax.tsv",
                 {"wages", "self_employment", "itemized_wages", "itemized_self_employment"});
    WriteChildCareShares(tables, folders);
    // All tables go into the one writer first, and its content is written once at the end.
    WriteFile(folders.Program / "NEWYORK.QVN", tables.Content());
}

}  // namespace zintra::data
