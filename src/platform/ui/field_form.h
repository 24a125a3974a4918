// Fields that are described, not built: rows of labels and edits, one below the other, on one page
// or behind tabs. A source says what they show, takes what the planner changed, and explains them.
//
// The field with the focus has a bold label and its help line below; F9 explains it at length.
// Enter and the arrow keys lead from field to field, End confirms.
#pragma once

#include <QGridLayout>
#include <QLabel>
#include <QVBoxLayout>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/ui/form.h"
#include "platform/ui/workplace.h"

class QTabWidget;

namespace zintra {

// What is typed or chosen in, whatever kind of field it is.
struct FieldEditor {
    QWidget* Edit = nullptr;
    std::function<std::string()> Text;
    std::function<void(std::string_view)> SetText;
};

struct FieldSpec {
    enum class Kind {
        Text,
        Number,   // as text: it may be left empty
        Stepped,  // always a number, with arrows that change it by a step
        Date,
        Choice,   // from a list
        Options,  // the same with all choices in sight
        Check,    // "1" or "0"
        Color,    // a number
        Folder,   // its path, in UTF-8; with a button to look for it
        Own,      // what MakeOwn makes
    };

    std::string Caption;
    std::string ToolTip;
    int Number = 0;  // by these two its source knows it, such as a line of the plan and an item
    int Index = 0;
    Kind Shown = Kind::Text;
    int HelpContext = 0;
    // "code--name", or names alone: then the text of a choice is its place, from 0.
    std::vector<std::string> Choices = {};
    std::string Needed = {};  // what the planner is told who leaves it empty
    double Lowest = 0;        // of a number
    double Highest = 0;
    int Decimals = 0;
    // Of a button beside the field, such as "Browse".
    std::string ButtonCaption = {};
    std::function<void()> OnButton = {};
    std::string Heading = {};  // above the field, for the group that it begins
    std::string Note = {};     // in sight beside the field
    bool EndsEntry = false;    // Enter goes on from here as from the last field
    double Step = 1;
    // `onEdit` is to be called whenever the planner changed something.
    std::function<FieldEditor(std::function<void()> onEdit)> MakeOwn = {};
};

struct FieldEntry {
    int Number = 0;
    int Index = 0;
    std::string Text;
};

struct FieldHelp {
    std::string Line;   // below the fields
    std::string Title;  // of the window that F9 opens
    std::string Text;
};

class FieldSource {
  public:
    virtual ~FieldSource() = default;

    virtual std::string Read(const FieldSpec& field) const = 0;

    struct Refusal {
        int Number = 0;
        int Index = 0;
        std::string Problem;
    };
    // Takes all that the planner changed. When one entry is refused nothing is stored.
    virtual std::optional<Refusal> Store(const std::vector<FieldEntry>& changes) = 0;

    // `text` is what the field holds.
    virtual FieldHelp Explain(const FieldSpec& field, const std::string& text) const = 0;
};

class FieldPanel : public QWidget {
  public:
    FieldPanel(Workplace& work, std::shared_ptr<FieldSource> source, std::vector<FieldSpec> fields);

    bool Has(int number, int index = 0) const { return Find(number, index) != nullptr; }
    std::string Text(int number, int index = 0) const;
    void SetText(int number, int index, std::string_view text);  // a suggestion of the program
    bool HoldsSuggestion(int number, int index) const;           // which the planner has left
    void ShowField(int number, int index, bool shown);
    bool Changed() const;  // by the planner, since the fields were stored
    // Where the planner has to correct something.
    void Focus(int number, int index);
    void FocusFirst();

    // The first questions appear one after the other, each when the one before was answered.
    void AskOneByOne(int questions);
    // Goes on to the next question that wasn't asked yet, or stays, after a message, where an
    // answer is needed. False when all were asked.
    bool AskNext();
    // False, after a message, when an answer is missing or wrong; it then has the focus.
    bool CheckAnswers();
    int Asked() const;  // number of the question with the focus, from 1
    int Count() const { return static_cast<int>(rows_.size()); }

    // False, after a message, when an entry was refused; nothing is stored then.
    bool Store();
    // The steps of this, for a form that stores several panels at once.
    std::optional<FieldSource::Refusal> FindImpossible() const;  // numbers outside their limits
    std::vector<FieldEntry> Changes() const;
    std::vector<FieldEntry> Entries() const;  // of all fields, changed or not
    void TakeAsStored();
    void ReadAgain();  // what the source says now

    // True when the key led to another field or showed a help text.
    bool HandleKey(QKeyEvent& key);
    void ShowLongHelp();      // of the field that had the focus last
    int HelpContext() const;  // of the field with the focus

    // What is wrong with an answer, in the planner's words. Asked when he goes on from it.
    std::function<std::string(const FieldSpec& field, const std::string& text)> ProblemOf;
    // A mark beside the field; a negative colour takes it away.
    void Mark(int number, int index, int color);

    std::function<void()> OnEdit = [] {};
    // The planner has chosen from a list, be it what stood there.
    std::function<void(int number, int index)> OnChoose = [](int, int) {};
    std::function<void()> OnFocus = [] {};  // another field has the focus
    // Enter in the last field; without it the first one follows.
    std::function<void()> OnEnd;
    void Explain(std::string_view text);  // in the help line

  private:
    using Editor = FieldEditor;
    struct Row {
        FieldSpec Spec;
        QLabel* Label = nullptr;
        Editor Content;
        QLabel* Mark = nullptr;
        std::string ShownText;                 // when the panel was opened or stored last
        std::optional<std::string> Suggested;  // by the program
    };
    void AddRow(FieldSpec field);
    Editor MakeEditor(FieldSpec& field);
    Editor MakeText(const FieldSpec& field);
    Editor MakeStepped(const FieldSpec& field);
    Editor MakeDate();
    Editor MakeChoice(const FieldSpec& field);
    Editor MakeOptions(const FieldSpec& field);
    Editor MakeCheck();
    Editor MakeColor();
    Editor MakeFolder(FieldSpec& field);
    const Row* Find(int number, int index) const;
    int Current() const;
    void Move(int step);
    void MoveDown();
    void GoOn();
    bool IsAnswered(int row);
    bool FocusFrom(int row);  // the first field that can be filled; false when there is none
    void ShowAsked();
    void ShowHelpLine();
    FieldHelp HelpOf(const Row& row) const;

    Workplace& work_;
    std::shared_ptr<FieldSource> source_;
    std::vector<Row> rows_;
    QGridLayout* grid_;
    QLabel* helpLine_;
    int asked_ = 1000;  // rows that are shown
    int oneByOne_ = 0;
    int explained_ = 0;  // the field that the help line is about
    QObject open_;       // the focus also moves while a window is taken down
};

// Asks the planner who leaves a window with changes.
bool GivesUpChanges(Workplace& work, const QWidget& window);

// Panels in a window of their own, with OK and Cancel.
class FieldForm : public Form {
  public:
    // `source` takes what the planner changed on all pages.
    FieldForm(Workplace& work, std::string_view caption, std::shared_ptr<FieldSource> source,
              std::string_view confirm = "&OK");

  protected:
    // A page without a caption is the only one; others stand behind tabs. Controls besides the
    // fields go into the layout that comes back; `fields` may be nullptr.
    QVBoxLayout* AddPage(std::string_view caption, FieldPanel* fields);
    // A view beside all pages, such as of what the fields change; or above them.
    void AddBeside(QWidget* view);
    void AddAbove(QWidget* view);
    int ShownPage() const;              // from 0
    void ShowPage(int page);            // with the focus in its first field
    void Focus(int number, int index);  // on any page
    virtual void ShowLongHelp();        // F9
    // False, after a message, when there is something to correct; it then has the focus.
    bool Accept(const std::optional<FieldSource::Refusal>& refusal);

    bool PreviewKey(QKeyEvent& key) override;
    bool MayClose() override;
    // Before the fields are stored. False keeps the form open.
    virtual bool Check() { return true; }
    virtual void AfterStore() {}
    // In what stands beside the fields.
    virtual bool HasOtherChanges() const { return false; }
    void Confirm();

    Workplace& work_;
    Button* const HelpButton;
    Button* const ConfirmButton;
    Button* const CancelButton;

  private:
    bool TurnsPage(const QKeyEvent& key);
    FieldPanel* ShownPanel() const;  // may be nullptr
    std::vector<FieldPanel*> Panels() const;

    std::shared_ptr<FieldSource> source_;
    std::vector<FieldPanel*> pages_;
    QHBoxLayout* across_;
    QVBoxLayout* column_;
    QTabWidget* tabs_ = nullptr;
};

}  // namespace zintra
