// Shows a report that is a chart, and beside it the figures that it is drawn from. The planner
// prints it, saves it as a picture, as a PDF file or as a workbook of its figures, and looks at it
// as large as the screen is. Figures that he changes change the chart, never the plan.
#pragma once

#include <QPointer>
#include <memory>
#include <string>

#include "graphs/report_chart.h"
#include "platform/ui/chart_view.h"
#include "platform/ui/workplace.h"
#include "platform/workbook/sheet.h"
#include "reports/ui/report_view.h"

class QLabel;
class QPrinter;
class QPushButton;
class QSplitter;

namespace zintra {

class SheetGrid;

class GraphReportView : public ReportView {
  public:
    explicit GraphReportView(Workplace& work);
    ~GraphReportView() override;

    // `file` is the name of the file that the graph comes from, if it isn't of the open plan.
    // Raises RuntimeError when the table of looks can't be read.
    void Show(const ReportGraph& graph, const std::string& file = "");
    // Of the figures that it has, after the planner has changed how charts look.
    void Redraw();
    // What the planner typed for a new graph is kept nowhere else, unless he saved it as a
    // workbook.
    bool HoldsUnsavedFigures() const;
    // Asks before these are lost. False: he would rather keep them.
    bool GivesUpFigures();

    bool Offers(ReportAction action) const override;
    bool IsChosen(ReportAction action) const override;
    void Perform(ReportAction action) override;
    int HelpContext() const override;
    void Leave() override;

  private:
    bool IsNew() const { return graph_.Id.empty() && file_.empty(); }  // of no plan or file
    bool IsOfPlan() const { return !IsNew() && file_.empty(); }
    void MakeViews();
    void ShowFigures(bool shown);
    void FitParts();
    void TakeFigures();
    void RestoreFigures();
    void TellOrigin();
    void Copy();
    void Print();
    bool PrintPages(QPrinter& printer);
    void PaintPage(QPainter& painter) const;
    void Save();
    std::string FileContent(const std::string& kind) const;  // "PNG"; empty for unknown kinds
    void Enlarge();

    Workplace& work_;
    QWidget* notice_;  // whose figures these are, unless they are the plan's
    QLabel* noticeText_;
    QPushButton* restore_;
    QSplitter* parts_;
    SheetGrid* grid_;
    std::unique_ptr<ChartPainter> painter_;  // once a chart is shown
    ChartView* chart_ = nullptr;

    ReportGraph graph_;
    std::string file_;
    Sheet figures_;
    bool changed_ = false;          // the figures, by the planner
    bool saved_ = false;            // as they are
    std::optional<bool> inColour_;  // else as his settings say
    QPointer<QWidget> large_;
};

}  // namespace zintra
