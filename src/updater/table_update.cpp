#include "updater/table_update.h"

#include <algorithm>

#include "core/plan_document.h"
#include "core/station.h"
#include "core/version.h"
#include "engine/recalc.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "start_computation.h"
#include "updater/signature.h"

namespace zintra {
namespace {

constexpr long kLargestNews = 64L << 10;
constexpr long kLargestSet = 16L << 20;
constexpr std::string_view kNewsMark = "ZinQV news ";

[[noreturn]] void Refuse(const std::string& problem) {
    throw RuntimeError(ErrorNumber::BadFileContent, problem);
}

std::string_view TakeLine(std::string_view& text) {
    const std::size_t end = std::min(text.find('\n'), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return line;
}

std::vector<int> PartsOf(const std::string& version) {
    std::vector<int> parts;
    for (const std::string& part : Split(version, '.')) {
        parts.push_back(RoundToInt(std::min(LeadingNumber(part), 1e6)));
    }
    return parts;
}

// Whatever a computation has to tell about the tables speaks against them.
class Complaints : public Messages {
  public:
    std::string First;

    Answer Show(const std::string& text, const std::string&, Icon, Buttons buttons) override {
        if (First.empty()) First = text;
        return buttons == Buttons::Ok      ? Answer::Ok
               : buttons == Buttons::YesNo ? Answer::No
                                           : Answer::Cancel;
    }
};

// A work folder that goes when the trial is over.
class TrialFolder {
  public:
    explicit TrialFolder(const Path& path) : Name(path) { Remove(); }
    ~TrialFolder() { Remove(); }
    TrialFolder(const TrialFolder&) = delete;
    const Path Name;

  private:
    void Remove() const {
        std::error_code ignored;
        std::filesystem::remove_all(Name, ignored);
    }
};

}  // namespace

// --- What the server says -----------------------------------------------------------------------

UpdateNews UpdateNews::Read(std::string_view content) {
    const std::string_view first = TakeLine(content);
    if (!first.starts_with(kNewsMark)) Refuse("The update server's answer can't be understood.");
    UpdateNews news;
    news.ProgramVersion = Trim(first.substr(kNewsMark.size()));
    const std::string tables = std::string(TakeLine(content)) + '\n';
    try {
        news.Tables = ReadTableHeader(tables);
    } catch (const RuntimeError&) {
        news.TablesFit = false;
    }
    news.Text = content;
    return news;
}

std::string UpdateNews::Content() const {
    return std::string(kNewsMark) + ProgramVersion + '\n' + TableHeader(Tables) + Text;
}

std::string TableUpdate::GetSigned(std::string_view file, long largest) {
    return OpenSigned(download_(file, largest), ReadUpdateSettings(store_).ServerKey);
}

UpdateNews TableUpdate::Ask() {
    const UpdateSettings settings = ReadUpdateSettings(store_);
    if (settings.Server.empty()) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "No update server is set. Enter its address and key in Update Setup.");
    }
    if (settings.ServerKey.empty()) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "No key of the update server is set. Without it nobody can tell whether "
                           "tables come from where they should. Enter it in Update Setup.");
    }
    const UpdateNews news = UpdateNews::Read(GetSigned(UpdateNews::File, kLargestNews));
    NoteUpdateCheck(store_, Station::LocalTime());
    return news;
}

bool TableUpdate::IsNewerProgram(const UpdateNews& news) {
    return PartsOf(news.ProgramVersion) > PartsOf(ProgramVersion);
}

bool TableUpdate::HasNewerTables(const UpdateNews& news) const {
    return news.TablesFit && news.Tables > InUse();
}

// --- The sets -----------------------------------------------------------------------------------

// Programs choose when they start; this is what one would choose now.
TableIssue TableUpdate::InUse() const {
    QuietMessages nobody;
    return Files(disk_.ProgramDirectory, disk_.WorkDirectory, nobody).Tables();
}

void TableUpdate::Install(const UpdateNews& news) {
    const std::string name = TableFileName(news.Tables);
    const std::string packed = GetSigned(name, kLargestSet);
    const TableSet set = TableSet::Read(packed);
    if (set.Issue != news.Tables) Refuse("The update server sent tables of another year.");
    TryOut(set);
    disk_.CreateDirectoryPath(FolderOfSets());
    disk_.ReplaceQuietly(FolderOfSets() / name, packed);
    DropOldSets(ReadUpdateSettings(store_).KeepsSetBefore ? 2 : 1);
}

// A program starts with them, beside all others, and computes the sample plan.
void TableUpdate::TryOut(const TableSet& set) const {
    const std::string refused = "The new tables don't work with this program and aren't used. ";
    const TrialFolder folder(disk_.WorkDirectory / ".trial");
    Complaints complaints;
    try {
        disk_.CreateDirectoryPath(TablesFolder(folder.Name));
        disk_.ReplaceQuietly(TablesFolder(folder.Name) / TableFileName(set.Issue), set.Packed());
        Files trial(disk_.ProgramDirectory, folder.Name, complaints);
        if (trial.Tables() != set.Issue) Refuse(trial.RefusedTables());
        Station station(trial);
        StartComputation(station);
        PlanDocument document(station);
        const Path sample = folder.Name / "Sample.zin";
        trial.Copy(trial.ProgramDirectory / "Plans" / "Sample.zin", sample);
        if (!document.LoadPlanFile(sample)) Refuse(complaints.First);
        Computation results(document.Open());
        results.Recalculate();
        document.Close();
    } catch (const RuntimeError& error) {
        if (error.Number() == ErrorNumber::DiskFull) throw;
        throw RuntimeError(error.Number(), refused + error.what());
    }
    if (!complaints.First.empty()) Refuse(refused + complaints.First);
}

// Running programs have read theirs.
void TableUpdate::DropOldSets(std::size_t kept) {
    std::vector<Path> sets = disk_.Matching(FolderOfSets(), TableFilePattern);
    for (std::size_t i = 0; i + kept < sets.size(); ++i) {
        try {
            disk_.Delete(sets[i]);
        } catch (const RuntimeError&) {
            continue;  // it does no harm
        }
    }
}

std::optional<TableIssue> TableUpdate::Before() const {
    const std::vector<Path> sets = disk_.Matching(FolderOfSets(), TableFilePattern);
    const TableIssue now = InUse();
    if (sets.empty() || sets.back().filename() != TableFileName(now)) return {};
    for (auto set = sets.rbegin() + 1; set != sets.rend(); ++set) {
        const std::optional<std::string> packed = disk_.TryRead(*set);
        if (packed) return ReadTableHeader(*packed);
    }
    const auto shipped = disk_.TryRead(disk_.ProgramDirectory / TableSet::ShippedIssue);
    return shipped ? std::optional(ReadTableHeader(*shipped)) : std::nullopt;
}

void TableUpdate::GoBack() {
    if (Before()) disk_.Delete(FolderOfSets() / TableFileName(InUse()));
}

}  // namespace zintra
