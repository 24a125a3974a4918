/*
 * Builds entry screens from descriptions of fields. A panel makes a row for each field, whose
 * editor is a widget with one function to read its text and one to set it, so the rest of the code
 * handles plain texts whatever the kind. The source fills the rows, explains them and takes the
 * changes, or refuses them with the field to correct. What a row showed when last read or stored
 * is kept beside it to find the changes. A form puts panels on pages, checks them all and stores
 * their changes in one go.
 */
#include "platform/ui/field_form.h"

#include <QApplication>
#include <QButtonGroup>
#include <QCheckBox>
#include <QDoubleValidator>
#include <QRadioButton>
#include <QTabWidget>
#include <algorithm>

#include "core/station/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/events.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr std::string_view kCodeEnd = "--";

// As the planner enters it: mm/dd/yyyy, mm/yyyy or yyyy.
std::string EntryOfDate(const CalendarDate& date) {
    if (date.Year == 0) return "";
    // Built from the back, and a day or month of 0 is left out: 2024 becomes "5/2024" and then
    // "3/5/2024" for March 5, or "3/2024" without a day.
    std::string text = std::to_string(date.Year);
    if (date.Day > 0) text = std::to_string(date.Day) + "/" + text;
    if (date.Month > 0) text = std::to_string(date.Month) + "/" + text;
    return text;
}

// Without the zeros in front, a code means the same: 021 and 21.
std::string_view PlainCode(std::string_view code) {
    while (code.size() > 1 && code.front() == '0') code.remove_prefix(1);
    // The last character stays in any case, so 000 becomes 0 and not an empty text.
    return code;
}

// The first choice decides for the whole list, so a choice without "--" that is added at the end
// later doesn't change the answer.
bool HasCodes(const std::vector<std::string>& choices) {
    return !choices.empty() && choices.front().find(kCodeEnd) != std::string::npos;
}

// With codes, "021 -- North" gives "021", and a choice without "--" gives its whole text. Without
// codes the text is the place counted from 0, so the third choice gives "2". Nothing chosen, a
// place of -1, gives an empty text.
std::string TextOfChoice(const std::vector<std::string>& choices, int place) {
    if (place < 0) return "";
    const std::string& choice = choices[static_cast<std::size_t>(place)];
    return HasCodes(choices) ? std::string(Trim(choice.substr(0, choice.find(kCodeEnd))))
                             : std::to_string(place);
}

// The reverse of TextOfChoice: "21" finds the choice "021 -- North", and in a list without codes
// "2" finds the third choice. Of several that match, the first one counts; -1 means none.
int PlaceOfChoice(const std::vector<std::string>& choices, std::string_view text) {
    for (int place = 0; place < static_cast<int>(choices.size()); ++place) {
        const std::string code = TextOfChoice(choices, place);
        if (SameText(PlainCode(code), PlainCode(Trim(text)))) return place;
    }
    return -1;
}

// The focus may lie on a part of the editor: options are buttons inside a box, and the box is the
// editor.
bool HoldsFocus(const QWidget* edit) {
    const QWidget* focus = QApplication::focusWidget();
    return focus != nullptr && (focus == edit || edit->isAncestorOf(focus));
}

void GiveFocus(QWidget* edit) {
    // Of options the one that is chosen.
    for (auto* option : edit->findChildren<QRadioButton*>()) {
        if (option->isChecked()) edit = option;
    }
    edit->setFocus(Qt::TabFocusReason);
}

void SelectText(QWidget* edit) {
    // Editors that aren't line edits stay as they are.
    if (auto* field = qobject_cast<QLineEdit*>(edit)) field->selectAll();
}

// Empty when the field's text can be taken.
std::string ProblemOfNumber(const FieldSpec& field, const std::string& text) {
    // An empty number is no problem here. Whether a field needs an answer is up to IsAnswered or
    // the source.
    if (field.Shown != FieldSpec::Kind::Number || Trim(text).empty()) return "";
    const double value = LeadingNumber(text);
    const bool isNumber = text.find_first_of("0123456789") != std::string::npos;  // not "-" alone
    if (isNumber && value >= field.Lowest && value <= field.Highest) return "";
    return field.Caption + ": please enter a number from " + DecimalText(field.Lowest) + " to " +
           DecimalText(field.Highest) + ".";
}

// Tells the planner what he has to correct, if there is anything.
template <typename Focus>
bool Accepts(Workplace& work, const std::optional<FieldSource::Refusal>& refusal, Focus focus) {
    if (!refusal) return true;
    // The focus moves after the message has been closed, so that the planner ends up in the field
    // he has to correct.
    work.Station.Planner().Show(refusal->Problem, "Input Error", Icon::Warning);
    focus(refusal->Number, refusal->Index);
    return false;
}

}  // namespace

// --- The panel ----------------------------------------------------------------------------------

FieldPanel::FieldPanel(Workplace& work, std::shared_ptr<FieldSource> source,
                       std::vector<FieldSpec> fields)
    : work_(work),
      source_(std::move(source)),
      grid_(new QGridLayout(this)),
      helpLine_(MakeLabel(std::string(60, ' '))) {
    // The grid has four columns: caption, editor, mark, and a button or note. Spare width goes to
    // the editors.
    grid_->setContentsMargins(0, 0, 0, 0);
    grid_->setColumnStretch(1, 1);
    for (FieldSpec& field : fields) AddRow(std::move(field));
    const int end = grid_->rowCount();
    // An empty row below the fields takes the spare height and keeps them together at the top; the
    // help line goes into the row after it.
    grid_->setRowStretch(end, 1);
    const bool explains =
        std::ranges::any_of(rows_, [this](const Row& row) { return !HelpOf(row).Line.empty(); });
    if (explains) {
        helpLine_->setFrameShape(QFrame::StyledPanel);
        helpLine_->setMargin(6);
        helpLine_->setMinimumWidth(fontMetrics().averageCharWidth() * 90);
        // At least three lines, plus 12 for the margin of 6 above and below.
        int height = fontMetrics().lineSpacing() * 3 + 12;
        for (const Row& row : rows_) {  // the window keeps its size for the longest one
            helpLine_->setText(Shown(HelpOf(row).Line));
            height = std::max(height, helpLine_->heightForWidth(helpLine_->minimumWidth()));
        }
        helpLine_->clear();
        helpLine_->setMinimumHeight(height);
        grid_->addWidget(helpLine_, end + 1, 0, 1, 4);
    } else {
        // It isn't in the layout, so it needs a parent to be deleted with the panel. Explain can
        // still write to it.
        helpLine_->setParent(this);
        helpLine_->hide();
    }
    // Tied to open_ and not to the panel: a connection of the panel itself would last until
    // QObject's destructor, when the rows are already gone and the focus may still move.
    WhenFocusMoves(&open_, [this](QWidget*, QWidget*) { ShowHelpLine(); });
}

void FieldPanel::AddRow(FieldSpec field) {
    Row row;
    row.Spec = std::move(field);
    row.Label = MakeLabel(row.Spec.Caption);
    // The caption turns bold in ShowHelpLine. Its width is reserved for that now, or the columns
    // would shift with the focus.
    QFont bold = row.Label->font();  // while the field has the focus
    bold.setBold(true);
    row.Label->setMinimumWidth(QFontMetrics(bold).horizontalAdvance(row.Label->text()) + 4);
    // Has to come before the button is added below, since a folder field writes its "&Browse"
    // button into the Spec here.
    row.Content = MakeEditor(row.Spec);
    QWidget* edit = row.Content.Edit;
    row.Label->setBuddy(edit);
    edit->setToolTip(Shown(row.Spec.ToolTip));
    edit->setAccessibleName(Shown(row.Spec.Caption));
    // The editor may reshape what it is given, a date for instance, so ShownText is read back from
    // it. Compared with the source's own text, an untouched field could look changed. An OnEdit
    // that this sets off comes before the row is in rows_.
    row.Content.SetText(source_->Read(row.Spec));
    row.ShownText = row.Content.Text();

    int line = grid_->rowCount();
    if (!row.Spec.Heading.empty()) {
        grid_->addWidget(MakeHeading(row.Spec.Heading, 1), line++, 0, 1, 4);
    }
    grid_->addWidget(row.Label, line, 0);
    const bool narrow = row.Spec.Shown == FieldSpec::Kind::Stepped;
    grid_->addWidget(edit, line, 1, narrow ? Qt::AlignLeft : Qt::Alignment());
    row.Mark = new QLabel(QString(QChar(0x2716)));
    row.Mark->hide();
    grid_->addWidget(row.Mark, line, 2);
    if (row.Spec.OnButton) {
        auto* button = new Button(row.Spec.ButtonCaption, "");
        connect(button, &QPushButton::clicked, this, row.Spec.OnButton);
        grid_->addWidget(button, line, 3);
    }
    if (!row.Spec.Note.empty()) grid_->addWidget(MakeLabel(row.Spec.Note), line, 3);
    // The editors made in this file hold on to their widgets and not to the row, so the row may
    // move here and when the vector grows.
    rows_.push_back(std::move(row));
}

// --- Kinds of fields ----------------------------------------------------------------------------

FieldPanel::Editor FieldPanel::MakeEditor(FieldSpec& field) {
    // Text and Number share MakeText through the default. An editor of the field's own gets a
    // function to call when it is edited, as the others call OnEdit.
    switch (field.Shown) {
        case FieldSpec::Kind::Date:
            return MakeDate();
        case FieldSpec::Kind::Choice:
            return MakeChoice(field);
        case FieldSpec::Kind::Options:
            return MakeOptions(field);
        case FieldSpec::Kind::Check:
            return MakeCheck();
        case FieldSpec::Kind::Color:
            return MakeColor();
        case FieldSpec::Kind::Folder:
            return MakeFolder(field);
        case FieldSpec::Kind::Stepped:
            return MakeStepped(field);
        case FieldSpec::Kind::Own:
            return field.MakeOwn([this] { OnEdit(); });
        default:
            return MakeText(field);
    }
}

FieldPanel::Editor FieldPanel::MakeText(const FieldSpec& field) {
    auto* text = new TextField;
    if (field.Shown == FieldSpec::Kind::Number) {
        // The validator keeps letters out, but has to let unfinished entries pass: for 10 to 50, a
        // 5 must be allowed as the start of 50. ProblemOfNumber therefore checks the range again
        // before anything is stored.
        auto* numbers = new QDoubleValidator(field.Lowest, field.Highest, field.Decimals, text);
        numbers->setNotation(QDoubleValidator::StandardNotation);
        // Numbers are typed with a point whatever the system's language is, and without separators
        // as in 1,000.
        QLocale plain = QLocale::c();
        plain.setNumberOptions(QLocale::RejectGroupSeparator);
        numbers->setLocale(plain);
        text->setValidator(numbers);
    }
    connect(text, &QLineEdit::textChanged, this, [this] { OnEdit(); });
    return {text, [text] { return text->Text(); },
            [text](std::string_view content) { text->SetText(content); }};
}

FieldPanel::Editor FieldPanel::MakeStepped(const FieldSpec& field) {
    auto* number = new DecimalField(field.Lowest, field.Highest, field.Decimals, field.Step);
    connect(number, &QDoubleSpinBox::valueChanged, this, [this] { OnEdit(); });
    // The spin box pulls a value into its range: with 0 to 100, a text of 250 shows as 100.
    return {number, [number] { return DecimalText(number->value()); },
            [number](std::string_view text) { number->setValue(LeadingNumber(text)); }};
}

FieldPanel::Editor FieldPanel::MakeDate() {
    auto* field = new DateField;
    connect(field, &QLineEdit::textChanged, this, [this] { OnEdit(); });
    // A date that can be read has one spelling here, so typing the same date in another way is no
    // change. An entry that can't be read goes on as it was typed, for the source to judge.
    const auto text = [field] {
        CalendarDate date;
        return field->Read(date) ? EntryOfDate(date) : field->Text();
    };
    // The text is set first because Read takes the date from the field; a date that it understands
    // is then shown in the field's own form.
    return {field, text, [field](std::string_view content) {
                field->SetText(content);
                CalendarDate date;
                if (field->Read(date)) field->SetDate(date);
            }};
}

FieldPanel::Editor FieldPanel::MakeChoice(const FieldSpec& field) {
    auto* list = new ChoiceList(field.Choices);
    connect(list, &QComboBox::currentIndexChanged, this, [this] { OnEdit(); });
    // Unlike currentIndexChanged, activated comes from the planner's choice alone and not from
    // SetText, so OnChoose isn't called while the fields are being filled.
    connect(list, &QComboBox::activated, this,
            [this, number = field.Number, index = field.Index] { OnChoose(number, index); });
    // Shared, since what the planner has entered elsewhere joins the choices: it can stay.
    const auto choices = std::make_shared<std::vector<std::string>>(field.Choices);
    return {
        list, [list, choices] { return TextOfChoice(*choices, list->currentIndex()); },
        [list, choices](std::string_view text) {
            // An unknown code joins both the list and the choices at the end, so that their places
            // go on matching: after two choices, "77" gets place 2 in both. It is found there the
            // next time and not added again. In a list without codes an unknown text leaves
            // nothing chosen.
            if (HasCodes(*choices) && PlaceOfChoice(*choices, text) < 0 && !Trim(text).empty()) {
                choices->emplace_back(text);
                list->addItem(Shown(text));
            }
            list->setCurrentIndex(PlaceOfChoice(*choices, text));
        }};
}

FieldPanel::Editor FieldPanel::MakeOptions(const FieldSpec& field) {
    auto* box = new QWidget;
    auto* layout = new QVBoxLayout(box);
    layout->setContentsMargins(0, 0, 0, 0);
    auto* group = new QButtonGroup(box);
    for (const std::string& choice : field.Choices) {
        auto* option = new QRadioButton(Shown(choice));
        // The id is the number of buttons added before, thus 0, 1, 2: the place of the choice,
        // which is also the field's text.
        group->addButton(option, static_cast<int>(group->buttons().size()));
        layout->addWidget(option);
    }
    connect(group, &QButtonGroup::idToggled, this, [this] { OnEdit(); });
    // While no option is chosen the text is "-1". Setting a number without an option leaves the
    // choice as it is.
    return {box, [group] { return std::to_string(group->checkedId()); },
            [group](std::string_view text) {
                auto* chosen = group->button(LeadingWhole(text));
                if (chosen != nullptr) chosen->setChecked(true);
            }};
}

FieldPanel::Editor FieldPanel::MakeCheck() {
    auto* box = new QCheckBox;
    connect(box, &QCheckBox::toggled, this, [this] { OnEdit(); });
    // Any text but "1" clears the box, an empty one too. It then reads as "0", which is what
    // ShownText holds, so this is no change.
    return {box, [box] { return std::string(box->isChecked() ? "1" : "0"); },
            [box](std::string_view text) { box->setChecked(text == "1"); }};
}

FieldPanel::Editor FieldPanel::MakeColor() {
    auto* sample = new QPushButton;
    // A dialog would otherwise make this its default button while it has the focus.
    sample->setAutoDefault(false);
    // Shared by the functions below, which outlive this call. The button itself shows the color
    // but can't tell its number.
    const auto color = std::make_shared<int>(0);
    const auto show = [this, sample, color](int chosen) {
        *color = chosen;
        QPixmap ground(Twips(900), Twips(200));
        ground.fill(ColorOf(chosen));
        sample->setIcon(ground);
        sample->setIconSize(ground.size());
        OnEdit();
    };
    connect(sample, &QPushButton::clicked, this, [this, show, color] {
        if (const std::optional<int> chosen = work_.Dialogs.AskColor(*color)) show(*chosen);
    });
    return {sample, [color] { return std::to_string(*color); },
            [show](std::string_view text) { show(LeadingWhole(text)); }};
}

// Folders can have characters that the program's texts lack.
FieldPanel::Editor FieldPanel::MakeFolder(FieldSpec& field) {
    auto* path = new QLineEdit;
    path->setMinimumWidth(fontMetrics().averageCharWidth() * 40);
    connect(path, &QLineEdit::textChanged, this, [this] { OnEdit(); });
    // Written into the field's Spec, from which AddRow makes the button; hence the reference that
    // isn't const.
    field.ButtonCaption = "&Browse";
    field.OnButton = [this, path, caption = field.Caption] {
        const auto folder = work_.Dialogs.AskFolder(caption, path->text().toStdString());
        if (folder) path->setText(QString::fromStdString(folder->string()));
    };
    return {path, [path] { return path->text().trimmed().toStdString(); },
            [path](std::string_view text) { path->setText(QString::fromUtf8(text)); }};
}

// --- Texts --------------------------------------------------------------------------------------

const FieldPanel::Row* FieldPanel::Find(int number, int index) const {
    for (const Row& row : rows_) {
        if (row.Spec.Number == number && row.Spec.Index == index) return &row;
    }
    return nullptr;
}

// An unknown field gives the same empty text as a blank one.
std::string FieldPanel::Text(int number, int index) const {
    const Row* row = Find(number, index);
    return row == nullptr ? "" : row->Content.Text();
}

// Sets a text as a suggestion. Changed doesn't count it, so the planner isn't asked about it on
// closing, but Changes does deliver it if it differs from what was shown.
void FieldPanel::SetText(int number, int index, std::string_view text) {
    for (Row& row : rows_) {
        if (row.Spec.Number != number || row.Spec.Index != index) continue;
        row.Content.SetText(text);
        row.Suggested = row.Content.Text();
        if (HoldsFocus(row.Content.Edit)) SelectText(row.Content.Edit);  // to be typed over
    }
}

bool FieldPanel::HoldsSuggestion(int number, int index) const {
    const Row* row = Find(number, index);
    return row != nullptr && row->Suggested == row->Content.Text();
}

// The field stays in sight but is greyed. While it is disabled, the focus passes it by, and
// FindImpossible and IsAnswered let it through; Changes still includes it.
void FieldPanel::ShowField(int number, int index, bool shown) {
    if (const Row* row = Find(number, index)) {
        row->Label->setEnabled(shown);
        row->Content.Edit->setEnabled(shown);
    }
}

bool FieldPanel::Changed() const {
    return std::ranges::any_of(rows_, [](const Row& row) {
        const std::string text = row.Content.Text();
        return text != row.ShownText && text != row.Suggested;
    });
}

// Leaves out numbers that are out of range. Once FindImpossible has found nothing, those can only
// be in disabled fields.
std::vector<FieldEntry> FieldPanel::Changes() const {
    std::vector<FieldEntry> changes;
    for (const Row& row : rows_) {
        const std::string text = row.Content.Text();
        if (text == row.ShownText || !ProblemOfNumber(row.Spec, text).empty()) continue;
        changes.push_back({row.Spec.Number, row.Spec.Index, text});
    }
    return changes;
}

std::vector<FieldEntry> FieldPanel::Entries() const {
    std::vector<FieldEntry> entries;
    for (const Row& row : rows_) {
        entries.push_back({row.Spec.Number, row.Spec.Index, row.Content.Text()});
    }
    return entries;
}

// Reports the first one from the top, so the planner gets one message at a time.
std::optional<FieldSource::Refusal> FieldPanel::FindImpossible() const {
    for (const Row& row : rows_) {
        const std::string problem = ProblemOfNumber(row.Spec, row.Content.Text());
        // Where nobody can correct it, it isn't asked for and isn't taken.
        if (!problem.empty() && row.Content.Edit->isEnabled())
            return {{row.Spec.Number, row.Spec.Index, problem}};
    }
    return std::nullopt;
}

// From here on Changed and Changes compare with the present texts.
void FieldPanel::TakeAsStored() {
    for (Row& row : rows_) row.ShownText = row.Content.Text();
}

// Replaces what has been entered with the source's texts, without asking.
void FieldPanel::ReadAgain() {
    for (Row& row : rows_) row.Content.SetText(source_->Read(row.Spec));
    TakeAsStored();
}

bool FieldPanel::Store() {
    const auto focus = [this](int number, int index) { Focus(number, index); };
    // The source isn't called while a number is impossible. After a refusal ShownText stays as it
    // was, so the entries still count as changes and the next attempt delivers them again.
    if (!Accepts(work_, FindImpossible(), focus) ||
        !Accepts(work_, source_->Store(Changes()), focus)) {
        return false;
    }
    TakeAsStored();
    return true;
}

// --- The focus ----------------------------------------------------------------------------------

void FieldPanel::Focus(int number, int index) {
    if (const Row* row = Find(number, index)) GiveFocus(row->Content.Edit);
}

void FieldPanel::FocusFirst() {
    // Needs at least one row.
    GiveFocus(rows_.front().Content.Edit);
}

// Shows the first question, and AskNext uncovers the others. asked_ is the number of rows in
// sight, counted from the top.
void FieldPanel::AskOneByOne(int questions) {
    oneByOne_ = questions;
    asked_ = 1;
    for (const Row& row : rows_) {  // the window is large enough for all from the start
        for (QWidget* part : {static_cast<QWidget*>(row.Label), row.Content.Edit,
                              static_cast<QWidget*>(row.Mark)}) {
            QSizePolicy policy = part->sizePolicy();
            policy.setRetainSizeWhenHidden(true);
            part->setSizePolicy(policy);
        }
    }
    ShowAsked();
}

// True means that there is nothing left to do for now: either the next question has the focus, or
// the last answer was refused and its field has it. False means that no question is left.
bool FieldPanel::AskNext() {
    if (asked_ >= Count()) return false;
    if (!IsAnswered(asked_ - 1)) return true;
    while (asked_ < Count()) {
        const int next = asked_;
        // With 3 questions one by one and 8 rows, the rows in sight go from 1 to 2 to 3 and then
        // straight to 8. If all the new rows are disabled, the loop goes on to the next ones.
        asked_ = asked_ < oneByOne_ ? asked_ + 1 : Count();
        ShowAsked();
        if (FocusFrom(next)) return true;
    }
    return false;
}

// Tells the planner what is wrong and puts him back into the field. An empty answer is refused if
// the Spec has a text in Needed; otherwise ProblemOf, if it is set, judges the answer, even an
// empty one. A disabled question counts as answered.
bool FieldPanel::IsAnswered(int row) {
    const Row& question = rows_[static_cast<std::size_t>(row)];
    if (!question.Content.Edit->isEnabled()) return true;
    const std::string text = question.Content.Text();
    std::string problem = Trim(text).empty() ? question.Spec.Needed : std::string();
    if (problem.empty() && ProblemOf) problem = ProblemOf(question.Spec, text);
    if (problem.empty()) return true;
    work_.Station.Planner().Show(problem, "Quorvel Zintra", Icon::Information);
    GiveFocus(question.Content.Edit);
    SelectText(question.Content.Edit);
    return false;
}

bool FieldPanel::CheckAnswers() {
    for (int row = 0; row < Count(); ++row) {
        // Stops at the first one, for which IsAnswered has already shown its message.
        if (!IsAnswered(row)) return false;
    }
    return true;
}

// A negative color hides the mark. It is raised to 0 for ColorOf, which would otherwise be given a
// number that is no color.
void FieldPanel::Mark(int number, int index, int color) {
    const Row* row = Find(number, index);
    if (row == nullptr) return;
    QPalette colors = row->Mark->palette();
    colors.setColor(QPalette::WindowText,
                    ReadableOn(colors.color(QPalette::Window), ColorOf(std::max(color, 0))));
    row->Mark->setPalette(colors);
    row->Mark->setVisible(color >= 0);
}

// Looks from this row downwards for an enabled one, not beyond those in sight and without starting
// again at the top.
bool FieldPanel::FocusFrom(int row) {
    for (; row < std::min(asked_, Count()); ++row) {
        QWidget* edit = rows_[static_cast<std::size_t>(row)].Content.Edit;
        if (!edit->isEnabled()) continue;
        GiveFocus(edit);
        return true;
    }
    return false;
}

// What Enter does: checks the answer, then goes to the next enabled row in sight, then to a
// question still to be asked. After the last one, or after a field with EndsEntry, it calls OnEnd
// or, without it, moves on as Move does. One of the rows must have the focus; HandleKey sees to
// that.
void FieldPanel::GoOn() {
    const int current = Current();  // a message may take the focus away for a moment
    if (!IsAnswered(current)) return;
    const bool ends = rows_[static_cast<std::size_t>(current)].Spec.EndsEntry;
    if (!ends && (FocusFrom(current + 1) || AskNext())) return;
    OnEnd ? OnEnd() : Move(1);
}

// The row that had the focus last, counted from 1. This isn't asked_, the number of rows in sight.
int FieldPanel::Asked() const {
    return explained_ + 1;
}

void FieldPanel::ShowAsked() {
    for (int i = 0; i < Count(); ++i) {
        const Row& row = rows_[static_cast<std::size_t>(i)];
        row.Label->setVisible(i < asked_);
        row.Content.Edit->setVisible(i < asked_);
    }
}

// Gives -1 when the focus is outside the editors, on a button of the form for instance.
int FieldPanel::Current() const {
    const auto row = std::ranges::find_if(
        rows_, [](const Row& candidate) { return HoldsFocus(candidate.Content.Edit); });
    return row == rows_.end() ? -1 : static_cast<int>(row - rows_.begin());
}

void FieldPanel::Move(int step) {
    int next = Current();
    for (int tried = 0; tried < Count(); ++tried) {
        // Count() is added so that the remainder can't be negative: from row 0 of 5, a step of -1
        // gives (0 - 1 + 5) % 5 = 4. The loop passes over disabled rows and those not yet asked,
        // and ends after one round if there is no other.
        next = (next + step + Count()) % Count();
        QWidget* edit = rows_[static_cast<std::size_t>(next)].Content.Edit;
        if (edit->isEnabled() && next < asked_) return GiveFocus(edit);
    }
}

// Below the last question that is asked so far comes the next one, as after Enter.
void FieldPanel::MoveDown() {
    const bool isNewest = asked_ < Count() && Current() == asked_ - 1;
    isNewest ? GoOn() : Move(1);
}

namespace {

// Of options in sight the key chooses the one beside. False: there are none.
bool ChoosesBeside(QWidget* focus, int step) {
    auto* option = qobject_cast<QRadioButton*>(focus);
    if (option == nullptr || option->group() == nullptr) return false;
    const QList<QAbstractButton*> options = option->group()->buttons();
    const qsizetype place = options.indexOf(option) + step;
    // At either end the key is used up without effect, so the choice doesn't jump round to the
    // other end.
    if (place < 0 || place >= options.size()) return true;
    options[place]->setFocus(Qt::TabFocusReason);
    options[place]->setChecked(true);
    return true;
}

}  // namespace

// True means that the key has been dealt with and the editor needn't see it.
bool FieldPanel::HandleKey(QKeyEvent& key) {
    if (Current() < 0) return false;
    if (key.modifiers() & Qt::AltModifier) return false;  // Alt+Down opens a list
    QWidget* focus = QApplication::focusWidget();
    switch (key.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (dynamic_cast<const Button*>(focus) != nullptr) return false;  // Enter presses it
            GoOn();
            return true;
        // These keys also move between rows from a list or a stepped field, where Qt would change
        // the value with them.
        case Qt::Key_PageDown:
        case Qt::Key_Down:
            MoveDown();
            return true;
        case Qt::Key_PageUp:
        case Qt::Key_Up:
            Move(-1);
            return true;
        case Qt::Key_Left:
        case Qt::Key_Right:
            // In a text field this is false, and the key moves the cursor as usual.
            return ChoosesBeside(focus, key.key() == Qt::Key_Left ? -1 : 1);
        default:
            return false;
    }
}

// --- Help ---------------------------------------------------------------------------------------

FieldHelp FieldPanel::HelpOf(const Row& row) const {
    // Asks with the present text, as the help may depend on what has been entered.
    return source_->Explain(row.Spec, row.Content.Text());
}

int FieldPanel::HelpContext() const {
    const int current = Current();
    return current < 0 ? 0 : rows_[static_cast<std::size_t>(current)].Spec.HelpContext;
}

void FieldPanel::ShowHelpLine() {
    const int current = Current();
    // When the focus goes to a button, the bold caption, the help line and explained_ stay with
    // the last field. Thus a click on the help button still explains that field.
    if (current < 0) return;
    explained_ = current;
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        QFont font = rows_[i].Label->font();
        font.setBold(static_cast<int>(i) == current);
        rows_[i].Label->setFont(font);
    }
    Explain(HelpOf(rows_[static_cast<std::size_t>(current)]).Line);
    OnFocus();
}

void FieldPanel::Explain(std::string_view text) {
    helpLine_->setText(Shown(text));
}

void FieldPanel::ShowLongHelp() {
    // Uses explained_ and not Current(), which is -1 once the help button has the focus.
    const FieldHelp help = HelpOf(rows_[static_cast<std::size_t>(explained_)]);
    if (help.Text.empty()) return QApplication::beep();
    ShowHelpText(help.Title, help.Text);
}

// --- The form -----------------------------------------------------------------------------------

FieldForm::FieldForm(Workplace& work, std::string_view caption, std::shared_ptr<FieldSource> source,
                     std::string_view confirm)
    : Form(caption, WindowInFront()),
      work_(work),
      HelpButton(AddSideButton("F9 = Help", "Click here to get help for a specific field")),
      ConfirmButton(AddButton(confirm, "Click to confirm the parameters described above")),
      CancelButton(AddButton("&Cancel", "Click to exit this screen")),
      source_(std::move(source)),
      across_(new QHBoxLayout(Body())),
      column_(new QVBoxLayout) {
    // The pages stand in a column on the left; AddBeside puts views to the right of it.
    across_->addLayout(column_);
    connect(HelpButton, &QPushButton::clicked, this, [this] { ShowLongHelp(); });
    connect(ConfirmButton, &QPushButton::clicked, this, [this] { Confirm(); });
    connect(CancelButton, &QPushButton::clicked, this, &QDialog::reject);
}

void FieldForm::AddBeside(QWidget* view) {
    across_->addWidget(view, 1);
}

void FieldForm::AddAbove(QWidget* view) {
    column_->insertWidget(0, view);
}

// A page with a caption becomes a tab, one without stands directly in the form. Fields may be
// nullptr for a page that has no panel.
QVBoxLayout* FieldForm::AddPage(std::string_view caption, FieldPanel* fields) {
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    if (fields != nullptr) layout->addWidget(fields);
    // The nullptr is kept too, so that a place in pages_ is the number of its tab. This has to
    // come before addTab: the first tab sets off currentChanged, which already looks up the shown
    // panel.
    pages_.push_back(fields);
    if (caption.empty()) {
        layout->setContentsMargins(0, 0, 0, 0);
        column_->addWidget(page);
    } else {
        if (tabs_ == nullptr) {
            tabs_ = new QTabWidget;
            tabs_->setUsesScrollButtons(false);  // all tabs are in sight
            column_->addWidget(tabs_);
            connect(tabs_, &QTabWidget::currentChanged, this, [this] {
                if (ShownPanel() != nullptr) ShownPanel()->FocusFirst();
            });
        }
        tabs_->addTab(page, Shown(caption));
    }
    if (pages_.size() == 1 && fields != nullptr) fields->FocusFirst();
    return layout;
}

int FieldForm::ShownPage() const {
    return tabs_ == nullptr ? 0 : tabs_->currentIndex();
}

void FieldForm::ShowPage(int page) {
    // Works after a page with a caption has been added; until then there is no tab widget.
    tabs_->setCurrentIndex(page);
}

FieldPanel* FieldForm::ShownPanel() const {
    // Needs at least one page, or at() throws. The result is nullptr for a page without a panel.
    return pages_.at(static_cast<std::size_t>(ShownPage()));
}

std::vector<FieldPanel*> FieldForm::Panels() const {
    std::vector<FieldPanel*> panels = pages_;
    // After this a place in the list is no longer the number of a page.
    std::erase(panels, nullptr);
    return panels;
}

void FieldForm::Focus(int number, int index) {
    for (std::size_t i = 0; i < pages_.size(); ++i) {
        if (pages_[i] == nullptr || !pages_[i]->Has(number, index)) continue;
        // The page turns first: currentChanged puts the focus on the first field there, and the
        // call below then moves it to the one that is wanted.
        if (tabs_ != nullptr) tabs_->setCurrentIndex(static_cast<int>(i));
        pages_[i]->Focus(number, index);
    }
}

void FieldForm::ShowLongHelp() {
    if (ShownPanel() != nullptr) ShownPanel()->ShowLongHelp();
}

bool FieldForm::PreviewKey(QKeyEvent& key) {
    FieldPanel* panel = ShownPanel();
    if (key.key() == Qt::Key_F1) {
        const int context = panel == nullptr ? 0 : panel->HelpContext();
        // A field without a help context of its own, or a focus outside the fields, leads to the
        // help on the whole form.
        work_.ShowHelp(context != 0 ? context : HelpContext);
        return true;
    }
    // With Shift or Ctrl, End keeps its meaning in a text field, such as selecting up to the end.
    if (key.key() == Qt::Key_End && key.modifiers() == Qt::NoModifier) {
        Confirm();
        return true;
    }
    if (key.key() == Qt::Key_F9) {  // also on a button
        ShowLongHelp();
        return true;
    }
    // Comes before the panel, as Ctrl+Tab has to work wherever the focus is.
    if (TurnsPage(key)) return true;
    return panel != nullptr && panel->HandleKey(key);
}

// The tabs themselves know only keys that are pressed inside them, not those on a button below.
bool FieldForm::TurnsPage(const QKeyEvent& key) {
    const QWidget* focus = focusWidget();
    const bool turns = key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
    // Steps in for Ctrl+Tab and Ctrl+Shift+Tab when the focus is outside the tabs. Inside them the
    // tab widget gets the key by itself.
    if (!turns || (key.modifiers() & Qt::ControlModifier) == 0 || tabs_ == nullptr ||
        focus == nullptr || tabs_->isAncestorOf(focus)) {
        return false;
    }
    QKeyEvent again(key.type(), key.key(), key.modifiers());
    // sendEvent returns when the event has been handled, so a local copy is enough.
    QApplication::sendEvent(tabs_, &again);
    return true;
}

bool FieldForm::MayClose() {
    const auto changed = [](const FieldPanel* panel) { return panel->Changed(); };
    // Asks only if a field or something else in the form has changed. Suggestions that were left
    // as they are don't count.
    return (std::ranges::none_of(Panels(), changed) && !HasOtherChanges()) ||
           GivesUpChanges(work_, *this);
}

bool GivesUpChanges(Workplace& work, const QWidget& window) {
    // Closing the box without an answer isn't a Yes, so the changes are kept.
    return work.Station.Planner().Show(
               "There were changes made." + CrLf + "Are you sure you want to cancel these changes?",
               Typed(window.windowTitle()).value_or(""), Icon::Question,
               Buttons::YesNo) == Answer::Yes;
}

bool FieldForm::Accept(const std::optional<FieldSource::Refusal>& refusal) {
    return Accepts(work_, refusal, [this](int number, int index) { Focus(number, index); });
}

void FieldForm::Confirm() {
    // Every page is checked before anything is stored, not just the one in sight. Wherever
    // something is refused, the form stays open with its entries, and Accept turns to the page
    // with the field in question.
    const std::vector<FieldPanel*> panels = Panels();
    for (const FieldPanel* panel : panels) {
        if (!Accept(panel->FindImpossible())) return;
    }
    // Runs after the numbers, so those in enabled fields are within their ranges by now.
    if (!Check()) return;
    std::vector<FieldEntry> changes;
    for (const FieldPanel* panel : panels) {
        for (FieldEntry& change : panel->Changes()) changes.push_back(std::move(change));
    }
    // One call for all pages, so the source can judge the changes together and refuse them as a
    // whole.
    if (!Accept(source_->Store(changes))) return;
    // Comes before AfterStore and accept, so that what has just been stored no longer counts as a
    // change in either.
    for (FieldPanel* panel : panels) panel->TakeAsStored();
    AfterStore();
    accept();
}

}  // namespace zintra
