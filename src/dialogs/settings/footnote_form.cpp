#include "dialogs/settings/footnote_form.h"

#include <QApplication>
#include <QVBoxLayout>

#include "core/station/station.h"
#include "platform/editor_text.h"
#include "platform/error.h"
#include "platform/file_names.h"
#include "platform/text.h"
#include "platform/ui/field_form.h"
#include "platform/ui/fields.h"

namespace zintra {
namespace {

constexpr const char* kTitle = "Quorvel Zintra";

class FootnoteForm : public Form {
  public:
    FootnoteForm(Workplace& work, const std::string& name, const std::string& text)
        : Form(name, WindowInFront()),
          work_(work),
          file_(work.Station.Disk.WorkDirectory / Utf8FromText(name)),
          text_(new Memo(text)),
          stored_(text_->Text()) {
        text_->setReadOnly(false);
        auto* layout = new QVBoxLayout(Body());
        layout->addWidget(MakeLabel(
            "This text is the office's: it prints for all clients whose plans use this file. For a "
            "note to one client, use Report Footnotes under Name for this Plan.",
            text_));
        layout->addWidget(text_);
        connect(AddButton("&OK", "Keep the text"), &QPushButton::clicked, this,
                [this] { Store(); });
        connect(AddButton("&Cancel"), &QPushButton::clicked, this, &QDialog::reject);
    }

  protected:
    bool MayClose() override { return text_->Text() == stored_ || GivesUpChanges(work_, *this); }

  private:
    void Store() {
        if (text_->Text() == stored_) return QDialog::reject();
        try {
            work_.Station.Disk.ReplaceQuietly(file_, text_->Text());
            accept();
        } catch (const RuntimeError& error) {
            work_.Station.Planner().Show(
                std::string("The text can't be saved.") + CrLf + error.what(), kTitle,
                Icon::Warning);
        }
    }

    Workplace& work_;
    const Path file_;
    Memo* text_;
    const std::string stored_;
};

}  // namespace

bool EditFootnotes(Workplace& work, const std::string& entered) {
    Files& disk = work.Station.Disk;
    const std::string name(Trim(entered));
    if (name.empty()) {
        work.Station.Planner().Show("Please enter Footnote file !", kTitle);
        return false;
    }
    const Path path = Utf8FromText(name);
    const std::optional<Path> file = disk.FindFootnotes(path);
    if (!file) {
        // One in another folder may be there all the same: reading it tells what it needs.
        if (IsPlainFileName(path.native())) {
            work.Station.Planner().Show("Footnote file could not be found !", kTitle);
        } else {
            disk.ReadFootnotes(path);
        }
        return false;
    }
    const std::string text = TextFromEditor(disk.TryRead(*file).value_or(""));
    return FootnoteForm(work, name, text).exec() == QDialog::Accepted;
}

}  // namespace zintra
