#include "entry/distribution_start.h"

#include "core/characteristics.h"
#include "core/dates.h"
#include "core/personal_dates.h"
#include "core/retirement_terms.h"
#include "entry/derivation.h"
#include "entry/evaluation.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kRequiredMinimum = 7;  // withdrawal code

// Entry indexes of the plan's terms, its first item.
struct WithdrawalTerms {
    int Share;  // of the earnings, or of the own contributions that is deductible
    int FirstYear;
    int Code;
};
constexpr WithdrawalTerms kPersonalTerms{PersonalTerm::EarningsShare, PersonalTerm::FirstWithdrawal,
                                         PersonalTerm::WithdrawalCode};
constexpr WithdrawalTerms kCompanyTerms{CompanyTerm::OwnShareDeductible,
                                        CompanyTerm::FirstWithdrawal, CompanyTerm::WithdrawalCode};

// Plans whose withdrawals are entered by year have no such terms.
bool HasWithdrawalTerms(int setType) {
    return setType >= Line::Ira && setType <= Line::CompanyRetirementPlan;
}
const WithdrawalTerms& TermsOf(int setType) {
    return setType == Line::CompanyRetirementPlan ? kCompanyTerms : kPersonalTerms;
}

bool EnterYear(LoadedSet& set) {
    const int year =
        YearOfFirstDistribution(set.Owner(), set.Characteristic(CharacteristicsField::Owner));
    const int row = TermsOf(set.SetType()).FirstYear;
    if (set.ItemLayout[0].Editable == 0 || set.ItemValues(0, row) == year) return false;
    return EnterItemText(set, 0, row, std::to_string(year)).Changed;
}

}  // namespace

int FirstWithdrawalRow(int setType) {
    return TermsOf(setType).FirstYear;
}

// The dates that the plan computes with are years; only the entered one has a month.
int YearOfHalfBirthday(const Plan& plan, Person person, int age) {
    constexpr int kLastMonthOfFirstHalf = 6;
    const int month = SplitDateNumber(EnteredDate(plan, PersonalDate::BirthYear, person)).Month;
    return RoundToInt16(DateOf(plan, PersonalDate::BirthYear, person)) + age +
           (month > kLastMonthOfFirstHalf ? 1 : 0);
}

int YearOfFirstDistribution(const Plan& plan, Person person) {
    constexpr int kAge = 70;
    return YearOfHalfBirthday(plan, person, kAge);
}

int YearOfFirstDistribution(const Plan& plan, double ownerCode) {
    return YearOfFirstDistribution(plan, OwnershipOfCode(plan, ownerCode).Earner);
}

bool FollowsFromBirth(const Plan& plan, Person person, double withdrawalYear) {
    constexpr int kAge = 70;
    return withdrawalYear == YearOfFirstDistribution(plan, person) ||
           withdrawalYear == RoundToInt16(DateOf(plan, PersonalDate::BirthYear, person)) + kAge;
}

bool CheckMRDYear(LoadedSet& set) {
    if (!HasWithdrawalTerms(set.SetType()) || !BelongsToProfile(set)) return false;
    const int row = FirstWithdrawalRow(set.SetType());
    const bool isOpen = GetEntryText(set.ItemTexts[0], row).empty() && set.ItemValues(0, row) == 0;
    return isOpen ? EnterYear(set) : MRDwdYear(set);
}

bool MRDwdYear(LoadedSet& set) {
    if (!HasWithdrawalTerms(set.SetType()) || !BelongsToProfile(set)) return false;
    return set.ItemValues(0, TermsOf(set.SetType()).Code) == kRequiredMinimum && EnterYear(set);
}

void RecalcMRD(LoadedSet& set, const EntryKinds& kinds) {
    if (!HasWithdrawalTerms(set.SetType())) return;
    const WithdrawalTerms& terms = TermsOf(set.SetType());
    const int owner = kinds.PlanOwnerCode;
    if (owner == OwnerCode::Client || owner == OwnerCode::Spouse) {
        EnterItemText(set, set.CharacteristicsItem(), CharacteristicsField::Owner,
                      std::to_string(owner));
    }
    EnterItemText(set, 0, terms.Share, "100");
    EnterItemText(set, 0, terms.Code, std::to_string(kRequiredMinimum));
    EnterYear(set);
    FillEntryDefaults(set, kinds);
}

}  // namespace zintra
