// The grid in which the planner arranges the years of the report columns, five in a row.
#pragma once

#include <QWidget>

#include "platform/ui/workplace.h"
#include "reports/report_years.h"

namespace zintra {

class YearCells;

class ReportYearGrid : public QWidget {
  public:
    explicit ReportYearGrid(Workplace& work);

    const ReportYears& Years() const { return years_; }
    // The planner has just left a year that the plan doesn't have. He is told so next.
    bool HasJustRefused() const { return refused_; }

  private:
    void Enter(int place, const std::string& text);
    void Show();
    void HandleKey(int key);

    Workplace& work_;
    ReportYears years_;
    YearCells* cells_;
    bool refused_ = false;
};

}  // namespace zintra
