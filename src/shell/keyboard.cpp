#include "shell/keyboard.h"

#include <QApplication>
#include <QKeyEvent>

#include "platform/ui/form.h"
#include "platform/ui/workplace.h"

namespace zintra {
namespace {
// Bits of a key event's native modifiers, on X11 and Wayland alike.
constexpr quint32 CapsBit = 1U << 1;
constexpr quint32 NumBit = 1U << 4;
}  // namespace

Keyboard::Keyboard(QObject* owner) : QObject(owner) {
    qApp->installEventFilter(this);
}

bool Keyboard::eventFilter(QObject* target, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !target->isWidgetType()) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    ReadLocks(key);
    if (key.key() != Qt::Key_F1 || key.modifiers() != Qt::NoModifier) return false;
    const auto* form = dynamic_cast<const Form*>(static_cast<QWidget*>(target)->window());
    OnHelp(form == nullptr ? HelpTopic::Contents : form->HelpContext);
    return true;
}

// The event tells the state before the key was pressed.
void Keyboard::ReadLocks(const QKeyEvent& key) {
    const auto isOn = [&](quint32 bit, Qt::Key lock) {
        return ((key.nativeModifiers() & bit) != 0) != (key.key() == lock);
    };
    const bool num = isOn(NumBit, Qt::Key_NumLock);
    const bool caps = isOn(CapsBit, Qt::Key_CapsLock);
    if (num == num_ && caps == caps_) return;
    num_ = num;
    caps_ = caps;
    OnLock(num, caps);
}

}  // namespace zintra
