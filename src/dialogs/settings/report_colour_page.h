// The page on which the planner gives reports their colours. What he accepts, opens or saves here
// holds at once; it lies in the station's file of report colours.
#pragma once

#include <QWidget>

#include "platform/ui/field_form.h"
#include "platform/workbook/workbook.h"
#include "reports/report_colours.h"

class QCheckBox;

namespace zintra {

class ChoiceList;
class SheetViewer;

class ReportColourPage : public QWidget {
  public:
    explicit ReportColourPage(Workplace& work);

    bool HasChanges() const;  // of the colours in sight
    bool AcceptChanges();     // false, after a message, when they can't be written
    bool HasWritten() const { return written_; }

  private:
    void OfferToKeep();
    void ShowReport();
    void ShowSample();
    void ShowFileName(const char* news = "");
    void TakeInto(IniFile& format) const;  // the colours in sight
    void Accept();
    void SwitchFormatting(bool off);
    bool OffersToSave();
    bool SaveAs(const char* title);
    void CreateNew();
    void OfferShippedColours();
    void OpenExisting();

    Path WorkingFile() const;
    void Write(const Path& file, const IniFile& format);
    bool Try(const std::function<void()>& step);

    Workplace& work_;
    const std::vector<ColouredReport> reports_;
    IniFile format_;  // the content of the working file
    ChoiceList* report_;
    std::size_t shown_ = 0;  // place of the report whose colours are in sight
    FieldPanel* colours_;
    SheetViewer* sample_;
    Workbook sampleBook_;
    QCheckBox* noFormat_;
    QLabel* fileName_;
    bool written_ = false;
};

}  // namespace zintra
