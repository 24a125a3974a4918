#include "shell/application.h"

#include <stdexcept>

#include "platform/ui/events.h"
#include "shell/failure.h"

namespace zintra {

bool Application::notify(QObject* target, QEvent* event) {
    try {
        return QApplication::notify(target, event);
    } catch (const std::exception& error) {
        if (station_ == nullptr) throw;
        Report(error.what());
        return false;
    }
}

// A message within the event would move the focus, which may bring about the same error again and
// again. One message is enough for all that happens until it is closed.
void Application::Report(const std::string& error) {
    if (reporting_) return station_->Log.WriteLog("Error: " + error, 2);
    reporting_ = true;
    AfterEvent(this, [this, error] {
        if (station_ != nullptr) ReportFailure(*station_, std::runtime_error(error));
        reporting_ = false;
    });
}

}  // namespace zintra
