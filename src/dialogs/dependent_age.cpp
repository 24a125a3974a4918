#include "dialogs/dependent_age.h"

#include <QApplication>
#include <QCheckBox>
#include <QVBoxLayout>

#include "entry/input_form.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"

namespace zintra {

std::optional<int> AskDependentAge(int age) {
    Form form("Dependent Age", WindowInFront());
    const bool isAlways = age == 0 || age == AlwaysDependent;
    auto* until = new NumberField(2, AlwaysDependent);  // a stored 0 would be the entire plan
    until->setValue((isAlways ? UsualDependentAge : age) + 1);
    auto* always =
        new QCheckBox("&Check this box if this person will be a dependent for the entire plan.");
    always->setChecked(isAlways);
    until->setDisabled(always->isChecked());
    QObject::connect(always, &QCheckBox::toggled, until, &QWidget::setDisabled);
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(MakeLabel("&At what age will this person no longer be a dependent?", until));
    layout->addWidget(until, 0, Qt::AlignLeft);
    layout->addWidget(always);
    form.AddAcceptButton("&OK", "Click to confirm the parameters described above");
    QObject::connect(form.AddButton("Ca&ncel", "Click to exit this screen"), &QPushButton::clicked,
                     &form, &QDialog::reject);
    until->setFocus();
    if (form.exec() != QDialog::Accepted) return std::nullopt;
    return always->isChecked() ? AlwaysDependent : until->value() - 1;
}

}  // namespace zintra
