// Message boxes and the common dialogs, which a test answers in the planner's place.
#pragma once

#include <QFont>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/file_names.h"
#include "platform/messages.h"

class QWidget;

namespace zintra {

// Shows the program's messages in boxes; status and progress go to the main window's status bar.
class MessageWindows : public Messages {
  public:
    Answer Show(const std::string& text, const std::string& title, Icon icon,
                Buttons buttons) override;
    void SetStatusText(int segment, const std::string& text) override;
    void ShowProgress(double share) override;

    std::function<void(int segment, const std::string& text)> OnStatus;
    std::function<void(double share)> OnProgress;
};

struct FontChoice {
    QFont Font;
    int Color = 0;
};

// Each returns nothing when the planner cancels. Filters are written as
// "Quorvel Files (*.zin)|*.zin|All Files (*.*)|*.*".
class CommonDialogs {
  public:
    virtual ~CommonDialogs() = default;
    virtual std::optional<Path> AskOpenFile(std::string_view title, const Path& folder,
                                            std::string_view filter);
    // Doesn't ask before an existing file is chosen: only the caller knows its whole name.
    virtual std::optional<Path> AskSaveFile(std::string_view title, const Path& folderOrFile,
                                            std::string_view filter);
    virtual std::optional<Path> AskFolder(std::string_view title, const Path& folder);
    virtual std::optional<int> AskColor(int color);
    virtual std::optional<FontChoice> AskFont(const FontChoice& font);
};

// A text to read, such as the help on a field. Any key closes it.
void ShowHelpText(std::string_view caption, std::string_view text);

}  // namespace zintra
