// Shows a report that is a chart. The planner prints it, saves it as a picture or a PDF file, and
// looks at it as large as the screen is.
#pragma once

#include <QPointer>
#include <QVBoxLayout>
#include <memory>

#include "platform/ui/chart_view.h"
#include "platform/ui/workplace.h"
#include "reports/ui/report_view.h"

namespace zintra {

class GraphReportView : public ReportView {
  public:
    explicit GraphReportView(Workplace& work);

    // Raises RuntimeError when the table of looks can't be read.
    void Show(const Chart& chart);

    bool Offers(ReportAction action) const override { return action != ReportAction::Append; }
    void Perform(ReportAction action) override;
    void Leave() override;

  private:
    void Print();
    void Save();
    std::string FileContent(const std::string& kind) const;  // "PNG"; empty for unknown kinds
    void Enlarge();

    Workplace& work_;
    QVBoxLayout* layout_;
    std::unique_ptr<ChartPainter> painter_;  // once a chart is shown
    ChartView* chart_ = nullptr;
    QPointer<QWidget> large_;
};

}  // namespace zintra
