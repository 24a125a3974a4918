// The grid in which the planner names asset categories of his own, and recommends how much of all
// assets each category should be.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/asset_format.h"
#include "platform/ui/lists.h"
#include "platform/ui/workplace.h"

namespace zintra {

class ChoiceList;

class AssetCategoryGrid : public CellGrid {
  public:
    explicit AssetCategoryGrid(Workplace& work);

    bool Changed() const { return Entered() != opened_; }
    struct Refusal {
        int Row = 0;
        int Column = 0;
        std::string Problem;
    };
    std::optional<Refusal> FindProblem() const;  // that can't be taken
    void GoTo(const Refusal& refusal);
    // The recommended percentages that are in reports.
    double Recommended() const;
    void Store();

  protected:
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

  private:
    enum Column { Name, Group, Target };

    AssetFormat Entered() const;  // the plan's strings with what the grid holds
    std::string TargetProblem(int row) const;

    Workplace& work_;
    std::vector<ChoiceList*> groups_;  // of the planner's own categories
    AssetFormat opened_;
};

}  // namespace zintra
