/*
 * Gives a push button its colours by one style sheet and lets the arrow keys move the focus by
 * where buttons lie in the window. keyPressEvent answers Enter itself, asks ButtonTowards for a
 * neighbour and leaves other keys to Qt. ButtonTowards keeps no list: it measures the buttons
 * afresh at each press of an arrow key, so moved, hidden or disabled ones need no notice.
 */
#include "platform/ui/button.h"

#include <QKeyEvent>
#include <cstdlib>
#include <utility>

#include "platform/ui/screen.h"

namespace zintra {
namespace {

// The nearest button on the side that an arrow key points to: below or above in the same column
// of buttons, beside this one at any height. nullptr when there is none.
Button* ButtonTowards(const Button& from, int key) {
    const auto placeOf = [&](const Button& button) {
        // Window coordinates, since buttons in different parents are compared.
        return QRect(button.mapTo(from.window(), QPoint()), button.size());
    };
    const QRect start = placeOf(from);
    const bool sideways = key == Qt::Key_Left || key == Qt::Key_Right;
    Button* nearest = nullptr;
    std::pair<int, int> least;
    for (Button* button : from.window()->findChildren<Button*>()) {
        const QRect place = placeOf(*button);
        const int way = key == Qt::Key_Right  ? place.left() - start.right()
                        : key == Qt::Key_Left ? start.left() - place.right()
                        : key == Qt::Key_Down ? place.top() - start.bottom()
                                              : start.top() - place.bottom();
        const bool inColumn = button->parentWidget() == from.parentWidget() &&
                              place.left() <= start.right() && start.left() <= place.right();
        // A negative gap means that the button overlaps or lies on the other side; this one drops
        // out too, measured against its own edges.
        if (way < 0 || (!sideways && !inColumn) || !button->isVisible() || !button->isEnabled()) {
            continue;
        }
        const int aside = std::abs(place.center().y() - start.center().y());
        // Sideways the difference in height counts before the gap: a button 200 away at the same
        // height, (0, 200), beats one 10 away but 40 lower, (40, 10).
        const std::pair distance = sideways ? std::pair(aside, way) : std::pair(way, 0);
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
    // In a dialog Qt would otherwise let Enter in a field press such a button.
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
    // The later of two equally specific rules wins, so pressed must follow hover: a pressed button
    // is also under the pointer. The focus border is one pixel thicker and its padding one less, 1
    // + 4 = 2 + 3, so the caption stays in place.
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
    const bool points = sideways || key == Qt::Key_Up || key == Qt::Key_Down;
    Button* next = points ? ButtonTowards(*this, key) : nullptr;
    if (next != nullptr) return next->setFocus(Qt::TabFocusReason);
    // Left and right without a neighbour end here; up and down without one, and other keys such as
    // the space bar, take Qt's usual way.
    if (!sideways) QPushButton::keyPressEvent(event);  // from column to column, and to the fields
}

}  // namespace zintra
