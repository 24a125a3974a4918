/*
 * Holds the windows around the start of the program: the welcome window, the list of plans, the
 * first-run question and the product information. The two form classes don't open plans
 * themselves; they store a choice, and for the list also a path, and close, and the caller acts on
 * it after ShowModal. The list works on one folder, folder_, and ListFiles rebuilds the rows from
 * disk after whatever may have changed them. Each row carries its file's full path, from which
 * selecting, copying and deleting start. Check boxes write their markers at once, whichever way
 * the window is closed.
 */
#include "shell/start_forms.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QHeaderView>
#include <QInputDialog>
#include <QLabel>
#include <QMouseEvent>
#include <QShortcut>
#include <QUrl>
#include <QVBoxLayout>
#include <algorithm>

#include "core/plan_document.h"
#include "core/plan_file.h"
#include "core/plan_format.h"
#include "core/station/markers.h"
#include "core/station/station.h"
#include "core/station/version.h"
#include "platform/file_type.h"
#include "platform/registry_keys.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"
#include "platform/ui/usual_folders.h"
#include "platform/ui/workplace.h"
#include "shell/information_forms.h"
#include "shell/plan_commands.h"

namespace zintra {
namespace {

constexpr const char* Company = "Quorvel Zintra";
constexpr const char* ErrorTitle = "Quorvel Zintra Error Message";
constexpr const char* SkipNotice = "SkipNotice";

// The columns of the list after the file's name: identification line and width.
struct Column {
    const char* Heading;
    int Line;
    int Width;
};
// Column 0 of the list is the file name, so entry n of this table is column n + 1. Headings,
// widths, cell texts and sorting all go by this order.
constexpr Column PlanColumns[] = {
    {"Title", 1, 25},       {"Last Name", 2, 16},      {"Client Name", 3, 16},
    {"Spouse Name", 4, 16}, {"Street Address", 5, 22}, {"City, State & Zip", 6, 22},
    {"Telephone #", 7, 15}, {"Planning Date", 10, 15},
};

// By what the rows are put in order: the letter case doesn't count, and dates follow the calendar.
std::string SortKey(std::string text, int planLine) {
    if (planLine == Line::PlanningDate) {
        CalendarDate date;
        if (ReadDate(text, date) && date.Year > 0) {
            // The parts are weighted so that the text sorts like the calendar: March 15, 2024
            // gives 20240000 + 300 + 15 = 20240315, which comes after 20231201. A date that can't
            // be read sorts as plain text instead.
            return std::to_string(10000 * date.Year + 100 * date.Month + date.Day);
        }
    }
    return LowerCase(std::move(text));
}

class PlanRow : public QTreeWidgetItem {
  public:
    using QTreeWidgetItem::QTreeWidgetItem;
    // Qt calls this to compare two rows while sorting. It needs the tree the row belongs to, since
    // the sorted column decides how the text is read.
    bool operator<(const QTreeWidgetItem& other) const override {
        const int column = treeWidget()->sortColumn();
        // Column 0 has no entry in the table and would index -1, so the file name gets 0 and sorts
        // as text. Column 8, the last, uses entry 7, the planning date.
        const int planLine = column == 0 ? 0 : PlanColumns[column - 1].Line;
        const auto keyOf = [&](const QTreeWidgetItem& row) {
            return SortKey(Typed(row.text(column)).value_or(""), planLine);
        };
        return keyOf(*this) < keyOf(other);
    }
};

// A name that can only mean a file of the folder itself.
bool IsPlainName(std::string_view name) {
    // The leading dot rules out "..", and the excluded characters rule out folders, drives and
    // wildcards. "Berg 2" passes, while "old/Berg" and "C:Berg" don't.
    return !name.empty() && name.front() != '.' &&
           name.find_first_of("/\\:*?\"<>|") == std::string_view::npos;
}

}  // namespace

WelcomeForm::WelcomeForm(Files& files, QWidget* owner) : Form("Welcome to Quorvel Zintra", owner) {
    HelpContext = HelpTopic::GettingStarted;
    auto* layout = new QGridLayout(Body());
    layout->setSpacing(16);
    layout->addWidget(MakeHeading(Company, 2), 0, 0, 1, 3, Qt::AlignCenter);
    // Four characters of the version are shown: a version 1.23.4 would appear as 1.23.
    layout->addWidget(MakeLabel("ver " + ProgramVersion.substr(0, 4)), 1, 0, 1, 3, Qt::AlignCenter);
    struct Choice {
        const char* Caption;
        const char* Label;
        const char* ToolTip;
        StartChoice Result;
    };
    constexpr Choice choices[] = {
        {"&Start", "New Plan", "Click here to initiate a new planning case or scenario",
         StartChoice::NewPlan},
        {"&Modify", "Existing Plan",
         "Click here to load a plan that was previously saved while using Quorvel Zintra",
         StartChoice::ExistingPlan},
        {"&Cancel", "Close", "Click to go on without a plan", StartChoice::Cancel},
    };
    int column = 0;
    // Each choice fills one grid column, with the button in row 2 and its label below in row 3.
    // The column moves on with the label, so the button has to be added first.
    for (const Choice& choice : choices) {
        layout->addWidget(MakeChoice(choice.Caption, choice.Label, choice.ToolTip, choice.Result),
                          2, column);
        layout->addWidget(new QLabel(choice.Label), 3, column++, Qt::AlignCenter);
    }
    auto* wizard = new QCheckBox("I want to use the Data &Wizard when starting a new plan.");
    // The state is set before the signal is connected, so showing the window doesn't write the
    // marker. The handler keeps a reference to files, which has to outlive the window.
    wizard->setChecked(HasMarker(files, Marker::NewPlanWizard));
    connect(wizard, &QCheckBox::toggled, this,
            [&files](bool use) { SetMarker(files, Marker::NewPlanWizard, use); });
    layout->addWidget(wizard, 4, 0, 1, 3);
}

// Whoever clicks past the choices wants none of them.
void WelcomeForm::mouseReleaseEvent(QMouseEvent* event) {
    // Buttons and check box take left clicks themselves, so what arrives here fell beside them or
    // on a plain label.
    if (event->button() == Qt::LeftButton) reject();
}

Button* WelcomeForm::MakeChoice(std::string_view caption, std::string_view label,
                                std::string_view toolTip, StartChoice choice) {
    auto* button = new Button(caption, toolTip);
    // The caption on the button and the text below it are separate widgets. The accessible name
    // gives a screen reader the text that sighted users see under the button.
    button->setAccessibleName(Shown(label));
    button->setMinimumSize(Twips(2400), Twips(1200));
    // The choice is captured by value, because the parameter is gone by the time of the click. It
    // is stored before accept, since the caller reads it as soon as ShowModal returns.
    connect(button, &QPushButton::clicked, this, [this, choice] {
        Choice = choice;
        accept();
    });
    return button;
}

StartUpForm::StartUpForm(Station& station, CommonDialogs& dialogs, QWidget* owner)
    : Form("Welcome to Quorvel Zintra", owner),
      station_(station),
      dialogs_(dialogs),
      folder_(UsualFolder(station, FilesOf::Plans)) {
    HelpContext = HelpTopic::PlanList;
    // Widths and headings grow side by side, so that both describe the same nine columns: the file
    // name and the eight of PlanColumns.
    std::vector<int> widths{18};
    std::vector<std::string> headings{"File Name"};
    for (const Column& column : PlanColumns) {
        widths.push_back(column.Width);
        headings.emplace_back(column.Heading);
    }
    list_ = new OptionList(widths);
    list_->SetHeadings(headings);
    list_->setSortingEnabled(true);
    list_->sortByColumn(0, Qt::AscendingOrder);
    list_->setMinimumSize(Twips(13000), Twips(5000));
    // The row number isn't needed, as Open takes the current row.
    list_->OnOpen = [this](int) { Open(); };
    // Mouse events of a Qt item view arrive at its viewport, not at the view. The filter is there
    // for double clicks below the last row, which belong to no item.
    list_->viewport()->installEventFilter(this);

    auto* layout = new QVBoxLayout(Body());
    layout->addWidget(
        MakeLabel("Click on a Plan to Select; Double-Click on a Plan to Open; Double-Click on a "
                  "blank row for a new Plan; Click on a column heading to sort.",
                  list_));
    layout->addWidget(folderName_ = new QLabel);
    folderName_->setTextInteractionFlags(Qt::TextSelectableByMouse);
    layout->addWidget(list_);
    auto* wizard = new QCheckBox("Use &Wizard with New Plan");
    wizard->setChecked(HasMarker(station.Disk, Marker::NewPlanWizard));
    connect(wizard, &QCheckBox::toggled, this,
            [this](bool use) { SetMarker(station_.Disk, Marker::NewPlanWizard, use); });
    wizard->setToolTip("Asks for the client's data when a new plan is started (F9)");
    auto* welcome = new QCheckBox("&Show Welcome Screen");
    // The marker means the opposite of the box: it exists when the welcome window is not wanted.
    // Both the reading here and the writing below turn the value round.
    welcome->setChecked(!HasMarker(station.Disk, Marker::NoWelcomeScreen));
    connect(welcome, &QCheckBox::toggled, this,
            [this](bool show) { SetMarker(station_.Disk, Marker::NoWelcomeScreen, !show); });
    welcome->setToolTip("Shown in place of this list when the program starts (Ctrl+W)");
    const auto addKey = [this](const char* key, auto action) {
        connect(new QShortcut(QKeySequence(key), this), &QShortcut::activated, this, action);
    };
    // The shortcut toggles the box instead of setting the marker, so that the display and the
    // marker change together through the one handler.
    addKey("F9", [wizard] { wizard->toggle(); });
    addKey("Ctrl+W", [welcome] { welcome->toggle(); });
    addKey("Ctrl+A", [] { ShowAbout(); });
    auto* below = new QGridLayout;  // the row of buttons has no room for more
    below->addWidget(wizard, 0, 0);
    below->addWidget(welcome, 1, 0);
    below->setColumnStretch(0, 1);
    const auto addSetup = [&](std::string_view caption, std::string_view toolTip, auto action) {
        auto* button = new Button(caption, toolTip);
        connect(button, &QPushButton::clicked, this, action);
        // The column count grows with each button: the boxes occupy column 0, so the three buttons
        // land in columns 1, 2 and 3. Each spans both rows of boxes.
        below->addWidget(button, 0, below->columnCount(), 2, 1);
    };
    addSetup("S&ystem Setup", "Folders, defaults for new plans and tax law (F5)",
             [this] { OpenSystemSetup(); });
    addSetup("Report Se&tup", "Options of new plans' reports, and report colors (F6)",
             [this] { OnReportSetup(); });
    addSetup("&Graphics Setup", "Charts of the graphic reports (F7)",
             [this] { OnGraphicsSetup(); });
    layout->addLayout(below);

    const auto add = [this](std::string_view caption, std::string_view toolTip, auto action) {
        Button* button = AddButton(caption, toolTip);
        connect(button, &QPushButton::clicked, this, action);
        return button;
    };
    // As the default button it also answers the Enter key.
    add("&Open Plan", "Open an existing Plan", [this] { Open(); })->setDefault(true);
    add("&New Plan", "Start a New Plan", [this] { Decide(StartChoice::NewPlan); });
    add("Sa&mple", "Open a plan of an invented family, to look around", [this] { OpenSample(); });
    add("&Refresh", "List the plans again (F2)", [this] { ListFiles(); });
    add("Co&py Plan", "Copy File (F3)", [this] { CopyPlan(); });
    add("&Delete Plan", "Delete File (F4)", [this] { DeletePlan(); });
    add("&Browse", "Browse for different Folder", [this] { Browse(); });
    add("&About", "Display About Quorvel Zintra (Ctrl+A)", [] { ShowAbout(); });
    add("&Cancel", "Close without a plan", [this] { reject(); });
    // The list is filled last, because this uses folder_, folderName_ and list_, which must all
    // exist by then.
    ListFiles();
    list_->setFocus();
}

void StartUpForm::ListFiles() {
    // Has to be read before Clear, since the path is stored in the row that Clear removes.
    const Path selected = SelectedPlan();
    folderName_->setText("Plans in " + QString::fromStdString(folder_.string()));
    list_->Clear();
    list_->setSortingEnabled(false);  // rows would move while they are filled
    for (const Path& file : station_.Disk.Matching(folder_, "*.zin")) {
        std::vector<std::string> row{ShownFromUtf8(file.filename().string())};
        try {
            // The size limit keeps a huge file that merely has the extension from being read
            // whole. A file that gives no content is passed on as empty text.
            const auto content = station_.Disk.TryRead(file, PlanFormat::LargestFile);
            const PlanSummary plan = ReadPlanSummary(content.value_or(""));
            for (const Column& column : PlanColumns) {
                row.push_back(plan.Identification.at(static_cast<std::size_t>(column.Line)));
            }
        } catch (const RuntimeError&) {
            // The summary is read before the first column is added, so after a failed reading the
            // row holds just the file name and this note lands under Title. The file stays in the
            // list and can still be deleted there.
            row.emplace_back("(not a Quorvel plan)");
        }
        auto* item = new PlanRow;
        // The full path is kept apart from the text on display. SelectedPlan and SelectPlan rely
        // on it, as the cell shows the bare file name.
        item->setData(0, Qt::UserRole, QString::fromStdString(file.string()));
        list_->addTopLevelItem(item);
        // This fills the last row, which is the one just added only as long as sorting is off.
        list_->SetRow(list_->RowCount() - 1, row);
    }
    // Switching sorting on orders the rows at once by the current column. The selection follows
    // after that, so that the fallback to the first row means the first one in view.
    list_->setSortingEnabled(true);
    FitNames();
    SelectPlan(selected);
}

// The names tell the plans apart. A very long one leaves room for whom its plan is about.
void StartUpForm::FitNames() {
    const int before = list_->columnWidth(0);
    list_->resizeColumnToContents(0);
    const int most = list_->minimumWidth() / 2;
    // Suppose the column was 130 wide and half the list is 430: names that need 90 keep 130, names
    // that need 300 get 300, and names that need 600 get 430. The inner min keeps the lower bound
    // from passing the upper one, which std::clamp requires. So refreshing doesn't narrow the
    // column unless it was wider than half.
    list_->setColumnWidth(0, std::clamp(list_->columnWidth(0), std::min(before, most), most));
}

void StartUpForm::SelectPlan(const Path& file) {
    for (int i = 0; i < list_->RowCount(); ++i) {
        const QString name = list_->topLevelItem(i)->data(0, Qt::UserRole).toString();
        if (name.toStdString() == file.string()) return list_->Select(i);
    }
    // Reached when the plan is no longer listed, for example after it was deleted or the folder
    // changed, and when nothing was selected before.
    list_->Select(0);
}

Path StartUpForm::SelectedPlan() const {
    const QTreeWidgetItem* item = list_->currentItem();
    // An empty path stands for no selection; HasSelection tests for exactly that.
    return item == nullptr ? Path() : Path(item->data(0, Qt::UserRole).toString().toStdString());
}

// The commands that need a plan call this first and stop on false; the planner has been told by
// then. The command's name goes into the message.
bool StartUpForm::HasSelection(std::string_view command) {
    if (!SelectedPlan().empty()) return true;
    station_.Planner().Show("You must select a plan from a row on the grid before choosing " +
                                std::string(command) + ".",
                            ErrorTitle, Icon::Information);
    return false;
}

// The choice is stored before the window closes, because the caller looks at it right after
// ShowModal. For a chosen plan, PlanPath has to be set before this is called.
void StartUpForm::Decide(StartChoice choice) {
    Choice = choice;
    accept();
}

void StartUpForm::Open() {
    if (!HasSelection("Open")) return;
    PlanPath = SelectedPlan();
    Decide(StartChoice::ChosenPlan);
}

// The planner gets a copy of his own, which he may change and save.
void StartUpForm::OpenSample() {
    Files& disk = station_.Disk;
    const Path copy = folder_ / "Sample.zin";
    // A copy that is already in the folder is opened as it is, so what the planner entered in the
    // sample earlier isn't overwritten.
    if (!disk.FileExists(copy)) {
        Try("copy", "The sample can't be opened.", [&] {
            disk.Copy(disk.ProgramDirectory / "Plans" / "Sample.zin", copy,
                      PlanFormat::LargestFile);
        });
    }
    // Try reports an error but returns nothing, so the file itself shows whether the copy worked.
    // Without it the list stays open.
    if (!disk.FileExists(copy)) return;
    PlanPath = copy;
    Decide(StartChoice::ChosenPlan);
}

bool StartUpForm::eventFilter(QObject* target, QEvent* event) {
    // The type is tested before the cast, which is valid for mouse events alone. Double clicks on
    // a row go on to the view and arrive through OnOpen.
    if (target == list_->viewport() && event->type() == QEvent::MouseButtonDblClick &&
        list_->itemAt(static_cast<QMouseEvent*>(event)->pos()) == nullptr) {
        Decide(StartChoice::NewPlan);
        // True ends the event here, since the window is already closing with a choice.
        return true;
    }
    return Form::eventFilter(target, event);
}

template <typename Operation>
void StartUpForm::Try(std::string_view name, std::string_view result, Operation operation) {
    // Operations report failure by throwing RuntimeError, whose text ends up in the message. The
    // list is read again after success and failure alike, as a failed operation may still have
    // changed the folder.
    try {
        operation();
    } catch (const RuntimeError& error) {
        station_.Planner().Show("There was an error performing the " + std::string(name) +
                                    " operation.  " + std::string(result) + CrLf + error.what(),
                                ErrorTitle, Icon::Warning);
    }
    ListFiles();
}

void StartUpForm::CopyPlan() {
    if (!HasSelection("Copy")) return;
    bool chosen = false;
    const QString typed = QInputDialog::getText(
        this, "Quorvel Zintra Save As",
        "Enter the new file name (Do NOT include drive letter, folder or extension):",
        QLineEdit::Normal, "", &chosen);
    // The flag tells Cancel from an empty name: Cancel ends quietly, while OK without a name gets
    // the message below.
    if (!chosen) return;
    std::string name(Trim(typed.toStdString()));
    // An extension typed in spite of the request is dropped, because it is added again below.
    // Otherwise "Berg.zin" would become "Berg.zin.zin". Other dots stay: "Berg.2" gives
    // "Berg.2.zin".
    if (FileType(name) == ".zin") name = StripExtension(name);
    Messages& planner = station_.Planner();
    if (!IsPlainName(name)) {
        planner.Show("Please enter a plain file name, without folder and extension.", Company,
                     Icon::Information);
        return;
    }
    const Path target = folder_ / (name + ".zin");
    if (!MayReplace(station_.Disk, target, Company)) return;
    Try("copy", "Copy of the plan not completed.", [&] {
        FileLock lock;
        // The lock is taken on the target, not on the source: a plan that is open elsewhere must
        // not be replaced underneath its planner.
        if (!lock.Take(target)) {
            throw RuntimeError(ErrorNumber::PermissionDenied, "The plan to replace is open.");
        }
        // Reading the source comes before anything is done to the target. If it can't be read, the
        // exception leaves the existing file as it was.
        const std::string plan = station_.Disk.Read(SelectedPlan(), PlanFormat::LargestFile);
        const std::string problem = KeepBackup(station_, target, plan);
        // KeepBackup reports a problem as text, and empty means none. Throwing here stops the
        // copy, so an existing plan isn't replaced when its backup failed.
        if (!problem.empty()) throw RuntimeError(ErrorNumber::DeviceIo, problem);
        station_.Disk.Copy(SelectedPlan(), target, PlanFormat::LargestFile);
        planner.Show("File has been successfully copied", Company, Icon::Information);
    });
}

void StartUpForm::DeletePlan() {
    if (!HasSelection("Delete")) return;
    const Path plan = SelectedPlan();
    std::string stays;
    // Deleting removes the plan file alone. For each copy that exists the question gains a
    // sentence, so that the planner knows which client data remains on the disk.
    for (const Path& copy : {BackupOf(plan), RecoveryCopyOf(plan)}) {
        if (!station_.Disk.FileExists(copy)) continue;
        stays += CrLf + "Its copy " + ShownFromUtf8(copy.filename().string()) +
                 " stays in the folder, with the client's data.";
    }
    if (station_.Planner().Show(ShownFromUtf8(plan.filename().string()) + CrLf +
                                    "You cannot recover the plan if deleted.  Are you sure you "
                                    "want to delete this plan?" +
                                    stays,
                                "Quorvel Zintra Delete Plan", Icon::Question,
                                Buttons::NoYes) != Answer::Yes) {
        return;
    }
    Try("delete", "Deletion of the plan not completed.", [&] {
        FileLock lock;
        // Taken only after the question has been answered, so the plan isn't held locked while the
        // message waits.
        if (!lock.Take(plan)) {
            throw RuntimeError(ErrorNumber::PermissionDenied, "The plan is open.");
        }
        station_.Disk.Delete(plan);
    });
}

void StartUpForm::Browse() {
    const auto folder = dialogs_.AskFolder("Browse.....", folder_);
    // Cancelling or choosing the same folder leaves the list and its selection untouched.
    if (!folder || *folder == folder_) return;
    folder_ = *folder;
    ListFiles();
}

// The planner may have chosen another folder for his plans.
void StartUpForm::OpenSystemSetup() {
    const Path before = station_.Disk.PlanDirectory;
    OnSystemSetup();
    // A folder reached through Browse is kept unless the setup changed the plan directory. The
    // list is read again in both cases.
    if (station_.Disk.PlanDirectory != before) folder_ = UsualFolder(station_, FilesOf::Plans);
    ListFiles();
}

// True means the key is used up, false passes it on. F9 and the Ctrl keys aren't handled here but
// by the shortcuts made in the constructor.
bool StartUpForm::PreviewKey(QKeyEvent& event) {
    switch (event.key()) {
        case Qt::Key_F2:
            ListFiles();
            return true;
        case Qt::Key_F3:
            CopyPlan();
            return true;
        case Qt::Key_F4:
            // Alt+F4 arrives with the same key code. Without this test, closing the window would
            // ask to delete the selected plan.
            if (event.modifiers() != Qt::NoModifier) return false;
            DeletePlan();
            return true;
        case Qt::Key_F5:
            OpenSystemSetup();
            return true;
        case Qt::Key_F6:
            OnReportSetup();
            return true;
        case Qt::Key_F7:
            OnGraphicsSetup();
            return true;
        default:
            return false;
    }
}

FirstStep AskForFirstStep(QWidget* owner) {
    Form form(Company, owner);
    form.HelpContext = HelpTopic::GettingStarted;
    auto* layout = new QVBoxLayout(form.Body());
    QLabel* greeting = MakeLabel(
        "This is the first time you are starting Quorvel Zintra.  It is recommended that you "
        "complete the System Setup screen.  This screen contains important information that you "
        "will use in the preparation of your plans.  Completing this screen will make it easier "
        "to complete your plans.\r\n\r\n"
        "You have four options: Go to the Tutorials, Go to the System Setup screen now, Skip the "
        "System Setup screen now but show me this screen next time I open Quorvel Zintra, or Skip "
        "the System Setup screen now and do not show me this screen again.\r\n\r\n"
        "Note: You can always access Tutorials from the Quorvel Zintra menu (under Help) or System "
        "Setup from the Quorvel Zintra menu (under Options).");
    greeting->setMinimumWidth(Twips(8000));
    layout->addWidget(greeting);
    struct Way {
        FirstStep Step;
        const char* Caption;
        const char* ToolTip;
    };
    constexpr Way ways[] = {
        {FirstStep::Tutorials, "Go to &Tutorials",
         "Go to Tutorials and do not show this screen again "},
        {FirstStep::SystemSetup, "Go to &System Setup",
         "Go to System Setup and do not show this screen again"},
        {FirstStep::SkipAndAskAgain, "Skip and show &next time Zintra is opened",
         "Do not go to System Setup but show this screen the next time Zintra is opened"},
        {FirstStep::Skip, "Skip and &do not show again",
         "Do not go to System Setup and do not show this screen again"},
    };
    // Remains None when the window is closed without a button, which the caller takes as no
    // answer.
    FirstStep chosen = FirstStep::None;
    for (const Way& way : ways) {
        auto* button = new Button(way.Caption, way.ToolTip);
        // The form and the result are captured by reference, which holds because ShowModal returns
        // before this function does. The step is copied, since the loop variable changes with each
        // button.
        QObject::connect(button, &QPushButton::clicked, &form, [&form, &chosen, step = way.Step] {
            chosen = step;
            form.accept();
        });
        layout->addWidget(button);
        if (way.Step == FirstStep::SystemSetup) button->setFocus();
    }
    form.ShowModal();
    return chosen;
}

namespace {

// The office's setting, such as "https://www.example.com". What isn't a web address leads nowhere.
QLabel* MakeWebLinks(Station& station) {
    const QUrl site(Shown(station.Settings.Text("HKCU", RegistryKey::Startup, "WebSite")));
    // A missing setting gives an empty address, which fails this test as well. The caller gets a
    // null pointer and leaves the links out.
    if ((site.scheme() != "https" && site.scheme() != "http") || site.host().isEmpty()) {
        return nullptr;
    }
    struct Page {
        const char* Text;
        const char* File;
    };
    constexpr Page pages[] = {{"New versions can be downloaded from:", ""},
                              {"For FAQs page use:", "faq.html"},
                              {"For new feature page use:", "news.html"}};
    QString links;
    for (const Page& page : pages) {
        QUrl address = site;
        // The folder needs exactly one slash before the file name: an empty path gives
        // "/faq.html", and both "/plans" and "/plans/" give "/plans/faq.html". The first page has
        // no file name and points to the folder itself.
        const QString folder = site.path().endsWith('/') ? site.path() : site.path() + "/";
        address.setPath(folder + page.File);
        // Encoding and escaping keep characters such as & or quotes in the setting from breaking
        // the markup, where the address appears both as target and as text.
        const QString shown = address.toString(QUrl::FullyEncoded).toHtmlEscaped();
        links += QString("<p>%1 <a href=\"%2\">%2</a></p>").arg(page.Text, shown);
    }
    auto* label = new QLabel(links);
    label->setTextInteractionFlags(Qt::TextBrowserInteraction);
    label->setOpenExternalLinks(true);
    return label;
}

}  // namespace

bool SkipsProductInformation(Station& station) {
    // Anything but "Y" counts as not skipped, so the notice is shown until the planner has ticked
    // the box.
    return station.Settings.Text("HKCU", RegistryKey::Startup, SkipNotice) == "Y";
}

void ShowProductInformation(Station& station) {
    // Shows the window whatever the setting says; whether to show it is left to the caller. That
    // way the box can also be cleared again.
    const bool skips = SkipsProductInformation(station);
    Form form("Product Information");
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(MakeHeading("New Version Notification", 1.3));
    QLabel* notice = MakeLabel(
        "Plans of earlier versions load in this version. Plans saved in this version can't be "
        "opened by earlier ones.\n\n"
        "Taxes follow the law of " +
        std::to_string(station.Options.ShippedTaxYear) +
        " and are raised with inflation from there.\n\n"
        "Help > Quorvel Zintra Help explains every window, and F9 every row.");
    notice->setMinimumWidth(Twips(6500));
    layout->addWidget(notice);
    if (QLabel* links = MakeWebLinks(station)) layout->addWidget(links);
    auto* skip = new QCheckBox("&Skip and don't show again");
    skip->setChecked(skips);
    layout->addWidget(skip);
    form.AddAcceptButton("&OK")->setFocus();
    form.ShowModal();
    // The box counts however the window was closed. Nothing is written when it is as before;
    // otherwise the new value is simply the opposite of the old one.
    if (skip->isChecked() == skips) return;
    station.Settings.WriteSetting("HKCU", RegistryKey::Startup, SkipNotice, 'S',
                                  std::string(skips ? "N" : "Y"));
}

}  // namespace zintra
