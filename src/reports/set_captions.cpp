#include "reports/set_captions.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string_view>

#include "platform/number.h"
#include "reports/page_heading.h"

namespace zintra {

namespace {

// What a line holds of a data set that has amounts on several.
std::string_view PartOn(int line) {
    struct Part {
        int Line;
        std::string_view Name;
    };
    constexpr std::array kParts{
        Part{Line::TaxableInterestCash, "Interest"},
        Part{Line::FederalTaxFreeInterestCash, "Tax-Free Interest"},
        Part{Line::StateTaxFreeInterestCash, "U.S. Interest"},
        Part{Line::TaxFreeInterestCash, "Fully Tax-Free Interest"},
        Part{Line::QualifiedDividendsCash, "Dividends"},
        Part{Line::NonqualifiedDividendsCash, "Ordinary Dividends"},
        Part{Line::TaxableInterestNoncash, "Reinvested Interest"},
        Part{Line::FederalTaxFreeInterestNoncash, "Reinvested Tax-Free Interest"},
        Part{Line::StateTaxFreeInterestNoncash, "Reinvested U.S. Interest"},
        Part{Line::TaxFreeInterestNoncash, "Reinvested Fully Tax-Free Interest"},
        Part{Line::QualifiedDividendsNoncash, "Reinvested Dividends"},
        Part{Line::NonqualifiedDividendsNoncash, "Reinvested Ordinary Dividends"},
        Part{Line::MedicalPremium, "Premium"},
        Part{Line::OtherMedical, "Expenses"},
        Part{Line::InvestmentTaxPreference, "Depreciation"},
        Part{Line::OtherTaxPreferences, "Depreciation"},
        Part{Line::ExclusionTaxPreference, "Exclusion"},
        Part{Line::ShortTermGainAmtAdjustment, "Short-Term Sale"},
        Part{Line::LongTermGainAmtAdjustment, "Sale"},
    };
    const auto part = std::ranges::find(kParts, line, &Part::Line);
    return part == kParts.end() ? std::string_view() : part->Name;
}

bool HasAmount(const Plan& plan, int setLine, std::span<const int> years) {
    return std::ranges::any_of(
        years, [&](int year) { return RoundHalfUp(plan.GetSetLineValue(setLine, year)) != 0; });
}

}  // namespace

std::string CaptionInGroup(const ReportRun& run, int setLine, std::span<const int> group,
                           std::span<const int> years) {
    const Plan& plan = run.Household;
    const SetLineRecord& record = plan.SetLine(setLine);
    const std::string_view part = PartOn(record.Line);
    const auto showsOtherPart = [&](int code) {
        const int line = std::abs(code);
        return line != record.Line && !PartOn(line).empty() &&
               HasAmount(plan, plan.FindSetLine(line, record.Dsi), years);
    };
    const std::string title = DataSetCaption(run, setLine);
    if (part.empty() || std::ranges::none_of(group, showsOtherPart)) return title;
    return title + ": " + TitleCased(run, part);
}

}  // namespace zintra
