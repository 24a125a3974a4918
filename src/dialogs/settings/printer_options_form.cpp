#include "dialogs/settings/printer_options_form.h"

#include <QApplication>
#include <QFontDatabase>
#include <QGroupBox>
#include <QPrinterInfo>
#include <algorithm>
#include <set>
#include <utility>

#include "core/plan_document.h"
#include "core/report_options.h"
#include "core/station.h"
#include "core/window_help.h"
#include "dialogs/settings/printer_draft.h"
#include "dialogs/settings/printer_test_pages.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/field_form.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"
#include "reports/ui/report_printer.h"

namespace zintra {
namespace {

constexpr const char* kCaption = "Printer Options";

// The fields go by the numbers of their help texts.
namespace PrinterField {
constexpr int Part = 0;  // whose font is shown
constexpr int FontName = 2;
constexpr int FontSize = 3;
constexpr int Bold = 4;
constexpr int Italic = 5;
constexpr int Underline = 8;
constexpr int Measure = 10;  // a place in kMeasures
constexpr int LinesLandscape = 15;
constexpr int Orientation = 20;
}  // namespace PrinterField

namespace Topic {  // of what isn't a field
constexpr int Configurations = 1;
constexpr int SaveAs = 6;
constexpr int Test = 7;
}  // namespace Topic

namespace Measure {
constexpr int Lines = 0;
constexpr int Characters = 1;
constexpr int FirstMargin = 2;  // top, bottom, left, right
}  // namespace Measure

double& MarginOf(PrinterDefinition& definition, int index) {
    double* const margins[] = {&definition.TopMargin, &definition.BottomMargin,
                               &definition.LeftMargin, &definition.RightMargin};
    return *margins[index - Measure::FirstMargin];
}

std::string PresentPrinter() {
    return Typed(QPrinterInfo::defaultPrinterName()).value_or("");
}

// --- Where the fields come from and go to -------------------------------------------------------

class PrinterSource : public FieldSource {
  public:
    explicit PrinterSource(Workplace& work)
        : Draft(work.Station), help_(work.Station.Disk, kCaption) {
        for (const QString& family : QFontDatabase::families()) {
            if (const auto name = Typed(family)) fontNames_.push_back(*name);
        }
        std::set<int> sizes{6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 36};
        // A font that this computer doesn't have stays what it is.
        for (const PrinterDefinition& definition : Draft.Configs()) {
            for (const PrinterFont& font : definition.Fonts) {
                if (PlaceOfFont(font.Name) < 0) fontNames_.push_back(font.Name);
                sizes.insert(font.Size);
            }
        }
        std::ranges::sort(fontNames_, {}, [](const std::string& name) { return LowerCase(name); });
        for (const int size : sizes) fontSizes_.push_back(std::to_string(size));
    }

    PrinterDraft Draft;
    int Part = 0;

    const std::vector<std::string>& FontNames() const { return fontNames_; }
    const std::vector<std::string>& FontSizes() const { return fontSizes_; }
    const PrinterFont& Font() const {
        return Draft.Current().Fonts[static_cast<std::size_t>(Part)];
    }

    std::string Read(const FieldSpec& field) const override {
        PrinterDefinition current = Draft.Current();
        const PrinterFont& font = Font();
        switch (field.Number) {
            case PrinterField::Part:
                return std::to_string(Part);
            case PrinterField::FontName:
                return std::to_string(PlaceOfFont(font.Name));
            case PrinterField::FontSize:
                return std::to_string(std::ranges::find(fontSizes_, std::to_string(font.Size)) -
                                      fontSizes_.begin());
            case PrinterField::Bold:
                return font.Bold == 1 ? "1" : "0";
            case PrinterField::Italic:
                return font.Italic == 1 ? "1" : "0";
            case PrinterField::Underline:
                return font.Underline == 1 ? "1" : "0";
            case PrinterField::LinesLandscape:
                return std::to_string(current.LinesLandscape);
            case PrinterField::Orientation:
                return current.Orientation == 0 ? "1" : "0";
            default:
                if (field.Index == Measure::Lines) return std::to_string(current.LinesPerPage);
                if (field.Index == Measure::Characters) return std::to_string(current.CharsPerLine);
                return DecimalText(MarginOf(current, field.Index));
        }
    }

    void Take(const std::vector<FieldEntry>& changes) {
        for (const FieldEntry& change : changes) Take(change);
    }

    std::optional<Refusal> Store(const std::vector<FieldEntry>& changes) override {
        Take(changes);
        try {
            Draft.Save(PresentPrinter());
        } catch (const RuntimeError& error) {
            return Refusal{PrinterField::Part, 0,
                           "The printer configurations are not saved." + CrLf + error.what()};
        }
        return std::nullopt;
    }

    FieldHelp Explain(const FieldSpec& field, const std::string& text) const override {
        const std::string choice = field.Number == PrinterField::Part ? text
                                   : field.Number == PrinterField::Measure
                                       ? std::to_string(field.Index)
                                       : "";
        const WindowHelp::Page page = help_.Find(field.Number, choice);
        return {"", page.Title, page.Text};
    }

    const WindowHelp& Help() const { return help_; }

  private:
    int PlaceOfFont(const std::string& name) const {
        const auto place = std::ranges::find_if(
            fontNames_, [&](const std::string& known) { return SameText(known, name); });
        return place == fontNames_.end() ? -1 : static_cast<int>(place - fontNames_.begin());
    }

    void Take(const FieldEntry& change) {
        PrinterDefinition& current = Draft.Current();
        PrinterFont& font = current.Fonts[static_cast<std::size_t>(Part)];
        const double value = LeadingNumber(change.Text);
        const int number = RoundToInt(value);
        switch (change.Number) {
            case PrinterField::Part:
                return;
            case PrinterField::FontName:
                if (PlaceOfFont(font.Name) == number) return;  // in other letter case, perhaps
                font.Name = fontNames_.at(static_cast<std::size_t>(number));
                return;
            case PrinterField::FontSize:
                font.Size =
                    RoundToInt(LeadingNumber(fontSizes_.at(static_cast<std::size_t>(number))));
                return;
            case PrinterField::Bold:
                font.Bold = number;
                return;
            case PrinterField::Italic:
                font.Italic = number;
                return;
            case PrinterField::Underline:
                font.Underline = number;
                return;
            case PrinterField::LinesLandscape:
                current.LinesLandscape = number;
                return;
            case PrinterField::Orientation:
                current.Orientation = number == 1 ? 0 : -1;
                return;
            default:
                if (change.Index == Measure::Lines) {
                    current.LinesPerPage = number;
                } else if (change.Index == Measure::Characters) {
                    current.CharsPerLine = number;
                } else {
                    MarginOf(current, change.Index) = value;
                }
        }
    }

    const WindowHelp help_;
    std::vector<std::string> fontNames_;
    std::vector<std::string> fontSizes_;
};

// --- The fields ---------------------------------------------------------------------------------

std::vector<FieldSpec> FontFields(const PrinterSource& source) {
    FieldSpec part{"", "", PrinterField::Part, 0, FieldSpec::Kind::Options};
    part.Choices = {"Standard", "Report Title", "Company/Client", "Heading", "Footnote"};
    part.Heading = "Font Configuration";
    const auto style = [](const char* caption, int number) {
        return FieldSpec{caption, "", number, 0, FieldSpec::Kind::Check};
    };
    return {part,
            {"Font Name:", "", PrinterField::FontName, 0, FieldSpec::Kind::Choice, 0,
             source.FontNames()},
            {"Font Size:", "", PrinterField::FontSize, 0, FieldSpec::Kind::Choice, 0,
             source.FontSizes()},
            style("Bold", PrinterField::Bold),
            style("Italic", PrinterField::Italic),
            style("Underline", PrinterField::Underline)};
}

std::vector<FieldSpec> PageFields() {
    const auto number = [](const char* caption, int field, int index, double lowest,
                           double highest) {
        FieldSpec spec{caption, "", field, index, FieldSpec::Kind::Number};
        spec.Lowest = lowest;
        spec.Highest = highest;
        return spec;
    };
    // Reports don't go below 30 lines and characters.
    std::vector<FieldSpec> fields{
        number("Number of Lines per Page- Portrait", PrinterField::Measure, Measure::Lines, 30, 99),
        number("Number of Lines per Page-Landscape", PrinterField::LinesLandscape, 0, 30, 99),
        number("Number of Chars per Line", PrinterField::Measure, Measure::Characters, 30, 1250)};
    int index = Measure::FirstMargin;
    for (const char* caption : {"TOP Margin (inch)", "BOTTOM Margin (inch)", "LEFT Margin  (inch)",
                                "RIGHT Margin (inch)"}) {
        fields.push_back(number(caption, PrinterField::Measure, index++, 0, 9.99));
        fields.back().Decimals = 2;
    }
    return fields;
}

std::string CaptionOf(const FieldEntry& entry) {
    for (const FieldSpec& field : PageFields()) {
        if (field.Number == entry.Number && field.Index == entry.Index) return field.Caption;
    }
    return "";
}

std::vector<FieldSpec> OrientationFields() {
    return {{"Default Page Print Orientation",
             "",
             PrinterField::Orientation,
             0,
             FieldSpec::Kind::Options,
             0,
             {"Portrait", "Landscape"}}};
}

// A plan holds the width and depth of the printer that it began with. Where the planner hasn't
// given it others, those of the new printer hold.
std::vector<std::string> OptionsAfter(const Plan& plan, const PrinterDefinition& before,
                                      const PrinterDefinition& now) {
    std::vector<std::string> options = plan.ReportOptions;
    const auto follow = [&](int place, int old, int next) {
        std::string& option = options.at(static_cast<std::size_t>(place));
        if (Trim(option) == std::to_string(old)) option = std::to_string(next);
    };
    follow(ReportOption::LineWidth, before.CharsPerLine, now.CharsPerLine);
    follow(ReportOption::PageDepth, before.LinesPerPage, now.LinesPerPage);
    return options;
}

// --- The window ---------------------------------------------------------------------------------

// Empty when the planner wants none.
std::string AskName(const std::string& title, const std::string& prompt, QWidget* owner) {
    Form form(title, owner);
    auto* name = new TextField(60);
    name->setAccessibleName("Name");
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(MakeLabel(prompt));
    layout->addWidget(name);
    form.AddAcceptButton("&OK");
    QObject::connect(form.AddButton("&Cancel"), &QPushButton::clicked, &form, &QDialog::reject);
    name->setFocus();
    return form.exec() == QDialog::Accepted ? std::string(Trim(name->Text())) : "";
}

// Gives something another value until the end of the block.
template <typename Value>
class Temporarily {
  public:
    Temporarily(Value& changed, Value value)
        : changed_(changed), before_(std::exchange(changed, std::move(value))) {}
    ~Temporarily() { changed_ = std::move(before_); }
    Temporarily(const Temporarily&) = delete;
    const Value& Before() const { return before_; }

  private:
    Value& changed_;
    Value before_;
};

class PrinterOptionsForm : public FieldForm {
  public:
    PrinterOptionsForm(Workplace& work, const std::shared_ptr<PrinterSource>& source,
                       bool planIsOpen)
        : FieldForm(work, kCaption, source),
          source_(source),
          draft_(source->Draft),
          list_(new ChoiceList),
          fonts_(new FieldPanel(work, source, FontFields(*source))),
          page_(new FieldPanel(work, source, PageFields())),
          orientation_(new FieldPanel(work, source, OrientationFields())),
          sample_(new QLabel("Sample Text")) {
        Form::HelpContext = HelpTopic::PrinterOptions;
        Body()->layout()->addWidget(MakeConfigurations());
        sample_->setAlignment(Qt::AlignCenter);
        sample_->setFrameShape(QFrame::StyledPanel);
        sample_->setFixedHeight(Twips(1050));  // of the largest size
        AddPage("Page 1", fonts_)->addWidget(sample_);
        AddPage("Page 2 ", page_);
        AddPage("Page 3", orientation_);
        test_ = AddSideButton("&Test", "Show two test pages, and print them from there");
        test_->setEnabled(planIsOpen);
        connect(test_, &QPushButton::clicked, this, [this] { PrintTest(); });
        fonts_->OnEdit = [this] { ShowFont(); };
        ShowFont();
        connect(qApp, &QApplication::focusChanged, this,
                [this](QWidget*, QWidget* focus) { NoteTopic(focus); });
    }

  protected:
    bool PreviewKey(QKeyEvent& key) override {
        if (key.key() != Qt::Key_F9) return FieldForm::PreviewKey(key);
        ShowLongHelp();
        return true;
    }

    void ShowLongHelp() override {
        if (topic_ == 0) return FieldForm::ShowLongHelp();
        const WindowHelp::Page help = source_->Help().Find(topic_);
        ShowHelpText(help.Title, help.Text);
    }

    bool Check() override { return Accept(FindProblem()); }

    bool MayClose() override {
        TakeFields();
        return !draft_.Changed() ||
               Ask("Are you sure you want to cancel changes made?", "Printer Setup");
    }

  private:
    QWidget* MakeConfigurations() {
        auto* frame = new QGroupBox("Custom Printer Configuration");
        auto* layout = new QHBoxLayout(frame);
        list_->setAccessibleName(frame->title());
        ListConfigurations();
        connect(list_, &QComboBox::currentIndexChanged, this, [this](int place) { Select(place); });
        layout->addWidget(list_, 1);
        saveAs_ = new Button("&Save As...", "Keep these settings under a new name");
        connect(saveAs_, &QPushButton::clicked, this, [this] { SaveAs(); });
        layout->addWidget(saveAs_);
        return frame;
    }

    void ListConfigurations() {
        const QSignalBlocker quiet(list_);
        std::vector<std::string> names;
        for (const PrinterDefinition& definition : draft_.Configs()) {
            names.push_back(definition.Name);
        }
        list_->SetChoices(names);
        list_->setCurrentIndex(draft_.Selected());
    }

    bool Ask(const std::string& question, const char* title) {
        return work_.Station.Planner().Show(question, title, Icon::Question, Buttons::YesNo) ==
               Answer::Yes;
    }

    // --- What is typed ---

    void TakeFields() {
        for (FieldPanel* panel : {fonts_, page_, orientation_}) source_->Take(panel->Entries());
    }

    void ShowFields() {
        for (FieldPanel* panel : {fonts_, page_, orientation_}) panel->ReadAgain();
        ShowFont();
    }

    // Of what is shown, the first that can't be printed with.
    std::optional<FieldSource::Refusal> FindProblem() {
        if (auto refusal = page_->FindImpossible()) return refusal;
        for (const FieldEntry& entry : page_->Entries()) {
            if (!Trim(entry.Text).empty()) continue;
            return FieldSource::Refusal{entry.Number, entry.Index,
                                        CaptionOf(entry) + ": please enter a number."};
        }
        PrinterDefinition shown = draft_.Current();
        for (int index = Measure::FirstMargin; index < Measure::FirstMargin + 4; ++index) {
            MarginOf(shown, index) = LeadingNumber(page_->Text(PrinterField::Measure, index));
        }
        const std::string problem = ProblemOf(shown);
        if (problem.empty()) return std::nullopt;
        return FieldSource::Refusal{PrinterField::Measure, Measure::FirstMargin, problem};
    }

    bool Accept(const std::optional<FieldSource::Refusal>& refusal) {
        if (!refusal) return true;
        work_.Station.Planner().Show(refusal->Problem, "Input Error", Icon::Warning);
        Focus(refusal->Number, refusal->Index);
        return false;
    }

    // The fonts of another part, when the planner has chosen one.
    void ShowFont() {
        const int part = RoundToInt(LeadingNumber(fonts_->Text(PrinterField::Part)));
        if (part != source_->Part) {
            source_->Take(fonts_->Entries());
            source_->Part = part;
            fonts_->ReadAgain();
        }
        const auto chosen = [this](int field, const std::vector<std::string>& choices) {
            return choices.at(
                static_cast<std::size_t>(RoundToInt(LeadingNumber(fonts_->Text(field)))));
        };
        QFont font(Shown(chosen(PrinterField::FontName, source_->FontNames())));
        font.setPointSizeF(LeadingNumber(chosen(PrinterField::FontSize, source_->FontSizes())));
        font.setBold(fonts_->Text(PrinterField::Bold) == "1");
        font.setItalic(fonts_->Text(PrinterField::Italic) == "1");
        font.setUnderline(fonts_->Text(PrinterField::Underline) == "1");
        sample_->setFont(font);
    }

    // --- Configurations ---

    void Select(int place) {
        if (place == draft_.Selected() || place < 0) return;
        TakeFields();
        if (draft_.CurrentChanged()) {
            const bool keep =
                Ask("Save changes to the current configuration: " + draft_.Current().Name + ".",
                    kCaption);
            if (keep && !Accept(FindProblem())) return ListConfigurations();
            if (!keep) draft_.TakeBack();
        }
        draft_.Select(place);
        ListConfigurations();
        ShowFields();
    }

    void SaveAs() {
        if (!Accept(FindProblem())) return;
        const std::string prompt = "Enter a unique name for the new printer configuration.";
        const std::string title = draft_.Current().Name;
        std::string name = AskName(title, prompt, this);
        while (draft_.HasName(name)) {
            const std::string again = "The name entered is already in use." + CrLf + prompt;
            work_.Station.Log.WriteLog("Error in Printer Setup Save: " + again, 2);
            QApplication::beep();
            name = AskName(title, again, this);
        }
        if (name.empty()) return;
        TakeFields();
        draft_.SaveAs(name, PresentPrinter());
        ListConfigurations();
        ShowFields();
    }

    // --- The test ---

    // What is shown is in force for as long as the test pages are in sight.
    void PrintTest() {
        if (!Accept(FindProblem())) return;
        TakeFields();
        const Temporarily inForce(work_.Station.CurrentPrinter, draft_.Current());
        try {
            ShowTestPages(inForce.Before());
        } catch (const RuntimeError& error) {
            QApplication::beep();
            work_.Station.Planner().Show("There were errors running the test print." + CrLf +
                                             error.what() + " ( " + std::to_string(error.Number()) +
                                             ")",
                                         "Test Printer Setup", Icon::Warning);
        }
    }

    void ShowTestPages(const PrinterDefinition& before) {
        PrinterDefinition& tested = work_.Station.CurrentPrinter;
        const auto make = [&] {
            Plan& plan = work_.Document.Open();
            const Temporarily options(plan.ReportOptions, OptionsAfter(plan, before, tested));
            return MakeTestPages(plan);
        };
        Workbook pages = make();
        QPrinter printer(QPrinter::HighResolution);
        ChoosePrinter(work_, printer);
        SetUpPrinter(pages.Active(), printer);
        const auto sheetFor = [&](bool landscape) -> const Sheet& {
            if (landscape != pages.Active().Print.Landscape) {
                tested.Orientation = landscape ? 0 : -1;
                pages = make();
            }
            return pages.Active();
        };
        PrintReportSheet(work_, "Test Pages", sheetFor, printer, this);
    }

    // --- Help ---

    void NoteTopic(const QWidget* focus) {
        if (focus == list_) topic_ = Topic::Configurations;
        if (focus == saveAs_) topic_ = Topic::SaveAs;
        if (focus == test_) topic_ = Topic::Test;
        for (const FieldPanel* panel : {fonts_, page_, orientation_}) {
            if (panel->isAncestorOf(focus)) topic_ = 0;
        }
    }

    std::shared_ptr<PrinterSource> source_;
    PrinterDraft& draft_;
    ChoiceList* list_;
    FieldPanel* fonts_;
    FieldPanel* page_;
    FieldPanel* orientation_;
    QLabel* sample_;
    Button* saveAs_ = nullptr;
    Button* test_ = nullptr;
    int topic_ = 0;  // 0: the field that had the focus last
};

}  // namespace

bool EditPrinterOptions(Workplace& work, bool planIsOpen) {
    const PrinterDefinition before = work.Station.CurrentPrinter;
    PrinterOptionsForm form(work, std::make_shared<PrinterSource>(work), planIsOpen);
    if (form.exec() != QDialog::Accepted) return false;
    Plan& plan = work.Document.Open();
    std::vector<std::string> options = OptionsAfter(plan, before, work.Station.CurrentPrinter);
    if (planIsOpen && options != plan.ReportOptions) {
        plan.ReportOptions = std::move(options);
        plan.CountEdit();
    }
    return true;
}

}  // namespace zintra
