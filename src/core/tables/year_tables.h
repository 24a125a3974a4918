// Tables of law: amounts and rate schedules by the first year in which they hold.
//
// Each file in data/federal and data/states is one table, known by the file's name:
//
//     from_year   exemption   deduction_single   deduction_joint
//     2016        2000        6300               12600
//     2018        2100        6500               13000
//     prices_of   2017        2017               2017
//     round_to    50          100                100
//
// A row holds until the next one; the first one also for the years before it. What the last ones
// say may grow with prices: from those of the year in "prices_of" to those of the year before the
// one that is asked for, rounded to a multiple of "round_to", down unless "rounding" says nearest.
// A column without "prices_of" stands still. When several of the last rows are in those prices,
// "grows_from" names the year of the first. The sources can say "later" and "before" in place of
// years that follow from the last published one (tools/compile_data/law.cpp).
//
//     const LawTable law = LawOf(plan, "illinois", 2020);
//     law.Amount("exemption");                     2100, with the prices of the plan's case
//     law.Amount("deduction", FilingStatus::Joint)
//     LawOf(plan, "illinois-rates", 2020).Rates(status).Tax(income)
//
// Looking something up allocates nothing; a wrong name raises BadFileContent.
#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/filing_status.h"
#include "core/tables/brackets.h"
#include "core/tables/index_series.h"

namespace zintra {

class Plan;

// The brackets of one filing status and year.
class TaxSchedule {
  public:
    static constexpr std::size_t MostBrackets = 24;

    void Add(double over, double rate);  // in percent
    double Tax(double income) const { return TaxFromBrackets(income, *this).Tax; }
    operator std::span<const BracketRecord>() const { return {brackets_.data(), count_}; }

  private:
    std::array<BracketRecord, MostBrackets> brackets_{};
    std::size_t count_ = 0;
};

class YearTables {
  public:
    static constexpr std::string_view EndMark = "end";

    // The sources one after the other, without comments: a line "table" with the name before each,
    // the end mark behind the last. Raises BadFileContent with what is wrong.
    explicit YearTables(std::string_view content);

    struct Column {
        std::string Name;
        int PricesOf = 0;   // 0: doesn't grow
        int GrowsFrom = 0;  // first year whose row grows; 0: the last one's
        double RoundTo = 1;
        bool RoundsDown = true;  // or else to the nearest
        IndexSeries Series = IndexSeries::From1983;
    };
    // The columns of one name, by the filing status that they serve; -1 where none does.
    struct Family {
        std::string Name;
        std::array<int, FilingStatusCount> Column;
    };
    struct Period {
        int FromYear = 0;
        std::size_t FirstRow = 0;
        std::size_t Rows = 0;
    };
    struct Table {
        std::string Name;
        std::vector<Column> Columns;
        std::vector<Family> Families;
        std::vector<Period> Periods;
        std::vector<double> Cells;  // row by row; an empty one isn't a number
    };
    const Table& Find(std::string_view name) const;

  private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view name) const {
            return std::hash<std::string_view>()(name);
        }
    };
    std::unordered_map<std::string, Table, Hash, std::equal_to<>> tables_;  // by name
};

// A table as it holds in one year for one case of a plan. Columns can have a variant for a filing
// status, which the end of the name tells: _single, _joint, _head_of_household, _separate,
// _qualifying_widow. Widows take the joint one when there is none of their own, all others the
// single one, and whoever finds none the column without an ending.
class LawTable {
  public:
    LawTable(const YearTables::Table& table, const IndexTable& prices, int planCase, int year);

    double Amount(std::string_view column, FilingStatus status = FilingStatus::Single) const {
        return Cell(0, column, status);
    }
    // For years of several rows: the amount of the last row whose "over" the income exceeds.
    double AmountFor(double income, std::string_view column,
                     FilingStatus status = FilingStatus::Single) const;
    // The schedule of the columns "rate", in percent, and "over". Rows that are empty for the
    // status are no brackets of it.
    TaxSchedule Rates(FilingStatus status = FilingStatus::Single) const;

    std::size_t Rows() const { return period_->Rows; }
    double Cell(std::size_t row, std::string_view column,
                FilingStatus status = FilingStatus::Single) const;

  private:
    class Cells;  // of one column
    Cells ColumnOf(std::string_view name, FilingStatus status) const;
    double GrowthOf(const YearTables::Column& column) const;

    const YearTables::Table* table_;
    const YearTables::Period* period_;
    const IndexTable* prices_;
    int case_;
    int year_;
};

LawTable LawOf(const Plan& plan, std::string_view table, int year);

}  // namespace zintra
