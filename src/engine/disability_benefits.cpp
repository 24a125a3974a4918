#include "engine/disability_benefits.h"

#include "platform/number.h"

namespace zintra {

void OffsetDisabilityBenefits(ProjectionRun& run) {
    const Person person = run.Events.Disabled;
    if (person == Person::Nobody || run.Index() < run.Events.Disability) return;
    Plan& plan = run.Household;
    double offset = run.Year[BenefitLine(person)];
    constexpr int kBenefitLines[] = {Line::OtherIncomeCash, Line::CashReceived};  // taxable, not
    for (const int policy : plan.SetLinesOf(Line::DisabilityInsurance)) {
        const int dsi = plan.SetLine(policy).Dsi;
        // Who enters how the benefit is taxed also says that it stands beside Social Security: the
        // help of the entry tells so.
        const bool paysInFull =
            Characteristic(plan, dsi, CharacteristicsField::BenefitTaxation) != 0;
        if (paysInFull || OwnerOf(plan, dsi) != person) continue;
        for (const int line : kBenefitLines) {
            const int benefitLine = plan.FindSetLine(line, dsi);
            const double benefit = plan.GetSetLineValue(benefitLine, run.Index());
            plan.SetSetLineValue(benefitLine, run.Index(), NotNegative(benefit - offset));
            offset = NotNegative(offset - benefit);
        }
    }
    for (const int line : kBenefitLines) run.SumLine(line);
}

}  // namespace zintra
