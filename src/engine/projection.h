// The projection: the household's years one after another, from the year before the plan to the
// horizon, for the current profile and case.
#pragma once

#include <memory>
#include <string>

#include "engine/computation_results.h"
#include "engine/projection_run.h"
#include "engine/social_security.h"

namespace zintra {

class Projection {
  public:
    // The plan's sets are consolidated and its Social Security benefits stored.
    Projection(Plan& plan, const SocialSecurityResults& benefits, ComputationResults& results);
    ~Projection();

    // Computes year indexes 0 to the horizon and stores each finished year in the plan. An error
    // leaves the years before it. When the computation projects the same plan again, the planner
    // isn't warned once more.
    void RunProjection(int horizon, bool again = false);
    const std::string& Notes() const;  // for the plan log
    int ComputingYear() const;         // the calendar year in work

  private:
    struct Steps;
    std::unique_ptr<Steps> steps_;
};

}  // namespace zintra
