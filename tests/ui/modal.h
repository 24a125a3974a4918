// Uses a window that the program shows and waits for: say before the call what the planner does
// there.
#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTimer>
#include <functional>
#include <stdexcept>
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

// The field of a window with this caption.
template <typename Widget>
Widget* FieldOf(QWidget& window, const std::string& caption) {
    for (auto* field : window.findChildren<Widget*>()) {
        if (field->accessibleName().toStdString() == caption) return field;
    }
    throw std::runtime_error("no field " + caption);
}

// Types over what a field holds.
inline void TypeInto(QWidget& window, const std::string& caption, const char* text) {
    auto* field = FieldOf<QLineEdit>(window, caption);
    field->selectAll();
    QTest::keyClick(field, Qt::Key_Delete);
    QTest::keyClicks(field, text);
}

}  // namespace zintra
