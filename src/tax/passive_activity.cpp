/*
 * Tells which passive activity a data set belongs to and which kind of activity the loss limits
 * should treat it as. ActivityKindOf first goes from the set to its activity through FindActivity,
 * then takes the kind entered there, then the usual one for the set's type. The plan is only read.
 */
#include "tax/passive_activity.h"

#include "core/characteristics.h"

namespace zintra {

namespace {

// Shares and company plans keep something else in that field.
bool HasActivityKind(int setType) {
    return setType != Line::Stocks && setType != Line::StocksMutualFunds &&
           setType != Line::CompanyRetirementPlan;
}

// Of income that is entered by itself.
int UsualActivityKind(int setType) {
    switch (setType) {
        case Line::Royalties:
            return ActivityKind::Rental;
        case Line::LimitedPartnershipIncomeNoncash:
        case Line::PartnershipInterest:
            return ActivityKind::Passive;
        case Line::ShortTermGain:
        case Line::LongTermGain:
        case Line::Rate25Gain:
        case Line::ShortTermGainAmtAdjustment:
        case Line::LongTermGainAmtAdjustment:
        case Line::Rate25GainAmtAdjustment:
        case Line::NetInvestmentIncomeNoncash:
        case Line::InvestmentTaxPreference:
        case Line::InvestmentExpense:
            return ActivityKind::Investment;
        case Line::OtherIncomeCash:
        case Line::OtherIncomeNoncash:
        case Line::AmtIncomeAdjustment:
        case Line::OtherTaxPreferences:
        case Line::ExclusionTaxPreference:
        case Line::PropertyInterest:
            return ActivityKind::Active;
        default:
            // 0 lets ActivityKindOf go on to look for a loss held back.
            return 0;
    }
}

}  // namespace

int FindActivity(const Plan& plan, int dsi) {
    const int own = plan.FindSetLine(Line::PassiveLossCarryover, dsi);
    const double link = Characteristic(plan, dsi, CharacteristicsField::ActivityLink);
    // A carryover line of its own wins over a link. Link 0 means not tied; without this test, all
    // untied sets would match each other below.
    if (own != 0 || link == 0) return own;
    for (const int setLine : plan.SetLinesOf(Line::PassiveLossCarryover)) {
        const int other = plan.SetLine(setLine).Dsi;
        if (Characteristic(plan, other, CharacteristicsField::ActivityLink) == link) return setLine;
    }
    return 0;
}

int ActivityKindOf(const Plan& plan, int setLine) {
    const int activity = FindActivity(plan, plan.SetLine(setLine).Dsi);
    // The activity's set answers for those tied to it, so they share one kind.
    const SetLineRecord& set = plan.SetLine(activity != 0 ? activity : setLine);
    if (HasActivityKind(set.SetType)) {
        const double entered = Characteristic(plan, set.Dsi, CharacteristicsField::ActivityKind);
        if (entered != 0) return RoundToInt(entered);
    }
    const int usual = UsualActivityKind(set.SetType);
    // A loss that was held back before the plan says it as well.
    const bool heldBack = activity != 0 && plan.GetSetLineValue(activity, 0) != 0;
    // A held-back loss decides only where the type says nothing: royalties stay rental.
    return usual == 0 && heldBack ? ActivityKind::Passive : usual;
}

}  // namespace zintra
