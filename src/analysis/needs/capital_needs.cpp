#include "analysis/needs/capital_needs.h"

#include <algorithm>

#include "analysis/needs/household.h"
#include "analysis/needs/saving.h"
#include "analysis/needs/summary.h"
#include "core/household.h"
#include "core/station.h"
#include "engine/cash_flow_assets.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kMonths = 12;

double Entered(double value, double usual) {
    return value > 0 ? value : usual;
}

// --- What the planner has settled ----------------------------------------------------------------

void AddSettings(const Plan& plan, NeedsTable& table) {
    constexpr double kUsualAge = 65;
    constexpr double kUsualShare = 50;
    constexpr int kReserve = 10;  // field of the planning information
    const auto setting = [&](int field) {
        return plan.GetLineValue(Line::CapitalNeedsSettings, field);
    };
    table.Plan(PlanCell::EnteredAgeWhenDisabilityEnds) =
        Entered(setting(CapitalNeedsField::AgeWhenDisabilityEnds), kUsualAge);
    table.Plan(PlanCell::EnteredShareOfPayToReplace) =
        Entered(setting(CapitalNeedsField::ShareOfPay), kUsualShare);
    table.Plan(PlanCell::MonthlyDisabilityIncomeAsEntered) =
        NotNegative(setting(CapitalNeedsField::DisabilityIncome));
    table.Plan(PlanCell::SumAtDeathAsEntered) = NotNegative(setting(CapitalNeedsField::SumAtDeath));
    table.Plan(PlanCell::MonthlySavingAsEntered) =
        NotNegative(setting(CapitalNeedsField::MonthlySaving));
    table.Plan(PlanCell::EnteredMonthlySavingBeforeTax) =
        NotNegative(setting(CapitalNeedsField::MonthlySavingBeforeTax));
    table.Plan(PlanCell::YearlyGrowthOfSaving) = setting(CapitalNeedsField::SavingGrowth);
    table.Plan(PlanCell::ReturnOnSaving) =
        Entered(setting(CapitalNeedsField::SavingReturn), table.Plan(PlanCell::DiscountRate));
    table.Plan(PlanCell::EnteredReserve) =
        NotNegative(plan.GetLineValue(Line::MiscPlanningInfo, kReserve));
}

// Saving lasts until the retirement of the person who earns; of two, of the one who retires first.
double YearsToEarn(const Plan& plan, NeedsTable& table) {
    const double client = table.Of(Person::Client, PersonCell::YearsToRetirement);
    const double spouse = table.Of(Person::Spouse, PersonCell::YearsToRetirement);
    const bool isDisability = plan.ActiveProfile >= Profile::ClientDisability;
    if (plan.ActiveProfile == Profile::ClientDeath) return spouse;
    if (isDisability && table.Plan(PlanCell::HasASpouse) != 0) return std::min(client, spouse);
    return client;
}

void AddPriceLevel(int years, NeedsTable& table) {
    table[0][Need::PriceLevel] = 1;
    for (int i = 1; i <= years; ++i) {
        const NeedsYear year = table[i];
        year[Need::PriceLevel] = table[i - 1][Need::PriceLevel] * (1 + year[Need::Inflation] / 100);
        year[Need::ReturnOnNewSavings] = table.Plan(PlanCell::ReturnOnSaving);
    }
}

double PayIn(const Plan& plan, Person person, int yearIndex) {
    const std::array lines =
        person == Person::Spouse
            ? std::array{Line::SpouseWages, Line::SpouseNoncashPay, Line::SpouseExemptWages}
            : std::array{Line::ClientWages, Line::ClientNoncashPay, Line::ClientExemptWages};
    double pay = 0;
    for (const int line : lines) pay += plan.GetLineValue(line, yearIndex);
    return pay;
}

// The share of the last years' pay that a retired person would want to replace. Who stops working
// before he retires compares with what he earned until then.
void AddPayToReplace(const Plan& plan, Person person, int years, NeedsTable& table) {
    int last = WholeYears(table.Of(person, PersonCell::YearsToRetirement));
    if (last > years) return;
    while (last > 0 && PayIn(plan, person, last) == 0) --last;
    const int averaged =
        std::min(WholeYears(table.Of(person, PersonCell::YearsOfPayToAverage)), last);
    if (averaged <= 0) return;
    double pay = 0;
    for (int year = last - averaged + 1; year <= last; ++year) pay += PayIn(plan, person, year);
    table.Of(person, PersonCell::PayToReplace) =
        table.Of(person, PersonCell::ShareOfPayToReplace) / 100 * pay / averaged;
}

// --- What closes the gap -------------------------------------------------------------------------

class Recommendation {
  public:
    Recommendation(const Plan& plan, int years, NeedsTable& table);

    // Fills in the answers; returns the year in which the least is left.
    int Find();

  private:
    SavingResult AnswerForRetirement();
    SavingResult AnswerForDeath();
    SavingResult AnswerForDisability();
    SavingResult SolveFrom(const Saving& saving);
    void AddWhatIsStillLacking();
    Deposits DuringDisability() const;

    Deposits MonthlySaving(double monthly = 0) const {
        return {1, savingYears_, monthly * kMonths, savingGrowth_};
    }
    int IndexOf(double calendarYear) const {
        return std::clamp(WholeYears(calendarYear) - WholeYears(Cell(PlanCell::YearBeforePlan)), 1,
                          years_);
    }
    double& Cell(int place) const { return table_.Plan(place); }
    int AtEvent() const { return IndexOf(Cell(PlanCell::YearOfEvent)); }
    Person Disabled() const {
        return profile_ == Profile::SpouseDisability ? Person::Spouse : Person::Client;
    }

    const int profile_;
    const int years_;
    NeedsTable& table_;
    int savingYears_ = 0;
    int firstTested_ = 1;
    double savingGrowth_ = 1;
    double savingAsEntered_ = 0;
};

// Years before the end of the saving aren't looked at: money may be short while it is still being
// saved. Where saving goes on to the end, every year counts.
Recommendation::Recommendation(const Plan& plan, int years, NeedsTable& table)
    : profile_(plan.ActiveProfile), years_(years), table_(table) {
    const int wanted = WholeYears(Cell(PlanCell::WantedLastSavingYear));
    savingYears_ = wanted >= 1 && wanted < years ? wanted : years;
    firstTested_ = savingYears_ < years ? savingYears_ : 1;
    savingGrowth_ = 1 + Cell(PlanCell::YearlyGrowthOfSaving) / 100;
    savingAsEntered_ = Cell(PlanCell::MonthlySavingAsEntered);
    Cell(PlanCell::NumberOfSavingYears) = savingYears_;
}

int Recommendation::Find() {
    SavingPlan plan(table_, years_, firstTested_);
    const SavingResult without = plan.Simulate({SavingBlock::Retirement, {}, {}});
    if (without.Enough()) return without.CriticalYear;

    const SavingResult monthly = plan.Solve({SavingBlock::Retirement, MonthlySaving(), {}});
    Cell(PlanCell::MonthlySavingNeeded) = monthly.Amount / kMonths;
    Cell(PlanCell::LastMonthlySaving) = monthly.LastAmount / kMonths;

    const SavingResult beforeTax = plan.Solve({SavingBlock::BeforeTax, MonthlySaving(), {}, true});
    Cell(PlanCell::MonthlySavingNeededBeforeTax) = beforeTax.Amount / kMonths;
    Cell(PlanCell::LastMonthlySavingBeforeTax) = beforeTax.LastAmount / kMonths;

    const bool isEvent = Cell(PlanCell::KindOfScenario) != 0;
    const bool isDisability = profile_ >= Profile::ClientDisability;
    if (isDisability) {
        Cell(PlanCell::MonthlyDisabilityIncomeNeeded) =
            plan.Solve({SavingBlock::Today, DuringDisability(), {}}).Amount / kMonths;
    } else if (isEvent) {
        Cell(PlanCell::SumNeededAtDeath) =
            SolveFrom({SavingBlock::Today, {AtEvent(), AtEvent()}, {}}).Amount;
    } else if (table_.Of(Person::Client, PersonCell::RetirementYear) <= Cell(PlanCell::LastYear)) {
        const int retirement = IndexOf(table_.Of(Person::Client, PersonCell::RetirementYear));
        Cell(PlanCell::SumNeededAtRetirement) =
            SolveFrom({SavingBlock::Today, {retirement, retirement}, {}, false, true}).Amount;
    }
    Cell(PlanCell::SumNeededToday) =
        plan.Solve({SavingBlock::Today, {1, 1}, {}, false, true}).Amount;

    if (!isEvent) return AnswerForRetirement().CriticalYear;
    const SavingResult answer = isDisability ? AnswerForDisability() : AnswerForDeath();
    AddWhatIsStillLacking();
    return answer.CriticalYear;
}

// An amount that comes too late for the first years is measured by those from then on.
SavingResult Recommendation::SolveFrom(const Saving& saving) {
    const SavingResult result = SavingPlan(table_, years_, firstTested_).Solve(saving);
    if (result.Enough() || saving.Asked.First <= firstTested_) return result;
    return SavingPlan(table_, years_, saving.Asked.First).Solve(saving);
}

// What the planner has settled can be too low, and money can lack before the event.
void Recommendation::AddWhatIsStillLacking() {
    for (int year = firstTested_; year <= years_; ++year) {
        const double lacking =
            Cell(PlanCell::EmergencyReserve) - table_[year][Need::ScenarioSavingMargin];
        if (lacking < 1 || lacking <= Cell(PlanCell::StillLacking)) continue;
        Cell(PlanCell::StillLacking) = lacking;
        Cell(PlanCell::YearStillLacking) = Cell(PlanCell::YearBeforePlan) + year;
    }
}

// From the event until the benefits of an insurance end.
Deposits Recommendation::DuringDisability() const {
    const double end = Cell(PlanCell::AgeWhenDisabilityEnds);
    const int last = WholeYears(end - table_.Of(Disabled(), PersonCell::Age)) + 1;
    return {AtEvent(), last < AtEvent() || last > years_ ? years_ : last};
}

// What the planner has settled is shown as long as it is enough.
SavingResult Recommendation::AnswerForRetirement() {
    const double needed = Cell(PlanCell::MonthlySavingNeeded);
    const double beforeTax = Cell(PlanCell::MonthlySavingBeforeTaxAsEntered);
    const bool isSettled = savingAsEntered_ > 0;
    Cell(PlanCell::RecommendedMonthlySaving) = isSettled ? savingAsEntered_ : needed;
    Cell(PlanCell::RecommendedMonthlySavingBeforeTax) =
        isSettled && beforeTax > 0 ? beforeTax : Cell(PlanCell::MonthlySavingNeededBeforeTax);
    return SavingPlan(table_, years_, firstTested_)
        .Simulate({isSettled ? SavingBlock::Today : SavingBlock::Retirement,
                   MonthlySaving(std::max(needed, savingAsEntered_)),
                   {}});
}

SavingResult Recommendation::AnswerForDeath() {
    const double sum = Cell(PlanCell::SumAtDeathAsEntered);
    const Deposits atDeath{AtEvent(), AtEvent(), sum};
    Cell(PlanCell::RecommendedMonthlySaving) = savingAsEntered_;
    Cell(PlanCell::RecommendedSumAtDeath) = sum;
    SavingPlan plan(table_, years_, firstTested_);
    const Deposits saving = MonthlySaving(savingAsEntered_);
    if (sum > 0 && savingAsEntered_ > 0) {
        return plan.Simulate({SavingBlock::Scenario, atDeath, saving});
    }
    if (sum > 0) {
        const SavingResult monthly = plan.Solve({SavingBlock::Scenario, saving, atDeath});
        Cell(PlanCell::RecommendedMonthlySaving) = monthly.Amount / kMonths;
        return monthly;
    }
    const SavingResult needed = SolveFrom({SavingBlock::Scenario, atDeath, saving});
    Cell(PlanCell::RecommendedSumAtDeath) = needed.Amount;
    return needed;
}

SavingResult Recommendation::AnswerForDisability() {
    const double income = Cell(PlanCell::MonthlyDisabilityIncomeAsEntered);
    Deposits insured = DuringDisability();
    insured.Amount = income * kMonths;
    const Deposits saving = MonthlySaving(savingAsEntered_);
    Cell(PlanCell::RecommendedMonthlySaving) = savingAsEntered_;
    Cell(PlanCell::RecommendedMonthlyDisabilityIncome) = income;
    SavingPlan plan(table_, years_, firstTested_);
    if (income > 0 && savingAsEntered_ > 0) {
        return plan.Simulate({SavingBlock::Scenario, insured, saving});
    }
    const auto saveBeside = [&](const Deposits& benefit) {
        const SavingResult monthly = plan.Solve({SavingBlock::Scenario, saving, benefit});
        Cell(PlanCell::RecommendedMonthlySaving) = monthly.Amount / kMonths;
        return monthly;
    };
    if (income > 0) return saveBeside(insured);

    const Saving question{SavingBlock::Scenario, insured, saving};
    const SavingResult needed = savingAsEntered_ > 0 ? SolveFrom(question) : plan.Solve(question);
    Cell(PlanCell::RecommendedMonthlyDisabilityIncome) = needed.Amount / kMonths;
    if (needed.Enough() || savingAsEntered_ > 0) return needed;

    // Money lacks before the disability: insure what is needed then, and save for the rest.
    const NeedsYear paid = table_[std::max(insured.First - 1, 1)];
    const double share = Cell(PlanCell::ShareOfPayNeededAfterADisability) / 100;
    const double need = share * paid[FigureOf(Disabled(), Need::ClientPay)];
    Cell(PlanCell::RecommendedMonthlyDisabilityIncome) = need / kMonths;
    insured.Amount = need;
    return saveBeside(insured);
}

// --- The whole analysis --------------------------------------------------------------------------

// Accounts whose owner is too young to draw on them: capital that can't pay anything yet.
double AccountsOutOfReach(const Plan& plan, int year, NeedsTable& table) {
    double balances = 0;
    for (const Person person : EachPerson) {
        if (year >= FreeWithdrawalYear(plan, person)) continue;
        balances += table[year][FigureOf(person, Need::ClientIras)] +
                    table[year][FigureOf(person, Need::ClientBasisOfIras)];
    }
    return RoundHalfUp(balances);
}

// When money runs out for good, and the worst of the years before in which it lacks for a while. At
// those of saving the question of what is needed doesn't look.
void AddYearsWithoutCapital(const Plan& plan, int years, NeedsTable& table) {
    const auto lacking = [&](int year) {
        return RoundHalfUp(table[year][Need::Shortfall]) -
               RoundHalfUp(table[year][Need::CapitalBeforeShortfall]);
    };
    const double yearBefore = table.Plan(PlanCell::YearBeforePlan);
    int last = years;  // with capital
    while (last > 0 && lacking(last) >= 1) --last;
    if (last < years) table.Plan(PlanCell::YearWhenCapitalIsUsedUp) = yearBefore + last + 1;

    for (int year = 1; year <= std::min(last, years - 1); ++year) {
        if (RoundHalfUp(table[year][Need::Shortfall]) < 1) continue;
        const double outOfReach = AccountsOutOfReach(plan, year, table);
        const double shortage = lacking(year) + outOfReach;
        if (shortage < 1 || shortage <= table.Plan(PlanCell::EarlierShortage)) continue;
        table.Plan(PlanCell::EarlierShortage) = shortage;
        table.Plan(PlanCell::YearOfEarlierShortage) = yearBefore + year;
        table.Plan(PlanCell::AccountsOutOfReach) = outOfReach;
    }
}

void AddOutcome(int years, int criticalYear, NeedsTable& table) {
    constexpr double kShort = 1;
    constexpr double kLasts = 0;
    constexpr double kGrows = -1;
    const NeedsYear last = table[years];
    const bool lasts = last[Need::CapitalBeforeShortfall] >= last[Need::Shortfall];
    const bool grows = table[SummaryPlace::AllYears][Need::ExpensesBeyondIncome] < 0;
    table.Plan(PlanCell::Outcome) = !lasts ? kShort : grows ? kGrows : kLasts;

    const NeedsYear critical = table[criticalYear];
    const bool enough =
        critical[Need::Shortfall] == 0 &&
        critical[Need::CapitalBeforeShortfall] >= table.Plan(PlanCell::EmergencyReserve);
    table.Plan(PlanCell::CriticalYear) = table.Plan(PlanCell::YearBeforePlan) + criticalYear;
    table.Plan(PlanCell::OutcomeOfCriticalYear) = enough ? -1 : criticalYear < years ? 1 : 0;
}

}  // namespace

NeedsTable AnalyzeCapitalNeeds(const Plan& plan, const NeedsRules& rules, int computedYears) {
    NeedsTable table;
    DescribePlan(plan, computedYears, table);
    AddYearlyFigures(plan, computedYears, table);
    AddSettings(plan, table);
    const double savingYears =
        plan.GetLineValue(Line::CapitalNeedsSettings, CapitalNeedsField::SavingYears);
    table.Plan(PlanCell::SavingYearsOfScenario) = Entered(savingYears, YearsToEarn(plan, table));
    rules.FillCells(computedYears, table);

    const int years = WholeYears(table.Plan(PlanCell::YearsOfAnalysis));
    AddPriceLevel(years, table);
    for (const Person person : EachPerson) AddPayToReplace(plan, person, years, table);
    AddAverageRates(years, table);
    const int criticalYear = Recommendation(plan, years, table).Find();
    AddYearsWithoutCapital(plan, years, table);
    table.Plan(PlanCell::YearsThatThePlanLacks) = NotNegative(YearsToLastDeath(plan) - years);
    SumUpAllYears(rules, years, table);
    SumUpCriticalPeriod(rules, criticalYear, table);
    AddOutcome(years, criticalYear, table);
    return table;
}

void InstallCapitalNeeds(Station& station) {
    const NeedsRules rules(station.Disk.ReadProgramFile("KT41.QVN"),
                           station.Disk.ReadProgramFile("KT43.QVN"));
    const auto others = station.Steps.RunPostComputeAnalyses;
    station.Steps.RunPostComputeAnalyses = [rules, others](Plan& plan,
                                                           ComputationResults& results) {
        if (others) others(plan, results);
        const int years = plan.ProfileState[static_cast<std::size_t>(plan.CurrentProfile)][1];
        if (years < 1) return;
        const NeedsTable table = AnalyzeCapitalNeeds(plan, rules, years);
        results.Table(ResultTable::CapitalNeeds, plan.CurrentCase) =
            table.Rows(0, NeedsTable::PlanRows);
        results.Table(ResultTable::CapitalNeedsYears, plan.CurrentCase) =
            table.Rows(Need::Yearly, NeedsTable::YearlyRows);
    };
}

}  // namespace zintra
