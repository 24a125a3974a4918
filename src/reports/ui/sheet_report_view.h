// Shows a report that is a sheet. The planner prints it, saves it, and changes its look in a window
// of its own.
#pragma once

#include <QPointer>
#include <map>
#include <optional>

#include "platform/ui/workplace.h"
#include "platform/workbook/workbook.h"
#include "reports/report_run.h"
#include "reports/ui/report_view.h"

namespace zintra {

class ReportEditor;
class SheetViewer;

class SheetReportView : public ReportView {
  public:
    explicit SheetReportView(Workplace& work);
    ~SheetReportView() override;

    // `entry` is the report's place in the catalogue. The same report stays where it was scrolled.
    // The planner may have formatted it.
    void Show(const ReportRequest& request, int entry, Workbook report, bool formatted);
    const Workbook& Report() const { return report_; }

    void Perform(ReportAction action) override;
    void Leave() override;

  private:
    void Print();
    void OpenEditor();
    void KeepLook(const Workbook& changed, bool formatted);
    // With the look that the program gives it; nothing when it can't be made.
    std::optional<Workbook> Remake(bool landscape);
    // With that look for a print; the sheet in sight when it can't be made.
    std::span<const Sheet> PagesFor(bool landscape);
    template <typename Make>
    auto MakeFor(bool landscape, Make make);

    Workplace& work_;
    SheetViewer* sheet_;
    Workbook report_;
    ReportRequest request_;
    int entry_ = -1;
    bool formatted_ = false;
    std::vector<Sheet> pages_;                            // of the print
    std::map<int, std::vector<ColumnHeading>> headings_;  // by entry: kept books don't have them
    QPointer<ReportEditor> editor_;
};

}  // namespace zintra
