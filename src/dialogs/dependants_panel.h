// The last page of the wizard: what surplus cash earns, and the children of the household.
#pragma once

#include <QKeyEvent>
#include <QLabel>
#include <QWidget>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/ui/button.h"
#include "platform/ui/fields.h"
#include "platform/ui/lists.h"
#include "platform/ui/workplace.h"

namespace zintra {

class DependantsPanel : public QWidget {
  public:
    explicit DependantsPanel(Workplace& work);
    void FocusFirst();
    // Children that the plan has already are updated, not entered again. False, after a message,
    // when the rate of return can't be read.
    bool Store();
    // Enter leads from field to field and adds the child; true when it did.
    bool HandleKey(const QKeyEvent& key);
    void ShowLongHelp();                  // on the field that had the focus last
    std::function<void()> OnEnd = [] {};  // Enter where no further child is named

  private:
    struct Child {
        int Dsi = 0;  // 0: new
        std::string Name;
        int BirthYear = 0;
        int UntilAge = 0;
    };
    QWidget* MakeCashPart();
    QWidget* MakeChildrenPart();
    void NoteField(const QWidget* focus);
    bool RefusesBirthYear();  // with a message
    void ReadChildren();
    void Add();
    void Remove();
    void ShowChildren();
    void CompareExemptions();  // with the children; the planner may have gone back to them
    void StoreChild(const Child& child);
    std::optional<std::string> ReturnOnCash();  // in percent; nothing, after a message, when wrong

    Workplace& work_;
    std::vector<Child> children_;
    std::vector<int> removed_;  // DSIs
    TextField* return_;
    TextField* name_;
    NumberField* birthYear_;
    NumberField* untilAge_;
    Button* add_;
    Button* remove_;
    OptionList* list_;
    QLabel* exemptions_;
    int topic_;     // of the help on the field that had the focus last
    QObject open_;  // the focus also moves while a window is taken down
};

}  // namespace zintra
