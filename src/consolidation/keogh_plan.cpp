// Keogh plans of the self-employed (consolidation class 12): contributions follow the business
// income, less half of the tax that is paid on it, and are deductible; a further share of it can be
// paid in after tax.
#include "consolidation/personal_plan.h"
#include "consolidation/plan_limits.h"
#include "consolidation/self_employed_earnings.h"
#include "consolidation/set_values.h"
#include "platform/number.h"

namespace zintra {

namespace {

void CheckAfterTaxShare(SetWork& work) {
    constexpr double kLargest = 10;
    double& share = work.Characteristic(CharacteristicsField::AfterTaxShare);
    if (share >= 0 && share <= kLargest) return;
    NoticeOf(work, "After-tax contributions can't be " + DecimalText(share) +
                       " percent of the income, 10 at most. They are left out.");
    share = 0;
}

class KeoghContributions {
  public:
    explicit KeoghContributions(const RetirementPlan& plan)
        : plan_(plan),
          earnings_(plan.Work.Household),
          years_(EnteredContributionYears(plan.Work.Household,
                                          plan.Work.Set.ItemValues.Row(PlanItem::Terms))),
          share_(NotNegative(GetItemFraction(plan.Work, PersonalTerm::EarningsShare))),
          cap_(plan.Work.Item(PlanItem::Terms, PersonalTerm::LargestContribution)),
          afterTaxShare_(plan.Work.Characteristic(CharacteristicsField::AfterTaxShare) / 100) {}

    PlanContributions Of(int yearIndex) const {
        const int year = plan_.YearOf(yearIndex);
        if (!years_.Include(year) || yearIndex >= plan_.Work.Death(plan_.Owner)) return {};
        const double income = earnings_.Of(plan_.Owner, yearIndex);
        const PlanYearLimits limits =
            ComputePlanYearLimits(plan_.Work.Household, PlanRules::DefinedContribution, year);
        double largest =
            SmallerOf(RoundHalfUp(SmallerOf(limits.Compensation, income) * share_), limits.Overall);
        if (cap_ != 0) largest = SmallerOf(largest, cap_);

        PlanContributions contributions;
        // The contribution itself doesn't count as income that it is a share of.
        contributions.Deductible = SmallerOf(RoundHalfUp(income * share_ / (1 + share_)), largest);
        contributions.Nondeductible =
            SmallerOf(RoundHalfUp((income - contributions.Deductible) * afterTaxShare_),
                      limits.Overall - contributions.Deductible);
        return contributions;
    }

  private:
    const RetirementPlan& plan_;
    const SelfEmployedEarnings earnings_;
    const ContributionYears years_;
    const double share_;
    const double cap_;
    const double afterTaxShare_;
};

}  // namespace

void ConsolidateKeoghPlan(SetWork& work) {
    CheckAfterTaxShare(work);
    RetirementPlan plan = OpenPersonalPlan(work);
    const KeoghContributions contributions(plan);
    RunPlanYears(plan, [&](int year) { return contributions.Of(year); });
}

}  // namespace zintra
