#include "tax/taxable_social_security.h"

#include "platform/number.h"
#include "tax/federal_lines.h"

namespace zintra {

namespace {

constexpr int FirstYearOfSecondTier = 1994;

struct IncomeTiers {
    double First;   // half of the benefits above it
    double Second;  // 85 percent
};

IncomeTiers TiersOf(FilingStatus status) {
    switch (status) {
        case FilingStatus::Joint:
            return {32000, 44000};
        case FilingStatus::MarriedSeparate:
            return {0, 0};
        default:
            return {25000, 34000};
    }
}

}  // namespace

double SocialSecurityBenefits(const YearValues& year) {
    const double entered = year[Line::SocialSecurityIncome] + year[Line::SocialSecurityOther];
    const double household = entered + year[Line::SocialSecurityBenefits];
    const double parents =
        year[Line::SocialSecurityBenefitClient] + year[Line::SocialSecurityBenefitSpouse];
    return LargerOf(entered, SmallerOf(household, parents));
}

double TaxableSocialSecurity(double benefits, double otherIncome, int year, FilingStatus status) {
    if (benefits <= 0 || status == FilingStatus::None) return 0;
    const IncomeTiers tiers = TiersOf(status);
    const double income = NotNegative(otherIncome + benefits / 2);
    const double half = SmallerOf(benefits, NotNegative(income - tiers.First)) / 2;
    if (year < FirstYearOfSecondTier || income <= tiers.Second) return half;
    const double belowSecond = SmallerOf(half, (tiers.Second - tiers.First) / 2);
    return SmallerOf(belowSecond + 0.85 * (income - tiers.Second), 0.85 * benefits);
}

double TaxableSocialSecurity(const YearValues& year) {
    return TaxableSocialSecurity(SocialSecurityBenefits(year),
                                 year[Line::AdjustedGrossIncome] + TaxFreeInterest(year), year.Year,
                                 year.Status);
}

}  // namespace zintra
