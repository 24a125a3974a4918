// The help book: its pages and topics, and the page of the states with their notes and inputs.
// StateDoc.xml holds the same notes for the window that shows them beside the state tax code.
#include <map>

#include "platform/text.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {
namespace {

struct State {
    std::string Notes;
    std::string Codes;
    std::string Inputs;  // rows of its table
};

std::string Notes(const SourceTable::Row& row) {
    std::string notes = row.Text("notes");
    for (const char* paragraph : {"entries", "estates"}) {
        if (!row.Empty(paragraph)) notes += "\n\n" + row.Text(paragraph);
    }
    return notes;
}

// By name, which is the order of the page.
std::map<std::string, State> ReadStates(const Folders& folders) {
    std::map<std::string, State> states;
    const SourceTable notes(folders.Sources / "help" / "state-notes.tsv");
    for (const auto& row : notes.Rows()) {
        states[row.Text("state")] = {Notes(row), row.Text("codes"), ""};
    }
    const SourceTable inputs(folders.Sources / "state-groups.tsv");
    for (const auto& row : inputs.Rows()) {
        const int line = row.Whole("line", 0, 1000);
        const auto state = states.find(row.Text("state"));
        if (state == states.end() || line < 243 || line > 253) continue;
        state->second.Inputs += "| " + row.Text("name") + " | " + row.Text("help_line") + " |\n";
    }
    return states;
}

std::string EscapedForXml(std::string_view text) {
    return Replace(Replace(Replace(text, "&", "&amp;"), "<", "&lt;"), "\"", "&quot;");
}

void CheckTopics(const std::filesystem::path& help, const std::string& statesPage) {
    const SourceTable topics(help / "topics.tsv");
    for (const auto& row : topics.Rows()) {
        const std::string page = row.Text("page");
        const std::string text = page == "state-taxes.md" ? statesPage : ReadFile(help / page);
        if (("\n" + text).find("# " + row.Text("heading") + "\n") == std::string::npos) {
            row.Refuse("the page has no heading \"" + row.Text("heading") + "\"");
        }
    }
}

// A row without a window is a further paragraph of the one above.
void CheckWindowHelp(const SourceTable& windows) {
    bool begun = false;
    for (const auto& row : windows.Rows()) {
        begun = begun || !row.Text("window").empty();
        if (!begun || row.Text("text").empty()) row.Refuse("a text needs a window above it");
        if (row.Text("window").empty() != row.Text("title").empty()) {
            row.Refuse("a window's text needs a title");
        }
    }
}

// What each kind of data is for, as the list of further kinds tells it.
std::string KindsOfData(const SourceTable& lines) {
    std::string kinds = "line\tmeaning\n";
    for (const auto& row : lines.Rows()) {
        if (row.Text("kind") != "input") continue;
        std::string meaning = row.Text("meaning");
        if (meaning.empty()) row.Refuse("the planner needs its meaning");
        meaning.front() = UpperCase(meaning.substr(0, 1)).front();
        kinds += row.Text("line") + "\t" + meaning + ".\n";
    }
    return kinds;
}

// --- The chart forms ----------------------------------------------------------------------------

constexpr std::string_view kBetweenParagraphs = "\\n\\n\\s\\n\\n";

// The texts by name, with the texts that they name in braces.
std::map<std::string, std::string> ReadChartTexts(const SourceTable& table) {
    std::map<std::string, std::string> texts;
    std::string name;
    for (const auto& row : table.Rows()) {
        std::string text = row.Text("text");
        for (std::size_t open = text.find('{'); open != text.npos; open = text.find('{')) {
            const std::size_t close = text.find('}', open);
            const auto other = texts.find(text.substr(open + 1, close - open - 1));
            if (other == texts.end()) row.Refuse("a text in braces has to stand above");
            text.replace(open, close - open + 1, other->second);
        }
        const bool goesOn = row.Empty("name");
        if (!goesOn) name = row.Text("name");
        if (goesOn == !texts.contains(name)) row.Refuse("a name has to stand once");
        texts[name] += goesOn ? std::string(kBetweenParagraphs) + text : text;
    }
    return texts;
}

// A row for each tab of each form, as in window-help.tsv.
std::string ChartHelp(const std::filesystem::path& help) {
    constexpr std::string_view kAllForms = "all charts";
    const std::map<std::string, std::string> texts =
        ReadChartTexts(SourceTable(help / "chart-help.tsv"));
    std::map<std::string, std::map<std::string, std::string>> pages;  // by form and tab
    const SourceTable table(help / "chart-help-pages.tsv");
    for (const auto& row : table.Rows()) {
        std::string page;
        for (const std::string& name : Split(row.Text("paragraphs") + "; buttons", ';')) {
            const auto text = texts.find(std::string(Trim(name)));
            if (text == texts.end()) row.Refuse("there is no text \"" + name + "\"");
            page += (page.empty() ? "" : std::string(kBetweenParagraphs)) + text->second;
        }
        for (const std::string& tab : Split(row.Text("tabs"), ',')) {
            pages[row.Text("form")][std::string(Trim(tab))] = row.Text("title") + "\t" + page;
        }
    }
    std::string rows;
    for (auto& [form, tabs] : pages) {
        if (form == kAllForms) continue;
        if (form.ends_with("Charts"))
            tabs.insert(pages[std::string(kAllForms)].begin(), pages[std::string(kAllForms)].end());
        for (const auto& [tab, page] : tabs) rows += form + "\t" + tab + "\t\t\t" + page + "\n";
    }
    return rows;
}

}  // namespace

void CompileHelp(const Folders& folders) {
    const std::filesystem::path help = folders.Sources / "help";
    std::string page = ReadFile(help / "state-taxes.md");
    std::string notes = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<states>\n";
    for (const auto& [name, state] : ReadStates(folders)) {
        page += "\n## " + name + "\n\n" + state.Notes + "\n";
        if (!state.Inputs.empty())
            page += "\n| Input | What to enter |\n|---|---|\n" + state.Inputs;
        for (const std::string& code : Split(state.Codes, ' ')) {
            const std::string plain = Replace(state.Notes, "`", "");
            notes += "<state code=\"" + code + "\">" + EscapedForXml(plain) + "</state>\n";
        }
    }
    notes += "</states>\n";

    std::filesystem::create_directories(folders.Program / "Help");
    for (const auto& entry : std::filesystem::directory_iterator(help)) {
        const std::string name = entry.path().filename().string();
        if (entry.path().extension() != ".md" || name == "README.md") continue;
        WriteFile(folders.Program / "Help" / name,
                  name == "state-taxes.md" ? Utf8FromText(page) : ReadFile(entry.path()));
    }
    CheckTopics(help, Utf8FromText(page));
    WriteFile(folders.Program / "Help" / "topics.tsv", ReadFile(help / "topics.tsv"));
    WriteFile(folders.Program / "Help" / "kinds.tsv",
              KindsOfData(SourceTable(folders.Sources / "lines.tsv")));
    CheckWindowHelp(SourceTable(help / "window-help.tsv"));
    WriteFile(folders.Program / "Help" / "window-help.tsv",
              ReadFile(help / "window-help.tsv") + ChartHelp(help));
    WriteFile(folders.Program / "Readme for Updates.txt",
              ReadFile(help / "readme-for-updates.txt"));
    WriteFile(folders.Program / "StateDoc.xml", Utf8FromText(notes));
}

}  // namespace zintra::data
