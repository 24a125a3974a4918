#include "platform/ui/events.h"

#include <QApplication>
#include <exception>

namespace zintra {

// Qt often tells of the focus outside all events, where nothing catches an error.
void WhenFocusMoves(QObject* owner, std::function<void(QWidget* left, QWidget* entered)> action) {
    QObject::connect(qApp, &QApplication::focusChanged, owner,
                     [action = std::move(action)](QWidget* left, QWidget* entered) {
                         try {
                             action(left, entered);
                         } catch (...) {
                             AfterEvent(qApp, [error = std::current_exception()] {
                                 std::rethrow_exception(error);
                             });
                         }
                     });
}

}  // namespace zintra
