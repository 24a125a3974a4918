#include "dialogs/settings/printer_fields.h"

#include <QFontDatabase>
#include <QPrinterInfo>
#include <algorithm>
#include <set>

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

namespace Measure {
constexpr int Lines = 0;
constexpr int Characters = 1;
constexpr int FirstMargin = 2;  // top, bottom, left, right
}  // namespace Measure

PrinterFont& FontOf(PrinterDefinition& definition, int part) {
    return definition.Fonts.at(static_cast<std::size_t>(part));
}

// What a field for a whole number holds; nullptr for the others.
int* NumberOf(PrinterDefinition& definition, int part, int field, int index) {
    switch (field) {
        case PrinterField::Bold:
            return &FontOf(definition, part).Bold;
        case PrinterField::Italic:
            return &FontOf(definition, part).Italic;
        case PrinterField::Underline:
            return &FontOf(definition, part).Underline;
        case PrinterField::LinesLandscape:
            return &definition.LinesLandscape;
        case PrinterField::Measure:
            if (index == Measure::Lines) return &definition.LinesPerPage;
            return index == Measure::Characters ? &definition.CharsPerLine : nullptr;
        default:
            return nullptr;
    }
}

double& MarginOf(PrinterDefinition& definition, int index) {
    double* const margins[] = {&definition.TopMargin, &definition.BottomMargin,
                               &definition.LeftMargin, &definition.RightMargin};
    return *margins[index - Measure::FirstMargin];
}

}  // namespace

std::string PresentPrinter() {
    return Typed(QPrinterInfo::defaultPrinterName()).value_or("");
}

// --- Where the fields come from and go to -------------------------------------------------------

PrinterSource::PrinterSource(Station& station) : Draft(station), Help(station.Disk, PrinterWindow) {
    for (const QString& family : QFontDatabase::families()) {
        if (const auto name = Typed(family)) fontNames_.push_back(*name);
    }
    std::set<int> sizes{6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 36};
    // A font that this computer doesn't have stays what it is.
    for (const PrinterDefinition& definition : Draft.Configs()) {
        for (const PrinterFont& font : definition.Fonts) {
            if (PlaceOfFont(font.Name) < 0) fontNames_.push_back(font.Name);
            sizes.insert(font.Size);
        }
    }
    std::ranges::sort(fontNames_, {}, [](const std::string& name) { return LowerCase(name); });
    for (const int size : sizes) fontSizes_.push_back(std::to_string(size));
}

int PrinterSource::PlaceOfFont(const std::string& name) const {
    const auto place = std::ranges::find_if(
        fontNames_, [&](const std::string& known) { return SameText(known, name); });
    return place == fontNames_.end() ? -1 : static_cast<int>(place - fontNames_.begin());
}

std::string PrinterSource::Read(const FieldSpec& field) const {
    PrinterDefinition current = Draft.Current();
    const PrinterFont& font = FontOf(current, Part);
    if (const int* number = NumberOf(current, Part, field.Number, field.Index)) {
        return std::to_string(*number);
    }
    switch (field.Number) {
        case PrinterField::Part:
            return std::to_string(Part);
        case PrinterField::FontName:
            return std::to_string(PlaceOfFont(font.Name));
        case PrinterField::FontSize:
            return std::to_string(std::ranges::find(fontSizes_, std::to_string(font.Size)) -
                                  fontSizes_.begin());
        case PrinterField::Orientation:
            return current.Orientation == 0 ? "1" : "0";
        default:
            return DecimalText(MarginOf(current, field.Index));
    }
}

void PrinterSource::Take(const std::vector<FieldEntry>& entries) {
    for (const FieldEntry& entry : entries) Take(entry);
}

void PrinterSource::Take(const FieldEntry& entry) {
    PrinterDefinition& current = Draft.Current();
    PrinterFont& font = FontOf(current, Part);
    const double value = LeadingNumber(entry.Text);
    const int whole = LeadingWhole(entry.Text);
    if (int* number = NumberOf(current, Part, entry.Number, entry.Index)) {
        *number = whole;
        return;
    }
    switch (entry.Number) {
        case PrinterField::Part:
            return;
        case PrinterField::FontName:
            if (PlaceOfFont(font.Name) == whole) return;  // in other letter case, perhaps
            font.Name = fontNames_.at(static_cast<std::size_t>(whole));
            return;
        case PrinterField::FontSize:
            font.Size = LeadingWhole(fontSizes_.at(static_cast<std::size_t>(whole)));
            return;
        case PrinterField::Orientation:
            current.Orientation = whole == 1 ? 0 : -1;
            return;
        default:
            MarginOf(current, entry.Index) = value;
    }
}

std::optional<FieldSource::Refusal> PrinterSource::Store(const std::vector<FieldEntry>& changes) {
    Take(changes);
    try {
        Draft.Save(PresentPrinter());
    } catch (const RuntimeError& error) {
        return Refusal{PrinterField::Part, 0,
                       "The printer configurations are not saved." + CrLf + error.what()};
    }
    return std::nullopt;
}

FieldHelp PrinterSource::Explain(const FieldSpec& field, const std::string& text) const {
    std::string choice;
    if (field.Number == PrinterField::Part) choice = text;
    if (field.Number == PrinterField::Measure) choice = std::to_string(field.Index);
    const WindowHelp::Page page = Help.Find(field.Number, choice);
    return {"", page.Title, page.Text};
}

// --- The fields ---------------------------------------------------------------------------------

std::vector<FieldSpec> FontFields(const PrinterSource& source) {
    FieldSpec part{"", "", PrinterField::Part, 0, FieldSpec::Kind::Options};
    part.Choices = {"Standard", "Report Title", "Company/Client", "Heading", "Footnote"};
    part.Heading = "Font Configuration";
    const auto style = [](const char* caption, int number) {
        return FieldSpec{caption, "", number, 0, FieldSpec::Kind::Check};
    };
    return {part,
            {"Font Name:", "", PrinterField::FontName, 0, FieldSpec::Kind::Choice, 0,
             source.FontNames()},
            {"Font Size:", "", PrinterField::FontSize, 0, FieldSpec::Kind::Choice, 0,
             source.FontSizes()},
            style("Bold", PrinterField::Bold),
            style("Italic", PrinterField::Italic),
            style("Underline", PrinterField::Underline)};
}

std::vector<FieldSpec> PageFields() {
    const auto number = [](const char* caption, int field, int index, double lowest,
                           double highest) {
        FieldSpec spec{caption, "", field, index, FieldSpec::Kind::Number};
        spec.Lowest = lowest;
        spec.Highest = highest;
        return spec;
    };
    // Reports don't go below 30 lines and characters.
    std::vector<FieldSpec> fields{
        number("Number of Lines per Page- Portrait", PrinterField::Measure, Measure::Lines, 30, 99),
        number("Number of Lines per Page-Landscape", PrinterField::LinesLandscape, 0, 30, 99),
        number("Number of Chars per Line", PrinterField::Measure, Measure::Characters, 30, 1250)};
    int index = Measure::FirstMargin;
    for (const char* caption : {"TOP Margin (inch)", "BOTTOM Margin (inch)", "LEFT Margin  (inch)",
                                "RIGHT Margin (inch)"}) {
        fields.push_back(number(caption, PrinterField::Measure, index++, 0, 9.99));
        fields.back().Decimals = 2;
    }
    return fields;
}

std::vector<FieldSpec> OrientationFields() {
    return {{"Default Page Print Orientation",
             "",
             PrinterField::Orientation,
             0,
             FieldSpec::Kind::Options,
             0,
             {"Portrait", "Landscape"}}};
}

namespace {

// On the narrowest paper, upright or on its side.
std::optional<FieldSource::Refusal> FindMissingRoom(const PrinterDefinition& entered) {
    constexpr double kShortSide = 8.27;  // inches
    constexpr double kLeast = 2;
    const auto refuse = [](int index, const std::string& margins) {
        return FieldSource::Refusal{
            PrinterField::Measure, index,
            "The " + margins +
                " margins leave no room for the report. Please choose smaller ones."};
    };
    if (kShortSide - entered.TopMargin - entered.BottomMargin < kLeast) {
        return refuse(Measure::FirstMargin, "top and bottom");
    }
    if (kShortSide - entered.LeftMargin - entered.RightMargin < kLeast) {
        return refuse(Measure::FirstMargin + 2, "left and right");
    }
    return std::nullopt;
}

}  // namespace

std::optional<FieldSource::Refusal> FindProblemOfPage(const std::vector<FieldEntry>& entries) {
    PrinterDefinition entered;
    for (const FieldEntry& entry : entries) {
        if (Trim(entry.Text).empty()) {
            const std::vector<FieldSpec> fields = PageFields();
            const auto field = std::ranges::find_if(fields, [&](const FieldSpec& candidate) {
                return candidate.Number == entry.Number && candidate.Index == entry.Index;
            });
            return FieldSource::Refusal{entry.Number, entry.Index,
                                        field->Caption + ": please enter a number."};
        }
        if (entry.Number == PrinterField::Measure && entry.Index >= Measure::FirstMargin) {
            MarginOf(entered, entry.Index) = LeadingNumber(entry.Text);
        }
    }
    return FindMissingRoom(entered);
}

}  // namespace zintra
