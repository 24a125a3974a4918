/*
 * Builds a scrollable window of button groups, one for each navigator page, and shows by colour
 * and caption what the open plan holds. MakeGroup creates the buttons and records each in
 * entries_, on which Refresh, the help topic and the first focus depend. A click updates the plan
 * status and opens the button's data. The entries point into the navigator pages, which must stay
 * in place as long as the window exists.
 */
#include "dialogs/button_navigator.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QScrollArea>
#include <QVBoxLayout>
#include <string_view>

#include "core/household.h"
#include "platform/ui/fields.h"

namespace zintra {
namespace {

// Colours have red in the lowest byte and green in the next: 32768 is 128 * 256.
constexpr int Black = 0;
constexpr int DarkGreen = 32768;
constexpr int Red = 255;
// So all groups have room on a small screen.
constexpr int GroupsInARow = 2;
constexpr int ColumnsInAGroup = 2;
constexpr int Gap = 3;

}  // namespace

ButtonNavigator::ButtonNavigator(Workplace& work) : DataNavigator(work) {
    auto* body = new QWidget;
    auto* groups = new QGridLayout(body);
    groups->setVerticalSpacing(Gap);
    int place = 0;
    for (const NavigatorPage& page : NavigatorPages()) {
        groups->addWidget(MakeGroup(page), place / GroupsInARow, place % GroupsInARow);
        ++place;
    }
    auto* legend = MakeLabel("Green: the plan holds such data. Red: it has such debts.");
    // rowCount() is the first free row here. After the legend it is one more, and that empty row
    // takes the spare height.
    groups->addWidget(legend, groups->rowCount(), 0, 1, GroupsInARow);
    groups->setRowStretch(groups->rowCount(), 1);
    auto* scroll = new QScrollArea;
    scroll->setWidgetResizable(true);
    scroll->setFocusPolicy(Qt::NoFocus);
    // Needs the groups to be made already, with at least one button among them.
    setFocusProxy(entries_.front().Push);
    scroll->setFrameShape(QFrame::NoFrame);
    scroll->setWidget(body);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(scroll);
    Refresh();
}

QWidget* ButtonNavigator::MakeGroup(const NavigatorPage& page) {
    std::vector<const NavigatorButton*> buttons;
    for (const NavigatorButton& data : page.Buttons) {
        if (data.StandsIn(NavigatorStyle::Buttons)) buttons.push_back(&data);
    }
    auto* group = new QGroupBox(page.Name);
    auto* grid = new QGridLayout(group);
    grid->setVerticalSpacing(Gap);
    QMargins margins = grid->contentsMargins();
    margins.setTop(2 * Gap);
    margins.setBottom(2 * Gap);
    grid->setContentsMargins(margins);
    // Rounds up, which adding 1 does only for two columns. Five buttons make 3 rows: three in the
    // left column, two in the right. Without buttons rows is 0, but then the loop that divides by
    // it doesn't run.
    const int rows = (static_cast<int>(buttons.size()) + 1) / ColumnsInAGroup;
    int index = 0;
    for (const NavigatorButton* data : buttons) {
        auto* push =
            new Button(data->Caption, "Click on the button to input or modify this group of items");
        grid->addWidget(push, index % rows, index / rows);
        connect(push, &QPushButton::clicked, this, [this, &page, data] {
            UpdatePlanStatus(page.Name, data);
            Open(*data);
        });
        entries_.push_back({&page, data, push});
        ++index;
    }
    grid->setRowStretch(rows, 1);
    return group;
}

// Kinds that the plan holds stand out in green, debts in red.
void ButtonNavigator::Refresh() {
    const Plan& plan = OpenPlan();
    for (const Entry& entry : entries_) {
        ButtonLook look;
        look.CaptionLeft = true;
        // Buttons that don't open sets are green whatever the plan holds; the others start black
        // and change only if there is something to count.
        look.Text = entry.Data->Window == Opens::Sets ? Black : DarkGreen;
        if (entry.Data->Window == Opens::Sets && CountSets(plan, *entry.Data) > 0) {
            // The page is known by its shown name, so renaming it would turn debts green.
            const bool debts = std::string_view(entry.Group->Name) == "Liabilities";
            look.Text = debts ? Red : DarkGreen;
        }
        entry.Push->SetCaption(CaptionWithCount(plan, *entry.Data));
        entry.Push->SetLook(look);
    }
}

int ButtonNavigator::HelpContext() const {
    for (const Entry& entry : entries_) {
        if (!entry.Push->hasFocus()) continue;
        // The distance from the first page is the page's index, so help topics must follow the
        // order of the pages.
        return HelpTopic::FirstNavigatorPage +
               static_cast<int>(entry.Group - NavigatorPages().data());
    }
    return HelpTopic::FirstNavigatorPage;
}

bool ButtonNavigator::ChooseOwner(int setType, int& ownerCode) {
    // Without a spouse there is nothing to ask. A code of 0 makes the choice fail.
    ownerCode = HasSpouse(OpenPlan()) ? AskPlanOwner(setType) : OwnerCode::Client;
    return ownerCode != 0;
}

}  // namespace zintra
