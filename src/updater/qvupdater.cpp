// The update utility: qvupdater [1 | 2 | installation,caption of the main program's window]
//
// At log-on it starts without arguments and stays in the background. 1 shows the window, 2 does so
// and lets it close without questions. The main program names itself, and the server is asked at
// once. A second utility only brings the window of the first to the front.

#include <QApplication>
#include <QLocalServer>
#include <QLocalSocket>
#include <QNetworkProxyFactory>
#include <QStandardPaths>
#include <QTimer>

#include "core/station/station.h"
#include "core/station/update_settings.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/help_book.h"
#include "platform/ui/screen.h"
#include "updater/updater_window.h"

namespace zintra {
namespace {

// In a folder that is the planner's alone; one for each work folder.
QString NameOfFirst(const Files& disk) {
    const std::size_t work = std::hash<std::string>()(disk.WorkDirectory.string());
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/qvupdater-" +
           QString::number(work, 16);
}

bool TellFirst(const QString& name, const QString& argument) {
    constexpr int kPatience = 2000;
    QLocalSocket first;
    first.connectToServer(name);
    if (!first.waitForConnected(kPatience)) return false;
    first.write(argument.toUtf8() + '\n');
    first.waitForBytesWritten(kPatience);
    first.disconnectFromServer();
    return true;
}

void Follow(UpdaterWindow& window, const QString& argument) {
    const qsizetype comma = argument.indexOf(',');
    if (comma >= 0) window.MainWindow = Typed(argument.mid(comma + 1)).value_or("");
    window.Open();
    if (comma >= 0) QTimer::singleShot(0, &window, [&window] { window.CheckNow(); });
}

int RunUtility() {
    const QString argument = QApplication::arguments().value(1);
    const Path folder = QApplication::applicationDirPath().toStdString();
    MessageWindows planner;
    Files disk(folder / "program", UsualWorkFolder(), planner);
    SettingsStore store(disk);
    const QString name = NameOfFirst(disk);
    if (TellFirst(name, argument)) return 0;
    QLocalServer calls;
    QLocalServer::removeServer(name);  // left by a crash
    calls.listen(name);

    InitUpdateSettings(store, disk.ProgramDirectory, Station::LocalTime(), true);
    UpdaterWindow window(disk, store);
    HelpBook help(disk);
    window.AsksOnClose = argument != "2";
    window.ShowHelp = [&](int topic) { help.Show(topic); };
    QObject::connect(&calls, &QLocalServer::newConnection, &window, [&] {
        QLocalSocket* call = calls.nextPendingConnection();
        QObject::connect(call, &QLocalSocket::disconnected, call, &QObject::deleteLater);
        QObject::connect(call, &QLocalSocket::readyRead, &window, [&window, call] {
            if (call->canReadLine()) Follow(window, QString::fromUtf8(call->readLine()).trimmed());
        });
    });
    if (argument.isEmpty()) {
        window.StayInBackground();
    } else {
        Follow(window, argument);
    }
    return QApplication::exec();
}

}  // namespace
}  // namespace zintra

int main(int count, char** arguments) {
    const QApplication application(count, arguments);
    QApplication::setStyle("Fusion");
    QNetworkProxyFactory::setUseSystemConfiguration(true);  // offices often have a proxy
    try {
        return zintra::RunUtility();
    } catch (const std::exception& error) {
        zintra::MessageWindows().Show(error.what(), "QuorvelZintra Auto Update Utility",
                                      zintra::Icon::Critical, zintra::Buttons::Ok);
        return 1;
    }
}
