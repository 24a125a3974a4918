// What the pages of the estate reports have in common.
#pragma once

#include <string>

#include "analysis/estate/estate_analysis.h"
#include "core/tables/menu_texts.h"
#include "reports/report_run.h"

namespace zintra {

class EstatePage {
  public:
    explicit EstatePage(ReportRun& run);

    ReportRun& Run;
    ReportOutput& Output;
    const EstateAnalysis Estates;

    std::string NameOf(Person person) const { return names_[static_cast<std::size_t>(person)]; }
    std::string Text(int record) const { return std::string(texts_.Text(record)); }
    // Names the couple, whatever was entered, and the case: there may be several of one client.
    void PrintHeading(const std::string& title, const std::string& subtitle);
    std::string WillText() const;
    // "Dec 31, 2030": the day on which both die.
    std::string DateText() const;
    // The same above the columns. A death at the very start of the plan is one on the day of the
    // planning: empty when the planner wants no date.
    std::string DateOfColumns() const;

  private:
    std::array<std::string, PersonCount> names_;
    const MenuTexts texts_;
};

// The way of the assets through both deaths.
void PrintEstateFlowchart(EstatePage& page, const DeathsInOrder& deaths);

}  // namespace zintra
