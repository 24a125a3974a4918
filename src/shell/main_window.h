// The program's one main window: menus, tool buttons, status bar, and in the middle the view that
// the planner works in, the data navigator or the reports.
#pragma once

#include <QMainWindow>
#include <map>
#include <memory>

#include "platform/files.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/status_panel.h"
#include "platform/ui/workplace.h"
#include "shell/commands.h"

namespace zintra {

class MainWindow : public QMainWindow {
  public:
    MainWindow(Workplace& work, MessageWindows& planner);

    // --- The plan and its file ------------------------------------------------------------------

    // Each that drops the open plan asks about unsaved changes first. False: the planner cancelled
    // or it failed, and the plan stays as it was.
    bool NewPlan();
    bool OpenPlan();                  // asks for the file
    bool OpenPlan(const Path& plan);  // of the command line, or chosen on a list
    bool SavePlan();
    bool SavePlanAs();
    bool SaveChk();      // whether the open plan may be dropped
    void PlanChanged();  // another plan is open: shows it

    // --- Views ----------------------------------------------------------------------------------

    void ShowDataInput();
    void ShowReports();

    QAction* Action(Command command) const { return actions_.at(command); }
    void Run(Command command);

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    void BuildMenus();
    void BuildStatusBar(MessageWindows& planner);
    void ShowView(View view, QWidget* content);
    void UpdateCommands();

    Workplace& work_;
    WindowState state_;
    std::map<Command, QAction*> actions_;
    QWidget* middle_;
    QWidget* content_ = nullptr;
    StatusPanel* status_;
};

}  // namespace zintra
