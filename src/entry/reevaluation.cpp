#include "entry/reevaluation.h"

#include <algorithm>
#include <cmath>

#include "core/names.h"
#include "core/station/station.h"
#include "core/tables/window_layouts.h"
#include "entry/circles.h"
#include "entry/evaluation.h"
#include "entry/field_kinds.h"
#include "platform/text.h"

namespace zintra {

namespace {

bool HoldsRates(int fieldKind) {
    constexpr int kRateKinds[] = {
        FieldKind::AmountOrRateByCode, FieldKind::AnyRate,        FieldKind::Rate,
        FieldKind::Percentage,         FieldKind::AmountOrGrowth, FieldKind::DistributionByCode};
    return std::ranges::find(kRateKinds, fieldKind) != std::end(kRateKinds);
}

// Whether a value moved too little to compute its set again.
bool NearlyEqual(double now, double before, double tolerance) {
    const double difference = std::abs(now - before);
    return difference < tolerance || difference < 0.0001 * std::abs(now);
}

}  // namespace

ReferringEntries::ReferringEntries(Plan& plan) : plan_(plan) {
    const ProfileScope scope(plan_, plan_.ActiveProfile);
    for (int setLine = 1; setLine < plan_.SetLineCount(); ++setLine) {
        const bool refers = (plan_.SetLineFlags(setLine) & SetLineFlag::References) != 0;
        if (refers && plan_.SetLine(setLine).Profile == plan_.ActiveProfile) Add(setLine);
    }
    if (!entries_.empty()) FindCircles();
}

void ReferringEntries::Add(int setLine) {
    const SetLineRecord& record = plan_.SetLine(setLine);
    EntryTexts texts;
    plan_.ReadSetLineTexts(setLine, texts);
    const std::span<const double> stored = plan_.SetLineValues(setLine);
    Entry entry{
        setLine,
        record.SetType,
        record.Dsi,
        record.Line,
        {},
        EntrySeries(texts,
                    plan_.SetTypes.at(static_cast<std::size_t>(record.Line)).FirstYearlyIndex()),
        {stored.begin(), stored.end()},
        {}};
    const WindowLabels labels = GetWindowLabels(plan_, record.Line, record.SetType);
    entry.Kinds.fill(FieldKind::None);
    for (int row = labels.FirstIndex; row < labels.FirstIndex + labels.Count; ++row) {
        if (!entry.Series.Referring()[static_cast<std::size_t>(row)]) continue;
        const int kind = FieldKindOf(record.Line, labels.Rows[row].FieldKind);
        const bool expression = FormOfEntry(kind, texts[row]) == EntryForm::Expression;
        entry.Kinds[static_cast<std::size_t>(row)] =
            static_cast<signed char>(expression ? kind : FieldKind::None);
    }
    entries_.push_back(std::move(entry));
}

// One entry taken out opens a circle; the others of it then have something to stand on.
void ReferringEntries::FindCircles() {
    CircleSearch search(plan_);
    const auto exclude = [&](const EntryCell& cell) {
        search.Replace(cell.Line, cell.Dsi, EntrySeries(EntryTexts()));
        for (Entry& entry : entries_) {
            if (entry.Line != cell.Line || entry.Dsi != cell.Dsi) continue;
            entry.Circular = true;
            entry.ProblemRow = cell.Row;
        }
    };
    for (const Entry& entry : entries_) {
        ForEachRow(entry, [&](std::size_t row) {
            const EntryCell start{entry.Line, entry.Dsi, static_cast<int>(row)};
            while (const auto cell = search.Find(start)) exclude(*cell);
        });
    }
}

// The projection removes set lines, and may give the number of one to another.
bool ReferringEntries::IsThere(const Entry& entry) const {
    return plan_.FindSetLine(entry.Line, entry.Dsi) == entry.SetLine;
}

template <typename Action>
void ReferringEntries::ForEachRow(const Entry& entry, Action action) const {
    for (std::size_t row = 0; row <= static_cast<std::size_t>(plan_.LastYearIndex()); ++row) {
        if (entry.Kinds[row] != FieldKind::None) action(row);
    }
}

// The item's values, with those of its referring entries as they were computed the last time.
std::vector<double> ReferringEntries::ValuesOf(const Entry& entry) const {
    const std::span<const double> stored = plan_.SetLineValues(entry.SetLine);
    std::vector<double> values(stored.begin(), stored.end());
    ForEachRow(entry, [&](std::size_t row) { values[row] = entry.Computed[row]; });
    return values;
}

void ReferringEntries::Clear() {
    const ProfileScope scope(plan_, plan_.ActiveProfile);
    for (Entry& entry : entries_) {
        if (!IsThere(entry)) continue;
        std::vector<double> values = ValuesOf(entry);
        Compute(entry, values, 0, plan_.LastYearIndex());
        if (!entry.Problem.empty()) continue;
        ForEachRow(entry, [&](std::size_t row) { values[row] = 0; });
        plan_.SetSetLineValues(entry.SetLine, values);
        entry.Computed = std::move(values);
    }
}

bool ReferringEntries::Reevaluate(int first, int last) {
    const ProfileScope scope(plan_, plan_.ActiveProfile);
    bool changed = false;
    for (Entry& entry : entries_) {
        if (!IsThere(entry)) continue;
        std::vector<double> values = ValuesOf(entry);
        Compute(entry, values, first, std::min(last, plan_.LastYearIndex()));
        if (entry.Problem.empty()) changed |= Store(entry, std::move(values));
    }
    return changed;
}

void ReferringEntries::Compute(Entry& entry, std::span<double> values, int first, int last) {
    entry.Problem = entry.Circular ? CircularEntry : "";
    if (entry.Circular) return;
    EntryPlace place{plan_, nullptr, entry.SetType, entry.Dsi, entry.Line, values};
    for (place.Row = first; place.Row <= last; ++place.Row) {
        place.Kind = entry.Kinds[static_cast<std::size_t>(place.Row)];
        if (place.Kind == FieldKind::None) continue;
        const EntryValue value = entry.Series.Compute(place);
        if (!value.Problem.empty()) {
            entry.Problem = value.Problem;
            entry.ProblemRow = place.Row;
            return;
        }
        values[static_cast<std::size_t>(place.Row)] = value.Number;
    }
}

// A consolidation may have made something else of a value, such as nothing after a death. That
// stays until the set is consolidated again.
bool ReferringEntries::Store(Entry& entry, std::vector<double> values) {
    bool changed = false;
    ForEachRow(entry, [&](std::size_t row) {
        const double tolerance = HoldsRates(entry.Kinds[row]) ? 0 : 1;
        const double before = entry.Computed[row];
        changed |= values[row] != before && !NearlyEqual(values[row], before, tolerance);
    });
    const std::span<const double> stored = plan_.SetLineValues(entry.SetLine);
    std::vector<double> kept = values;
    ForEachRow(entry, [&](std::size_t row) {
        if (!changed && stored[row] != entry.Computed[row]) kept[row] = stored[row];
    });
    plan_.SetSetLineValues(entry.SetLine, kept);
    entry.Computed = std::move(values);
    if (const int main = plan_.FindSetLine(entry.SetType, entry.Dsi); changed && main != 0) {
        plan_.FlagForReconsolidation(main);
    }
    return changed;
}

void ReferringEntries::ReportProblems() {
    const ProfileScope scope(plan_, plan_.ActiveProfile);
    std::string report;
    for (const Entry& entry : entries_) {
        if (!entry.Problem.empty() && IsThere(entry)) report += CrLf + CrLf + Describe(entry);
    }
    if (report.empty()) return;
    report = "These entries can't be read. Their values stay as they were." + report;
    plan_.Station().Log.WriteDatedLogEntry(report);
    plan_.Station().Planner().Show(report, "Input Error", Icon::Warning);
}

std::string ReferringEntries::Describe(const Entry& entry) const {
    const int main = plan_.FindSetLine(entry.SetType, entry.Dsi);
    EntryTexts texts;
    plan_.ReadSetLineTexts(entry.SetLine, texts);
    const WindowLabels labels = GetWindowLabels(plan_, entry.Line, entry.SetType);
    return GetSetCaption(plan_, main == 0 ? entry.SetLine : main) + ", " +
           GetLineName(plan_, entry.Line) + CrLf +
           DescribeProblem(entry.Problem, labels.Rows[entry.ProblemRow].Label,
                           texts[entry.ProblemRow]);
}

bool ReevaluateAllEntries(Plan& plan) {
    ReferringEntries entries(plan);
    const bool changed = entries.Reevaluate();
    entries.ReportProblems();
    return changed;
}

}  // namespace zintra
