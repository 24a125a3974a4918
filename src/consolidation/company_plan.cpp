// 401(k), 403(b) and other plans of an employer (consolidation class 13).
//
// Owner and company each pay in a share of the owner's pay, up to the limits of the year. Where
// they are too high together, the company gives way. From age 50 on the owner's catch-up
// contribution comes on top of both. Plans of one owner share what he may pay in himself. Where his
// own business is the company, its part is his money too.
#include <array>
#include <cmath>
#include <memory>
#include <optional>

#include "consolidation/plan_limits.h"
#include "consolidation/retirement_plan.h"
#include "consolidation/self_employed_earnings.h"
#include "consolidation/set_values.h"
#include "core/retirement_terms.h"
#include "entry/derivation.h"
#include "platform/number.h"

namespace zintra {

namespace {

// --- Kinds of plans ---------------------------------------------------------------------------

// 0 to 9; 10 more stand for the same with catch-up contributions, 23 and 24 for Roth 401(k) plans.
// A number of 100 or more is a limit of its own for the year.
enum Kind {
    Unlimited = 0,
    Regular = 1,
    TopHeavy = 2,
    Elective = 3,  // 401(k) and 403(b)
    Sep = 4,
    Section457 = 5,
    Section457Late = 6,  // with higher contributions in the last years before retirement
    SimpleMatching = 7,
    SimpleFixed = 8,  // contribution of the company
    SimpleChosen = 9
};

constexpr int kSmallestLimit = 100;

bool IsKnownKind(int kind) {
    return (kind >= 0 && kind < 20) || kind == 23 || kind == 24 || kind >= kSmallestLimit;
}

void CheckKind(const RetirementPlan& plan) {
    if (IsKnownKind(plan.Kind)) return;
    NoticeOf(plan.Work, "There is no kind of plan " + std::to_string(plan.Kind) +
                            ". It is treated as a plan without limits (0).");
}

Kind BaseKind(const RetirementPlan& plan) {
    if (plan.Roth) return Elective;
    const bool hasRules = IsKnownKind(plan.Kind) && plan.Kind < kSmallestLimit;
    return hasRules ? static_cast<Kind>(plan.Kind % 10) : Unlimited;
}

bool TakesCatchUp(const RetirementPlan& plan) {
    return plan.Roth || (plan.Kind >= 10 && plan.Kind < kSmallestLimit);
}

bool IsBeforeRetirement(const RetirementPlan& plan, int year) {
    const double retirementAge =
        DateOf(plan.Work.Household, PersonalDate::RetirementAge, plan.Owner);
    const double yearsLeft = retirementAge - AgeOf(plan, plan.Owner, year);
    return yearsLeft >= 1 && yearsLeft <= 3;
}

PlanRules RulesOf(const RetirementPlan& plan, int year) {
    switch (BaseKind(plan)) {
        case Unlimited:
            return PlanRules::Unlimited;
        case Regular:
        case TopHeavy:
            return PlanRules::DefinedContribution;
        case Elective:
            return PlanRules::Elective;
        case Sep:
            return PlanRules::Sep;
        case Section457:
            return PlanRules::Section457;
        case Section457Late:
            return IsBeforeRetirement(plan, year) ? PlanRules::Last457Years : PlanRules::Section457;
        default:
            return PlanRules::Simple;
    }
}

// --- Contributions ----------------------------------------------------------------------------

// What a person has paid into his plans of a year, as far as the law limits the sum.
struct OwnContributions {
    double Deferral = 0;
    double CatchUp = 0;
};
class ContributionsOfOwner {
  public:
    // 457 plans have a limit of their own.
    OwnContributions& Under(PlanRules rules) {
        return made_[rules == PlanRules::Section457 || rules == PlanRules::Last457Years ? 1 : 0];
    }

  private:
    std::array<OwnContributions, 2> made_;
};

class CompanyContributions {
  public:
    explicit CompanyContributions(const RetirementPlan& plan)
        : plan_(plan),
          household_(plan.Work.Household),
          kind_(BaseKind(plan)),
          catchUp_(plan.Work.Characteristic(CharacteristicsField::CatchUp)),
          entersCatchUp_(AllEntries(
              plan.Work, plan.Work.Set.CharacteristicsItem())[CharacteristicsField::CatchUp]),
          largestOwn_(catchUp_ < 0 ? std::floor(-catchUp_) : NoPlanLimit) {
        if (kind_ >= SimpleMatching) business_.emplace(household_);
    }

    // Adds the owner's own part to what he pays into earlier plans, which lowers the limits.
    PlanContributions Of(int yearIndex, ContributionsOfOwner& all) const {
        const int year = plan_.YearOf(yearIndex);
        if (!PaysIn(year)) return {};
        const PlanRules rules = RulesOf(plan_, year);
        PlanYearLimits limits = LimitsOf(rules, year);
        if (limits.Deferral == 0) return {};  // the law doesn't know such plans yet
        OwnContributions& made = all.Under(rules);
        if (limits.Deferral < NoPlanLimit) LowerLimits(rules, year, made, limits);

        const double business = business_ ? business_->Taxed(plan_.Owner, yearIndex) : 0;
        const double pay = NotNegative(WagesOf(yearIndex)) + business;
        const double counted = SmallerOf(pay, limits.Compensation);
        const double largest =
            SmallerOf(limits.Overall, RoundHalfUp(counted * limits.OverallShare));
        const double wanted =
            SmallerOf(RoundHalfUp(counted * Share(CompanyTerm::OwnShare)), largestOwn_);
        const double own = SmallerOf(wanted, SmallerOf(limits.Deferral, largest));
        const double company = SmallerOf(CompanyPart(counted, own), largest - own);

        const double catchUp = CatchUpOf(year, limits, SmallerOf(pay, largestOwn_) - own, wanted);
        if (limits.Deferral < NoPlanLimit) {
            made.Deferral += own;
            made.CatchUp += catchUp;
        }
        if (plan_.Roth) return {.Nondeductible = own + catchUp};  // the company pays in elsewhere
        const double byCompany = RoundHalfUp(catchUp * CatchUpShareOfCompany());
        return Divide(own + catchUp - byCompany, company + byCompany, CappedRatio(business, pay));
    }

  private:
    double Share(int term) const { return GetItemFraction(plan_.Work, term); }

    bool PaysIn(int year) const {
        constexpr int kFirstRothYear = 2006;
        if (plan_.Roth && (year < kFirstRothYear || !HasPensionRulesOf2001(household_, year))) {
            return false;
        }
        const int last =
            RoundToInt(plan_.Work.Item(PlanItem::Terms, CompanyTerm::LastContribution));
        return year >= plan_.OpenedIn && (last == 0 || year <= last) &&
               year < plan_.Withdrawal.FirstYear &&
               year < household_.CalendarYear(plan_.Work.Death(plan_.Owner));
    }

    PlanYearLimits LimitsOf(PlanRules rules, int year) const {
        PlanYearLimits limits = ComputePlanYearLimits(household_, rules, year);
        if (plan_.Kind >= kSmallestLimit) limits.Overall = plan_.Kind;
        return limits;
    }

    // SIMPLE plans have lower limits, but count against those of all plans.
    void LowerLimits(PlanRules rules, int year, const OwnContributions& made,
                     PlanYearLimits& limits) const {
        const PlanYearLimits all =
            rules == PlanRules::Simple
                ? ComputePlanYearLimits(household_, PlanRules::Elective, year)
                : limits;
        const auto lower = [](double& limit, double left) {
            limit = SmallerOf(limit, NotNegative(left));
        };
        lower(limits.Deferral, all.Deferral - made.Deferral);
        lower(limits.CatchUp, all.CatchUp - made.CatchUp);
    }

    double WagesOf(int yearIndex) const {
        const auto earned = [&](int clientLine, int spouseLine) {
            return household_.GetLineValue(plan_.Owner == Person::Spouse ? spouseLine : clientLine,
                                           yearIndex);
        };
        const double wages = earned(Line::ClientWages, Line::SpouseWages) +
                             earned(Line::ClientExemptWages, Line::SpouseExemptWages);
        if (kind_ != Elective) return wages;
        return wages + earned(Line::ClientNoncashBusinessIncome, Line::SpouseNoncashBusinessIncome);
    }

    // The law fixes what the company adds to a SIMPLE plan.
    double CompanyPart(double pay, double own) const {
        if (kind_ == SimpleFixed) return RoundHalfUp(pay * 0.02);
        if (kind_ == SimpleMatching) return SmallerOf(RoundHalfUp(pay * 0.03), own);
        const double share = Share(CompanyTerm::CompanyShare);
        return RoundHalfUp(share < 0 ? own * -share : pay * share);
    }

    // Only who wants to pay in has something to catch up.
    double CatchUpOf(int year, const PlanYearLimits& limits, double room, double wanted) const {
        constexpr int kFirstAge = 50;
        if (!TakesCatchUp(plan_) || wanted == 0 || AgeOf(plan_, plan_.Owner, year) < kFirstAge) {
            return 0;
        }
        const bool none = catchUp_ == 0 && entersCatchUp_;
        const double share = none ? 0 : catchUp_ > 0 ? SmallerOf(catchUp_, 100) / 100 : 1;
        return std::floor(SmallerOf(limits.CatchUp * share, NotNegative(room)));
    }

    double CatchUpShareOfCompany() const {
        const double percentage = plan_.Work.Characteristic(CharacteristicsField::CatchUpByCompany);
        return SmallerOf(NotNegative(percentage), 100) / 100;
    }

    PlanContributions Divide(double own, double company, double shareOfBusiness) const {
        const double byBusiness = RoundHalfUp(company * shareOfBusiness);
        company -= byBusiness;
        PlanContributions contributions;
        contributions.TaxedPay = RoundHalfUp(company * Share(CompanyTerm::CompanyShareTaxed));
        contributions.Company = company - contributions.TaxedPay;
        contributions.Deductible = RoundHalfUp(own * Share(CompanyTerm::OwnShareDeductible));
        contributions.Nondeductible = own - contributions.Deductible;
        contributions.Deductible += byBusiness;
        return contributions;
    }

    const RetirementPlan& plan_;
    Plan& household_;
    const Kind kind_;
    const double catchUp_;
    const bool entersCatchUp_;  // an entry of 0 means none, no entry all of it
    const double largestOwn_;
    std::optional<SelfEmployedEarnings> business_;  // of plans that a small business can have
};

// A plan of the same owner that takes its share of the limits before another one.
class EarlierPlan {
  public:
    EarlierPlan(ConsolidationRun& run, int dsi)
        : set_(run.Household), work_(PrepareWork(run, set_)), plan_(work_) {
        set_.Open(Line::CompanyRetirementPlan, dsi);
        DescribePlan(plan_);
        ReadPlanTerms(plan_, CompanyTerm::FirstContribution);
        contributions_ = std::make_unique<CompanyContributions>(plan_);
    }
    EarlierPlan(const EarlierPlan&) = delete;

    void AddContributions(int yearIndex, ContributionsOfOwner& all) const {
        contributions_->Of(yearIndex, all);
    }

  private:
    LoadedSet set_;
    SetWork work_;
    RetirementPlan plan_;
    std::unique_ptr<CompanyContributions> contributions_;
};

std::vector<std::unique_ptr<EarlierPlan>> EarlierPlansOfOwner(const RetirementPlan& plan) {
    const SetWork& work = plan.Work;
    std::vector<std::unique_ptr<EarlierPlan>> plans;
    for (const int setLine : work.Household.SetLinesOf(Line::CompanyRetirementPlan)) {
        const int dsi = work.Household.SetLine(setLine).Dsi;
        if (dsi >= work.Set.Dsi || OwnerOf(work.Household, dsi) != plan.Owner) continue;
        plans.push_back(std::make_unique<EarlierPlan>(work.Run, dsi));
    }
    return plans;
}

void CheckCompanyShare(const RetirementPlan& plan) {
    if (!plan.Roth || plan.Work.Item(PlanItem::Terms, CompanyTerm::CompanyShare) == 0) return;
    NoticeOf(plan.Work,
             "A Roth plan takes no contributions of the company. Enter them in a plan of their "
             "own.");
}

}  // namespace

void ConsolidateCompanyPlan(SetWork& work) {
    RetirementPlan plan = OpenRetirementPlan(work, {});
    ReadPlanTerms(plan, CompanyTerm::FirstContribution);
    CheckPlanYears(plan, CompanyTerm::FirstContribution);
    CheckKind(plan);
    CheckCompanyShare(plan);
    const CompanyContributions contributions(plan);
    const auto earlier = EarlierPlansOfOwner(plan);
    RunPlanYears(plan, [&](int year) {
        ContributionsOfOwner all;
        for (const auto& other : earlier) other->AddContributions(year, all);
        return contributions.Of(year, all);
    });
}

}  // namespace zintra
