/*
 * Lets the planner set the color, pattern and marker of each data series on three tabs beside a
 * preview. The chosen series of each tab lives in PaletteSource, which the window and its field
 * panels share. Panels read their texts from the settings through that source, and edits come back
 * through Take, which either moves to another series or writes the value into the settings and has
 * the preview drawn again. A click in the preview and the button beside the series number end in
 * the same refill of the page.
 */
#include "graphs/ui/palette_window.h"

#include <QGridLayout>
#include <QMouseEvent>
#include <QToolButton>
#include <array>

#include "graphs/chart_previews.h"
#include "graphs/ui/chart_editors.h"
#include "graphs/ui/chart_settings_window.h"
#include "platform/number.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr int kSeries = 16;

// Section and Key say where the values of a page stand in the settings; View tells the preview and
// the fields which kind of page it is.
struct Page {
    const char* Caption;
    const char* Section;
    const char* Key;  // of a series, with its number behind
    const char* Button;
    PaletteView View;
};
// Colors must stay first: Read, Take, Select and SetColor take page 0 for the one with three
// channels. The order must also match the tab names given to the base class.
constexpr std::array<Page, 3> kPages{{
    {"Colors", "Colors", "Color", "Select Color...", PaletteView::Colors},
    {"Patterns", "Patterns", "Pattern", "Select Pattern...", PaletteView::Patterns},
    {"Markers", "Markers", "Marker", "Select Marker...", PaletteView::Markers},
}};

// The fields of a page: the series, then its red, green and blue or its number.
enum Field { DataPoint, Red, Green, Blue, Number = Red };
// How far to shift a color to bring a channel to the lowest byte, indexed by Field. The first
// entry only fills the place of DataPoint. For 0x3366CC, Green shifts by 8 to 0x3366, and the mask
// leaves 0x66, shown as 102.
constexpr int kChannelBits[] = {0, 16, 8, 0};

class PaletteSource : public ChartSettingsSource {
  public:
    explicit PaletteSource(Workplace& work)
        : ChartSettingsSource(work, "Colors, Patterns, Markers") {}

    // The series of each page, counted from 1 as in the keys. The fields and the preview both
    // depend on it, so a page must be shown again after a change.
    std::array<int, kPages.size()> Chosen{1, 1, 1};

    // With series 4 chosen on page 1 this gives "Pattern4".
    std::string KeyOf(int page) const {
        return kPages.at(std::size_t(page)).Key + std::to_string(Chosen.at(std::size_t(page)));
    }

    // Splits a field's number into page and place, undoing the page * PageFields + place of
    // FieldsOf. The series number comes from Chosen and not from the settings, and the other
    // values are read under the key of that series.
    std::string Read(const FieldSpec& spec) const override {
        const int page = spec.Number / PageFields;
        const int field = spec.Number % PageFields;
        if (field == DataPoint) return std::to_string(Chosen.at(std::size_t(page)));
        const char* const section = kPages.at(std::size_t(page)).Section;
        if (page != 0) return DecimalText(Settings.Number(section, KeyOf(page)));
        return std::to_string(Settings.Color(section, KeyOf(page)) >> kChannelBits[field] & 0xFF);
    }
};

class PaletteWindow : public ChartSettingsWindow {
  public:
    PaletteWindow(Workplace& work, const std::shared_ptr<PaletteSource>& source)
        : ChartSettingsWindow(work, "Colors, Patterns, Markers Configuration", "CPM Charts", source,
                              {"Colors", "Patterns", "Markers"}),
          source_(source) {
        for (int page = 0; page < static_cast<int>(kPages.size()); ++page) {
            auto* panel = new FieldPanel(work, source, FieldsOf(page));
            // The page is captured by value because the loop variable is gone by the time the
            // planner edits a field.
            panel->OnEdit = [this, page] { Take(page); };
            panels_.at(std::size_t(page)) = panel;
            AddTab(kPages.at(std::size_t(page)).Caption, panel);
        }
        Preview->setToolTip("Click on a data point to change it");
    }

  protected:
    Chart DrawPreview() override {
        const auto page = static_cast<std::size_t>(ShownPage());
        return DrawPalette(source_->Settings.Palette(), kPages.at(page).View,
                           source_->Chosen.at(page));
    }

    void ShowSettings() override {
        // Fills the hidden pages as well, so that a tab opened later doesn't show old values.
        for (int page = 0; page < static_cast<int>(kPages.size()); ++page) ShowPage(page);
    }

    // While it is shown a form sees the events of all its controls.
    bool eventFilter(QObject* target, QEvent* event) override {
        // Only looks at the press: the event still goes on to the base class, whatever was hit.
        if (target == Preview && event->type() == QEvent::MouseButtonPress) {
            ChooseAt(static_cast<QMouseEvent*>(event)->position());
        }
        return ChartSettingsWindow::eventFilter(target, event);
    }

  private:
    // Builds the fields with their ranges. Patterns and marks are numbered from 0, so the highest
    // number is one less than their count, while series run from 1 to 16.
    std::vector<FieldSpec> FieldsOf(int page) {
        const auto field = [page](const char* caption, int place, int lowest, int highest) {
            FieldSpec spec{caption, "", page * PageFields + place, 0, FieldSpec::Kind::Stepped};
            spec.Lowest = lowest;
            spec.Highest = highest;
            return spec;
        };
        const ChartLooks& looks = Painter.Looks();
        std::vector<FieldSpec> fields{field("Data Point", DataPoint, 1, kSeries)};
        fields.front().ButtonCaption = kPages.at(std::size_t(page)).Button;
        fields.front().OnButton = [this, page] { Select(page); };
        switch (kPages.at(std::size_t(page)).View) {
            case PaletteView::Colors:
                for (const auto& [name, place] :
                     {std::pair("Red", Red), {"Green", Green}, {"Blue", Blue}}) {
                    fields.push_back(field(name, place, 0, 255));
                    fields.back().Step = 10;
                }
                break;
            case PaletteView::Patterns:
                fields.push_back(field("Pattern", Number, 0, int(looks.Patterns.size()) - 1));
                break;
            case PaletteView::Markers:
                fields.push_back(field("Marker", Number, 0, int(looks.Marks.size()) - 1));
                break;
        }
        return fields;
    }

    int Entered(int page, int field) const {
        const std::string text = panels_.at(std::size_t(page))->Text(page * PageFields + field);
        return LeadingWhole(text);
    }

    // Another series brings its own values; anything else changes the series.
    void Take(int page) {
        // Edits reported while a page is being filled are ignored. Otherwise fields that still
        // hold the old series' values could be written under the new series.
        if (filling_) return;
        int& chosen = source_->Chosen.at(std::size_t(page));
        if (chosen != Entered(page, DataPoint)) {
            // Chosen changes before the page is read again, because KeyOf builds the key from it.
            // Going from series 3 to 4 on the first page loads "Color4" and writes nothing.
            chosen = Entered(page, DataPoint);
            ShowPage(page);
        } else if (page == 0) {
            // Puts the channels back together, the reverse of Read: 51, 102 and 204 become
            // 0x3366CC.
            SetColor(static_cast<ChartColor>(Entered(page, Red) << 16 | Entered(page, Green) << 8 |
                                             Entered(page, Blue)));
        } else {
            source_->Settings.SetNumber(kPages.at(std::size_t(page)).Section, source_->KeyOf(page),
                                        Entered(page, Number));
        }
        DrawSoon();
    }

    void SetColor(ChartColor color) {
        source_->Settings.SetColor(kPages.front().Section, source_->KeyOf(0), color);
    }

    void ShowPage(int page) {
        filling_ = true;
        panels_.at(std::size_t(page))->ReadAgain();
        filling_ = false;
        DrawSoon();
    }

    void Choose(int page, int series) {
        source_->Chosen.at(std::size_t(page)) = series;
        ShowPage(page);
    }

    // Finds the series under the mouse by laying out the shown chart again at the size of the
    // preview. The first shape that is hit decides, and a click beside all of them changes
    // nothing.
    void ChooseAt(const QPointF& place) {
        // The drawing is measured in points and the mouse in dots. At 96 dots an inch the factor
        // is 0.75, so a click at 200 is looked up at 150.
        const double kPoint = 72.0 / Preview->logicalDpiY();
        const ChartDrawing drawing =
            DrawChart(Preview->Shown(), Painter.Looks(), Preview->width() * kPoint,
                      Preview->height() * kPoint, TextWidthOn(*Preview));
        for (const ChartShape& shape : drawing.Shapes) {
            if (shape.Series < 0) continue;
            QPolygonF outline;
            for (const ChartSpot& spot : shape.Outline) outline << QPointF(spot.X, spot.Y);
            // Two points are added on each side so that thin shapes can still be hit.
            if (!outline.boundingRect().adjusted(-2, -2, 2, 2).contains(place * kPoint)) continue;
            // Shapes count their series from 0, Chosen from 1.
            return Choose(ShownPage(), shape.Series + 1);
        }
    }

    // --- Choosing from what there is ------------------------------------------------------------

    void Select(int page) {
        const char* const section = kPages.at(std::size_t(page)).Section;
        if (page == 0) {
            // The color dialog has its own form of color number, so the value is converted on the
            // way in and back again on the way out.
            const int color = DialogColorOf(source_->Settings.Color(section, source_->KeyOf(page)));
            const std::optional<int> chosen = work_.Dialogs.AskColor(color);
            if (chosen) SetColor(ChartColorOf(*chosen));
        } else {
            const std::optional<int> chosen = AskLook(page);
            if (chosen) source_->Settings.SetNumber(section, source_->KeyOf(page), *chosen);
        }
        // The settings were changed past the fields, so the page is read again. After a cancelled
        // dialog this shows the same values.
        ShowPage(page);
    }

    // A window with all patterns or marks.
    std::optional<int> AskLook(int page) {
        constexpr int kColumns = 6;
        const bool patterns = kPages.at(std::size_t(page)).View == PaletteView::Patterns;
        const QSize size(56, patterns ? 36 : 52);  // lower charts have no room for marks
        const ChartLooks& looks = Painter.Looks();
        const int count = static_cast<int>(patterns ? looks.Patterns.size() : looks.Marks.size());
        Form form(patterns ? "Select Pattern" : "Select Marker", this);
        auto* grid = new QGridLayout(form.Body());
        // Stays empty unless a button is clicked, so Cancel leaves the setting as it is. The
        // buttons refer to this local variable, which works because ShowModal returns before it
        // goes out of scope.
        std::optional<int> chosen;
        for (int look = 0; look < count; ++look) {
            auto* button = new QToolButton;
            button->setIcon(QPixmap::fromImage(PictureOf(look, patterns, size)));
            button->setIconSize(size);
            button->setText(QString::number(look));
            button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
            button->setFocusPolicy(Qt::StrongFocus);
            // Fills rows of six: look 8 goes to row 1, column 2.
            grid->addWidget(button, look / kColumns, look % kColumns);
            connect(button, &QToolButton::clicked, &form, [&chosen, &form, look] {
                chosen = look;
                form.accept();
            });
            // The look in use now gets the focus, so the planner starts from it.
            if (look == Entered(page, Number)) button->setFocus();
        }
        connect(form.AddButton("&Cancel", "Click to close and exit this screen"),
                &QPushButton::clicked, &form, &QDialog::reject);
        form.ShowModal();
        return chosen;
    }

    // Draws a sample through the same painter as the charts, with legend, axes and grid off so
    // that only the pattern or mark is seen. A pattern icon of 56 by 36 dots becomes a chart of 42
    // by 27 points.
    QImage PictureOf(int look, bool pattern, const QSize& size) {
        constexpr double kPoint = 0.75;  // of a dot
        Chart chart;
        chart.Legend.Visible = false;
        for (ChartAxis& axis : chart.Axes) {
            axis.Visible = false;
            axis.Grid = NoChartPen;
            axis.Line = NoChartPen;
        }
        if (pattern) {
            chart.Graph.Fill = {.Is = ChartFill::Kind::Pattern, .Number = look, .First = 0};
        } else {
            chart.Type = ChartType::Line2D;
            // One value of 1 on an axis from 0 to 2 puts the single mark at half height.
            chart.Data = {{"C1"}, {""}, {{1}}, {}};
            FitSeriesToData(chart, {{.Color = 0, .Mark = look}});
            chart.Series.front().ShowMarks = true;
            chart.Axes[Chart::Y].Range = ChartRange{0, 2};
        }
        return Painter.Picture(chart, size.width() * kPoint, size.height() * kPoint);
    }

    std::shared_ptr<PaletteSource> source_;
    std::array<FieldPanel*, kPages.size()> panels_{};
    // Set only by ShowPage around reading the fields, and tested by Take.
    bool filling_ = false;  // by the program, not by the planner
};

}  // namespace

void ConfigurePalette(Workplace& work) {
    PaletteWindow(work, std::make_shared<PaletteSource>(work)).ShowModal();
}

}  // namespace zintra
