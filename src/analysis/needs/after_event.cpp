#include "analysis/needs/after_event.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "core/entry_texts.h"
#include "core/household.h"
#include "core/retirement_age.h"
#include "engine/entered_benefits.h"
#include "engine/slips/property_lines.h"
#include "engine/social_security_rules.h"

namespace zintra {

namespace {

double EnteredBenefits(const Plan& plan, Person person, int year) {
    return EnteredBenefitsOf(plan, person)[static_cast<std::size_t>(year)].Amount;
}

Person PersonOfEvent(const Plan& plan) {
    return IsAboutSpouse(plan.ActiveProfile) ? Person::Spouse : Person::Client;
}

int IndexOfEvent(const Plan& plan, NeedsTable& table) {
    return WholeYears(table.Plan(PlanCell::YearOfEvent)) - plan.CalendarYear(0);
}

class AfterDeath {
  public:
    AfterDeath(const Plan& plan, int years, NeedsTable& table)
        : plan_(plan),
          table_(table),
          dead_(DeathOf(plan, Person::Spouse) < DeathOf(plan, Person::Client) ? Person::Spouse
                                                                              : Person::Client),
          survivor_(dead_ == Person::Spouse ? Person::Client : Person::Spouse),
          death_(DeathOf(plan, dead_)),
          end_(std::min(years, DeathOf(plan, survivor_) - 1)) {}

    void Describe() {
        const int first = death_ + 1;  // the year of the death is also that of insurance
        if (!IsForTwo(plan_) || death_ < 1 || first > end_) return;
        const NeedsYear year = table_[first];
        Cell(AfterEvent::SpouseLivesOn) = survivor_ == Person::Spouse ? 1 : 0;
        Cell(AfterEvent::FirstYear) = plan_.CalendarYear(first);
        Cell(AfterEvent::SocialSecurity) = year[Need::SocialSecurity];
        Cell(AfterEvent::Pensions) = year[Need::Pensions];
        Cell(AfterEvent::LivingExpenses) = year[Need::LivingExpenses] - CostsThatComeOnce(first);
        Cell(AfterEvent::AlimonyThatStays) = plan_.GetLineValue(Line::AlimonyPaid, first);
        AddBenefits(first);
        AddPension(first);
    }

  private:
    double& Cell(int cell) { return table_.After(cell); }

    // Such as a funeral, or a car.
    double CostsThatComeOnce(int year) const {
        double once = 0;
        if (year >= end_) return once;
        for (const int line : {Line::Household, Line::RepairMaintenance, Line::Transportation,
                               Line::Vacations, Line::OtherMedical, Line::Personal}) {
            for (const int setLine : plan_.SetLinesOf(line)) {
                if (plan_.GetSetLineValue(setLine, year + 1) >= 1) continue;
                once += plan_.GetSetLineValue(setLine, year);
            }
        }
        return once;
    }

    // Children are only known to draw benefits where these are estimated.
    void AddBenefits(int first) {
        const bool estimated =
            SocialSecurityEntry(plan_, SocialSecurityField::AgeWorkBegan, dead_) != 0;
        if (estimated && EnteredBenefits(plan_, survivor_, end_) == 0) AddPause(first);
    }

    // A young survivor draws benefits with the children, and again when old.
    void AddPause(int first) {
        const auto draws = [&](int year) { return table_[year][Need::SocialSecurity] >= 1; };
        if (!draws(first)) return;
        int stop = first;
        while (stop <= end_ && draws(stop)) ++stop;
        int again = stop;
        while (again <= end_ && !draws(again)) ++again;
        if (again > end_) return;
        Cell(AfterEvent::BenefitsStop) = plan_.CalendarYear(stop);
        Cell(AfterEvent::BenefitsBeginAgain) = plan_.CalendarYear(again);
    }

    // Pensions go on in full until the planner enters what the survivor receives. Nobody thinks of
    // one that would only begin later. Its first year may have a few months of it.
    void AddPension(int first) {
        const int pension = FigureOf(dead_, Need::ClientOtherPensions);
        int begins = first;
        while (begins <= end_ && table_[begins][pension] < 1) ++begins;
        if (begins > end_) return;
        Cell(AfterEvent::PensionOfDead) = table_[std::min(begins + 1, end_)][pension];
        if (begins > first) Cell(AfterEvent::YearOfLaterPension) = plan_.CalendarYear(begins);
    }

    const Plan& plan_;
    NeedsTable& table_;
    const Person dead_;
    const Person survivor_;
    const int death_;
    const int end_;
};

// Who has hardly worked lately draws nothing for a disability, nor where the planner has entered
// the benefits of the old age alone. A 0 of the scenario's own means just that.
void DescribeLaterBenefits(const Plan& plan, Person disabled, int first, int years,
                           NeedsTable& table) {
    if (EnteredBenefitsOf(plan, disabled)[static_cast<std::size_t>(first)].IsOwn()) return;
    int begins = first;
    while (begins <= years && plan.GetLineValue(BenefitLine(disabled), begins) < 1) ++begins;
    if (begins > years) return;
    table.After(AfterEvent::LaterBenefitsBegin) = plan.CalendarYear(begins);
}

// Benefits of the disabled, and of the family: of children, and of the one who cares for them.
void DescribeDisability(const Plan& plan, int years, NeedsTable& table) {
    const Person disabled = PersonOfEvent(plan);
    const Person other = disabled == Person::Spouse ? Person::Client : Person::Spouse;
    const int event = IndexOfEvent(plan, table);
    const int first = event + 1;  // whole year of it
    const double born = table.Of(disabled, PersonCell::BirthYear);
    const auto isRetired = [&](int year) {
        return plan.CalendarYear(year) >= born + NormalRetirementAge(WholeYears(born));
    };
    if (first > years || isRetired(event) || EnteredBenefits(plan, disabled, first) > 0) return;
    const auto paidTo = [&](Person person, int in) {
        return plan.GetLineValue(BenefitLine(person), in);
    };
    if (paidTo(disabled, first) < 1) {
        return DescribeLaterBenefits(plan, disabled, first, years, table);
    }
    if (isRetired(first)) return;
    const int ownFrom = UsualYearOfBenefits(plan, other);  // before, it is for the children
    const auto ownOfOther = [&](int in) {
        const bool isOwn = plan.CalendarYear(in) >= ownFrom || EnteredBenefits(plan, other, in) > 0;
        return isOwn ? paidTo(other, in) : 0;
    };
    table.After(AfterEvent::DisabilityBenefits) =
        table[first][Need::SocialSecurity] - ownOfOther(first);
    const auto forFamily = [&](int in) {
        return table[in][Need::SocialSecurity] - ownOfOther(in) - paidTo(disabled, in);
    };
    if (forFamily(first) < 1) return;
    int last = first;
    while (last < years && forFamily(last + 1) >= 1) ++last;
    table.After(AfterEvent::DisabilityBenefitsForFamily) = forFamily(first);
    table.After(AfterEvent::LastYearOfFamilyBenefits) = plan.CalendarYear(last);
}

// Insurance and Social Security together rarely replace more of the pay.
bool IsHardToInsure(const Plan& plan, int years, NeedsTable& table) {
    constexpr double kMostOfPay = 0.7;
    constexpr int kMonths = 12;
    const Person disabled = PersonOfEvent(plan);
    const double more = table.Plan(PlanCell::RecommendedMonthlyDisabilityIncome) * kMonths;
    const int first = IndexOfEvent(plan, table) + 1;  // whole year of it
    if (more < 1 || first > years) return false;
    const double benefits = LargerOf(table.After(AfterEvent::DisabilityBenefits),
                                     EnteredBenefits(plan, disabled, first));
    return more + benefits + table[first][Need::DisabilityBenefits] >
           kMostOfPay * table.Plan(PlanCell::PayBeforeDisability);
}

// Child care, when it was the disabled who looked after the children.
double CostsOfDisability(const Plan& plan, int year) {
    const auto costs = [&] {
        return LivingExpenses(plan, year) + plan.GetLineValue(Line::MedicalPremium, year);
    };
    const double all = costs();
    const ProfileScope base(plan, Profile::CommonData);
    return NotNegative(all - costs());
}

// A pension that only begins later is entered as that of a whole working life.
void DescribePensionOfDisabled(const Plan& plan, int years, NeedsTable& table) {
    if (table.Plan(PlanCell::PayBeforeDisability) < 1) return;
    const Person disabled = PersonOfEvent(plan);
    const int line =
        disabled == Person::Spouse ? Line::SpousePensionIncome : Line::ClientPensionIncome;
    for (const EnteredSet& own : SetsOf(plan, line)) {
        if (own.HasOwnEntries(line)) return;
    }
    const int event = IndexOfEvent(plan, table);
    const int pension = FigureOf(disabled, Need::ClientOtherPensions);  // without retirement plans
    int begins = event;
    while (begins <= years && table[begins][pension] < 1) ++begins;
    if (begins == event || begins > years) return;
    table.After(AfterEvent::PensionOfDisabled) = table[std::min(begins + 1, years)][pension];
    table.After(AfterEvent::YearOfPensionOfDisabled) = plan.CalendarYear(begins);
}

// Only pay ends by itself with a death or a disability. What becomes of the firm of the
// self-employed is left to the planner.
void DescribeBusiness(const Plan& plan, int years, NeedsTable& table) {
    const Person person =
        table.Plan(PlanCell::PersonOfScenario) != 0 ? Person::Spouse : Person::Client;
    const int event = IndexOfEvent(plan, table);
    if (event < 1 || event >= years || table.Plan(PlanCell::NobodyLivesOn) != 0) return;
    const auto earned = [&](int line) {
        const ProfileScope base(plan, Profile::CommonData);
        return plan.GetLineValue(line, event) >= 1;
    };
    const int after = event + 1;
    for (const PropertyLines& kind : kFirms) {
        if (!earned(BusinessLine(person)) && !(kind.PaysWages && earned(WagesLine(person))))
            continue;
        for (const EnteredSet& firm : SetsOf(plan, kind.Type)) {
            const bool settled =
                firm.HasOwnEntries(kind.Value) || firm.HasOwnEntries(Line::DepreciableAsset);
            if (settled || OwnerOf(plan, firm.Dsi()) != person) continue;
            table.After(AfterEvent::BusinessThatStays) += firm(kind.Value, after);
        }
    }
}

// Plans in which nobody has entered any cash begin with some.
void DescribeCash(const Plan& plan, NeedsTable& table) {
    const ProfileScope base(plan, Profile::CommonData);
    const bool isEntered = plan.SetDirectory(Line::BeginningCash).Count > 0;
    table.After(AfterEvent::AssumedCash) =
        isEntered ? 0 : plan.GetLineValue(Line::BeginningCash, 1);
}

}  // namespace

void DescribeLifeAfterEvent(const Plan& plan, int years, NeedsTable& table) {
    DescribeCash(plan, table);
    AfterDeath(plan, years, table).Describe();
    if (plan.ActiveProfile >= Profile::ClientDisability) {
        DescribeDisability(plan, years, table);
        DescribePensionOfDisabled(plan, years, table);
        table.After(AfterEvent::CostsOfDisability) =
            CostsOfDisability(plan, std::clamp(IndexOfEvent(plan, table) + 1, 1, years));
        table.After(AfterEvent::IsHardToInsure) = IsHardToInsure(plan, years, table) ? 1 : 0;
    }
    if (table.Plan(PlanCell::KindOfScenario) != 0) DescribeBusiness(plan, years, table);
}

}  // namespace zintra
