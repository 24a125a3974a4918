// The commands that open, make and save plans, and the question about unsaved changes that comes
// before a plan is dropped.
#pragma once

#include <functional>

#include "platform/files.h"
#include "platform/ui/workplace.h"

namespace zintra {

// Whether a plan may be written there: asks when it would replace a file.
bool MayReplace(Files& disk, const Path& file, const char* title);

class PlanCommands {
  public:
    explicit PlanCommands(Workplace& work) : work_(work) {}

    bool IsOpen() const { return open_; }  // before the first plan there is none
    std::string Name() const;              // without folder and extension

    // False: the planner cancelled or it failed. The plan then stays as it was.
    bool New();
    bool Open();  // asks for the file
    bool Open(const Path& file);
    bool Recover();  // a new plan that an earlier run left unsaved
    bool Save();
    bool SaveAs();
    bool Close();

    // Whether the open plan may be dropped: asks when it has changes that no save holds.
    bool SaveChk();

    std::function<void()> OnOpened = [] {};  // another plan is open
    std::function<void()> OnSaved = [] {};   // perhaps under another name
    std::function<void()> OnClosed = [] {};  // no plan is open

  private:
    bool OpenAnew();
    bool SaveAs(const Path& offered);
    bool MayOpenBackup(const Path& backup);
    void BeginLog(const char* entry);
    void KeepLogOfNewPlan(const Path& before);
    void ShowPlan();
    void LeavePlan();
    void EnterPlanningDefaults();

    Workplace& work_;
    bool open_ = false;
};

}  // namespace zintra
