/*
 * Prints blocks of rows for the sets of the types that a report format names, and below each set,
 * unless only a summary is wanted, its analysis as an investment over the years of the page. The
 * format is a sequence of codes: a set type, the lines to show for it and an end code, then the
 * next type, until an end code stands where a type would. PrintSets moves the shared format past
 * the lines of its type, while each set reads them again from a copy. RowsOf builds a set's rows,
 * which feed the analysis before any of them is printed, because a set without amounts in these
 * years is left out altogether.
 */
#include "reports/data_set_block.h"

#include <algorithm>
#include <cmath>

#include "core/names.h"
#include "core/station/station.h"
#include "core/tables/menu_texts.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/column_values.h"
#include "reports/investment_analysis.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

constexpr int kBlankRow = 1300;
constexpr const char* kNone = "n/a";
constexpr int kLinesOfSet = 28;
constexpr int kLinesOfShortSet = 13;  // without its analysis

// Ends both the list of lines of a type and the list of types.
bool EndsList(int code) {
    return code == 0 || code == FormatCode::DataSetBlockEnd || code == FormatCode::End;
}

// Records of the texts that name the rows of an analysis.
namespace Label {
constexpr int Received = 39;
constexpr int ValueAtStart = 40;
constexpr int ValueAtEnd = 41;
constexpr int TaxEffect = 42;
constexpr int Returned = 43;
constexpr int YearlyReturn = 44;
constexpr int Explanation = 45;
constexpr int Heading = 56;
constexpr int Invested = 58;
constexpr int PaidIn = 59;
constexpr int FirstReturn = 60;
constexpr int Columns = 69;
constexpr int Rule = 70;
}  // namespace Label

class DataSetBlock {
  public:
    DataSetBlock(ReportRun& run, ReportFormat& format)
        : run_(run),
          plan_(run.Household),
          output_(run.Output),
          format_(format),
          texts_(plan_.Station().Disk),
          discountRate_(plan_.GetLineValue(Line::MiscPlanningInfo, 1) / 100) {
        constexpr double kUsualDiscountRate = 0.03;
        // A rate of 0 counts as not entered, so nobody can ask for an analysis without
        // discounting.
        if (discountRate_ == 0) discountRate_ = kUsualDiscountRate;
    }

    // All sets of a type, each with the lines that follow in the format.
    void PrintSets(int setType) {
        // Copied before the loop below reads on, so that every set starts at the first line of the
        // list.
        const ReportFormat lines = format_;
        // Has to run even for a type without sets; otherwise the caller would take the line codes
        // for set types.
        while (!EndsList(format_.NextCode())) {
        }
        for (const int setLine : plan_.SetLinesOf(setType)) PrintSet(setType, setLine, lines);
    }

    bool HasPrinted() const { return hasPrinted_; }

  private:
    struct SetRow {
        int Line = 0;
        int SetLine = 0;  // none in an empty row
        InvestmentAnalysis::Role Role = InvestmentAnalysis::Role::Other;
        std::string Caption = {};
        std::vector<std::string> Values = {};
        // True by default so that an empty row gets printed; RowsOf sets it anew for rows with a
        // line.
        bool HasAmount = true;
    };

    void PrintSet(int setType, int mainSetLine, const ReportFormat& format) {
        const std::vector<SetRow> rows = RowsOf(mainSetLine, format);
        // The page needs at least one year, as minmax has no result for an empty range.
        const auto [first, last] = std::ranges::minmax(run_.PageYears);
        InvestmentAnalysis analysis(plan_, first, last, discountRate_);
        for (const SetRow& row : rows) {
            if (row.SetLine != 0) analysis.AddLine(row.Line, row.SetLine, row.Role);
        }
        if (!analysis.HasAmounts) return;  // sold before these years, or bought later

        const bool summary = run_.Request.Detail == ReportDetailLevel::Summary;
        // Room for the set as a whole is asked for at once, to keep its rows and analysis together
        // on a page where possible.
        MakeRoom(run_, summary ? kLinesOfShortSet : kLinesOfSet);
        if (output_.OutputRow() > run_.FirstRowOfPage) output_.RptNewLine();
        output_.RptAddFormatTag(1, RowTag::Client);
        output_.WriteRow(CaptionOf(setType, mainSetLine));
        for (const SetRow& row : rows) PrintRow(row);
        if (!summary) PrintAnalysis(analysis);
        hasPrinted_ = true;
    }

    std::string CaptionOf(int setType, int setLine) const {
        const std::string caption = DataSetCaption(run_, setLine);
        return caption.empty() ? TitleCased(run_, GetLineName(plan_, setType)) : caption;
    }

    // The format's lines that the set has.
    std::vector<SetRow> RowsOf(int mainSetLine, ReportFormat format) const {
        std::vector<SetRow> rows;
        YearRange years(plan_);
        int place = 0;
        for (int code = format.NextCode(); !EndsList(code); code = format.NextCode()) {
            if (years.Takes(code, format)) continue;
            if (code == kBlankRow) {
                rows.emplace_back();
                continue;
            }
            // Counts the format's lines, including those that this set lacks. Without a liability,
            // the third line is still at place 3 and isn't mistaken for a debt.
            ++place;
            // A negative code means the same line shown with the opposite sign. Only the printed
            // values are turned round; the analysis gets the line without that sign.
            const int line = std::abs(code);
            const int setLine = plan_.FindSetLine(line, plan_.SetLine(mainSetLine).Dsi);
            if (setLine == 0) continue;
            SetRow& row = rows.emplace_back(SetRow{line, setLine, RoleOf(line, place)});
            row.Caption = RowCaption(line, place, format.HeaderLine(years.Caption()));
            // The asset value is printed even when it is zero throughout. Other rows need an
            // amount in at least one year.
            row.HasAmount = place == 1;
            for (const int year : run_.PageYears) {
                const double value = plan_.GetSetLineValue(setLine, years.ShownYear(year));
                row.Values.push_back(ColumnValueText(code < 0 ? -value : value, years.Decimals()));
                // Compares the texts, not the numbers, so that 0.3 shown without decimals counts
                // as nothing and can't cause a row of zeros.
                if (row.Values.back() != ColumnValueText(0, years.Decimals())) row.HasAmount = true;
            }
        }
        return rows;
    }

    // The role depends on the place in the format: first the asset, then its debt.
    // Line::OtherDebts is a debt at any later place too.
    static InvestmentAnalysis::Role RoleOf(int line, int place) {
        if (place == 1) return InvestmentAnalysis::Role::Asset;
        return place == 2 || line == Line::OtherDebts ? InvestmentAnalysis::Role::Debt
                                                      : InvestmentAnalysis::Role::Other;
    }

    std::string RowCaption(int line, int place, const std::string& own) const {
        // A caption given in the format goes before the standard ones.
        if (!own.empty()) return TitleCased(run_, own);
        if (place == 1) return TitleCased(run_, "Asset Value");
        if (place == 2) return TitleCased(run_, "Liability");
        return TitleCased(run_, StripLeadingDots(GetLineName(plan_, line)));
    }

    void PrintRow(const SetRow& row) {
        if (!row.HasAmount) return;
        MakeRoom(run_);
        output_.RptWriteText(row.Caption);
        for (const std::string& value : row.Values) output_.RptWriteText(TabChar + value);
        output_.RptNewLine();
    }

    // --- The analysis -----------------------------------------------------------------------

    void PrintAnalysis(const InvestmentAnalysis& analysis) {
        // The value at the start is its own present value, as no time has passed to discount.
        const AnalysisSum atStart{analysis.BeginValue, analysis.BeginValue};
        const AnalysisSum atEnd{analysis.EndValue, analysis.PresentEndValue()};
        const AnalysisSum invested = atStart + analysis.Outflow;
        // Everything invested is the 100 % that the shares of all rows refer to.
        const double whole = invested.Total;
        PrintAnalysisHeading();
        PrintAmount(Label::ValueAtStart, atStart, whole);
        PrintAmount(Label::PaidIn, analysis.Outflow, whole);
        PrintRule();
        PrintAmount(Label::Invested, invested, whole);
        PrintAmount(Label::Received, analysis.Inflow, whole);
        PrintAmount(Label::TaxEffect, analysis.TaxEffect, whole);
        PrintAmount(Label::ValueAtEnd, atEnd, whole);
        PrintRule();
        PrintAmount(Label::Returned, analysis.Inflow + analysis.TaxEffect + atEnd, whole);
        const double capital = analysis.FirstYearCapital();
        // With less than a dollar of capital the division would give no useful rate.
        PrintRate(Label::FirstReturn,
                  capital < 1 ? kNone : DecimalText(Share(analysis.FirstYearGain(), capital)));
        // A rate of exactly 0 stands for none and is shown as n/a.
        const double rate = analysis.RateOfReturn();
        PrintRate(Label::YearlyReturn, rate == 0 ? kNone : NumberText(rate));
        output_.WriteRow(LabelOf(Label::Explanation));
    }

    void PrintAnalysisHeading() {
        // Asks for room again, since the set's own rows may have used up more than was set aside
        // for them. From here to the explanation 14 rows are written.
        MakeRoom(run_, kLinesOfSet - 10);
        output_.RptNewLine();
        const std::string heading = TitleCased(run_, LabelOf(Label::Heading));
        // The heading gets its emphasis only if the text record contains this word, so changing
        // the record can change the format.
        if (UpperCase(heading).find("COMPREHEN") != std::string::npos) {
            output_.RptAddFormatTag(2, RowTag::Client);
        }
        const auto [first, last] = std::ranges::minmax(run_.PageYears);
        output_.WriteRow(heading + " (" + std::to_string(plan_.CalendarYear(first)) + "-" +
                         std::to_string(plan_.CalendarYear(last)) + ") ");
        output_.RptNewLine();
        output_.RptAddFormatTag(4, RowTag::Percentage);
        output_.WriteRow(LabelOf(Label::Columns) + DecimalText(discountRate_ * 100) + "%");
        PrintRule();
    }

    // What stands before a colon or a number sign in the record.
    std::string LabelOf(int record) const {
        const std::string_view text = texts_.Text(record);
        const std::size_t colon = text.find(':');
        // The colon stays in the label, the number sign doesn't. With neither of them, find
        // returns npos and substr takes the whole text.
        std::string label(colon != std::string_view::npos ? text.substr(0, colon + 1)
                                                          : text.substr(0, text.find('#')));
        // The record for the columns is replaced by captions with tabs, to match the cells of
        // PrintAmount. It ends open because PrintAnalysisHeading appends the discount rate.
        if (label.find("Cur Value") != std::string::npos) return "\tCur Value\t% of Total\tPV @ ";
        return label;
    }

    void PrintRule() {
        if (LabelOf(Label::Rule).find("-------") == std::string::npos) return;
        // Marks the row just finished instead of writing one, so a row must have been written
        // before.
        output_.RptAddFormatTag(output_.OutputRow() - 1, 2, RowTag::RuleBelow);
    }

    void PrintAmount(int record, const AnalysisSum& sum, double whole) {
        output_.RptAddFormatTag(3, RowTag::Percentage);
        output_.RptWriteText(LabelOf(record));
        output_.WriteColumnValue(sum.Total);
        // The cell stays empty when there is no whole to compare with, but its tab is needed to
        // keep the present value in its column.
        output_.RptWriteText(TabChar + (whole < 1 ? "" : DecimalText(Share(sum.Total, whole))));
        output_.WriteColumnValue(sum.Present);
        output_.RptNewLine();
    }

    void PrintRate(int record, const std::string& rate) {
        if (rate != kNone) output_.RptAddFormatTag(2, RowTag::Percentage);
        output_.WriteRow(LabelOf(record) + TabChar + rate);
    }

    // To the hundredth of a percent; 0 where it would mean nothing.
    static double Share(double amount, double whole) {
        constexpr double kLargest = 9999;
        const double share = whole < 1 ? 0 : amount / whole;
        return std::abs(share) > kLargest ? 0 : std::round(share * 10000) / 10000;
    }

    ReportRun& run_;
    // Must stay declared before texts_ and discountRate_, which are initialised from it.
    Plan& plan_;
    ReportOutput& output_;
    // A reference, so that PrintDataSetBlock goes on reading where PrintSets stopped.
    ReportFormat& format_;
    const MenuTexts texts_;
    double discountRate_;
    bool hasPrinted_ = false;
};

}  // namespace

bool PrintDataSetBlock(ReportRun& run, ReportFormat& format) {
    DataSetBlock block(run, format);
    // Each code read here is a set type, because PrintSets consumes the lines behind it together
    // with their end code.
    for (int code = format.NextCode(); !EndsList(code); code = format.NextCode()) {
        block.PrintSets(code);
    }
    if (!block.HasPrinted()) run.Output.WriteRow(TitleCased(run, "Nothing Held In These Years"));
    return block.HasPrinted();
}

}  // namespace zintra
