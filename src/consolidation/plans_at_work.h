// Who takes part in a retirement plan at work, year by year: of what these persons pay into an
// individual account, less can be deducted from high incomes.
#pragma once

#include <array>
#include <vector>

#include "core/person.h"
#include "core/plan.h"

namespace zintra {

class PlansAtWork {
  public:
    // By the money that company, Keogh and other plans take in, as they are consolidated.
    explicit PlansAtWork(const Plan& household);

    // The kind of an account in a year. The usual traditional one leaves it to the program whether
    // its owner, or only the spouse, has a plan at work.
    int KindInYear(int kind, Person owner, int yearIndex) const;

  private:
    void AddContributions(int line);
    bool Covers(Person person, int yearIndex) const;

    const Plan& household_;
    std::array<std::vector<bool>, PersonCount> covered_;  // by year index
};

}  // namespace zintra
