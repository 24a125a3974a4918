#include "dialogs/kind_list.h"

#include <QApplication>
#include <QShortcut>
#include <QVBoxLayout>
#include <algorithm>
#include <array>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "core/tables/window_layouts.h"
#include "engine/plan_parameters.h"
#include "entry/input_form.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/fields.h"
#include "platform/ui/form.h"
#include "platform/ui/lists.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

bool HasButton(std::span<const NavigatorPage> pages, int setType) {
    for (const NavigatorPage& page : pages) {
        for (const NavigatorButton& button : page.Buttons) {
            if (button.SetType == setType && button.Window != Opens::StateInputs) return true;
        }
    }
    return false;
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

// What the first row that is used asks for: short names alone don't tell kinds apart. What is
// carried in from the time before the plan says little about a kind.
std::string ExplanationOf(const Station& station, const Plan& plan, int setType) {
    std::string carriedIn;
    const WindowLabels labels = GetWindowLabels(plan, setType);
    for (const RowLabel& row : labels.Rows) {
        if (row.Label.empty() || row.Label == "(Not Used)") continue;
        const std::string text(station.Help.Text(row.HelpString));
        if (!row.Label.ends_with("Carried Into Plan")) return text;
        carriedIn = text;
    }
    return carriedIn;
}

// How well a kind fits what the planner looks for: 0 not at all, highest when it has that name.
int FitOf(const std::string& name, const std::string& explanation, const std::string& wanted) {
    const std::string lower = LowerCase(name);
    if (lower == wanted) return 4;
    if (lower.starts_with(wanted)) return 3;
    if (lower.find(wanted) != std::string::npos) return 2;
    return LowerCase(explanation).find(wanted) != std::string::npos ? 1 : 0;
}

}  // namespace

std::vector<int> KindsWithoutButton(const Plan& plan, Opens group,
                                    std::span<const NavigatorPage> pages) {
    std::vector<int> kinds;
    for (int setType = 25; setType < InputLineCount; ++setType) {
        if (IsStateInput(setType) != (group == Opens::StateInputs)) continue;
        if (IsStateInput(setType) ? !IsInUse(plan, setType) : HasButton(pages, setType)) continue;
        const SetType& type = plan.SetTypes[static_cast<std::size_t>(setType)];
        if (type.WindowCode == 0 || type.ItemFormat() == 0) continue;
        if (HasNoEffect(plan, setType) && !HasSetOf(plan, setType)) continue;
        kinds.push_back(setType);
    }
    return kinds;
}

int ChooseKind(Workplace& work, Opens group, std::span<const NavigatorPage> pages) {
    const Plan& plan = work.Document.Open();
    const std::vector<int> kinds = KindsWithoutButton(plan, group, pages);
    if (kinds.empty()) {
        const bool hasState = LeadingNumber(ReadParameter(plan, Line::StateTaxCode, 1)) > 0;
        work.Station.Planner().Show(
            hasState ? "The tax of this state needs no inputs beside those of the federal tax."
                     : "Choose the state under Planning / Tax Parameters first. Its own inputs "
                       "appear here.",
            "State Inputs", Icon::Information);
        return 0;
    }
    Form form(group == Opens::StateInputs ? "State Inputs" : "Other Kinds of Data",
              WindowInFront());
    auto* filter = new TextField;
    filter->setPlaceholderText("Type a part of the name or of what you look for");
    auto* list = new OptionList({34, 6});
    list->SetHeadings({"Kind of data", "Sets"});
    list->setMinimumSize(Twips(6500), Twips(5500));
    auto* explanation = MakeLabel(std::string(60, ' '));
    explanation->setObjectName("Explanation");
    explanation->setMinimumHeight(explanation->fontMetrics().lineSpacing() * 3);
    std::vector<std::string> explanations;
    for (const int setType : kinds) {
        explanations.push_back(ExplanationOf(work.Station, plan, setType));
        list->AddRow(
            {GetLineName(plan, setType), std::to_string(plan.SetDirectory(setType).Count)});
    }
    list->OnSelect = [&](int row) {
        const auto place = static_cast<std::size_t>(std::max(row, 0));
        explanation->setText(row < 0 ? QString() : Shown(explanations[place]));
        constexpr int FirstTopicOfKinds = 100;
        form.HelpContext = group == Opens::StateInputs ? HelpTopicOfState(work.Document.Open())
                           : row < 0                   ? 0
                                                       : FirstTopicOfKinds + kinds[place];
    };
    list->Select(0);
    auto* layout = new QVBoxLayout(form.Body());
    layout->addWidget(filter);
    layout->addWidget(list, 1);
    layout->addWidget(explanation);
    form.AddAcceptButton("&Open");
    QObject::connect(form.AddButton("&Cancel"), &QPushButton::clicked, &form, &QDialog::reject);
    list->OnOpen = [&](int) { form.accept(); };
    QObject::connect(filter, &QLineEdit::textChanged, &form, [&] {
        const std::string wanted = LowerCase(filter->Text());
        int best = -1;
        int bestFit = 0;
        for (int row = 0; row < list->RowCount(); ++row) {
            const int fit =
                FitOf(list->Text(row, 0), explanations[static_cast<std::size_t>(row)], wanted);
            list->ShowRow(row, fit > 0);
            if (fit <= bestFit) continue;
            best = row;
            bestFit = fit;
        }
        list->Select(best);
    });
    // The planner goes on to the next kind found without leaving the text.
    for (const auto& [key, step] : {std::pair{Qt::Key_Down, 1}, {Qt::Key_Up, -1}}) {
        auto* keys = new QShortcut(key, filter);
        keys->setContext(Qt::WidgetShortcut);
        QObject::connect(keys, &QShortcut::activated, &form, [list, step = step] {
            int row = list->SelectedRow() + step;
            while (row >= 0 && row < list->RowCount() && list->topLevelItem(row)->isHidden()) {
                row += step;
            }
            if (row >= 0 && row < list->RowCount()) list->Select(row);
        });
    }
    filter->setFocus();
    if (form.exec() != QDialog::Accepted || list->SelectedRow() < 0) return 0;
    return kinds[static_cast<std::size_t>(list->SelectedRow())];
}

}  // namespace zintra
