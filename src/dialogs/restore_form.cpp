/*
 * Takes back entries in the what-if scenarios, over a range of set numbers that the planner
 * chooses. RestoreScenarios first makes sure that the common scenario is active, then runs the
 * form, which holds one choice per scenario and only accepts a range in ascending order. After
 * that it goes through the rows, has each selected scenario cleaned or cleared, and builds a
 * report from the counts. The form itself changes nothing in the plan.
 */
#include "dialogs/restore_form.h"

#include <QApplication>
#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>
#include <QRadioButton>
#include <QVBoxLayout>
#include <array>
#include <optional>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "engine/profile_switch.h"
#include "engine/recalc.h"
#include "engine/restore_scenarios.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"

namespace zintra {
namespace {

constexpr const char* Title = "Quorvel Fix Scenario Utility";
constexpr const char* Description =
    "This utility is used to Clean or Clear Scenarios.  Click on the box of your choice.  Clean "
    "will "
    "restore any set in the selected scenario that has been overridden with zeros to the common "
    "scenario information.  Sets with entered information greater than zero will not be affected.  "
    "Clear will remove all entered information from the selected scenario and restore the entered "
    "common scenario information.  To clean or clear a specific set or range of sets choose a "
    "number "
    "(13 to 360).  25 to 360 are all sets but those of taxes; begin with 13 to restore filing "
    "status, exemptions, inflation and state too.";

struct Scenario {
    const char* Caption;
    int Profile;
};
// The index in this array is also the row in the grid and in buttons_, and RestoreScenarios passes
// it to Chosen. The constructor and the report follow a changed list by themselves.
constexpr std::array Scenarios{Scenario{"Retirement Scenario", Profile::Retirement},
                               Scenario{"Death Scenario - Client", Profile::ClientDeath},
                               Scenario{"Death Scenario - Spouse", Profile::SpouseDeath},
                               Scenario{"Disability Scenario - Client", Profile::ClientDisability},
                               Scenario{"Disability Scenario - Spouse", Profile::SpouseDisability}};

class RestoreForm : public Form {
  public:
    explicit RestoreForm(Messages& planner)
        : Form("Quorvel Utility - Restore Scenarios", WindowInFront()), planner_(planner) {
        HelpContext = HelpTopic::RestoreScenarios;
        auto* layout = new QVBoxLayout(Body());
        QLabel* text = MakeLabel(Description);
        text->setMinimumWidth(text->fontMetrics().averageCharWidth() * 80);
        layout->addWidget(text);
        auto* grid = new QGridLayout;
        layout->addLayout(grid);
        for (std::size_t row = 0; row < Scenarios.size(); ++row) AddRow(grid, row);
        buttons_[0][2]->setFocus(Qt::TabFocusReason);
        const int last = static_cast<int>(Scenarios.size());
        grid->addWidget(new QLabel("All Scenarios (excld Common)"), last, 0);
        AddForAll(grid, last, 1, "Clean all", Choice::Clean);
        AddForAll(grid, last, 2, "Clear all", Choice::Clear);
        AddForAll(grid, last, 3, "None", Choice::None);

        auto* range = new QHBoxLayout;
        range->addWidget(MakeLabel("&From Set #", &From));
        range->addWidget(&From);
        range->addWidget(MakeLabel("&To Set #", &To));
        range->addWidget(&To);
        range->addStretch(1);
        layout->addLayout(range);
        layout->addWidget(MakeLabel("WARNING:  BACKUP YOUR PLAN BEFORE USING THIS UTILITY!!!"));

        // Not made as an accept button: the range has to pass Confirm before the form may close as
        // accepted.
        Button* ok = AddButton("&OK", "Click to confirm the parameters described above");
        ok->setDefault(true);
        connect(ok, &QPushButton::clicked, this, [this] { Confirm(); });
        connect(AddButton("&Cancel", "Click to exit this screen"), &QPushButton::clicked, this,
                &QDialog::reject);
    }

    // Empty means that the scenario is left alone. The third button needs no test, as it is the
    // only one that remains in its row.
    std::optional<Restoration> Chosen(std::size_t row) const {
        if (buttons_[row][0]->isChecked()) return Restoration::Clean;
        if (buttons_[row][1]->isChecked()) return Restoration::Clear;
        return std::nullopt;
    }

    // Lines 13 and 14, filing status and exemptions, are touched only when they are asked for.
    NumberField From{13, 360};
    // Both number fields are members, unlike the other widgets, so that they can be read after the
    // form has closed. They are destroyed before the form's base class deletes its children, and
    // take themselves off that list, so they aren't deleted twice.
    NumberField To{13, 360};

  private:
    // The order is that of the buttons in a row of buttons_, because AddForAll uses the value as
    // an index.
    enum class Choice { Clean, Clear, None };

    // Neither number follows the other while it is typed: more would be cleared than was chosen.
    void Confirm() {
        // Equal numbers are accepted and mean a single set: 40 to 40 restores set 40 alone.
        if (From.value() <= To.value()) return accept();
        planner_.Show("The first set number is above the last one. Please correct one of them.",
                      Title, Icon::Information);
        To.setFocus(Qt::TabFocusReason);
        To.selectAll();
    }

    void AddRow(QGridLayout* grid, std::size_t row) {
        const int line = static_cast<int>(row);
        grid->addWidget(new QLabel(Scenarios[row].Caption), line, 0);
        // Each row needs a group of its own. All radio buttons have the same parent, and without
        // groups Qt would allow only one checked button in the whole grid, not one per scenario.
        auto* group = new QButtonGroup(this);
        buttons_[row] = {new QRadioButton("Clean"), new QRadioButton("Clear"),
                         new QRadioButton("Leave")};
        for (int i = 0; i < 3; ++i) {
            QRadioButton* button = buttons_[row][static_cast<std::size_t>(i)];
            group->addButton(button);
            grid->addWidget(button, line, i + 1);
            // Tab comes to the choice in force, and the arrow keys change it.
            if (i < 2) button->setFocusPolicy(Qt::ClickFocus);
        }
        // A row starts at "Leave", so a scenario is changed only after a deliberate choice.
        buttons_[row][2]->setChecked(true);
    }
    void AddForAll(QGridLayout* grid, int line, int column, const char* caption, Choice choice) {
        auto* button = new Button(caption);
        grid->addWidget(button, line, column);
        connect(button, &QPushButton::clicked, this, [this, choice] {
            // Checking one button unchecks the others of its group, so nothing else has to be
            // reset.
            for (auto& row : buttons_) row[static_cast<std::size_t>(choice)]->setChecked(true);
        });
    }

    Messages& planner_;
    std::array<std::array<QRadioButton*, 3>, Scenarios.size()> buttons_;
};

}  // namespace

bool RestoreScenarios(Workplace& work) {
    Plan& plan = work.Document.Open();
    Messages& planner = work.Station.Planner();
    if (plan.ActiveProfile != Profile::CommonData) {
        planner.Show(
            "This utility can only be run from the common scenario.  Switch back to the common "
            "scenario and try again.",
            Title);
        return false;
    }
    RestoreForm form(planner);
    // The preset range is every set except those of taxes; the planner has to lower the first
    // number to 13 to include them.
    form.From.setValue(25);
    form.To.setValue(360);
    if (form.exec() != QDialog::Accepted) return false;

    std::string report;
    int restored = 0;
    bool all = true;
    for (std::size_t row = 0; row < Scenarios.size(); ++row) {
        const auto restoration = form.Chosen(row);
        if (!restoration) continue;
        const int count = RestoreScenario(plan, Scenarios[row].Profile, *restoration,
                                          form.From.value(), form.To.value());
        report += std::string(Scenarios[row].Caption) + ": " +
                  (count == 0   ? "nothing to restore"
                   : count == 1 ? "1 entry restored"
                                : std::to_string(count) + " entries restored") +
                  CrLf;
        restored += count;
        // One selected scenario without anything to restore makes this false. With counts of 3 and
        // 0 the report names both scenarios and keeps the advice to check the entries, but drops
        // the sentence that all were adjusted.
        all &= count > 0;
    }
    // Each selected scenario adds a line, even with a count of 0, so an empty report means that
    // none was selected.
    if (report.empty()) {
        planner.Show("No scenario was selected, so nothing has changed.", Title);
        return false;
    }
    if (restored > 0) {
        report =
            std::string(all ? "All selected scenarios have been adjusted and restored.  " : "") +
            "Please check all entries previously made in scenarios other than common." + CrLf +
            CrLf + report;
    }
    planner.Show(report, Title);
    // Tells the caller whether the plan changed: a run that found nothing to restore gives false,
    // though its report was shown.
    return restored > 0;
}

}  // namespace zintra
