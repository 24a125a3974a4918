// The earnings of a person up to a year, as a planner tells of them when the plan begins after it:
// by one level, a share of the wage base or of the average wage, held from a first year on.
#pragma once

#include "engine/social_security.h"

namespace zintra {

struct SteadyWork {
    int FirstYear = 0;
    double Level = 0;
};

class PastWork {
  public:
    PastWork(const Plan& plan, const SocialSecurityResults& benefits, Person person, int birthYear,
             int lastYear);

    bool IsByAverageWage() const { return reference_ == PiaColumn::AverageWage; }
    int FirstYear() const;  // of earnings; after the last one when there are none

    // What counts as much, together with the planned work after it. It ends with the year `last`
    // and begins in `first` or later; earlier where work has gone on since.
    SteadyWork AsSteadyWork(int first, int last) const;

  private:
    struct Entitlement;
    template <typename Past>
    Entitlement EntitlementOf(Past past) const;
    Entitlement OfLevel(const SteadyWork& steady, int last) const;
    double AverageLevel(int first, int last) const;
    SteadyWork LevelFrom(int first, int last, double counted) const;

    double Amount(int column, int year) const;
    double Earned(int year) const;
    double Indexed(double dollars, int year) const;
    int QuartersOf(double earned, int year) const;
    double SumOfBest(std::vector<double> earnings, int fromYear) const;

    const Grid<double>& record_;
    const int earnings_;  // columns
    const int reference_;
    const int birthYear_;
    const int lastYear_;
    const int lastOfPlan_;
};

}  // namespace zintra
