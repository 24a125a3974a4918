/*
 * Looks up typed text in one list of states with two finders and compares the entries they return.
 * FindChoice accepts a code or a beginning while the user types; FindNamedChoice judges the whole
 * text and refuses codes and ambiguous beginnings. Both return places, so the order of the list
 * matters.
 */
#include "platform/choices.h"

#include <gtest/gtest.h>

namespace zintra {
namespace {

const std::vector<std::string> kStates{
    "0--None",           "371--Arkansas",       "181--Arizona",
    "021--Cal:Resident", "036--Cal:NRes",       "311--Missouri",
    "431--Montana",      "041--New Jersey:Res", "043--New Jersey:NRes",
    "351--New Mexico",   "441--Tennessee",      "101--Washington DC",
    "211--West Virginia"};

TEST(Choices, AreFoundByNameCodeOrAbbreviation) {
    const struct {
        const char* Typed;
        const char* Found;  // in a list, while it is typed
        const char* Named;  // by the whole text
    } cases[] = {
        {"NJ", "041--New Jersey:Res", "041--New Jersey:Res"},
        {"mo", "311--Missouri", "311--Missouri"},
        {"Mon", "431--Montana", "431--Montana"},
        {"AZ", "181--Arizona", "181--Arizona"},
        {"CA", "021--Cal:Resident", "021--Cal:Resident"},
        {"T", "441--Tennessee", "441--Tennessee"},
        {"TX", "0--None", "0--None"},  // no income tax
        {"WA", "0--None", "0--None"},
        {"Flor", "0--None", "0--None"},
        {"Washington", "0--None", "0--None"},
        {"Was", "101--Washington DC", "101--Washington DC"},
        {"california", "021--Cal:Resident", "021--Cal:Resident"},
        {"21", "021--Cal:Resident", ""},  // its code, not the beginning of another one
        {"211", "211--West Virginia", ""},
        {"0", "0--None", ""},
        {"New", "041--New Jersey:Res", ""},  // which of them?
        {"new jersey", "041--New Jersey:Res", "041--New Jersey:Res"},
        {"043", "043--New Jersey:NRes", ""},  // a code, not a name
        {"", "0--None", ""},
        {"xyz", "", ""},
    };
    // Turns a negative place into an empty string, which keeps "nothing found" apart from
    // "0--None", a real entry at place 0.
    const auto at = [](int place) {
        return place < 0 ? std::string() : kStates[static_cast<std::size_t>(place)];
    };
    for (const auto& c : cases) {
        EXPECT_EQ(at(FindChoice(kStates, c.Typed)), c.Found) << c.Typed;
        EXPECT_EQ(at(FindNamedChoice(kStates, c.Typed)), c.Named) << c.Typed;
    }
    // The search begins at the given place, itself included: from 8 the entry at 8 fits. From 10
    // nothing fits up to the end, so it wraps round to place 0.
    EXPECT_EQ(at(FindChoice(kStates, "n", 8)), "043--New Jersey:NRes");
    EXPECT_EQ(at(FindChoice(kStates, "n", 10)), "0--None");
    EXPECT_EQ(at(FindChoice(kStates, "0", 3)), "0--None");
    EXPECT_EQ(FindChoice({"Yes", "Maybe"}, "ma"), 1) << "no list of states";
    EXPECT_EQ(FindNamedChoice({"S--Joint", "J--Single"}, "s"), -1) << "a code comes first";
    // Both names begin with 457, but in the second one it ends at the colon and so counts as the
    // whole name.
    EXPECT_EQ(FindNamedChoice({"16--457 plan with more", "15--457: usual plan"}, "457"), 1);
}

}  // namespace
}  // namespace zintra
