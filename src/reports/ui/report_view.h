// A report in sight. What a report comes out as (ReportContent) decides which view shows it; the
// commands of the main window work on all of them alike.
#pragma once

#include <QWidget>

namespace zintra {

enum class ReportAction { Print, Save, Append, Zoom };

class ReportView : public QWidget {
  public:
    using QWidget::QWidget;

    // Whether the command can be used while this view is shown.
    virtual bool Offers(ReportAction) const { return true; }
    virtual void Perform(ReportAction action) = 0;

    // The planner has picked this report in the tree; it isn't just made anew.
    virtual void OpenWithChoice() {}

    // The planner goes on to another report: windows that he has opened for this one close.
    virtual void Leave() {}
};

}  // namespace zintra
