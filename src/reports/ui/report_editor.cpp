/*
 * Lets the planner work on one report sheet held in report_, with a viewer for the cells and side
 * buttons for printing, paper, page and cell formats. Cell changes go into Content() and end in
 * ShowFormatted, which marks the report as formatted and hands the sheet to the viewer again. That
 * mark steers the rest: an unformatted report is laid out anew through Remake or PagesFor when
 * paper is turned or printed, while a formatted one is kept and scaled. printer_ has to follow the
 * sheet's print setup, so SetUpPrinter runs again after changes to either. On closing, MayClose
 * passes report and mark to OnClose.
 */
#include "reports/ui/report_editor.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QPageSetupDialog>
#include <QScreen>
#include <QVBoxLayout>
#include <array>
#include <cmath>
#include <optional>
#include <set>
#include <utility>

#include "core/station/station.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/fields.h"
#include "platform/ui/other_font.h"
#include "platform/ui/screen.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/sheet_view.h"
#include "reports/sheet/report_paper.h"
#include "reports/ui/report_files.h"
#include "reports/ui/report_printer.h"

namespace zintra {
namespace {

struct Alignment {
    const char* Name;
    Horizontal Value;
};
// Align looks the choice up again by its name, so no two entries may share one.
constexpr std::array<Alignment, 5> kAlignments{{{"Texts left, numbers right", Horizontal::General},
                                                {"Left", Horizontal::Left},
                                                {"Center", Horizontal::Center},
                                                {"Right", Horizontal::Right},
                                                {"Center across cells", Horizontal::CenterAcross}}};

constexpr int kZooms[] = {50, 75, 100, 125, 150, 200, 300};

// One that the keys have led to stands among the usual ones until the next.
void ShowZoom(ChoiceList& list, double zoom) {
    // Rounded, because 1.15 * 100 comes out just below 115 as a double and a plain cast would give
    // 114.
    const int percent = static_cast<int>(std::lround(zoom * 100));
    if (list.currentData().toInt() == percent) return;
    // Clearing and refilling changes the current index. Unblocked, those signals would reach the
    // handler in the constructor, which would set the viewer's zoom in the middle of the change.
    const QSignalBlocker quiet(&list);
    list.clear();
    // The set sorts the entries and drops doubles: 110 lands between 100 and 125, while 150 adds
    // nothing. A value from an earlier call is gone, since the list is built from kZooms each
    // time.
    std::set<int> zooms(std::begin(kZooms), std::end(kZooms));
    zooms.insert(percent);
    for (const int each : zooms) list.addItem(QString::number(each) + "%", each);
    list.setCurrentIndex(list.findData(percent));
}

// OK and Cancel below the fields. Whether the planner chose OK.
bool Ask(Form& form) {
    form.AddAcceptButton("&OK");
    QObject::connect(form.AddButton("&Cancel"), &QPushButton::clicked, &form, &QDialog::reject);
    form.ShowModal();
    return form.result() == QDialog::Accepted;
}

// Gives nothing when the planner cancels, so callers can tell that from a chosen text. With
// `typed` he may also enter a text that isn't among the choices.
std::optional<std::string> AskChoice(const char* caption, const std::vector<std::string>& choices,
                                     const std::string& current, bool typed, QWidget* owner) {
    Form form(caption, owner);
    auto* choice = new ChoiceList(choices);
    if (typed) choice->AllowTyping();
    choice->SetText(current);
    (new QVBoxLayout(form.Body()))->addWidget(choice);
    if (!Ask(form)) return std::nullopt;
    return choice->Text();
}

// Tells the planner when it isn't so.
bool LeavesRoom(Workplace& work, const char* caption, const QSizeF& paper,
                const QMarginsF& margins) {  // inches
    // Inches, required both across and down. Paper 8.5 wide with side margins of 3.5 each leaves
    // 1.5 and is refused.
    constexpr double kLeastRoom = 2;
    const QSizeF room = paper.shrunkBy(margins);
    if (room.width() >= kLeastRoom && room.height() >= kLeastRoom) return true;
    work.Station.Planner().Show(
        "These margins leave no room for the report. Please choose smaller ones.", caption,
        Icon::Warning);
    return false;
}

}  // namespace

ReportEditor::ReportEditor(Workplace& work, Workbook report, bool formatted, QWidget* owner)
    : Form("Report Formatting", owner),
      work_(work),
      report_(std::move(report)),
      formatted_(formatted) {
    HelpContext = HelpTopic::PrintedReports;
    // The window deletes itself when it closes, so it must be created with new and not be used
    // after that.
    setAttribute(Qt::WA_DeleteOnClose);
    // The printer is chosen before the sheet's setup is applied to it.
    ChoosePrinter(work, printer_);
    SetUpPrinter(Content(), printer_);

    auto* layout = new QVBoxLayout(Body());
    auto* zoom = new ChoiceList;
    // Filled before the signal is connected below, while view_ isn't set yet. The empty list holds
    // no current value, which reads as 0 and so differs from 100.
    ShowZoom(*zoom, 1);
    auto* top = new QHBoxLayout;
    top->addWidget(MakeLabel("&Zoom", zoom));
    top->addWidget(zoom);
    top->addStretch(1);
    layout->addLayout(top);
    view_ = new SheetViewer;
    layout->addWidget(view_, 1);
    view_->ShowSheet(&Content());
    connect(zoom, &QComboBox::currentIndexChanged, this,
            [this, zoom] { view_->SetZoom(zoom->currentData().toInt() / 100.0); });
    // The way back: a zoom that starts in the viewer is shown in the list. ShowZoom blocks the
    // list's signals, so the two don't call each other in a circle.
    view_->OnZoom = [zoom](double now) { ShowZoom(*zoom, now); };

    const auto add = [this](const char* caption, const char* tip, void (ReportEditor::*act)()) {
        connect(AddSideButton(caption, tip), &QPushButton::clicked, this, act);
    };
    add("&Printing", "Show the pages and print them", &ReportEditor::Print);
    add("P&rint Setup", "Choose the paper", &ReportEditor::SetUpPaper);
    add("Page &Setup", "Set the margins, header and footer", &ReportEditor::SetUpPage);
    add("&Alignment", "Align the marked cells", &ReportEditor::Align);
    add("Format &Number", "Choose how numbers look in the marked cells",
        &ReportEditor::FormatNumbers);
    add("Format &Font", "Choose the font of the marked cells", &ReportEditor::FormatFont);
    add("&Original Look", "Take back all changes", &ReportEditor::TakeBack);
    connect(AddButton("&Close", "Keep the changes and return to the reports"),
            &QPushButton::clicked, this, &QWidget::close);
    view_->setFocus();
    // Takes its size from the owner, which therefore must not be null.
    resize(owner->size() * 0.9);
}

// Runs OnClose even when nothing was changed, and never holds the window back.
bool ReportEditor::MayClose() {
    OnClose(report_, formatted_);
    return true;
}

// Needed after report_ is replaced as well as after a change in place, since the viewer was given
// a pointer to the sheet.
void ReportEditor::ShowChange() {
    view_->ShowSheet(&Content());
}

// From here on Print uses the sheet as it stands, and TurnPaper no longer has the report laid out
// anew.
void ReportEditor::ShowFormatted() {
    formatted_ = true;
    ShowChange();
}

void ReportEditor::TakeBack() {
    std::optional<Workbook> own = Remake(work_.Station.CurrentPrinter.Orientation == 0);
    // Without a remade report, which is what the default Remake gives, the present one stays with
    // all its changes.
    if (!own) return;
    report_ = std::move(*own);
    formatted_ = false;
    // The kept scale belonged to the sheet that was just dropped. Left in place, it would be
    // applied to the new one at the next turn.
    turnedScale_.reset();
    SetUpPrinter(Content(), printer_);
    ShowChange();
}

void ReportEditor::Print() {
    PrintReportSheet(
        work_, NameForFile(work_, Content().Name),
        [this](bool landscape) {
            // A formatted report goes out as the one sheet that the planner sees. Otherwise
            // PagesFor supplies sheets for the way the paper lies in the print.
            return formatted_ ? std::span<const Sheet>(&Content(), 1) : PagesFor(landscape);
        },
        printer_, this);
    // The print was given printer_ itself, so it is set up from the sheet again for what follows.
    SetUpPrinter(Content(), printer_);
}

// Paper and orientation as the printer knows them.
void ReportEditor::SetUpPaper() {
    // This report may have been turned before; only what he turns here is for all reports.
    const QPageLayout before = printer_.pageLayout();
    QPageLayout layout;
    do {
        QPageSetupDialog window(&printer_, this);
        window.setWindowTitle("Print Setup");
        // The dialog writes accepted settings into printer_, even those that LeavesRoom then
        // refuses. Cancelling in a later round therefore has to restore the layout from before the
        // first.
        if (window.exec() != QDialog::Accepted) return void(printer_.setPageLayout(before));
        layout = printer_.pageLayout();
    } while (!LeavesRoom(work_, "Print Setup", layout.fullRect(QPageLayout::Inch).size(),
                         layout.margins(QPageLayout::Inch)));
    RememberPaper(work_, before, layout);
    const QMarginsF margins = layout.margins(QPageLayout::Inch);
    // This reference points into report_ and must not be used after TurnPaper, which may replace
    // the whole workbook.
    PrintSetup& setup = Content().Print;
    setup.LeftMargin = margins.left();
    setup.TopMargin = margins.top();
    setup.RightMargin = margins.right();
    setup.BottomMargin = margins.bottom();
    // The margins must be in the sheet by now, because TurnPaper copies them into a remade report.
    // formatted_ is set afterwards: set earlier, it would keep TurnPaper from asking Remake at
    // all.
    TurnPaper(layout.orientation() == QPageLayout::Landscape);
    formatted_ = true;
}

// The report is laid out for the paper as it lies. Where the planner has changed its look that
// stays, and each page of the report still fits on one of paper: other programs print it by its
// scale alone.
void ReportEditor::TurnPaper(bool landscape) {
    if (Content().Print.Landscape == landscape) return;
    // Nothing here means that the sheet is kept, either because it is formatted or because Remake
    // had none to give.
    std::optional<Workbook> turned = formatted_ ? std::nullopt : Remake(landscape);
    if (turned) {
        // The remade report brings its own header, footer and margins, so those of the present
        // sheet are carried over before it is replaced.
        PrintSetup& print = turned->Active().Print;
        const PrintSetup& chosen = Content().Print;
        print.Header = chosen.Header;
        print.Footer = chosen.Footer;
        print.LeftMargin = chosen.LeftMargin;
        print.TopMargin = chosen.TopMargin;
        print.RightMargin = chosen.RightMargin;
        print.BottomMargin = chosen.BottomMargin;
        report_ = std::move(*turned);
        return ShowChange();
    }
    PrintSetup& setup = Content().Print;
    setup.Landscape = landscape;
    // Turns the printer's page first, as the room measured next must be that of the turned paper.
    SetUpPrinter(Content(), printer_);
    const QSizeF room = printer_.pageLayout().paintRect(QPageLayout::Point).size();
    const SheetPages pages(Content(), SheetSizes(Content()), room);
    // Cut off rather than rounded, so that the pages still fit: 0.876 becomes 87 percent, not 88.
    const int fitting = static_cast<int>(pages.Scale * 100);
    // The first turn keeps the old scale and takes the fitting one; each further turn swaps the
    // two. With 90 before and 70 fitting, the scale goes to 70, back to 90 and to 70 again, so
    // turning back and forth loses nothing.
    setup.Scale = std::exchange(turnedScale_, setup.Scale).value_or(fitting);
}

void ReportEditor::SetUpPage() {
    PrintSetup& setup = Content().Print;
    Form form("Page Setup", this);
    auto* layout = new QFormLayout(form.Body());
    auto* header = new TextField;
    header->SetText(setup.Header);
    auto* footer = new TextField;
    footer->SetText(setup.Footer);
    constexpr int kUsualFootnote = 48;  // characters
    footer->setMinimumWidth(fontMetrics().averageCharWidth() * kUsualFootnote);
    layout->addRow("&Header", header);
    layout->addRow("&Footer", footer);
    auto* codes = new QLabel(
        "&L, &C and &R begin the left, middle and right part;\n&P is the page, &N the number of "
        "pages, &D the date.");
    layout->addRow("", codes);
    // Ties a field to the value in the sheet that it edits. Value is a reference, so assigning to
    // it writes into the print setup.
    struct Margin {
        const char* Caption;
        double& Value;
        DecimalField* Field = nullptr;
    };
    // leaveRoom picks the fields by their place here: 0 top, 1 bottom, 2 left, 3 right.
    std::array<Margin, 4> margins{{{"&Top margin (inches)", setup.TopMargin},
                                   {"&Bottom margin (inches)", setup.BottomMargin},
                                   {"&Left margin (inches)", setup.LeftMargin},
                                   {"&Right margin (inches)", setup.RightMargin}}};
    for (Margin& margin : margins) {
        margin.Field = new DecimalField(0, 5, 2, 0.1);
        margin.Field->setValue(margin.Value);
        layout->addRow(margin.Caption, margin.Field);
    }
    auto* landscape = new QCheckBox("L&andscape");
    landscape->setChecked(setup.Landscape);
    layout->addRow("", landscape);
    // The page size doesn't tell how the paper lies, so leaveRoom turns it according to the check
    // box, which hasn't reached the printer yet.
    const QSizeF upright = printer_.pageLayout().pageSize().size(QPageSize::Inch);
    // On 8.5 by 11 paper, top and bottom margins of 3.5 leave 4 inches upright but 1.5 in
    // landscape, where they are refused. QMarginsF wants left, top, right, bottom, hence the order
    // of the indexes.
    const auto leaveRoom = [&] {
        const auto size = [&](std::size_t margin) { return margins[margin].Field->value(); };
        return LeavesRoom(work_, "Page Setup",
                          landscape->isChecked() ? upright.transposed() : upright,
                          {size(2), size(0), size(3), size(1)});
    };
    if (!Ask(form)) return;
    // The same form is shown again with what was entered. The sheet stays untouched until the
    // margins pass, so cancelling needs no undoing.
    while (!leaveRoom()) {
        form.ShowModal();
        if (form.result() != QDialog::Accepted) return;
    }
    setup.Header = header->Text();
    setup.Footer = footer->Text();
    for (const Margin& margin : margins) margin.Value = margin.Field->value();
    // `setup` and the references in `margins` may point to a replaced report after this call, so
    // the code below asks for Content() again. formatted_ again has to wait until the call is
    // done.
    TurnPaper(landscape->isChecked());
    formatted_ = true;
    // Needed even if TurnPaper did nothing, since header, footer or margins may have changed.
    SetUpPrinter(Content(), printer_);
}

void ReportEditor::Align() {
    const CellRange marked = view_->Selection();
    // The first marked cell decides which entry is preselected. If its alignment isn't in the
    // table, the current text stays empty.
    const CellFormat& format = Content().FormatOf(marked.Row1, marked.Column1);
    std::vector<std::string> names;
    std::string current;
    for (const Alignment& alignment : kAlignments) {
        names.push_back(alignment.Name);
        if (alignment.Value == format.Align) current = alignment.Name;
    }
    const auto chosen = AskChoice("Alignment", names, current, false, this);
    if (!chosen) return;
    for (const Alignment& alignment : kAlignments) {
        if (*chosen == alignment.Name) {
            Content().ChangeFormat(marked, [&](CellFormat& cell) { cell.Align = alignment.Value; });
        }
    }
    ShowFormatted();
}

// A choice for the whole report is one for its amounts: years and rates stay what they are.
void ReportEditor::FormatNumbers() {
    const CellRange marked = view_->Selection();
    // The whole report counts as marked when the selection starts at the first cell and reaches at
    // least the last used row and column.
    const bool whole = marked.Row1 == 1 && marked.Column1 == 1 &&
                       marked.Row2 >= Content().LastRow() &&
                       marked.Column2 >= Content().LastColumn();
    const auto chosen = AskChoice(
        "Format Number",
        {"General", "#,##0", "#,##0.00", "$#,##0", "$#,##0.00", "0%", "0.0%", "mm/dd/yy"},
        whole ? "#,##0" : Content().FormatOf(marked.Row1, marked.Column1).NumberFormat, true, this);
    if (!chosen) return;
    Content().ChangeFormat(marked, [&](CellFormat& cell) {
        // This also finds "$#,##0.00", which contains the pattern, but not "0%" or "General". With
        // the whole report marked, those cells are passed over.
        const bool isAmount = cell.NumberFormat.find("#,##0") != std::string::npos;
        if (!whole || isAmount) cell.NumberFormat = *chosen;
    });
    // The new format can make texts longer, so the cells are fitted before they are shown.
    FitCells(Content(), marked);
    ShowFormatted();
}

// Totals stay bold and titles large when only another attribute was chosen.
void ReportEditor::FormatFont() {
    const CellRange marked = view_->Selection();
    // A copy, because it is compared with the answer while the cells, including this first one,
    // are being changed.
    const CellFont font = Content().FontOf(marked.Row1, marked.Column1);
    FontChoice choice{QFont(Shown(font.Name)), std::max(font.Color, 0)};
    choice.Font.setPointSizeF(font.Size);
    choice.Font.setBold(font.Bold);
    choice.Font.setItalic(font.Italic);
    choice.Font.setUnderline(font.Underline);
    choice.Font.setStrikeOut(font.Strikeout);
    const std::optional<FontChoice> answer = AskOtherFont(work_.Dialogs, choice);
    if (!answer) return;
    const QFont& chosen = answer->Font;
    // If the family name can't be converted, the old name stands and so counts as unchanged.
    const std::string name = Typed(chosen.family()).value_or(font.Name);
    // Copies an attribute when the answer differs from the first marked cell. If that cell has 10
    // points and the planner just adds italics, a marked title of 16 points turns italic and keeps
    // its size.
    const auto take = [](auto& value, auto before, auto now) {
        if (now != before) value = now;
    };
    Content().ChangeFormat(marked, [&](CellFormat& cell) {
        take(cell.Font.Name, font.Name, name);
        take(cell.Font.Size, font.Size, chosen.pointSizeF());
        take(cell.Font.Bold, font.Bold, chosen.bold());
        take(cell.Font.Italic, font.Italic, chosen.italic());
        take(cell.Font.Underline, font.Underline, chosen.underline());
        take(cell.Font.Strikeout, font.Strikeout, chosen.strikeOut());
    });
    FitCells(Content(), marked);
    ShowFormatted();
}

}  // namespace zintra
