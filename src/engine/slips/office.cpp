// Settings of the office that change the plans of all its clients.
#include "engine/slips/rules.h"
#include "tax/tax_law.h"

namespace zintra {

// Ticked to show one client what a rule is worth, and forgotten.
void CheckTaxLaw(const Plan& plan, Slips& slips) {
    using enum TaxLawSwitch;
    for (int rule = SetupNumberOf(AllRules); rule <= SetupNumberOf(PensionRules); ++rule) {
        const auto ticked = static_cast<TaxLawSwitch>(rule);
        if (ticked == EducationExpenses || !Reverts(plan, ticked)) continue;  // it has no box
        return slips.Add(
            Slip{Slip::OfSetup, 0, 0, 0, "Tax Calculation", {}},
            "Under Options, System Setup, Tax Calculation, boxes are ticked that take back tax "
            "law. The taxes of all clients are computed so. Clear the boxes for the law in force.");
    }
}

}  // namespace zintra
