// A window that the planner works in until he closes it.
//
// Controls go into Body(), with Qt's layouts, so that they stretch with the window and grow with
// the font. A form never exceeds the screen: what doesn't fit scrolls. The buttons below the body
// stay in view.
#pragma once

#include <QDialog>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QScrollArea>
#include <QScrollBar>
#include <string_view>

#include "platform/ui/button.h"

namespace zintra {

// A window that is read beside all others, as the help is. It may go at any time, so that no window
// belongs to it.
class SideWindow : public QWidget {
  protected:
    using QWidget::QWidget;
};

// What a new window belongs to.
QWidget* WindowInFront();

class Form : public QDialog {
  public:
    explicit Form(std::string_view caption, QWidget* owner = nullptr);

    void SetCaption(std::string_view caption);
    QWidget* Body() { return body_; }

    // A button of the row below the body; the first one added stands leftmost.
    Button* AddButton(std::string_view caption, std::string_view toolTip = {});
    // The same, for what the form is about: it closes the form as accepted, and Enter presses it.
    Button* AddAcceptButton(std::string_view caption, std::string_view toolTip = {});
    // As AddButton, but at the left end, for what doesn't close the form.
    Button* AddSideButton(std::string_view caption, std::string_view toolTip = {});

    // Shows the form and waits until it is closed.
    void ShowModal();

    // A number of the help book, opened by F1; 0 opens its contents.
    int HelpContext = 0;

  protected:
    // Sees every key pressed within the form before the control that has the focus. True: handled.
    virtual bool PreviewKey(QKeyEvent&) { return false; }
    // False keeps the form open. Escape and the close box ask it too.
    virtual bool MayClose() { return true; }

    bool eventFilter(QObject* target, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void reject() override;

  private:
    void FitToScreen();
    void ScrollTo(const QWidget& control);
    bool PressAtOnce(QObject& target, const QEvent& event);

    QScrollArea* scroll_;
    QWidget* body_;
    QHBoxLayout* buttons_;
    int sideButtons_ = 0;
    bool fitted_ = false;
    QObject open_;  // the focus also moves while a window is taken down
};

}  // namespace zintra
