#include "platform/ui/button.h"

#include <QKeyEvent>

#include "platform/ui/screen.h"

namespace zintra {

Button::Button(std::string_view caption, std::string_view toolTip, QWidget* parent)
    : QPushButton(Shown(caption), parent) {
    setToolTip(Shown(toolTip));
    setAutoDefault(false);
    SetLook({});
}

void Button::SetCaption(std::string_view caption) {
    setText(Shown(caption));
}

void Button::SetLook(const ButtonLook& look) {
    const QColor back = ColorOf(look.Back);
    const QColor underPointer = ColorOf(look.UnderPointer);
    const QColor text = ColorOf(look.Text);
    setStyleSheet(QString("QPushButton { background-color: %1; color: %4; border: 1px solid %3;"
                          " border-radius: 3px; padding: 4px 12px; text-align: %5; }"
                          "QPushButton:hover { background-color: %2; color: %6; }"
                          "QPushButton:pressed { background-color: %3; color: white; }"
                          "QPushButton:focus { border: 2px solid %3; padding: 3px 11px; }"
                          "QPushButton:disabled { background-color: #eeeeee; color: #777777;"
                          " border-color: #bbbbbb; }")
                      .arg(back.name(), underPointer.name(), ColorOf(look.Border).name(),
                           ReadableOn(back, text).name(), look.CaptionLeft ? "left" : "center",
                           ReadableOn(underPointer, text).name()));
}

void Button::keyPressEvent(QKeyEvent* event) {
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    enter ? click() : QPushButton::keyPressEvent(event);
}

}  // namespace zintra
