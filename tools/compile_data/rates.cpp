// The rate files: federal schedules by year.
#include <map>
#include <utility>

#include "platform/bytes.h"
#include "platform/text.h"
#include "tax/rate_file.h"
#include "tax/rate_tables.h"
#include "tools/compile_data/years.h"

namespace zintra::data {

namespace {

using Rows = std::vector<const SourceTable::Row*>;
using Brackets = std::vector<BracketRecord>;

constexpr double HighestAmount = 1e9;
constexpr int Never = 9999;  // base year of a schedule that prices don't raise

// Groups the rows by the last year in which they apply, in ascending order. The map holds pointers
// to the rows, so the source must outlive it. Rows marked "later" get their key from the published
// years, which have been filled by the rows above them.
std::map<int, Rows> ByLastYear(const SourceTable& source) {
    std::map<int, Rows> years;
    PublishedYears published;
    for (const SourceTable::Row& row : source.Rows()) {
        if (row.Text("last_year") == "later") {
            years[published.Later()].push_back(&row);
            continue;
        }
        const int year = row.Whole("last_year", 1980, 2100);
        published.Add(year, row);
        years[year].push_back(&row);
    }
    return years;
}

// --- Brackets ---------------------------------------------------------------------------------

void AddBracket(Brackets& brackets, const SourceTable::Row& row, double rate, double upperLimit) {
    const double lowerLimit = brackets.empty() ? 0 : brackets.back().UpperLimit;
    if (upperLimit < lowerLimit) row.Refuse("limits must rise");
    brackets.push_back({upperLimit, 0, rate, lowerLimit});
}

Brackets Finished(Brackets brackets, const SourceTable::Row& lastRow) {
    // An income of any size must fall into a bracket, so the last one has to be open. This also
    // refuses a status whose cells are all "-".
    if (brackets.empty() || brackets.back().UpperLimit != RateFile::Unlimited) {
        lastRow.Refuse("the highest bracket must be unlimited");
    }
    ComputeBracketBases(brackets);
    return brackets;
}

// Rows give the income up to which a rate holds; "-" where the status has no such bracket.
Brackets FromLimits(const Rows& rows, std::string_view column) {
    Brackets brackets;
    for (const SourceTable::Row* row : rows) {
        const std::string limit = row->Text(column);
        // A skipped rate leaves no gap, because the next bracket starts at the last limit that was
        // added. With the limits 1000, "-" and "unlimited", the third rate applies from 1000.
        if (limit == "-") continue;
        AddBracket(
            brackets, *row, row->Number("rate", 0, 100),
            limit == "unlimited" ? RateFile::Unlimited : row->Number(column, 0, HighestAmount));
    }
    return Finished(std::move(brackets), *rows.back());
}

// --- Schedules --------------------------------------------------------------------------------

RateSchedule PublishedSchedule(int lastYear) {
    RateSchedule schedule;
    schedule.LastYear = lastYear;
    schedule.BaseYear = Never;
    return schedule;
}

struct Table {
    int TaxType = 0;
    std::vector<std::string> Columns;
    std::vector<RateSchedule> Schedules;
};

void AddRateSchedules(const SourceTable& source, Table& table) {
    table.Columns.clear();
    // Every column besides the year and the rate is taken as a status. Their order in the source
    // becomes the order of the names and of the brackets in the file.
    for (const std::string& column : source.Columns()) {
        if (column != "last_year" && column != "rate") table.Columns.push_back(column);
    }
    for (const auto& [year, rows] : ByLastYear(source)) {
        table.Schedules.push_back(PublishedSchedule(year));
        for (const std::string& column : table.Columns) {
            table.Schedules.back().Columns.push_back(FromLimits(rows, column));
        }
    }
}

// Here each row is a whole schedule, unlike in AddRateSchedules, where a row is one rate. The
// brackets are derived from the exemption and the income at which it begins to phase out.
void AddMinimumTaxExemption(const SourceTable& source, Table& table) {
    table.Columns = {"single", "joint"};
    for (const SourceTable::Row& row : source.Rows()) {
        table.Schedules.push_back(PublishedSchedule(row.Whole("last_year", 1980, 2100)));
        for (const std::string& status : table.Columns) {
            table.Schedules.back().Columns.push_back(MinimumTaxExemptionBrackets(
                row.Number(status + "_exemption", 0, HighestAmount),
                row.Number(status + "_phase_out_from", 0, HighestAmount)));
        }
    }
}

// Must run after the schedules have been added, because it changes the last one in place; earlier
// years keep their published amounts. A table that has no row here stays without indexing.
void ApplyIndexing(const SourceTable& indexing, std::string_view name, Table& table) {
    for (const SourceTable::Row& row : indexing.Rows()) {
        if (row.Text("table") != name) continue;
        RateSchedule& schedule = table.Schedules.back();
        schedule.BaseYear = row.Whole("base_year", 1980, 2100);
        schedule.Lag = row.Whole("lag", 0, 5);
        schedule.Step = row.Number("rounding_step", 1, 1000);
        schedule.Rounding = row.Text("rounding") == "down" ? RateFile::RoundDown : 0;
        schedule.SecondBaseYear = row.Whole("second_base_year", 1980, 2100);
        schedule.TopBrackets = row.Whole("top_brackets", 0, 9);
    }
}

// --- Files ------------------------------------------------------------------------------------

void Zeros(ByteWriter& file, std::size_t count) {
    file.Bytes(std::string(count, '\0'));
}

// Counts the brackets over all years and statuses, as the table's header states one total.
int BracketCount(const Table& table) {
    std::size_t count = 0;
    for (const RateSchedule& schedule : table.Schedules) {
        for (const Brackets& column : schedule.Columns) count += column.size();
    }
    return static_cast<int>(count);
}

// The order and width of these fields are the file's format, including the zeros between them.
// TopBrackets takes a single byte, which its range of 0 to 9 in ApplyIndexing fits.
void WriteSchedule(ByteWriter& file, const RateSchedule& schedule) {
    file.Int16(schedule.BaseYear);
    file.Int16(schedule.Lag);
    file.Single(static_cast<float>(schedule.Step));
    file.Int16(schedule.Rounding);
    file.Int16(schedule.SecondBaseYear);
    file.Bytes(std::string(1, static_cast<char>(schedule.TopBrackets)));
    Zeros(file, 5);
    for (const Brackets& column : schedule.Columns) {
        // The file holds the index of the last bracket, not their number: three brackets are
        // written as 2.
        file.Int16(static_cast<long>(column.size()) - 1);
        Zeros(file, 4);
        for (const BracketRecord& bracket : column) {
            file.Double(bracket.UpperLimit);
            file.Double(bracket.BaseTax);
            file.Double(bracket.Rate);
            file.Double(bracket.LowerLimit);
            file.Int16(0);
        }
    }
}

// The last years of all schedules come first, then the names of the columns, then the schedules
// themselves in the same order as the years. The header gives one number of columns for the table,
// so each schedule must have exactly one list of brackets per name.
void WriteTable(ByteWriter& file, const Table& table) {
    file.Int16(RateFile::Magic);
    file.Bytes(std::string(2 * RateFile::TitleLength, ' '));
    file.Int16(table.TaxType);
    file.Int16(0);
    file.Int16(static_cast<long>(table.Schedules.size()));
    file.Int16(static_cast<long>(table.Columns.size()));
    file.Int16(BracketCount(table));
    Zeros(file, 8);
    for (const RateSchedule& schedule : table.Schedules) {
        file.Int16(schedule.LastYear);
        Zeros(file, 6);
    }
    for (const std::string& column : table.Columns) file.CountedString(column);
    for (const RateSchedule& schedule : table.Schedules) WriteSchedule(file, schedule);
}

// The index has a place for every number up to the highest tax type.
std::string RateFileContent(const std::map<int, Table>& tables) {
    ByteWriter body;
    std::vector<int> positions(static_cast<std::size_t>(tables.rbegin()->first));
    for (const auto& [taxType, table] : tables) {
        // The position has to be taken before WriteTable makes the body longer.
        positions[static_cast<std::size_t>(taxType - 1)] =
            static_cast<int>(4 * positions.size() + body.Content().size() + 1);
        WriteTable(body, table);
    }
    ByteWriter file;
    for (const int position : positions) file.Int32(position);
    file.Bytes(body.Content());
    return file.Content();
}

void AddFederalTable(const std::filesystem::path& folder, const SourceTable& indexing,
                     const SourceTable::Row& entry, std::map<int, Table>& tables) {
    const int taxType = entry.Whole("tax_type", 1, 99);
    const std::string name = entry.Text("table");
    const SourceTable source(folder / (name + ".tsv"));
    Table& table = tables[taxType];
    table.TaxType = taxType;
    // The source of this tax type has exemptions in place of rates and limits, so it needs its own
    // reader.
    if (taxType == TaxType::MinimumTaxExemption) {
        AddMinimumTaxExemption(source, table);
    } else {
        AddRateSchedules(source, table);
    }
    ApplyIndexing(indexing, name, table);
}

}  // namespace

void CompileRates(const Folders& folders) {
    const std::filesystem::path federal = folders.Sources / "rates";
    const SourceTable indexing(federal / "indexing.tsv");

    // All tables are gathered before anything is written, because a file's index depends on its
    // highest tax type and on the length of its tables.
    std::map<std::string, std::map<int, Table>> files;
    const SourceTable contents(federal / "files.tsv");
    for (const SourceTable::Row& entry : contents.Rows()) {
        // Finds the file's entry or creates it, so the tables of one file needn't stand together
        // in the source.
        const auto file = files.try_emplace(entry.Text("file")).first;
        AddFederalTable(federal, indexing, entry, file->second);
    }
    for (const auto& [name, tables] : files) {
        WriteFile(folders.Program / name, RateFileContent(tables));
    }
}

}  // namespace zintra::data
