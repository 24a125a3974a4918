// A report in sight. What a report comes out as (ReportContent) decides which view shows it; the
// commands of the main window work on all of them alike.
#pragma once

#include <QWidget>

#include "platform/ui/workplace.h"

namespace zintra {

enum class ReportAction {
    Print,
    Save,
    Append,
    Zoom,
    // Of charts alone:
    Cut,
    Copy,
    Paste,
    ViewGraph,
    ViewFigures,
    BlackAndWhite,
    Colour,
};
constexpr bool IsForCharts(ReportAction action) {
    return action >= ReportAction::Cut;
}

class ReportView : public QWidget {
  public:
    using QWidget::QWidget;

    // Whether the command can be used while this view is shown.
    virtual bool Offers(ReportAction action) const { return !IsForCharts(action); }
    // Whether the view is already as the command would make it.
    virtual bool IsChosen(ReportAction) const { return false; }
    virtual void Perform(ReportAction action) = 0;
    // What F1 opens: a number of the help book.
    virtual int HelpContext() const { return HelpTopic::Reports; }

    // The planner has picked this report in the tree; it isn't just made anew.
    virtual void OpenWithChoice() {}

    // The planner goes on to another report: windows that he has opened for this one close.
    virtual void Leave() {}
};

}  // namespace zintra
