#include "tax/taxable_social_security.h"

#include "core/retirement_age.h"
#include "platform/number.h"
#include "tax/set_lines.h"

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

// In the profiles of a death or disability: whoever draws benefits for the children until his own
// retirement.
Person CaringParent(int profile) {
    switch (profile) {
        case Profile::SpouseDeath:
        case Profile::ClientDisability:
            return Person::Client;
        case Profile::ClientDeath:
        case Profile::SpouseDisability:
            return Person::Spouse;
        default:
            return Person::Nobody;
    }
}

bool IsRetired(int year, const Plan& plan, Person person) {
    const int born = BirthYear(plan, person);
    const double entered = SocialSecurityEntry(plan, SocialSecurityField::BenefitAge, person);
    return year >= born + (entered > 0 ? entered : NormalRetirementAge(born));
}

}  // namespace

double SocialSecurityBenefits(const YearValues& year, const Plan& plan) {
    const double entered = year[Line::SocialSecurityIncome] + year[Line::SocialSecurityOther];
    const double household = entered + year[Line::SocialSecurityBenefits];
    const Person parent = CaringParent(plan.CurrentProfile);
    if (parent == Person::Nobody || IsRetired(year.Year, plan, parent)) return household;

    // The household's benefits hold those of the children, which are theirs to tax.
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

double TaxableSocialSecurity(const YearValues& year, const Plan& plan) {
    const double taxFree = year[Line::FederalTaxFreeInterestCash] +
                           year[Line::FederalTaxFreeInterestNoncash] +
                           year[Line::TaxFreeInterestCash] + year[Line::TaxFreeInterestNoncash];
    return TaxableSocialSecurity(SocialSecurityBenefits(year, plan),
                                 year[Line::AdjustedGrossIncome] + taxFree, year.Year, year.Status);
}

}  // namespace zintra
