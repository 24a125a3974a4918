#include "core/station/printer_definition.h"

#include "platform/error.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

PrinterFont ReadFont(ItemReader& items) {
    PrinterFont font;
    font.Name = items.Item();
    font.Size = items.WholeNumber();
    font.Bold = items.WholeNumber();
    font.Italic = items.WholeNumber();
    font.Underline = items.WholeNumber();
    return font;
}

PrinterDefinition ReadDefinition(ItemReader& items) {
    PrinterDefinition definition;
    definition.Name = items.Item();
    definition.LinesPerPage = items.WholeNumber();
    definition.LinesLandscape = items.WholeNumber();
    definition.CharsPerLine = items.WholeNumber();
    definition.TopMargin = items.Number();
    definition.BottomMargin = items.Number();
    definition.LeftMargin = items.Number();
    definition.RightMargin = items.Number();
    definition.DeviceName = items.Item();
    definition.Port = items.Item();
    definition.Orientation = items.WholeNumber();
    for (PrinterFont& font : definition.Fonts) font = ReadFont(items);
    // A part that was never given a font is printed in the standard one.
    const auto isSet = [](const PrinterFont& font) { return !font.Name.empty() && font.Size > 0; };
    if (!isSet(definition.Fonts.front())) definition.Fonts.front() = {};
    for (PrinterFont& font : definition.Fonts) {
        if (!isSet(font)) font = definition.Fonts.front();
    }
    return definition;
}

// Also shows that an item is missing or one too many.
std::string DamageOf(const PrinterDefinition& definition) {
    if (definition.LinesPerPage < 1) return "no lines per page";
    for (const double margin : {definition.TopMargin, definition.BottomMargin,
                                definition.LeftMargin, definition.RightMargin}) {
        if (margin < 0 || margin >= 10) return "an impossible margin";
    }
    return "";
}

// Of a configuration that there isn't, the first one takes the place.
std::size_t PlaceOf(int position, std::size_t count) {
    const bool known = position >= 1 && position <= static_cast<int>(count);
    return known ? static_cast<std::size_t>(position - 1) : 0;
}

}  // namespace

std::vector<PrinterDefinition> ReadPrinterDefinitions(std::string_view content) {
    ItemReader items(content);
    const int count = items.WholeNumber();
    std::vector<PrinterDefinition> definitions;
    for (int i = 0; i < count && !items.AtEnd(); ++i) {
        definitions.push_back(ReadDefinition(items));
        const std::string damage = DamageOf(definitions.back());
        if (damage.empty()) continue;
        throw RuntimeError(
            ErrorNumber::BadFileContent,
            "The printer configuration \"" + definitions.back().Name + "\" has " + damage);
    }
    if (definitions.empty()) {
        throw RuntimeError(ErrorNumber::BadFileContent, "There is no printer configuration");
    }
    return definitions;
}

std::string WritePrinterDefinitions(const std::vector<PrinterDefinition>& definitions) {
    ItemWriter items;
    items.Number(static_cast<double>(definitions.size())).EndLine();
    for (const PrinterDefinition& definition : definitions) {
        items.Text(definition.Name).EndLine();
        for (const double number :
             {static_cast<double>(definition.LinesPerPage),
              static_cast<double>(definition.LinesLandscape),
              static_cast<double>(definition.CharsPerLine), definition.TopMargin,
              definition.BottomMargin, definition.LeftMargin, definition.RightMargin}) {
            items.Number(number).EndLine();
        }
        items.Text(definition.DeviceName).EndLine();
        items.Text(definition.Port).EndLine();
        items.Number(definition.Orientation).EndLine();
        for (const PrinterFont& font : definition.Fonts) {
            items.Text(font.Name).Number(font.Size).Number(font.Bold);
            items.Number(font.Italic).Number(font.Underline).EndLine();
        }
    }
    return items.Content();
}

std::vector<PrinterDefinition> LoadPrinterDefinitions(StationFiles& copies) {
    return copies.Read(PrinterFile, ReadPrinterDefinitions);
}

PrinterDefinition LoadPrinterConfig(StationFiles& copies, Messages& planner, int position) {
    const auto definitions = LoadPrinterDefinitions(copies);
    if (definitions.empty()) {
        planner.Show(
            "Printer configuration file could not be found. Run 'Print Setup' to recreate the "
            "file.",
            "Quorvel", Icon::Warning);
        return {};
    }
    return definitions[PlaceOf(position, definitions.size())];
}

void KeepPrinterConfig(StationFiles& copies, Files& files, int position,
                       const PrinterDefinition& definition) {
    auto definitions = LoadPrinterDefinitions(copies);
    if (definitions.empty()) definitions.emplace_back();
    definitions[PlaceOf(position, definitions.size())] = definition;
    files.ReplaceQuietly(copies.PathOf(PrinterFile), WritePrinterDefinitions(definitions));
}

}  // namespace zintra
