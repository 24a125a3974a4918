// What the income tax of a state is computed from, and the steps that many states share.
//
// The federal return of the year comes first: its adjusted gross income and its itemized
// deductions without taxes (line 375) are there. What depends on the federal tax is that of the
// pass before.
#pragma once

#include "core/tables/year_tables.h"
#include "tax/federal_tax.h"
#include "tax/lump_sum.h"
#include "tax/set_lines.h"
#include "tax/tax_run.h"

namespace zintra {

struct StateReturn {
    YearValues& Year;  // results go to the lines 444 to 458 and 521 to 538
    const FederalYear& Federal;
    TaxRun& Run;

    Plan& Household() const { return Run.Household; }
    // What this state's return of the year before has handed on, by a number of the state's own; 0
    // in the first year of the plan and after a move from another state.
    double Carried(std::size_t what) const;
    void CarryOn(std::size_t what, double amount) { Run.NextState.Amounts.at(what) = amount; }

    // A table of data/states as it holds in the year.
    LawTable Law(std::string_view table) const { return LawOf(Run.Household, table, Year.Year); }
};

// --- Persons ---------------------------------------------------------------------------------

// The lines on which a person's income stands.
struct PersonLines {
    int Wages;
    int ExemptWages;  // without Social Security tax
    int NoncashPay;
    int DeferredPay;
    int BusinessIncome;
    int NoncashBusinessIncome;
    int PensionIncome;
    int RetirementContributions;
};
const PersonLines& LinesOf(Person person);

struct PersonAmounts {
    double Client = 0;
    double Spouse = 0;

    double Of(Person person) const { return person == Person::Spouse ? Spouse : Client; }
    double Sum() const { return Client + Spouse; }
    PersonAmounts& operator+=(const PersonAmounts& more) {
        Client += more.Client;
        Spouse += more.Spouse;
        return *this;
    }
};
// Those of both by a function of the person.
template <typename Amount>
PersonAmounts OfEach(const Amount& amount) {
    return {amount(Person::Client), amount(Person::Spouse)};
}

// --- Income ----------------------------------------------------------------------------------

// Interest that the federal return leaves out and a state taxes: that of other states' bonds. The
// home state's own stands on other lines.
double InterestOfOtherStates(const YearValues& year);
// Interest of U.S. obligations, which no state taxes.
double InterestOfObligations(const YearValues& year);
// Refunds of state and local income tax in the adjusted gross income.
double StateTaxRefunds(const YearValues& year);

// The planner can tell how the state treats a retirement plan. A plan without such rules is treated
// as on the federal return.
//
// Contributions that the federal return deducts and the state doesn't.
double UndeductedContributions(const YearValues& year, const Plan& household);
// A person's withdrawals that the federal return taxes and the state doesn't.
double UntaxedWithdrawals(const YearValues& year, const Plan& household, Person person);

// --- Parts of a line -------------------------------------------------------------------------

// The year's value of a line by the owner of each data set; half of joint property counts for each.
PersonAmounts SplitByOwner(const YearValues& year, Plan& household, int line,
                           CountedShare counted = CountedShare::Whole);
// The part of a line that counts for the state, without the sets of one type.
double CountedPart(const Plan& household, int line, int yearIndex, CountedShare counted,
                   int excludedSetType = 0);

// --- Deductions ------------------------------------------------------------------------------

// The federal itemized deductions without income and general sales taxes, after their part of the
// reduction for high incomes. `taxes` are those that the federal return deducts beside them, and
// `kept` is the part of its sales taxes that the state deducts as well.
double ItemizedWithoutTaxes(const StateReturn& state, double taxes, double kept = 0);

// --- Lump sums -------------------------------------------------------------------------------

// Whether there is anything to tax, so that others needn't look up schedules for it.
bool HasLumpSums(const YearValues& year);
// Separate tax on the lump-sum distributions of both persons.
LumpSumTaxes LumpSumTaxesOfBoth(const StateReturn& state, const LumpSumRules& rules);

}  // namespace zintra
