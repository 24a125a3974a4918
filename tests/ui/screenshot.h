// Pictures of windows for a person to look at: with the variable ZINQV_SCREENSHOTS naming a
// folder, each call leaves name.png there. Whatever is pictured must show its captions in full.
#pragma once

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QDir>
#include <QLabel>
#include <QSize>
#include <QWidget>
#include <string>

namespace zintra {

// That of a small laptop, on which every window has to fit. The screen of a test can be another
// one.
constexpr QSize SmallestScreen(1366, 768);

// Captions that have too little room, a line for each.
inline std::string CutOff(const QWidget& window) {
    std::string found;
    const auto report = [&](const QWidget& control, const QString& text) {
        found += window.windowTitle().toStdString() + ": \"" + text.toStdString() + "\" has " +
                 std::to_string(control.width()) + " x " + std::to_string(control.height()) + "\n";
    };
    for (const QLabel* label : window.findChildren<QLabel*>()) {
        if (!label->isVisible() || label->text().trimmed().isEmpty()) continue;
        const bool fits = label->wordWrap()
                              ? label->height() >= label->heightForWidth(label->width())
                              : label->width() >= label->sizeHint().width();
        if (!fits) report(*label, label->text());
    }
    for (const QAbstractButton* button : window.findChildren<QAbstractButton*>()) {
        if (!button->isVisible() || button->text().isEmpty()) continue;
        if (button->width() < button->minimumSizeHint().width()) report(*button, button->text());
    }
    if (window.width() > SmallestScreen.width() || window.height() > SmallestScreen.height()) {
        report(window, "the window");
    }
    return found;
}

inline void Screenshot(QWidget& window, const char* name) {
    QApplication::processEvents();  // lays the window out
    EXPECT_EQ(CutOff(window), "") << name;
    const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
    if (!folder.isEmpty()) window.grab().save(QDir(folder).filePath(QString(name) + ".png"));
}

}  // namespace zintra
