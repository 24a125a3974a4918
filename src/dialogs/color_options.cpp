/*
 * Lets the planner change the navigator's colours in a form with one row for each page.
 * EditTabColors and EditButtonColors run the same form with different lists of choices and a
 * different default flag. Each row edits its own copy of the page's colours, and Show brings
 * samples and buttons in line with it after a change. Only OK writes the copies to the settings;
 * Cancel drops them.
 */
#include "dialogs/color_options.h"

#include <QApplication>
#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <algorithm>
#include <array>

#include "core/station/station.h"
#include "dialogs/navigator_colors.h"
#include "dialogs/navigator_pages.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// What a page's row lets the planner choose, and where the colour is kept.
struct ColorChoice {
    const char* Caption;
    // Points to a member, not to a value, so one list of choices serves the colours of all rows.
    int PageColors::*Color;
};
constexpr ColorChoice TabChoices[] = {{"Change", &PageColors::Tab}};
constexpr ColorChoice ButtonChoices[] = {{"Button", &PageColors::Button},
                                         {"Under Mouse", &PageColors::ButtonUnderPointer},
                                         {"Count Box", &PageColors::CountBox}};

// The form for either set of colours. Rows hold a complete PageColors, so the members not offered
// here are written back as they were read.
class ColorForm : public Form {
  public:
    ColorForm(Workplace& work, const char* caption, std::span<const ColorChoice> choices,
              bool PageColors::*isDefault)
        : Form(caption, WindowInFront()), work_(work), choices_(choices), isDefault_(isDefault) {
        HelpContext = HelpTopic::NavigatorColors;
        auto* grid = new QGridLayout(Body());
        for (std::size_t page = 0; page < rows_.size(); ++page) AddPage(grid, page);
        const int below = static_cast<int>(rows_.size());
        grid->addWidget(all_, below, 0, 1, 3);
        grid->addWidget(MakeLabel("These colors are those of the pages that Data > Tabs shows. "
                                  "Data > Buttons has colors of its own."),
                        below + 1, 0, 1, grid->columnCount());
        // Listens to clicked, which setChecked doesn't emit, so TellWhetherAll can set this box
        // without changing the rows. Each row that changes here calls TellWhetherAll, which may
        // flip the box midway; the loop goes by its own copy of the new state, and the last row to
        // change leaves the box right.
        connect(all_, &QCheckBox::clicked, this, [this](bool on) {
            for (Row& row : rows_) row.Default->setChecked(on);
        });
        TellWhetherAll();
        Button* ok = AddButton("&OK", "Keeps the colors");
        ok->setDefault(true);
        connect(ok, &QPushButton::clicked, this, [this] { Store(); });
        connect(AddButton("&Cancel", "Click to exit this screen"), &QPushButton::clicked, this,
                &QDialog::reject);
        rows_.front().Default->setFocus();
    }

  private:
    struct Row {
        PageColors Colors;
        QCheckBox* Default = nullptr;
        // Change and Samples have one element for each of choices_, in the same order; Show relies
        // on it.
        std::vector<Button*> Change;
        std::vector<QLabel*> Samples;
    };

    void Store() {
        bool stored = true;
        // The first page that can't be written ends the loop. The form then stays open with the
        // choices still in it.
        for (std::size_t page = 0; page < rows_.size() && stored; ++page) {
            stored =
                WritePageColors(work_.Station.Settings, static_cast<int>(page), rows_[page].Colors);
        }
        if (stored) return accept();
        work_.Station.Planner().ShowErrorMessage(
            "The colors can't be saved. Please check whether the folder " +
            ShownFromUtf8(work_.Station.Disk.WorkDirectory.string()) +
            " can be written and the disk has room.");
    }

    void AddPage(QGridLayout* grid, std::size_t page) {
        Row& row = rows_[page];
        row.Colors = ReadPageColors(work_.Station.Settings, static_cast<int>(page));
        const int line = static_cast<int>(page);
        grid->addWidget(new QLabel(NavigatorPages()[page].Name), line, 0);
        int column = 1;
        for (const ColorChoice& choice : choices_) {
            auto* sample = new QLabel;
            // Without this the label wouldn't paint the palette's background, and no colour would
            // be seen.
            sample->setAutoFillBackground(true);
            sample->setFrameShape(QFrame::Box);
            sample->setMinimumWidth(Twips(900));
            auto* change = new Button(choice.Caption);
            // The references outlive this call: rows_ is an array that never moves its elements,
            // and the choices are constants of the file.
            connect(change, &QPushButton::clicked, this, [this, &row, &choice] {
                const auto color = work_.Dialogs.AskColor(row.Colors.*choice.Color);
                // No answer leaves the colour as it was.
                if (!color) return;
                row.Colors.*choice.Color = *color;
                Show(row);
            });
            grid->addWidget(sample, line, column++);
            grid->addWidget(change, line, column++);
            row.Samples.push_back(sample);
            row.Change.push_back(change);
        }
        row.Default = new QCheckBox("Default");
        // Has to come before the connection. The handler calls TellWhetherAll, which reads the
        // boxes of all rows, and those of later pages are still null while the form is being
        // built.
        row.Default->setChecked(row.Colors.*isDefault_);
        connect(row.Default, &QCheckBox::toggled, this, [this, &row](bool on) {
            row.Colors.*isDefault_ = on;
            // A new PageColors holds the usual colours. Checking the box puts them in place of the
            // chosen ones; unchecking it keeps the current colours and only lets them be changed.
            const PageColors usual;
            for (const ColorChoice& choice : choices_) {
                if (on) row.Colors.*choice.Color = usual.*choice.Color;
            }
            Show(row);
            TellWhetherAll();
        });
        grid->addWidget(row.Default, line, column);
        Show(row);
    }

    void TellWhetherAll() {
        all_->setChecked(
            std::ranges::all_of(rows_, [](const Row& row) { return row.Default->isChecked(); }));
    }

    void Show(const Row& row) {
        for (std::size_t i = 0; i < choices_.size(); ++i) {
            // The palette is a copy, so it has to be set again to take effect.
            QPalette palette = row.Samples[i]->palette();
            palette.setColor(QPalette::Window, ColorOf(row.Colors.*choices_[i].Color));
            row.Samples[i]->setPalette(palette);
            const bool isDefault = row.Colors.*isDefault_;
            row.Change[i]->setEnabled(!isDefault);
            row.Change[i]->setToolTip(isDefault ? "Take the check mark off Default first"
                                                : "Choose this color");
        }
    }

    Workplace& work_;
    // Refers to the list without owning it, so the list must outlive the form.
    const std::span<const ColorChoice> choices_;
    bool PageColors::*const isDefault_;
    // One for each page, by the page's index, which is also the number its colours are stored
    // under. NavigatorPages() needs at least as many pages.
    std::array<Row, 6> rows_;
    QCheckBox* all_ = new QCheckBox("Default Color for &all");
};

}  // namespace

// True only if the planner pressed OK and all pages could be stored.
bool EditTabColors(Workplace& work) {
    return ColorForm(work, "Tab Options", TabChoices, &PageColors::DefaultTab).exec() ==
           QDialog::Accepted;
}

bool EditButtonColors(Workplace& work) {
    return ColorForm(work, "Button Options", ButtonChoices, &PageColors::DefaultButtons).exec() ==
           QDialog::Accepted;
}

}  // namespace zintra
