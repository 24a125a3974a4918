// Pictures of windows for a person to look at: with the variable ZINQV_SCREENSHOTS naming a
// folder, each call leaves name.png there.
#pragma once

#include <QApplication>
#include <QDir>
#include <QWidget>

namespace zintra {

inline void Screenshot(QWidget& window, const char* name) {
    const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
    if (folder.isEmpty()) return;
    QApplication::processEvents();  // lays the window out
    window.grab().save(QDir(folder).filePath(QString(name) + ".png"));
}

}  // namespace zintra
