// The pages of the data navigator: which kinds of data a planner finds where, and what stands
// beside each.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "core/names.h"
#include "core/plan.h"

namespace zintra {

enum class Opens {
    Sets,            // the input form on the sets of the type
    Identification,  // the dialogs of the plan's parameters
    TaxParameters,
    Horizon,
    Firm,
    ClientData,    // identification and firm together
    TaxTechnical,  // taxes and horizon together
    StateInputs,   // the kinds of data that belong to the plan's state
    OtherKinds,    // all kinds without a button of their own
};

// Data > Tabs shows a page at a time, Data > Buttons all at once. They differ in a few buttons.
enum class NavigatorStyle { Tabs, Buttons };

struct NavigatorButton {
    const char* Caption;
    int SetType;
    const char* StatusCaption = "";  // how the status bar calls it
    Opens Window = Opens::Sets;
    ShownKinds Kind = {};  // of the set types that serve two kinds
    bool OneOfTwo = false;
    // Of a button that stands for a part of its set: the line of the item that the form begins
    // with, and the entry index of the row.
    int FirstItem = 0;
    int FirstEntry = 0;
    std::optional<NavigatorStyle> OnlyIn = std::nullopt;
    const char* StatusOnButtons = nullptr;  // where the button style calls it otherwise

    bool StandsIn(NavigatorStyle style) const { return OnlyIn.value_or(style) == style; }
};

struct NavigatorPage {
    const char* Name;
    std::span<const NavigatorButton> Buttons;
};
std::span<const NavigatorPage> NavigatorPages();

// Data sets of the button in the current profile. A set without a kind is of the ordinary one.
int CountSets(const Plan& plan, const NavigatorButton& button);
// "Bank Accounts (2)"; in a what-if profile with the number of those that it has changed:
// "Bank Accounts (2, 1 own)".
std::string CaptionWithCount(const Plan& plan, const NavigatorButton& button);
// Their sum in the first year, or what the General page says of the plan; may be empty.
std::string ButtonSummary(const Plan& plan, const NavigatorButton& button);

// What kind of amounts a set type holds, such as "Liquid"; empty when it has none.
std::string SetTypeCharacter(int setType);

}  // namespace zintra
