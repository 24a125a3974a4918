#include "entry/circles.h"

#include <algorithm>

namespace zintra {

void CircleSearch::Replace(int line, int dsi, EntrySeries rows) {
    rows_.insert_or_assign(Key({line, dsi, 0}), std::move(rows));
}

std::optional<EntryCell> CircleSearch::Find(const EntryCell& start) {
    std::vector<Visit> path;  // not the call stack: a damaged plan may hold a chain of any length
    const auto enter = [&](const EntryCell& cell) {
        states_[Key(cell)] = State::OnPath;
        path.push_back({cell, CellsReadBy(cell)});
    };
    if (!states_.contains(Key(start))) enter(start);
    while (!path.empty()) {
        Visit& visit = path.back();
        if (visit.Next == visit.Reads.size()) {
            states_[Key(visit.Cell)] = State::Done;
            path.pop_back();
            continue;
        }
        const EntryCell cell = visit.Reads[visit.Next++];
        const auto known = states_.find(Key(cell));
        if (known == states_.end()) {
            enter(cell);
        } else if (known->second == State::OnPath) {
            for (const Visit& open : path) states_.erase(Key(open.Cell));
            auto first = std::ranges::find(path, Key(cell),
                                           [](const Visit& open) { return Key(open.Cell); });
            while (!Refers(first->Cell)) ++first;
            return first->Cell;
        }
    }
    return {};
}

const EntrySeries& CircleSearch::RowsOf(int line, int dsi) {
    const std::uint64_t key = Key({line, dsi, 0});
    if (const auto known = rows_.find(key); known != rows_.end()) return known->second;

    EntryTexts texts;
    const int setLine = plan_.FindSetLine(line, dsi);
    bool worksOn = false;
    for (int item = 0; item < ItemCount && !worksOn; ++item) {
        worksOn = set_ != nullptr && dsi == set_->Dsi && set_->ItemLayout[item].Line == line;
        if (worksOn) set_->ReadItemTexts(item, texts);
    }
    if (!worksOn && (plan_.SetLineFlags(setLine) & SetLineFlag::References) != 0) {
        plan_.ReadSetLineTexts(setLine, texts);
    }
    const int firstYearlyRow = plan_.SetTypes.at(static_cast<std::size_t>(line)).FirstYearlyIndex();
    return rows_.emplace(key, EntrySeries(texts, firstYearlyRow)).first->second;
}

bool CircleSearch::Refers(const EntryCell& cell) {
    const EntrySeries::Sources sources = RowsOf(cell.Line, cell.Dsi).SourcesOf(cell.Row);
    return std::ranges::any_of(
        sources.Entries, [](const auto& entry) { return !entry.first->References().empty(); });
}

std::vector<EntryCell> CircleSearch::CellsReadBy(const EntryCell& cell) {
    std::vector<EntryCell> cells;
    const EntrySeries::Sources sources = RowsOf(cell.Line, cell.Dsi).SourcesOf(cell.Row);
    EntryPlace place{plan_, set_};
    const int setLine = plan_.FindSetLine(cell.Line, cell.Dsi);
    place.SetType = setLine != 0 ? plan_.SetLine(setLine).SetType : set_ ? set_->SetType() : 0;
    place.Dsi = cell.Dsi;
    place.Line = cell.Line;
    for (const auto& [formula, entryRow] : sources.Entries) {
        place.Row = entryRow;
        for (const EntryReference& reference : formula->References()) {
            int row = 0;
            if (!reference.FindRow(place, row).empty()) continue;
            const std::vector<EntryCell> read = reference.Cells(place, row);
            cells.insert(cells.end(), read.begin(), read.end());
        }
    }
    for (const int row : sources.Rows) cells.push_back({cell.Line, cell.Dsi, row});
    return cells;
}

}  // namespace zintra
