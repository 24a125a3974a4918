#include "updater/updater_window.h"

#include <QApplication>
#include <QMenu>
#include <QMessageBox>
#include <QProgressBar>
#include <QStyle>
#include <QSystemTrayIcon>
#include <QVBoxLayout>

#include "core/station/logon_entry.h"
#include "core/station/station.h"
#include "core/station/version.h"
#include "platform/error.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"
#include "platform/ui/workplace.h"

namespace zintra {
namespace {

constexpr const char* kCaption = "Quorvel Zintra Updater";
constexpr const char* kBoxTitle = "QuorvelZintra Auto Update Utility";

// Whether the utility may close. Who no longer wants it at log-on says so here.
bool AskAboutLogOn(Files& disk, QWidget* owner) {
    QMessageBox box(QMessageBox::Question, kBoxTitle,
                    "The update utility starts whenever you log on and looks for new tax tables.\n"
                    "Do you want to keep it so?",
                    QMessageBox::NoButton, owner);
    const auto* remove = box.addButton("Close and &Remove", QMessageBox::DestructiveRole);
    QPushButton* keep = box.addButton("Close for &Now", QMessageBox::AcceptRole);
    const auto* stay = box.addButton(QMessageBox::Cancel);
    box.setDefaultButton(keep);
    box.exec();
    if (box.clickedButton() == remove) {
        try {
            RemoveLogOnEntry(disk);
        } catch (const RuntimeError& error) {
            QMessageBox::warning(owner, kBoxTitle, Shown(error.what()));
        }
    }
    return box.clickedButton() != stay;
}

}  // namespace

UpdaterWindow::UpdaterWindow(Files& disk, SettingsStore& store)
    : Form(kCaption),
      disk_(disk),
      store_(store),
      tables_(disk, store,
              [this](std::string_view file, long largest) {
                  return server_.Get(ReadUpdateSettings(store_), file, largest);
              }),
      versions_(MakeLabel("")),
      status_(MakeLabel("Press Check for Update to ask the update server what is new.")),
      progress_(new QProgressBar) {
    HelpContext = HelpTopic::UpdateSetup;
    auto* layout = new QVBoxLayout(Body());
    layout->addWidget(versions_);
    status_->setFrameShape(QFrame::StyledPanel);
    status_->setMargin(8);
    status_->setAlignment(Qt::AlignTop | Qt::AlignLeft);
    status_->setWordWrap(true);
    status_->setTextFormat(Qt::PlainText);  // some of it comes from the server
    status_->setMinimumSize(Twips(7500), Twips(2400));
    layout->addWidget(status_, 1);
    layout->addWidget(progress_);
    QSizePolicy keepsRoom = progress_->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);
    progress_->setSizePolicy(keepsRoom);
    progress_->hide();

    goBack_ = AddSideButton("&Go Back", "Use the tax tables again that were in use before");
    check_ = AddButton("&Check for Update", "Ask the update server what is new");
    update_ = AddButton("&Update", "Get the new tax tables");
    connect(goBack_, &QPushButton::clicked, this, [this] { GoBack(); });
    connect(check_, &QPushButton::clicked, this, [this] { CheckNow(); });
    connect(update_, &QPushButton::clicked, this, [this] { Update(); });
    close_ = AddButton("C&lose");
    connect(close_, &QPushButton::clicked, this, [this] { reject(); });
    connect(this, &QDialog::finished, this, [this] { EndUnlessNeeded(); });
    server_.OnProgress = [this](double share) { ShowProgress(share); };
    ShowState();
}

// --- Steps --------------------------------------------------------------------------------------

// One at a time: while the server is awaited the window goes on working.
template <typename Step>
bool UpdaterWindow::Try(Step step) {
    if (busy_) return false;
    busy_ = true;
    ShowState();
    bool done = true;
    try {
        step();
    } catch (const std::exception& error) {
        done = false;
        Say(Shown(error.what()));
    }
    busy_ = false;
    SetCaption(kCaption);
    progress_->hide();
    ShowState();
    // What Enter presses next. Tables that the planner gave up come back only when he says so.
    const bool updates = update_->isEnabled() && !tables_.WereDropped(news_);
    (updates ? update_ : close_)->setFocus();
    return done;
}

bool UpdaterWindow::CheckNow() {
    return Try([this] {
        news_ = {};
        Say("Checking the Internet for new Updates");
        news_ = tables_.Ask();
        Say(Shown(TextOf(news_)));
    });
}

bool UpdaterWindow::Update() {
    const bool done = Try([this] {
        Say(Shown("Getting the tax tables of " + ShownIssue(news_.Tables) + " ..."));
        ShowProgress(0);
        tables_.Install(news_);
        std::string text = "The tax tables of " + ShownIssue(news_.Tables) +
                           " are here. Quorvel Zintra uses them when it starts next.";
        if (!MainWindow.empty()) {
            text += "\n\nThe window \"" + MainWindow +
                    "\" goes on with the tables of before until you close the program.";
        }
        Say(Shown(text));
    });
    if (!done)
        Say(status_->text() + "\n\nNothing has changed: the tax tables are those of before.");
    return done;
}

void UpdaterWindow::GoBack() {
    const std::optional<TableIssue> before = tables_.Before();
    if (!before) return;
    const auto answer = QMessageBox::question(
        this, kBoxTitle,
        Shown("Do you want to compute with the tax tables of " + ShownIssue(*before) +
              " again? Those of " + ShownIssue(tables_.InUse()) + " are deleted."));
    if (answer != QMessageBox::Yes) return;
    Try([&] {
        tables_.GoBack();
        Say(Shown("Quorvel Zintra uses the tax tables of " + ShownIssue(*before) +
                  " when it starts next."));
    });
}

void UpdaterWindow::CheckWhenDue(const std::tm& now) {
    constexpr int kPause = 3600;
    if (busy_ || std::time(nullptr) < notBefore_) return;
    const UpdateSettings settings = ReadUpdateSettings(store_);
    if (!IsCheckDue(settings, now, checked_)) return;
    if (!settings.Silent) Open();
    const bool hasNewTables =
        CheckNow() && tables_.HasNewerTables(news_) && !tables_.WereDropped(news_);
    const bool done = !news_.ProgramVersion.empty() && (!hasNewTables || Update());
    if (!done) notBefore_ = std::time(nullptr) + kPause;
    if (done) checked_ = now;
    const bool isNews = done && (hasNewTables || TableUpdate::IsNewerProgram(news_));
    if (isNews && tray_ != nullptr && !isVisible()) {
        tray_->showMessage(kCaption, status_->text());
    }
}

// --- What is shown ------------------------------------------------------------------------------

std::string UpdaterWindow::TextOf(const UpdateNews& news) const {
    std::string text;
    if (tables_.HasNewerTables(news)) {
        text = "There are new tax tables: " + ShownIssue(news.Tables) + ".";
    } else if (news.TablesFit) {
        text = "You have the newest tax tables.";
    } else {
        text = "There are new tax tables, but only a newer version of the program can read them.";
    }
    if (TableUpdate::IsNewerProgram(news)) {
        text += "\n\nThere is a newer version of the program, " + news.ProgramVersion +
                ". This utility doesn't install it.";
    }
    if (!news.Text.empty()) text += "\n\n" + ShownFromUtf8(news.Text);
    return text;
}

void UpdaterWindow::ShowState() {
    const TableIssue inUse = tables_.InUse();
    versions_->setText(Shown("Current Version of Zintra:  " + ProgramVersion +
                             "\nTax Tables:  " + ShownIssue(inUse)));
    close_->SetCaption(busy_ ? "&Cancel" : "C&lose");
    check_->setEnabled(!busy_);
    update_->setEnabled(!busy_ && tables_.HasNewerTables(news_));
    goBack_->setEnabled(!busy_ && tables_.Before().has_value());
}

void UpdaterWindow::ShowProgress(double share) {
    const int percent = static_cast<int>(share * 100);
    SetCaption("QuorvelZintra AutoUpdate - " + std::to_string(percent) + "%");
    progress_->setValue(percent);
    progress_->show();
}

void UpdaterWindow::Say(const QString& text) {
    status_->setText(text);
}

std::string UpdaterWindow::Status() const {
    return status_->text().toStdString();
}

// --- The tray, and the end ----------------------------------------------------------------------

void UpdaterWindow::StayInBackground() {
    QApplication::setQuitOnLastWindowClosed(false);
    connect(&minute_, &QTimer::timeout, this, [this] { CheckWhenDue(Station::LocalTime()); });
    minute_.start(60'000);
    tray_ = new QSystemTrayIcon(style()->standardIcon(QStyle::SP_BrowserReload), this);
    auto* menu = new QMenu(this);
    menu->addAction("&Open", this, [this] { Open(); });
    menu->addAction("&Check for Update", this, [this] {
        Open();
        CheckNow();
    });
    menu->addAction("E&xit", this, [this] {
        if (MayEnd()) QApplication::quit();
    });
    tray_->setContextMenu(menu);
    tray_->setToolTip(kCaption);
    connect(tray_, &QSystemTrayIcon::activated, this,
            [this](QSystemTrayIcon::ActivationReason why) {
                if (why != QSystemTrayIcon::Context) Open();
            });
    connect(tray_, &QSystemTrayIcon::messageClicked, this, [this] { Open(); });
    tray_->show();
}

void UpdaterWindow::Open() {
    ShowState();
    showNormal();
    raise();
    activateWindow();
}

bool UpdaterWindow::MayClose() {
    if (busy_) {
        server_.Cancel();
        return false;
    }
    return HasIcon() || MayEnd();
}

bool UpdaterWindow::HasIcon() const {
    return tray_ != nullptr && QSystemTrayIcon::isSystemTrayAvailable();
}

// Who closes the window wants to see no more of it, but goes on being told of new tables.
void UpdaterWindow::EndUnlessNeeded() {
    const bool isNeeded = tray_ != nullptr && (HasIcon() || HasLogOnEntry());
    if (!isNeeded) QApplication::quit();
}

bool UpdaterWindow::PreviewKey(QKeyEvent& key) {
    if (key.key() != Qt::Key_F1 && key.key() != Qt::Key_F9) return false;
    ShowHelp(HelpContext);
    return true;
}

bool UpdaterWindow::MayEnd() {
    return !AsksOnClose || !HasLogOnEntry() || AskAboutLogOn(disk_, this);
}

}  // namespace zintra
