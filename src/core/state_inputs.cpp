#include "core/state_inputs.h"

#include <algorithm>

#include "core/names.h"
#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

template <typename Visit>
void ForEachInput(const Plan& plan, Visit visit) {
    for (int line = Line::StateAdjustment1; line <= Line::StateAdjustment11; ++line) {
        for (const int setLine : plan.SetLinesOf(line)) visit(line, setLine);
    }
}

}  // namespace

std::vector<int> StateGroupsOf(const Plan& plan) {
    const auto codeOf = [&](int year) {
        return RoundToInt(plan.GetLineValue(Line::StateTaxCode, year));
    };
    int first = 1;
    while (first < plan.PlanYears() && codeOf(first) <= 0) ++first;
    std::vector<int> groups;
    for (int year = 0; year <= plan.PlanYears(); ++year) {
        groups.push_back(StateGroupOf(codeOf(MaxInt(year, first))));
    }
    return groups;
}

StateInputYears::StateInputYears(const Plan& plan, const std::vector<int>& groups) {
    const int last = static_cast<int>(groups.size()) - 1;
    if (std::ranges::count(groups, groups.front()) == last + 1) return;
    const StateDictionary& states = plan.Station().States;
    ForEachInput(plan, [&](int line, int setLine) {
        EntryTexts texts;
        plan.ReadSetLineTexts(setLine, texts);
        Foreign foreign{line, setLine, {}};
        int madeFor = groups.front();
        for (int year = 1; year <= last; ++year) {
            const int group = groups[static_cast<std::size_t>(year)];
            if (year == 1 || texts[year] != texts[year - 1]) madeFor = group;
            foreign.Years[static_cast<std::size_t>(year)] =
                states.InputName(line, madeFor) != states.InputName(line, group);
        }
        if (foreign.Years.any()) foreign_.push_back(foreign);
    });
}

bool StateInputYears::Counts(int setLine, int yearIndex) const {
    return std::ranges::none_of(foreign_, [&](const Foreign& foreign) {
        return foreign.SetLine == setLine && foreign.Years[static_cast<std::size_t>(yearIndex)];
    });
}

bool StateInputYears::HasForeignEntry(int line, int yearIndex) const {
    return std::ranges::any_of(foreign_, [&](const Foreign& foreign) {
        return foreign.Line == line && foreign.Years[static_cast<std::size_t>(yearIndex)];
    });
}

std::string HelpOfStateInput(const Plan& plan, int line) {
    const StateDictionary& states = plan.Station().States;
    std::string text;
    std::vector<int> told;
    for (const int group : StateGroupsOf(plan)) {
        if (!states.HasInput(line, group) || std::ranges::find(told, group) != told.end()) continue;
        told.push_back(group);
        const int position = states.HelpPosition(line, group);
        if (position > 0) text += states.ReadHelpText(position);
    }
    return text.empty() ? states.ReadHelpText(0) : text;
}

std::string DescribeChangedInputs(const Plan& plan, const std::vector<int>& groupsBefore) {
    const std::vector<int> groups = StateGroupsOf(plan);
    std::vector<std::string> changed;
    if (groups == groupsBefore || groups.size() != groupsBefore.size()) return "";
    const StateDictionary& states = plan.Station().States;
    const StateInputYears before(plan, groupsBefore);
    const StateInputYears now(plan, groups);
    ForEachInput(plan, [&](int line, int setLine) {
        for (int year = 1; year <= plan.PlanYears(); ++year) {
            const auto at = static_cast<std::size_t>(year);
            const std::string& name = states.InputName(line, groupsBefore[at]);
            const std::string& newName = states.InputName(line, groups[at]);
            if (plan.GetSetLineValue(setLine, year) == 0 || !before.Counts(setLine, year)) continue;
            if (!states.HasInput(line, groupsBefore[at]) || name == newName) continue;
            std::string text = name + ": ";
            if (!now.Counts(setLine, year) || !states.HasInput(line, groups[at])) {
                text += "no longer counts from " + std::to_string(plan.CalendarYear(year)) + " on";
            } else {
                text += "now counts as " + newName;
            }
            changed.push_back(text);
            return;
        }
    });
    if (changed.empty()) return "";
    return "Each state has inputs of its own. Please look at these entries under State Inputs:" +
           ListLines(changed);
}

}  // namespace zintra
