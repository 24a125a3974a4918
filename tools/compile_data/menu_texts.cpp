// XPRTMNU.QVN: the texts that reports and letters take by their number.
#include "core/tables/menu_texts.h"

#include "tools/compile_data/source_table.h"

namespace zintra::data {

void CompileMenuTexts(const Folders& folders) {
    constexpr int kRecords = 500;
    const SourceTable source(folders.Sources / "reports" / "menu-texts.tsv");
    std::string file(kRecords * MenuTexts::RecordLength, ' ');
    for (const auto& row : source.Rows()) {
        const std::string text = row.Text("text");
        if (text.size() > MenuTexts::RecordLength) row.Refuse("the text is too long");
        const auto record = static_cast<std::size_t>(row.Whole("record", 1, kRecords));
        file.replace((record - 1) * MenuTexts::RecordLength, text.size(), text);
    }
    WriteFile(folders.Program / "XPRTMNU.QVN", file);
}

}  // namespace zintra::data
