#include "core/station/printer_definition.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace zintra {
namespace {

TEST(PrinterDefinitions, AreReadWhateverTheCountAndTheLinesSay) {
    PrinterDefinition draft;
    draft.Name = "Draft";
    draft.Orientation = 0;
    const std::vector<PrinterDefinition> printers{PrinterDefinition(), draft};
    const std::string whole = WritePrinterDefinitions(printers);
    ASSERT_TRUE(whole.starts_with("2\r\n"));
    const std::string records = whole.substr(3);

    EXPECT_EQ(ReadPrinterDefinitions("2\r\n" + Replace(records, "\r\n", ",")), printers);
    EXPECT_EQ(ReadPrinterDefinitions("5\r\n" + records), printers);
    EXPECT_EQ(ReadPrinterDefinitions("1\r\n" + records),
              std::vector<PrinterDefinition>{PrinterDefinition()});
}

TEST(PrinterDefinitions, PrintPartsWithoutAFontInTheStandardOne) {
    PrinterDefinition printer;
    printer.Fonts = {PrinterFont{"Georgia", 11}, {"", 0}, {"", 0}, {"Arial", 9}, {"", 0}};
    const PrinterDefinition read = ReadPrinterDefinitions(WritePrinterDefinitions({printer}))[0];
    EXPECT_EQ(read.Fonts[1], printer.Fonts[0]);
    EXPECT_EQ(read.Fonts[3], printer.Fonts[3]);
}

}  // namespace
}  // namespace zintra
