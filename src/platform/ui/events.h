// What has to wait for the event that is being handled.
//
// A window that opens within a change of focus, of a selection or of an edited cell gets lost in
// it; and what it was opened from, such as the cell's editor, may be gone when it closes.
#pragma once

#include <QMetaObject>
#include <QObject>
#include <QWidget>
#include <functional>
#include <utility>

namespace zintra {

// Does it as soon as the present event is over, unless the owner is gone by then.
template <typename Action>
void AfterEvent(QObject* owner, Action action) {
    QMetaObject::invokeMethod(owner, std::move(action), Qt::QueuedConnection);
}

// Calls the action whenever the focus moves, for as long as there is an owner. Either widget may be
// nullptr. An error comes out as that of an event of its own.
void WhenFocusMoves(QObject* owner, std::function<void(QWidget* left, QWidget* entered)> action);

}  // namespace zintra
