/*
 * Runs the editing of chart settings between file and preview. The source reads the settings when
 * it is made and holds the copy that edits change, while saved_ keeps what was last read or
 * written; the difference between the two decides which questions are asked. Edits and moves of
 * the focus end in DrawSoon, whose timer asks the derived window for a chart. Saving writes the
 * sections of this window, and only a write that worked renews saved_.
 */
#include "graphs/ui/chart_settings_window.h"

#include <QAbstractSpinBox>
#include <algorithm>

#include "core/station/station.h"
#include "graphs/chart_settings_file.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr const char* kTitle = "QVGraph Configuration";
constexpr QSize kUsualSize(1280, 640);  // on a smaller screen the preview is smaller

}  // namespace

ChartSettingsSource::ChartSettingsSource(Workplace& work, std::string_view helpName)
    : Settings(ReadChartSettings(work.Station.Disk)), help_(work.Station.Disk, helpName) {}

FieldHelp ChartSettingsSource::Explain(const FieldSpec& field, const std::string&) const {
    // A number such as 203 belongs to the third tab: 203 / 100 + 1 is page 3. All fields of a tab
    // share one page.
    const WindowHelp::Page page = help_.Find(field.Number / PageFields + 1);
    return {"", page.Title, page.Text};
}

// The order of the members matters: Preview needs Painter, and saved_ is copied through source_,
// so it has to be declared after it. The base gets the pointer before source_ takes it over.
ChartSettingsWindow::ChartSettingsWindow(Workplace& work, std::string_view caption,
                                         const std::string& name,
                                         std::shared_ptr<ChartSettingsSource> source,
                                         std::vector<std::string> sections)
    : FieldForm(work, caption, source, "&Save"),
      Painter(work.Station.Disk),
      Preview(new ChartView(Painter)),
      source_(std::move(source)),
      sections_(std::move(sections)),
      saved_(source_->Settings) {
    HelpContext = HelpTopic::ChartSettings;
    HelpButton->setToolTip("Click for helpful text related to this screen");
    ConfirmButton->setToolTip("Click to save the parameters described above");
    CancelButton->setToolTip("Click to close and exit this screen");
    connect(AddSideButton("&Apply", "Click to apply above parameters defining " + name),
            &QPushButton::clicked, this, [this] { Apply(); });
    connect(AddSideButton("&Default",
                          "Click to delete any customized settings and go back to the "
                          "program's defaults for " +
                              name),
            &QPushButton::clicked, this, [this] { RestoreShipped(); });
    Preview->setMinimumSize(360, 300);
    Preview->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    AddBeside(Preview);
    resize(kUsualSize);
    // With no interval the timer fires once when control is back in the event loop, and starting
    // it again while it waits still gives one drawing. The DrawSoon at the end of this constructor
    // relies on the delay: DrawPreview is pure virtual here and can be called only once the
    // derived window is built.
    drawing_.setSingleShot(true);
    drawing_.setInterval(0);
    connect(&drawing_, &QTimer::timeout, this, [this] { Preview->Show(DrawPreview()); });
    DrawSoon();
}

void ChartSettingsWindow::AddTab(std::string_view caption, FieldPanel* fields) {
    fields->OnFocus = [this] { DrawSoon(); };
    // One step beyond 360 degrees, or beyond the last series, begins again.
    for (auto* number : fields->findChildren<QAbstractSpinBox*>()) number->setWrapping(true);
    AddPage(caption, fields);
}

bool ChartSettingsWindow::HasChanged() const {
    // Texts are compared, so a setting that is put back to its saved text no longer counts as a
    // change.
    return std::ranges::any_of(sections_, [this](const std::string& section) {
        return std::ranges::any_of(saved_.Keys(section), [&](const std::string& key) {
            return saved_.Text(section, key) != source_->Settings.Text(section, key);
        });
    });
}

bool ChartSettingsWindow::Ask(const char* question) {
    return work_.Station.Planner().Show(question, kTitle, Icon::Question, Buttons::YesNo) ==
           Answer::Yes;
}

bool ChartSettingsWindow::Save() {
    try {
        SaveChartSettings(work_.Station.Disk, source_->Settings, sections_);
        // Reached only if the file was written. After a failure the edits still count as changes
        // and can be saved again.
        saved_ = source_->Settings;
        return true;
    } catch (const RuntimeError& error) {
        work_.Station.Planner().Show(
            "The configuration could not be saved." + CrLf + CrLf + error.what(), kTitle,
            Icon::Warning);
        return false;
    }
}

bool ChartSettingsWindow::Check() {
    return HasChanged() ? Save() : Ask("No changes were made for save.  Do you want to exit?");
}

// A failed save has shown its own message and leaves the window open without the second question.
void ChartSettingsWindow::Apply() {
    if (!HasChanged()) {
        if (Ask("No changes were made for save.  Do you want to exit?")) accept();
    } else if (Save() &&
               Ask("Configuration Saved.  Do you want to exit from Graphics Configuration?")) {
        accept();
    }
}

void ChartSettingsWindow::RestoreShipped() {
    if (!Ask("Overwrite the current configuration with the default settings?")) return;
    // Only the copy in memory changes; the file keeps its values until the next save. The fields
    // are filled afterwards, since they read from this copy.
    for (const std::string& section : sections_) source_->Settings.RestoreShipped(section);
    ShowSettings();
    DrawSoon();
}

bool ChartSettingsWindow::MayClose() {
    return Ask(HasChanged() ? "Discard any changes you have just made to the configuration "
                              "settings and Exit?"
                            : "Do you want to exit from Graphics Configuration?");
}

}  // namespace zintra
