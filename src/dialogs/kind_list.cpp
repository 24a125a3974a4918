#include "dialogs/kind_list.h"

#include <QApplication>
#include <QShortcut>
#include <QVBoxLayout>
#include <algorithm>
#include <array>
#include <map>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "core/tables/window_layouts.h"
#include "engine/plan_parameters.h"
#include "entry/input_form.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/lists.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

bool HasButton(NavigatorStyle style, int setType) {
    return std::ranges::any_of(NavigatorPages(), [&](const NavigatorPage& page) {
        return std::ranges::any_of(page.Buttons, [&](const NavigatorButton& button) {
            return button.SetType == setType && button.Window != Opens::StateInputs &&
                   button.StandsIn(style);
        });
    });
}

// The plan marks the inputs that its state has.
bool IsInUse(const Plan& plan, int stateInput) {
    return plan.SetTypes[static_cast<std::size_t>(stateInput)].Storage / 100 == 35;
}

bool HasSetOf(const Plan& plan, int setType) {
    const SetLineRange sets = plan.SetLinesOf(setType);
    return std::any_of(sets.begin(), sets.end(),
                       [&](int s) { return plan.SetLine(s).SetType == setType; });
}

// Some kinds count only as a part of another set, such as the rollover of a retirement plan. Alone
// they would change nothing, and neither does a cash fund or interest that mattered until 1986.
bool HasNoEffect(const Plan& plan, int setType) {
    constexpr int kLastYearOfLeaseInterest = 1986;
    constexpr std::array kinds{Line::AddedDistributions, Line::PreTaxContributions, Line::Rollover,
                               Line::TaxPreferenceItems, Line::CashFund};
    return std::ranges::find(kinds, setType) != kinds.end() ||
           (setType == Line::NetLeaseInterest && plan.FirstPlanYear() > kLastYearOfLeaseInterest);
}

// What each kind of data is for: short names alone don't tell them apart.
std::map<int, std::string> ReadMeanings(const Files& disk) {
    const auto table = disk.TryRead(disk.ProgramDirectory / "Help" / "kinds.tsv");
    std::map<int, std::string> meanings;
    for (const std::vector<std::string>& cells : TableRows(table.value_or(""))) {
        if (cells.size() == 2) meanings[RoundToInt(LeadingNumber(cells[0]))] = cells[1];
    }
    return meanings;
}

std::string MeaningOf(const std::map<int, std::string>& meanings, int setType) {
    const auto found = meanings.find(setType);
    return found == meanings.end() ? "" : found->second;
}

// What another form asks for as one of its items isn't here to be opened.
int CountOfSets(Plan& plan, int setType) {
    int count = 0;
    for (const int set : plan.SetLinesOf(setType)) {
        count += !IsEnteredElsewhere(plan, setType, plan.SetLine(set).Dsi, {});
    }
    return count;
}

// An input of a state means something else in each one.
const std::string& MeaningInState(const Plan& plan, int stateInput) {
    return plan.StateInputs[static_cast<std::size_t>(stateInput - Line::StateAdjustment1)].HelpText;
}

// How well a kind fits what the planner looks for: 0 not at all, highest when it has that name or
// begins with it and has little more.
int FitOf(const std::string& name, const std::string& explanation, const std::string& wanted) {
    if (wanted.empty()) return 1;
    const std::string lower = LowerCase(name);
    if (lower.starts_with(wanted)) return 1000 - static_cast<int>(lower.size());
    if (lower.find(wanted) != std::string::npos) return 2;
    return LowerCase(explanation).find(wanted) != std::string::npos ? 1 : 0;
}

// "Assets: IRAs, Roth IRAs": where the other kinds that fit have their buttons.
std::string ButtonsFor(const std::string& wanted, NavigatorStyle style,
                       const std::map<int, std::string>& meanings) {
    std::string found;
    for (const NavigatorPage& page : NavigatorPages()) {
        std::string captions;
        for (const NavigatorButton& button : page.Buttons) {
            const std::string meaning = MeaningOf(meanings, button.SetType);
            if (!button.StandsIn(style) || FitOf(button.Caption, meaning, wanted) == 0) continue;
            captions += (captions.empty() ? "" : ", ") + std::string(button.Caption);
        }
        if (captions.empty()) continue;
        found += (found.empty() ? "" : "; ") + std::string(page.Name) + ": " + captions;
    }
    return found;
}

void TellWhyEmpty(Workplace& work) {
    const bool hasState =
        LeadingNumber(ReadParameter(work.Document.Open(), Line::StateTaxCode, 1)) > 0;
    work.Station.Planner().Show(
        hasState ? "The tax of this state needs no inputs besides those of the federal tax."
                 : "Choose the state under Planning / Tax Parameters first. Its own inputs "
                   "appear here.",
        "State Inputs", Icon::Information);
}

class KindForm : public Form {
  public:
    KindForm(Workplace& work, Opens group, NavigatorStyle style, const std::vector<int>& kinds)
        : Form(group == Opens::StateInputs ? "State Inputs" : "Other Kinds of Data",
               WindowInFront()),
          work_(work),
          ofState_(group == Opens::StateInputs),
          style_(style),
          kinds_(kinds) {
        filter_->setPlaceholderText("Type a part of the name or of what you look for");
        list_->SetHeadings({"Kind of data", "Sets"});
        list_->setMinimumSize(Twips(6500), Twips(5500));
        explanation_->setObjectName("Explanation");
        explanation_->setMinimumHeight(explanation_->fontMetrics().lineSpacing() * 3);
        auto* layout = new QVBoxLayout(Body());
        layout->addWidget(filter_);
        layout->addWidget(list_, 1);
        layout->addWidget(explanation_);
        open_ = AddAcceptButton("&Open");
        connect(AddButton("&Cancel"), &QPushButton::clicked, this, &QDialog::reject);

        FillList();
        list_->OnSelect = [this](int row) { Explain(row); };
        list_->OnOpen = [this](int) { accept(); };
        list_->Select(0);
        connect(filter_, &QLineEdit::textChanged, this, [this] { Search(); });
        // The planner goes on to the next kind found without leaving the text.
        for (const auto& [key, step] : {std::pair{Qt::Key_Down, 1}, {Qt::Key_Up, -1}}) {
            auto* keys = new QShortcut(key, filter_);
            keys->setContext(Qt::WidgetShortcut);
            connect(keys, &QShortcut::activated, this, [this, step = step] { Step(step); });
        }
        filter_->setFocus();
    }

    int Chosen() const { return kinds_[static_cast<std::size_t>(list_->SelectedRow())]; }

  private:
    void FillList() {
        Plan& plan = work_.Document.Open();
        for (const int setType : kinds_) {
            explanations_.push_back(ofState_ ? MeaningInState(plan, setType)
                                             : MeaningOf(meanings_, setType));
            list_->AddRow({ListedName(plan, setType), std::to_string(CountOfSets(plan, setType))});
        }
    }

    void Explain(int row) {
        constexpr int FirstTopicOfKinds = 100;
        const auto place = static_cast<std::size_t>(row);
        explanation_->setText(Shown(explanations_[place]));
        HelpContext =
            ofState_ ? HelpTopicOfState(work_.Document.Open()) : FirstTopicOfKinds + kinds_[place];
        open_->setEnabled(true);
    }

    void TellThatNothingWasFound(const std::string& wanted) {
        const std::string buttons = ofState_ ? "" : ButtonsFor(wanted, style_, meanings_);
        explanation_->setText(
            ofState_ ? "Nothing was found."
            : !buttons.empty()
                ? Shown("This has a button in the data input window, under " + buttons + ".")
                : "Nothing was found here. The usual kinds of data have buttons of their own in "
                  "the data input window. The search in the help (F1) knows everyday words.");
        open_->setEnabled(false);
    }

    void Search() {
        const std::string wanted = LowerCase(filter_->Text());
        int best = -1;
        int bestFit = 0;
        for (int row = 0; row < list_->RowCount(); ++row) {
            const int fit =
                FitOf(list_->Text(row, 0), explanations_[static_cast<std::size_t>(row)], wanted);
            list_->ShowRow(row, fit > 0);
            if (fit <= bestFit) continue;
            best = row;
            bestFit = fit;
        }
        list_->Select(best);
        if (best < 0) TellThatNothingWasFound(wanted);
    }

    void Step(int step) {
        int row = list_->SelectedRow() + step;
        while (row >= 0 && row < list_->RowCount() && list_->topLevelItem(row)->isHidden()) {
            row += step;
        }
        if (row >= 0 && row < list_->RowCount()) list_->Select(row);
    }

    Workplace& work_;
    const bool ofState_;
    const NavigatorStyle style_;
    const std::vector<int>& kinds_;
    const std::map<int, std::string> meanings_ = ReadMeanings(work_.Station.Disk);
    std::vector<std::string> explanations_;  // by row
    TextField* filter_ = new TextField;
    OptionList* list_ = new OptionList({34, 6});
    QLabel* explanation_ = MakeLabel(std::string(60, ' '));
    Button* open_;
};

}  // namespace

std::string ListedName(const Plan& plan, int setType) {
    constexpr std::pair<int, const char*> kAdditions[] = {
        {Line::OtherTaxes, "deductible"},
        {Line::OtherFederalTaxes, "federal"},
        {Line::Charity50Cash, "cash"},
        {Line::Charity30Property, "property"},
        {Line::Charity50Property, "property"},
        {Line::Charity30Cash, "cash"},
        {Line::Charity20Property, "property"},
        {Line::MiscDeductionsCash, "cash"},
        {Line::OtherDeductionsCash, "cash"},
        {Line::MiscDeductionsNoncash, "not cash"},
        {Line::OtherDeductionsNoncash, "not cash"}};
    const std::string name = GetLineName(plan, setType);
    for (const auto& [kind, addition] : kAdditions) {
        if (kind == setType) return name + ", " + addition;
    }
    return name;
}

std::vector<int> KindsWithoutButton(const Plan& plan, Opens group, NavigatorStyle style) {
    std::vector<int> kinds;
    for (int setType = 25; setType < InputLineCount; ++setType) {
        if (IsStateInput(setType) != (group == Opens::StateInputs)) continue;
        if (IsStateInput(setType) ? !IsInUse(plan, setType) : HasButton(style, setType)) continue;
        const SetType& type = plan.SetTypes[static_cast<std::size_t>(setType)];
        if (type.WindowCode == 0 || type.ItemFormat() == 0) continue;
        if (HasNoEffect(plan, setType) && !HasSetOf(plan, setType)) continue;
        kinds.push_back(setType);
    }
    return kinds;
}

int ChooseKind(Workplace& work, Opens group, NavigatorStyle style) {
    const std::vector<int> kinds = KindsWithoutButton(work.Document.Open(), group, style);
    if (kinds.empty()) {
        TellWhyEmpty(work);
        return 0;
    }
    KindForm form(work, group, style, kinds);
    return form.exec() == QDialog::Accepted ? form.Chosen() : 0;
}

}  // namespace zintra
