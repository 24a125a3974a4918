#include "dialogs/navigator_colors.h"

#include <cstdlib>

#include "platform/registry_keys.h"

namespace zintra {
namespace {

std::string ButtonKey(int page) {
    return RegistryKey::ButtonColors + "\\Tab0" + std::to_string(page);
}

// A colour that can't be one is the default.
int ReadColor(SettingsStore& settings, const std::string& key, const std::string& name,
              int byDefault) {
    const std::string text = settings.Text("HKCU", key, name);
    const long color = std::strtol(text.c_str(), nullptr, 10);
    return text.empty() || color < 0 || color > 0xFFFFFF ? byDefault : static_cast<int>(color);
}

}  // namespace

PageColors ReadPageColors(SettingsStore& settings, int page) {
    const std::string number = std::to_string(page);
    const PageColors usual;
    PageColors colors;
    colors.DefaultTab = settings.Text("HKCU", RegistryKey::TabColors, "D0" + number, "1") == "1";
    colors.DefaultButtons = settings.Text("HKCU", ButtonKey(page), "D0" + number, "1") == "1";
    if (!colors.DefaultTab) {
        colors.Tab = ReadColor(settings, RegistryKey::TabColors, "Tab0" + number, usual.Tab);
    }
    if (!colors.DefaultButtons) {
        const std::string key = ButtonKey(page);
        colors.Button = ReadColor(settings, key, "BackColor", usual.Button);
        colors.ButtonUnderPointer = ReadColor(settings, key, "BackOver", usual.ButtonUnderPointer);
        colors.CountBox = ReadColor(settings, key, "TextColor", usual.CountBox);
    }
    return colors;
}

bool WritePageColors(SettingsStore& settings, int page, const PageColors& colors) {
    const std::string number = std::to_string(page);
    const auto text = [](int value) { return std::to_string(value); };
    const auto write = [&](const std::string& key,
                           const std::vector<std::pair<std::string, std::string>>& texts) {
        return settings.WriteTexts("HKCU", key, texts) == SettingResult::Success;
    };
    return write(RegistryKey::TabColors,
                 {{"D0" + number, text(colors.DefaultTab)}, {"Tab0" + number, text(colors.Tab)}}) &&
           write(ButtonKey(page), {{"D0" + number, text(colors.DefaultButtons)},
                                   {"BackColor", text(colors.Button)},
                                   {"BackOver", text(colors.ButtonUnderPointer)},
                                   {"TextColor", text(colors.CountBox)}});
}

}  // namespace zintra
