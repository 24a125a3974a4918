// Prints a report from its format file: code by code, for one page of year columns after another.
#pragma once

#include <string>
#include <vector>

#include "reports/report_format.h"
#include "reports/report_run.h"

namespace zintra {

class FormatReport {
  public:
    // `number` is the report's number among the financial profile reports, where codes may have a
    // meaning of their own.
    FormatReport(ReportRun& run, ReportFormat format, int number);

    void Print();

  private:
    void PrintYears();
    void PrintColumns();
    void PrintCode(int code);
    int NextCode();  // takes the codes that set the year range
    std::vector<int> LinesUpTo(int end);

    void PrintHeading();
    void PartFromAbove();
    void WriteHeading(const std::string& text);
    void PrintSum();
    void PrintLine(int code);
    void PrintLineRow(int code);
    void PrintDataSetRows(int code);

    void WriteValues(const std::vector<double>& values, int decimals, int baseOfRate = 0);
    std::vector<double> LineValues(int code);
    std::string LineCaption(int line) const;
    std::string NameOfLine(int line) const;

    ReportRun& run_;
    ReportFormat format_;
    YearRange years_;
    const std::vector<int> states_;  // of the household, by year index
    const int number_;
    std::vector<int> group_;     // lines under the last heading
    std::string hiddenHeading_;  // which wasn't printed, since they are all 0
    bool listsDataSets_ = true;
    bool marksTotal_ = false;
    std::size_t yearsWithHoldings_ = 0;  // up to the last page that has any
};

}  // namespace zintra
