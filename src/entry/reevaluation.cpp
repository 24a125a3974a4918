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
        if (refers && plan_.SetLine(setLine).Profile == plan_.ActiveProfile) {
            entries_.push_back({EnteredLine(plan_, setLine), {}});
        }
    }
    if (!entries_.empty()) FindCircles();
}

// One entry taken out opens a circle; the others of it then have something to stand on.
void ReferringEntries::FindCircles() {
    CircleSearch search(plan_);
    const auto exclude = [&](const EntryCell& cell) {
        search.Replace(cell.Line, cell.Dsi, EntrySeries(EntryTexts()));
        for (Entry& entry : entries_) {
            if (entry.Entered.Line != cell.Line || entry.Entered.Dsi != cell.Dsi) continue;
            entry.Circular = true;
            entry.ProblemRow = cell.Row;
        }
    };
    for (const Entry& entry : entries_) {
        ForEachRow(entry.Entered, [&](std::size_t row) {
            const EntryCell start{entry.Entered.Line, entry.Entered.Dsi, static_cast<int>(row)};
            while (const auto cell = search.Find(start)) exclude(*cell);
        });
    }
}

// The projection removes set lines, and may give the number of one to another.
bool ReferringEntries::IsThere(const EnteredLine& entered) const {
    return plan_.FindSetLine(entered.Line, entered.Dsi) == entered.SetLine;
}

template <typename Action>
void ReferringEntries::ForEachRow(const EnteredLine& entered, Action action) const {
    for (int row = 0; row <= plan_.LastYearIndex(); ++row) {
        if (entered.Refers(row)) action(static_cast<std::size_t>(row));
    }
}

void ReferringEntries::Clear() {
    const ProfileScope scope(plan_, plan_.ActiveProfile);
    for (Entry& entry : entries_) {
        if (!IsThere(entry.Entered) || !Compute(entry, 0, plan_.LastYearIndex())) continue;
        ForEachRow(entry.Entered, [&](std::size_t row) {
            entry.Entered.Values[row] = 0;
            plan_.SetSetLineValue(entry.Entered.SetLine, static_cast<int>(row), 0);
        });
    }
}

bool ReferringEntries::Reevaluate(int first, int last) {
    const ProfileScope scope(plan_, plan_.ActiveProfile);
    bool changed = false;
    for (Entry& entry : entries_) {
        if (!IsThere(entry.Entered)) continue;
        const std::vector<double> before = entry.Entered.Values;
        if (Compute(entry, first, std::min(last, plan_.LastYearIndex()))) {
            changed |= Store(entry.Entered, before);
        }
    }
    return changed;
}

// False for an entry that can't be read: the line keeps its values.
bool ReferringEntries::Compute(Entry& entry, int first, int last) {
    entry.Problem = entry.Circular ? CircularEntry : "";
    if (entry.Circular) return false;
    const std::vector<double> before = entry.Entered.Values;
    for (int row = first; row <= last; ++row) {
        if (!entry.Entered.Refers(row)) continue;
        const EntryValue value = entry.Entered.Compute(row);
        if (!value.Problem.empty()) {
            entry.Problem = value.Problem;
            entry.ProblemRow = row;
            entry.Entered.Values = before;
            return false;
        }
        entry.Entered.Values[static_cast<std::size_t>(row)] = value.Number;
    }
    return true;
}

// A consolidation may have made something else of a value, such as nothing after a death. That
// stays until the set is consolidated again.
bool ReferringEntries::Store(const EnteredLine& entered, std::span<const double> before) {
    bool changed = false;
    ForEachRow(entered, [&](std::size_t row) {
        const double now = entered.Values[row];
        const double tolerance = HoldsRates(entered.KindOf(row)) ? 0 : 1;
        changed |= now != before[row] && !NearlyEqual(now, before[row], tolerance);
    });
    const std::span<const double> stored = plan_.SetLineValues(entered.SetLine);
    std::vector<double> kept(stored.begin(), stored.end());
    ForEachRow(entered, [&](std::size_t row) {
        if (changed || stored[row] == before[row]) kept[row] = entered.Values[row];
    });
    plan_.SetSetLineValues(entered.SetLine, kept);
    if (const int main = plan_.FindSetLine(entered.SetType, entered.Dsi); changed && main != 0) {
        plan_.FlagForReconsolidation(main);
    }
    return changed;
}

void ReferringEntries::ReportProblems() {
    const ProfileScope scope(plan_, plan_.ActiveProfile);
    std::string report;
    for (const Entry& entry : entries_) {
        if (!entry.Problem.empty() && IsThere(entry.Entered))
            report += CrLf + CrLf + Describe(entry);
    }
    if (report.empty()) return;
    report = "These entries can't be read. Their values stay as they were." + report;
    plan_.Station().Log.WriteDatedLogEntry(report);
    plan_.Station().Planner().Show(report, "Input Error", Icon::Warning);
}

std::string ReferringEntries::Describe(const Entry& entry) const {
    const EnteredLine& entered = entry.Entered;
    const int main = plan_.FindSetLine(entered.SetType, entered.Dsi);
    EntryTexts texts;
    plan_.ReadSetLineTexts(entered.SetLine, texts);
    const WindowLabels labels = GetWindowLabels(plan_, entered.Line, entered.SetType);
    return GetSetCaption(plan_, main == 0 ? entered.SetLine : main) + ", " +
           GetLineName(plan_, entered.Line) + CrLf +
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
