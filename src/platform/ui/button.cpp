#include "platform/ui/button.h"

#include <QKeyEvent>
#include <cstdlib>
#include <utility>

#include "platform/ui/screen.h"

namespace zintra {
namespace {

// The button beside this one that is nearest in height; nullptr when none is on that side.
Button* ButtonBeside(const Button& from, bool toTheRight) {
    const auto placeOf = [&](const Button& button) {
        return QRect(button.mapTo(from.window(), QPoint()), button.size());
    };
    const QRect start = placeOf(from);
    Button* nearest = nullptr;
    std::pair<int, int> least;
    for (Button* button : from.window()->findChildren<Button*>()) {
        const QRect place = placeOf(*button);
        const int way = toTheRight ? place.left() - start.right() : start.left() - place.right();
        if (way < 0 || !button->isVisible() || !button->isEnabled()) continue;
        const std::pair distance(std::abs(place.center().y() - start.center().y()), way);
        if (nearest != nullptr && distance >= least) continue;
        nearest = button;
        least = distance;
    }
    return nearest;
}

}  // namespace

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
    const int key = event->key();
    if (key == Qt::Key_Return || key == Qt::Key_Enter) return click();
    const bool sideways = key == Qt::Key_Left || key == Qt::Key_Right;
    if (!sideways) return QPushButton::keyPressEvent(event);
    if (Button* next = ButtonBeside(*this, key == Qt::Key_Right)) {
        next->setFocus(Qt::TabFocusReason);
    }
}

}  // namespace zintra
