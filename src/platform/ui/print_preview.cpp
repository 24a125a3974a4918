#include "platform/ui/print_preview.h"

#include <QAction>
#include <QPrintPreviewDialog>
#include <QPrinterInfo>

#include "platform/ui/screen.h"
#include "platform/ui/usual_folders.h"

namespace zintra {
namespace {

// Qt's window has buttons that no key reaches.
void GiveKeys(const QPrintPreviewDialog& preview) {
    const std::pair<const char*, QKeySequence> keys[] = {
        {"Print", QKeySequence::Print},
        {"Page setup", QKeySequence("Ctrl+Shift+P")},
        {"Next page", QKeySequence("Ctrl+PgDown")},
        {"Previous page", QKeySequence("Ctrl+PgUp")},
    };
    for (QAction* action : preview.findChildren<QAction*>()) {
        for (const auto& [caption, key] : keys) {
            if (action->text() == QPrintPreviewDialog::tr(caption)) action->setShortcut(key);
        }
    }
}

// Pages for a printer that was taken away meanwhile are dropped without a word.
bool CanReach(const QPrinter& printer) {
    return printer.outputFormat() != QPrinter::NativeFormat ||
           !QPrinterInfo::printerInfo(printer.printerName()).isNull();
}

}  // namespace

bool ShowPrintPreview(std::string_view title, QPrinter& printer, QWidget* owner,
                      const std::function<bool(QPrinter&)>& paint) {
    // A PDF file is offered under it. Qt takes what follows the last point for the ending.
    printer.setDocName(Shown(PlainFileName(title)) + ".pdf");
    QPrintPreviewDialog preview(&printer, owner);
    preview.setWindowTitle("Print " + Shown(title));
    GiveKeys(preview);
    bool painted = true;
    QObject::connect(&preview, &QPrintPreviewDialog::paintRequested,
                     [&](QPrinter* target) { painted = paint(*target) && painted; });
    if (owner != nullptr) {
        // A dialog is too small to show pages in.
        const QWidget* largest = owner->window();
        while (largest->parentWidget() != nullptr) largest = largest->parentWidget()->window();
        preview.resize(largest->size() * 0.9);
    }
    const bool prints = preview.exec() == QDialog::Accepted;
    return painted && (!prints || CanReach(printer));
}

}  // namespace zintra
