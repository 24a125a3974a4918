// Shows a report in a window of its own, where the planner enlarges it, changes its look and sets
// up its pages. The report window stays usable beside it.
#pragma once

#include <QPrinter>
#include <functional>
#include <optional>

#include "platform/ui/form.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/workplace.h"
#include "platform/workbook/workbook.h"

namespace zintra {

class SheetViewer;

class ReportEditor : public Form {
  public:
    // Whether the planner has formatted the report before.
    ReportEditor(Workplace& work, Workbook report, bool formatted, QWidget* owner);

    std::function<void(const Workbook& report, bool formatted)> OnClose = [](const Workbook&,
                                                                             bool) {};
    // The report with its own look, for paper that lies like this.
    std::function<std::optional<Workbook>(bool landscape)> Remake = [](bool) {
        return std::nullopt;
    };
    SheetsForPaper PagesFor;  // the same for a print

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
    void TakeBack();
    Sheet& Content() { return report_.Active(); }
    void ShowChange();
    void ShowFormatted();

    Workplace& work_;
    Workbook report_;
    bool formatted_;
    SheetViewer* view_;
    QPrinter printer_{QPrinter::HighResolution};
    std::optional<int> turnedScale_;  // what the print had before the paper was turned
};

}  // namespace zintra
