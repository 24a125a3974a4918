#include "core/tables/year_tables.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "core/plan.h"
#include "core/station/station.h"
#include "core/tables/shipped_file.h"
#include "platform/number.h"

namespace zintra {

namespace {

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
    CheckContent(error == std::errc() && stop == end && std::isfinite(value),
                 "\"" + std::string(text) + "\" isn't a number");
    return value;
}

int ReadYear(std::string_view text) {
    const double year = ReadCell(text);
    CheckContent(year >= 1900 && year <= 2200 && year == std::floor(year),
                 "\"" + std::string(text) + "\" isn't a year");
    return static_cast<int>(year);
}

// Which columns serve a filing status: those with one of these endings, in this order, or else the
// one without an ending.
constexpr std::array<std::string_view, 2> kEndings[FilingStatusCount] = {
    {"_single", "_single"},
    {"_joint", "_joint"},
    {"_head_of_household", "_single"},
    {"_separate", "_single"},
    {"_qualifying_widow", "_joint"},
    {"_single", "_single"},
};

std::string_view WithoutEnding(std::string_view column) {
    for (const auto& endings : kEndings) {
        if (column.ends_with(endings[0]))
            return column.substr(0, column.size() - endings[0].size());
    }
    return column;
}

YearTables::Family FamilyOf(std::string_view name, const std::vector<YearTables::Column>& columns) {
    const auto find = [&](std::string_view ending) {
        const auto found = std::ranges::find(columns, std::string(name) + std::string(ending),
                                             &YearTables::Column::Name);
        return found == columns.end() ? -1 : static_cast<int>(found - columns.begin());
    };
    YearTables::Family family{std::string(name), {}};
    for (std::size_t status = 0; status < family.Column.size(); ++status) {
        int& column = family.Column[status];
        column = find(kEndings[status][0]);
        if (column < 0) column = find(kEndings[status][1]);
        if (column < 0) column = find("");
    }
    return family;
}

// One of the last rows, which tell how the columns grow. False for any other one.
bool ReadGrowth(std::string_view kind, Parts cells, std::vector<YearTables::Column>& columns) {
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
    for (const YearTables::Column& column : table.Columns) {
        const std::string_view name = WithoutEnding(column.Name);
        if (std::ranges::find(table.Families, name, &YearTables::Family::Name) ==
            table.Families.end()) {
            table.Families.push_back(FamilyOf(name, table.Columns));
        }
    }
}

void ReadRow(std::string_view line, YearTables::Table& table) {
    const auto fields = static_cast<std::size_t>(std::ranges::count(line, '\t'));
    CheckContent(fields == table.Columns.size(),
                 "the row \"" + std::string(line) + "\" has not as many fields as its header");
    Parts cells(line, '\t');
    const std::string_view first = cells.Next();
    if (ReadGrowth(first, cells, table.Columns)) return;

    const int year = ReadYear(first);
    const std::size_t row = table.Cells.size() / table.Columns.size();
    if (table.Periods.empty() || table.Periods.back().FromYear != year) {
        CheckContent(table.Periods.empty() || table.Periods.back().FromYear < year,
                     "its years don't rise");
        table.Periods.push_back({year, row, 0});
    }
    ++table.Periods.back().Rows;
    while (!cells.AtEnd()) table.Cells.push_back(ReadCell(cells.Next()));
}

constexpr std::string_view kTable = "table\t";

template <typename Add>
void ReadTables(std::string_view content, Add add) {
    Parts lines(content, '\n');
    std::string_view line = lines.Next();
    while (line != YearTables::EndMark) {
        CheckContent(line.starts_with(kTable), "a table has no name, or the end is missing");
        YearTables::Table table;
        table.Name = line.substr(kTable.size());
        try {
            ReadColumns({lines.Next(), '\t'}, table);
            for (line = lines.Next();
                 !lines.AtEnd() && !line.starts_with(kTable) && line != YearTables::EndMark;
                 line = lines.Next()) {
                ReadRow(line, table);
            }
            CheckContent(!table.Periods.empty(), "it has no rows");
        } catch (const RuntimeError& error) {
            throw RuntimeError(error.Number(), "table " + table.Name + ": " + error.what());
        }
        add(std::move(table));
    }
}

}  // namespace

// --- Schedules -------------------------------------------------------------------------------

void TaxSchedule::Add(double over, double rate) {
    if (count_ == MostBrackets)
        ThrowOutOfRange("brackets of a schedule", MostBrackets + 1, 1, MostBrackets);
    BracketRecord& bracket = brackets_[count_];
    bracket = {kUnlimited, 0, rate, over};
    if (count_ > 0) {
        BracketRecord& below = brackets_[count_ - 1];
        below.UpperLimit = over;
        bracket.BaseTax = below.BaseTax + (over - below.LowerLimit) * below.Rate / 100;
    }
    ++count_;
}

// --- Tables ----------------------------------------------------------------------------------

YearTables::YearTables(std::string_view content) {
    ReadShippedFile("file of tax law (LAW.QVN)", [&] {
        ReadTables(content, [&](Table table) {
            std::string name = table.Name;
            CheckContent(tables_.emplace(std::move(name), std::move(table)).second,
                         "a table comes twice");
        });
    });
}

const YearTables::Table& YearTables::Find(std::string_view name) const {
    const auto found = tables_.find(name);
    if (found == tables_.end()) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           "The file LAW.QVN has no table " + std::string(name));
    }
    return found->second;
}

LawTable::LawTable(const YearTables::Table& table, const IndexTable& prices, int planCase, int year)
    : table_(&table), prices_(&prices), case_(planCase), year_(year) {
    const auto later =
        std::ranges::upper_bound(table.Periods, year, {}, &YearTables::Period::FromYear);
    period_ = later == table.Periods.begin() ? &*later : &*(later - 1);
}

// A column in the year's rows, with what prices have made of its amounts.
class LawTable::Cells {
  public:
    Cells(const LawTable& law, std::size_t column)
        : first_(&law.table_->Cells[law.period_->FirstRow * law.table_->Columns.size() + column]),
          width_(law.table_->Columns.size()),
          rule_(&law.table_->Columns[column]),
          growth_(law.GrowthOf(*rule_)) {}

    double operator[](std::size_t row) const {
        const double value = first_[row * width_];
        if (growth_ <= 1 || !std::isfinite(value)) return value;
        return rule_->RoundsDown ? rule_->RoundTo * std::floor(growth_ * value / rule_->RoundTo)
                                 : RoundToMultiple(growth_ * value, rule_->RoundTo);
    }

  private:
    const double* first_;
    std::size_t width_;
    const YearTables::Column* rule_;
    double growth_;
};

LawTable::Cells LawTable::ColumnOf(std::string_view name, FilingStatus status) const {
    for (const YearTables::Family& family : table_->Families) {
        const int column = family.Column[static_cast<std::size_t>(status)];
        if (family.Name == name && column >= 0) return {*this, static_cast<std::size_t>(column)};
    }
    throw RuntimeError(
        ErrorNumber::BadFileContent,
        "The table " + table_->Name + " of the file LAW.QVN has no column " + std::string(name));
}

double LawTable::GrowthOf(const YearTables::Column& column) const {
    const int growsFrom =
        column.GrowsFrom != 0 ? column.GrowsFrom : table_->Periods.back().FromYear;
    const bool grows =
        column.PricesOf != 0 && period_->FromYear >= growsFrom && year_ - 1 > column.PricesOf;
    if (!grows) return 1;
    // A plan may look a little beyond the prices that it knows.
    const auto factor = [&](int year) {
        const int known =
            std::clamp(year, prices_->BaseYear(column.Series), prices_->LastYear(column.Series));
        return prices_->Factor(column.Series, case_, known);
    };
    return factor(year_ - 1) / factor(column.PricesOf);
}

double LawTable::Cell(std::size_t row, std::string_view column, FilingStatus status) const {
    const double value = ColumnOf(column, status)[row];
    return std::isnan(value) ? 0 : value;
}

double LawTable::AmountFor(double income, std::string_view column, FilingStatus status) const {
    const Cells limits = ColumnOf("over", status);
    std::size_t at = Rows();
    for (std::size_t row = 0; row < Rows(); ++row) {
        const double over = limits[row];
        if (std::isnan(over)) continue;
        if (at != Rows() && income <= over) break;
        at = row;
    }
    return at == Rows() ? 0 : Cell(at, column, status);
}

TaxSchedule LawTable::Rates(FilingStatus status) const {
    const Cells limits = ColumnOf("over", status);
    const Cells rates = ColumnOf("rate", status);
    TaxSchedule schedule;
    for (std::size_t row = 0; row < Rows(); ++row) {
        const double over = limits[row];
        const double rate = rates[row];
        if (!std::isnan(over) && !std::isnan(rate)) schedule.Add(over, rate);
    }
    return schedule;
}

LawTable LawOf(const Plan& plan, std::string_view table, int year) {
    return {plan.Station().Law.Find(table), plan.Index, plan.CurrentCase, year};
}

}  // namespace zintra
