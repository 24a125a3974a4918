#include "core/tables/window_help.h"

#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

std::string Unescaped(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const char code = text[++i];
        plain += code == 'n' ? CrLf : code == 's' ? " " : std::string(1, code);
    }
    return plain;
}

}  // namespace

WindowHelp::WindowHelp(const Files& files, std::string_view window) {
    enum Column { Window, Topic, Choice, Field, Title, Text, ColumnCount };
    const auto table = files.TryRead(files.ProgramDirectory / "Help" / "window-help.tsv");
    bool ofWindow = false;
    for (const std::vector<std::string>& cells : TableRows(table.value_or(""))) {
        if (cells.size() < ColumnCount) continue;
        if (!cells[Window].empty()) {
            ofWindow = cells[Window] == window;
            if (!ofWindow) continue;
            const int topic = RoundToInt(LeadingNumber(cells[Topic]));
            entries_.push_back(
                {topic, cells[Choice], {Unescaped(cells[Title]), Unescaped(cells[Text])}});
        } else if (ofWindow) {  // the next paragraph
            entries_.back().Help.Text += CrLf + CrLf + Unescaped(cells[Text]);
        }
    }
}

WindowHelp::Page WindowHelp::Find(int topic, std::string_view choice) const {
    Page page;
    for (const Entry& entry : entries_) {
        if (entry.Topic != topic) continue;
        if (entry.Choice == choice) return entry.Help;
        if (entry.Choice.empty()) page = entry.Help;
    }
    return page;
}

}  // namespace zintra
