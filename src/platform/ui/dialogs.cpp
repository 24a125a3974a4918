/*
 * Asks the planner through Qt's message boxes and common dialogs, and turns the program's own
 * terms into Qt's and back: button sets, icons, filter texts, paths and color numbers. A cancelled
 * dialog comes back from Qt as an empty name, an invalid color or a false flag, which becomes an
 * empty optional here. Windows open over the one in front. The help text is a small form of its
 * own that closes on nearly any key.
 */
#include "platform/ui/dialogs.h"

#include <QApplication>
#include <QColorDialog>
#include <QFileDialog>
#include <QFontDialog>
#include <QMessageBox>
#include <algorithm>

#include "platform/file_type.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// The order in names such as NoYes doesn't matter here: it decides the default button in Show.
QMessageBox::StandardButtons ButtonsOf(Buttons buttons) {
    switch (buttons) {
        case Buttons::OkCancel:
        case Buttons::CancelOk:
            return QMessageBox::Ok | QMessageBox::Cancel;
        case Buttons::RetryCancel:
            return QMessageBox::Retry | QMessageBox::Cancel;
        case Buttons::YesNo:
        case Buttons::NoYes:
            return QMessageBox::Yes | QMessageBox::No;
        case Buttons::YesNoCancel:
            return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
        default:
            return QMessageBox::Ok;
    }
}

QMessageBox::Icon PictureOf(Icon icon) {
    switch (icon) {
        case Icon::Information:
            return QMessageBox::Information;
        case Icon::Question:
            return QMessageBox::Question;
        case Icon::Warning:
            return QMessageBox::Warning;
        case Icon::Critical:
            return QMessageBox::Critical;
        default:
            return QMessageBox::NoIcon;
    }
}

// Turns "Report File (*.rpt)|*.rpt|All Files (*.*)|*.*" into "Report File (*.rpt);;All Files (*)".
// The part in brackets is built anew from the pattern, since Qt filters by what stands there. A
// last name without a pattern is left out.
QString FiltersOf(std::string_view filter) {
    const std::vector<std::string> parts = Split(filter, '|');
    QStringList filters;
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
        const std::string name = parts[i].substr(0, parts[i].find(" ("));
        // The window would give a file the ending "*" with "*.*".
        const std::string kinds = parts[i + 1] == "*.*" ? "*" : Replace(parts[i + 1], ";", " ");
        filters << Shown(name + " (" + kinds + ")");
    }
    return filters.join(";;");
}

// ".rpt" of "Report File (*.rpt)"; nothing where a kind has several.
QString EndingOf(const QString& kind) {
    // Takes what follows the last "(*" up to the bracket. "Pictures (*.bmp *.jpg)" leaves ".bmp
    // *.jpg", whose star shows that there are several; "All Files (*)" leaves nothing.
    const QString ending = kind.section("(*", -1).section(')', 0, 0);
    return ending.contains('*') ? QString() : ending;
}

// Qt's dialogs give an empty name when they are cancelled.
std::optional<Path> PathOf(const QString& name) {
    if (name.isEmpty()) return std::nullopt;
    return Path(name.toStdString());
}

QString NameOf(const Path& path) {
    return QString::fromStdString(path.string());
}

// A long step shows the hourglass; it may ask all the same.
class PointerWhileAsking {
  public:
    // Qt stacks these pointers, so the destructor brings back the hourglass that was there before.
    // Each one set has to be restored once, which is why this can't be copied.
    PointerWhileAsking() { QApplication::setOverrideCursor(Qt::ArrowCursor); }
    ~PointerWhileAsking() { QApplication::restoreOverrideCursor(); }
    PointerWhileAsking(const PointerWhileAsking&) = delete;
};

class HelpText : public Form {
  public:
    HelpText(std::string_view caption, std::string_view text) : Form(caption, WindowInFront()) {
        auto* memo = new Memo(text);
        memo->setMinimumSize(memo->fontMetrics().averageCharWidth() * 70,
                             memo->fontMetrics().height() * 14);
        (new QVBoxLayout(Body()))->addWidget(memo);
        AddAcceptButton("&OK", "Click to close this window")->setFocus();
    }

  protected:
    // False leaves the key to the text. Ctrl, Shift and Alt have to pass as well: they arrive as
    // keys of their own, and Ctrl would close the window before the C of Ctrl+C came.
    bool PreviewKey(QKeyEvent& event) override {
        switch (event.key()) {  // a long text is read with these
            case Qt::Key_Up:
            case Qt::Key_Down:
            case Qt::Key_PageUp:
            case Qt::Key_PageDown:
            case Qt::Key_Tab:
            case Qt::Key_Backtab:
            case Qt::Key_Control:
            case Qt::Key_Shift:
            case Qt::Key_Alt:
                return false;
            default:
                break;
        }
        if (event.modifiers() & Qt::ControlModifier) return false;  // copying
        accept();
        return true;
    }
};

}  // namespace

Answer MessageWindows::Show(const std::string& text, const std::string& title, Icon icon,
                            Buttons buttons) {
    QMessageBox box(PictureOf(icon), Shown(title), Shown(Replace(text, CrLf, "\n")),
                    ButtonsOf(buttons), WindowInFront());
    // Without this Qt guesses the format, and a text with something like <b> in it could be shown
    // as markup.
    box.setTextFormat(Qt::PlainText);
    box.setTextInteractionFlags(Qt::TextSelectableByMouse);
    // The other button sets leave the choice of the default button to Qt.
    if (buttons == Buttons::NoYes) box.setDefaultButton(QMessageBox::No);
    if (buttons == Buttons::CancelOk) box.setDefaultButton(QMessageBox::Cancel);
    if (icon == Icon::Warning || icon == Icon::Critical) QApplication::beep();
    // Lives until the box is answered, as the value is returned from within the switch.
    const PointerWhileAsking pointer;
    switch (box.exec()) {
        case QMessageBox::Yes:
            return Answer::Yes;
        case QMessageBox::No:
            return Answer::No;
        case QMessageBox::Retry:
            return Answer::Retry;
        case QMessageBox::Ok:
            return Answer::Ok;
        default:
            return Declined(buttons);  // also when the program ends while it asks
    }
}

void MessageWindows::SetStatusText(int segment, const std::string& text) {
    if (OnStatus) OnStatus(segment, text);
}

void MessageWindows::ShowProgress(double share) {
    if (OnProgress) OnProgress(share);
}

std::optional<Path> CommonDialogs::AskOpenFile(std::string_view title, const Path& folder,
                                               std::string_view filter) {
    QFileDialog window(WindowInFront(), Shown(title), NameOf(folder), FiltersOf(filter));
    window.setFileMode(QFileDialog::ExistingFile);
    // Where each kind of file has its ending, "Smith" is enough.
    const auto complete = [&](const QString& kind) { window.setDefaultSuffix(EndingOf(kind)); };
    const QStringList kinds = window.nameFilters();
    // One kind without a single ending, such as "All Files (*)", turns this off for the whole
    // list. Otherwise the ending is set for the kind shown at first and again whenever the planner
    // picks another.
    if (std::ranges::none_of(kinds, [](auto& kind) { return EndingOf(kind).isEmpty(); })) {
        complete(window.selectedNameFilter());
        QObject::connect(&window, &QFileDialog::filterSelected, complete);
    }
    if (window.exec() != QDialog::Accepted) return std::nullopt;
    return PathOf(window.selectedFiles().value(0));
}

std::optional<Path> CommonDialogs::AskSaveFile(std::string_view title, const Path& folderOrFile,
                                               std::string_view filter) {
    QString kind;
    // The dialog writes the kind that was chosen into the variable kind. It is needed for the
    // ending, which is added after the dialog has closed; a kind without a single ending adds
    // nothing.
    std::optional<Path> file = PathOf(
        QFileDialog::getSaveFileName(WindowInFront(), Shown(title), NameOf(folderOrFile),
                                     FiltersOf(filter), &kind, QFileDialog::DontConfirmOverwrite));
    // "Smith" as a "Report File (*.rpt)" is Smith.rpt.
    if (file && FileType(*file).empty()) *file += EndingOf(kind).toLower().toStdString();
    return file;
}

std::optional<Path> CommonDialogs::AskFolder(std::string_view title, const Path& folder) {
    return PathOf(QFileDialog::getExistingDirectory(WindowInFront(), Shown(title), NameOf(folder)));
}

std::optional<int> CommonDialogs::AskColor(int color) {
    const QColor chosen = QColorDialog::getColor(ColorOf(color), WindowInFront());
    if (!chosen.isValid()) return std::nullopt;
    return NumberOf(chosen);
}

std::optional<FontChoice> CommonDialogs::AskFont(const FontChoice& font) {
    bool chosen = false;
    const QFont answer = QFontDialog::getFont(&chosen, font.Font, WindowInFront());
    if (!chosen) return std::nullopt;
    // Qt's font dialog doesn't ask for a color, so the old one goes back with the new font.
    return FontChoice{answer, font.Color};
}

void ShowHelpText(std::string_view caption, std::string_view text) {
    HelpText(caption, text).ShowModal();
}

}  // namespace zintra
