#include "reports/coverage.h"

#include <algorithm>

#include "platform/number.h"
#include "tax/set_lines.h"

namespace zintra {

namespace {

// The year index in which the insured person of a life policy dies, of two persons the last one.
int EndOfLifePolicy(const Plan& plan, int dsi) {
    constexpr int kInsured = 1;  // year index of the code
    enum Insured { Client = 0, Spouse = 1, Both = 3 };
    const int never = plan.PlanYears() + 1;
    const int client = plan.EventYears[1];
    const int spouse = plan.EventYears[3];
    const int codes = plan.FindSetLine(Line::InsuranceCharacteristics, dsi);
    switch (codes == 0 ? Client : RoundToInt(plan.GetSetLineValue(codes, kInsured))) {
        case Client:
            return client;
        case Spouse:
            return spouse;
        case Both:
            return std::max(client, spouse);
        default:
            return never;
    }
}

}  // namespace

bool HasCoverageEnded(Plan& plan, int line, int setLine, int yearIndex) {
    if (!IsCoverage(line) || plan.CurrentProfile == Profile::CommonData) return false;
    const int dsi = plan.SetLine(setLine).Dsi;
    if (line == Line::LifeInsurance) return yearIndex >= EndOfLifePolicy(plan, dsi);
    const Person owner = OwnerOf(plan, dsi);
    return owner != Person::Nobody && yearIndex >= plan.EventYears[owner == Person::Spouse ? 3 : 1];
}

}  // namespace zintra
