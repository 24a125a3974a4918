// Uses a window that the program shows and waits for: say before the call what the planner does
// there.
#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QDialog>
#include <QPushButton>
#include <QTimer>
#include <functional>
#include <string>

namespace zintra {

// Runs once the next modal window is open. A window that is still open afterwards is closed
// without asking, and the test fails.
inline void InNextWindow(std::function<void(QWidget& window)> act) {
    QTimer::singleShot(0, qApp, [act = std::move(act)] {
        QWidget* window = QApplication::activeModalWidget();
        // Not shown yet, or its access keys don't work yet.
        if (window == nullptr || !window->isActiveWindow()) return InNextWindow(act);
        act(*window);
        if (window != QApplication::activeModalWidget()) return;
        ADD_FAILURE() << "the window is still open: " << window->windowTitle().toStdString();
        static_cast<QDialog*>(window)->done(QDialog::Rejected);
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
