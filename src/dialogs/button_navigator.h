// The data navigator in button style: all kinds of data in one window, a group for each category.
#pragma once

#include <vector>

#include "dialogs/data_navigator.h"
#include "platform/ui/button.h"

namespace zintra {

class ButtonNavigator : public DataNavigator {
  public:
    explicit ButtonNavigator(Workplace& work);
    void Refresh() override;
    int HelpContext() const override;

  protected:
    bool ChooseOwner(int setType, int& ownerCode) override;
    NavigatorStyle Style() const override { return NavigatorStyle::Buttons; }

  private:
    struct Entry {
        const NavigatorPage* Group;
        const NavigatorButton* Data;
        Button* Push;
    };
    QWidget* MakeGroup(const NavigatorPage& page);

    std::vector<Entry> entries_;
};

}  // namespace zintra
