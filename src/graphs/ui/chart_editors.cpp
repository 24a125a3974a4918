/*
 * Makes the fields for chart settings that hold several values in one text, parted by tabs: a
 * font, a ground, and one or more pictures. A field takes such a text through SetText, gives it
 * back through Text, and calls onEdit when the planner changes something. SetText can call onEdit
 * too, so a caller must expect that while it fills the fields. EditorOf wraps a field in the
 * FieldEditor that callers get. The functions at the end turn colors between the order of the
 * charts and that of the dialogs.
 */
#include "graphs/ui/chart_editors.h"

#include <QHBoxLayout>
#include <algorithm>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/other_font.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

using Values = std::vector<std::string>;

std::string Joined(const Values& values) {
    std::string text;
    for (const std::string& value : values) {
        // Compares addresses and not texts, so that equal or empty values get their tab too: two
        // empty ones give a single tab, and the places stay right.
        if (&value != &values.front()) text += TabChar;
        text += value;
    }
    return text;
}

Values Parted(std::string_view text, std::size_t count) {
    Values values = Split(text, TabChar);
    // Missing values become empty and surplus ones are dropped, so that callers can use any place
    // below `count` without a test.
    values.resize(count);
    return values;
}

QHBoxLayout* LineIn(QWidget& box) {
    auto* line = new QHBoxLayout(&box);
    line->setContentsMargins(0, 0, 0, 0);
    return line;
}

// --- Fonts --------------------------------------------------------------------------------------

class FontField : public QWidget {
  public:
    FontField(Workplace& work, const std::string& caption, std::function<void()> onEdit)
        : work_(work),
          onEdit_(std::move(onEdit)),
          sample_(new QLabel),
          size_(new NumberField(kSmallest, kLargest)) {
        QHBoxLayout* line = LineIn(*this);
        auto* font = new Button("Change Font", "Click to choose the font, its size and its style");
        auto* color = new Button("Change Color", "Click to choose the color of the text");
        sample_->setFrameShape(QFrame::StyledPanel);
        sample_->setAutoFillBackground(true);
        sample_->setMinimumWidth(fontMetrics().averageCharWidth() * 14);
        size_->setAccessibleName(Shown(caption + ", Font Size"));
        size_->setToolTip("Font Size");
        line->addWidget(sample_, 1);
        line->addWidget(size_);
        line->addWidget(font);
        line->addWidget(color);
        setFocusProxy(size_);
        // Keeps the text in step with the box, whoever changes it: the planner, SetText or
        // AskFont.
        connect(size_, &QSpinBox::valueChanged, this, [this](int size) {
            values_[Size] = std::to_string(size);
            onEdit_();
        });
        connect(font, &QPushButton::clicked, this, [this] { AskFont(); });
        connect(color, &QPushButton::clicked, this, [this] { AskColor(); });
    }

    std::string Text() const { return Joined(values_); }

    void SetText(std::string_view text) {
        // Must come before the box is set, whose signal writes the size into these values. The box
        // holds sizes from 4 to 72 only.
        values_ = Parted(text, ValueCount);
        const int size = LeadingWhole(values_[Size]);
        size_->setValue(size);
        ShowSample();
        // Needed although the box reports too, because it stays silent when the size is the same
        // as before.
        onEdit_();
    }

  private:
    // The order is that of the values in the text, so a change would misread settings already
    // stored. ValueCount must stay last, as it is their number.
    enum Value { Name, Size, Color, Bold, Italic, Underline, Strikeout, ValueCount };
    static constexpr int kSmallest = 4;
    static constexpr int kLargest = 72;

    bool IsOn(Value value) const { return LeadingWhole(values_[value]) != 0; }
    void Switch(Value value, bool on) {
        // Writes only when the state changes: a "1" that means on stays "1" and doesn't become
        // "-1".
        if (on != IsOn(value)) values_[value] = on ? "-1" : "0";
    }
    int DialogColor() const { return DialogColorOf(ReadChartColor(values_[Color])); }

    QFont Font() const {
        // The size comes from the box, which keeps it within its limits, and not from the text.
        QFont font(Shown(values_[Name]), size_->value());
        font.setBold(IsOn(Bold));
        font.setItalic(IsOn(Italic));
        font.setUnderline(IsOn(Underline));
        font.setStrikeOut(IsOn(Strikeout));
        return font;
    }

    void AskFont() {
        const std::optional<FontChoice> chosen =
            AskOtherFont(work_.Dialogs, {Font(), DialogColor()});
        if (!chosen) return;
        const QFont& font = chosen->Font;
        // A family name that can't be turned into the program's text leaves the old name.
        values_[Name] = Typed(font.family()).value_or(values_[Name]);
        Switch(Bold, font.bold());
        Switch(Italic, font.italic());
        Switch(Underline, font.underline());
        Switch(Strikeout, font.strikeOut());
        values_[Color] = ChartColorText(ChartColorOf(chosen->Color));
        // Set after the other values, because a changed size calls onEdit_ at once, and Text must
        // be complete by then.
        size_->setValue(font.pointSize());
        ShowSample();
        onEdit_();
    }

    void AskColor() {
        const std::optional<int> chosen = work_.Dialogs.AskColor(DialogColor());
        if (!chosen) return;
        values_[Color] = ChartColorText(ChartColorOf(*chosen));
        ShowSample();
        onEdit_();
    }

    // On white, as charts are, unless the text is nearly white itself.
    void ShowSample() {
        constexpr int kLight = 200;
        const QColor text = ColorOf(DialogColor());
        QPalette colors = sample_->palette();
        colors.setColor(QPalette::WindowText, text);
        // Lightness runs from 0 to 255: white text, with 255, gets a dark ground, while pure
        // yellow, with 127, stays on white.
        colors.setColor(QPalette::Window, text.lightness() > kLight ? Qt::darkGray : Qt::white);
        sample_->setPalette(colors);
        QFont font = Font();
        // Shown in the size of the field's own font, so that 72 points don't blow up the line.
        font.setPointSize(this->font().pointSize());
        sample_->setFont(font);
        sample_->setText(Shown(values_[Name]));
    }

    Workplace& work_;
    std::function<void()> onEdit_;
    QLabel* sample_;
    NumberField* size_;
    Values values_ = Values(ValueCount);
};

// --- Grounds ------------------------------------------------------------------------------------

class FillField : public QWidget {
  public:
    FillField(const std::string& caption, std::function<void()> onEdit)
        : onEdit_(std::move(onEdit)),
          style_(new ChoiceList({"0 - No Fill", "1 - Solid/Pattern Fill", "2 - Gradient Fill"})),
          changes_(new ChoiceList) {
        QHBoxLayout* line = LineIn(*this);
        line->addWidget(style_);
        line->addWidget(changes_, 1);
        style_->setAccessibleName(Shown(caption));
        changes_->setAccessibleName(Shown(caption + " Color Changes"));
        changes_->setToolTip("Color Changes");
        changes_->setMinimumContentsLength(20);
        setFocusProxy(style_);
        connect(style_, &QComboBox::currentIndexChanged, this, [this] {
            // Another style has other ways to change, so the choice starts again from the first.
            Offer(0);
            onEdit_();
        });
        connect(changes_, &QComboBox::currentIndexChanged, this, [this] { onEdit_(); });
    }

    // Without a fill the way it changes stays as it was.
    std::string Text() const {
        // With no fill the second list is empty, so the number that SetText stored is given back:
        // "0", a tab and "2" return unchanged.
        const int changes = style_->currentIndex() == 0 ? kept_ : changes_->currentIndex();
        return Joined({std::to_string(style_->currentIndex()), std::to_string(changes)});
    }

    void SetText(std::string_view text) {
        const Values values = Parted(text, 2);
        // Stored before the style is set, since that can call onEdit_, and Text may then need the
        // number.
        kept_ = std::clamp(LeadingWhole(values[1]), 0, 3);
        style_->setCurrentIndex(std::clamp(LeadingWhole(values[0]), 0, 2));
        // Setting a changed style has just put the second list on its first choice. Without this
        // line "1", a tab and "3" would end as "1" and "0".
        Offer(kept_);
    }

  private:
    void Offer(int chosen) {
        static const std::vector<std::string> kinds[] = {
            {},
            {"0 - No Background", "1 - Solid Color", "2 - Bitmap", "3 - Hatched"},
            {"0 - Top to Bottom", "1 - Left to Right", "2 - Concentric Rectangles Outward",
             "3 - Concentric Ovals Outward"}};
        // The lists stand in the order of the styles. The first is empty, which hides the second
        // field.
        const std::vector<std::string>& choices = kinds[style_->currentIndex()];
        changes_->SetChoices(choices);
        changes_->setVisible(!choices.empty());
        if (!choices.empty()) changes_->setCurrentIndex(chosen);
    }

    std::function<void()> onEdit_;
    ChoiceList* style_;
    ChoiceList* changes_;
    int kept_ = 0;
};

// --- Pictures -----------------------------------------------------------------------------------

class PictureField : public QWidget {
  public:
    PictureField(const ChartWorkplace& place, const std::string& caption, int count,
                 std::function<void()> onEdit)
        : place_(place),
          onEdit_(std::move(onEdit)),
          number_(new NumberField(1, count)),
          picture_(new QLabel),
          name_(new QLabel),
          values_(static_cast<std::size_t>(count)) {
        QHBoxLayout* line = LineIn(*this);
        auto* change = new Button("Change", "Click to choose a picture");
        auto* none = new Button("No Picture", "Click to show no picture");
        line->addWidget(number_);
        line->addWidget(picture_);
        line->addWidget(name_, 1);
        line->addWidget(change);
        line->addWidget(none);
        number_->setVisible(count > 1);
        number_->setAccessibleName(Shown(caption));
        picture_->setFixedSize(kWidth, kHeight);
        picture_->setAlignment(Qt::AlignCenter);
        // The number box is hidden for a single picture and can't take the focus then, so the
        // button gets it.
        setFocusProxy(count > 1 ? static_cast<QWidget*>(number_) : change);
        connect(number_, &QSpinBox::valueChanged, this, [this] { ShowPicture(); });
        connect(change, &QPushButton::clicked, this, [this] { AskPicture(); });
        connect(none, &QPushButton::clicked, this, [this] { Take(""); });
    }

    std::string Text() const { return Joined(values_); }

    void SetText(std::string_view text) {
        // The number of values stays what the constructor set, whatever the text holds, so the
        // number box can't point beyond them.
        values_ = Parted(text, values_.size());
        ShowPicture();
        onEdit_();
    }

  private:
    static constexpr int kWidth = 40;
    static constexpr int kHeight = 26;

    // The box counts from 1 and the values from 0.
    std::string& Value() { return values_.at(static_cast<std::size_t>(number_->value() - 1)); }

    void Take(const std::string& file) {
        Value() = file;
        ShowPicture();
        onEdit_();
    }

    void AskPicture() {
        const Files& disk = place_.Work.Station.Disk;
        const std::optional<Path> file = place_.Work.Dialogs.AskOpenFile(
            "Change Picture File...", disk.Locate(disk.ProgramDirectory / "Graphs" / "Images"),
            "Pictures (*.svg;*.wmf;*.bmp;*.png;*.jpg;*.jpeg)|"
            "*.svg;*.wmf;*.bmp;*.png;*.jpg;*.jpeg|"
            "Windows Meta Files (*.wmf)|*.wmf|Bitmap Files (*.bmp)|*.bmp");
        if (!file) return;
        const std::optional<std::string> name = TextFromUtf8(NameOf(*file, disk));
        // A file is taken only when its name can be held as text and the painter can show it.
        // Otherwise the old picture stays, and the message tells which of the two failed.
        if (name && place_.Painter.CanShow(*name)) return Take(*name);
        place_.Work.Station.Planner().Show(
            ShownFromUtf8(file->filename().string()) +
                (name ? " is no picture that a chart can show."
                      : " has a name or a folder that the chart settings can't hold."),
            "QVGraph Configuration", Icon::Warning);
    }

    // Pictures that came with the program are found wherever it is installed.
    static std::string NameOf(const Path& file, const Files& disk) {
        // The result is empty when there is no way from one path to the other, and starts with
        // ".." outside the program's directory. With the program in /app, /app/Graphs/Images/a.svg
        // becomes Graphs/Images/a.svg, while /home/a.svg stays whole.
        const Path inside = file.lexically_relative(disk.ProgramDirectory);
        const bool ships = !inside.empty() && *inside.begin() != "..";
        return (ships ? inside : file).string();
    }

    void ShowPicture() {
        const std::string& file = Value();
        // The painter of the charts draws the sample too, as the ground of a chart without data.
        Chart chart;  // nothing but its ground
        chart.Legend.Visible = false;
        chart.Graph.Fill = {.Is = ChartFill::Kind::Picture,
                            .Picture = file.empty() ? "Graphs/Images/no-picture.svg" : file,
                            .Display = PictureDisplay::InProportion};
        constexpr double kPoint = 0.75;  // of a dot
        // The painter is given points: 40 by 26 dots are 30 by 19.5.
        picture_->setPixmap(
            QPixmap::fromImage(place_.Painter.Picture(chart, kWidth * kPoint, kHeight * kPoint)));
        // Without a separator npos + 1 wraps round to 0, and the whole text is the name.
        const std::string name = file.substr(file.find_last_of("/\\") + 1);
        name_->setToolTip(Shown(file));
        name_->setText(name_->fontMetrics().elidedText(Shown(file.empty() ? "(none)" : name),
                                                       Qt::ElideMiddle,
                                                       fontMetrics().averageCharWidth() * 16));
    }

    ChartWorkplace place_;
    std::function<void()> onEdit_;
    NumberField* number_;
    QLabel* picture_;
    QLabel* name_;
    Values values_;
};

// The functions keep the bare pointer, so they may be called only while the field exists.
template <typename Field>
FieldEditor EditorOf(Field* field) {
    return {field, [field] { return field->Text(); },
            [field](std::string_view text) { field->SetText(text); }};
}

}  // namespace

FieldEditor MakeFontEditor(Workplace& work, const std::string& caption,
                           std::function<void()> onEdit) {
    return EditorOf(new FontField(work, caption, std::move(onEdit)));
}

FieldEditor MakeFillEditor(const std::string& caption, std::function<void()> onEdit) {
    return EditorOf(new FillField(caption, std::move(onEdit)));
}

// `count` must be at least 1. The text holds as many names, and the box to choose among them shows
// from 2 on.
FieldEditor MakePictureEditor(const ChartWorkplace& place, const std::string& caption, int count,
                              std::function<void()> onEdit) {
    return EditorOf(new PictureField(place, caption, count, std::move(onEdit)));
}

// The same three bytes in the opposite order, either way.
int DialogColorOf(ChartColor color) {
    // 0x112233 becomes 0x332211. Bits above the three bytes are dropped.
    return static_cast<int>((color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF));
}
ChartColor ChartColorOf(int dialogColor) {
    return static_cast<ChartColor>(DialogColorOf(static_cast<ChartColor>(dialogColor)));
}

}  // namespace zintra
