/*
 * Steps that the income tax rules of several states share: interest, retirement plans, the split
 * of a line by owner, itemized deductions and lump sums. Most of them start from the lines of the
 * year, and where a line is too coarse they go through the data sets behind it and weigh each by
 * owner, percentage or plan rules. They return amounts and leave the lines as they are, so a
 * state's procedure decides where a result goes.
 */
#include "tax/state_return.h"

#include "core/retirement_terms.h"
#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/itemized_deductions.h"

namespace zintra {

namespace {

// How a state treats a retirement plan, as the planner enters it.
namespace PlanRules {
constexpr int Neither = 0;  // contributions aren't deducted, withdrawals aren't taxed
constexpr int AsFederal = 1;
// 2: contributions are deducted, withdrawals aren't taxed.
}  // namespace PlanRules

// A plan without an entry counts as AsFederal, so it adds nothing to UndeductedContributions or
// UntaxedWithdrawals.
int PlanRulesOf(const Plan& household, int dsi) {
    constexpr int kRulesField = 1;
    const int setLine = household.FindSetLine(Line::StatePlanClass, dsi);
    return setLine == 0 ? PlanRules::AsFederal
                        : RoundToInt(household.GetSetLineValue(setLine, kRulesField));
}

// Sums the retirement plans' part of a line that falls under chosen rules.
template <typename Matches>
double SumOfPlans(const YearValues& year, const Plan& household, int line, Matches matches) {
    double sum = 0;
    for (const int setLine : household.SetLinesOf(line)) {
        const SetLineRecord& set = household.SetLine(setLine);
        // A line can also hold sets that aren't retirement plans; these are left out whatever
        // their rules.
        if (IsRetirementPlan(set.SetType) && matches(PlanRulesOf(household, set.Dsi))) {
            sum += household.GetSetLineValue(setLine, year.YearIndex);
        }
    }
    return sum;
}

// The client's and the spouse's share of a set.
PersonAmounts OwnedShares(Plan& household, int dsi) {
    const Ownership owner = OwnershipOf(household, dsi);
    return {owner.ShareOf(Person::Client), owner.ShareOf(Person::Spouse)};
}

// LinesOf indexes this by Person, so the client's row has to come first. The entries follow the
// order of the fields in PersonLines; as all are plain ints, the compiler wouldn't notice two that
// are swapped.
constexpr PersonLines kPersonLines[PersonCount] = {
    {Line::ClientWages, Line::ClientExemptWages, Line::ClientNoncashPay, Line::ClientDeferredPay,
     Line::ClientBusinessIncome, Line::ClientNoncashBusinessIncome, Line::ClientPensionIncome,
     Line::ClientRetirementContributions},
    {Line::SpouseWages, Line::SpouseExemptWages, Line::SpouseNoncashPay, Line::SpouseDeferredPay,
     Line::SpouseBusinessIncome, Line::SpouseNoncashBusinessIncome, Line::SpousePensionIncome,
     Line::SpouseRetirementContributions},
};

}  // namespace

double StateReturn::Carried(std::size_t what) const {
    // Run.State comes from the year before, and NextState already bears this year's state, which
    // ComputeStateTax sets before it calls a procedure. When the two differ, the amounts are
    // numbered by another state's rules and mean nothing here.
    return Run.State.State == Run.NextState.State ? Run.State.Amounts.at(what) : 0;
}

const PersonLines& LinesOf(Person person) {
    return kPersonLines[static_cast<std::size_t>(person)];
}

double InterestOfOtherStates(const YearValues& year) {
    return year[Line::FederalTaxFreeInterestCash] + year[Line::FederalTaxFreeInterestNoncash];
}

double InterestOfObligations(const YearValues& year) {
    return year[Line::StateTaxFreeInterestCash] + year[Line::StateTaxFreeInterestNoncash];
}

double StateTaxRefunds(const YearValues& year) {
    return year[Line::EnteredStateTaxRefund] + year[Line::TaxableStateTaxRefund];
}

double UndeductedContributions(const YearValues& year, const Plan& household) {
    // Only Neither counts: under rule 2 the state deducts the contributions just as the federal
    // return does.
    const auto undeducted = [](int rules) { return rules == PlanRules::Neither; };
    return SumOfPlans(year, household, Line::ClientRetirementContributions, undeducted) +
           SumOfPlans(year, household, Line::SpouseRetirementContributions, undeducted);
}

double UntaxedWithdrawals(const YearValues& year, const Plan& household, Person person) {
    return SumOfPlans(year, household, LinesOf(person).PensionIncome,
                      [](int rules) { return rules != PlanRules::AsFederal; });
}

PersonAmounts SplitByOwner(const YearValues& year, Plan& household, int line,
                           CountedShare counted) {
    PersonAmounts amounts;
    for (const int setLine : household.SetLinesOf(line)) {
        const int dsi = household.SetLine(setLine).Dsi;
        // The counted share is applied before the owners' shares. A set of 1,000 with 40 percent
        // counted, owned half and half, gives 400 and so 200 to each person.
        const double value =
            ShareOf(household, dsi, counted) * household.GetSetLineValue(setLine, year.YearIndex);
        const PersonAmounts shares = OwnedShares(household, dsi);
        amounts.Client += shares.Client * value;
        amounts.Spouse += shares.Spouse * value;
    }
    return amounts;
}

// Percentage and Remainder divide the same line without a gap: a set of 800 with 25 percent
// entered gives 200 to one and 600 to the other.
double CountedPart(const Plan& household, int line, int yearIndex, CountedShare counted,
                   int excludedSetType) {
    double part = 0;
    for (const int setLine : household.SetLinesOf(line)) {
        const SetLineRecord& set = household.SetLine(setLine);
        if (set.SetType == excludedSetType) continue;
        part +=
            ShareOf(household, set.Dsi, counted) * household.GetSetLineValue(setLine, yearIndex);
    }
    return part;
}

double ItemizedWithoutTaxes(const StateReturn& state, double taxes, double kept) {
    const YearValues& year = state.Year;
    // `kept` is added here so that it shares in the reduction like the other deductions.
    const double deductions =
        year[Line::GrossDeductions] + year[Line::RealEstateTax] + year[Line::OtherTaxes] + kept;
    // Medical costs, investment interest and casualty losses are exempt from the reduction for
    // high incomes, so they are taken out of its base but stay in the deductions.
    const double reducible =
        NotNegative(deductions - year[Line::Medical] - ItemizedInvestmentInterest(year) -
                    year[Line::CasualtyLoss]);
    // The reduction is computed with the taxes in its base, as the federal return has them there,
    // and then only the part that falls on the other deductions is taken off. With 30,000
    // reducible, 10,000 of taxes and a reduction of 2,000, three quarters or 1,500 are taken off.
    const double reduction = HighIncomeReduction(reducible + taxes, year[Line::AdjustedGrossIncome],
                                                 state.Run.Federal.ItemizedPhaseOutFrom,
                                                 state.Run.Federal.HighIncomeShare);
    return deductions - reduction * CappedRatio(reducible, reducible + taxes);
}

bool HasLumpSums(const YearValues& year) {
    return year[Line::ClientLumpSum] + year[Line::SpouseLumpSum] > 0;
}

// Each recipient's distribution is taxed by itself under the same rules, and only then are the
// three taxes added up.
LumpSumTaxes LumpSumTaxesOfBoth(const StateReturn& state, const LumpSumRules& rules) {
    LumpSumTaxes taxes;
    if (!HasLumpSums(state.Year)) return taxes;
    for (const Recipient recipient : {Recipient::Client, Recipient::Spouse}) {
        const LumpSumTaxes one =
            LumpSumDistributionTax(state.Household(), state.Year, recipient, rules);
        taxes.CapitalGain += one.CapitalGain;
        taxes.AveragingTax += one.AveragingTax;
        taxes.ElectionTax += one.ElectionTax;
    }
    return taxes;
}

}  // namespace zintra
