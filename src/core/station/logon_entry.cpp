#include "core/station/logon_entry.h"

#include <cstdlib>

#include "platform/error.h"

namespace zintra {
namespace {

// As desktops read a command: in quotes, in which some characters need a backslash, and that one
// another; a percent sign would begin a code.
std::string Quoted(const std::string& program) {
    std::string quoted = "\"";
    for (const char c : program) {
        if (c == '\n' || c == '\r') {
            throw RuntimeError(ErrorNumber::BadFileName,
                               "The folder of the program has a line break in its name.");
        }
        if (c == '\\') {
            quoted += "\\\\\\";
        } else if (c == '"' || c == '`' || c == '$') {
            quoted += "\\\\";
        } else if (c == '%') {
            quoted += '%';
        }
        quoted += c;
    }
    return quoted + '"';
}

}  // namespace

Path LogOnEntryFile() {
    const char* settings = std::getenv("XDG_CONFIG_HOME");
    const char* home = std::getenv("HOME");
    const Path folder = settings != nullptr && *settings == '/'
                            ? Path(settings)
                            : Path(home == nullptr ? "." : home) / ".config";
    return folder / "autostart" / "qvupdater.desktop";
}

bool HasLogOnEntry() {
    std::error_code ignored;
    return std::filesystem::exists(LogOnEntryFile(), ignored);
}

void AddLogOnEntry(Files& disk, const Path& program) {
    const Path file = LogOnEntryFile();
    disk.CreateDirectoryPath(file.parent_path());
    disk.ReplaceQuietly(file,
                        "[Desktop Entry]\n"
                        "Type=Application\n"
                        "Name=Quorvel Auto Updater\n"
                        "Comment=Looks for new tax tables\n"
                        "Exec=" +
                            Quoted(program.string()) + "\n");
}

void RemoveLogOnEntry(Files& disk) {
    disk.Delete(LogOnEntryFile());
}

}  // namespace zintra
