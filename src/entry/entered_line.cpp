#include "entry/entered_line.h"

#include "core/characteristics.h"
#include "core/household.h"
#include "core/tables/window_layouts.h"
#include "entry/evaluation.h"
#include "entry/field_kinds.h"

namespace zintra {

namespace {

EntryTexts TextsOf(const Plan& plan, int setLine) {
    EntryTexts texts;
    plan.ReadSetLineTexts(setLine, texts);
    return texts;
}

// Rows of a what-if profile behind the end of a working life, or of a life: they hold only what is
// entered there.
EntrySeries::Rows EndedRows(const Plan& plan, const SetLineRecord& record, int setLine) {
    EntrySeries::Rows ended;
    if (record.Profile == Profile::CommonData) return ended;
    const double owner = Characteristic(plan, record.Dsi, CharacteristicsField::Owner);
    const auto earner =
        EarnerOf(plan, record.SetType, record.Line, owner, plan.GetSetLineValue(setLine, 0));
    const bool benefits =
        record.Line == Line::SocialSecurityIncome || record.Line == Line::SocialSecurityOther;
    if (!earner && !benefits) return ended;
    const int end = earner ? EventsOf(plan, *earner).EarningsEnd
                           : DeathOf(plan, OwnershipOfCode(plan, owner).Earner);
    const FilledEntries own = IsCommonData(record.ProfileMark)
                                  ? FilledEntries()
                                  : FilledEntries(plan.SetLineTexts(setLine));
    for (int row = std::max(end, 1); row <= plan.LastYearIndex(); ++row) {
        ended[static_cast<std::size_t>(row)] = !own[row];
    }
    return ended;
}

}  // namespace

EnteredLine::EnteredLine(Plan& plan, int setLine)
    : EnteredLine(plan, setLine, TextsOf(plan, setLine)) {}

EnteredLine::EnteredLine(Plan& plan, int setLine, const EntryTexts& texts)
    : SetLine(setLine),
      SetType(plan.SetLine(setLine).SetType),
      Dsi(plan.SetLine(setLine).Dsi),
      Line(plan.SetLine(setLine).Line),
      Values(plan.SetLineValues(setLine).begin(), plan.SetLineValues(setLine).end()),
      plan_(plan),
      series_(texts, plan.SetTypes.at(static_cast<std::size_t>(Line)).FirstYearlyIndex()),
      ended_(EndedRows(plan, plan.SetLine(setLine), setLine)) {
    kinds_.fill(kNoExpression);
    const WindowLabels labels = GetWindowLabels(plan, Line, SetType);
    const int end = std::min(labels.FirstIndex + labels.Count, plan.LastYearIndex() + 1);
    for (int row = labels.FirstIndex; row < end; ++row) {
        const auto at = static_cast<std::size_t>(row);
        const int kind = FieldKindOf(Line, labels.Rows[row].FieldKind);
        if (FormOfEntry(kind, texts[row]) != EntryForm::Expression) continue;
        kinds_[at] = static_cast<signed char>(kind);
        if (Refers(row) || !series_.IsKnown(row)) continue;
        const EntryValue value = Compute(row);
        if (value.Problem.empty()) Values[at] = value.Number;
    }
}

EntryPlace EnteredLine::Place(int row) const {
    return {plan_, nullptr, SetType, Dsi, Line, Values, row, kinds_[static_cast<std::size_t>(row)]};
}

EntryValue EnteredLine::Compute(int row) const {
    if (ended_[static_cast<std::size_t>(row)]) return {};
    return series_.Compute(Place(row));
}

void EnteredLine::ReadReferences() {
    for (int row = 0; row <= plan_.LastYearIndex(); ++row) {
        if (!Refers(row)) continue;
        const EntryValue value = Compute(row);
        if (value.Problem.empty()) Values[static_cast<std::size_t>(row)] = value.Number;
    }
}

double EnteredLine::LastingValue(int row) const {
    return row > plan_.LastYearIndex() ? 0 : series_.LastingValue(Place(row), row);
}

}  // namespace zintra
