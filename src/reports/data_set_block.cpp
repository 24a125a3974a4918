#include "reports/data_set_block.h"

#include <algorithm>
#include <cmath>

#include "core/menu_texts.h"
#include "core/names.h"
#include "core/station.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/investment_analysis.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

constexpr int kPropertyReport = 1;  // its second line is the debt on the property
constexpr int kBlankRow = 1300;
constexpr int kLinesOfSet = 28;

bool EndsList(int code) {
    return code == 0 || code == FormatCode::DataSetBlockEnd || code == FormatCode::End;
}

// Records of the texts that name the rows of an analysis.
namespace Label {
constexpr int Received = 39;
constexpr int ValueAtStart = 40;
constexpr int Gain = 41;
constexpr int TaxEffect = 42;
constexpr int TotalReturn = 43;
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
        if (discountRate_ == 0) discountRate_ = kUsualDiscountRate;
    }

    // All sets of a type, each with the lines that follow in the format.
    void PrintSets(int setType) {
        const ReportFormat lines = format_;
        while (!EndsList(format_.NextCode())) {
        }
        for (const int setLine : plan_.SetLinesOf(setType)) {
            PrintSet(setType, setLine, lines);
        }
    }

  private:
    void PrintSet(int setType, int mainSetLine, ReportFormat lines) {
        MakeRoom(run_, kLinesOfSet);
        output_.RptAddFormatTag(1, RowTag::Client);
        output_.WriteRow(TitleCased(run_, CaptionOf(setType, mainSetLine)));

        const auto [first, last] = std::ranges::minmax(run_.PageYears);
        InvestmentAnalysis analysis(plan_, first, last, discountRate_);
        YearRange years(plan_);
        int place = 0;
        for (int code = lines.NextCode(); !EndsList(code); code = lines.NextCode()) {
            if (years.Takes(code, lines)) continue;
            if (code == kBlankRow) {
                output_.RptNewLine();
                continue;
            }
            ++place;
            const int line = std::abs(code);
            const int setLine = plan_.FindSetLine(line, plan_.SetLine(mainSetLine).Dsi);
            if (setLine == 0) continue;
            PrintLine(code, setLine, place, years, lines);
            analysis.AddLine(line, setLine, RoleOf(line, place));
        }
        if (run_.Request.Detail != ReportDetailLevel::Summary) PrintAnalysis(analysis);
    }

    std::string CaptionOf(int setType, int setLine) const {
        const std::string caption = GetSetCaption(plan_, setLine);
        return caption.empty() ? GetLineName(plan_, setType) : caption;
    }

    InvestmentAnalysis::Role RoleOf(int line, int place) const {
        if (place == 1) return InvestmentAnalysis::Role::Asset;
        const bool debt = place == 2 || line == Line::OtherDebts;
        return debt && run_.Request.Number == kPropertyReport ? InvestmentAnalysis::Role::Debt
                                                              : InvestmentAnalysis::Role::Other;
    }

    void PrintLine(int code, int setLine, int place, const YearRange& years,
                   const ReportFormat& format) {
        MakeRoom(run_);
        std::string caption(StripLeadingDots(GetLineName(plan_, std::abs(code))));
        if (place == 1) caption = "Asset Value";
        if (place == 2) caption = "Liability";
        if (years.Caption() > 0) caption = format.HeaderLine(years.Caption());
        output_.RptWriteText(TitleCased(run_, caption));
        for (const int year : run_.PageYears) {
            const double value = plan_.GetSetLineValue(setLine, years.ShownYear(year));
            output_.WriteColumnValue(code < 0 ? -value : value, years.Decimals());
        }
        output_.RptNewLine();
    }

    // --- The analysis -----------------------------------------------------------------------

    void PrintAnalysis(const InvestmentAnalysis& analysis) {
        const double gain = analysis.EndValue - analysis.BeginValue;
        const AnalysisSum atStart{analysis.BeginValue, analysis.BeginValue};
        const AnalysisSum invested{analysis.BeginValue + analysis.Outflow.Total,
                                   analysis.BeginValue + analysis.Outflow.Present};
        const AnalysisSum gained{gain, analysis.PresentValueOfEnd(gain)};
        const AnalysisSum returned{
            analysis.Inflow.Total + analysis.TaxEffect.Total + gained.Total,
            analysis.Inflow.Present + analysis.TaxEffect.Present + gained.Present};
        PrintAnalysisHeading();
        const double whole = invested.Total;
        PrintAmount(Label::ValueAtStart, atStart, whole);
        PrintAmount(Label::PaidIn, analysis.Outflow, whole);
        PrintRule();
        PrintAmount(Label::Invested, invested, whole);
        PrintAmount(Label::Received, analysis.Inflow, whole);
        PrintAmount(Label::TaxEffect, analysis.TaxEffect, whole);
        PrintAmount(Label::Gain, gained, whole);
        PrintRule();
        PrintAmount(Label::TotalReturn, returned, whole);
        PrintRate(Label::FirstReturn, DecimalText(Share(analysis.YearTotals.front(), whole)));
        const double rate = analysis.RateOfReturn();
        PrintRate(Label::YearlyReturn, rate == 0 ? "n/a" : NumberText(rate));
        output_.WriteRow(LabelOf(Label::Explanation));
    }

    void PrintAnalysisHeading() {
        MakeRoom(run_, kLinesOfSet - 10);
        output_.RptNewLine();
        const std::string heading = TitleCased(run_, LabelOf(Label::Heading));
        if (UpperCase(heading).find("COMPREHEN") != std::string::npos) {
            output_.RptAddFormatTag(2, RowTag::Client);
        }
        const auto [first, last] = std::ranges::minmax(run_.PageYears);
        output_.WriteRow(heading + " (" + std::to_string(plan_.CalendarYear(first)) + "-" +
                         std::to_string(plan_.CalendarYear(last)) + ") ");
        output_.RptNewLine();
        output_.RptAddFormatTag(4, RowTag::Percentage);
        output_.WriteRow(LabelOf(Label::Columns) + DecimalText(discountRate_ * 100));
        PrintRule();
    }

    // What stands before a colon or a number sign in the record.
    std::string LabelOf(int record) const {
        const std::string_view text = texts_.Text(record);
        const std::size_t colon = text.find(':');
        std::string label(colon != std::string_view::npos ? text.substr(0, colon + 1)
                                                          : text.substr(0, text.find('#')));
        if (label.find("Cur Value") != std::string::npos) return "\tCur Value\t% of Total\tPV @ ";
        return label;
    }

    void PrintRule() {
        if (LabelOf(Label::Rule).find("-------") == std::string::npos) return;
        output_.RptAddFormatTag(output_.OutputRow() - 1, 2, RowTag::RuleBelow);
    }

    void PrintAmount(int record, const AnalysisSum& sum, double whole) {
        output_.RptAddFormatTag(3, RowTag::Percentage);
        output_.RptWriteText(LabelOf(record) + TabChar + DecimalText(RoundHalfUp(sum.Total)) +
                             TabChar + DecimalText(Share(sum.Total, whole)));
        output_.WriteColumnValue(sum.Present);
        output_.RptNewLine();
    }

    void PrintRate(int record, const std::string& rate) {
        if (rate != "n/a") output_.RptAddFormatTag(2, RowTag::Percentage);
        output_.WriteRow(LabelOf(record) + TabChar + rate);
    }

    // To the hundredth of a percent; 0 where it would mean nothing.
    static double Share(double amount, double whole) {
        constexpr double kLargest = 9999;
        const double share = whole < 1 ? 0 : amount / whole;
        return std::abs(share) > kLargest ? 0 : std::round(share * 10000) / 10000;
    }

    ReportRun& run_;
    Plan& plan_;
    ReportOutput& output_;
    ReportFormat& format_;
    const MenuTexts texts_;
    double discountRate_;
};

}  // namespace

void PrintDataSetBlock(ReportRun& run, ReportFormat& format) {
    DataSetBlock block(run, format);
    for (int code = format.NextCode(); !EndsList(code); code = format.NextCode()) {
        block.PrintSets(code);
    }
}

}  // namespace zintra
