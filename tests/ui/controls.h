// What the planner can change in a window, whatever window it is.
#pragma once

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QLineEdit>
#include <QWidget>
#include <string>
#include <vector>

namespace zintra {

struct Control {
    std::string Name;  // with the caption of a button
    QWidget* Edit;
};

// Those of a page, in their order; what the page hides itself is left out.
inline std::vector<Control> ControlsOn(const QWidget& page) {
    std::vector<Control> controls;
    for (QWidget* edit : page.findChildren<QWidget*>()) {
        const bool inside = qobject_cast<QAbstractSpinBox*>(edit->parentWidget()) != nullptr ||
                            qobject_cast<QComboBox*>(edit->parentWidget()) != nullptr;
        if (inside || edit->focusPolicy() == Qt::NoFocus || edit->isHidden()) continue;
        const bool changes = qobject_cast<QAbstractButton*>(edit) != nullptr ||
                             qobject_cast<QAbstractSpinBox*>(edit) != nullptr ||
                             qobject_cast<QComboBox*>(edit) != nullptr ||
                             qobject_cast<QLineEdit*>(edit) != nullptr;
        if (!changes) continue;
        std::string name = edit->accessibleName().toStdString();
        for (const QWidget* owner = edit; name.empty() && owner != &page;
             owner = owner->parentWidget()) {
            name = owner->accessibleName().toStdString();
        }
        if (auto* button = qobject_cast<QAbstractButton*>(edit)) {
            name += " " + button->text().toStdString();
        }
        controls.push_back({name, edit});
    }
    return controls;
}

}  // namespace zintra
