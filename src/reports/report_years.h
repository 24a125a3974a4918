// The years that the columns of reports show, while the planner arranges them: a place for each
// year of the plan, some of them empty. Places count from 0.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/plan.h"

namespace zintra {

// The year of the plan that the planner means, be it by its last two digits; 0 when it has none.
int YearOfEntry(const Plan& plan, std::string_view text);

class ReportYears {
  public:
    explicit ReportYears(Plan& plan);  // as the plan has them

    int Count() const { return static_cast<int>(years_.size()); }
    const std::string& At(int place) const { return years_.at(static_cast<std::size_t>(place)); }
    // What is no year of the plan isn't taken, and the result says why.
    std::string Enter(int place, const std::string& text);

    bool Insert(int place);  // an empty one; false when there is no room for it
    void Remove(int place);
    void PickAll();
    void PickMilestones();  // the beginning, retirement and the last death

    bool Changed() const;  // against those of the plan
    void Store() const;

  private:
    void Place(const std::vector<int>& years);
    bool Has(int year) const { return year >= first_ && year <= last_; }

    Plan& plan_;
    const int first_;
    const int last_;
    std::vector<std::string> years_;
};

}  // namespace zintra
