#include "dialogs/settings/report_colour_page.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <algorithm>
#include <array>
#include <cstdio>

#include "core/station/station.h"
#include "platform/file_type.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"
#include "platform/ui/sheet_view.h"
#include "reports/report_output.h"
#include "reports/sheet/report_paper.h"
#include "reports/sheet/report_sheet.h"
#include "reports/ui/report_files.h"

namespace zintra {

namespace {

constexpr const char* kTitle = "Quorvel Report Format";
constexpr const char* kFilter = "Report Format Files (*.rpt)|*.rpt";
constexpr std::string_view kWhite = "&HFFFFFF";
constexpr std::string_view kBlack = "&H000000";

// A field's number is its place here.
struct Setting {
    const char* Key;
    const char* Heading;
    const char* Caption;
    std::string_view ByDefault;  // empty for a switch
};
constexpr std::array<Setting, 10> kSettings{{
    {"HeaderBkgrndColor", "Header Color:", "Background", kWhite},
    {"HeaderFontColor", "", "Font", kBlack},
    {"ColHeaderBkgrndColor", "Column Header Color:", "Background", kWhite},
    {"ColHeaderFontColor", "", "Font", kBlack},
    {"LineOneBkgrndColor", "Line Color:", "Background", kWhite},
    {"LineOneFontColor", "", "Font Color", kBlack},
    {"LineOneFontBold", "", "Font Style: Bold", ""},
    {"LineOneFontItalic", "", "Font Style: Italic", ""},
    {"BodyBkgrndColor", "Body Color:", "Background", kWhite},
    {"BodyForegrndColor", "", "Foreground", kWhite},
}};

const Setting& SettingOf(int number) {
    return kSettings.at(static_cast<std::size_t>(number));
}

std::string StoredColour(const std::string& number) {
    char text[16];
    std::snprintf(text, sizeof text, "&H%06X", LeadingWhole(number));
    return text;
}

int NumberOfColour(std::string_view stored) {
    return static_cast<int>(std::strtol(std::string(stored.substr(2)).c_str(), nullptr, 16));
}

// Shows what a section of the format says. The page writes it, when the planner accepts it.
class ColourSource : public FieldSource {
  public:
    ColourSource(const IniFile& format, const std::vector<ColouredReport>& reports,
                 const ChoiceList& chosen)
        : format_(format), reports_(reports), chosen_(chosen) {}

    std::string Read(const FieldSpec& field) const override {
        const Setting& setting = SettingOf(field.Number);
        const auto report = static_cast<std::size_t>(std::max(chosen_.currentIndex(), 0));
        const std::string section = report < reports_.size() ? reports_[report].Section : "ALL";
        const std::string value = format_.Text(section, setting.Key);
        if (setting.ByDefault.empty()) return LeadingNumber(value) != 0 ? "1" : "0";
        const bool isColour = UpperCase(value).starts_with("&H");
        return std::to_string(NumberOfColour(isColour ? value : setting.ByDefault));
    }
    std::optional<Refusal> Store(const std::vector<FieldEntry>&) override { return std::nullopt; }
    FieldHelp Explain(const FieldSpec&, const std::string&) const override { return {}; }

  private:
    const IniFile& format_;
    const std::vector<ColouredReport>& reports_;
    const ChoiceList& chosen_;
};

std::vector<FieldSpec> ColourFields() {
    std::vector<FieldSpec> fields;
    for (const Setting& setting : kSettings) {
        FieldSpec field{setting.Caption, "", static_cast<int>(fields.size())};
        field.Shown = setting.ByDefault.empty() ? FieldSpec::Kind::Check : FieldSpec::Kind::Color;
        field.Heading = setting.Heading;
        fields.push_back(std::move(field));
    }
    return fields;
}

// A report in small, with a row for each colour.
ReportText SampleReport() {
    ReportOutput output;
    output.StartPage();
    output.WriteRow("Header");
    output.EndPageHeading();
    output.RptAddFormatTag(2, RowTag::Years);
    output.WriteRow("Column Header\t2017\t2018");
    output.WriteRow("Body\t1,234\t5,678");
    output.RptAddFormatTag(1, RowTag::MainTotal);
    output.WriteRow("Line\t1,234\t5,678");
    output.WriteRow("");
    return output.RptCloseOutput();
}

}  // namespace

ReportColourPage::ReportColourPage(Workplace& work)
    : work_(work),
      reports_(ReadColouredReports(work.Station.Disk)),
      format_(ReadColourSettings(work.Station)),
      report_(new ChoiceList),
      sample_(new SheetViewer),
      noFormat_(new QCheckBox("No Formatting")),
      fileName_(new QLabel) {
    for (std::size_t i = 0; i < reports_.size(); ++i) {
        const std::string number = (i < 10 ? "0" : "") + std::to_string(i);
        report_->addItem(Shown(number + " - " + reports_[i].Title));
    }
    colours_ = new FieldPanel(work, std::make_shared<ColourSource>(format_, reports_, *report_),
                              ColourFields());
    noFormat_->setChecked(format_.Text("No Format", "NoDouble") != "False");

    auto* top = new QHBoxLayout;
    top->addWidget(MakeLabel("Format Which Report?:", report_));
    top->addWidget(report_, 1);
    top->addWidget(noFormat_);
    auto* middle = new QHBoxLayout;
    middle->addWidget(colours_, 1);
    middle->addWidget(sample_, 1);
    sample_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);  // the fields need more
    auto* buttons = new QHBoxLayout;
    const auto add = [&](const char* caption, const char* tip, auto act) {
        auto* button = new Button(caption, tip);
        connect(button, &QPushButton::clicked, this, act);
        buttons->addWidget(button);
    };
    add("Accept Colors", "Use these colors from now on", [this] { Accept(); });
    add("Create New", "Go on with a new format file", [this] { CreateNew(); });
    add("Open Existing", "Use the colors of another file", [this] { OpenExisting(); });
    add("Save Current", "Keep the colors in a file",
        [this] { SaveAs("Save Report Format File As..."); });
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addLayout(top);
    layout->addLayout(middle, 1);
    layout->addLayout(buttons);
    layout->addWidget(fileName_);

    connect(report_, &QComboBox::currentIndexChanged, this, [this] {
        OfferToKeep();
        ShowReport();
    });
    connect(noFormat_, &QCheckBox::toggled, this, [this](bool off) { SwitchFormatting(off); });
    colours_->OnEdit = [this] {
        ShowSample();
        ShowFileName();
    };
    ShowSample();
    ShowFileName();
}

// --- What is in sight ---------------------------------------------------------------------------

// The colours in sight are still those of the report that the planner leaves.
void ReportColourPage::OfferToKeep() {
    if (HasChanges() &&
        work_.Station.Planner().Show(
            "Do you want to use the changed colors for " + reports_[shown_].Title + "?", kTitle,
            Icon::Question, Buttons::YesNo) == Answer::Yes) {
        Accept();
    }
}

void ReportColourPage::ShowReport() {
    shown_ = static_cast<std::size_t>(std::max(report_->currentIndex(), 0));
    colours_->ReadAgain();
    ShowSample();
}

void ReportColourPage::ShowSample() {
    IniFile format;
    for (int i = 0; i < static_cast<int>(kSettings.size()); ++i) {
        const bool isSwitch = SettingOf(i).ByDefault.empty();
        format.Set("ALL", SettingOf(i).Key,
                   isSwitch ? colours_->Text(i) : StoredColour(colours_->Text(i)));
    }
    const ReportText report = SampleReport();
    sampleBook_ = Workbook();
    Sheet& sheet = sampleBook_.Active();
    LoadReportIntoSheet(sheet, report);
    FormatReportSheet(sheet, report, ColoursIn(format, "ALL"), work_.Station.CurrentPrinter);
    FitReportSheet(sheet, report, work_.Station.CurrentPrinter);
    sample_->ShowSheet(&sheet);
}

void ReportColourPage::ShowFileName(const char* news) {
    fileName_->setText(QString(news) + "Format File Currently being used: " +
                       QString::fromStdString(format_.Text("Report Name", "RptName")));
}

// --- Files --------------------------------------------------------------------------------------

Path ReportColourPage::WorkingFile() const {
    return work_.Station.Copies.PathOf(ReportColourFile);
}

void ReportColourPage::Write(const Path& file, const IniFile& format) {
    work_.Station.Disk.ReplaceQuietly(file, format.Content());
    written_ = true;
}

bool ReportColourPage::Try(const std::function<void()>& step) {
    try {
        step();
        return true;
    } catch (const RuntimeError& error) {
        work_.Station.Planner().ShowErrorMessage(error.what());
        return false;
    }
}

bool ReportColourPage::HasChanges() const {
    return colours_->Changed();
}

bool ReportColourPage::AcceptChanges() {
    if (HasChanges()) Accept();
    return !HasChanges();
}

// The colours of all reports are those of each of them too.
void ReportColourPage::TakeInto(IniFile& format) const {
    for (std::size_t report = 0; report < reports_.size(); ++report) {
        if (shown_ != 0 && report != shown_) continue;
        for (int i = 0; i < static_cast<int>(kSettings.size()); ++i) {
            const std::string text = colours_->Text(i);
            const std::string number = text == "1" ? "-1" : "0";
            format.Set(reports_[report].Section, SettingOf(i).Key,
                       SettingOf(i).ByDefault.empty() ? number : StoredColour(text));
        }
    }
}

// The file that the colours were opened from takes them as well. They hold even if it doesn't.
void ReportColourPage::Accept() {
    const bool written = Try([&] {
        IniFile format = format_;
        TakeInto(format);
        Write(WorkingFile(), format);
        format_ = std::move(format);
    });
    if (!written) return;
    colours_->TakeAsStored();
    Try([&] {
        const Path named = format_.Text("Report Name", "RptName");
        const auto content = work_.Station.Disk.TryRead(named);
        if (named == WorkingFile() || !content) return;
        IniFile other(*content);
        TakeInto(other);
        Write(named, other);
    });
    ShowFileName("Colors accepted.  ");
}

void ReportColourPage::SwitchFormatting(bool off) {
    Try([&] {
        format_.Set("No Format", "NoDouble", off ? "True" : "False");
        Write(WorkingFile(), format_);
    });
}

bool ReportColourPage::OffersToSave() {
    const Answer answer = work_.Station.Planner().Show(
        "Do you want to save the current format before opening a new file?", kTitle, Icon::Question,
        Buttons::YesNo);
    return answer != Answer::Yes || SaveAs("Save Report Format File As...");
}

// False when the planner has chosen no file, or it can't be written.
bool ReportColourPage::SaveAs(const char* title) {
    std::optional<Path> file =
        work_.Dialogs.AskSaveFile(title, work_.Station.Disk.WorkDirectory, kFilter);
    if (!file) return false;
    if (FileType(*file).empty()) *file += ".rpt";
    if (!MayReplaceFile(work_, *file, kTitle)) return false;
    const bool saved = Try([&] {
        IniFile format = format_;
        if (HasChanges()) TakeInto(format);  // what he sees is what he keeps
        format.Set("Report Name", "RptName", file->string());
        Write(*file, format);
        Write(WorkingFile(), format);
        format_ = std::move(format);
        colours_->TakeAsStored();
    });
    ShowFileName();
    return saved;
}

void ReportColourPage::CreateNew() {
    if (!OffersToSave()) return;
    const Answer answer = work_.Station.Planner().Show(
        "The current format file will be copied to this file name to create a new Report Format",
        kTitle, Icon::Information, Buttons::OkCancel);
    if (answer == Answer::Ok) SaveAs("Create New Report Format File As...");
}

// The colours that came with the program stand among the planner's own files.
void ReportColourPage::OfferShippedColours() {
    Files& disk = work_.Station.Disk;
    const Path file = disk.WorkDirectory / ReportColourFile.Shipped;
    const auto shipped = disk.TryRead(disk.ProgramDirectory / ReportColourFile.Shipped);
    if (shipped && !disk.FileExists(file)) Try([&] { disk.ReplaceQuietly(file, *shipped); });
}

void ReportColourPage::OpenExisting() {
    if (!OffersToSave()) return;
    OfferShippedColours();
    const std::optional<Path> file = work_.Dialogs.AskOpenFile(
        "Open Report Format File As...", work_.Station.Disk.WorkDirectory, kFilter);
    if (!file) return;
    Try([&] {
        IniFile format(work_.Station.Disk.TryRead(*file).value_or(""));
        const auto isColoured = [&](const ColouredReport& report) {
            return format.HasSection(report.Section);
        };
        if (std::ranges::none_of(reports_, isColoured) && !format.HasSection(OtherReports)) {
            throw RuntimeError(ErrorNumber::BadFileContent,
                               "This file holds no report colors. The present ones stay.");
        }
        // What is accepted from now on doesn't go into the file that came with the program.
        const bool ships = file->filename() == ReportColourFile.Shipped;
        format.Set("Report Name", "RptName", (ships ? WorkingFile() : *file).string());
        format.Set("No Format", "NoDouble", noFormat_->isChecked() ? "True" : "False");
        Write(WorkingFile(), format);
        format_ = std::move(format);
    });
    ShowFileName();
    ShowReport();
}

}  // namespace zintra
