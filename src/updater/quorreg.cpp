// Adds the update utility to what starts at log-on, or takes it away: quorreg [1-5 | ?]

#include <QApplication>
#include <QMessageBox>
#include <iostream>

#include "core/station/logon_entry.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr const char* kCaption = "Quorvel Auto Updater";
constexpr const char* kHelp =
    "quorreg      ask whether the update utility starts at log-on\n"
    "quorreg 1    the same\n"
    "quorreg 2    add it without asking\n"
    "quorreg 3    remove it without asking\n"
    "quorreg 4    ask whether to add it\n"
    "quorreg 5    ask whether to remove it\n";

bool Ask(const char* question) {
    return QMessageBox::question(nullptr, kCaption, question) == QMessageBox::Yes;
}

void Change(Files& disk, const std::string& choice) {
    const Path utility = Path(QApplication::applicationDirPath().toStdString()) / "qvupdater";
    const bool adds = choice == "2" || choice == "4" || (choice == "1" && !HasLogOnEntry());
    if (adds == HasLogOnEntry() && choice != "2") return;  // 2 mends one that leads elsewhere
    const bool asks = choice != "2" && choice != "3";
    if (asks && !Ask(adds ? "Do you want the update utility to start whenever you log on?"
                          : "The update utility starts whenever you log on. Do you want to stop "
                            "that?")) {
        return;
    }
    adds ? AddLogOnEntry(disk, utility) : RemoveLogOnEntry(disk);
}

}  // namespace
}  // namespace zintra

int main(int count, char** arguments) {
    const std::string choice = count < 2 ? "1" : arguments[1];
    if (choice.size() != 1 || choice < "1" || choice > "5") {
        std::cout << zintra::kHelp;
        return choice == "?" ? 0 : 1;
    }
    // Installers run it without a screen.
    if (choice == "2" || choice == "3") qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, arguments);
    zintra::MessageWindows planner;
    try {
        const zintra::Path folder = QApplication::applicationDirPath().toStdString();
        zintra::Files disk(folder / "program", zintra::UsualWorkFolder(), planner);
        zintra::Change(disk, choice);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
