#include "platform/ini_file.h"

#include <algorithm>

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

std::string_view WithoutBlanks(std::string_view text) {
    const std::size_t first = text.find_first_not_of(" \t");
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(" \t") - first + 1);
}

bool IsQuoted(std::string_view value) {
    return value.size() >= 2 && value.front() == value.back() &&
           (value.front() == '"' || value.front() == '\'');
}

void Refuse(bool refused, std::string_view what) {
    if (refused) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "An INI file can't hold \"" + std::string(what) + "\"");
    }
}

bool HasLineEnd(std::string_view text) {
    return text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos;
}

}  // namespace

IniFile::IniFile(std::string_view content) : blocks_(1) {
    while (!content.empty()) {
        const std::size_t end = std::min(content.find('\n'), content.size());
        std::string_view line = content.substr(0, end);
        content.remove_prefix(std::min(end + 1, content.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);

        const std::string_view trimmed = WithoutBlanks(line);
        const std::size_t bracket = trimmed.rfind(']');
        if (trimmed.starts_with('[') && bracket != trimmed.npos) {
            blocks_.push_back({std::string(line), std::string(trimmed.substr(1, bracket - 1)), {}});
        } else {
            blocks_.back().Lines.push_back(Parsed(line));
        }
    }
}

IniFile::Line IniFile::Parsed(std::string_view line) {
    const std::size_t equals = line.find('=');
    const std::string_view key = WithoutBlanks(line.substr(0, equals));
    if (equals == line.npos || key.starts_with(';')) return {std::string(line), "", ""};
    std::string_view value = WithoutBlanks(line.substr(equals + 1));
    if (IsQuoted(value)) value = value.substr(1, value.size() - 2);
    return {std::string(line), std::string(key), std::string(value)};
}

const IniFile::Block* IniFile::Find(std::string_view section) const {
    for (const Block& block : blocks_) {
        if (!block.Heading.empty() && SameText(block.Name, section)) return &block;
    }
    return nullptr;
}

const IniFile::Line* IniFile::Find(std::string_view section, std::string_view key) const {
    const Block* block = Find(section);
    if (block == nullptr || key.empty()) return nullptr;
    for (const Line& line : block->Lines) {
        if (SameText(line.Key, key)) return &line;
    }
    return nullptr;
}

bool IniFile::Has(std::string_view section, std::string_view key) const {
    return Find(section, key) != nullptr;
}

std::string IniFile::Text(std::string_view section, std::string_view key,
                          std::string_view byDefault) const {
    const Line* line = Find(section, key);
    return line == nullptr ? std::string(byDefault) : line->Value;
}

int IniFile::Number(std::string_view section, std::string_view key, int byDefault) const {
    const Line* line = Find(section, key);
    if (line == nullptr || line->Value.empty()) return byDefault;
    const std::size_t end = line->Value.find_first_not_of("0123456789", 1);
    const double number = LeadingNumber(std::string_view(line->Value).substr(0, end));
    return static_cast<int>(std::clamp<double>(number, INT32_MIN, INT32_MAX));
}

std::vector<std::pair<std::string, std::string>> IniFile::Section(std::string_view section) const {
    std::vector<std::pair<std::string, std::string>> settings;
    if (const Block* block = Find(section)) {
        for (const Line& line : block->Lines) {
            if (!line.Key.empty()) settings.emplace_back(line.Key, line.Value);
        }
    }
    return settings;
}

void IniFile::Set(std::string_view section, std::string_view key, std::string_view value) {
    key = WithoutBlanks(key);
    Refuse(key.empty() || key.find('=') != key.npos || key.starts_with(';') ||
               key.starts_with('[') || HasLineEnd(key),
           key);
    Refuse(HasLineEnd(value), value);
    // Quotes keep what reading would take off.
    const bool quoted = IsQuoted(value) || WithoutBlanks(value) != value;
    const std::string written = quoted ? "\"" + std::string(value) + "\"" : std::string(value);
    std::vector<Line>& lines = Added(section).Lines;
    const auto present = std::find_if(lines.begin(), lines.end(),
                                      [&](const Line& line) { return SameText(line.Key, key); });
    if (present != lines.end()) {
        *present = Parsed(present->Key + "=" + written);
        return;
    }
    auto end = lines.end();  // blank lines before the next section stay there
    while (end != lines.begin() && WithoutBlanks(std::prev(end)->Raw).empty()) --end;
    lines.insert(end, Parsed(std::string(key) + "=" + written));
}

void IniFile::Remove(std::string_view section, std::string_view key) {
    if (!Has(section, key)) return;
    std::erase_if(Added(section).Lines, [&](const Line& line) { return SameText(line.Key, key); });
}

std::vector<std::string> IniFile::SectionNames() const {
    std::vector<std::string> names;
    for (const Block& block : blocks_) {
        if (!block.Heading.empty()) names.push_back(block.Name);
    }
    return names;
}

IniFile::Block& IniFile::Added(std::string_view section) {
    if (const Block* present = Find(section)) {
        return blocks_[static_cast<std::size_t>(present - blocks_.data())];
    }
    Refuse(HasLineEnd(section), section);
    blocks_.push_back({"[" + std::string(section) + "]", std::string(section), {}});
    return blocks_.back();
}

void IniFile::RemoveSection(std::string_view section) {
    std::erase_if(blocks_, [&](const Block& block) {
        return !block.Heading.empty() && SameText(block.Name, section);
    });
}

std::string IniFile::Content() const {
    std::string content;
    for (const Block& block : blocks_) {
        if (!block.Heading.empty()) content += block.Heading + CrLf;
        for (const Line& line : block.Lines) content += line.Raw + CrLf;
    }
    return content;
}

}  // namespace zintra
