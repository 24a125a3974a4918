#include "dialogs/button_navigator.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QScrollArea>
#include <QVBoxLayout>
#include <string_view>

#include "core/household.h"

namespace zintra {
namespace {

constexpr int Black = 0;
constexpr int DarkGreen = 32768;
constexpr int Red = 255;
constexpr int GroupsInARow = 3;
constexpr int RowsInAColumn = 8;

}  // namespace

ButtonNavigator::ButtonNavigator(Workplace& work) : DataNavigator(work) {
    auto* body = new QWidget;
    auto* groups = new QGridLayout(body);
    int place = 0;
    for (const NavigatorPage& page : ButtonStylePages()) {
        auto* group = new QGroupBox(page.Name);
        auto* grid = new QGridLayout(group);
        int index = 0;
        for (const NavigatorButton& data : page.Buttons) {
            auto* push = new Button(data.Caption,
                                    "Click on the button to input or modify this group of items");
            grid->addWidget(push, index % RowsInAColumn, index / RowsInAColumn);
            connect(push, &QPushButton::clicked, this, [this, &page, &data] {
                UpdatePlanStatus(page.Name, &data);
                Open(data);
            });
            entries_.push_back({&page, &data, push});
            ++index;
        }
        grid->setRowStretch(RowsInAColumn, 1);
        groups->addWidget(group, place / GroupsInARow, place % GroupsInARow);
        ++place;
    }
    groups->setRowStretch(groups->rowCount(), 1);
    auto* scroll = new QScrollArea;
    scroll->setWidgetResizable(true);
    scroll->setFocusPolicy(Qt::NoFocus);
    setFocusProxy(entries_.front().Push);
    scroll->setFrameShape(QFrame::NoFrame);
    scroll->setWidget(body);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(scroll);
    Refresh();
}

// Kinds that the plan holds stand out in green, debts in red.
void ButtonNavigator::Refresh() {
    const Plan& plan = OpenPlan();
    for (const Entry& entry : entries_) {
        ButtonLook look;
        look.CaptionLeft = true;
        look.Text = entry.Data->Window == Opens::Sets ? Black : DarkGreen;
        if (entry.Data->Window == Opens::Sets && CountSets(plan, *entry.Data) > 0) {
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
        return HelpTopic::FirstNavigatorPage + static_cast<int>(entry.Group - Pages().data());
    }
    return HelpTopic::FirstNavigatorPage;
}

bool ButtonNavigator::ChooseOwner(int setType, int& ownerCode) {
    ownerCode = HasSpouse(OpenPlan()) ? AskPlanOwner(setType) : OwnerCode::Client;
    return ownerCode != 0;
}

}  // namespace zintra
