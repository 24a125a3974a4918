// A plan and its file: opening, saving, recovery after a crash.
//
// A save writes beside the old file and then replaces it; the planner hears "saved" only when
// the new plan is on the disk. Between saves a recovery copy lies beside the plan
// (name.zin.recovery), also where the plan was opened through a link; for a plan that has no file
// yet, or whose folder can't be written, it lies in the work folder. A save or a clean exit removes
// it.
#pragma once

#include <ctime>
#include <functional>
#include <optional>
#include <set>
#include <string>

#include "core/plan.h"
#include "core/plan_seal.h"
#include "core/station/station.h"
#include "platform/files.h"

namespace zintra {

// Where a save keeps the plan as it was before.
Path BackupOf(const Path& plan);
Path RecoveryCopyOf(const Path& plan);
// Keeps the plan that new content is about to replace, unless the setup says otherwise. Returns
// what to tell the planner when that fails: it is no reason to leave the new plan unsaved.
std::string KeepBackup(Station& station, const Path& target, const std::string& content);

class PlanDocument {
  public:
    // Begins with an empty new plan. A document that ends without Close leaves its recovery copy.
    explicit PlanDocument(Station& station);

    Plan& Open() { return plan_; }
    const Path& PlanPath() const { return path_; }                  // empty for a new plan
    bool HasChanges() const { return plan_.Edit() != savedEdit_; }  // that no save holds
    void ForgetChanges() { savedEdit_ = plan_.Edit(); }             // they aren't the planner's

    // Each of these drops the open plan with its recovery copy: the caller has asked about changes.
    void NewPlan(int years = 99);
    // False, after a message, when the file can't be read, is no plan, is damaged or is open in
    // another program: the plan in memory then stays as it was. Offers a recovery copy whose
    // changes were never saved. A plan that ships with the program opens as a new one, which gets a
    // file of its own; so does a file without the extension .zin, such as a backup, and what is
    // left of a damaged plan, if the planner wants it.
    bool LoadPlanFile(const Path& path);
    // Back to what the plan's own file holds now: changes since then go with their recovery copy.
    bool ReadAgain();
    // Offers the recovery copy of a new plan that never got a file; to be called at every start,
    // before another plan is opened. True when that plan is open now.
    bool RecoverNewPlan();

    // Whether somebody else has put another content into the plan's file since it was opened or
    // saved here. The next save would lose it.
    bool IsReplaced() const;

    // Saves under the path with the extension .zin; an empty path means the plan's own file.
    // False, after a message, when the plan isn't saved; its changes then stay marked.
    bool SavePlanFile(const Path& path = {});

    // Called by the shell every minute or so: writes the recovery copy when it is switched on,
    // the plan has changed and the interval has passed. Never shows a message for success.
    void AutoSave(std::time_t now);
    // Set while a form is open whose entries reach the plan when it closes: adds what it has taken
    // so far to a copy of the plan. Automatic saves and KeepChanges hold it too.
    std::function<void(Plan& copy)> AddOpenEntries;
    // The program has to end at once and can't ask: leaves a recovery copy of a changed plan, which
    // is offered when the plan is opened again. Close follows.
    void KeepChanges();
    // A clean end: the recovery copy and the lock go.
    void Close();

  private:
    bool OpenPlanFile(const Path& file, bool isPattern);
    void TellRefusal(const RuntimeError& error);
    bool FindCopyOfNewPlan();
    void ReserveUntitled();
    void ForgetUntitled();
    Path RecoveryPath(const Path& planPath) const;
    Path CopyOf(const Path& planPath) const;
    bool HasUnsavedCopy(const Path& planPath) const;
    Answer AskAboutCopy(const Path& planPath);
    std::optional<Plan> ReadCopy(const Path& planPath);
    Path NameForDamagedCopy(const Path& planPath) const;
    void Replace(Plan plan, const Path& path, const Path& recoveredFrom = {});
    bool IsUnchangedSave(const Path& target) const;
    bool WriteWithRetry(const Path& target, const std::string& content);
    void WriteRecoveryCopy();
    void ReplaceCopies(const Path& copy, const std::string& content);
    void DropCopies();
    void LockOpenPlan();

    Station& station_;
    Plan plan_;
    std::uint64_t savedEdit_ = 0;
    Path path_;
    Seal inFile_;  // what the plan's file held when it was opened or saved here
    FileLock lock_;
    Path untitled_;  // stands for the file of a new plan; each running program has one of its own
    FileLock untitledLock_;
    std::time_t intervalBegan_ = 0;  // 0: with the next call of AutoSave
    std::set<Path> copies_;  // written or offered for the open plan, as far as they are there
    bool toldOfFailure_ = false;
};

}  // namespace zintra
