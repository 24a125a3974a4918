/*
 * Parses the text of the tax law into tables and answers what an amount or a rate schedule is in
 * one year, for one case and filing status. Reading goes from ReadTables through ReadColumns and
 * ReadRow down to ReadCell and stops with an error at the first line that doesn't fit. A LawTable
 * picks its period once, when it is made. Later lookups turn a column name into an index with
 * ColumnOf and go through Value, which applies growth and rounding. Empty cells stay NaN inside
 * and become 0 only where an amount is handed out.
 */
#include "core/year_tables.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "core/plan.h"
#include "core/shipped_file.h"
#include "core/station.h"
#include "platform/number.h"

namespace zintra {

namespace {

// Keeps an empty cell apart from a real 0. It equals nothing, not even itself, so tests for it
// need std::isnan.
constexpr double kEmpty = std::numeric_limits<double>::quiet_NaN();
constexpr double kUnlimited = std::numeric_limits<double>::infinity();

// --- Reading ---------------------------------------------------------------------------------

// The parts of a text between separators, one after the other.
class Parts {
  public:
    Parts(std::string_view text, char separator) : rest_(text), separator_(separator) {}

    bool AtEnd() const { return atEnd_; }
    std::string_view Next() {
        const std::size_t end = rest_.find(separator_);
        // The last part leaves rest_ as it is, so a further Next would return that part again.
        // Callers must look at AtEnd or know the number of parts.
        atEnd_ = end == std::string_view::npos;
        const std::string_view part = rest_.substr(0, end);
        if (!atEnd_) rest_.remove_prefix(end + 1);
        return part;
    }

  private:
    std::string_view rest_;
    char separator_;
    bool atEnd_ = false;
};

double ReadCell(std::string_view text) {
    if (text.empty()) return kEmpty;
    if (text == "unlimited") return kUnlimited;
    double value = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // The whole text must be used up, so "12x" fails. The check for finite values is needed
    // because from_chars also accepts "inf" and "nan".
    CheckContent(error == std::errc() && stop == end && std::isfinite(value),
                 "\"" + std::string(text) + "\" isn't a number");
    return value;
}

int ReadYear(std::string_view text) {
    const double year = ReadCell(text);
    // An empty cell fails here too, since NaN compares false with both limits, and so does
    // "unlimited".
    CheckContent(year >= 1900 && year <= 2200 && year == std::floor(year),
                 "\"" + std::string(text) + "\" isn't a year");
    return static_cast<int>(year);
}

// One of the last rows, which tell how the columns grow. False for any other one.
bool ReadGrowth(std::string_view kind, Parts cells, std::vector<YearTables::Column>& columns) {
    // Goes through the cells and columns in step. An empty cell leaves its column's default, but
    // still has to be taken so that the next column gets its own. As cells is a copy, ReadRow can
    // go on with its own after a false.
    const auto read = [&](auto set) {
        for (YearTables::Column& column : columns) {
            if (const std::string_view text = cells.Next(); !text.empty()) set(column, text);
        }
        return true;
    };
    using Column = YearTables::Column;
    if (kind == "prices_of") {
        return read(
            [](Column& column, std::string_view text) { column.PricesOf = ReadYear(text); });
    }
    if (kind == "grows_from") {
        return read(
            [](Column& column, std::string_view text) { column.GrowsFrom = ReadYear(text); });
    }
    if (kind == "round_to") {
        return read([](Column& column, std::string_view text) {
            column.RoundTo = ReadCell(text);
            CheckContent(column.RoundTo > 0, "amounts can't be rounded to 0");
        });
    }
    if (kind == "rounding") {
        return read([](Column& column, std::string_view text) {
            CheckContent(text == "down" || text == "nearest", "rounding is down or nearest");
            column.RoundsDown = text == "down";
        });
    }
    if (kind == "series") {
        return read([](Column& column, std::string_view text) {
            const auto series = FindIndexSeries(text);
            CheckContent(series.has_value(), "there is no series " + std::string(text));
            column.Series = *series;
        });
    }
    return false;
}

void ReadColumns(Parts names, YearTables::Table& table) {
    CheckContent(names.Next() == "from_year", "the first column must be from_year");
    while (!names.AtEnd()) table.Columns.push_back({std::string(names.Next())});
    CheckContent(!table.Columns.empty(), "it has no columns");
}

void ReadRow(std::string_view line, YearTables::Table& table) {
    // The first field has no tab before it, so the tabs count just the cells that belong to
    // columns. A blank line has none and is refused.
    const auto fields = static_cast<std::size_t>(std::ranges::count(line, '\t'));
    CheckContent(fields == table.Columns.size(),
                 "the row \"" + std::string(line) + "\" has not as many fields as its header");
    Parts cells(line, '\t');
    const std::string_view first = cells.Next();
    if (ReadGrowth(first, cells, table.Columns)) return;

    const int year = ReadYear(first);
    // Cells holds only complete rows at this point, so the division gives the index of the row
    // about to be added. Growth rows add no cells and don't count.
    const std::size_t row = table.Cells.size() / table.Columns.size();
    // Rows in succession with the same year share a period, as the brackets of a schedule do.
    // Years must rise because LawTable searches the periods by halving.
    if (table.Periods.empty() || table.Periods.back().FromYear != year) {
        CheckContent(table.Periods.empty() || table.Periods.back().FromYear < year,
                     "its years don't rise");
        table.Periods.push_back({year, row, 0});
    }
    ++table.Periods.back().Rows;
    while (!cells.AtEnd()) table.Cells.push_back(ReadCell(cells.Next()));
}

constexpr std::string_view kTable = "table\t";

std::vector<YearTables::Table> ReadTables(std::string_view content) {
    std::vector<YearTables::Table> tables;
    Parts lines(content, '\n');
    std::string_view line = lines.Next();
    while (line != YearTables::EndMark) {
        CheckContent(line.starts_with(kTable), "a table has no name, or the end is missing");
        YearTables::Table table{std::string(line.substr(kTable.size())), {}, {}, {}};
        try {
            ReadColumns({lines.Next(), '\t'}, table);
            // Stops at the next table, the end mark or the last line of the text. If that last
            // line isn't the end mark, the check at the top of the outer loop reports it.
            for (line = lines.Next();
                 !lines.AtEnd() && !line.starts_with(kTable) && line != YearTables::EndMark;
                 line = lines.Next()) {
                ReadRow(line, table);
            }
            CheckContent(!table.Periods.empty(), "it has no rows");
        } catch (const RuntimeError& error) {
            throw RuntimeError(error.Number(), "table " + table.Name + ": " + error.what());
        }
        tables.push_back(std::move(table));
    }
    // Find searches by halving, which needs the tables in order of name.
    std::ranges::sort(tables, {}, &YearTables::Table::Name);
    return tables;
}

// --- Columns ---------------------------------------------------------------------------------

// The endings to look for, in this order.
constexpr std::array<std::string_view, 3> kEndings[FilingStatusCount] = {
    {"single", "", ""},
    {"joint", "", ""},
    {"head_of_household", "single", ""},
    {"separate", "single", ""},
    {"qualifying_widow", "joint", ""},
    {"single", "", ""},
};

// What follows the name must be nothing or "_" and the ending, so "rate" doesn't match a column
// "rates_single".
bool Matches(std::string_view column, std::string_view name, std::string_view ending) {
    if (!column.starts_with(name)) return false;
    column.remove_prefix(name.size());
    if (ending.empty()) return column.empty();
    return column.starts_with('_') && column.substr(1) == ending;
}

}  // namespace

// --- Schedules -------------------------------------------------------------------------------

void TaxSchedule::Add(double over, double rate) {
    if (count_ == MostBrackets)
        ThrowOutOfRange("brackets of a schedule", MostBrackets + 1, 1, MostBrackets);
    BracketRecord& bracket = brackets_[count_];
    // Brackets must be added with rising limits. The newest one is open at the top until the next
    // closes it and takes over the tax due up to there: after 10 percent over 0 and 20 percent
    // over 10000, a bracket over 40000 starts with 1000 + 30000 * 20 / 100 = 7000.
    bracket = {kUnlimited, 0, rate, over};
    if (count_ > 0) {
        BracketRecord& below = brackets_[count_ - 1];
        below.UpperLimit = over;
        bracket.BaseTax = below.BaseTax + (over - below.LowerLimit) * below.Rate / 100;
    }
    ++count_;
}

// --- Tables ----------------------------------------------------------------------------------

YearTables::YearTables(std::string_view content)
    : tables_(ReadShippedFile("file of tax law (LAW.QVN)", [&] { return ReadTables(content); })) {}

const YearTables::Table& YearTables::Find(std::string_view name) const {
    const auto found = std::ranges::lower_bound(tables_, name, {}, &Table::Name);
    // The search yields the first name that isn't smaller, which may be another table's.
    if (found == tables_.end() || found->Name != name) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           "The file LAW.QVN has no table " + std::string(name));
    }
    return *found;
}

LawTable::LawTable(const YearTables::Table& table, const IndexTable& prices, int planCase, int year)
    : table_(&table), prices_(&prices), case_(planCase), year_(year) {
    // Finds the first period that starts after the year; the one before it holds. With periods
    // from 2016 and 2018, 2017 gets the first, 2020 the second, and 2010 the first for want of an
    // earlier one. ReadTables refuses tables without periods, so there is one to point to.
    const auto later =
        std::ranges::upper_bound(table.Periods, year, {}, &YearTables::Period::FromYear);
    period_ = later == table.Periods.begin() ? &*later : &*(later - 1);
}

std::size_t LawTable::ColumnOf(std::string_view name, FilingStatus status) const {
    // Endings are the outer loop, so a better ending wins wherever its column stands in the table.
    for (const std::string_view ending : kEndings[static_cast<int>(status)]) {
        for (std::size_t i = 0; i < table_->Columns.size(); ++i) {
            if (Matches(table_->Columns[i].Name, name, ending)) return i;
        }
    }
    throw RuntimeError(
        ErrorNumber::BadFileContent,
        "The table " + table_->Name + " of the file LAW.QVN has no column " + std::string(name));
}

// A plan may look a little beyond the prices that it knows.
double LawTable::Growth(const YearTables::Column& column) const {
    // Years outside the series take its nearest known one, so growth stands still after the last.
    // For 2020 and prices of 2017 the result is the factor of 2019 divided by that of 2017.
    const auto factor = [&](int year) {
        const int known =
            std::clamp(year, prices_->BaseYear(column.Series), prices_->LastYear(column.Series));
        return prices_->Factor(column.Series, case_, known);
    };
    return factor(year_ - 1) / factor(column.PricesOf);
}

// Counts rows from the start of the period; row must be below Rows(). The result can be NaN or
// infinite.
double LawTable::Value(std::size_t row, std::size_t column) const {
    const double value = table_->Cells[(period_->FirstRow + row) * table_->Columns.size() + column];
    const YearTables::Column& rule = table_->Columns[column];
    const int growsFrom = rule.GrowsFrom != 0 ? rule.GrowsFrom : table_->Periods.back().FromYear;
    // Empty and unlimited cells can't grow, and periods before growsFrom keep their amounts as
    // written.
    if (rule.PricesOf == 0 || period_->FromYear < growsFrom || !std::isfinite(value)) return value;
    const double growth = Growth(rule);
    // Falling prices never lower an amount, and one that doesn't grow isn't rounded either.
    if (growth <= 1) return value;
    // An amount of 2100 with growth 1.04 comes to 2184; in steps of 50 that is 2150 down and 2200
    // to the nearest.
    return rule.RoundsDown ? rule.RoundTo * std::floor(growth * value / rule.RoundTo)
                           : RoundToMultiple(growth * value, rule.RoundTo);
}

double LawTable::Cell(std::size_t row, std::string_view column, FilingStatus status) const {
    const double value = Value(row, ColumnOf(column, status));
    return std::isnan(value) ? 0 : value;
}

double LawTable::AmountFor(double income, std::string_view column, FilingStatus status) const {
    const std::size_t limits = ColumnOf("over", status);
    const std::size_t amounts = ColumnOf(column, status);
    double amount = kEmpty;
    bool isFirst = true;
    for (std::size_t row = 0; row < Rows(); ++row) {
        const double over = Value(row, limits);
        if (std::isnan(over)) continue;
        // The first row with a limit counts whatever the income, even one below that limit. With
        // limits 0 and 10000, an income of 10000 still gets the first amount and 10001 the second.
        // Limits have to rise, as the search ends at the first one not exceeded.
        if (!isFirst && income <= over) break;
        amount = Value(row, amounts);
        isFirst = false;
    }
    return std::isnan(amount) ? 0 : amount;
}

TaxSchedule LawTable::Rates(FilingStatus status) const {
    const std::size_t limits = ColumnOf("over", status);
    const std::size_t rates = ColumnOf("rate", status);
    TaxSchedule schedule;
    for (std::size_t row = 0; row < Rows(); ++row) {
        const double over = Value(row, limits);
        const double rate = Value(row, rates);
        // Uses Value, not Cell, because Cell would turn an empty row into a bracket over 0. A rate
        // of 0 that is written down does make a bracket.
        if (!std::isnan(over) && !std::isnan(rate)) schedule.Add(over, rate);
    }
    return schedule;
}

// The result points into the station's tables and the plan's index, so both must outlive it. The
// case is copied: a later change of CurrentCase doesn't reach it.
LawTable LawOf(const Plan& plan, std::string_view table, int year) {
    return {plan.Station().Law.Find(table), plan.Index, plan.CurrentCase, year};
}

}  // namespace zintra
