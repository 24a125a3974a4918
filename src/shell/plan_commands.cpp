/*
 * Opens, starts, saves and closes plans for the main window, and settles what becomes of unsaved
 * changes. The class keeps one flag of its own, open_; the plan, its path and its change state
 * live in work_.Document, and the path of the log follows that document. New and Open pass SaveChk
 * first, then replace the plan, begin the log and end in ShowPlan, which reports through OnOpened.
 * Closing ends in LeavePlan and OnClosed, saving in OnSaved. The bool results travel upward, so a
 * cancelled save also stops the command that asked for it.
 */
#include "shell/plan_commands.h"

#include "core/names.h"
#include "core/plan_document.h"
#include "core/station/setup_entries.h"
#include "dialogs/plan_start.h"
#include "engine/new_entries.h"
#include "engine/recalc.h"
#include "entry/default_sets.h"
#include "platform/file_type.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/usual_folders.h"

namespace zintra {
namespace {

constexpr const char* Product = "Quorvel Zintra";
constexpr const char* PlanFilter = "Quorvel Files (*.zin)|*.zin";
constexpr const char* BackupFilter = "|Backups of the last save (*.BAK)|*.BAK";

// "Berg 2.zin" beside "Berg.zin".
Path FreeNameBeside(const Files& disk, const Path& plan) {
    // The given plan counts as the first, so numbers start at 2. With Berg 2.zin and Berg 3.zin in
    // the folder the result is Berg 4.zin.
    for (int i = 2;; ++i) {
        const Path name = StripExtension(plan.native()) + " " + std::to_string(i) + ".zin";
        if (!disk.FileExists(name)) return name;
    }
}

}  // namespace

// No question comes up when the path is free. An answer other than Yes counts as a refusal, and
// the caller then leaves the file alone.
bool MayReplace(Files& disk, const Path& file, const char* title) {
    return !disk.FileExists(file) ||
           disk.Planner().Show("The file: " + ShownFromUtf8(file.string()) + " already exists." +
                                   CrLf + "Do you want to replace it?",
                               title, Icon::Question, Buttons::NoYes) == Answer::Yes;
}

std::string PlanCommands::Name() const {
    const Path& file = work_.Document.PlanPath();
    return file.empty() ? "Untitled" : ShownFromUtf8(file.stem().string());
}

// False has to stop the caller before it touches the document. Yes is worth as much as the save it
// leads to: when that is cancelled or fails, the plan is kept. No leaves the changes in the
// document, where the caller's next step replaces them.
bool PlanCommands::SaveChk() {
    if (!open_ || !work_.Document.HasChanges()) return true;
    switch (work_.Station.Planner().Show("Do you want to save changes to the current plan?",
                                         "Quorvel", Icon::Question, Buttons::YesNoCancel)) {
        case Answer::Yes:
            return Save();
        case Answer::No:
            return true;
        default:
            return false;
    }
}

bool PlanCommands::New() {
    if (!SaveChk()) return false;
    const std::optional<PlanStart> start = AskForPlanStart(work_.Station.Disk);
    if (!start) return false;
    // A copy, since NewPlan below resets the document that the path belongs to. It is empty when
    // no plan was open or the open one had no file yet.
    const Path before = open_ ? work_.Document.PlanPath() : Path();
    work_.Document.NewPlan();
    EnterPlanningDefaults();
    BeginLog("Date and Time New Plan being accessed on startup.");
    if (!StartNewPlan(work_, *start)) {
        LeavePlan();
        // LeavePlan has cleared open_, so this call asks nothing about changes and loads the file
        // like a first plan.
        if (!before.empty()) Open(before);  // no new plan: the planner goes on with this one
        return false;
    }
    ShowPlan();
    return true;
}

bool PlanCommands::Close() {
    if (!open_ || !SaveChk()) return false;
    LeavePlan();
    return true;
}

void PlanCommands::LeavePlan() {
    work_.Document.NewPlan();
    open_ = false;
    Messages& planner = work_.Station.Planner();
    for (const int segment : {1, 2}) planner.SetStatusText(segment, "");
    planner.SetStatusText(0, "Ready");
    OnClosed();
}

// An untouched new plan holds nothing that would have to be saved.
void PlanCommands::EnterPlanningDefaults() {
    Plan& plan = work_.Document.Open();
    LoadedSet set(plan);
    set.Open(Line::MiscPlanningInfo, plan.SetDirectory(Line::MiscPlanningInfo).FirstDsi);
    S239Default(set);
    work_.Station.Steps.ConsolidateEditedSet(set, "Misc Planning Info");
    const std::string& cash = work_.Station.Options.SetupStrings[SetupString::CashLimit];
    if (LeadingNumber(cash) != UsualBeginningCash) {
        EnterIntoNewSet(plan, Line::BeginningCash, 0, cash);
    }
    // This comes last because the entries above count as changes; without it SaveChk would ask
    // about a plan in which nobody has typed.
    work_.Document.ForgetChanges();
}

bool PlanCommands::Open() {
    for (;;) {
        const std::optional<Path> file = work_.Dialogs.AskOpenFile(
            "Open Plan File...", UsualFolder(work_.Station, FilesOf::Plans),
            std::string(PlanFilter) + BackupFilter);
        if (!file) return false;
        // Lower case makes BERG.ZIN and Berg.zin equal here. Another type, or none, brings the
        // message and then the dialog again, while declining a backup ends the command.
        const std::string type = LowerCase(file->extension().string());
        if (type == ".zin") return Open(*file);
        if (type == ".bak") return MayOpenBackup(*file) && Open(*file);
        work_.Station.Planner().Show(
            "Files opened by Quorvel Zintra are required to have a '.zin' extension." + CrLf +
                "Please select a file with that extension.",
            Product, Icon::Information);
    }
}

bool PlanCommands::MayOpenBackup(const Path& backup) {
    return work_.Station.Planner().Show(
               ShownFromUtf8(backup.filename().string()) +
                   " holds a plan as it was before its last changes were saved." + CrLf +
                   "Do you want to open it as a new plan? The plan itself stays as it is.",
               Product, Icon::Question, Buttons::YesNo) == Answer::Yes;
}

bool PlanCommands::Open(const Path& file) {
    // Also when it is reached by another way, such as a link.
    std::error_code ignored;
    // The overload with an error code doesn't throw. For an open plan that has no file yet it
    // gives false, and the opening goes on as usual.
    const bool isOpen = open_ && std::filesystem::equivalent(work_.Station.Disk.Locate(file),
                                                             work_.Document.PlanPath(), ignored);
    if (isOpen) return OpenAnew();
    if (!SaveChk() || !work_.Document.LoadPlanFile(file)) return false;
    RememberFolder(work_.Station, FilesOf::Plans, work_.Station.Disk.Locate(file));
    BeginLog("Date and Time Existing Plan being accessed.");
    ShowPlan();
    return true;
}

// The plan that is open was chosen: perhaps to have the saved one back.
bool PlanCommands::OpenAnew() {
    PlanDocument& document = work_.Document;
    // Unchanged here and on disk, nothing is read. Replaced on disk only, the file is read again
    // without a question. With changes here the planner must agree first, and a refusal still
    // returns true, because the plan he chose is open.
    if (!document.HasChanges() && !document.IsReplaced()) return true;
    if (document.HasChanges() &&
        work_.Station.Planner().Show(
            "Go back to the saved plan? What was entered since then is lost.", Product,
            Icon::Question, Buttons::NoYes) != Answer::Yes) {
        return true;
    }
    if (!document.ReadAgain()) return false;
    BeginLog("Date and Time Existing Plan being accessed.");
    ShowPlan();
    return true;
}

bool PlanCommands::Recover() {
    if (!work_.Document.RecoverNewPlan()) return false;
    ShowPlan();
    return true;
}

// Every plan that has no file yet writes to the same log, which begins anew with each of them.
void PlanCommands::BeginLog(const char* entry) {
    PlanLog& log = work_.Station.Log;
    // The log's path follows the open plan, so this has to run after the new or loaded plan is in
    // place.
    const Path file = log.FilePath();
    if (work_.Document.PlanPath().empty()) {
        work_.Station.Disk.DeleteMatching(file.parent_path(), file.filename().string());
    }
    log.AppendMessage(entry, 4);
}

// What was written about a new plan goes on in the log that the plan has from its first save on.
void PlanCommands::KeepLogOfNewPlan(const Path& before) {
    Files& disk = work_.Station.Disk;
    const Path file = work_.Station.Log.FilePath();
    const std::optional<std::string> entries = disk.TryRead(before);
    if (file == before || !entries) return;
    try {
        // Append comes before Delete: when writing fails, the exception skips the deletion and the
        // entries remain in the old log.
        disk.Append(file, *entries);
        disk.Delete(before);
    } catch (const RuntimeError&) {
        return;  // the file layer has told the planner; the plan itself is saved
    }
}

void PlanCommands::ShowPlan() {
    Messages& planner = work_.Station.Planner();
    planner.SetStatusText(0, "Category General");
    planner.SetStatusText(1, "Ready");
    planner.SetStatusText(2, "Common Data");
    // Set before OnOpened, so that a handler that calls IsOpen already gets the new state.
    open_ = true;
    OnOpened();
}

bool PlanCommands::Save() {
    const Path& plan = work_.Document.PlanPath();
    if (plan.empty()) return SaveAs();
    if (work_.Document.IsReplaced() &&
        work_.Station.Planner().Show(
            "The file " + ShownFromUtf8(plan.string()) +
                " has been changed elsewhere since you opened or saved it here." + CrLf +
                "Do you want to replace it with your plan? With No you can save yours under "
                "another name.",
            Product, Icon::Warning, Buttons::NoYes) != Answer::Yes) {
        // Declining to replace doesn't cancel the save. It goes on under a free name, and what the
        // planner does in that dialog decides the result.
        return SaveAs(FreeNameBeside(work_.Station.Disk, plan));
    }
    if (!work_.Document.SavePlanFile()) return false;
    OnSaved();
    return true;
}

bool PlanCommands::SaveAs() {
    const Path& current = work_.Document.PlanPath();
    const std::string family = GetSetTypeText(work_.Document.Open(), Line::CommonLastName, 0);
    return SaveAs(current.empty()
                      ? FileNamed(UsualFolder(work_.Station, FilesOf::Plans), family, ".zin")
                      : current);
}

bool PlanCommands::SaveAs(const Path& offered) {
    Messages& planner = work_.Station.Planner();
    // This and the log's path are taken before the save, which gives a new plan its file and
    // thereby another log. Afterwards neither old value could be asked for.
    const Path current = work_.Document.PlanPath();
    const Path log = work_.Station.Log.FilePath();
    // A wrong extension or a refused replacement leads back to the dialog. Cancelling or a failed
    // write ends the command, without OnSaved and without remembering the folder.
    for (;;) {
        std::optional<Path> file =
            work_.Dialogs.AskSaveFile("Save Plan File As...", offered, PlanFilter);
        if (!file) return false;
        const std::string type = FileType(*file);
        if (!type.empty() && type != ".zin") {
            planner.Show("Quorvel files are required to have a '.zin' extension." + CrLf +
                             "Please enter a file name with that extension.",
                         "Quorvel", Icon::Information);
            continue;
        }
        // For a path, += joins text without a separator: Berg becomes Berg.zin, where / would name
        // a file inside a folder Berg.
        if (type.empty()) *file += ".zin";
        // The dialog can't ask: it doesn't know the name with its extension.
        if (!MayReplace(work_.Station.Disk, *file, "Save Plan File As...")) continue;
        if (!work_.Document.SavePlanFile(*file)) return false;
        if (current.empty()) KeepLogOfNewPlan(log);
        RememberFolder(work_.Station, FilesOf::Plans, *file);
        OnSaved();
        return true;
    }
}

}  // namespace zintra
