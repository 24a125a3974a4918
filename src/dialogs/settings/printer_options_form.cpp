#include "dialogs/settings/printer_options_form.h"

#include <QApplication>
#include <QGroupBox>
#include <utility>

#include "core/plan_document.h"
#include "core/report_options.h"
#include "core/station/station.h"
#include "dialogs/settings/printer_fields.h"
#include "dialogs/settings/printer_test_pages.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/events.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"
#include "reports/ui/report_printer.h"

namespace zintra {
namespace {

namespace Topic {  // of what isn't a field
constexpr int Configurations = 1;
constexpr int SaveAs = 6;
constexpr int Test = 7;
}  // namespace Topic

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
        : FieldForm(work, PrinterWindow, source),
          source_(source),
          draft_(source->Draft),
          list_(new ChoiceList),
          fonts_(new FieldPanel(work, source, FontFields(*source))),
          page_(new FieldPanel(work, source, PageFields())),
          orientation_(new FieldPanel(work, source, OrientationFields())),
          sample_(new QLabel("Sample Text")) {
        Form::HelpContext = HelpTopic::PrinterOptions;
        AddAbove(MakeConfigurations());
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
        WhenFocusMoves(&open_, [this](QWidget*, QWidget* focus) { NoteTopic(focus); });
    }

  protected:
    void ShowLongHelp() override {
        if (topic_ == 0) return FieldForm::ShowLongHelp();
        const WindowHelp::Page help = source_->Help.Find(topic_);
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

    std::optional<FieldSource::Refusal> FindProblem() const {
        auto refusal = page_->FindImpossible();
        return refusal ? refusal : FindProblemOfPage(page_->Entries());
    }

    // The fonts of another part, when the planner has chosen one.
    void ShowFont() {
        const int part = LeadingWhole(fonts_->Text(PrinterField::Part));
        if (part != source_->Part) {
            source_->Take(fonts_->Entries());
            source_->Part = part;
            fonts_->ReadAgain();
        }
        const auto chosen = [this](int field, const std::vector<std::string>& choices) {
            return choices.at(static_cast<std::size_t>(LeadingWhole(fonts_->Text(field))));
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
                    PrinterWindow);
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
        while (!name.empty() && draft_.HasName(name)) {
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
        const auto sheetsFor = [&](bool landscape) -> std::span<const Sheet> {
            if (landscape != pages.Active().Print.Landscape) {
                tested.Orientation = landscape ? 0 : -1;
                pages = make();
            }
            return pages.Sheets;
        };
        PrintReportSheet(work_, "Test Pages", sheetsFor, printer, this);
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
    QObject open_;   // the focus also moves while a window is taken down
};

}  // namespace

bool EditPrinterOptions(Workplace& work, bool planIsOpen) {
    const PrinterDefinition before = work.Station.CurrentPrinter;
    PrinterOptionsForm form(work, std::make_shared<PrinterSource>(work.Station), planIsOpen);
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
