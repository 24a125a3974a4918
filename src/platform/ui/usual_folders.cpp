#include "platform/ui/usual_folders.h"

#include <QStandardPaths>
#include <algorithm>

#include "core/station.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr const char* Key = "Software\\Dernholt Systems\\Quorvel Zintra\\Folders";

const char* NameOf(FilesOf kind) {
    return kind == FilesOf::Plans ? "Plans" : "Reports";
}

// The folder of the setup, beside which a folder was remembered. Once the planner sets up another
// one, that one counts.
std::string BesideName(FilesOf kind) {
    return std::string(NameOf(kind)) + " beside";
}

const Path& SetUpFolder(const Station& station, FilesOf kind) {
    return kind == FilesOf::Plans ? station.Disk.PlanDirectory : station.Disk.LinkDirectory;
}

bool IsPlannersOwn(const Station& station, FilesOf kind) {
    const Files& disk = station.Disk;
    return kind == FilesOf::Plans && disk.PlanDirectory != disk.WorkDirectory / "Plans";
}

}  // namespace

Path UsualFolder(Station& station, FilesOf kind) {
    const Path& setUp = SetUpFolder(station, kind);
    const auto read = [&](const std::string& name) {
        return station.Settings.Text("HKCU", Key, name);
    };
    const Path last = read(NameOf(kind));
    if (!last.empty() && read(BesideName(kind)) == setUp.string() &&
        station.Disk.DirectoryExists(last)) {
        return last;
    }
    if (IsPlannersOwn(station, kind)) return setUp;
    const Path documents =
        QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation).toStdString();
    return !documents.empty() && station.Disk.DirectoryExists(documents) ? documents : setUp;
}

void RememberFolder(Station& station, FilesOf kind, const Path& file) {
    const Path folder = file.parent_path();
    const bool isShipped = folder.string().starts_with(station.Disk.ProgramDirectory.string());
    if (folder.empty() || isShipped || folder == UsualFolder(station, kind)) return;
    station.Settings.WriteTexts(
        "HKCU", Key,
        {{NameOf(kind), folder.string()}, {BesideName(kind), SetUpFolder(station, kind).string()}});
}

Path FileNamed(const Path& folder, std::string_view name, const char* ending) {
    constexpr std::string_view kRefused = "/\\:*?\"<>|";
    std::string plain(Trim(name));
    std::erase_if(plain, [&](char c) { return kRefused.find(c) != kRefused.npos; });
    plain.erase(0, plain.find_first_not_of(". "));
    return plain.empty() ? folder : folder / (Utf8FromText(plain) + ending);
}

}  // namespace zintra
