#include "shell/lock_keys.h"

#include <QApplication>
#include <QKeyEvent>

namespace zintra {
namespace {
// Bits of a key event's native modifiers, on X11 and Wayland alike.
constexpr quint32 CapsBit = 1U << 1;
constexpr quint32 NumBit = 1U << 4;
}  // namespace

LockKeys::LockKeys(QObject* owner) : QObject(owner) {
    qApp->installEventFilter(this);
}

bool LockKeys::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    // The event tells the state before the key was pressed.
    const bool caps = ((key.nativeModifiers() & CapsBit) != 0) != (key.key() == Qt::Key_CapsLock);
    const bool num = ((key.nativeModifiers() & NumBit) != 0) != (key.key() == Qt::Key_NumLock);
    if (caps != caps_ || num != num_) OnChange(num, caps);
    caps_ = caps;
    num_ = num;
    return false;
}

}  // namespace zintra
