/*
 * Builds the splash window, the About box and a viewer for text files. The log of the plan and the
 * readme share that viewer: each passes a path, a title, the end at which reading begins and the
 * message for a file with nothing in it. The splash is a plain widget that its creator shows and
 * destroys, while About and the viewer are modal forms on the stack, gone when their function
 * returns.
 */
#include "shell/information_forms.h"

#include <QApplication>
#include <QDesktopServices>
#include <QLabel>
#include <QUrl>
#include <QVBoxLayout>

#include "core/station/station.h"
#include "core/station/version.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"

namespace zintra {

namespace {

constexpr const char* LegalNotice =
    "Plans rest on the entries and assumptions of their planner.\n"
    "They are no tax or legal advice, and actual results will differ.";

QLabel* MakeLegalNotice() {
    auto* notice = new QLabel(LegalNotice);
    notice->setAlignment(Qt::AlignCenter);
    return notice;
}

// A file that can't be read and an empty one are treated alike: the planner gets whenEmpty as a
// message and no form opens.
void ShowTextFile(Station& station, const Path& file, const char* title,
                  QTextCursor::MoveOperation begin, const char* whenEmpty) {
    const auto content = station.Disk.TryRead(file);
    if (!content || content->empty()) {
        station.Planner().Show(whenEmpty, title, Icon::Information);
        return;
    }
    Form form(title, WindowInFront());
    auto* memo = new Memo(*content);
    memo->setMinimumSize(Twips(9000), Twips(5000));
    memo->moveCursor(begin);
    (new QVBoxLayout(form.Body()))->addWidget(memo);
    // The lambda refers to locals of this function. That holds because the form is modal: nobody
    // can click the button once ShowModal has returned.
    QObject::connect(form.AddButton("Open in &Editor", "Opens the text with the desktop's editor"),
                     &QPushButton::clicked, &form, [&] {
                         const QString name = QString::fromStdString(file.string());
                         if (!QDesktopServices::openUrl(QUrl::fromLocalFile(name))) {
                             station.Planner().Show("There was an error trying to open the editor.",
                                                    title, Icon::Warning);
                         }
                     });
    form.AddAcceptButton("&OK", "Click to exit this screen");
    form.ShowModal();
}

}  // namespace

SplashForm::SplashForm() : QWidget(nullptr, Qt::SplashScreen | Qt::FramelessWindowHint) {
    // The splash appears without taking the keyboard from the window that is active at that
    // moment.
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(40, 30, 40, 30);
    layout->addWidget(MakeHeading("Quorvel Zintra", 2.4), 0, Qt::AlignCenter);
    layout->addWidget(MakeLegalNotice());
    // The size has to be settled before the move, which centres rect() on the free part of the
    // screen.
    adjustSize();
    move(screen()->availableGeometry().center() - rect().center());
}

void ShowAbout() {
    Form form("About Quorvel Zintra", WindowInFront());
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(MakeHeading("Quorvel Zintra", 1.8), 0, Qt::AlignCenter);
    layout->addWidget(new QLabel(Shown("ver. " + ProgramVersion)), 0, Qt::AlignCenter);
    layout->addWidget(new QLabel("Financial and tax plans of a household, year by year"), 0,
                      Qt::AlignCenter);
    layout->addWidget(MakeLegalNotice());
    form.AddAcceptButton("&OK", "Click to close and exit this screen")->setFocus();
    form.ShowModal();
}

void ShowPlanLog(Station& station) {
    ShowTextFile(station, station.Log.FilePath(), "Log Report", QTextCursor::End,
                 "The log of this plan has no entry yet.");
}

void ShowReadme(Station& station) {
    ShowTextFile(station, station.Disk.ProgramDirectory / "Readme for Updates.txt",
                 "Readme for Updates", QTextCursor::Start, "The file can't be found.");
}

}  // namespace zintra
