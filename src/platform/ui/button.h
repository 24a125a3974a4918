// A push button in the program's colours, which brightens under the pointer.
#pragma once

#include <QPushButton>
#include <string_view>

namespace zintra {

struct ButtonLook {
    int Back = 16777152;
    int UnderPointer = 8438015;
    int Border = 7617536;
    int Text = 0;
    bool CaptionLeft = false;
};

class Button : public QPushButton {
  public:
    // "&" stands before the access key of the caption.
    explicit Button(std::string_view caption, std::string_view toolTip = {},
                    QWidget* parent = nullptr);

    void SetCaption(std::string_view caption);
    void SetLook(const ButtonLook& look);
    // For a button that leads to something else each time, such as the next question: the second
    // press of a double click would be an answer that the planner never gave.
    void CountDoubleClickOnce() { countsDoubleClickOnce_ = true; }

  protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        if (!countsDoubleClickOnce_) QPushButton::mouseDoubleClickEvent(event);
    }
    // Enter presses the button that has the focus, not the one that the form prefers.
    void keyPressEvent(QKeyEvent* event) override;

  private:
    bool countsDoubleClickOnce_ = false;
};

}  // namespace zintra
