// Slips about what a death leaves: wills and bequests, and what a state takes from estates.
#include <algorithm>

#include "consolidation/amortization.h"
#include "core/characteristics.h"
#include "core/names.h"
#include "core/personal_dates.h"
#include "core/retirement_terms.h"
#include "consolidation/scenario_events.h"
#include "engine/slips/rules.h"
#include "platform/number.h"
#include "tax/state_estate_tax.h"

namespace zintra {
namespace {

namespace WillCode {
constexpr int ByOwner = 1;  // each item goes where its owner leaves it
constexpr int Simple = 2;
}  // namespace WillCode

int WillOf(const Plan& plan) {
    const int will = RoundToInt(plan.GetLineValue(Line::MiscPlanningInfo, PlanningField::WillType));
    return will == 0 ? WillCode::Simple : will;
}

// Without what belongs to trusts and to those who study.
double OwnedAt(const Plan& plan, int year) {
    double owned = plan.GetLineValue(Line::CashBalance, year);
    for (int line = Line::BankAccountBalance; line < Line::HomeMortgageBalance; ++line) {
        if (line == Line::Section529Balance || line == Line::InsuranceCashValueBalance) continue;
        for (const int setLine : plan.SetLinesOf(line)) {
            if (OwnershipOf(plan, plan.SetLine(setLine).Dsi).IsTrust()) continue;
            owned += plan.GetSetLineValue(setLine, year);
        }
    }
    for (int line = Line::HomeMortgageBalance; line <= Line::PolicyLoanBalance; ++line) {
        owned -= plan.GetLineValue(line, year);
    }
    return owned;
}

double InsuranceAt(const Plan& plan, int year) {
    constexpr int kOwnedByOthers = 4;
    double benefits = 0;
    for (const EnteredSet& policy : SetsOf(plan, Line::LifeInsurance)) {
        if (policy(Line::InsuranceCharacteristics, 0) == kOwnedByOthers) continue;
        benefits += policy(Line::LifeInsurance, year);
    }
    return benefits;
}

// Of what somebody owns alone.
double ShareOfOthers(const Plan& plan, Person owner, int dsi) {
    const Holder alone = owner == Person::Client ? Holder::Client : Holder::Spouse;
    if (OwnershipOf(plan, dsi).Holder != alone) return 0;
    return NotNegative(1 - Characteristic(plan, dsi, CharacteristicsField::ShareToSpouse) / 100);
}

std::vector<EnteredSet> SavingsOfOthers(const Plan& plan, Person owner) {
    std::vector<EnteredSet> left;
    for (int setType = Line::BankAccounts; setType <= Line::StocksMutualFunds; ++setType) {
        std::ranges::copy_if(
            SetsOf(plan, setType), std::back_inserter(left),
            [&](const EnteredSet& set) { return ShareOfOthers(plan, owner, set.Dsi()) > 0; });
    }
    return left;
}

constexpr double kNotable = 10000;

bool HasOwnEntriesIn(const Plan& plan, int scenario, const EnteredSet& set, int line) {
    const ProfileScope scope(plan, scenario);
    return set.HasOwnEntries(line);
}

// Who receives it isn't entered as a rule: by law it is the spouse who gets a company plan.
void TellOfHeirs(const Plan& plan, Person owner, const EnteredSet& set, const std::string& left,
                 const AdvisedEntries& withoutIt, Slips& slips) {
    constexpr int kShare = CharacteristicsField::ShareToSpouse;
    const int scenario = DeathProfile(owner);
    const bool isMeant = set.IsEntered(Line::Characteristics, kShare);
    AdvisedEntries toSpouse(plan, set.Type());
    toSpouse.Add(Line::Characteristics, kShare, "100");
    const AdvisedEntries& entries = isMeant ? withoutIt : toSpouse;
    const Slip::Entry& first = entries.All().front();
    slips.Add(Slip{set.Type(),
                   set.Dsi(),
                   first.Line,
                   first.Row,
                   set.Title(),
                   {},
                   isMeant ? scenario : Profile::CommonData},
              "# go to others than #, who lives on them in the scenario #. # ##.", left,
              FirstNameOf(plan, OtherOf(owner)), std::string(ProfileName(scenario)),
              std::string(isMeant ? "There enter" : "Enter"), entries,
              std::string(isMeant ? "" : ", or 0 when others receive it"));
}

void CheckHeirsOfPlans(const Plan& plan, Person owner, Slips& slips) {
    for (int type = Line::Ira; type <= Line::OtherRetirementPlan; ++type) {
        for (const EnteredSet& account : SetsOf(plan, type)) {
            const double left = account(type, 0) * ShareOfOthers(plan, owner, account.Dsi());
            if (left < kNotable || SavesForEducation(plan, type, account.Dsi()) ||
                HasOwnEntriesIn(plan, DeathProfile(owner), account, type)) {
                continue;
            }
            AdvisedEntries less(plan, type);
            less.Add(type, 0, DecimalText(RoundHalfUp(account(type, 0) - left)));
            TellOfHeirs(plan, owner, account, GroupedText(left) + " of this plan", less, slips);
        }
    }
}

// What pays rent, where none of it is left to the spouse.
void CheckHeirsOfProperty(const Plan& plan, Person owner, int death, Slips& slips) {
    for (const int type : {Line::RentalHome, Line::LimitedPartnership, Line::PassiveRealEstate}) {
        for (const EnteredSet& property : SetsOf(plan, type)) {
            const double rent = property(Line::CashReceipts, death);
            if (rent < 1 || property(type, death) < kNotable ||
                ShareOfOthers(plan, owner, property.Dsi()) < 1 ||
                HasOwnEntriesIn(plan, DeathProfile(owner), property, Line::CashReceipts)) {
                continue;
            }
            AdvisedEntries none(plan, type);
            for (const int line :
                 {Line::CashReceipts, Line::PropertyIncome, Line::PropertyExpenses, type}) {
                if (property(line, death) != 0) none.Add(line, death, "0");
            }
            if (property(Line::BusinessRentalLoans, LoanField::Amount) > 0) {
                none.Add(Line::BusinessRentalLoans, LoanField::Amount, "0");
            }
            TellOfHeirs(plan, owner, property, GroupedText(rent) + " a year from this property",
                        none, slips);
        }
    }
}

}  // namespace

void CheckBequests(const Plan& plan, const EnteredSet& costs, Slips& slips) {
    constexpr int kOfFirstDeath[] = {4, 6};  // client, spouse
    if (!HasSpouse(plan) || WillOf(plan) != WillCode::Simple) return;
    for (const int row : kOfFirstDeath) {
        const double share = costs(Line::EstateCosts, row);
        if (share <= 0 || share > 100) continue;
        slips.Add(
            costs, Line::EstateCosts, row,
            "A charity receives #% of what the spouse leaves over, and the simple will leaves "
            "over nothing. Enter dollars under Charity: Client First and Charity: Spouse "
            "First, or 0, or choose another Kind of Will under Misc Planning Info.",
            DecimalText(share));
    }
}

void CheckStateTaxOfEstates(const Plan& plan, Slips& slips) {
    // An entry counts at all later deaths, and some states end their tax.
    const auto law = StateEstateTaxOf(plan, plan.FirstPlanYear() + 1);
    const std::vector<EnteredSet> entered = SetsOf(plan, Line::StateDeathTax);
    if (!law || (!entered.empty() && entered.front().IsEntered(Line::StateDeathTax, 0))) return;
    const Slip slip{Line::StateDeathTax, 0, Line::StateDeathTax, 0, "State Death Tax", {}};
    const double owned = OwnedAt(plan, 1);
    if (law->RateFromHeirs > 0) {
        if ((owned - law->Free) * law->RateFromHeirs / 100 < kNotable) return;
        return slips.Add(
            slip,
            "# takes #% of what children inherit, and the plan doesn't count it. Enter # as State "
            "Death Tax Method and # under % or Amount: Client First and Spouse Second. Under Added "
            "Base goes, with a minus sign, what they receive free of it: life insurance#. 0 as "
            "method leaves the tax out.",
            std::string(law->State->Name), DecimalText(law->RateFromHeirs), law->Method,
            DecimalText(law->RateFromHeirs),
            law->Free > 0 ? ", and " + DecimalText(law->Free) + " for each child" : "");
    }
    if (owned + InsuranceAt(plan, 1) <= law->Free) return;
    constexpr int kAmount = 1;
    slips.Add(slip,
              "# taxes estates above #, and the plan doesn't count it. Enter # as State Death Tax "
              "Method#. 0 leaves the tax out.",
              std::string(law->State->Name), law->Free, law->Method,
              law->Method == kAmount ? ", and the tax of each estate below it" : "");
}

void CheckWillInScenarios(const Plan& plan, Slips& slips) {
    if (!HasSpouse(plan) || WillOf(plan) != WillCode::ByOwner) return;
    for (const Person person : EachPerson) {
        CheckHeirsOfPlans(plan, person, slips);
        const int scenario = DeathProfile(person);
        const int death =
            EventYearFrom(plan, scenario, plan.FirstPlanYear()) - plan.CalendarYear(0);
        if (death < 1 || death > plan.PlanYears()) continue;
        CheckHeirsOfProperty(plan, person, death, slips);
        const auto gifts = plan.SetLinesOf(scenario, Line::GiftsPaidInCash);
        if (std::ranges::any_of(gifts, [&](int setLine) {
                return !IsCommonData(plan.SetLine(setLine).ProfileMark) &&
                       FilledEntries(plan.SetLineTexts(setLine))[death];
            })) {
            continue;
        }
        double left = 0;
        bool isMeant = true;
        for (const EnteredSet& set : SavingsOfOthers(plan, person)) {
            left +=
                set(set.Type() + BalanceOffset, death - 1) * ShareOfOthers(plan, person, set.Dsi());
            isMeant &= set.IsEntered(Line::Characteristics, CharacteristicsField::ShareToSpouse);
        }
        left = RoundToMultiple(left, 1000);
        if (left < kNotable) continue;
        const std::string name = ProfileName(scenario);
        slips.Add(
            Slip{Line::GiftsPaidInCash,
                 Slip::NewSet,
                 Line::GiftsPaidInCash,
                 death,
                 "Gifts Paid in Cash",
                 {},
                 scenario},
            "By the will # of #'s savings go to others than #, but in the scenario # they stay "
            "in the household. Enter $# in #, or #.",
            left, FirstNameOf(plan, person), FirstNameOf(plan, OtherOf(person)), name,
            DecimalText(left), plan.CalendarYear(death),
            isMeant ? std::string("0 when they may stay")
                    : "100 as % Left to Spouse at Death where " +
                          FirstNameOf(plan, OtherOf(person)) + " receives them");
    }
}

}  // namespace zintra
