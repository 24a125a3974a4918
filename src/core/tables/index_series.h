// Yearly index series: how the amounts of a law have grown since its base year. The factor is
// 1.0 in the base year; an amount of year a is worth amount x factor(b) / factor(a) in year b.
// The built-in years are the same for both cases of a plan; the derivation pass adds the
// years up to the end of the plan from its own inflation.
#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

namespace zintra {

// Named by base year; letters mark further series of one base year.
enum class IndexSeries {
    From1983,
    From1987,
    From1988,
    From1990,
    From1992,
    From1993,
    From1995,
    From1996,
    From1997,
    From1997B,
    From1999,
    From1999B,
    From2000,
    From2001,
    From2001B,
    From2001C,
    From2002,
    From2004,
    From2005,
    From2007,
    From2010,
    From2011,
    From2012,
    From2013
};
inline constexpr int IndexSeriesCount = 24;
// By its name in data files, such as "1997B".
std::optional<IndexSeries> FindIndexSeries(std::string_view name);

class IndexTable {
  public:
    IndexTable() = default;
    // Content of the shipped table: one line a year and series. Raises BadFileContent.
    explicit IndexTable(std::string_view content);

    int BaseYear(IndexSeries series) const { return At(series).BaseYear; }
    int LastYear(IndexSeries series) const {
        return At(series).BaseYear + static_cast<int>(At(series).Factors[0].size()) - 1;
    }
    bool Holds(IndexSeries series, int year) const {
        return year >= BaseYear(series) && year <= LastYear(series);
    }
    double Factor(IndexSeries series, int planCase, int year) const;
    void SetFactor(IndexSeries series, int planCase, int year, double factor);
    // Adds years up to the last one (never takes any away); each starts with the factor before.
    void Lengthen(IndexSeries series, int lastYear);

  private:
    struct Series {
        int BaseYear = 0;
        std::array<std::vector<double>, 2> Factors;  // by case, from the base year on
    };
    const Series& At(IndexSeries series) const { return series_[static_cast<std::size_t>(series)]; }

    std::array<Series, IndexSeriesCount> series_;
};

}  // namespace zintra
