// Settings that outlive the program, addressed as registry values (a root name, a key
// path and a value name) or as entries of an INI file (its path, a section and a key).
// Registry values lie in one file of the work folder. No operation shows a message or
// raises an error: each returns a code, and a read that fails leaves the default.
//
// Types: 'S' text, 'B' yes or no, 'D' a whole number of 16 bits. An empty text in the registry
// reads as the default.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "platform/files.h"
#include "platform/ini_file.h"

namespace zintra {

using SettingValue = std::variant<std::string, bool, std::int32_t>;

namespace SettingResult {
inline constexpr int Success = 0;
inline constexpr int NotFound = 2;
inline constexpr int AccessDenied = 5;
inline constexpr int BadValue = 13;   // it doesn't convert to the type, or has no place in a line
inline constexpr int MoreData = 234;  // the stored value is longer than the type
inline constexpr int NoRoot = 99;
}  // namespace SettingResult

class SettingsStore {
  public:
    explicit SettingsStore(Files& files) : files_(files) {}

    int ReadSetting(std::string_view root, std::string_view key, std::string_view valueName,
                    char type, const SettingValue& byDefault, SettingValue& value);
    int WriteSetting(std::string_view root, std::string_view key, std::string_view valueName,
                     char type, const SettingValue& value);
    // Several texts of a registry key with one write.
    int WriteTexts(std::string_view root, std::string_view key,
                   const std::vector<std::pair<std::string, std::string>>& texts);
    // All values of a key or section: name, "=", value and NUL each, and one more NUL.
    int ReadAllSettings(std::string_view root, std::string_view section, std::string& result);
    // Registry only; the key must have no keys below it.
    int DeleteSettingsKey(std::string_view root, std::string_view parentKey,
                          std::string_view subKey);

    // A registry file that holds anything but settings is kept as Registry.OLD, and a new one
    // begins. False when there is nothing wrong.
    bool SetDamagedAside();

    // The common case: a text with its default.
    std::string Text(std::string_view root, std::string_view key, std::string_view valueName,
                     std::string_view byDefault = "");

  private:
    Path RegistryFile() const;
    std::optional<IniFile> Load(const Path& path) const;  // nothing when it can't be read
    template <typename Change>
    int Update(const Path& path, Change change);

    Files& files_;
};

}  // namespace zintra
