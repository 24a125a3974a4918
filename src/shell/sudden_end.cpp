#include "shell/sudden_end.h"

#include <fcntl.h>
#include <unistd.h>

#include <QApplication>
#include <QSocketNotifier>
#include <csignal>
#include <cstdlib>
#include <utility>

namespace zintra {
namespace {

std::function<void()> keepWork;
QtMessageHandler showMessage = nullptr;

void KeepOnce() {
    if (const auto keep = std::exchange(keepWork, nullptr)) keep();
}

// A session that ends without asking, a kill or a closed terminal reach the program as a signal. It
// wakes the event loop through a pipe, since a signal handler itself may do next to nothing.
int signalPipe[2];

void EndOnSignals() {
    if (pipe2(signalPipe, O_CLOEXEC | O_NONBLOCK) != 0) return;
    auto* arrived = new QSocketNotifier(signalPipe[0], QSocketNotifier::Read, qApp);
    QObject::connect(arrived, &QSocketNotifier::activated, [] {
        KeepOnce();
        QApplication::exit(1);
    });
    struct sigaction action {};
    action.sa_handler = [](int) {
        [[maybe_unused]] const auto written = write(signalPipe[1], "", 1);
    };
    for (const int signal : {SIGTERM, SIGHUP, SIGINT}) sigaction(signal, &action, nullptr);
}

// Without its display Qt ends the program itself: on X with exit(), on Wayland with nothing but a
// warning before.
void OnMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    showMessage(type, context, text);
    if (type == QtWarningMsg && text.startsWith("The Wayland connection ")) KeepOnce();
}

}  // namespace

SuddenEnd::SuddenEnd(std::function<void()> keep) {
    keepWork = std::move(keep);
    [[maybe_unused]] static const bool once = [] {
        EndOnSignals();
        return std::atexit(KeepOnce) == 0;
    }();
    showMessage = qInstallMessageHandler(OnMessage);
}

SuddenEnd::~SuddenEnd() {
    qInstallMessageHandler(showMessage);
    keepWork = nullptr;
}

}  // namespace zintra
