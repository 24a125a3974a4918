// The grid in which the planner names asset categories of his own, and recommends how much of all
// assets each category should be.
#pragma once

#include <string>
#include <vector>

#include "platform/ui/lists.h"
#include "platform/ui/workplace.h"

namespace zintra {

class ChoiceList;

class AssetCategoryGrid : public CellGrid {
  public:
    explicit AssetCategoryGrid(Workplace& work);

    // False, after a message, when something can't be taken; its cell has the focus then.
    bool Check();
    void Store();

  private:
    enum Column { Name, Group, Target };

    std::string TargetProblem(int row) const;

    Workplace& work_;
    std::vector<ChoiceList*> groups_;  // of the planner's own categories
};

}  // namespace zintra
