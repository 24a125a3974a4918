#include "engine/social_security.h"

namespace zintra {

// No benefits until their computation is built.
SocialSecurityResults ComputeSocialSecurity(Plan& plan, bool,
                                            const std::array<YearlyAmounts, PersonCount>&) {
    SocialSecurityResults results;
    const auto years = static_cast<std::size_t>(plan.LastYearIndex() + 1);
    results.Benefits.fill(YearlyAmounts(years));
    results.Household.resize(years);
    results.WageBase.resize(years);
    return results;
}

}  // namespace zintra
