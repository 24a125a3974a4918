#include "tax/states/taxed_accounts.h"

#include "core/characteristics.h"
#include "core/household.h"
#include "core/retirement_terms.h"
#include "platform/number.h"

namespace zintra {

namespace {

bool IsTaxedWhenPaidIn(const Plan& household, int setType, int dsi, const AccountLaw& law) {
    const int kind = RoundToInt(Characteristic(household, dsi, CharacteristicsField::Kind));
    const bool hasRules = household.FindSetLine(Line::StatePlanClass, dsi) != 0;
    const bool isRoth = IsRothPlan(setType, kind);
    return !hasRules && !isRoth && !law.DeductsContributions(setType, kind);
}

}  // namespace

TaxedAccounts TaxedAccountsOf(const StateReturn& state, Person person, const AccountLaw& law,
                              double taxedBefore) {
    const Plan& household = state.Household();
    const PersonLines& lines = LinesOf(person);
    TaxedAccounts accounts;
    double withdrawn = 0;
    double converted = 0;
    double left = 0;  // that the federal return hasn't taxed yet
    for (int setType = Line::Ira; IsRetirementPlan(setType); ++setType) {
        for (const int setLine : household.SetLinesOf(setType)) {
            const int dsi = household.SetLine(setLine).Dsi;
            if (OwnerOf(household, dsi) != person) continue;
            if (!IsTaxedWhenPaidIn(household, setType, dsi, law)) continue;
            const auto amount = [&](int line) {
                return household.GetSetLineValue(household.FindSetLine(line, dsi),
                                                 state.Year.YearIndex);
            };
            accounts.PaidIn += amount(lines.RetirementContributions);
            withdrawn += amount(lines.PensionIncome);
            converted += amount(Line::OtherIncomeNoncash);
            left += amount(setType + BalanceOffset) - amount(Line::Basis);
        }
    }
    const double taxed = taxedBefore + accounts.PaidIn;
    const double comesOut = withdrawn + converted;
    const double free =
        CappedRatio(taxed, comesOut + (law.ReturnsContributionsFirst ? 0 : NotNegative(left)));
    accounts.FreeWithdrawals = free * withdrawn;
    accounts.FreeConversions = free * converted;
    accounts.Left = taxed - free * comesOut;
    return accounts;
}

}  // namespace zintra
