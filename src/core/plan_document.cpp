#include "core/plan_document.h"

#include <algorithm>
#include <utility>

#include "core/asset_format.h"
#include "core/plan_file.h"
#include "core/plan_format.h"
#include "core/plan_seal.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr int kDefaultMinutes = 10;
constexpr int kFewestMinutes = 5;

std::string Shown(const Path& path) {
    return ShownFromUtf8(path.native());
}

// "Plan.txt" becomes "Plan.zin". Any other point belongs to the name: "Smith 1.1" and "Smith 1.2"
// are two plans.
Path PlanFileName(const Path& path) {
    const std::string name(Trim(path.native()));
    const std::string stem = StripExtension(name);
    const std::string type = LowerCase(std::string_view(name).substr(stem.size()));
    const bool isFileType =
        type.size() == 4 && type.find_first_not_of("abcdefghijklmnopqrstuvwxyz", 1) == type.npos;
    return (isFileType ? stem : name) + ".zin";
}

// A copy that is older than the plan was left over by a save that couldn't remove it.
bool IsNewer(const Path& copy, const Path& plan) {
    std::error_code noCopy, noPlan;
    const auto copied = std::filesystem::last_write_time(copy, noCopy);
    const auto saved = std::filesystem::last_write_time(plan, noPlan);
    return !noCopy && (noPlan || copied >= saved);
}

// A video that was picked by mistake would fill the memory before it is found to be no plan.
std::string ReadPlanFile(Files& disk, const Path& file) {
    if (disk.GetFileLength(file) > PlanFormat::LargestFile) {
        throw RuntimeError(ErrorNumber::BadFileContent, "This file is not a Quorvel plan");
    }
    return disk.Read(file, PlanFormat::LargestFile);
}

AssetFormat AssetCategories(Station& station) {
    return station.Copies.Read(AssetFormatFile, ReadAssetFormat);
}

std::time_t AutoSaveSeconds(const Setup& options) {
    const int minutes = options.SetupNumbers[SetupNumber::AutoSaveMinutes];
    return 60 * (minutes <= 0 ? kDefaultMinutes : std::max(minutes, kFewestMinutes));
}

}  // namespace

PlanDocument::PlanDocument(Station& station) : station_(station), plan_(station) {
    plan_.PlanStrings = AssetCategories(station);
    ForgetChanges();
}

void PlanDocument::NewPlan(int years) {
    Plan plan(station_);
    plan.ResetPlan(years);
    plan.PlanStrings = AssetCategories(station_);
    Replace(std::move(plan), {}, false);
    lock_.Release();
}

bool PlanDocument::LoadPlanFile(const Path& path) {
    const Path file = station_.Disk.Locate(path);
    const bool isPattern = station_.Disk.ShipsWithProgram(file);
    if (!isPattern && !lock_.Take(file)) {
        station_.Planner().ShowErrorMessage("The plan " + Shown(file) +
                                            " is open in another program." + CrLf +
                                            "Please close it there first.");
        return false;
    }
    const Answer copy = isPattern ? Answer::No : AskAboutCopy(file);
    if (copy == Answer::Cancel) {
        LockOpenPlan();
        return false;
    }
    try {
        std::optional<Plan> recovered = copy == Answer::Yes ? ReadCopy(file) : std::nullopt;
        if (recovered) {
            Replace(*std::move(recovered), file, true);
        } else if (!OpenPlanFile(file, isPattern)) {
            LockOpenPlan();
            return false;
        }
    } catch (const RuntimeError& error) {
        // The file layer has told the planner what it couldn't read.
        if (error.Number() == ErrorNumber::BadFileContent) {
            station_.Planner().ShowErrorMessage(error.what() + CrLf);
        }
        LockOpenPlan();
        return false;
    }
    return true;
}

// False: the planner would rather not have what is left of a damaged plan. It opens as a new one,
// so that no save can take the place of the file before somebody has tried to mend it.
bool PlanDocument::OpenPlanFile(const Path& file, bool isPattern) {
    const std::string content = ReadPlanFile(station_.Disk, file);
    const bool isWhole = IsPlanFileWhole(content);
    Plan plan = ReadRestOfPlan(station_, content);
    const std::string question =
        "The plan " + Shown(file) + " is damaged: data may be missing or wrong." + CrLf +
        "Do you want to open what can still be read? It opens as a new plan, and the file stays as "
        "it is.";
    if (!isWhole && station_.Planner().Show(question, "Quorvel", Icon::Warning, Buttons::YesNo) !=
                        Answer::Yes) {
        return false;
    }
    Replace(std::move(plan), isPattern || !isWhole ? Path() : file, false);
    if (!isWhole) savedEdit_ = 0;
    if (path_.empty()) lock_.Release();
    return true;
}

bool PlanDocument::RecoverNewPlan() {
    if (!FindCopyOfNewPlan()) return false;
    const Answer copy = AskAboutCopy({});
    if (copy == Answer::Cancel) {  // left for the next start
        untitledLock_.Release();
        untitled_.clear();
        return false;
    }
    std::optional<Plan> recovered = copy == Answer::Yes ? ReadCopy({}) : std::nullopt;
    ownsUntitledCopy_ = true;  // declined, it goes with the next clean end
    if (!recovered) return false;
    Replace(*std::move(recovered), {}, true);
    return true;
}

bool PlanDocument::SavePlanFile(const Path& path) {
    Messages& planner = station_.Planner();
    if (path.empty() && path_.empty()) {
        planner.ShowErrorMessage("The plan has no file yet. Please choose Save as.");
        return false;
    }
    const Path target = station_.Disk.Locate(PlanFileName(path.empty() ? path_ : path));
    if (!lock_.Take(target)) {
        planner.ShowErrorMessage("The plan is not saved: " + Shown(target) +
                                 " is open in another program." + CrLf +
                                 "Please save it under another name.");
        return false;
    }
    std::string content;
    try {
        content = WritePlan(plan_);
    } catch (const RuntimeError& error) {
        planner.ShowErrorMessage(std::string("The plan is not saved: ") + error.what());
        LockOpenPlan();
        return false;
    }
    const std::string backupProblem = KeepBackup(target);
    if (!WriteWithRetry(target, content)) {
        LockOpenPlan();
        return false;
    }
    DropRecoveryCopy();
    path_ = plan_.File = target;
    ForgetChanges();
    station_.Log.Follow(path_);

    const std::string name = Shown(StripExtension(target.native()));
    if (name != "temp" || !backupProblem.empty()) {
        planner.Show("Your plan has been saved as " + name + backupProblem, "Quorvel",
                     Icon::Information);
    }
    return true;
}

// The plan as it was saved before stays beside the new one. Returns what to tell the planner
// when that fails: it is no reason to leave his new plan unsaved.
std::string PlanDocument::KeepBackup(const Path& target) {
    if (!station_.Options.IsOn(SetupNumber::BackupOnSave)) return "";
    if (!station_.Disk.FileExists(target)) return "";
    const Path backup = Path(target).replace_extension(".BAK");
    try {
        const std::optional<std::string> before =
            station_.Disk.TryRead(target, PlanFormat::LargestFile);
        if (!before) throw RuntimeError(ErrorNumber::DeviceIo, "It can't be read");
        station_.Disk.ReplaceQuietly(backup, *before);
        return "";
    } catch (const RuntimeError& error) {
        return CrLf + "The previous plan could not be kept as " + Shown(backup) + ":" + CrLf +
               error.what();
    }
}

bool PlanDocument::WriteWithRetry(const Path& target, const std::string& content) {
    for (;;) {
        try {
            station_.Disk.ReplaceQuietly(target, content);
            return true;
        } catch (const RuntimeError& error) {
            // The last step can fail after the new plan has taken its place.
            const bool isThere = station_.Disk.TryRead(target, PlanFormat::LargestFile) == content;
            const std::string state =
                isThere ? "The new plan is in its file, but the disk has not confirmed it."
                : station_.Disk.FileExists(target)
                    ? "The plan is not saved. Its file is as it was before."
                    : "The plan is not saved.";
            const std::string advice =
                "Please try again, or cancel and save the plan under another name or in another "
                "folder.";
            if (station_.Planner().Show(state + CrLf + error.what() + CrLf + CrLf + advice,
                                        "Quorvel", Icon::Critical,
                                        Buttons::RetryCancel) != Answer::Retry) {
                return false;
            }
        }
    }
}

void PlanDocument::AutoSave(std::time_t now) {
    if (intervalBegan_ == 0 || now < intervalBegan_) intervalBegan_ = now;
    if (!station_.Options.IsOn(SetupNumber::AutoSave) || !HasChanges() ||
        now - intervalBegan_ < AutoSaveSeconds(station_.Options)) {
        return;
    }
    intervalBegan_ = now;
    try {
        WriteRecoveryCopy();
        toldOfFailure_ = false;
    } catch (const RuntimeError& error) {
        if (std::exchange(toldOfFailure_, true)) return;
        station_.Planner().ShowErrorMessage(
            std::string("The plan could not be saved automatically:") + CrLf + error.what() + CrLf +
            "Please save it yourself.");
    }
}

void PlanDocument::KeepChanges() {
    if (!HasChanges()) return;
    try {
        WriteRecoveryCopy();
        ownsRecoveryCopy_ = ownsUntitledCopy_ = false;
    } catch (const RuntimeError&) {
        return;  // there is nobody left to tell
    }
}

void PlanDocument::WriteRecoveryCopy() {
    Plan copy = plan_;
    if (AddOpenEntries) AddOpenEntries(copy);
    const std::string content = WritePlan(copy);
    if (!path_.empty()) {
        try {
            station_.Disk.ReplaceQuietly(RecoveryPath(path_), content);
            ownsRecoveryCopy_ = true;
            DropCopy(ownsUntitledCopy_, {});
            return;
        } catch (const RuntimeError&) {
            // Beside a plan that can't be written no copy can lie: it is kept as a new plan's.
        }
    }
    ReserveUntitled();
    station_.Disk.ReplaceQuietly(RecoveryPath({}), content);
    ownsUntitledCopy_ = true;
}

void PlanDocument::Close() {
    DropRecoveryCopy();
    lock_.Release();
    untitledLock_.Release();
    untitled_.clear();
}

// The copy of a program that still runs is not for others.
bool PlanDocument::FindCopyOfNewPlan() {
    const Files& disk = station_.Disk;
    for (const Path& copy : disk.Matching(disk.WorkDirectory, "Untitled*.zin.recovery")) {
        const Path plan = StripExtension(copy.native());
        if (!untitledLock_.Take(plan)) continue;
        untitled_ = plan;
        return true;
    }
    return false;
}

void PlanDocument::ReserveUntitled() {
    for (int i = 1; untitled_.empty(); ++i) {
        const std::string number = i == 1 ? "" : " " + std::to_string(i);
        const Path plan = station_.Disk.WorkDirectory / ("Untitled" + number + ".zin");
        const Path copy = plan.native() + ".recovery";
        if (!station_.Disk.FileExists(copy) && untitledLock_.Take(plan)) untitled_ = plan;
    }
}

Path PlanDocument::RecoveryPath(const Path& planPath) const {
    Path path = planPath.empty() ? untitled_ : planPath;
    return path += ".recovery";
}

// Yes: open it. No, also when there is none: open the plan itself. Cancel: neither, for now.
Answer PlanDocument::AskAboutCopy(const Path& planPath) {
    if (!IsNewer(RecoveryPath(planPath), planPath)) return Answer::No;
    const std::string question =
        (planPath.empty() ? "A plan was not saved before the program ended."
                          : "The last changes of this plan were not saved before the program "
                            "ended.") +
        CrLf + "Do you want to open the copy that was saved automatically? With No it is removed.";
    return station_.Planner().Show(question, "Quorvel", Icon::Question, Buttons::YesNoCancel);
}

std::optional<Plan> PlanDocument::ReadCopy(const Path& planPath) {
    try {
        return ReadPlan(station_, ReadPlanFile(station_.Disk, RecoveryPath(planPath)));
    } catch (const RuntimeError& error) {
        station_.Planner().ShowErrorMessage(std::string("The copy can't be opened.") + CrLf +
                                            error.what());
        return {};
    }
}

void PlanDocument::Replace(Plan plan, const Path& path, bool fromCopy) {
    if (!fromCopy || path != path_) DropRecoveryCopy();
    plan_ = std::move(plan);
    savedEdit_ = fromCopy ? 0 : plan_.Edit();
    path_ = plan_.File = path;
    intervalBegan_ = 0;
    ownsRecoveryCopy_ = !path.empty();
    station_.Log.Follow(path_);
}

void PlanDocument::DropRecoveryCopy() {
    intervalBegan_ = 0;
    DropCopy(ownsRecoveryCopy_, path_);
    DropCopy(ownsUntitledCopy_, {});
}

// A copy that can't be removed is older than the saved plan and isn't offered.
void PlanDocument::DropCopy(bool& owned, const Path& planPath) {
    if (!std::exchange(owned, false)) return;
    try {
        station_.Disk.Delete(RecoveryPath(planPath));
    } catch (const RuntimeError&) {
        return;
    }
}

// Back to the lock of the open plan after another file couldn't take its place.
void PlanDocument::LockOpenPlan() {
    if (path_.empty()) {
        lock_.Release();
    } else {
        lock_.Take(path_);
    }
}

}  // namespace zintra
