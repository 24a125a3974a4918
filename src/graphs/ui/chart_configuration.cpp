/*
 * Shows a window with a button for each form of chart, and below them one for the palette and one
 * for samples. ConfigureCharts first warns of a problem in the stored settings and then opens the
 * window in any case. The window holds no settings itself: its buttons open other windows, which
 * get the same Workplace.
 */
#include "graphs/ui/chart_configuration.h"

#include <QApplication>
#include <QGridLayout>
#include <QIcon>
#include <algorithm>

#include "core/station/station.h"
#include "graphs/chart_settings_file.h"
#include "graphs/ui/chart_type_window.h"
#include "graphs/ui/palette_window.h"
#include "graphs/ui/sample_gallery.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"

namespace zintra {
namespace {

class ChartConfiguration : public Form {
  public:
    explicit ChartConfiguration(Workplace& work)
        : Form("Quorvel Chart Configuration", WindowInFront()), work_(work) {
        HelpContext = HelpTopic::ChartSettings;
        auto* grid = new QGridLayout(Body());
        grid->setSpacing(10);
        for (int column = 0; column < kColumns; ++column) grid->setColumnStretch(column, 1);
        grid->addWidget(
            MakeLabel("Click on a button to configure the chart, colors, pattern or markers.  "
                      "Click on the sample button to view samples of different types of charts."),
            0, 0, 1, kColumns);
        for (const ChartForm& form : ChartForms()) {
            // The click keeps a reference to the form, so the entries of ChartForms must outlive
            // this window.
            Button* button = AddChoice(form.Name, form.Picture,
                                       [this, &form] { ConfigureChartType(work_, form); });
            // Row 0 has the label, and forms are numbered from 0: form 4 stands in row 2, column
            // 1.
            grid->addWidget(button, 1 + form.Number / kColumns, form.Number % kColumns);
        }
        // The first row below the forms. It is kept because the count grows with the next widget,
        // and both buttons belong in one row.
        const int below = grid->rowCount();
        grid->addWidget(
            AddChoice("Colors, Patterns, Markers", "", [this] { ConfigurePalette(work_); }), below,
            0, 1, 2);
        Button* samples =
            AddChoice("Sample Charts", "kind-backgrounds", [this] { ShowSampleGallery(work_); });
        samples->setToolTip("Click to view samples of different types of charts");
        grid->addWidget(samples, below, 2);
        connect(AddButton("&Close", "Click to close and exit this screen"), &QPushButton::clicked,
                this, &QDialog::reject);
    }

  private:
    static constexpr int kColumns = 3;

    // Makes the button without placing it; the grid it is added to gives it a parent, which then
    // owns it. An empty picture name means a button with its caption alone.
    Button* AddChoice(const std::string& caption, const std::string& picture,
                      std::function<void()> open) {
        constexpr int kPictureSize = 32;
        auto* button = new Button(caption);
        if (!picture.empty()) {
            const Files& disk = work_.Station.Disk;
            const Path file =
                disk.Locate(disk.ProgramDirectory / "Graphs" / "Images" / (picture + ".svg"));
            button->setIcon(QIcon(QString::fromStdString(file.string())));
            button->setIconSize({kPictureSize, kPictureSize});
        }
        // Gives buttons with short captions the same least width, while longer captions may go
        // beyond it. The height leaves room for a picture even where there is none.
        const int usual = fontMetrics().averageCharWidth() * 34;
        button->setMinimumSize(std::max(button->sizeHint().width(), usual), kPictureSize + 12);
        connect(button, &QPushButton::clicked, this, std::move(open));
        return button;
    }

    Workplace& work_;
};

}  // namespace

void ConfigureCharts(Workplace& work) {
    // The settings are read for this check alone and not handed on to the window.
    const std::string problem =
        ProblemOfChartSettings(work.Station.Disk, ReadChartSettings(work.Station.Disk));
    if (!problem.empty()) {
        work.Station.Planner().Show(problem, "QVGraph Configuration", Icon::Warning);
    }
    ChartConfiguration(work).ShowModal();
}

}  // namespace zintra
