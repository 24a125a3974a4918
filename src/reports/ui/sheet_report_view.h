// Shows a report that is a sheet. The planner prints it, saves it, and changes its look in a window
// of its own.
#pragma once

#include <QPointer>
#include <optional>

#include "platform/ui/workplace.h"
#include "platform/workbook/workbook.h"
#include "reports/ui/report_view.h"

namespace zintra {

class ReportEditor;
class SheetViewer;

class SheetReportView : public ReportView {
  public:
    explicit SheetReportView(Workplace& work);
    ~SheetReportView() override;

    // `entry` is the report's place in the catalogue. The same report stays where it was scrolled.
    void Show(Workbook report, int entry);
    const Workbook& Report() const { return report_; }

    void Perform(ReportAction action) override;
    void Leave() override;

  private:
    void Print();
    void OpenEditor();
    void KeepLook(const Workbook& changed);

    Workplace& work_;
    SheetViewer* sheet_;
    Workbook report_;
    int entry_ = -1;
    QPointer<ReportEditor> editor_;
};

}  // namespace zintra
