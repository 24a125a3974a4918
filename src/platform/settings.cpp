/*
 * Reads and changes named settings, either in a registry that is itself kept as an INI file or in
 * another INI file, depending on whether the root is one of the registry names. Reads go through
 * Load and put the default in place before anything can fail. Writes and deletions go through
 * Update, which loads, changes and replaces the file under one lock. Registry values pass through
 * Encoded on the way in and through Parsed and Decode on the way out, while entries of other INI
 * files are handled as plain text.
 */
#include "platform/settings.h"

#include <array>
#include <charconv>
#include <cstring>
#include <optional>

#include "platform/error.h"
#include "platform/ini_file.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr std::array<std::string_view, 6> kRegistryRoots = {"HKCU", "HKLM", "HKU",
                                                            "HKDD", "HKCC", "HKCR"};
// Limits texts read from an INI file that isn't the registry, a default included. Writing doesn't
// cut them.
constexpr std::size_t kLongestIniText = 254;

// Decides between the two kinds of storage: a root that isn't in the list is taken as the path of
// an INI file.
bool IsRegistry(std::string_view root) {
    for (const std::string_view name : kRegistryRoots) {
        if (SameText(root, name)) return true;
    }
    return false;
}

// The registry file has a section for each key, named by root and path, and a line for each
// value: its name, "=", its type and ":", then the value. What such a line can't hold stands as
// "%" and two hexadecimal digits.
std::string Escaped(std::string_view text, std::string_view alsoEscaped = "") {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string escaped;
    for (const char c : text) {
        // Unsigned, since a char above 127 may be negative: it would then count as a control
        // character and index digits below 0.
        const auto code = static_cast<unsigned char>(c);
        // The percent sign is escaped too, or Unescaped couldn't tell it from the start of a code:
        // "%" (37) becomes "%25", a tab "%09".
        if (code < ' ' || c == '%' || alsoEscaped.find(c) != alsoEscaped.npos) {
            escaped.append({'%', digits[code / 16], digits[code % 16]});
        } else {
            escaped += c;
        }
    }
    return escaped;
}

std::string Unescaped(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        int code = 0;
        const char* digits = text.data() + i + 1;
        // Both digits must be there and both must be used up, otherwise the percent sign stands
        // for itself: "%41" gives "A", but "5%" and "%4G" stay as they are.
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            plain += static_cast<char>(code);
            i += 2;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

// Closing backslashes are dropped, so that a key has one section name however it was written. An
// empty key gives the root alone: "HKCU\" becomes "HKCU".
std::string SectionOf(std::string_view root, std::string_view key) {
    const std::string section = UpperCase(root) + "\\" + Escaped(key);
    return section.substr(0, section.find_last_not_of('\\') + 1);
}

// "@" is the value without a name.
std::string LineName(std::string_view valueName) {
    // Besides the usual characters, those that could end the name or give the line another meaning
    // are escaped. A value really named "@" becomes "%40" and so can't be mistaken for the one
    // without a name.
    return valueName.empty() ? "@" : Escaped(valueName, "=;[@ ");
}
std::string ValueName(std::string_view lineName) {
    return lineName == "@" ? "" : Unescaped(lineName);
}

// Keys above a stored one exist too.
bool KeyExists(const IniFile& registry, std::string_view section) {
    if (section.find('\\') == section.npos) return true;  // a root
    // The backslash keeps keys apart that merely begin alike: "HKCU\Soft" doesn't exist because
    // "HKCU\Software" does.
    const std::string below = std::string(section) + "\\";
    for (const std::string& name : registry.SectionNames()) {
        if (SameText(name, section) || SameText(name.substr(0, below.size()), below)) return true;
    }
    return false;
}

// A value may be read as another type than it was written. What counts then is its stored form:
// a text with its terminator (an empty text has none), a number of two or of four bytes.
struct StoredValue {
    char Type;
    std::string Text;
    std::int32_t Number;

    std::size_t Size() const {
        if (Type == 'S') return Text.empty() ? 0 : Text.size() + 1;
        return Type == 'B' ? 2 : 4;
    }
    // The form that Decode reinterprets. A yes or no takes just the first two bytes of Number,
    // which are its low half on a little-endian machine.
    std::string Bytes() const {
        if (Type == 'S') return (Text + '\0').substr(0, Size());
        return {reinterpret_cast<const char*>(&Number), Size()};
    }
};

// Splits a registry line such as "D:12" into its type and value. A line without a known type and a
// colon gives nothing, which callers treat as a missing value.
std::optional<StoredValue> Parsed(std::string_view line) {
    if (line.size() < 2 || line[1] != ':') return {};
    const char type = line[0];
    const std::string text = Unescaped(line.substr(2));
    if (type == 'S') return StoredValue{type, text, 0};
    if (type != 'B' && type != 'D') return {};
    std::int32_t number = 0;
    // Digits that can't be read, or a number too large for 32 bits, leave 0.
    std::from_chars(text.data(), text.data() + text.size(), number);
    return StoredValue{type, "", number};
}

// Reads the stored bytes as the type asked for, whatever type they were written as. On an early
// return value isn't touched, so it still holds the default that ReadSetting put there.
int Decode(const StoredValue& stored, char type, SettingValue& value) {
    const std::string bytes = stored.Bytes();
    if (type == 'S') {
        // The last byte is dropped as the terminator. An empty text has no bytes, so the default
        // stays.
        if (!bytes.empty()) value = bytes.substr(0, bytes.size() - 1);
        return SettingResult::Success;
    }
    std::int32_t number = 0;
    // Must come before the copy, which would otherwise run past number. A 'D' has four bytes and
    // doesn't fit a 'B', even if its value is small; "Yes" with its terminator just fits a 'D'.
    if (bytes.size() > (type == 'B' ? 2 : sizeof number)) return SettingResult::MoreData;
    // Fewer than four bytes fill the low end and the rest stays 0, without extending the sign: a
    // stored "B:-1" read as 'D' gives 65535 on a little-endian machine.
    std::memcpy(&number, bytes.data(), bytes.size());
    if (type == 'B') {
        value = number != 0;
    } else {
        value = number;
    }
    return SettingResult::Success;
}

std::string TextOf(const SettingValue& value) {
    if (const bool* flag = std::get_if<bool>(&value)) return *flag ? "True" : "False";
    if (const std::int32_t* number = std::get_if<std::int32_t>(&value)) {
        return std::to_string(*number);
    }
    return std::get<std::string>(value);
}

// Yes counts as -1 and no as 0, both as a bool and as the words "True" and "False". Other texts
// must be a number from end to end apart from outer blanks, so "12abc" and "" give nothing, unlike
// in LeadingNumber.
std::optional<double> NumberOf(const SettingValue& value) {
    if (const bool* flag = std::get_if<bool>(&value)) return *flag ? -1 : 0;
    const std::string text(Trim(TextOf(value)));
    if (SameText(text, "True")) return -1;
    if (SameText(text, "False")) return 0;
    double number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    if (result.ec != std::errc() || result.ptr != text.data() + text.size()) return {};
    return number;
}

// The line that holds the value, or nothing when it doesn't convert to the type.
std::optional<std::string> Encoded(char type, const SettingValue& value) {
    if (type == 'S') return "S:" + Escaped(TextOf(value));
    const std::optional<double> number = NumberOf(value);
    if (!number) return {};
    // Any number but 0 is stored as -1, so 5 and "True" give the same line.
    if (type == 'B') return *number != 0 ? "B:-1" : "B:0";
    try {
        // Halves go to the even number, so "2.5" is stored as "D:2". 40000 is outside 16 bits and
        // raises Overflow, which becomes nothing here and BadValue in WriteSetting.
        return "D:" + std::to_string(RoundToInt16(*number));
    } catch (const RuntimeError&) {
        return {};
    }
}

bool IsValueType(char type) {
    return type == 'S' || type == 'B' || type == 'D';
}

}  // namespace

Path SettingsStore::RegistryFile() const {
    return files_.WorkDirectory / "Registry.ini";
}

// Damaged means that the file can be read and isn't empty, yet has no section. A missing, empty or
// unreadable file is left alone and gives false.
bool SettingsStore::SetDamagedAside() {
    const Path path = RegistryFile();
    const auto isDamaged = [&] {
        const std::optional<std::string> content = files_.TryRead(path);
        return content && !content->empty() && IniFile(*content).SectionNames().empty();
    };
    // The first check spares the usual case the lock. It is repeated under the lock, because the
    // file may have been replaced during the wait.
    if (!isDamaged()) return false;
    FileLock lock;
    lock.Wait(path);
    if (!isDamaged()) return false;  // another program was here
    try {
        // Copied before it is deleted, so that a copy that fails leaves the only file in place.
        // The result is true even then.
        files_.Copy(path, Path(path).replace_extension(".OLD"));
        files_.Delete(path);
    } catch (const RuntimeError&) {
        // It stays as it is: settings that are written later stand below what it holds.
    }
    return true;
}

// Tells a missing file, which counts as an empty one, from one that exists but can't be read. If
// the latter also came back empty, Update would replace it with the new value alone.
std::optional<IniFile> SettingsStore::Load(const Path& path) const {
    if (const std::optional<std::string> content = files_.TryRead(path)) return IniFile(*content);
    if (files_.FileExists(path)) return {};
    return IniFile();
}

// Reads, changes and writes under one lock, so that two programs keep each other's values.
template <typename Change>
int SettingsStore::Update(const Path& path, Change change) {
    FileLock lock;
    lock.Wait(path);
    std::optional<IniFile> file = Load(path);
    if (!file) return SettingResult::AccessDenied;
    try {
        // The texts are compared so that a change without effect doesn't touch the file.
        const std::string before = file->Content();
        // What change altered is written even if it returns a failure code. Only an exception
        // drops it, as it skips the replacement; DeleteSettingsKey relies on this.
        const int result = change(*file);
        const std::string after = file->Content();
        if (after != before) files_.ReplaceQuietly(path, after);
        return result;
    } catch (const RuntimeError& error) {
        return error.Number() == ErrorNumber::InvalidCall ? SettingResult::BadValue
                                                          : SettingResult::AccessDenied;
    }
}

int SettingsStore::ReadSetting(std::string_view root, std::string_view key,
                               std::string_view valueName, char type, const SettingValue& byDefault,
                               SettingValue& value) {
    // Comes first, so that the default stands on each return below.
    value = byDefault;
    type = UpperCase(type);
    const bool registry = IsRegistry(root);
    if (!registry && !files_.FileExists(root)) return SettingResult::NoRoot;
    const std::optional<IniFile> file = Load(registry ? RegistryFile() : Path(root));
    if (!file) return SettingResult::AccessDenied;

    if (!registry) {
        if (type == 'S') {
            // Entries outside the registry have no type mark and no escapes: section, name and
            // text are used as they are.
            value = file->Text(key, valueName, TextOf(byDefault)).substr(0, kLongestIniText);
        } else if (file->Has(key, valueName)) {
            const int number = file->Number(key, valueName);
            value = type == 'B' ? SettingValue(number != 0) : SettingValue(number);
        }
        return SettingResult::Success;
    }
    const std::string section = SectionOf(root, key);
    if (!KeyExists(*file, section)) return SettingResult::NotFound;
    // Another type asks only whether the key exists, the counterpart to WriteSetting, which then
    // only creates it.
    if (!IsValueType(type)) return SettingResult::Success;
    const std::optional<StoredValue> stored = Parsed(file->Text(section, LineName(valueName)));
    return stored ? Decode(*stored, type, value) : SettingResult::NotFound;
}

int SettingsStore::WriteSetting(std::string_view root, std::string_view key,
                                std::string_view valueName, char type, const SettingValue& value) {
    type = UpperCase(type);
    if (!IsRegistry(root)) {
        // An INI file takes texts only and must already exist: it isn't created here.
        if (type != 'S' || !files_.FileExists(root)) return SettingResult::NoRoot;
        return Update(root, [&](IniFile& file) {
            file.Set(key, valueName, TextOf(value));
            return SettingResult::Success;
        });
    }
    return Update(RegistryFile(), [&](IniFile& registry) {
        const std::string section = SectionOf(root, key);
        // Added before the type is looked at, so that the key comes into being even without a
        // value, also when the value is then refused with BadValue.
        registry.AddSection(section);
        if (!IsValueType(type)) return SettingResult::Success;
        const std::optional<std::string> line = Encoded(type, value);
        if (!line) return SettingResult::BadValue;
        registry.Set(section, LineName(valueName), *line);
        return SettingResult::Success;
    });
}

int SettingsStore::WriteTexts(std::string_view root, std::string_view key,
                              const std::vector<std::pair<std::string, std::string>>& texts) {
    if (!IsRegistry(root)) return SettingResult::NoRoot;
    return Update(RegistryFile(), [&](IniFile& registry) {
        for (const auto& [name, text] : texts) {
            // Encoded has a result for each 'S', so it can be used unchecked. If a Set raises,
            // none of the texts is written.
            registry.Set(SectionOf(root, key), LineName(name), *Encoded('S', text));
        }
        return SettingResult::Success;
    });
}

int SettingsStore::ReadAllSettings(std::string_view root, std::string_view section,
                                   std::string& result) {
    const bool registry = IsRegistry(root);
    if (!registry && !files_.FileExists(root)) return SettingResult::NoRoot;
    const std::optional<IniFile> file = Load(registry ? RegistryFile() : Path(root));
    if (!file) return SettingResult::AccessDenied;

    const std::string name = registry ? SectionOf(root, section) : std::string(section);
    if (registry && !KeyExists(*file, name)) return SettingResult::NotFound;
    if (!registry) result.clear();
    for (const auto& [lineName, text] : file->Section(name)) {
        if (!registry) {
            // The NUL is appended by count, since "\0" as a string literal would add nothing.
            result.append(lineName).append("=").append(text).append(1, '\0');
            continue;
        }
        const std::optional<StoredValue> stored = Parsed(text);
        // Lines that Parsed can't read are left out and don't end the list.
        if (!stored) continue;
        result += ValueName(lineName) + "=";
        if (stored->Type == 'S') {
            result += stored->Text;
        } else if (stored->Type == 'B') {
            // The two stored bytes read without a sign, so yes shows as 65535 and not as -1.
            result += std::to_string(static_cast<std::uint16_t>(stored->Number));
        } else {
            result += std::to_string(stored->Number);
        }
        result += '\0';
    }
    // The list ends in two NULs even when it is empty; otherwise the last value has already
    // brought one of them.
    result.append(result.empty() ? 2 : 1, '\0');
    return SettingResult::Success;
}

// A key that doesn't exist counts as deleted. One with keys below it stays and gives AccessDenied.
int SettingsStore::DeleteSettingsKey(std::string_view root, std::string_view parentKey,
                                     std::string_view subKey) {
    if (!IsRegistry(root)) return SettingResult::NoRoot;
    return Update(RegistryFile(), [&](IniFile& registry) {
        const std::string parent = SectionOf(root, parentKey);
        const std::string section = parent + "\\" + Escaped(subKey);
        if (!KeyExists(registry, section)) return SettingResult::Success;
        registry.RemoveSection(section);
        // KeyExists also finds keys above a stored one, so after the removal it is true only if
        // something lies below. The exception then makes Update drop the removal.
        if (KeyExists(registry, section)) {  // it has keys of its own
            throw RuntimeError(ErrorNumber::PermissionDenied, "The key has keys below it");
        }
        registry.AddSection(parent);  // else it would go with its last key
        return SettingResult::Success;
    });
}

std::string SettingsStore::Text(std::string_view root, std::string_view key,
                                std::string_view valueName, std::string_view byDefault) {
    SettingValue value;
    // The code can be ignored, as a read that fails leaves the default in value.
    ReadSetting(root, key, valueName, 'S', std::string(byDefault), value);
    return TextOf(value);
}

}  // namespace zintra
