/*
 * Runs a modal window where a kind of chart and one of its formats are picked, and a sample is
 * drawn beside its numbers. A new kind refills the list of formats and then takes the same path as
 * a new format: find the format, read its sample file, build the chart, fill the grid and show the
 * chart. When the sample can't be read, a message appears and a small built-in chart takes its
 * place. Both lists are tied to their tables by position, so the orders must agree.
 */
#include "graphs/ui/sample_gallery.h"

#include <QApplication>
#include <QGridLayout>
#include <QHeaderView>
#include <QIcon>
#include <cmath>
#include <optional>

#include "core/station/station.h"
#include "graphs/chart_formats.h"
#include "graphs/chart_samples.h"
#include "graphs/chart_settings.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/chart_view.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/lists.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

struct SampleKind {
    const char* Name;  // as the table of formats calls it
    const char* Picture;
};
// The index of kind_ is used as an index into this table, so KindNames has to keep its order. Name
// is compared with the Kind of each format, and a name that matches none leaves the list of
// formats empty. Picture is a file name without folder and ending: kind-pie becomes
// Graphs/Images/kind-pie.svg.
constexpr SampleKind kKinds[] = {
    {"VBar", "kind-bars"},
    {"HBar", "kind-level-bars"},
    {"Line", "kind-lines"},
    {"Area", "kind-areas"},
    {"Step", "kind-steps"},
    {"Combo", "kind-mixed"},
    {"Pie", "kind-pie"},
    {"Marker", "kind-marks"},
    {"Polar", "kind-polar"},
    {"Radar", "kind-radar"},
    {"Bubble", "kind-bubbles"},
    {"Doughnut", "kind-ring"},
    {"Hi-Low", "kind-high-low"},
    {"Gantt", "kind-plan"},
    {"Surface", "kind-surface"},
    {"Multi", "kind-groups"},
    {"Background", "kind-backgrounds"},
};

std::vector<std::string> KindNames() {
    std::vector<std::string> names;
    for (const SampleKind& kind : kKinds) names.emplace_back(kind.Name);
    return names;
}

// Stands where the data of a sample can't be had.
ChartSample DefaultSample() {
    return {"", "Default Chart", {{"Col 1", "Col 2"}, {"Row 1", "Row 2"}, {{1, 3}, {2, 4}}, {}}};
}

class SampleGallery : public Form {
  public:
    explicit SampleGallery(Workplace& work)
        : Form("Sample Charts", WindowInFront()),
          work_(work),
          disk_(work.Station.Disk),
          formats_(disk_),
          palette_(ReadChartPalette(IniFile(disk_.ReadProgramFile(ShippedChartSettingsFile)))),
          painter_(disk_),
          picture_(new QLabel),
          kind_(new ChoiceList(KindNames())),
          format_(new ChoiceList),
          grid_(new CellGrid(0, 0)),
          chart_(new ChartView(painter_)) {
        HelpContext = HelpTopic::SampleCharts;
        LayOut();
        connect(AddButton("&Close"), &QPushButton::clicked, this, &QDialog::reject);
        connect(kind_, &QComboBox::currentIndexChanged, this, [this] { ShowKind(); });
        connect(format_, &QComboBox::currentIndexChanged, this, [this] { ShowFormat(); });
        // The list of kinds was filled before its signal was connected, so the first kind has to
        // be shown by hand.
        ShowKind();
    }

  protected:
    bool PreviewKey(QKeyEvent& key) override {
        if (key.key() != Qt::Key_F9) return false;
        work_.ShowHelp(HelpContext);
        return true;
    }

  private:
    void LayOut();
    void ShowKind();
    void ShowFormat();
    std::optional<ChartSample> SampleOf(const ChartFormat& format);
    void FillGrid(const ChartData& data);

    Workplace& work_;
    Files& disk_;
    const ChartFormats formats_;
    // Read once as the window opens, so all samples in it are drawn with the same palette.
    const ChartPalette palette_;
    // Has to stay declared ahead of chart_: members are built in this order, and the view is given
    // the painter.
    ChartPainter painter_;
    QLabel* picture_;
    ChoiceList* kind_;
    ChoiceList* format_;
    CellGrid* grid_;
    ChartView* chart_;
};

// The constructor makes these widgets without a parent. Joining a layout of Body() gives them one,
// and with it an owner that deletes them.
void SampleGallery::LayOut() {
    auto* layout = new QGridLayout(Body());
    auto* choices = new QGridLayout;
    choices->addWidget(picture_, 0, 0, 2, 1);
    choices->addWidget(MakeLabel("Chart &Type:", kind_), 0, 1);
    choices->addWidget(kind_, 1, 1);
    choices->addWidget(MakeLabel("Chart &Format:", format_), 0, 2);
    choices->addWidget(format_, 1, 2);
    choices->setColumnStretch(3, 1);
    choices->setHorizontalSpacing(Twips(240));
    layout->addLayout(choices, 0, 0, 1, 2);
    layout->addWidget(MakeLabel("Sample &Data:", grid_), 1, 0);
    layout->addWidget(grid_, 2, 0);
    layout->addWidget(chart_, 2, 1);
    layout->setRowStretch(2, 1);
    layout->setColumnStretch(0, 2);
    layout->setColumnStretch(1, 5);
    grid_->verticalHeader()->show();
    // The formats change with the kind, so the list has to fit its width anew each time.
    format_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    for (ChoiceList* list : {kind_, format_}) list->LeadThroughChoices();
    kind_->setFocus();
}

void SampleGallery::ShowKind() {
    const SampleKind& kind = kKinds[kind_->currentIndex()];
    const std::string file = std::string("Graphs/Images/") + kind.Picture + ".svg";
    const QIcon picture(QString::fromStdString((disk_.ProgramDirectory / file).string()));
    picture_->setPixmap(picture.pixmap(Twips(450)));
    std::vector<std::string> names;
    for (const ChartFormat& format : formats_.All()) {
        if (format.Kind == kind.Name) names.push_back(format.Name);
    }
    {
        // Refilling the list would otherwise set off ShowFormat halfway, and with it perhaps a
        // second message about the same sample. The single call after this block also covers an
        // index that stays at 0, for which Qt sends no signal.
        const QSignalBlocker once(format_);
        format_->SetChoices(names);
        format_->setCurrentIndex(0);
    }
    ShowFormat();
}

void SampleGallery::ShowFormat() {
    // The position in the list stands for the format within its kind. ShowKind adds the names in
    // the order of All(), so Find has to count in that order too.
    const ChartFormat* format =
        formats_.Find(kKinds[kind_->currentIndex()].Name, format_->currentIndex());
    if (format == nullptr) return;
    const std::optional<ChartSample> sample = SampleOf(*format);
    const Chart chart = sample ? formats_.SampleChart(*sample, *format, palette_)
                               : formats_.SampleChart(DefaultSample(), {}, palette_);
    // The default sample was only a temporary, so its numbers are taken back from the chart made
    // of it.
    FillGrid(sample ? sample->Data : chart.Data);
    chart_->Show(chart);
}

// Nothing, after a message, when the data can't be had.
std::optional<ChartSample> SampleGallery::SampleOf(const ChartFormat& format) {
    const Path file = disk_.ProgramDirectory / "Graphs" / "SampleGData" / (format.Sample + ".smp");
    // Holds for a file that TryRead doesn't deliver. If the content arrives but ReadSampleFile
    // rejects it, the text is replaced below; other exceptions than RuntimeError pass through to
    // the caller.
    std::string problem = "Can't open file: " + file.string();
    if (const std::optional<std::string> content = disk_.TryRead(file)) {
        try {
            return ReadSampleFile(*content);
        } catch (const RuntimeError& error) {
            problem = "Can't read file: " + file.string() + CrLf + error.what();
        }
    }
    work_.Station.Planner().Show(problem, "Quorvel Zintra", Icon::Warning);
    return std::nullopt;
}

void SampleGallery::FillGrid(const ChartData& data) {
    const int rows = static_cast<int>(data.Rows.size());
    const int columns = static_cast<int>(data.Columns.size());
    grid_->clear();
    // The counts come before the headings, because a table widget drops labels for rows and
    // columns that it doesn't have yet.
    grid_->setRowCount(rows);
    grid_->setColumnCount(columns);
    grid_->SetHeadings(data.Columns);
    QStringList names;
    for (const std::string& name : data.Rows) names << Shown(name);
    grid_->setVerticalHeaderLabels(names);
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const double value = data.At(std::size_t(row), std::size_t(column));
            // NaN marks a value that is missing, and its cell stays empty.
            grid_->SetCellText(row, column, std::isnan(value) ? "" : DecimalText(value));
            // A cell has no item until something is set in it, so the text has to go in before the
            // alignment.
            grid_->item(row, column)->setTextAlignment(Qt::AlignRight | Qt::AlignVCenter);
        }
    }
    grid_->resizeColumnsToContents();
}

}  // namespace

void ShowSampleGallery(Workplace& work) {
    SampleGallery(work).ShowModal();
}

}  // namespace zintra
