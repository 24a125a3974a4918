// KT701.QVN: the published depreciation percentages. The file begins with the positions of its
// tables; a table lists its schedules, and each of them tells where its percentages lie. Positions
// count from 1.
#include <sstream>
#include <vector>

#include "core/tables/depreciation_tables.h"
#include "platform/bytes.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {

namespace {

struct Schedule {
    float Period;
    float FirstYearShare;  // part of the first year that the asset is in service
    float Rate;
    std::vector<float> Percentages;
};

using Tables = std::vector<std::vector<Schedule>>;

float FirstYearShare(const SourceTable::Row& row) {
    const std::string convention = row.Text("convention");
    const auto placed = [&row](int last) {
        return static_cast<float>(row.Whole("placed", 1, last));
    };
    if (convention == "half year") return 0.5F;
    if (convention == "mid-quarter") return 1.125F - placed(4) / 4;
    if (convention == "mid-month") return (12.5F - placed(12)) / 12;
    if (convention == "full month") return (13 - placed(12)) / 12;
    row.Refuse("unknown convention " + convention);
}

std::vector<float> Percentages(const SourceTable::Row& row) {
    std::istringstream texts(row.Text("percentages"));
    std::vector<float> percentages;
    double sum = 0;
    for (float percentage; texts >> percentage;) {
        percentages.push_back(percentage);
        sum += percentage;
    }
    if (!texts.eof() || sum < 99.9 || sum > 100.1) {
        row.Refuse("the percentages add up to " + std::to_string(sum));
    }
    return percentages;
}

void ReadSchedules(const std::filesystem::path& file, Tables& tables) {
    const SourceTable source(file);
    for (const auto& row : source.Rows()) {
        const int table = row.Whole("table", 1, DepreciationTables::TableCount);
        Schedule schedule{static_cast<float>(row.Number("period", 1, 60)), FirstYearShare(row),
                          static_cast<float>(row.Number("rate", 1, 3)), Percentages(row)};
        std::vector<Schedule>& others = tables[static_cast<std::size_t>(table - 1)];
        for (const Schedule& other : others) {
            if (other.Period == schedule.Period && other.Rate == schedule.Rate &&
                other.FirstYearShare == schedule.FirstYearShare) {
                row.Refuse("the schedule is there already");
            }
        }
        others.push_back(std::move(schedule));
    }
}

std::string Write(const Tables& tables) {
    constexpr std::size_t CountSize = 2;
    constexpr std::size_t ScheduleSize = 18;
    std::size_t position = 1 + 4 * tables.size();
    ByteWriter file;
    for (const auto& table : tables) {
        file.Int32(static_cast<long>(position));
        position += CountSize + ScheduleSize * table.size();
    }
    for (const auto& table : tables) {
        file.Int16(static_cast<long>(table.size()));
        for (const Schedule& schedule : table) {
            file.Int16(static_cast<long>(schedule.Percentages.size()));
            file.Single(schedule.Period);
            file.Single(schedule.FirstYearShare);
            file.Single(schedule.Rate);
            file.Int32(static_cast<long>(position));
            position += sizeof(float) * schedule.Percentages.size();
        }
    }
    for (const auto& table : tables) {
        for (const Schedule& schedule : table) {
            for (const float percentage : schedule.Percentages) file.Single(percentage);
        }
    }
    return file.Content();
}

}  // namespace

void CompileDepreciation(const Folders& folders) {
    Tables tables(DepreciationTables::TableCount);
    ReadSchedules(folders.Sources / "depreciation-acrs.tsv", tables);
    ReadSchedules(folders.Sources / "depreciation-macrs.tsv", tables);
    WriteFile(folders.Program / "KT701.QVN", Write(tables));
}

}  // namespace zintra::data
