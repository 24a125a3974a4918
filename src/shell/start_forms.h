// The windows that open with the program and lead to a plan. They only ask; the main window does
// what was chosen.
#pragma once

#include "platform/files.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/form.h"
#include "platform/ui/lists.h"

class QCheckBox;
class QLabel;

namespace zintra {

class Station;

enum class StartChoice {
    None,
    NewPlan,
    ExistingPlan,  // ask which
    Cancel,
    ChosenPlan,  // the one in PlanPath
};

// New plan, existing plan or neither.
class WelcomeForm : public Form {
  public:
    explicit WelcomeForm(Files& files, QWidget* owner = nullptr);
    StartChoice Choice = StartChoice::None;

  protected:
    void mouseReleaseEvent(QMouseEvent* event) override;  // beside all controls

  private:
    Button* MakeChoice(std::string_view caption, std::string_view label, std::string_view toolTip,
                       StartChoice choice);
};

// Lists the plans of a folder with whom they are about.
class StartUpForm : public Form {
  public:
    StartUpForm(Station& station, CommonDialogs& dialogs, QWidget* owner = nullptr);

    StartChoice Choice = StartChoice::Cancel;
    Path PlanPath;
    std::function<void()> OnSystemSetup = [] {};    // the planner wants to change the setup first
    std::function<void()> OnReportSetup = [] {};    // the planner wants other report options
    std::function<void()> OnGraphicsSetup = [] {};  // the planner wants to choose charts

    void ListFiles();
    void SelectPlan(const Path& file);

  protected:
    bool PreviewKey(QKeyEvent& event) override;
    bool eventFilter(QObject* target, QEvent* event) override;

  private:
    void FitNames();
    Path SelectedPlan() const;
    bool HasSelection(std::string_view command);
    void Open();
    void OpenSample();
    void Decide(StartChoice choice);
    void CopyPlan();
    void DeletePlan();
    void Browse();
    void OpenSystemSetup();
    // Runs an operation on files and tells the planner when it fails.
    template <typename Operation>
    void Try(std::string_view name, std::string_view result, Operation operation);

    Station& station_;
    CommonDialogs& dialogs_;
    Path folder_;
    OptionList* list_;
    QLabel* folderName_;
};

// What a planner who starts the program for the first time wants to do.
enum class FirstStep { None, Tutorials, SystemSetup, SkipAndAskAgain, Skip };
FirstStep AskForFirstStep(QWidget* owner);

// What is new in this version. Comes at every start until the planner ticks its box. Leads to the
// pages of the program's web site when the settings hold its address.
void ShowProductInformation(Station& station);
bool SkipsProductInformation(Station& station);

}  // namespace zintra
