// Shows a letter on its paper. The planner reads it, prints it, saves it as a document or as plain
// text, and goes on with it in the word processor that he has chosen.
#pragma once

#include "platform/ui/workplace.h"
#include "reports/scripts/letter.h"
#include "reports/ui/report_view.h"

class QTextEdit;

namespace zintra {

class LetterReportView : public ReportView {
  public:
    explicit LetterReportView(Workplace& work);

    // `name` is that of the report.
    void Show(Letter letter, std::string name);
    const Letter& Text() const { return letter_; }

    bool Offers(ReportAction action) const override;
    void Perform(ReportAction action) override;
    void OpenWithChoice() override;

  private:
    void Print();
    void Save();

    Workplace& work_;
    QTextEdit* paper_;
    Letter letter_;
    std::string name_;
};

}  // namespace zintra
