// The report view of the main window: the tree of all reports, and beside it the one that the
// planner has chosen, for the profile that is active.
#pragma once

#include <QPointer>
#include <QWidget>
#include <functional>
#include <optional>
#include <string>

#include "platform/ui/workplace.h"
#include "platform/workbook/workbook.h"

class QLabel;
class QStackedWidget;

namespace zintra {

class Outline;
class ReportEditor;
class SheetViewer;
struct ReportRequest;

class ReportWindow : public QWidget {
  public:
    explicit ReportWindow(Workplace& work);
    ~ReportWindow() override;

    // Makes the chosen report anew. To be called whenever the view is entered, the plan was
    // computed, or something changed that reports are made by.
    void Refresh();
    // The planner leaves the reports: nothing of them is kept.
    void Leave();

    // The report in sight; nullptr when there is none.
    const Workbook* Report() const { return report_ ? &*report_ : nullptr; }
    void PrintReport();
    void Zoom();  // opens the window in which its look is changed

    std::function<void()> OnShown = [] {};  // another report is in sight, or none

  private:
    void BuildTree();
    void Choose(int entry);
    std::optional<Workbook> MakeBook(const ReportRequest& request);
    void ShowBook(Workbook book);
    void ShowNotice(const std::string& text);
    void KeepLook(const Workbook& changed);
    void CloseEditor();

    Workplace& work_;
    Outline* tree_;
    QStackedWidget* views_;
    SheetViewer* sheet_;
    QLabel* notice_;
    std::optional<Workbook> report_;
    int entry_ = -1;  // of the catalogue, that is shown
    QPointer<ReportEditor> editor_;
};

}  // namespace zintra
