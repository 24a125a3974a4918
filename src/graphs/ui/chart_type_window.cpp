/*
 * Lets the planner edit the settings of one chart type in five tabs. A field's number, its tab
 * times PageFields plus its place, links the panels with the descriptions in the source. Read
 * turns settings into field texts; an edit goes back through TakeChanges, which gathers the
 * differences of all panels, has the source apply them to shown_, and then updates the offered
 * fields and the preview. After the defaults are restored, ShowSettings fills the fields again and
 * makes that state the new starting point.
 */
#include "graphs/ui/chart_type_window.h"

#include <algorithm>

#include "core/station/station.h"
#include "graphs/chart_previews.h"
#include "graphs/ui/chart_editors.h"
#include "graphs/ui/chart_settings_window.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

using Kind = ChartField::Kind;

// What may have been pasted with a text.
std::string WithoutControls(std::string text) {
    // The test for zero or more is needed where char is signed: the bytes of letters beyond ASCII
    // are negative there and would be blanked as well. A tab or a line break becomes a blank.
    std::ranges::replace_if(
        text, [](char c) { return c >= 0 && c < ' '; }, ' ');
    return text;
}

class ChartTypeSource : public ChartSettingsSource {
  public:
    ChartTypeSource(Workplace& work, const ChartForm& form)
        : ChartSettingsSource(work, form.Name),
          section_(form.Section),
          tabs_(TabsOf(form)),
          shown_(Settings) {}

    const std::vector<ChartTab>& Tabs() const { return tabs_; }
    // 203 is place 3 of tab 2, the legend's frame style. A number beyond the tabs or fields
    // throws.
    const ChartField& FieldOf(int number) const {
        return tabs_.at(static_cast<std::size_t>(number / PageFields))
            .Fields.at(static_cast<std::size_t>(number % PageFields));
    }

    std::string Read(const FieldSpec& spec) const override {
        const ChartField& field = FieldOf(spec.Number);
        const std::string& key = field.Keys.front();
        switch (field.Shown) {
            case Kind::Switch:
                return Settings.IsOn(section_, key) ? "1" : "0";
            case Kind::Number:
                return DecimalText(Settings.Number(section_, key));
            case Kind::List:
                // The field counts its choices from 0: a line style stored as 1, with a lowest of
                // 1, gives 0. Take adds the lowest value again.
                return DecimalText(Settings.Number(section_, key) - field.Lowest);
            case Kind::Color:
                return std::to_string(DialogColorOf(Settings.Color(section_, key)));
            default:
                std::string text;
                for (const std::string& each : field.Keys) {
                    // A tab goes before each value but the first, even if the value is empty, so
                    // that places still match the keys.
                    if (each != key) text += TabChar;
                    text += Settings.Text(section_, each);
                }
                return text;
        }
    }

    // An area shows its picture only when it is filled with one. Around the graph and the chart
    // there is a frame only with a fill.
    bool IsUsed(const ChartField& field) const {
        const std::string& key = field.Keys.front();
        const std::size_t frame = key.find("Frame");
        // GrFrameStyle and GrPicture both give Gr. Keys with neither word stay whole, since substr
        // takes npos as the full length: LFont asks for LFontColorStyle, and where the settings
        // have no such key the field is in use.
        const std::string area = key.substr(0, std::min(frame, key.find("Picture")));
        if (!Settings.Has(section_, area + "ColorStyle")) return true;
        const double style = Settings.Number(section_, area + "ColorStyle");
        if (frame != key.npos) return style != 0 || (area != "Gr" && area != "Ch");
        return style == 1 && Settings.Number(section_, area + "ColorChanges") == 2;
    }

    // The fields show what the settings hold: changes count from here.
    void BeginAgain() { shown_ = Settings; }

    // All that differs in the fields from what they showed first.
    void Take(const std::vector<FieldEntry>& changes) {
        // Changes are counted from shown_, not from the last edit. Starting there also undoes the
        // change of a field that went back to its first value, and leaves untouched settings with
        // their exact text.
        Settings = shown_;
        for (const FieldEntry& change : changes) Take(FieldOf(change.Number), change.Text);
    }

  private:
    void Take(const ChartField& field, const std::string& text) {
        const std::string& key = field.Keys.front();
        switch (field.Shown) {
            case Kind::Switch:
                return Settings.SetOn(section_, key, text == "1");
            case Kind::Number:
            case Kind::List:
                return Settings.SetNumber(
                    section_, key,
                    LeadingNumber(text) + (field.Shown == Kind::List ? field.Lowest : 0));
            case Kind::Color:
                return Settings.SetColor(section_, key, ChartColorOf(LeadingWhole(text)));
            case Kind::Text:
                // Controls are replaced only in plain texts. Those of fonts, fills and pictures
                // need their tabs for the split below.
                return Settings.SetText(section_, key, WithoutControls(text));
            default:
                const std::vector<std::string> values = Split(text, TabChar);
                // Values beyond the keys are dropped, and keys without a value keep what they had.
                for (std::size_t i = 0; i < std::min(values.size(), field.Keys.size()); ++i) {
                    Settings.SetText(section_, field.Keys[i], values[i]);
                }
        }
    }

    const std::string section_;
    const std::vector<ChartTab> tabs_;
    // The settings as of the last filling of the fields. Saving doesn't renew it: changes are
    // still counted from that state.
    ChartSettings shown_;
};

class ChartTypeWindow : public ChartSettingsWindow {
  public:
    ChartTypeWindow(Workplace& work, const ChartForm& form,
                    const std::shared_ptr<ChartTypeSource>& source)
        : ChartSettingsWindow(work, form.Caption,
                              form.NameInTips.empty() ? form.Section : form.NameInTips, source,
                              {form.Section}),
          form_(form),
          source_(source),
          previews_(work.Station.Disk) {
        for (const ChartTab& tab : source->Tabs()) {
            // SpecsOf takes the tab's number from the panels made so far, so the panel may join
            // the list only afterwards.
            auto* panel = new FieldPanel(work, source, SpecsOf(tab));
            panel->OnEdit = [this] { TakeChanges(); };
            panels_.push_back(panel);
            AddTab(tab.Caption, panel);
        }
        OfferFields();
    }

  protected:
    // What the field at hand does is in sight, even where a chart seldom has it.
    Chart DrawPreview() override {
        const FieldPanel* panel = panels_.at(static_cast<std::size_t>(ShownPage()));
        // Asked counts from 1: the third field of tab 1 gives 1 * 100 + 3 - 1 = 102.
        const ChartField& field = source_->FieldOf(ShownPage() * PageFields + panel->Asked() - 1);
        Chart chart = previews_.Draw(form_.Number, form_.Section, source_->Settings,
                                     previews_.Formats().Find(field.SeenIn, field.SeenInNumber));
        for (ChartSeries& series : chart.Series) {
            if (field.IsAboutLabels() && series.Labels == LabelPlace::None) {
                series.Labels = LabelPlace::Above;
            }
        }
        return chart;
    }

    void ShowSettings() override {
        // Edits reported while the fields are being filled are ignored, as they would mix old and
        // new values. BeginAgain has to come before the next edit, or Take would start from the
        // old settings and lose the restored ones.
        filling_ = true;
        for (FieldPanel* panel : panels_) panel->ReadAgain();
        filling_ = false;
        source_->BeginAgain();
        OfferFields();
    }

  private:
    std::vector<FieldSpec> SpecsOf(const ChartTab& tab) {
        std::vector<FieldSpec> specs;
        const int first = static_cast<int>(panels_.size()) * PageFields;
        for (const ChartField& field : tab.Fields) {
            specs.push_back(SpecOf(field, first + static_cast<int>(specs.size())));
        }
        return specs;
    }

    FieldSpec SpecOf(const ChartField& field, int number) {
        FieldSpec spec{field.Caption, "", number};
        spec.Lowest = field.Lowest;
        spec.Highest = field.Highest;
        spec.Decimals = field.Decimals;
        // Ratios up to 1 step by 0.1; a shadow offset up to 10 steps by 1, though it has a
        // decimal.
        spec.Step = field.Highest <= 1 ? 0.1 : 1;
        spec.Choices = field.Choices;
        spec.Heading = field.Heading;
        spec.Shown = field.Shown == Kind::Switch   ? FieldSpec::Kind::Check
                     : field.Shown == Kind::Number ? FieldSpec::Kind::Stepped
                     : field.Shown == Kind::List   ? FieldSpec::Kind::Choice
                     : field.Shown == Kind::Color  ? FieldSpec::Kind::Color
                     : field.Shown == Kind::Text   ? FieldSpec::Kind::Text
                                                   : FieldSpec::Kind::Own;
        // The field is kept by reference. It lives in the source's tabs, which are const, and the
        // window shares the source.
        spec.MakeOwn = [this, &field](std::function<void()> onEdit) {
            if (field.Shown == Kind::Font) return MakeFontEditor(work_, field.Caption, onEdit);
            if (field.Shown == Kind::Fill) return MakeFillEditor(field.Caption, onEdit);
            return MakePictureEditor({work_, Painter}, field.Caption,
                                     static_cast<int>(field.Keys.size()), onEdit);
        };
        return spec;
    }

    void TakeChanges() {
        if (filling_) return;
        // All panels are asked, not just the edited one: Take begins at shown_, so a panel left
        // out would lose its edits.
        std::vector<FieldEntry> changes;
        for (const FieldPanel* panel : panels_) {
            for (FieldEntry& change : panel->Changes()) changes.push_back(std::move(change));
        }
        source_->Take(changes);
        OfferFields();
        DrawSoon();
    }

    void OfferFields() {
        int first = 0;
        for (FieldPanel* panel : panels_) {
            for (int field = first; field < first + panel->Count(); ++field) {
                panel->ShowField(field, 0, source_->IsUsed(source_->FieldOf(field)));
            }
            first += PageFields;
        }
    }

    // Must outlive the window; the forms from ChartForms last as long as the program.
    const ChartForm& form_;
    std::shared_ptr<ChartTypeSource> source_;
    ChartPreviews previews_;
    std::vector<FieldPanel*> panels_;
    bool filling_ = false;  // by the program, not by the planner
};

}  // namespace

void ConfigureChartType(Workplace& work, const ChartForm& form) {
    // A new source reads the settings each time, so edits that weren't saved don't come back when
    // the window is opened again.
    ChartTypeWindow(work, form, std::make_shared<ChartTypeSource>(work, form)).ShowModal();
}

}  // namespace zintra
