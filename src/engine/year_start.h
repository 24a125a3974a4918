// What a projection year begins with: the sums of the household's data sets, what the plan brings
// from before it, and the Social Security benefits.
#pragma once

#include <array>
#include <vector>

#include "engine/entered_benefits.h"
#include "engine/projection_run.h"
#include "engine/social_security.h"

namespace zintra {

// Loads the input lines of a year; its results are 0.
void LoadYear(ProjectionRun& run, int yearIndex);

// Taxes due, refunds, losses and credits that the plan starts with: the results of the year before
// it, from which the first plan year carries on.
void LoadCarryoversIntoPlan(ProjectionRun& run);

// Benefits as the planner entered them, or else as they are computed.
class BenefitsOfHousehold {
  public:
    BenefitsOfHousehold(ProjectionRun& run, const SocialSecurityResults& computed);
    void LoadYear();

  private:
    void KeepDisabilityBenefit();
    void LetSurvivorDraw(Person person);
    double TakeBenefitOfDead(Person dead, int yearIndex);
    double OwnPartOfEstimate(Person person, int yearIndex) const;

    ProjectionRun& run_;
    const SocialSecurityResults& computed_;
    std::array<std::vector<EnteredBenefit>, PersonCount> entered_;
    std::array<std::vector<EnteredBenefit>, PersonCount> planned_;  // in the base plan
    std::array<YearlyAmounts, PersonCount> moreAsSurvivor_;         // or less than the estimate
};

}  // namespace zintra
