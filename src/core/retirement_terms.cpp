#include "core/retirement_terms.h"

#include "core/characteristics.h"
#include "platform/number.h"

namespace zintra {

bool SavesForEducation(const Plan& plan, int setType, int dsi) {
    if (setType == Line::Section529Plans) return true;
    return setType == Line::OtherRetirementPlan &&
           IsEducationPlan(RoundToInt(Characteristic(plan, dsi, CharacteristicsField::Kind)));
}

bool IsForRetirement(const Plan& plan, int setType, int dsi) {
    constexpr int kCafeteria = 3;
    if (setType == Line::Annuities || SavesForEducation(plan, setType, dsi)) return false;
    const double kind = Characteristic(plan, dsi, CharacteristicsField::Kind);
    if (setType == Line::Ira) return !AccountKind(kind).IsEducation();
    return setType != Line::OtherRetirementPlan || kind != kCafeteria;
}

int FindRetirementPlan(const Plan& plan, int dsi) {
    for (const int setType : {Line::Ira, Line::KeoghPlans, Line::CompanyRetirementPlan,
                              Line::OtherRetirementPlan, Line::Annuities}) {
        const int setLine = plan.FindSetLine(setType, dsi);
        if (setLine != 0) return setLine;
    }
    return 0;
}

}  // namespace zintra
