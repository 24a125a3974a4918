// The window of the update utility: what the server has, and the way to get it. At log-on it stays
// hidden behind an icon of the desktop's tray and looks by itself as often as the planner has set.
#pragma once

#include <QTimer>
#include <string>

#include "platform/ui/form.h"
#include "updater/server_connection.h"
#include "updater/table_update.h"

class QLabel;
class QProgressBar;
class QSystemTrayIcon;

namespace zintra {

class UpdaterWindow : public Form {
  public:
    UpdaterWindow(Files& disk, SettingsStore& store);

    // Each shows how it went, and says whether it went well.
    bool CheckNow();  // asks what is new
    bool Update();    // gets the tables that CheckNow has found
    void GoBack();
    void CheckWhenDue(const std::tm& now);  // and gets what is new
    // Looks by itself until it is ended, with or without its window. The icon appears whenever the
    // desktop has a tray for it, which may start later than the utility.
    void StayInBackground();
    void Open();

    std::string
        MainWindow;  // caption of the main program's window, if that has started the utility
    bool AsksOnClose = true;  // whether it should go on starting at log-on
    std::string Status() const;
    std::function<void(int topic)> ShowHelp = [](int) {};

  protected:
    bool PreviewKey(QKeyEvent& key) override;
    bool MayClose() override;

  private:
    template <typename Step>
    bool Try(Step step);
    void ShowState();
    void ShowProgress(double share);
    void Say(const QString& text);
    bool MayEnd();
    void EndUnlessNeeded();
    bool HasIcon() const;  // by which the planner can open and end it
    std::string TextOf(const UpdateNews& news) const;

    Files& disk_;
    SettingsStore& store_;
    ServerConnection server_;
    TableUpdate tables_;
    UpdateNews news_;
    bool busy_ = false;
    std::optional<std::tm> checked_;  // by this run
    std::time_t notBefore_ = 0;       // after a failure
    QTimer minute_;
    QSystemTrayIcon* tray_ = nullptr;  // while it stays in the background
    QLabel* versions_;
    QLabel* status_;
    QProgressBar* progress_;
    Button* goBack_;
    Button* check_;
    Button* update_;
    Button* close_;
};

}  // namespace zintra
