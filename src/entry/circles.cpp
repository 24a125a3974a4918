#include "entry/circles.h"

namespace zintra {

void CircleSearch::Replace(int line, int dsi, EntryRuns rows) {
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
            return cell;
        }
    }
    return {};
}

const EntryRuns& CircleSearch::RowsOf(int line, int dsi) {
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
    return rows_.emplace(key, EntryRuns(texts)).first->second;
}

std::vector<EntryCell> CircleSearch::CellsReadBy(const EntryCell& cell) {
    std::vector<EntryCell> cells;
    const EntryRuns::Run* run = RowsOf(cell.Line, cell.Dsi).At(cell.Row);
    if (run == nullptr) return cells;

    EntryPlace place{plan_};
    if (set_ != nullptr && cell.Dsi == set_->Dsi) place.Set = set_;
    place.Dsi = cell.Dsi;
    place.Line = cell.Line;
    place.Row = cell.Row;
    for (const EntryReference& reference : run->Formula.References()) {
        int row = 0;
        if (!reference.FindRow(place, row).empty()) continue;
        const std::vector<EntryCell> read = reference.Cells(place, row);
        cells.insert(cells.end(), read.begin(), read.end());
    }
    const int base = run->BaseRow(cell.Row);
    if (run->Formula.ReadsRowBefore() && cell.Row > 0) {
        cells.push_back({cell.Line, cell.Dsi, cell.Row - 1});
    }
    if (run->Formula.ReadsBase() && base > 0) cells.push_back({cell.Line, cell.Dsi, base - 1});
    return cells;
}

}  // namespace zintra
