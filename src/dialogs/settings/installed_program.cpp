#include "dialogs/settings/installed_program.h"

#include <QStandardPaths>

#include "platform/ini_file.h"
#include "reports/scripts/word_processors.h"

namespace zintra {
namespace {

// LibreOffice has a file that says so beside the program.
std::string ProductOf(const Files& disk, const Path& program) {
    std::error_code ignored;
    const Path folder = std::filesystem::canonical(program, ignored).parent_path();
    const IniFile about(disk.TryRead(folder / "bootstraprc").value_or(""));
    return about.Text("Bootstrap", "ProductKey", program.filename().string());
}

}  // namespace

InstalledProgram FindWordProcessor(const Files& disk, const Path& folder, const Path& command) {
    const auto found = [&](const Path& program) {
        return InstalledProgram{program, ProductOf(disk, program),
                                IsOfficeWithoutWriter(disk, program)};
    };
    if (!folder.empty()) {
        const bool exists = !command.empty() && disk.FileExists(folder / command);
        return exists ? found(folder / command) : InstalledProgram();
    }
    const std::vector<Path> names =
        command.empty() ? std::vector<Path>{"soffice", "libreoffice"} : std::vector{command};
    for (const Path& name : names) {
        const QString program =
            QStandardPaths::findExecutable(QString::fromStdString(name.string()));
        if (!program.isEmpty()) return found(program.toStdString());
    }
    return {};
}

}  // namespace zintra
