// The data navigator in tab style: six pages of buttons, with the number of sets on each button and
// their sum beside it.
#pragma once

#include <QLabel>
#include <QTabWidget>
#include <vector>

#include "dialogs/data_navigator.h"
#include "platform/ui/button.h"

namespace zintra {

class TabNavigator : public DataNavigator {
  public:
    explicit TabNavigator(Workplace& work);

    void Refresh() override;
    void ShowStatus() override;
    int HelpContext() const override { return HelpTopic::FirstNavigatorPage + CurrentPage(); }
    void ShowPage(int page) { tabs_->setCurrentIndex(page); }
    int CurrentPage() const { return tabs_->currentIndex(); }
    // Takes the colours that the planner has chosen from the settings.
    void ApplyColors();

  protected:
    NavigatorStyle Style() const override { return NavigatorStyle::Tabs; }
    // From the name of a page down to its buttons.
    void keyPressEvent(QKeyEvent* event) override;

  private:
    struct Row {
        const NavigatorButton* Data;
        Button* Push;
        QLabel* Summary;
    };
    QWidget* MakePage(const NavigatorPage& page);
    void Press(const Row& row);

    QTabWidget* tabs_;
    std::vector<std::vector<Row>> rows_;  // by page
};

}  // namespace zintra
