/*
 * Reads yearly factors by series from text items and gives them out by series, plan case and year.
 * Loading fills the factors of case 0 and then copies them to case 1, so both start equal and
 * SetFactor can change them separately. Both cases keep the same length, because LastYear measures
 * only the first and the range checks rely on it for both. A series must be lengthened before
 * factors of later years can be set.
 */
#include "core/tables/index_series.h"

#include <algorithm>
#include <charconv>

#include "core/tables/shipped_file.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

constexpr int FirstCalendarYear = 1900;
constexpr int LastCalendarYear = 2999;

// In the order of IndexSeries: FindIndexSeries turns a position here straight into the enum value.
constexpr std::array<std::string_view, IndexSeriesCount> Names{
    "1983", "1987",  "1988", "1990",  "1992", "1993", "1995",  "1996",
    "1997", "1997B", "1999", "1999B", "2000", "2001", "2001B", "2001C",
    "2002", "2004",  "2005", "2007",  "2010", "2011", "2012",  "2013"};

double ParseFactor(const std::string& text) {
    double factor = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, factor);
    // The whole item must be a number: "1.05x" stops before its end and is refused. The bounds
    // also refuse zero, by which a ratio of factors could not be divided.
    CheckContent(error == std::errc() && stop == end && factor > 0 && factor < 1000,
                 "\"" + text + "\" is no index factor");
    return factor;
}

}  // namespace

std::optional<IndexSeries> FindIndexSeries(std::string_view name) {
    const auto* const found = std::find(Names.begin(), Names.end(), name);
    if (found == Names.end()) return std::nullopt;
    return static_cast<IndexSeries>(found - Names.begin());
}

IndexTable::IndexTable(std::string_view content) {
    ReadShippedFile("index series file (INDEX.QVN)", [&] {
        ItemReader items(content);
        while (!items.AtEnd()) {
            const std::string name = items.Item();
            const auto found = FindIndexSeries(name);
            CheckContent(found.has_value(), "there is no series \"" + name + "\"");
            Series& series = series_[static_cast<std::size_t>(*found)];

            const int year = items.WholeNumber();
            std::vector<double>& factors = series.Factors[0];
            // The first line of a series sets its base year. Each later one must be the next year:
            // after 1983 and 1984 there are two factors, so 1983 + 2 = 1985 is due. Lines of
            // different series may alternate.
            if (factors.empty()) series.BaseYear = year;
            CheckContent(year >= FirstCalendarYear && year <= LastCalendarYear &&
                             year == series.BaseYear + static_cast<int>(factors.size()),
                         "series " + name + " leaves out a year");
            factors.push_back(ParseFactor(items.Item()));
        }
        // Every series must have at least one factor, as Lengthen repeats the last one.
        for (std::size_t i = 0; i < series_.size(); ++i) {
            CheckContent(!series_[i].Factors[0].empty(),
                         "series " + std::string(Names[i]) + " is missing");
            series_[i].Factors[1] = series_[i].Factors[0];
        }
    });
}

double IndexTable::Factor(IndexSeries series, int planCase, int year) const {
    // Must come before the subtraction below: a year before the base year would turn into a huge
    // unsigned index.
    if (!Holds(series, year)) {
        ThrowOutOfRange("index year", year, BaseYear(series), LastYear(series));
    }
    return At(series).Factors[planCase != 0][static_cast<std::size_t>(year - BaseYear(series))];
}

void IndexTable::SetFactor(IndexSeries series, int planCase, int year, double factor) {
    if (!Holds(series, year)) {
        ThrowOutOfRange("index year", year, BaseYear(series), LastYear(series));
    }
    series_[static_cast<std::size_t>(series)]
        .Factors[planCase != 0][static_cast<std::size_t>(year - BaseYear(series))] = factor;
}

void IndexTable::Lengthen(IndexSeries series, int lastYear) {
    if (lastYear <= LastYear(series)) return;
    const auto count = static_cast<std::size_t>(lastYear - BaseYear(series) + 1);
    // Lengthens both cases, so that a year within LastYear exists in each.
    for (std::vector<double>& factors : series_[static_cast<std::size_t>(series)].Factors) {
        factors.resize(count, factors.back());
    }
}

}  // namespace zintra
