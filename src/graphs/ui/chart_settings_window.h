// What all windows that change chart settings share: they work on a copy, a preview follows every
// change, and only Save and Apply write the file, once.
#pragma once

#include <QTimer>
#include <memory>
#include <string>
#include <vector>

#include "core/tables/window_help.h"
#include "graphs/chart_settings.h"
#include "platform/ui/chart_view.h"
#include "platform/ui/field_form.h"

namespace zintra {

// Fields of a page have the numbers from `PageFields` times its place on.
inline constexpr int PageFields = 100;

class ChartSettingsSource : public FieldSource {
  public:
    ChartSettingsSource(Workplace& work, std::string_view helpName);

    ChartSettings Settings;  // with all that the planner has changed

    // Everything is in the settings already.
    std::optional<Refusal> Store(const std::vector<FieldEntry>&) override { return std::nullopt; }
    FieldHelp Explain(const FieldSpec& field, const std::string& text) const override;

  private:
    const WindowHelp help_;
};

class ChartSettingsWindow : public FieldForm {
  protected:
    // `name` is what the tool tips call the charts, `sections` what is saved.
    ChartSettingsWindow(Workplace& work, std::string_view caption, const std::string& name,
                        std::shared_ptr<ChartSettingsSource> source,
                        std::vector<std::string> sections);

    void AddTab(std::string_view caption, FieldPanel* fields);

    // The planner changed something, or looks at something else: the preview is drawn anew, once
    // for all changes that come together.
    void DrawSoon() { drawing_.start(); }
    virtual Chart DrawPreview() = 0;
    virtual void ShowSettings() = 0;  // in the fields

    bool Check() override;
    bool MayClose() override;

    ChartPainter Painter;
    ChartView* const Preview;

  private:
    bool HasChanged() const;
    bool Save();
    bool Ask(const char* question);
    void Apply();
    void RestoreShipped();

    std::shared_ptr<ChartSettingsSource> source_;
    const std::vector<std::string> sections_;
    ChartSettings saved_;
    QTimer drawing_;
};

}  // namespace zintra
