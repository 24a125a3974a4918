// Shows a report in a window of its own, where the planner enlarges it, changes its look and sets
// up its pages. The report window stays usable beside it.
#pragma once

#include <QPrinter>
#include <functional>
#include <optional>

#include "platform/ui/form.h"
#include "platform/ui/workplace.h"
#include "platform/workbook/workbook.h"

namespace zintra {

class SheetViewer;

class ReportEditor : public Form {
  public:
    ReportEditor(Workplace& work, Workbook report, QWidget* owner);

    std::function<void(const Workbook& report)> OnClose = [](const Workbook&) {};

  protected:
    bool MayClose() override;  // hands the changed report over

  private:
    void Print();
    void SetUpPaper();
    void SetUpPage();
    void TurnPaper(bool landscape);
    void Align();
    void FormatNumbers();
    void FormatFont();
    Sheet& Content() { return report_.Active(); }
    void ShowChange();

    Workplace& work_;
    Workbook report_;
    SheetViewer* view_;
    QPrinter printer_{QPrinter::HighResolution};
    std::optional<int> turnedScale_;  // what the print had before the paper was turned
};

}  // namespace zintra
