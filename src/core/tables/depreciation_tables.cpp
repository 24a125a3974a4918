/*
 * Loads published yearly percentages from a binary file and looks them up by recovery rule. The
 * file opens with one position for each table; there a count stands before the schedule headers,
 * and each header points to its own run of percentages. Loading checks positions, year counts and
 * percentages, so that a lookup only has to compare keys.
 */
#include "core/tables/depreciation_tables.h"

#include <cmath>

#include "core/tables/shipped_file.h"
#include "platform/bytes.h"

namespace zintra {

namespace {

// A number of the file as it was published: 3.636, not the nearest Single, which would round some
// amounts down.
double Published(float value) {
    constexpr double Places = 1e5;
    // Rounds to five decimals: the Single nearest to 3.636 is about 3.63599992, which becomes
    // 363600 / 100000 = 3.636.
    return std::round(value * Places) / Places;
}

// Positions in the file count from 1.
std::size_t Offset(std::int32_t position) {
    CheckContent(position >= 1, "a table begins at position " + std::to_string(position));
    return static_cast<std::size_t>(position - 1);
}

// Takes the reader by value, so that seeking to the percentages leaves the caller at the next
// schedule header.
std::vector<double> ReadPercentages(ByteReader file, std::size_t offset, int count) {
    CheckContent(count > 0, "a schedule has " + std::to_string(count) + " years");
    file.Seek(offset);
    std::vector<double> percentages;
    for (int year = 0; year < count; ++year) {
        percentages.push_back(Published(file.Single()));
        CheckContent(percentages.back() >= 0 && percentages.back() <= 100,
                     "a percentage lies outside 0 to 100");
    }
    return percentages;
}

}  // namespace

DepreciationTables::DepreciationTables(std::string_view content) {
    ReadShippedFile("depreciation table", [&] {
        ByteReader index(content);
        for (std::vector<Schedule>& table : tables_) {
            // A second reader follows the position, while the index stays at the entry of the next
            // table.
            ByteReader header(content);
            header.Seek(Offset(index.Int32()));
            const int count = header.Int16();
            for (int i = 0; i < count; ++i) {
                const int years = header.Int16();
                // Braces evaluate from left to right, so the three Singles are read in the order
                // of the fields: period, first-year share, rate. Reordering the fields would
                // change what is read into them.
                Schedule schedule{header.Single(), header.Single(), header.Single(), {}};
                schedule.Percentages = ReadPercentages(header, Offset(header.Int32()), years);
                table.push_back(std::move(schedule));
            }
        }
    });
}

// The span refers to the percentages held here and must not outlive this object.
std::span<const double> DepreciationTables::Percentages(const RecoveryRule& rule,
                                                        double firstYearShare) const {
    constexpr double Tolerance = 0.00001;
    if (!tables_.Holds(rule.Table)) return {};
    for (const Schedule& schedule : tables_[rule.Table]) {
        // The share needs a tolerance because a fraction such as 0.7 differs between a Single and
        // a double. Period and rate must match exactly.
        if (schedule.Period == rule.Period && schedule.Rate == rule.Rate &&
            std::abs(schedule.FirstYearShare - firstYearShare) < Tolerance) {
            return schedule.Percentages;
        }
    }
    return {};
}

}  // namespace zintra
