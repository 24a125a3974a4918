#include "consolidation/annuity.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "consolidation/annuity_events.h"
#include "consolidation/plan_payout.h"
#include "consolidation/set_values.h"
#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Result {
    Value = 0,  // at the end of the year
    TaxedEarnings = 1,
    Premiums = 2,
    CashPaid = 3  // taxed and untaxed part
};

// --- Persons ----------------------------------------------------------------------------------

// Nobody of the household where the planner entered another person's birth date.
Person AnnuitantOf(const SetWork& work, int number) {
    const double entered = work.Item(AnnuityItem::Terms, AnnuityTermField::Annuitants + number);
    if (entered == 1) return Person::Client;
    if (entered == 2) return Person::Spouse;
    if (entered != 0) return Person::Nobody;
    const Person owner = OwnerOf(work);
    return number == 0 ? owner : OtherOf(owner);
}

// For a person without a birth date somebody of 40 is assumed.
void SetBirthDates(const SetWork& work) {
    constexpr int kUsualAge = 40;
    for (int number = 0; number < 2; ++number) {
        const Person annuitant = AnnuitantOf(work, number);
        double& born = work.Item(AnnuityItem::BirthDates, number);
        born = annuitant == Person::Nobody
                   ? work.Item(AnnuityItem::Terms, AnnuityTermField::Annuitants + number)
                   : DateOf(work.Household, PersonalDate::BirthYear, annuitant);
        if (born <= 0) born = work.Household.FirstPlanYear() - kUsualAge;
    }
}

int DeathOfAnnuitant(const SetWork& work, int number) {
    return work.Death(AnnuitantOf(work, number));
}

// --- Build-up ---------------------------------------------------------------------------------

// What says when a contract pays, in the set or as the plan holds it.
struct PayoutStart {
    std::span<const double> Payments;
    std::span<const double> Terms;

    explicit PayoutStart(const SetWork& work)
        : Payments(work.Set.ItemValues.Row(AnnuityItem::Payments)),
          Terms(work.Set.ItemValues.Row(AnnuityItem::Terms)) {}
    PayoutStart(const Plan& plan, int dsi)
        : Payments(plan.SetLineValues(plan.FindSetLine(Line::AnnuityPayments, dsi))),
          Terms(plan.SetLineValues(plan.FindSetLine(Line::AnnuityPaymentTerms, dsi))) {}

    double Date() const {
        const double start = Terms[AnnuityTermField::StartingDate];
        return start != 0 ? start : Payments[AnnuityPaymentField::FirstDate];
    }
    bool LiesWithin(const Plan& plan) const {
        const double first = Payments[AnnuityPaymentField::FirstDate];
        return first > 0 && first < plan.FirstPlanYear() + plan.PlanYears() &&
               (Payments[AnnuityPaymentField::Amount] > 0 ||
                Payments[AnnuityPaymentField::Rate] > 0);
    }
};

AnnuityIntake IntakeOf(const Plan& plan, const PayoutStart& payout, const Ownership& owner) {
    AnnuityIntake intake;
    if (payout.LiesWithin(plan)) intake.LastDay = DayNumberFromDateNumber(payout.Date());
    const int death = GetDeathsOfOwners(plan, owner).first;
    const float before = DayNumberFromDate(plan.CalendarYear(death) - 1, 12, 31);
    if (death <= plan.PlanYears() && before < intake.LastDay) return {before, true};
    return intake;
}

class BuildUp {
  public:
    BuildUp(SetWork& work, bool paysOut)
        : work_(work),
          paysOut_(paysOut),
          payoutDay_(DayNumberFromDateNumber(PayoutStart(work).Date())),
          payoutYear_(static_cast<int>(PayoutStart(work).Date())),
          investment_(work.Item(AnnuityItem::Premiums, 0)),
          value_(investment_ + work.Item(AnnuityItem::Earnings, 0)) {
        events_.CollectAnnuityEvents(work.Household, work.Set.Dsi);
        // What came before the plan is in the opening value.
        const float begin = DayNumberFromDate(work.Household.FirstPlanYear(), 1, 1);
        while (HasEventUpTo(begin - 1)) ++next_;
    }

    AnnuityFund Run() {
        const Plan& plan = work_.Household;
        int last = work_.PlanYears();
        if (paysOut_) last = MinInt(last, payoutYear_ - plan.FirstPlanYear() + 1);
        const int death = GetDeathsOfOwners(work_).first;
        const bool diesBefore = death <= last;
        if (diesBefore) last = death - 1;

        work_.Result(Value, 0) = value_;
        for (int year = 1; year <= last; ++year) ComputeYear(year);
        if (diesBefore) PayOutAtDeath(death);
        return {value_, investment_, paysOut_ && !diesBefore, last};
    }

  private:
    bool HasEventUpTo(float day) const {
        return next_ < events_.Rows().size() && events_.Rows()[next_].Day <= day;
    }

    // Premiums earn half a year. In the year of the payout the value of the year before earns up
    // to that day.
    void ComputeYear(int year) {
        const int calendarYear = work_.Household.CalendarYear(year);
        const double premium = work_.Item(AnnuityItem::Premiums, year);
        const double rate = LargerOf(work_.Item(AnnuityItem::Earnings, year) / 100, -1);
        const float begin = DayNumberFromDate(calendarYear - 1, 12, 31);
        const float end = DayNumberFromDate(calendarYear, 12, 31);
        const bool payout = paysOut_ && calendarYear == payoutYear_;
        const float lastDay = payout ? payoutDay_ : end;
        const double days = end - begin;

        value_ += payout ? (std::pow(1 + rate, (lastDay - begin) / days) - 1) * value_
                         : (premium / 2 + value_) * rate;
        value_ += premium;
        investment_ += premium;
        for (; HasEventUpTo(lastDay); ++next_) {
            const AnnuityEvent& transfer = events_.Rows()[next_];
            const double share = (lastDay + 1 - transfer.Day) / days;
            value_ += (transfer.AfterTax + transfer.PreTax) * std::pow(1 + rate, share);
            investment_ += transfer.AfterTax;
        }
        work_.Result(Premiums, year) = premium;
        if (!payout) work_.Result(Value, year) = value_;
    }

    void PayOutAtDeath(int year) {
        work_.Result(CashPaid, year) = value_;
        work_.Result(TaxedEarnings, year) = value_ - investment_;
    }

    SetWork& work_;
    const bool paysOut_;
    const float payoutDay_;
    const int payoutYear_;
    double investment_;
    double value_;
    AnnuityEventTable events_;
    std::size_t next_ = 0;
};

// --- Payout -----------------------------------------------------------------------------------

AnnuityScenario ScenarioOf(const AnnuityPayout& payout, std::array<bool, 2> alive) {
    const bool first = payout.Lives[0] && alive[0];
    const bool second = payout.Lives[1] && alive[1];
    if (first == payout.Lives[0] && second == payout.Lives[1]) return AnnuityScenario::Expected;
    return first    ? AnnuityScenario::OnlyFirst
           : second ? AnnuityScenario::OnlySecond
                    : AnnuityScenario::Nobody;
}

// The year index of the last return on which premiums that nobody gets back are deducted. That is
// the one with the last payment that is guaranteed, else that of the death; of the last death of
// the household no year is computed.
int YearOfDeduction(const SetWork& work, const AnnuityPayout& payout, int death) {
    const Plan& plan = work.Household;
    const auto guaranteed =
        std::ranges::find_if(payout.Payments.rbegin(), payout.Payments.rend(),
                             [](const AnnuityPayment& payment) { return payment.Refund > 0; });
    const int last = guaranteed == payout.Payments.rend()
                         ? 0
                         : static_cast<int>(guaranteed->Date) - plan.CalendarYear(0);
    if (last >= death) return last;
    const int spouse = HasSpouse(plan) ? work.Death(Person::Spouse) : 0;
    const bool isLast = death >= MaxInt(work.Death(Person::Client), spouse);
    return isLast ? MaxInt(death - 1, 1) : death;
}

// The years between two deaths have one scenario.
void BookPayments(const SetWork& work, const AnnuityPayout& payout, const AnnuityFund& fund) {
    const std::array deaths{DeathOfAnnuitant(work, 0), DeathOfAnnuitant(work, 1)};
    const Plan& plan = work.Household;
    double investment = fund.Investment;
    if (fund.LastYear <= 0) {  // it has paid before the plan
        const int firstPayments = plan.CalendarYear(fund.LastYear);
        work.Result(Value, 0) =
            ComputeAnnuityYearValues(payout, AnnuityScenario::Expected, firstPayments,
                                     plan.CalendarYear(0), investment)
                .back()
                .Value;
    }
    int last = 0;
    for (int first = MaxInt(fund.LastYear, 1); first <= work.PlanYears(); first = last + 1) {
        last = work.PlanYears();
        for (const int death : deaths) {
            if (death > first) last = MinInt(last, death - 1);
        }
        const AnnuityScenario scenario = ScenarioOf(payout, {first < deaths[0], first < deaths[1]});
        const std::vector<AnnuityYear> years = ComputeAnnuityYearValues(
            payout, scenario, plan.CalendarYear(first), plan.CalendarYear(last), investment);
        for (int year = first; year <= last; ++year) {
            const AnnuityYear& values = years[static_cast<std::size_t>(year - first)];
            work.Result(Value, year) = values.Value;
            work.Result(CashPaid, year) += values.Payments;
            work.Result(TaxedEarnings, year) += values.Taxable;
        }
        const int deduction = YearOfDeduction(work, payout, first);
        if (scenario == AnnuityScenario::Nobody && deduction <= last) {
            work.Result(TaxedEarnings, deduction) -= investment;
            investment = 0;
        }
    }
}

}  // namespace

AnnuityFund ComputeAnnuitySchedule(SetWork& work, bool mayPayOut) {
    const bool paysOut = mayPayOut && PayoutStart(work).LiesWithin(work.Household);
    if (paysOut) SetBirthDates(work);
    AnnuityFund fund = BuildUp(work, paysOut).Run();
    const double entered = work.Item(AnnuityItem::Payments, AnnuityPaymentField::FundValue);
    if (entered != 0) fund.Value = entered;
    return fund;
}

AnnuityIntake IntakeOfAnnuity(const Plan& plan, int dsi) {
    return IntakeOf(plan, PayoutStart(plan, dsi), OwnershipOf(plan, dsi));
}

void ConsolidateAnnuity(SetWork& work) {
    const AnnuityIntake intake = IntakeOf(work.Household, PayoutStart(work), OwnershipOf(work));
    if (work.Set.MainSetLine() == 0 || intake != IntakeOfAnnuity(work.Household, work.Set.Dsi)) {
        FlagTransferPartners(work.Household, work.Set.Dsi);
    }
    const AnnuityFund fund = ComputeAnnuitySchedule(work);
    if (!fund.PaysOut) return;
    if (const auto payout = ComputeAnnuityPayout(work, fund)) {
        BookPayments(work, *payout, fund);
    } else {
        ComputeAnnuitySchedule(work, false);
    }
}

AnnuityAfterDeaths ValueAnnuity(Plan& plan, int dsi, int yearIndex) {
    const double value = plan.GetSetLineValue(plan.FindSetLine(Line::AnnuityValue, dsi), yearIndex);
    AnnuityAfterDeaths values{value, value, value};
    ConsolidationRun run(plan);
    LoadedSet set(plan);
    set.Open(Line::Annuities, dsi);
    SetWork work = PrepareWork(run, set);
    const double start = PayoutStart(work).Date();
    const int year = plan.CalendarYear(yearIndex);
    values.PaysOut = start > 0 && start < year + 1;
    if (!values.PaysOut) return values;

    const AnnuityFund fund = ComputeAnnuitySchedule(work);
    const auto payout = fund.PaysOut ? ComputeAnnuityPayout(work, fund) : std::nullopt;
    if (!payout || !payout->ForLife) return values;
    const auto valueWithout = [&](bool client, bool spouse) {
        std::array<bool, 2> alive{};
        for (int number = 0; number < 2; ++number) {
            const Person annuitant = AnnuitantOf(work, number);
            alive[static_cast<std::size_t>(number)] = !(client && annuitant == Person::Client) &&
                                                      !(spouse && annuitant == Person::Spouse);
        }
        double investment = 0;  // only the tax asks for it
        return ComputeAnnuityYearValues(*payout, ScenarioOf(*payout, alive), year, year, investment)
            .front()
            .Value;
    };
    values.ClientDead = valueWithout(true, false);
    values.SpouseDead = valueWithout(false, true);
    values.BothDead = valueWithout(true, true);
    return values;
}

}  // namespace zintra
