// Uses a window that the program shows and waits for: say before the call what the planner does
// there.
#pragma once

#include <QApplication>
#include <QPushButton>
#include <QTimer>
#include <functional>
#include <string>

namespace zintra {

// Runs once the next modal window is open. A window still open afterwards is closed, so that a
// test ends.
inline void InNextWindow(std::function<void(QWidget& window)> act) {
    QTimer::singleShot(0, qApp, [act = std::move(act)] {
        QWidget* window = QApplication::activeModalWidget();
        if (window == nullptr) return InNextWindow(act);  // not shown yet
        act(*window);
        if (window == QApplication::activeModalWidget()) window->close();
    });
}

// The button of a window with this caption, "&" left out; nullptr without one.
inline QPushButton* ButtonOf(QWidget& window, const std::string& caption) {
    for (QPushButton* button : window.findChildren<QPushButton*>()) {
        if (button->text().remove('&').toStdString() == caption) return button;
    }
    return nullptr;
}

}  // namespace zintra
