// What both styles of the data navigator share: a button opens the input form or a dialog, and the
// status bar tells which kind of data was chosen.
#pragma once

#include <QWidget>
#include <functional>

#include "dialogs/navigator_pages.h"
#include "platform/ui/workplace.h"

namespace zintra {

class DataNavigator : public QWidget {
  public:
    // Counts and sums show the plan as it is now.
    virtual void Refresh() = 0;
    // The status bar tells again where the planner is.
    virtual void ShowStatus() { UpdatePlanStatus("General", nullptr); }

    // The help topic of the page that the planner is on.
    virtual int HelpContext() const = 0;

    // Opens what the button stands for and returns when it is closed.
    void Open(const NavigatorButton& button);

    // Called after something was entered, so that the main window shows the plan's state.
    std::function<void()> OnPlanEdited = [] {};

  protected:
    explicit DataNavigator(Workplace& work) : work_(work) {}

    Plan& OpenPlan() const;
    virtual NavigatorStyle Style() const = 0;
    // Who owns the first retirement plan of a kind: false when the planner cancels.
    virtual bool ChooseOwner(int /*setType*/, int& /*ownerCode*/) { return true; }
    void UpdatePlanStatus(const char* page, const NavigatorButton* button);

    Workplace& work_;

  private:
    bool MayChange(const NavigatorButton& button) const;
    void OpenSets(const NavigatorButton& button);
};

// Asks in a joint plan whose retirement plan the new one is: 8 client, 1 spouse, 6 trust; 0 when
// the planner cancels.
int AskPlanOwner(int setType);

}  // namespace zintra
