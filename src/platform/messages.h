// What the program tells the planner, and asks. The main window answers with
// boxes and a status bar, a test with prepared answers, a program without a
// window with the quiet ones below.
#pragma once

#include <string>

namespace zintra {

enum class Icon { None, Information, Question, Warning, Critical };
// The answer that Enter gives stands first. Where a yes would destroy something it is the other
// one.
enum class Buttons { Ok, OkCancel, CancelOk, RetryCancel, YesNo, NoYes, YesNoCancel };
enum class Answer { Ok, Cancel, Retry, Yes, No };

// What somebody answers who doesn't want what he is asked.
constexpr Answer Declined(Buttons buttons) {
    switch (buttons) {
        case Buttons::Ok:
            return Answer::Ok;
        case Buttons::YesNo:
        case Buttons::NoYes:
            return Answer::No;
        default:
            return Answer::Cancel;
    }
}

class Messages {
  public:
    virtual ~Messages() = default;

    // A message box; texts are Windows-1252, lines end with CR LF.
    virtual Answer Show(const std::string& text, const std::string& title, Icon icon = Icon::None,
                        Buttons buttons = Buttons::Ok) = 0;

    // Status bar: segment 0 general status, 1 the set or file being worked on, 2 the profile.
    virtual void SetStatusText(int /*segment*/, const std::string& /*text*/) {}
    // Share of a long operation that is done, 0 to 1; below 0 hides the meter.
    virtual void ShowProgress(double /*share*/) {}

    // The common error box, titled "Error".
    void ShowErrorMessage(const std::string& text) { Show(text, "Error", Icon::Warning); }
};

// For programs without a window: shows nothing and declines whatever is asked.
class QuietMessages : public Messages {
  public:
    Answer Show(const std::string&, const std::string&, Icon, Buttons buttons) override {
        return Declined(buttons);
    }
};

}  // namespace zintra
