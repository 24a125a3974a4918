#include "dialogs/parameter_form.h"

#include <algorithm>

#include "core/loaded_set.h"
#include "core/plan_document.h"
#include "core/station/station.h"
#include "core/tables/window_layouts.h"
#include "platform/ui/fields.h"

namespace zintra {
namespace {

class PlanSource : public FieldSource {
  public:
    explicit PlanSource(Workplace& work) : work_(work) {}

    std::string Read(const FieldSpec& field) const override {
        return ReadParameter(work_.Document.Open(), field.Number, field.Index);
    }

    std::optional<Refusal> Store(const std::vector<FieldEntry>& changes) override {
        std::vector<ParameterEntry> entries;
        for (const FieldEntry& change : changes) {
            entries.push_back({change.Number, change.Index, change.Text});
        }
        const StoredParameters stored =
            StoreParameters(work_.Document.Open(), work_.Results, entries);
        if (!stored.Problem.empty()) {
            return Refusal{stored.RefusedLine, stored.RefusedIndex, stored.Problem};
        }
        ShowNotice(work_, stored.Notice);
        return std::nullopt;
    }

    // As the input form explains the same entries.
    FieldHelp Explain(const FieldSpec& field, const std::string&) const override {
        const WindowLabels labels = GetWindowLabels(work_.Document.Open(), field.Number);
        const RowLabel& label = labels.Rows[std::max(field.Index, labels.FirstIndex)];
        const HelpStrings& help = work_.Station.Help;
        return {std::string(help.Text(label.HelpString)), "Help on " + field.Caption,
                help.TextOfHelpIndex(label.HelpIndex)};
    }

  private:
    Workplace& work_;
};

}  // namespace

void ShowNotice(Workplace& work, const std::string& notice) {
    if (notice.empty()) return;
    work.Station.Planner().Show(notice, "Planning Horizon", Icon::Information);
}

ParameterPanel::ParameterPanel(Workplace& work, std::vector<FieldSpec> fields)
    : FieldPanel(work, std::make_shared<PlanSource>(work), std::move(fields)), work_(work) {
    for (const ParameterEntry& age : AssumedAges(work.Document.Open())) {
        Assumed[age.EntryIndex] = age.Text;
    }
}

Answers ParameterPanel::Entered() const {
    return [this](int line, int entryIndex) {
        return Has(line, entryIndex) ? Text(line, entryIndex)
                                     : ReadParameter(work_.Document.Open(), line, entryIndex);
    };
}

bool ParameterPanel::StoreAll() {
    const auto refusal = PlanSource(work_).Store(Entries());
    if (!refusal) return true;
    work_.Station.Planner().Show(refusal->Problem, "Input Error", Icon::Warning);
    Focus(refusal->Number, refusal->Index);
    return false;
}

ParameterForm::ParameterForm(Workplace& work, std::string_view caption,
                             std::vector<FieldSpec> fields)
    : ParameterForm(work, caption, new ParameterPanel(work, fields)) {
    for (const FieldSpec& field : fields) {
        if (IsAboutHousehold() || !BelongsToHousehold(field.Number, field.Number)) continue;
        panel_->ShowField(field.Number, field.Index, false);
    }
    const auto isEssential = [](const FieldSpec& field) { return field.Caption.ends_with('*'); };
    if (std::ranges::none_of(fields, isEssential)) return;
    QLabel* legend = MakeLabel("* Essential data");
    legend->setToolTip(
        "The lines marked with an asterisk identify data that is essential and should be entered");
    layout_->addWidget(legend);
}

ParameterForm::ParameterForm(Workplace& work, std::string_view caption, ParameterPanel* panel,
                             std::string_view confirm)
    : FieldForm(work, caption, std::make_shared<PlanSource>(work), confirm),
      panel_(panel),
      layout_(AddPage("", panel)) {
    work.Station.Log.WriteLog("Opening " + std::string(caption));
}

bool ParameterForm::IsAboutHousehold() const {
    return work_.Document.Open().CurrentProfile == Profile::CommonData;
}

}  // namespace zintra
