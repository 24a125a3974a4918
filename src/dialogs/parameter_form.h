// A form of labelled fields, one below the other, each an entry of the plan.
//
// The field with the focus has a bold label and its help line below; F9 explains it at length.
// Enter and the arrow keys lead from field to field, End confirms.
#pragma once

#include <QGridLayout>
#include <QLabel>
#include <optional>
#include <vector>

#include "core/window_layouts.h"
#include "engine/plan_parameters.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/workplace.h"

namespace zintra {

struct ParameterField {
    enum class Kind { Text, Date, Choice };

    std::string Caption;
    std::string ToolTip;
    int Line = 0;
    int EntryIndex = 0;
    Kind Shown = Kind::Text;
    int HelpContext = 0;
    std::vector<std::string> Choices;  // "code--name"
    std::string Needed = {};           // what the planner is told who leaves it empty
};

// Tells what followed from answers that were stored, if that needs a word.
void ShowNotice(Workplace& work, const std::string& notice);

class ParameterPanel : public QWidget {
  public:
    // Fields show the plan's entries.
    ParameterPanel(Workplace& work, std::vector<ParameterField> fields);

    std::string Text(int line, int entryIndex = 0) const;  // as it would be entered
    void SetText(int line, int entryIndex, std::string_view text);
    // What the fields hold, for checks before it is stored; what isn't asked here, from the plan.
    Answers Entered() const;
    void ShowField(int line, int entryIndex, bool shown);
    bool Changed() const;  // by the planner, since the fields were stored
    // Where the planner has to correct something.
    void Focus(int line, int entryIndex);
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

    // True when the key led to another field or showed a help text.
    bool HandleKey(QKeyEvent& key);
    void ShowLongHelp();      // of the field that had the focus last
    int HelpContext() const;  // of the field with the focus

    // What is wrong with an answer, in the planner's words. Asked when he goes on from it.
    std::function<std::string(const ParameterField& field, const std::string& text)> ProblemOf;
    // A mark beside the field; a negative colour takes it away.
    void Mark(int line, int entryIndex, int color);

    std::function<void()> OnEdit = [] {};
    std::function<void()> OnFocus = [] {};  // another field has the focus
    // Enter in the last field; without it the first one follows.
    std::function<void()> OnEnd;
    void Explain(std::string_view text);  // in the help line

  private:
    struct Row {
        ParameterField Field;
        QLabel* Label = nullptr;
        QWidget* Edit = nullptr;
        QLabel* Mark = nullptr;
        std::string ShownText;                 // when the panel was opened or stored last
        std::optional<std::string> Suggested;  // by the program
    };
    Row MakeRow(ParameterField field);
    const Row* Find(int line, int entryIndex) const;
    static std::string TextOf(const Row& row);
    void SetTextOf(Row& row, std::string_view text);
    int Current() const;
    void Move(int step);
    void GoOn();
    bool IsAnswered(int row);
    bool FocusFrom(int row);  // the first field that can be filled; false when there is none
    void ShowAsked();
    void ShowHelpLine();
    RowLabel LabelOf(const Row& row) const;

    Workplace& work_;
    std::vector<Row> rows_;
    QGridLayout* grid_;
    QLabel* helpLine_;
    int asked_ = 1000;  // rows that are shown
    int oneByOne_ = 0;
    int explained_ = 0;  // the field that the help line is about
};

// The panel in a window of its own.
class ParameterForm : public Form {
  public:
    ParameterForm(Workplace& work, std::string_view caption, std::vector<ParameterField> fields);
    ParameterForm(Workplace& work, std::string_view caption, ParameterPanel* panel,
                  std::string_view confirm = "&OK");

  protected:
    bool PreviewKey(QKeyEvent& key) override;
    bool MayClose() override;
    // Before the fields are stored. False keeps the form open.
    virtual bool Check() { return true; }
    virtual void AfterStore() {}

    void Confirm();

    Workplace& work_;
    ParameterPanel* panel_;
    QVBoxLayout* layout_;
};

}  // namespace zintra
