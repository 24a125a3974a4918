// ZinQV: zinqv [plan]

#include <QSessionManager>
#include <QTimer>
#include <ctime>
#include <filesystem>
#include <optional>

#include "core/plan_document.h"
#include "engine/recalc.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/help_book.h"
#include "platform/ui/usual_folders.h"
#include "shell/application.h"
#include "shell/information_forms.h"
#include "shell/main_window.h"
#include "shell/start.h"
#include "shell/start_forms.h"
#include "shell/sudden_end.h"
#include "start_computation.h"

namespace zintra {
namespace {

int RunProgram(Application& application, MessageWindows& planner) {
    // An optional, so that the splash can be destroyed halfway, as soon as the main window is
    // built.
    std::optional<SplashForm> splash(std::in_place);
    splash->show();
    QApplication::processEvents();  // draws it before the tables are read
    const QStringList arguments = QApplication::arguments();
    std::optional<Path> plan;
    // Without an argument, value(1) is an empty string and plan stays empty. A relative path is
    // resolved here, against the folder that the program was started in.
    if (!arguments.value(1).isEmpty()) plan = std::filesystem::absolute(arguments[1].toStdString());

    const Path folder = QApplication::applicationDirPath().toStdString();
    Files disk(folder / "program", UsualWorkFolder(), planner);
    ShipVisibleFolders(disk);
    Station station(disk);
    // The application now knows a station that is local to this function, so it gets null again
    // before the function returns.
    application.ReportTo(&station);
    StartComputation(station);
    LeaveHiddenFolders(station);
    InitUpdateSettings(station);
    TellRefusedTables(station);
    PlanDocument document(station);
    Computation results(document.Open());
    CommonDialogs dialogs;
    HelpBook help(disk);
    Workplace work{station, document, results, dialogs, [&](int topic) { help.Show(topic); }};

    // Declared after the workplace and all that it refers to, so the window is destroyed before
    // them.
    MainWindow window(work, planner);
    splash.reset();
    if (!plan && !SkipsProductInformation(station)) ShowProductInformation(station);
    window.FillScreen();
    QTimer minute;
    QObject::connect(&minute, &QTimer::timeout, [&] { document.AutoSave(std::time(nullptr)); });
    minute.start(60'000);
    // The desktop ends the session: the planner may keep it going with Cancel. A form that he is
    // filling in asks first.
    QObject::connect(&application, &QGuiApplication::commitDataRequest, &window,
                     [&](QSessionManager& session) {
                         if (!session.allowsInteraction()) return;
                         QApplication::closeAllWindows();
                         // The window is still visible only if its closeEvent refused, and then
                         // the session is asked to go on.
                         if (window.isVisible()) session.cancel();
                     });
    const SuddenEnd end([&] { document.KeepChanges(); });
    // A timer of zero fires once exec() runs, so the first plan is opened with the event loop
    // already at work.
    QTimer::singleShot(0, &window, [&] { ShowFirstPlan(window, work, plan); });
    const int result = QApplication::exec();
    document.Close();
    application.ReportTo(nullptr);
    return result;
}

}  // namespace
}  // namespace zintra

int main(int count, char** arguments) {
    zintra::Application application(count, arguments);
    QApplication::setStyle("Fusion");
    // Made outside the try block, so that it still exists when the catch has to tell why the start
    // failed.
    zintra::MessageWindows planner;
    try {
        return zintra::RunProgram(application, planner);
    } catch (const std::exception& error) {
        planner.Show(std::string("Quorvel Zintra can't start.") + zintra::CrLf + error.what(),
                     "Quorvel Zintra Error", zintra::Icon::Critical, zintra::Buttons::Ok);
        return 1;
    }
}
