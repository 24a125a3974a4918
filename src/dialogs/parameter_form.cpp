#include "dialogs/parameter_form.h"

#include <QApplication>
#include <QVBoxLayout>
#include <algorithm>

#include "core/plan_document.h"
#include "core/station.h"
#include "entry/choice_lists.h"
#include "platform/text.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// As the planner enters it: mm/dd/yyyy, mm/yyyy or yyyy.
std::string EntryOfDate(const CalendarDate& date) {
    if (date.Year == 0) return "";
    std::string text = std::to_string(date.Year);
    if (date.Day > 0) text = std::to_string(date.Day) + "/" + text;
    if (date.Month > 0) text = std::to_string(date.Month) + "/" + text;
    return text;
}

// Without the zeros in front, a code means the same: 021 and 21.
std::string_view PlainCode(std::string_view code) {
    while (code.size() > 1 && code.front() == '0') code.remove_prefix(1);
    return code;
}

int ChoiceOf(const std::vector<std::string>& choices, std::string_view text) {
    const auto found = std::find_if(choices.begin(), choices.end(), [&](const std::string& choice) {
        return SameText(PlainCode(CodeOfChoice(choice)), PlainCode(Trim(text)));
    });
    return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}

}  // namespace

void ShowNotice(Workplace& work, const std::string& notice) {
    if (notice.empty()) return;
    work.Station.Planner().Show(notice, "Planning Horizon", Icon::Information);
}

// --- The panel ----------------------------------------------------------------------------------

ParameterPanel::ParameterPanel(Workplace& work, std::vector<ParameterField> fields)
    : work_(work), grid_(new QGridLayout(this)), helpLine_(MakeLabel(std::string(60, ' '))) {
    grid_->setContentsMargins(0, 0, 0, 0);
    grid_->setColumnStretch(1, 1);
    for (ParameterField& field : fields) rows_.push_back(MakeRow(std::move(field)));
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        const int line = static_cast<int>(i);
        grid_->addWidget(rows_[i].Label, line, 0);
        grid_->addWidget(rows_[i].Edit, line, 1);
        grid_->addWidget(rows_[i].Mark, line, 2);
    }
    helpLine_->setFrameShape(QFrame::StyledPanel);
    helpLine_->setMargin(6);
    helpLine_->setMinimumHeight(fontMetrics().lineSpacing() * 3 + 12);
    helpLine_->setMinimumWidth(fontMetrics().averageCharWidth() * 90);
    grid_->setRowStretch(static_cast<int>(rows_.size()), 1);
    grid_->addWidget(helpLine_, static_cast<int>(rows_.size()) + 1, 0, 1, 2);
    connect(qApp, &QApplication::focusChanged, this, [this] { ShowHelpLine(); });
}

ParameterPanel::Row ParameterPanel::MakeRow(ParameterField field) {
    Row row;
    row.Field = std::move(field);
    row.Label = MakeLabel(row.Field.Caption);
    QFont bold = row.Label->font();  // while the field has the focus
    bold.setBold(true);
    row.Label->setMinimumWidth(QFontMetrics(bold).horizontalAdvance(row.Label->text()) + 4);
    const auto edited = [this] { OnEdit(); };
    if (row.Field.Shown == ParameterField::Kind::Choice) {
        auto* list = new ChoiceList(row.Field.Choices);
        connect(list, &QComboBox::currentIndexChanged, this, edited);
        row.Edit = list;
    } else {
        auto* text = row.Field.Shown == ParameterField::Kind::Date ? new DateField : new TextField;
        connect(text, &QLineEdit::textChanged, this, edited);
        row.Edit = text;
    }
    row.Mark = new QLabel(QString(QChar(0x2716)));
    row.Mark->hide();
    row.Label->setBuddy(row.Edit);
    row.Edit->setToolTip(Shown(row.Field.ToolTip));
    row.Edit->setAccessibleName(Shown(row.Field.Caption));
    SetTextOf(row, ReadParameter(work_.Document.Open(), row.Field.Line, row.Field.EntryIndex));
    row.ShownText = TextOf(row);
    return row;
}

std::string ParameterPanel::TextOf(const Row& row) {
    switch (row.Field.Shown) {
        case ParameterField::Kind::Choice: {
            const int chosen = static_cast<ChoiceList*>(row.Edit)->currentIndex();
            return chosen < 0 ? ""
                              : CodeOfChoice(row.Field.Choices[static_cast<std::size_t>(chosen)]);
        }
        case ParameterField::Kind::Date: {
            const auto* field = static_cast<DateField*>(row.Edit);
            CalendarDate date;
            return field->Read(date) ? EntryOfDate(date) : field->Text();
        }
        default:
            return static_cast<TextField*>(row.Edit)->Text();
    }
}

void ParameterPanel::SetTextOf(Row& row, std::string_view text) {
    if (row.Field.Shown == ParameterField::Kind::Choice) {
        const int choice = ChoiceOf(row.Field.Choices, text);
        if (choice < 0 && !Trim(text).empty()) {  // entered in the input form: it can stay
            row.Field.Choices.emplace_back(text);
            static_cast<ChoiceList*>(row.Edit)->addItem(Shown(text));
        }
        static_cast<ChoiceList*>(row.Edit)->setCurrentIndex(ChoiceOf(row.Field.Choices, text));
        return;
    }
    auto* field = static_cast<TextField*>(row.Edit);
    field->SetText(text);
    if (row.Field.Shown != ParameterField::Kind::Date) return;
    CalendarDate date;
    if (static_cast<DateField*>(field)->Read(date)) static_cast<DateField*>(field)->SetDate(date);
}

const ParameterPanel::Row* ParameterPanel::Find(int line, int entryIndex) const {
    for (const Row& row : rows_) {
        if (row.Field.Line == line && row.Field.EntryIndex == entryIndex) return &row;
    }
    return nullptr;
}

std::string ParameterPanel::Text(int line, int entryIndex) const {
    const Row* row = Find(line, entryIndex);
    return row == nullptr ? "" : TextOf(*row);
}

Answers ParameterPanel::Entered() const {
    return [this](int line, int entryIndex) {
        const Row* row = Find(line, entryIndex);
        return row == nullptr ? ReadParameter(work_.Document.Open(), line, entryIndex)
                              : TextOf(*row);
    };
}

void ParameterPanel::SetText(int line, int entryIndex, std::string_view text) {
    for (Row& row : rows_) {
        if (row.Field.Line != line || row.Field.EntryIndex != entryIndex) continue;
        SetTextOf(row, text);
        row.Suggested = TextOf(row);
        auto* field = qobject_cast<QLineEdit*>(row.Edit);
        if (field != nullptr && field->hasFocus()) field->selectAll();  // to be typed over
    }
}

void ParameterPanel::ShowField(int line, int entryIndex, bool shown) {
    if (const Row* row = Find(line, entryIndex)) {
        row->Label->setEnabled(shown);
        row->Edit->setEnabled(shown);
    }
}

bool ParameterPanel::Changed() const {
    return std::any_of(rows_.begin(), rows_.end(), [](const Row& row) {
        const std::string text = TextOf(row);
        return text != row.ShownText && text != row.Suggested;
    });
}

void ParameterPanel::Focus(int line, int entryIndex) {
    if (const Row* row = Find(line, entryIndex)) row->Edit->setFocus(Qt::TabFocusReason);
}

void ParameterPanel::FocusFirst() {
    rows_.front().Edit->setFocus(Qt::TabFocusReason);
}

void ParameterPanel::AskOneByOne(int questions) {
    oneByOne_ = questions;
    asked_ = 1;
    ShowAsked();
}

bool ParameterPanel::AskNext() {
    if (asked_ >= Count()) return false;
    if (!IsAnswered(asked_ - 1)) return true;
    while (asked_ < Count()) {
        const int next = asked_;
        asked_ = asked_ < oneByOne_ ? asked_ + 1 : Count();
        ShowAsked();
        if (FocusFrom(next)) return true;
    }
    return false;
}

bool ParameterPanel::IsAnswered(int row) {
    const Row& question = rows_[static_cast<std::size_t>(row)];
    if (!question.Edit->isEnabled()) return true;
    const std::string text = TextOf(question);
    std::string problem = Trim(text).empty() ? question.Field.Needed : std::string();
    if (problem.empty() && ProblemOf) problem = ProblemOf(question.Field, text);
    if (problem.empty()) return true;
    work_.Station.Planner().Show(problem, "Quorvel Zintra", Icon::Information);
    question.Edit->setFocus(Qt::TabFocusReason);
    if (auto* field = qobject_cast<QLineEdit*>(question.Edit)) field->selectAll();
    return false;
}

bool ParameterPanel::CheckAnswers() {
    for (int row = 0; row < Count(); ++row) {
        if (!IsAnswered(row)) return false;
    }
    return true;
}

void ParameterPanel::Mark(int line, int entryIndex, int color) {
    const Row* row = Find(line, entryIndex);
    if (row == nullptr) return;
    QPalette colors = row->Mark->palette();
    colors.setColor(QPalette::WindowText, ColorOf(std::max(color, 0)));
    row->Mark->setPalette(colors);
    row->Mark->setVisible(color >= 0);
}

bool ParameterPanel::FocusFrom(int row) {
    for (; row < std::min(asked_, Count()); ++row) {
        QWidget* edit = rows_[static_cast<std::size_t>(row)].Edit;
        if (!edit->isEnabled()) continue;
        edit->setFocus(Qt::TabFocusReason);
        return true;
    }
    return false;
}

void ParameterPanel::GoOn() {
    if (!IsAnswered(Current()) || FocusFrom(Current() + 1) || AskNext()) return;
    OnEnd ? OnEnd() : Move(1);
}

int ParameterPanel::Asked() const {
    return explained_ + 1;
}

void ParameterPanel::ShowAsked() {
    for (int i = 0; i < Count(); ++i) {
        rows_[static_cast<std::size_t>(i)].Label->setVisible(i < asked_);
        rows_[static_cast<std::size_t>(i)].Edit->setVisible(i < asked_);
    }
}

bool ParameterPanel::Store() {
    std::vector<ParameterEntry> entries;
    for (const Row& row : rows_) {
        const std::string text = TextOf(row);
        if (text != row.ShownText) entries.push_back({row.Field.Line, row.Field.EntryIndex, text});
    }
    const StoredParameters stored = StoreParameters(work_.Document.Open(), work_.Results, entries);
    if (stored.Problem.empty()) {
        for (Row& row : rows_) row.ShownText = TextOf(row);
        ShowNotice(work_, stored.Notice);
        return true;
    }
    work_.Station.Planner().Show(stored.Problem, "Input Error", Icon::Warning);
    Focus(stored.RefusedLine, stored.RefusedIndex);
    return false;
}

int ParameterPanel::Current() const {
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        if (rows_[i].Edit->hasFocus()) return static_cast<int>(i);
    }
    return -1;
}

void ParameterPanel::Move(int step) {
    const int count = static_cast<int>(rows_.size());
    int next = Current();
    for (int tried = 0; tried < count; ++tried) {
        next = (next + step + count) % count;
        QWidget* edit = rows_[static_cast<std::size_t>(next)].Edit;
        if (edit->isEnabled() && next < asked_) return edit->setFocus(Qt::TabFocusReason);
    }
}

bool ParameterPanel::HandleKey(QKeyEvent& key) {
    if (Current() < 0) return false;
    const bool list =
        rows_[static_cast<std::size_t>(Current())].Field.Shown == ParameterField::Kind::Choice;
    switch (key.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            GoOn();
            return true;
        case Qt::Key_PageDown:
            Move(1);
            return true;
        case Qt::Key_PageUp:
            Move(-1);
            return true;
        case Qt::Key_Down:
            if (list) return false;  // chooses there
            Move(1);
            return true;
        case Qt::Key_Up:
            if (list) return false;
            Move(-1);
            return true;
        case Qt::Key_F9:
            ShowLongHelp();
            return true;
        default:
            return false;
    }
}

RowLabel ParameterPanel::LabelOf(const Row& row) const {
    const WindowLabels labels = GetWindowLabels(work_.Document.Open(), row.Field.Line);
    return labels.Rows[std::max(row.Field.EntryIndex, labels.FirstIndex)];
}

int ParameterPanel::HelpContext() const {
    const int current = Current();
    return current < 0 ? 0 : rows_[static_cast<std::size_t>(current)].Field.HelpContext;
}

void ParameterPanel::ShowHelpLine() {
    const int current = Current();
    if (current < 0) return;
    explained_ = current;
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        QFont font = rows_[i].Label->font();
        font.setBold(static_cast<int>(i) == current);
        rows_[i].Label->setFont(font);
    }
    const Row& row = rows_[static_cast<std::size_t>(current)];
    Explain(work_.Station.Help.Text(LabelOf(row).HelpString));
    OnFocus();
}

void ParameterPanel::Explain(std::string_view text) {
    helpLine_->setText(Shown(text));
}

void ParameterPanel::ShowLongHelp() {
    const Row& row = rows_[static_cast<std::size_t>(explained_)];
    const std::string text = work_.Station.Help.TextOfHelpIndex(LabelOf(row).HelpIndex);
    if (text.empty()) return QApplication::beep();
    ShowHelpText("Help on " + row.Field.Caption, text);
}

// --- The form -----------------------------------------------------------------------------------

ParameterForm::ParameterForm(Workplace& work, std::string_view caption,
                             std::vector<ParameterField> fields)
    : ParameterForm(work, caption, new ParameterPanel(work, std::move(fields))) {}

ParameterForm::ParameterForm(Workplace& work, std::string_view caption, ParameterPanel* panel,
                             std::string_view confirm)
    : Form(caption, QApplication::activeWindow()),
      work_(work),
      panel_(panel),
      layout_(new QVBoxLayout(Body())) {
    layout_->addWidget(panel_);
    connect(AddSideButton("F9 = Help", "Click here to get help for a specific field"),
            &QPushButton::clicked, this, [this] { panel_->ShowLongHelp(); });
    connect(AddButton(confirm, "Click to confirm the parameters described above"),
            &QPushButton::clicked, this, [this] { Confirm(); });
    connect(AddButton("&Cancel", "Click to exit this screen"), &QPushButton::clicked, this,
            &QDialog::reject);
    panel_->FocusFirst();
}

bool ParameterForm::PreviewKey(QKeyEvent& key) {
    if (key.key() == Qt::Key_F1) {
        work_.ShowHelp(panel_->HelpContext());
        return true;
    }
    if (key.key() == Qt::Key_End && key.modifiers() == Qt::NoModifier) {
        Confirm();
        return true;
    }
    return panel_->HandleKey(key);
}

bool ParameterForm::MayClose() {
    return !panel_->Changed() ||
           work_.Station.Planner().Show(
               "There were changes made." + CrLf + "Are you sure you want to cancel these changes?",
               Typed(windowTitle()).value_or(""), Icon::Question, Buttons::YesNo) == Answer::Yes;
}

void ParameterForm::Confirm() {
    if (!Check() || !panel_->Store()) return;
    AfterStore();
    accept();
}

}  // namespace zintra
