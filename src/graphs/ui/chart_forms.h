// What the planner can set for each kind of chart: one description for each form and its fields.
#pragma once

#include <string>
#include <vector>

namespace zintra {

struct ChartField {
    enum class Kind {
        Switch,
        Number,
        List,  // numbers from `Lowest` on
        Text,
        Color,
        Font,     // name, size, colour and four switches
        Fill,     // style, and how it changes
        Picture,  // one file, or several that are chosen by number
    };
    Kind Shown = Kind::Switch;
    std::vector<std::string> Keys;  // in the settings file
    std::string Caption;
    double Lowest = 0;
    double Highest = 0;
    int Decimals = 0;
    std::vector<std::string> Choices = {};
    std::string Heading = {};  // above the field
    // The format that shows what the field does, where the usual preview can't: kind and number.
    std::string SeenIn = {};
    int SeenInNumber = 0;

    bool IsAboutLabels() const { return Keys.front() == "LFont"; }
};

struct ChartForm {
    int Number = 0;       // of its preview, and its button
    std::string Section;  // in the settings file; also the first tab
    std::string Name;     // "Combination Charts": the button, and its help
    std::string Picture;  // of the button
    std::string Caption;  // of the window
    std::vector<ChartField> Fields;
    std::string NameInTips = {};  // where it isn't the section's
};

const std::vector<ChartForm>& ChartForms();

struct ChartTab {
    std::string Caption;
    std::vector<ChartField> Fields;
};
// The form's own tab and the four that all forms have.
std::vector<ChartTab> TabsOf(const ChartForm& form);

}  // namespace zintra
