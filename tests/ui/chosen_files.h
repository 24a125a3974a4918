// Chooses files in the planner's place; without one it cancels.
#pragma once

#include <deque>
#include <functional>

#include "platform/ui/dialogs.h"

namespace zintra {

class ChosenFiles : public CommonDialogs {
  public:
    std::deque<Path> Next;
    Path Offered;  // the last folder or file that a window began with

    std::optional<Path> AskOpenFile(std::string_view, const Path& offered,
                                    std::string_view) override {
        Offered = offered;
        return Take();
    }
    std::optional<Path> AskSaveFile(std::string_view, const Path& offered,
                                    std::string_view) override {
        Offered = offered;
        return Take();
    }

    std::optional<Path> AskFolder(std::string_view, const Path& offered) override {
        Offered = offered;
        return Take();
    }

    std::function<void(FontChoice&)> ChangeFont;  // nothing: he cancels
    std::optional<FontChoice> AskFont(const FontChoice& font) override {
        if (!ChangeFont) return std::nullopt;
        FontChoice changed = font;
        ChangeFont(changed);
        return changed;
    }

    std::optional<int> Color;  // nothing: he cancels
    std::optional<int> AskColor(int) override { return Color; }

  private:
    std::optional<Path> Take() {
        if (Next.empty()) return std::nullopt;
        const Path file = Next.front();
        Next.pop_front();
        return file;
    }
};

}  // namespace zintra
