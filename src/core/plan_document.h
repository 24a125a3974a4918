// A plan and its file: opening, saving, recovery after a crash.
//
// A save writes beside the old file and then replaces it; the planner hears "saved" only when
// the new plan is on the disk. Between saves a recovery copy lies beside the plan
// (name.zin.recovery, for a plan that has no file yet in the work folder). A save or a clean exit
// removes it.
#pragma once

#include <ctime>
#include <optional>

#include "core/plan.h"
#include "core/station.h"
#include "platform/files.h"

namespace zintra {

class PlanDocument {
  public:
    explicit PlanDocument(Station& station);
    ~PlanDocument();

    Plan& Open() { return plan_; }
    const Path& PlanPath() const { return path_; }  // empty for a new plan

    void NewPlan(int years = 99);
    // False, after a message, when the file can't be read, is no plan, is damaged or is open in
    // another program: the plan in memory then stays as it was. Offers a newer recovery copy.
    bool LoadPlanFile(const Path& path);
    // Saves under the path with the extension .zin; an empty path means the plan's own file.
    // False, after a message, when the plan isn't saved; its changes then stay marked.
    bool SavePlanFile(const Path& path = {});

    // Called by the shell every minute or so: writes the recovery copy when it is switched on,
    // the plan has changed and the interval has passed. Never shows a message for success.
    void AutoSave(std::time_t now);
    // A clean end: the recovery copy and the lock go.
    void Close();

  private:
    Path RecoveryPath() const;

    Station& station_;
    Plan plan_;
    Path path_;
    FileLock lock_;
    std::time_t lastCopy_ = 0;
};

}  // namespace zintra
