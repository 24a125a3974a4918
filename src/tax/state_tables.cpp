/*
 * Parses a state's table file into named tables with rows by year, and answers which row holds in
 * a given year. The constructor checks the whole content, so the lookups can rely on rows in
 * rising order. A lookup either returns a view of a row or raises an error; the views point into
 * this object and end with it.
 */
#include "tax/state_tables.h"

#include <algorithm>

#include "core/shipped_file.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

constexpr std::string_view kSchedule = "schedule";
constexpr std::string_view kAmounts = "amounts";

std::vector<BracketRecord> ReadSchedule(ItemReader& items, int count) {
    std::vector<RateStep> steps;
    for (int row = 0; row < count; ++row) {
        const double over = items.Number();
        // The first limit has to be 0 and each further one higher than the last, so two equal
        // limits are refused too.
        CheckContent(steps.empty() ? over == 0 : over > steps.back().Over,
                     "the limits of a schedule don't rise from 0");
        steps.push_back({over, items.Number()});
    }
    return BracketsFromSteps(steps);
}

}  // namespace

// The content ends with a mark, so that a file which has lost its end doesn't pass for a whole one.
StateTables::StateTables(std::string file, std::string_view content) : file_(std::move(file)) {
    ItemReader items(content);
    // Each row repeats the name and kind of its table, then gives the first year, a count and the
    // values: pairs of limit and rate for a schedule, single numbers for amounts. No table can
    // bear the name of the end mark.
    for (std::string table = items.Item(); table != EndMark; table = items.Item()) {
        const std::string kind = items.Item();
        CheckContent(kind == kSchedule || kind == kAmounts,
                     "table \"" + table + "\" is of no known kind");
        Row read;
        read.FromYear = items.WholeNumber();
        const int count = items.WholeNumber();
        CheckContent(count > 0, "table \"" + table + "\" has an empty row");
        if (kind == kSchedule) {
            read.Schedule = ReadSchedule(items, count);
        } else {
            for (int i = 0; i < count; ++i) read.Amounts.push_back(items.Number());
        }
        Add(table, std::move(read));
    }
}

void StateTables::Add(const std::string& table, Row row) {
    // Only the last table is compared, so the rows of a table have to stand together in the file.
    // Find looks no further than the first table of a name.
    if (tables_.empty() || tables_.back().Name != table) tables_.push_back({table, {}});
    std::vector<Row>& rows = tables_.back().Rows;
    CheckContent(rows.empty() || rows.back().FromYear < row.FromYear,
                 "the years of table \"" + table + "\" don't rise");
    rows.push_back(std::move(row));
}

const StateTables::Row* StateTables::Find(std::string_view table, int year) const {
    const auto found = std::ranges::find(tables_, table, &Table::Name);
    if (found == tables_.end()) return nullptr;
    // Finds the first row that starts after the year and steps back one. With rows from 2018, 2020
    // and 2023, the year 2022 gets that of 2020, and 2017 gets none. This needs the rising years
    // that Add enforces.
    const auto later = std::ranges::upper_bound(found->Rows, year, {}, &Row::FromYear);
    return later == found->Rows.begin() ? nullptr : &*(later - 1);
}

void StateTables::Refuse(std::string_view table, int year) const {
    throw RuntimeError(ErrorNumber::BadFileContent, "The file " + file_ + " has no whole table \"" +
                                                        std::string(table) + "\" for the year " +
                                                        std::to_string(year));
}

std::span<const BracketRecord> StateTables::Schedule(std::string_view table, int year) const {
    const Row* const row = Find(table, year);
    // A row of amounts has an empty schedule, so asking for the wrong kind is refused as well.
    // Refuse doesn't return, which is why the row can be used below without another check.
    if (row == nullptr || row->Schedule.empty()) Refuse(table, year);
    return row->Schedule;
}

std::span<const double> StateTables::Amounts(std::string_view table, int year,
                                             std::size_t least) const {
    const Row* const row = Find(table, year);
    // `least` lets the caller index that many amounts without checks of its own.
    if (row == nullptr || row->Amounts.size() < least) Refuse(table, year);
    return row->Amounts;
}

}  // namespace zintra
