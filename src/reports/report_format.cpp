#include "reports/report_format.h"

#include <algorithm>
#include <array>

#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {

ReportFormat::ReportFormat(std::string_view content) {
    ItemReader items(content);
    headerLines_.reserve(HeaderCount);
    for (int i = 0; i < HeaderCount; ++i) headerLines_.push_back(items.Item());
    while (!items.AtEnd()) codes_.push_back(items.WholeNumber());
}

const std::string& ReportFormat::HeaderLine(int number) const {
    static const std::string kNone;
    if (number < 1 || number > HeaderCount) return kNone;
    return headerLines_[static_cast<std::size_t>(number - 1)];
}

int ReportFormat::NextCode() {
    return position_ < codes_.size() ? codes_[position_++] : FormatCode::End;
}

void ReportFormat::SkipTo(int end) {
    int code = NextCode();
    while (code != end && code != FormatCode::End) code = NextCode();
}

YearRange::YearRange(const Plan& plan)
    : firstPlanYear_(plan.FirstPlanYear()),
      planYears_(plan.PlanYears()),
      lastYearIndex_(plan.LastYearIndex()) {
    Reset();
}

void YearRange::Reset() {
    from_ = 0;
    to_ = lastYearIndex_;
    offset_ = 0;
    caption_ = 0;
    decimals_ = 0;
}

bool YearRange::Takes(int code, ReportFormat& format) {
    const auto nextYear = [&] { return format.NextCode() - firstPlanYear_ + 1; };
    switch (code) {
        case FormatCode::ResetYears:
            Reset();
            return true;
        case FormatCode::YearBefore:
            offset_ = -1;
            return true;
        case FormatCode::FromYear:
            from_ = std::max(nextYear(), 0);
            return true;
        case FormatCode::ToYear:
            to_ = std::min(nextYear(), planYears_);
            return true;
        case FormatCode::Years:
            from_ = std::max(nextYear(), 0);
            to_ = std::min(nextYear(), planYears_);
            return true;
        case FormatCode::Caption:
            caption_ = format.NextCode();
            offset_ = 0;
            return true;
        case FormatCode::Decimals:
            decimals_ = format.NextCode();
            return true;
        default:
            return false;
    }
}

bool IsRateLine(int line) {
    constexpr std::array kRates{Line::FederalTaxBracket, Line::NextBracket,
                                Line::PreviousBracket,   Line::CapitalGainRate,
                                Line::EffectiveTaxRate,  Line::ClientGiftTaxRate,
                                Line::SpouseGiftTaxRate, Line::DividendTaxRate};
    return std::ranges::find(kRates, line) != kRates.end();
}

bool IsMainTotal(int line) {
    constexpr std::array kTotals{
        Line::LiquidAssets,     Line::OtherAssets,       Line::TotalAssets,
        Line::TotalLiabilities, Line::NetWorth,          Line::AdjustedGrossIncome,
        Line::TaxableIncome,    Line::TotalCashInflow,   Line::TotalCashAvailable,
        Line::TotalCashOutflow, Line::EndingCashBalance, Line::FederalTaxBracket};
    return std::ranges::find(kTotals, line) != kTotals.end();
}

}  // namespace zintra
