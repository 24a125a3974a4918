// The fields of Printer Options: what they show of a printer configuration, and what becomes of the
// planner's entries.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/tables/window_help.h"
#include "dialogs/settings/printer_draft.h"
#include "platform/ui/field_form.h"

namespace zintra {

inline constexpr const char* PrinterWindow = "Printer Options";

// FieldSpec::Number is that of the field's help text.
namespace PrinterField {
inline constexpr int Part = 0;  // of a report, whose font is shown
inline constexpr int FontName = 2;
inline constexpr int FontSize = 3;
inline constexpr int Bold = 4;
inline constexpr int Italic = 5;
inline constexpr int Underline = 8;
inline constexpr int Measure = 10;  // FieldSpec::Index tells which one
inline constexpr int LinesLandscape = 15;
inline constexpr int Orientation = 20;
}  // namespace PrinterField

class PrinterSource : public FieldSource {
  public:
    explicit PrinterSource(Station& station);

    PrinterDraft Draft;
    int Part = 0;
    const WindowHelp Help;

    std::string Read(const FieldSpec& field) const override;
    void Take(const std::vector<FieldEntry>& entries);  // into the draft
    std::optional<Refusal> Store(const std::vector<FieldEntry>& changes) override;
    FieldHelp Explain(const FieldSpec& field, const std::string& text) const override;

    // What there is to choose from; entries are places in these lists.
    const std::vector<std::string>& FontNames() const { return fontNames_; }
    const std::vector<std::string>& FontSizes() const { return fontSizes_; }

  private:
    int PlaceOfFont(const std::string& name) const;  // -1: not to choose from
    void Take(const FieldEntry& entry);

    std::vector<std::string> fontNames_;
    std::vector<std::string> fontSizes_;
};

std::vector<FieldSpec> FontFields(const PrinterSource& source);
std::vector<FieldSpec> PageFields();
std::vector<FieldSpec> OrientationFields();

// The first of the page fields' entries that can't be printed with.
std::optional<FieldSource::Refusal> FindProblemOfPage(const std::vector<FieldEntry>& entries);

// The one that the computer prints on unless told otherwise; empty without any.
std::string PresentPrinter();

}  // namespace zintra
