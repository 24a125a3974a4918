#include "shell/keyboard.h"

#include <QApplication>
#include <QDir>
#include <QKeyEvent>
#include <QLibrary>

#include "platform/ui/form.h"
#include "platform/ui/workplace.h"

namespace zintra {
namespace {
// Bits of a key event's native modifiers, on X11 and Wayland alike.
constexpr quint32 CapsBit = 1U << 1;
constexpr quint32 NumBit = 1U << 4;

// Whether a light of the computer's own keyboards is on.
bool IsLit(const QString& light) {
    const QDir lights("/sys/class/leds");
    for (const QString& name : lights.entryList({"*::" + light})) {
        QFile state(lights.filePath(name + "/brightness"));
        if (state.open(QFile::ReadOnly) && state.readAll().trimmed() != "0") return true;
    }
    return false;
}
}  // namespace

Keyboard::Keyboard(QObject* owner) : QObject(owner) {
    qApp->installEventFilter(this);
}

bool Keyboard::eventFilter(QObject* target, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !target->isWidgetType()) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    ReadLocks(key);
    if (key.key() != Qt::Key_F1 || key.modifiers() != Qt::NoModifier) return false;
    OnHelp(TopicOf(static_cast<QWidget*>(target)->window()));
    return true;
}

// A small window without a topic belongs to the one that it was opened from.
int Keyboard::TopicOf(const QWidget* window) const {
    while (window != nullptr) {
        if (window == parent()) return OwnerTopic();
        const auto* form = dynamic_cast<const Form*>(window);
        if (form != nullptr && form->HelpContext != HelpTopic::Contents) return form->HelpContext;
        const QWidget* owner = window->parentWidget();
        window = owner == nullptr ? nullptr : owner->window();
    }
    return HelpTopic::Contents;
}

// Only X11 can be asked; elsewhere the lights of the keyboard tell.
void Keyboard::ReadPresentLocks() {
    using ReadIndicators = int (*)(Display*, unsigned keyboard, unsigned* state);
    constexpr unsigned kCoreKeyboard = 0x100;
    constexpr unsigned kCaps = 1U << 0;
    constexpr unsigned kNum = 1U << 1;
    const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (x11 == nullptr || x11->display() == nullptr)
        return ShowLocks(IsLit("numlock"), IsLit("capslock"));
    const auto read =
        reinterpret_cast<ReadIndicators>(QLibrary::resolve("X11", 6, "XkbGetIndicatorState"));
    unsigned state = 0;
    if (read == nullptr || read(x11->display(), kCoreKeyboard, &state) != 0) return;
    ShowLocks((state & kNum) != 0, (state & kCaps) != 0);
}

// The event tells the state before the key was pressed.
void Keyboard::ReadLocks(const QKeyEvent& key) {
    const auto isOn = [&](quint32 bit, Qt::Key lock) {
        return ((key.nativeModifiers() & bit) != 0) != (key.key() == lock);
    };
    const bool num = isOn(NumBit, Qt::Key_NumLock);
    const bool caps = isOn(CapsBit, Qt::Key_CapsLock);
    ShowLocks(num, caps);
}

void Keyboard::ShowLocks(bool num, bool caps) {
    if (num == num_ && caps == caps_) return;
    num_ = num;
    caps_ = caps;
    OnLock(num, caps);
}

}  // namespace zintra
