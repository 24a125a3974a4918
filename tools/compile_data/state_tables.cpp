#include "tools/compile_data/state_tables.h"

#include "tax/state_tables.h"

namespace zintra::data {

void StateTableWriter::Begin(const std::string& table, const char* kind, int fromYear,
                             std::size_t count) {
    rows_.Text(table).Text(kind).Number(fromYear).Number(static_cast<double>(count));
}

void StateTableWriter::Schedule(const std::string& table, int fromYear,
                                std::span<const RateStep> steps) {
    Begin(table, "schedule", fromYear, steps.size());
    for (const RateStep& step : steps) rows_.Number(step.Over).Number(step.Rate);
    rows_.EndLine();
}

void StateTableWriter::Amounts(const std::string& table, int fromYear,
                               std::span<const double> amounts) {
    Begin(table, "amounts", fromYear, amounts.size());
    for (const double amount : amounts) rows_.Number(amount);
    rows_.EndLine();
}

std::string StateTableWriter::Content() {
    return rows_.Text(StateTables::EndMark).EndLine().Content();
}

}  // namespace zintra::data
