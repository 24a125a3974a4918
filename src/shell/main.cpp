// ZinQV: zinqv [plan]

#include <QApplication>
#include <QTimer>
#include <cstdlib>
#include <ctime>

#include "core/plan_document.h"
#include "engine/recalc.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/help_book.h"
#include "shell/main_window.h"
#include "start_computation.h"

namespace zintra {
namespace {

Path WorkFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data != nullptr && *data == '/') return Path(data) / "zinqv";
    const char* home = std::getenv("HOME");
    return Path(home == nullptr ? "." : home) / ".local" / "share" / "zinqv";
}

int RunProgram(MessageWindows& planner) {
    const QStringList arguments = QApplication::arguments();
    const Path besideProgram = QApplication::applicationDirPath().toStdString();
    Files disk(besideProgram / "program", WorkFolder(), planner);
    Station office(disk);
    StartComputation(office);
    PlanDocument document(office);
    Computation results(document.Open());
    CommonDialogs dialogs;
    HelpBook help(disk);
    Workplace work{office, document, results, dialogs, [&](int context) { help.Show(context); }};

    MainWindow window(work, planner);
    window.showMaximized();
    if (document.RecoverNewPlan()) window.PlanChanged();
    if (arguments.size() > 1) window.OpenPlan(arguments[1].toStdString());

    QTimer minute;
    QObject::connect(&minute, &QTimer::timeout, [&] { document.AutoSave(std::time(nullptr)); });
    minute.start(60'000);
    const int result = QApplication::exec();
    document.Close();
    return result;
}

}  // namespace
}  // namespace zintra

int main(int count, char** arguments) {
    QApplication application(count, arguments);
    QApplication::setStyle("Fusion");
    zintra::MessageWindows planner;
    try {
        return zintra::RunProgram(planner);
    } catch (const zintra::RuntimeError& error) {
        planner.Show(error.what(), "Quorvel Zintra Error", zintra::Icon::Critical,
                     zintra::Buttons::Ok);
        return 1;
    }
}
