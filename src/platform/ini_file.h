// The content of an INI file: sections of "key=value" lines. Sections and keys are found
// without regard to case; comments, blank lines and order survive a change.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace zintra {

class IniFile {
  public:
    explicit IniFile(std::string_view content = {});

    bool Has(std::string_view section, std::string_view key) const;
    // The value without the blanks or the pair of quotes around it.
    std::string Text(std::string_view section, std::string_view key,
                     std::string_view byDefault = "") const;
    // The whole number at the start of the value, 0 when it begins with none; the default also
    // stands for an empty value.
    int Number(std::string_view section, std::string_view key, int byDefault = 0) const;
    std::vector<std::pair<std::string, std::string>> Section(std::string_view section) const;
    // Adds the section and the key where they are missing. Raises InvalidCall for a name or a
    // value that its line couldn't hold.
    void Set(std::string_view section, std::string_view key, std::string_view value);
    void Remove(std::string_view section, std::string_view key);

    std::vector<std::string> SectionNames() const;
    bool HasSection(std::string_view section) const { return Find(section) != nullptr; }
    void AddSection(std::string_view section) { Added(section); }  // an existing one stays
    void RemoveSection(std::string_view section);

    std::string Content() const;  // lines ended by CR LF

  private:
    struct Line {
        std::string Raw;
        std::string Key;  // "" for comments and whatever else isn't a setting
        std::string Value;
    };
    struct Block {
        std::string Heading;  // "" for the lines above the first section
        std::string Name;
        std::vector<Line> Lines;
    };
    static Line Parsed(std::string_view line);
    const Block* Find(std::string_view section) const;
    const Line* Find(std::string_view section, std::string_view key) const;
    Block& Added(std::string_view section);

    std::vector<Block> blocks_;
};

}  // namespace zintra
