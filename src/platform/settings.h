// Settings that outlive the program, addressed as registry values (a root name, a key
// path and a value name) or as entries of an INI file (its path, a section and a key).
// Registry values lie in one file of the work folder. No operation shows a message or
// raises an error: each returns a code, and a read that fails leaves the default.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

#include "platform/files.h"

namespace zintra {

using SettingValue = std::variant<std::string, bool, std::int32_t>;

namespace SettingResult {
inline constexpr int Success = 0;
inline constexpr int NotFound = 2;
inline constexpr int AccessDenied = 5;
inline constexpr int MoreData = 234;
inline constexpr int NoRoot = 99;
}  // namespace SettingResult

class SettingsStore {
  public:
    explicit SettingsStore(Files& files) : files_(files) {}

    int ReadSetting(std::string_view root, std::string_view key, std::string_view valueName,
                    char type, const SettingValue& byDefault, SettingValue& value);
    int WriteSetting(std::string_view root, std::string_view key, std::string_view valueName,
                     char type, const SettingValue& value);
    // All values of a key or section: name, "=", value and NUL each, and one more NUL.
    int ReadAllSettings(std::string_view root, std::string_view section, std::string& result);
    int DeleteSettingsKey(std::string_view root, std::string_view parentKey,
                          std::string_view subKey);

    // The common case: a text with its default.
    std::string Text(std::string_view root, std::string_view key, std::string_view valueName,
                     std::string_view byDefault = "");

  private:
    Files& files_;
};

}  // namespace zintra
