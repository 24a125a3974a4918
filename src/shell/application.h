// The program's connection to the desktop.
#pragma once

#include <QApplication>

#include "core/station/station.h"

namespace zintra {

// An error that no step has handled ends that step alone, not the program.
class Application : public QApplication {
  public:
    using QApplication::QApplication;

    // Tells the planner of such errors. Without a station they end the program.
    void ReportTo(zintra::Station* station) { station_ = station; }

    bool notify(QObject* target, QEvent* event) override;

  private:
    void Report(const std::string& error);

    zintra::Station* station_ = nullptr;
    bool reporting_ = false;
};

}  // namespace zintra
