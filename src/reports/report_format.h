// A report format file: the headings of a report and the codes that say what it prints, from top
// to bottom.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/plan.h"

namespace zintra {

namespace FormatCode {
inline constexpr int Entered = 1400;  // a row "  entered:"
inline constexpr int Computed = 1500;
inline constexpr int SkippedRun = 1900;  // to 1901
inline constexpr int SkippedRunEnd = 1901;
inline constexpr int LineTotals = 2000;  // one row for a line; the next main total is marked
inline constexpr int DataSets = 2001;    // a row for each data set of an input line
inline constexpr int DataSetBlock = 3000;
inline constexpr int DataSetBlockEnd = 3001;
inline constexpr int Sum = 4000;  // lines, 4001, heading, heading of the rule above the sum
inline constexpr int SumEnd = 4001;
inline constexpr int ResetYears = 6000;
inline constexpr int YearBefore = 6001;
inline constexpr int FromYear = 6002;
inline constexpr int ToYear = 6003;
inline constexpr int Caption = 6004;
inline constexpr int Years = 6005;
inline constexpr int Decimals = 6006;
inline constexpr int MarkTotal = 6500;  // in the cash flow statement
inline constexpr int FirstIgnored = 7000;
inline constexpr int LastIgnored = 7011;
inline constexpr int Heading = 8000;  // lines, 8001, heading: printed when a line has an amount
inline constexpr int HeadingEnd = 8001;
inline constexpr int SkippedBlock = 9000;  // to 9001, then to 9002
inline constexpr int End = 9999;
}  // namespace FormatCode

class ReportFormat {
  public:
    static constexpr int HeaderCount = 65;

    // Raises RuntimeError for damaged content.
    explicit ReportFormat(std::string_view content);

    const std::string& HeaderLine(int number) const;  // from 1; "" where there is none

    int NextCode();        // FormatCode::End at the end
    void SkipTo(int end);  // which is read too
    void Restart() { position_ = 0; }

  private:
    std::vector<std::string> headerLines_;
    std::vector<int> codes_;
    std::size_t position_ = 0;
};

// Which years the rows show, and how: set by the codes 6000 to 6006.
class YearRange {
  public:
    explicit YearRange(const Plan& plan);

    // Whether the code is one of these; its operands are read from the format.
    bool Takes(int code, ReportFormat& format);

    // The year index whose value stands in the column of another one; -1 outside the range.
    int ShownYear(int columnYear) const {
        return columnYear >= from_ && columnYear <= to_ ? columnYear + offset_ : -1;
    }
    int Caption() const { return caption_; }  // a heading that replaces the caption, or 0
    int Decimals() const { return decimals_; }

  private:
    void Reset();

    int firstPlanYear_;
    int planYears_;
    int lastYearIndex_;
    int from_ = 0;
    int to_ = 0;
    int offset_ = 0;
    int caption_ = 0;
    int decimals_ = 0;
};

// Lines that hold a percentage, and those that stand out as main totals.
bool IsRateLine(int line);
bool IsMainTotal(int line);

}  // namespace zintra
