#include "updater/table_update.h"

#include <algorithm>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "core/station/version.h"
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
        return Declined(buttons);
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

void ComputeSamplePlan(Files& disk) {
    Station station(disk);
    StartComputation(station);
    PlanDocument document(station);
    const Path sample = disk.WorkDirectory / "Sample.zin";
    disk.Copy(disk.ProgramDirectory / "Plans" / "Sample.zin", sample);
    if (!document.LoadPlanFile(sample)) return;  // the planner was told why
    Computation results(document.Open());
    results.Recalculate();
    document.Close();
}

// Year 0 where nothing can be used.
template <typename Reader>
TableIssue IssueOf(const std::optional<std::string>& packed, Reader read) {
    try {
        return packed ? read(*packed) : TableIssue{};
    } catch (const RuntimeError&) {
        return {};
    }
}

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

bool TableUpdate::WereDropped(const UpdateNews& news) const {
    return ReadUpdateSettings(store_).DroppedTables == TableFileName(news.Tables);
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
    DropOtherSets(set.Issue);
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
        ComputeSamplePlan(trial);
    } catch (const RuntimeError& error) {
        if (error.Number() == ErrorNumber::DiskFull) throw;
        throw RuntimeError(error.Number(), refused + error.what());
    }
    if (!complaints.First.empty()) Refuse(refused + complaints.First);
}

// Leaves the newest set and, if the planner wants it, the one before. Running programs have read
// theirs.
void TableUpdate::DropOtherSets(const TableIssue& newest) {
    const bool keepsBefore = ReadUpdateSettings(store_).KeepsSetBefore;
    const std::string before = keepsBefore ? TableFileName(Before().value_or(newest)) : "";
    for (const Path& set : disk_.Matching(FolderOfSets(), TableFilePattern)) {
        if (set.filename() == TableFileName(newest) || set.filename() == before) continue;
        try {
            disk_.Delete(set);
        } catch (const RuntimeError&) {
            continue;  // it does no harm
        }
    }
}

std::optional<TableIssue> TableUpdate::Before() const {
    const std::string newest = TableFileName(InUse());
    if (!disk_.FileExists(FolderOfSets() / newest)) return {};
    const auto issueOfSet = [](const std::string& packed) { return TableSet::Read(packed).Issue; };
    TableIssue before =
        IssueOf(disk_.TryRead(disk_.ProgramDirectory / TableSet::ShippedIssue), ReadTableHeader);
    for (const Path& set : disk_.Matching(FolderOfSets(), TableFilePattern)) {
        if (set.filename() >= newest) break;
        before = std::max(before, IssueOf(disk_.TryRead(set), issueOfSet));
    }
    return before;
}

void TableUpdate::GoBack() {
    if (!Before()) return;
    const std::string newest = TableFileName(InUse());
    // Who goes back by several sets doesn't want the newest of them again either.
    if (newest > ReadUpdateSettings(store_).DroppedTables) NoteDroppedTables(store_, newest);
    disk_.Delete(FolderOfSets() / newest);
}

}  // namespace zintra
