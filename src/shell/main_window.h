// The program's one main window: menus, tool buttons, status bar, and in the middle the view that
// the planner works in, the data navigator or the reports.
#pragma once

#include <QMainWindow>
#include <map>

#include "core/plan.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/status_panel.h"
#include "platform/ui/workplace.h"
#include "shell/commands.h"
#include "shell/plan_commands.h"

class QLabel;
class QStackedWidget;

namespace zintra {

class DataNavigator;
class ReportWindow;

class MainWindow : public QMainWindow {
  public:
    // Shows what the program tells in its status bar.
    MainWindow(Workplace& work, MessageWindows& planner);

    PlanCommands Plans;

    // The data navigator or the reports of a profile. Nothing changes when the plan has no such
    // profile.
    void ShowDataInput(int profile = Profile::CommonData);
    void ShowReports(int profile);

    void FillScreen();
    void Run(Command command);
    QAction* Action(Command command) const { return actions_.at(command); }
    View ShownView() const { return state_.Shown; }

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    void BuildCommands();
    void BuildStatusBar(MessageWindows& planner);
    void ConnectKeyboard();
    void ShowView(View view, QWidget* content);
    void MakeNavigator(bool buttons);
    bool SelectProfile(int profile);
    void UpdateCommands();
    void ShowAnew();
    void ShowScenario();
    void UpdateTitle();
    void ApplyColors();
    void Perform(Command command);

    Workplace& work_;
    WindowState state_;
    std::map<Command, QAction*> actions_;
    QLabel* scenario_ = nullptr;  // the profile that is shown
    QStackedWidget* views_;
    DataNavigator* navigator_ = nullptr;  // of the open plan
    ReportWindow* reports_;
    StatusPanel* status_;
};

}  // namespace zintra
