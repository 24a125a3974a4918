// The help texts of the input form.
#include <array>

#include "core/retirement_terms.h"
#include "core/state_inputs.h"
#include "core/station/station.h"
#include "entry/input_form.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kPremiumHelp = 404;
constexpr const char* kDependentAge =
    "Enter the age that the dependent will last be qualified to be claimed as an exemption on the "
    "federal tax return.  ";

// Long-term care shares its windows with other insurance; each item has a text of its own.
int CareHelp(int option, int row) {
    switch (option) {
        case 0:
            return 3730;
        case 1:
        case 2:
            return 3280;
        default:
            return row == 0 ? 1480 : 3740;
    }
}

// Topics of the states, by the tens of their tax codes. A further state has the next one.
constexpr std::array kStateTopics = {
    0,   780, 620, 620, 770,  640,  810,  730,  660,  720,  850,  840,  800,  670,  630,
    750, 830, 650, 610, 790,  680,  860,  700,  740,  600,  690,  710,  760,  870,  820,
    875, 880, 890, 900, 1000, 1010, 1020, 1030, 1040, 1050, 1060, 1070, 1080, 1090, 1100};

}  // namespace

int HelpTopicOfState(Plan& plan) {
    double code = 0;
    for (int year = 1; year <= plan.PlanYears() && code == 0; ++year) {
        code = plan.GetLineValue(Line::StateTaxCode, year);
    }
    const auto state = static_cast<std::size_t>(NotNegative(code - 1) / 10);
    return state < kStateTopics.size() ? kStateTopics[state] : 0;
}

// Each set type has a topic, and so have the kinds that share one, the states, and the items of the
// tax data.
int InputForm::HelpTopic() const {
    constexpr int kFirstSetType = 100;
    if (IsStateInput(setType_)) return HelpTopicOfState(plan_);
    if (setType_ == Line::TaxFilingStatus) return kFirstSetType + ShownOption().Line;
    const bool ownTopic = (setType_ == Line::Ira && Kinds.Shown.Roth) ||
                          (setType_ == Line::AmortizedLoans && Kinds.Shown.StudentLoans);
    return ownTopic ? setType_ : kFirstSetType + setType_;
}

std::string InputForm::HelpLine() const {
    const GridRow* row = ShownRow();
    if (row == nullptr) return {};
    const HelpStrings& help = plan_.Station().Help;
    const int line = ShownOption().Line;
    const bool characteristics = line == Line::Characteristics;
    if (IsStateInput(setType_) && curOption_ == 0) {
        return plan_.StateInputs[static_cast<std::size_t>(setType_ - Line::StateAdjustment1)]
            .HelpText;
    }
    if (characteristics && row->EntryIndex == 0 && IsRetirementPlan(setType_)) {
        return "Enter Ownership Code: 1 = Spouse; 8 = Client";
    }
    if (IsIraContribution(*row)) {
        return "Enter the largest amount to contribute in a year. Without it nothing is "
               "contributed.";
    }
    if (characteristics && setType_ == Line::DependentChild) {
        return std::string(kDependentAge) + "Enter 0 or 99 to have dependent for the entire plan.";
    }
    if (setType_ == Line::LongTermCare && line == Line::MedicalPremium) {
        return std::string(help.Text(kPremiumHelp));
    }
    return std::string(help.Text(labels_.Rows[row->EntryIndex].HelpString));
}

// An IRA asks for the amount alone, not for a part of the earnings.
bool InputForm::IsIraContribution(const GridRow& row) const {
    return setType_ == Line::Ira && ShownOption().Line == Line::Ira &&
           row.EntryIndex == PersonalTerm::LargestContribution;
}

HelpText InputForm::QuickHelp() const {
    const GridRow* row = ShownRow();
    if (row == nullptr) return {};
    return {"Help on " + ShownOption().Name + ": " + row->Label, LongHelp(*row)};
}

std::string InputForm::LongHelp(const GridRow& row) const {
    constexpr int kEmergencyReserve = 10;
    const HelpStrings& help = plan_.Station().Help;
    if (setType_ == Line::MiscPlanningInfo && row.EntryIndex == kEmergencyReserve) {
        return "This amount represents the capital that is needed at all times during the "
               "retirement  in addition to other cash needs itemized in this case. The system will "
               "reflect a shortfall situation in any year the capital available falls below this "
               "Emergency Reserve amount.";
    }
    if (setType_ == Line::DependentChild && ShownOption().Line == Line::Characteristics) {
        return std::string(kDependentAge) +
               "In the scenarios Zintra will automatically reduce the number of exemptions by one "
               "in "
               "the year after the year entered here.  If the dependent will qualify for the "
               "exemption for the "
               "entire period of the plan enter either '0' (zero) or 99.";
    }
    if (IsStateInput(setType_) && curOption_ == 0) {
        return HelpOfStateInput(plan_, setType_);
    }
    if (IsIraContribution(row)) {
        return "Contributions are limited by law, by the earnings of the owner and by this amount. "
               "Without an amount nothing is contributed. The limits of the law grow with the "
               "inflation rate of the plan.";
    }
    if (setType_ == Line::LongTermCare) return help.LongText(CareHelp(curOption_, curRow_));
    return help.TextOfHelpIndex(labels_.Rows[row.EntryIndex].HelpIndex);
}

HelpText InputForm::TitleHelp() {
    return {"Help on Title",
            "The title identifies the item and associated items on the financial reports. If you "
            "do not change the title, the default title for the type of item will be used."};
}

}  // namespace zintra
