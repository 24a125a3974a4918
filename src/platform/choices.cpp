/*
 * Turns text typed at a list of choices into a place in that list, or -1. Both searches ask first
 * for a state called just so, then go through the codes or names of the choices, and try last a
 * state whose name begins with the text. FindChoice takes the first hit on its way round the list,
 * while FindNamedChoice gives up when a code was typed or when several names begin alike. Nothing
 * is kept between calls.
 */
#include "platform/choices.h"

#include <algorithm>
#include <optional>

#include "platform/text.h"

namespace zintra {

namespace {

struct State {
    std::string_view Abbreviation;
    std::string_view Name;
    std::string_view ShortName = Name;  // as the choices have it
};
// The order counts where a beginning fits several states, since FindState takes the first: "New"
// means New Hampshire, and "Wash" means Washington DC.
constexpr State kStates[] = {
    {"AK", "Alaska"},
    {"AL", "Alabama"},
    {"AR", "Arkansas"},
    {"AZ", "Arizona"},
    {"CA", "California", "Cal"},
    {"CO", "Colorado"},
    {"CT", "Connecticut"},
    {"DC", "Washington DC"},
    {"DE", "Delaware"},
    {"FL", "Florida"},
    {"GA", "Georgia"},
    {"HI", "Hawaii"},
    {"IA", "Iowa"},
    {"ID", "Idaho"},
    {"IL", "Illinois"},
    {"IN", "Indiana"},
    {"KS", "Kansas"},
    {"KY", "Kentucky"},
    {"LA", "Louisiana"},
    {"MA", "Massachusetts"},
    {"MD", "Maryland"},
    {"ME", "Maine"},
    {"MI", "Michigan"},
    {"MN", "Minnesota"},
    {"MO", "Missouri"},
    {"MS", "Mississippi"},
    {"MT", "Montana"},
    {"NC", "North Carolina"},
    {"ND", "North Dakota"},
    {"NE", "Nebraska"},
    {"NH", "New Hampshire"},
    {"NJ", "New Jersey"},
    {"NM", "New Mexico"},
    {"NV", "Nevada"},
    {"NY", "New York"},
    {"OH", "Ohio"},
    {"OK", "Oklahoma"},
    {"OR", "Oregon"},
    {"PA", "Pennsylvania"},
    {"RI", "Rhode Island"},
    {"SC", "South Carolina"},
    {"SD", "South Dakota"},
    {"TN", "Tennessee"},
    {"TX", "Texas"},
    {"UT", "Utah"},
    {"VA", "Virginia"},
    {"VT", "Vermont"},
    {"WA", "Washington"},
    {"WI", "Wisconsin"},
    {"WV", "West Virginia"},
    {"WY", "Wyoming"},
};

// In "041--New Jersey:NRes" the mark stands at 3, so the name starts at 5. A choice without the
// mark is all name. The result is a view into the choice and must not outlive it.
std::string_view NameOf(std::string_view choice) {
    const std::size_t codeEnd = choice.find("--");
    return codeEnd == choice.npos ? choice : choice.substr(codeEnd + 2);
}

// Without what tells several choices of a state apart: "New Jersey" of "041--New Jersey:NRes".
std::string_view MainNameOf(std::string_view choice) {
    return Trim(NameOf(choice).substr(0, NameOf(choice).find(':')));
}

bool BeginsWith(std::string_view text, std::string_view beginning) {
    return SameText(text.substr(0, beginning.size()), beginning);
}

int PlaceOfMainName(const std::vector<std::string>& choices, std::string_view name) {
    const auto found = std::ranges::find_if(
        choices, [&](std::string_view choice) { return SameText(MainNameOf(choice), name); });
    return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}

// Without leading zeros: 21 for "021--Cal:Resident".
bool HasCode(std::string_view choice, std::string_view code) {
    // Only digits can be a code. The test for empty text keeps it from matching a choice that
    // starts with "--".
    if (code.empty() || code.find_first_not_of("0123456789") != code.npos) return false;
    while (choice.starts_with('0') && !choice.starts_with("0--")) choice.remove_prefix(1);
    // The mark is compared too, so that 4 doesn't find "41--". One zero was left standing before
    // it, so 0 still finds "000--".
    return choice.starts_with(std::string(code) + "--");
}

bool IsCalled(const State& state, std::string_view typed) {
    return SameText(state.Abbreviation, typed) || SameText(state.Name, typed);
}

bool BeginsLike(const State& state, std::string_view typed) {
    return BeginsWith(state.Name, typed);
}

// The place of the first such state. One that a list of states lacks has no income tax. Nothing
// when the text means no state, or the list has none.
std::optional<int> FindState(const std::vector<std::string>& choices, std::string_view typed,
                             bool (*isMeant)(const State&, std::string_view)) {
    const auto* state = std::ranges::find_if(
        kStates, [&](const State& candidate) { return isMeant(candidate, typed); });
    const auto placeOf = [&](const State& any) { return PlaceOfMainName(choices, any.ShortName); };
    const auto isThere = [&](const State& any) { return placeOf(any) >= 0; };
    // A list that names no state at all isn't about states, so a typed "IN" or "OR" goes on to the
    // ordinary search.
    if (state == std::end(kStates) || std::ranges::none_of(kStates, isThere)) return std::nullopt;
    // With "021--Cal:Resident" and "None" in the list, "TX" leads to "None". Without a "None" the
    // result holds -1, which differs from no result: the caller returns it and searches no
    // further.
    return isThere(*state) ? placeOf(*state) : PlaceOfMainName(choices, "None");
}

}  // namespace

int FindChoice(const std::vector<std::string>& choices, std::string_view typed, int from) {
    if (const std::optional<int> state = FindState(choices, typed, IsCalled)) return *state;
    // Whole codes are tried before beginnings: 41 finds "041--New Jersey" even where a "410--"
    // stands earlier in the list.
    const auto code = std::ranges::find_if(
        choices, [&](std::string_view choice) { return HasCode(choice, typed); });
    if (code != choices.end()) return static_cast<int>(code - choices.begin());
    const int count = static_cast<int>(choices.size());
    for (int i = 0; i < count; ++i) {
        // From place 3 of 5 the order is 3, 4, 0, 1, 2. The start must not be negative. An empty
        // list never gets here, so nothing is divided by zero.
        const int place = (from + i) % count;
        const std::string& choice = choices[static_cast<std::size_t>(place)];
        if (BeginsWith(choice, typed) || BeginsWith(NameOf(choice), typed)) return place;
    }
    // "Calif" begins no choice that reads "Cal", but it does begin the state's full name, which
    // leads there.
    return FindState(choices, typed, BeginsLike).value_or(-1);
}

int FindNamedChoice(const std::vector<std::string>& choices, std::string_view typed) {
    typed = Trim(typed);
    const auto isCode = [&](std::string_view choice) {
        // Where a choice has no mark, all of it counts as its code, so text that already equals
        // such a choice gets -1.
        return SameText(choice.substr(0, choice.find("--")), typed);
    };
    if (typed.empty() || std::ranges::any_of(choices, isCode)) return -1;
    if (const std::optional<int> state = FindState(choices, typed, IsCalled)) return *state;
    // A full name wins over longer ones that begin with it: "Single" is found although "Single
    // parent" is there too.
    if (const int whole = PlaceOfMainName(choices, typed); whole >= 0) return whole;
    const auto isMeant = [&](std::string_view choice) { return BeginsWith(NameOf(choice), typed); };
    const auto first = std::ranges::find_if(choices, isMeant);
    if (first == choices.end()) return FindState(choices, typed, BeginsLike).value_or(-1);
    // With "Married joint" and "Married separate" in the list, "Married" fits two and gives -1,
    // while "Married s" gives the second.
    const bool only = std::ranges::count_if(choices, isMeant) == 1;
    return only ? static_cast<int>(first - choices.begin()) : -1;
}

}  // namespace zintra
