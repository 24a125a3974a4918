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
    std::string Text(std::string_view section, std::string_view key,
                     std::string_view byDefault = "") const;
    // The whole number at the start of the value, 0 when it has none.
    int Number(std::string_view section, std::string_view key, int byDefault = 0) const;
    std::vector<std::pair<std::string, std::string>> Section(std::string_view section) const;
    void Set(std::string_view section, std::string_view key, std::string_view value);
    void Remove(std::string_view section, std::string_view key);

    std::string Content() const;  // lines ended by CR LF

  private:
    std::vector<std::string> lines_;
};

}  // namespace zintra
