#include "entry/ui/delete_form.h"

#include <QApplication>
#include <QRadioButton>
#include <QVBoxLayout>
#include <algorithm>
#include <array>

#include "platform/ui/dialogs.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr std::array SetTypesWithoutSubsets{64,  65,  76,  77,  80,  83,  84,  87,  107,
                                            108, 122, 127, 129, 130, 136, 163, 164, 165,
                                            166, 168, 170, 171, 173, 178, 180};

struct Option {
    DeletionScope Scope;
    Qt::Key Key;
    const char* Caption;
    const char* Help;
};
constexpr Option SingleInput{
    DeletionScope::Entry, Qt::Key_I, "I - Single Input Only",
    "This option will only delete the single item of information that you are now positioned to "
    "enter or change.  All remaining information will be left alone."};
constexpr Option Subset{
    DeletionScope::Item, Qt::Key_S, "S - Subset you are entering",
    "This option will cause the subset you are currently entering to be deleted.  Other "
    "information in the input frame will be left alone."};
constexpr Option EntireSet{
    DeletionScope::Set, Qt::Key_A, "A - All data -- Entire Set and Subsets",
    "This option will delete this entire entry: all information of the set that is shown, in the "
    "base plan and in every what-if scenario.  Undo brings it back until the input form is "
    "closed."};

class DeleteForm : public Form {
  public:
    explicit DeleteForm(bool withSubset) : Form("Delete...", WindowInFront()) {
        options_ = {SingleInput, EntireSet};
        if (withSubset) {
            options_.insert(options_.begin() + 1, Subset);
        } else {
            options_.back().Caption = "A - All data -- Entire Set";
        }
        auto* layout = new QVBoxLayout(Body());
        for (const Option& option : options_) {
            auto* button = new QRadioButton(Shown(option.Caption));
            layout->addWidget(button);
            buttons_.push_back(button);
        }
        layout->addStretch(1);
        buttons_.front()->setChecked(true);
        buttons_.front()->setFocus();

        connect(AddButton("F9 = Help", "Explains the option that is chosen"), &QPushButton::clicked,
                this, [this] { ShowOptionHelp(); });
        AddAcceptButton("&OK", "Deletes what is chosen");
        connect(AddButton("&Cancel", "Click to exit this screen"), &QPushButton::clicked, this,
                &QDialog::reject);
    }

    DeletionScope Chosen() const { return options_[Checked()].Scope; }

  protected:
    bool PreviewKey(QKeyEvent& event) override {
        if (event.key() == Qt::Key_F9) {
            ShowOptionHelp();
            return true;
        }
        // Ctrl+S is meant to save, not to delete the subset.
        const bool plain = (event.modifiers() & ~Qt::ShiftModifier) == Qt::NoModifier;
        for (std::size_t i = 0; i < options_.size() && plain; ++i) {
            if (event.key() == options_[i].Key) {
                buttons_[i]->setChecked(true);
                accept();
                return true;
            }
        }
        if (event.key() == Qt::Key_End) accept();
        return event.key() == Qt::Key_End;
    }

  private:
    std::size_t Checked() const {
        const auto checked = std::find_if(buttons_.begin(), buttons_.end(),
                                          [](const auto* button) { return button->isChecked(); });
        return static_cast<std::size_t>(checked - buttons_.begin());
    }
    void ShowOptionHelp() {
        const Option& option = options_[Checked()];
        ShowHelpText(std::string("Help on delete option ") + option.Caption, option.Help);
    }

    std::vector<Option> options_;
    std::vector<QRadioButton*> buttons_;
};

}  // namespace

std::optional<DeletionScope> AskDeletionScope(int setType, bool givesWay) {
    DeleteForm form(givesWay ||
                    std::find(SetTypesWithoutSubsets.begin(), SetTypesWithoutSubsets.end(),
                              setType) == SetTypesWithoutSubsets.end());
    if (form.exec() != QDialog::Accepted) return std::nullopt;
    return form.Chosen();
}

}  // namespace zintra
