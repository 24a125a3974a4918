#include "entry/evaluation.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include "core/household.h"
#include "core/window_layouts.h"
#include "entry/circles.h"
#include "entry/field_kinds.h"
#include "platform/text.h"

namespace zintra {

namespace {

int LineOfItem(const LoadedSet& set, int item) {
    const int line = set.ItemLayout[item].Line;
    if (line != 0) return line;
    throw RuntimeError(ErrorNumber::InvalidCall, "A set of type " + std::to_string(set.SetType()) +
                                                     " has no item " + std::to_string(item));
}

// Works on copies of an item's texts and values, so that a refused entry leaves no trace.
class ItemEditor {
  public:
    ItemEditor(LoadedSet& set, int item)
        : set_(set),
          plan_(set.Owner()),
          item_(item),
          line_(LineOfItem(set, item)),
          labels_(GetWindowLabels(plan_, line_, set.SetType())) {
        UnpackEntryTexts(set.ItemTexts[item], own_);
        set.ReadItemTexts(item, shown_);
        const std::span<const double> values = set.ItemValues.Row(item);
        values_.assign(values.begin(), values.end());
    }

    void Enter(int row, std::string_view typed) {
        if (!result_.Accepted) return;
        if (!TakesEntry(row)) return Refuse(row, std::string(typed), RefusedValue);
        std::string text(typed);
        bool single = row < FirstYearlyRow();
        if (text == "=") {
            single = true;
            text = shown_[row].empty() && row > 0 ? shown_[row - 1] : shown_[row];
        }
        std::string_view entry = text;
        if (entry.starts_with('$')) {
            single = true;
            entry.remove_prefix(1);
        }

        const EntryFormula formula(Trim(entry));
        const int last = single ? row : text.empty() ? LastRow() : LastRowFrom(row);
        for (int r = row; r <= last && TakesEntry(r); ++r) {
            const EntryValue value = Evaluate(r, row, entry, formula);
            if (!value.Problem.empty()) return Refuse(r, text, value.Problem);
            if (IsAmount(r, value.Number)) return Refuse(r, text, RefusedValue);
            Keep(r, text, value.Number);
        }
        if (row == FirstYearlyRow() - 1) FollowStartValue();
        refers_ |=
            !formula.References().empty() && FormOfEntry(Kind(row), entry) == EntryForm::Expression;
    }

    // Texts of the item as a whole, such as its title.
    void SetWholeText(int index, const std::string& text) { own_[index] = text; }

    void Reevaluate(EntryRuns::Which which) { Reevaluate(which, shown_); }
    void ReevaluateOwn() { Reevaluate(EntryRuns::Which::Others, own_); }
    void KeepValues() const {
        if (result_.Accepted) std::ranges::copy(values_, set_.ItemValues.Row(item_).begin());
    }

    EntryResult Finish() {
        if (refers_ && result_.Accepted) RefuseCircle();
        if (!result_.Accepted) return result_;
        const std::string packed = PackEntryTexts(own_);
        result_.Changed = packed != set_.ItemTexts[item_] ||
                          !std::ranges::equal(set_.ItemValues.Row(item_), values_);
        set_.ItemTexts[item_] = packed;
        KeepValues();
        if (result_.Changed) plan_.CountEdit();
        return result_;
    }

  private:
    void Reevaluate(EntryRuns::Which which, const EntryTexts& texts) {
        const EntryRuns rows(texts, which);
        for (const EntryRuns::Run& run : rows.Runs()) {
            for (int row = run.First; row <= std::min(run.Last, LastRow()); ++row) {
                if (!TakesEntry(row)) continue;
                const EntryForm form = FormOfEntry(Kind(row), texts[row]);
                if (form != EntryForm::Expression && form != EntryForm::Date) continue;
                const EntryValue value = Evaluate(row, run.BaseRow(row), texts[row], run.Formula);
                if (!value.Problem.empty()) return Refuse(row, texts[row], value.Problem);
                values_[static_cast<std::size_t>(row)] = value.Number;
            }
        }
    }

    int FirstYearlyRow() const {
        return plan_.SetTypes[static_cast<std::size_t>(line_)].FirstYearlyIndex();
    }
    int LastRow() const { return labels_.FirstIndex + labels_.Count - 1; }
    // What somebody earns in a what-if profile ends with the working life, and with the life, even
    // when the profile has an entry of its own from before.
    int LastRowFrom(int row) const {
        const int earned = set_.ConsolidationClass();
        const bool bySpouse = earned == EarnedBySpouse;
        if (plan_.CurrentProfile == Profile::CommonData ||
            (!bySpouse && earned != EarnedByClient)) {
            return LastRow();
        }
        const Person person = bySpouse ? Person::Spouse : Person::Client;
        const double retirement = DateOf(plan_, PersonalDate::BirthYear, person) +
                                  DateOf(plan_, PersonalDate::RetirementAge, person);
        const LifeEvents events = EventsOf(plan_, person);
        int last = LastRow();
        for (const int end : {events.EarningsEnd, events.Death,
                              static_cast<int>(retirement) - plan_.FirstPlanYear() + 1}) {
            if (end > row) last = std::min(last, end - 1);
        }
        return last;
    }
    int Kind(int row) const { return FieldKindOf(line_, labels_.Rows[row].FieldKind); }
    // A house that is entered with %3 a year grows from another value at the start of the plan too.
    void FollowStartValue() {
        for (int row = FirstYearlyRow(); row <= LastRow() && TakesEntry(row);) {
            const std::string text = shown_[row];
            const EntryFormula formula(Trim(text));
            if (text.starts_with('$') || !formula.ReadsRowBefore()) return;
            for (const int base = row; row <= LastRow() && shown_[row] == text; ++row) {
                const EntryValue value = Evaluate(row, base, text, formula);
                if (!value.Problem.empty()) return Refuse(row, text, value.Problem);
                values_[static_cast<std::size_t>(row)] = value.Number;
            }
        }
    }

    bool TakesEntry(int row) const {
        return row >= labels_.FirstIndex && row <= LastRow() && Kind(row) != FieldKind::None;
    }

    EntryValue Evaluate(int row, int baseRow, std::string_view text, const EntryFormula& formula) {
        const int kind = Kind(row);
        switch (FormOfEntry(kind, text)) {
            case EntryForm::Text:
                return {};
            case EntryForm::FilingStatus:
                if (const auto status = ReadFilingStatus(text)) return {*status, false, {}};
                return {0, false, RefusedValue};
            case EntryForm::Date: {
                if (Trim(text).empty()) return {};
                const auto date = ReadDateEntry(text, kind);
                const Field field{plan_, set_.SetType(), line_, kind};
                const auto kept = date ? AcceptFieldValue(field, *date) : std::nullopt;
                if (!kept) return {0, false, RefusedValue};
                return {*kept, false, {}};
            }
            default:
                return ComputeField(formula, {plan_, &set_, set_.SetType(), set_.Dsi, line_,
                                              values_, row, baseRow, kind});
        }
    }

    // Typed where a rate or the months of a loan belong. Plans that hold one already keep it.
    bool IsAmount(int row, double value) const {
        constexpr double kHighestRate = 1000;
        constexpr std::array kLoans = {Line::NotesReceivable, Line::HomeMortgage,
                                       Line::AmortizedLoans, Line::BusinessRentalLoans};
        if (Kind(row) == FieldKind::Rate) return value > kHighestRate;
        return Kind(row) == FieldKind::WholeNumber && value > LongestLoan &&
               std::ranges::find(kLoans, line_) != kLoans.end();
    }

    // An entry that a what-if profile clears gives way to the base plan's.
    void Keep(int row, const std::string& text, double value) {
        own_[row] = shown_[row] = text;
        if (text.empty() && plan_.CurrentProfile != Profile::CommonData) {
            const int common = plan_.FindSetLine(Profile::CommonData, line_, set_.Dsi);
            value = plan_.GetSetLineValue(common, row);
        }
        values_[static_cast<std::size_t>(row)] = value;
    }

    void RefuseCircle() {
        CircleSearch search(plan_, &set_);
        const EntryRuns rows(shown_);
        search.Replace(line_, set_.Dsi, rows);
        for (const EntryRuns::Run& run : rows.Runs()) {
            for (int row = run.First; row <= std::min(run.Last, LastRow()); ++row) {
                if (!search.Find({line_, set_.Dsi, row})) continue;
                return Refuse(row, shown_[row], CircularEntry);
            }
        }
    }

    void Refuse(int row, const std::string& entry, const std::string& problem) {
        const bool labelled = row >= 0 && labels_.Rows.Holds(row);
        const std::string label = labelled ? labels_.Rows[row].Label : "";
        result_ = {false, false, row, DescribeProblem(problem, label, entry)};
    }

    LoadedSet& set_;
    Plan& plan_;
    const int item_;
    const int line_;
    const WindowLabels labels_;
    EntryTexts own_;    // of the profile
    EntryTexts shown_;  // with those of the base plan where it has none
    std::vector<double> values_;
    EntryResult result_;
    bool refers_ = false;
};

}  // namespace

EntryValue EvaluateEntryExpression(std::string_view text, const EntryContext& context) {
    LoadedSet& set = context.Set;
    return EntryFormula(Trim(text))
        .Compute({set.Owner(), &set, set.SetType(), set.Dsi, set.ItemLayout[context.Item].Line,
                  set.ItemValues.Row(context.Item), context.Row, context.BaseRow,
                  context.FieldKind});
}

EntryResult EnterItemText(LoadedSet& set, int item, int row, std::string_view text) {
    ItemEditor editor(set, item);
    editor.Enter(row, text);
    return editor.Finish();
}

EntryResult EnterItemTexts(LoadedSet& set, int item, const EntryTexts& texts) {
    ItemEditor editor(set, item);
    for (int index = EntryTexts::First; index <= EntryTexts::Last; ++index) {
        if (texts[index].empty()) continue;
        if (index < 0) {
            editor.SetWholeText(index, texts[index]);
        } else {
            editor.Enter(index, texts[index]);
        }
    }
    return editor.Finish();
}

EntryResult ReevaluateItem(LoadedSet& set, int item) {
    ItemEditor editor(set, item);
    editor.Reevaluate(EntryRuns::Which::Referring);
    return editor.Finish();
}

void RestoreEnteredValues(LoadedSet& set, int item) {
    ItemEditor editor(set, item);
    editor.Reevaluate(EntryRuns::Which::Others);
    editor.KeepValues();
}

void RestoreOwnEntries(Plan& plan) {
    if (plan.CurrentProfile == Profile::CommonData) return;
    LoadedSet set(plan);
    for (int setLine = 1; setLine < plan.SetLineCount(); ++setLine) {
        const SetLineRecord& record = plan.SetLine(setLine);
        if (record.Profile != plan.CurrentProfile || record.Dsi == 0 ||
            IsCommonData(record.ProfileMark) || plan.SetLineTexts(setLine).empty()) {
            continue;
        }
        set.Open(record.SetType, record.Dsi);
        for (int item = 0; item < ItemCount; ++item) {
            if (set.ItemLayout[item].SetLine != setLine) continue;
            ItemEditor editor(set, item);
            editor.ReevaluateOwn();
            editor.KeepValues();
            plan.SetSetLineValues(setLine, set.ItemValues.Row(item));
        }
    }
}

}  // namespace zintra
