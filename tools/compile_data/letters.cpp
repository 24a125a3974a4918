// The letters to the client with their scripts, and the table of the values that they can name.
#include "platform/text.h"
#include "reports/scripts/letter_fields.h"
#include "reports/scripts/report_script.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {
namespace {

// Editors of every kind open them.
std::string ProgramText(const std::filesystem::path& file) {
    const std::optional<std::string> text = TextFromUtf8(ReadFile(file));
    if (!text) throw SourceError(file.string() + ": has characters that letters can't print");
    return Replace(*text, "\n", CrLf);
}

}  // namespace

void CompileLetters(const Folders& folders) {
    const std::filesystem::path letters = folders.Sources / "letters";
    const std::string table = ReadFile(letters / "fields.tsv");
    std::string names;
    try {
        for (const LetterField& field : ReadLetterFields(table)) {
            names += (names.empty() ? "" : ",") + field.Name;
        }
    } catch (const RuntimeError& error) {
        throw SourceError("letters/fields.tsv: " + std::string(error.what()));
    }
    std::filesystem::create_directories(folders.Program / "Letters");
    WriteFile(folders.Program / "Letters" / "fields.tsv", table);
    WriteFile(folders.Program / "KTHDR01.X01", names + CrLf);

    for (const auto& entry : std::filesystem::directory_iterator(letters / "texts")) {
        const std::string name = entry.path().filename().string();
        const std::string text = ProgramText(entry.path());
        if (name.ends_with(".RSP")) {
            const auto mistakes = ReportScript(name, text).Mistakes();
            if (!mistakes.empty()) throw SourceError("letters: " + DescribeMistakes(mistakes));
        }
        WriteFile(folders.Program / name, text);
    }
}

}  // namespace zintra::data
